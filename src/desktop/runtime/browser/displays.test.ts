import { expect, test } from 'vitest';
import { listDisplays } from './displays.ts';
import { readMonitors } from './x11-monitors.ts';

const rect = (x: number, y: number, width: number, height: number) => ({ x, y, width, height });
const screen = (id: string, bounds = rect(0, 0, 1920, 1080), primary = false, workArea = bounds) => ({
  id,
  bounds,
  primary,
  workArea,
});

test('monitory systemu: główny pierwszy, w pikselach przeglądarki, bez paska i bez kopii', () => {
  const monitors = readMonitors(`Monitors: 3
 0: +HDMI-1 3840/600x2160/340+2560+0  HDMI-1
 1: +*eDP-1 2560/300x1600/190+0+0  eDP-1
 2: +DP-2 1024/300x768/190+0+0  DP-2`);
  const whole = screen('', rect(0, 0, 3200, 1080), true, rect(0, 30, 3200, 1050));
  expect(listDisplays({ screens: [whole], scale: 2 }, monitors)).toEqual([
    screen('eDP-1', rect(0, 0, 1280, 800), true, rect(0, 30, 1280, 770)),
    screen('HDMI-1', rect(1280, 0, 1920, 1080), false, rect(1280, 30, 1920, 1050)),
  ]);
});

test('ekrany przeglądarki: dwa takie same rzutniki to dwa różne ekrany', () => {
  const screens = [
    screen('Epson', rect(-1920, 0, 1920, 1080)),
    screen('', undefined, true),
    screen('Epson', rect(1920, 0, 1920, 1080)),
  ];
  expect(listDisplays({ screens, scale: 1 }, []).map(({ id }) => id)).toEqual([
    'ekran 1',
    'Epson 1',
    'Epson 2',
  ]);
});
