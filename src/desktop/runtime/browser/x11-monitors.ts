import { spawn } from 'node:child_process';
import type { Rect } from '../runtime.ts';

/** W prawdziwych pikselach. */
export interface Monitor {
  name: string;
  primary: boolean;
  bounds: Rect;
}

/** Pętla biegnie w powłoce, żeby serwer gry nie stawał co sekundę na uruchamianie procesu. */
const WATCH =
  'list() { xrandr --current --listactivemonitors; }; list && while echo \\#; do sleep 1; list; done';

/** Wiersz wygląda tak: ` 1: +*HDMI-1 1920/508x1080/286+1280+0  HDMI-1`. */
export function readMonitors(list: string): Monitor[] {
  const lines = list.matchAll(/^ *\d+: \+?(\*?)(\S+) (\d+)\/\d+x(\d+)\/\d+\+(-?\d+)\+(-?\d+)/gm);
  return [...lines].map(([, star, name = '', width, height, x, y]) => ({
    name,
    primary: Boolean(star),
    bounds: { x: Number(x), y: Number(y), width: Number(width), height: Number(height) },
  }));
}

/**
 * Przeglądarka zna tylko monitory z własnym gniazdem, a okna układa system, który zna wszystkie.
 * Bez X11 albo bez `xrandr` lista jest pusta. Wynik kończy obserwację.
 */
export function watchMonitors(tell: (monitors: Monitor[]) => void): () => void {
  if (process.platform !== 'linux' || !process.env.DISPLAY) {
    tell([]);
    return () => {};
  }
  const loop = spawn('sh', ['-c', WATCH], { stdio: ['ignore', 'pipe', 'ignore'], detached: true });
  let text = '';
  let last = '';
  let running = true;
  loop.stdout.setEncoding('utf8').on('data', (more: string) => {
    const lists = (text + more).split('#\n');
    text = lists.pop() ?? '';
    // W chwili przepinania kabla `xrandr` potrafi nie odpowiedzieć.
    const list = lists.pop() || last;
    if (list !== last) tell(readMonitors(list));
    last = list;
  });
  const ended = () => {
    if (running) tell([]);
    running = false;
  };
  loop.on('error', ended).on('exit', ended);
  return () => {
    if (running && loop.pid) process.kill(-loop.pid);
    running = false;
  };
}
