import { setTimeout as wait } from 'node:timers/promises';
import { deferred } from '../deferred.ts';
import { createEmitter, type Emitter } from '../events.ts';
import type { AppWindow, Rect, WindowEvents, WindowOptions } from '../runtime.ts';
import type { Protocol } from './devtools.ts';
import { watchResponse } from './hang-watch.ts';
import { createPage, type Link, type PageInside } from './page.ts';

type State = NonNullable<Protocol.Browser.Bounds['windowState']>;

/** Okno od środka: tyle widzą pozostałe pliki tego folderu. */
export interface OwnWindow {
  window: AppWindow;
  options: WindowOptions;
  inside: PageInside;
  focused: boolean;
  link(): Link | null;
  emit: Emitter<WindowEvents>['emit'];
  /** Przeglądarka otworzyła to okno; także ponownie, po swojej awarii. */
  attach(link: Link): Promise<void>;
  /** Przeglądarka padła; okno czeka na następną. */
  detach(): void;
  /** Okna nie ma: zamknięte z programu albo krzyżykiem. */
  gone(): void;
  resized(): void;
  leaving(bounds: Rect): void;
}

export interface WindowKeeper {
  log(text: string): void;
  /** Zamyka prawdziwe okno, kiedy nie przerwie to otwierania następnych. */
  closeTarget(link: Link): void;
  configure(window: OwnWindow): void;
  closed(window: OwnWindow): void;
}

const RESTORE_MS = 100;

/** `placed`: otworzyła je strona i już gdzieś stoi. */
export function createWindow(
  id: number,
  options: WindowOptions,
  keeper: WindowKeeper,
  { placed = false } = {},
): OwnWindow {
  const events = createEmitter<WindowEvents>();
  let destroyed = false;
  let link = deferred<Link>();
  let current: Link | null = null;
  let queue: Promise<unknown> = Promise.resolve();
  let state: State = 'normal';
  let shown = false;
  /** Przeglądarka padła razem z tym oknem, może jeszcze pustym. */
  let lost = false;
  let lastBounds: Rect = {
    x: options.x ?? 0,
    y: options.y ?? 0,
    width: options.width,
    height: options.height,
  };

  const linked = () => link.promise;
  function later(work: (link: Link) => Promise<unknown>) {
    queue = queue
      .then(linked)
      .then(work)
      .catch((error: Error) => {
        if (!destroyed) keeper.log(`⚠️ Okno ${options.title ?? id}: ${error.message}`);
      });
  }

  async function readBounds(): Promise<Rect> {
    if (!destroyed) {
      try {
        await Promise.race([queue, wait(1000)]);
        const { devtools, targetId } = await linked();
        const found = await devtools.send('Browser.getWindowForTarget', { targetId });
        const { left: x = 0, top: y = 0, width = 0, height = 0 } = found.bounds;
        lastBounds = { x, y, width, height };
      } catch {
        // Okno zamknęło się w trakcie pytania: zostaje ostatnie znane miejsce.
      }
    }
    return lastBounds;
  }

  /** Gospodarz mógł sam zwinąć albo powiększyć okno, a z takiego stanu przeglądarka wraca tylko do zwykłego. */
  async function place({ devtools, targetId }: Link, bounds: Protocol.Browser.Bounds) {
    if (options.hidden) return;
    const look = () => devtools.send('Browser.getWindowForTarget', { targetId });
    const { windowId, bounds: now } = await look();
    if (now.windowState === bounds.windowState) return;
    if (now.windowState !== 'normal') {
      await devtools.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
      // System oddaje oknu dawne miejsce dopiero po chwili i zamazałby nowe.
      await wait(RESTORE_MS);
    }
    await devtools.send('Browser.setWindowBounds', { windowId, bounds });
  }

  const paint = ({ session }: Link, colour?: string) => {
    const [r = 0, g = 0, b = 0] = (colour?.match(/[0-9a-f]{2}/gi) ?? []).map((part) =>
      Number.parseInt(part, 16),
    );
    const color = colour ? { r, g, b, a: 1 } : undefined;
    return session.send('Emulation.setDefaultBackgroundColorOverride', { color }).catch(() => {});
  };

  function setState(next: State) {
    state = next;
    later((to) => place(to, { windowState: next }));
  }

  function setBounds(bounds: Partial<Rect>) {
    lastBounds = { ...lastBounds, ...bounds };
    const { x: left, y: top, width, height } = bounds;
    later((to) => place(to, { left, top, width, height }));
  }

  function focus() {
    if (state === 'minimized') setState('normal');
    later(({ session }) => session.send('Page.bringToFront'));
  }

  function finish() {
    if (destroyed) return;
    destroyed = true;
    link.reject(new Error('Okna już nie ma'));
    self.focused = false;
    events.emit('closed', undefined);
    keeper.closed(self);
  }

  function destroy() {
    if (destroyed) return;
    if (current) keeper.closeTarget(current);
    finish();
  }

  function mayClose(): boolean {
    let prevented = false;
    events.emit('closing', {
      preventDefault: () => {
        prevented = true;
      },
    });
    return !prevented;
  }

  const inside = createPage(later, linked, () => keeper.configure(self));

  const window: AppWindow = {
    ...events,
    id,
    page: inside.page,
    get destroyed() {
      return destroyed;
    },
    focus,
    raise: focus,
    show: focus,
    // Przeglądarka nie odda klawiatury sama; odbiera ją następne okno, które ją dostaje.
    blur: () => {},
    hide: () => setState('minimized'),
    minimize: () => setState('minimized'),
    restore: () => state === 'minimized' && setState('normal'),
    close: () => {
      if (!destroyed && mayClose()) destroy();
    },
    destroy,
    // Cień, ramkę i rogi rysuje system; na pełnym ekranie i tak ich nie widać.
    setShadow: () => {},
    setBounds,
    getBounds: readBounds,
    setContentBounds: setBounds,
    getContentBounds: readBounds,
    setFullScreen: (on) => setState(on ? 'fullscreen' : 'normal'),
    isFullScreen: () => state === 'fullscreen',
    setSimpleFullScreen: (on) => setState(on ? 'fullscreen' : 'normal'),
    isSimpleFullScreen: () => state === 'fullscreen',
  };

  const self: OwnWindow = {
    window,
    options,
    inside,
    focused: false,
    link: () => current,
    emit: events.emit,
    async attach(next) {
      if (destroyed) return keeper.closeTarget(next);
      current = next;
      const { resolve } = link;
      // Okno nie błyska na biało, zanim pokaże stronę.
      void paint(next, options.backgroundColor ?? '#1c1434');
      inside.attach(next, () => {
        if (!options.backgroundColor) void paint(next);
        if (shown) return;
        shown = true;
        events.emit('ready-to-show', undefined);
        if (!options.hidden) events.emit('show', undefined);
      });
      const { x: left, y: top, width, height } = lastBounds;
      const anywhere = options.x === undefined && !shown;
      if (!placed)
        await place(next, anywhere ? { width, height } : { left, top, width, height }).catch(() => {});
      resolve(next);
      if (lost) restoreAfterCrash();
      void watchResponse(
        next.session,
        () => !destroyed && current === next,
        (hung) => events.emit(hung ? 'unresponsive' : 'responsive', undefined),
      );
    },
    detach() {
      // Polecenia, które nie doczekały się okna, dostanie następne.
      if (!current) return;
      current = null;
      link = deferred();
      lost = true;
    },
    gone() {
      if (destroyed) return;
      mayClose();
      finish();
    },
    resized() {
      if (state !== 'normal' || !options.minWidth || !options.minHeight) return;
      void readBounds().then(({ width, height }) => {
        const least = {
          width: Math.max(width, options.minWidth ?? 0),
          height: Math.max(height, options.minHeight ?? 0),
        };
        if (least.width !== width || least.height !== height) setBounds(least);
      });
    },
    leaving(bounds) {
      if (state === 'normal') lastBounds = bounds;
    },
  };

  function restoreAfterCrash() {
    inside.page.load(inside.page.address);
    setState(state);
  }

  return self;
}
