import { deferred } from '../deferred.ts';
import { createEmitter, type Emitter } from '../events.ts';
import type { Display, Rect, SystemEvents } from '../runtime.ts';
import type { DevTools, Session } from './devtools.ts';
import { type Monitor, watchMonitors } from './x11-monitors.ts';

export interface Displays {
  events: Emitter<SystemEvents>;
  known(): Promise<void>;
  /** Przeglądarka nie umie powiedzieć, jakie są ekrany. */
  failed(error: Error): void;
  all(): Display[];
  matching(bounds: Rect): Display | null;
  /** Strona pomocnicza mówi o ekranach i o każdej ich zmianie. */
  watch(session: Session, devtools: DevTools): Promise<void>;
  stop(): void;
}

/** Adres, pod którym niczego nie ma; bezpieczny kontekst, bo tylko w nim strona zobaczy ekrany. */
const ADDRESS = 'https://ekrany.invalid';

const WATCH = `getScreenDetails().then((details) => {
  const tell = () => ekrany(JSON.stringify({ scale: details.screens[0].devicePixelRatio, screens: details.screens.map((screen) => ({
    id: screen.label,
    primary: screen.isPrimary,
    bounds: { x: screen.left, y: screen.top, width: screen.width, height: screen.height },
    workArea: { x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight },
  })) }));
  details.onscreenschange = () => {
    for (const screen of details.screens) screen.onchange = tell;
    tell();
  };
  details.onscreenschange();
})`;

interface BrowserScreens {
  screens: Display[];
  /** Prawdziwych pikseli na jeden piksel przeglądarki. */
  scale: number;
}

function common(a: Rect, b: Rect): Rect {
  const [x, y] = [Math.max(a.x, b.x), Math.max(a.y, b.y)];
  return {
    x,
    y,
    width: Math.max(0, Math.min(a.x + a.width, b.x + b.width) - x),
    height: Math.max(0, Math.min(a.y + a.height, b.y + b.height) - y),
  };
}

function overlap(a: Rect, b: Rect): number {
  const { width, height } = common(a, b);
  return width * height;
}

const bestMatch = (displays: Display[], rect: Rect) =>
  [...displays].sort((a, b) => overlap(b.bounds, rect) - overlap(a.bounds, rect))[0] ?? null;

/** Główny ekran jest pierwszy: na niego wraca telewizor i tak nazywa go menu. */
export function listDisplays({ screens, scale }: BrowserScreens, monitors: Monitor[]): Display[] {
  const fromSystem = monitors.map(({ name, primary, bounds: { x, y, width, height } }) => {
    const inBrowser = (pixels: number) => Math.round(pixels / scale);
    const bounds = { x: inBrowser(x), y: inBrowser(y), width: inBrowser(width), height: inBrowser(height) };
    const free = common(bounds, bestMatch(screens, bounds)?.workArea ?? bounds);
    return { id: name, primary, bounds, workArea: free.width && free.height ? free : bounds };
  });
  // Ekran poznaje się po nazwie: rozdzielczość i miejsce zmieniają się, a to wciąż ten sam.
  const fromBrowser = screens.map((screen, index) => {
    const alike = screens.slice(0, index).filter(({ id }) => id === screen.id).length;
    return { ...screen, id: `${screen.id || 'ekran'} ${alike + 1}` };
  });
  return (
    (fromSystem.length ? fromSystem : fromBrowser)
      .sort((a, b) => Number(b.primary) - Number(a.primary))
      // Rzutnik, który powiela laptop, to ten sam ekran.
      .filter(
        ({ bounds: { x, y } }, index, all) =>
          all.findIndex(({ bounds }) => bounds.x === x && bounds.y === y) === index,
      )
      .map((display, index) => ({ ...display, primary: index === 0 }))
  );
}

export function createDisplays(): Displays {
  const events = createEmitter<SystemEvents>();
  const known = deferred<void>();
  let displays: Display[] | null = null;
  let screens: BrowserScreens | undefined;
  let monitors: Monitor[] | undefined;
  let stopWatching: (() => void) | undefined;

  function update() {
    if (!screens || !monitors) return;
    const next = listDisplays(screens, monitors);
    const before = displays ?? next;
    displays = next;
    known.resolve();
    const missingFrom = (list: Display[], from: Display[]) =>
      list.filter(({ id }) => !from.some((other) => other.id === id));
    for (const removed of missingFrom(before, next)) events.emit('display-removed', removed);
    for (const added of missingFrom(next, before)) events.emit('display-added', added);
  }

  return {
    events,
    known: () => known.promise,
    failed: known.reject,
    all: () => displays ?? [],
    matching: (bounds) => bestMatch(displays ?? [], bounds),
    stop: () => stopWatching?.(),
    async watch(session, devtools) {
      stopWatching ??= watchMonitors((found) => {
        monitors = found;
        update();
      });
      session.on('Fetch.requestPaused', ({ requestId }) => {
        session
          .send('Fetch.fulfillRequest', {
            requestId,
            responseCode: 200,
            responseHeaders: [{ name: 'content-type', value: 'text/html' }],
            body: '',
          })
          .catch(() => {});
      });
      session.on('Runtime.bindingCalled', ({ payload }) => {
        screens = JSON.parse(payload);
        update();
      });
      await session.send('Runtime.enable');
      await session.send('Runtime.addBinding', { name: 'ekrany' });
      await session.send('Fetch.enable', { patterns: [{ urlPattern: `${ADDRESS}/*` }] });
      await devtools.send('Browser.setPermission', {
        permission: { name: 'window-management' },
        setting: 'granted',
        origin: ADDRESS,
      });
      await session.send('Page.enable');
      const loaded = new Promise<void>((done) => session.on('Page.loadEventFired', () => done()));
      await session.send('Page.navigate', { url: `${ADDRESS}/` });
      await loaded;
      const { exceptionDetails } = await session.send('Runtime.evaluate', {
        expression: WATCH,
        awaitPromise: true,
      });
      if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    },
  };
}
