import { createEmitter } from '../events.ts';
import type { Display, Rect, SystemEvents } from '../runtime.ts';
import type { DevTools, Session } from './devtools.ts';

export interface Displays {
  events: ReturnType<typeof createEmitter<SystemEvents>>;
  known(): Promise<void>;
  all(): Display[];
  matching(bounds: Rect): Display | null;
  /** Strona pomocnicza mówi o ekranach i o każdej ich zmianie. */
  watch(session: Session, devtools: DevTools): Promise<void>;
}

/** Adres, pod którym niczego nie ma; bezpieczny kontekst, bo tylko w nim strona zobaczy ekrany. */
const ADDRESS = 'https://ekrany.invalid';

const WATCH = `getScreenDetails().then((details) => {
  const tell = () => ekrany(JSON.stringify(details.screens.map((screen) => ({
    id: screen.label,
    primary: screen.isPrimary,
    bounds: { x: screen.left, y: screen.top, width: screen.width, height: screen.height },
    workArea: { x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight },
  }))));
  details.addEventListener('screenschange', tell);
  for (const screen of details.screens) screen.addEventListener('change', tell);
  tell();
})`;

const overlap = (a: Rect, b: Rect) =>
  Math.max(0, Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x)) *
  Math.max(0, Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y));

export function createDisplays(): Displays {
  const events = createEmitter<SystemEvents>();
  let displays: Display[] | null = null;
  let reportKnown = () => {};
  const known = new Promise<void>((done) => {
    reportKnown = done;
  });

  function update(screens: Display[]) {
    // Ekran poznaje się po nazwie: rozdzielczość i miejsce zmieniają się, a to wciąż ten sam.
    const next = screens.map((screen, index) => {
      const alike = screens.slice(0, index).filter(({ id }) => id === screen.id).length;
      return { ...screen, id: `${screen.id || 'ekran'} ${alike + 1}` };
    });
    const before = displays ?? next;
    displays = next;
    reportKnown();
    const missingFrom = (list: Display[], from: Display[]) =>
      list.filter(({ id }) => !from.some((other) => other.id === id));
    for (const removed of missingFrom(before, next)) events.emit('display-removed', removed);
    for (const added of missingFrom(next, before)) events.emit('display-added', added);
  }

  return {
    events,
    known: () => known,
    all: () => displays ?? [],
    matching(bounds) {
      const [first = null, ...others] = displays ?? [];
      return others.reduce(
        (best, display) =>
          best && overlap(display.bounds, bounds) > overlap(best.bounds, bounds) ? display : best,
        first,
      );
    },
    async watch(session, devtools) {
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
      session.on('Runtime.bindingCalled', ({ payload }) => update(JSON.parse(payload)));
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
      await session.send('Runtime.evaluate', { expression: WATCH, awaitPromise: true });
    },
  };
}
