/*
 * Starts a real X desktop without a monitor and drives it with command-line tools. openScreen runs
 * Xvfb; openDesktop marks out a laptop monitor on it, starts openbox, waits until the manager
 * answers and returns the actions tests use. Those tools get this screen's DISPLAY, so they act
 * here and not on the user's own desktop. Windows come and go at their own pace, so actions that
 * need one poll for its title first.
 */
import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import type { Readable } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';
import { expect } from 'vitest';
import type { Rect } from '../src/desktop/runtime/runtime.ts';
import { PATIENCE } from './patience.ts';

export const LAPTOP = { x: 0, y: 0, width: 1280, height: 800 };
/**
 * Begins where the laptop ends, at x 1280; together they need 2560x800, the screen size
 * openDesktop asks for.
 */
export const TV = { x: 1280, y: 0, width: 1280, height: 720 };

export interface DesktopWindow extends Rect {
  id: string;
  title: string;
}

/** Okna pojawiają się i znikają w swoim czasie. */
export const soon = <Value>(look: () => Value) => expect.poll(look, { interval: 100 });

/** Ekran bez monitora, pod pierwszym wolnym numerem. */
export async function openScreen(size: string) {
  // Xvfb picks a free number and writes it to descriptor 3, the fourth stdio entry. -noreset keeps
  // the screen from resetting when its last client leaves, as happens after the xrandr call made
  // before openbox starts.
  const screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', size, '-noreset'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const [number] = await once(screen.stdio[3] as Readable, 'data');
  return { display: `:${String(number).trim()}`, close: () => void screen.kill() };
}

export type VirtualDesktop = Awaited<ReturnType<typeof openDesktop>>;

/** Prawdziwy pulpit z menedżerem okien: laptop, a obok niego telewizor, który można odłączyć. */
export async function openDesktop() {
  const screen = await openScreen('2560x800x24');
  const { display } = screen;
  const env = { ...process.env, DISPLAY: display, LC_ALL: 'C.UTF-8' };
  const run = async (command: string, ...args: string[]) =>
    (await promisify(execFile)(command, args, { env })).stdout.trim();
  const addMonitor = (name: string, { x, y, width, height }: Rect, output: string) =>
    run('xrandr', '--setmonitor', name, `${width}/300x${height}/200+${x}+${y}`, output);

  await addMonitor('*LAPTOP', LAPTOP, 'screen');
  const manager = spawn('openbox', { env, stdio: 'ignore' });
  // Bez czekania z Vitesta: ten sam pulpit otwiera pomiar startu.
  for (const giveUpAt = Date.now() + PATIENCE.timeout; ; await sleep(100)) {
    try {
      await run('wmctrl', '-m');
      break;
    } catch (error) {
      if (Date.now() > giveUpAt) throw error;
    }
  }

  async function windows(): Promise<DesktopWindow[]> {
    // Okno może zniknąć w trakcie wyliczania.
    const list = await run('wmctrl', '-lG').catch(() => run('wmctrl', '-lG'));
    // Columns are id, desktop, x, y, width, height, host and title; the title takes the rest of
    // the line, spaces included.
    return [...list.matchAll(/^(\S+) +\S+ +(\S+) +(\S+) +(\S+) +(\S+) +\S+ (.*)$/gm)].map(
      ([, id = '', x, y, width, height, title = '']) => ({
        id,
        title,
        x: Number(x),
        y: Number(y),
        width: Number(width),
        height: Number(height),
      }),
    );
  }
  const find = async (title: RegExp) => (await windows()).find((window) => title.test(window.title));
  const focused = () => run('xdotool', 'getactivewindow', 'getwindowname');
  /** Okno, które dopiero się rysuje, potrafi zgubić klawisz albo krzyżyk. */
  async function dismiss(title: RegExp, push: (window: DesktopWindow) => Promise<unknown>) {
    // Without this, a window that has not appeared yet would count as already dismissed.
    await soon(() => find(title)).toBeDefined();
    const stillThere = async () => {
      const window = await find(title);
      if (window) await push(window);
      // This is the window as seen before the push, so success takes a later look that no longer
      // finds it.
      return window;
    };
    await expect.poll(stillThere, { interval: 500 }).toBeUndefined();
  }
  // Remembers the last state, so repeating plugTv(true) does not add the monitor twice.
  let plugged = false;

  return {
    display,
    run,
    windows,
    find,
    focused,
    async plugTv(on: boolean) {
      if (on !== plugged) await (on ? addMonitor('TV', TV, 'none') : run('xrandr', '--delmonitor', 'TV'));
      plugged = on;
    },
    /** Krzyżyk na ramce. */
    closeWindow: (title: RegExp) => dismiss(title, ({ id }) => run('wmctrl', '-ic', id)),
    /** Klawisze, które zamykają okienko z pytaniem. */
    async answer(title: RegExp, ...keys: string[]) {
      // Keys go to whichever window has focus, so they are sent only while that is the one asked
      // for.
      await dismiss(title, async () => title.test(await focused()) && run('xdotool', 'key', ...keys));
    },
    /** Czeka, aż to okno ma klawiaturę. */
    async press(title: RegExp, ...keys: string[]) {
      await soon(focused).toMatch(title);
      await run('xdotool', 'key', ...keys);
    },
    close() {
      manager.kill();
      screen.close();
    },
  };
}
