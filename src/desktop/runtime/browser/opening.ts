import { setTimeout as wait } from 'node:timers/promises';
import { deferred } from '../deferred.ts';
import type { WindowOptions } from '../runtime.ts';
import { type BrowserProcess, isBlank } from './browser-process.ts';
import type { Calls } from './calls.ts';
import type { Link } from './page.ts';
import { openHidden, type RunningBrowser } from './running-browser.ts';
import { keepStrangersOut } from './strangers.ts';
import type { OwnWindow } from './window.ts';

export interface OpeningSetup {
  /** Po tym słowie w nazwie przeglądarki strony poznają okna programu. */
  userAgentToken: string;
  ownOrigin: string;
  openOutside(address: string): void;
  log(text: string): void;
}

export interface Opening {
  /** Prawdziwe okna powstają po jednym, w kolejności próśb. */
  openLater(window: OwnWindow): void;
  /** Pierwsze spotkanie z oknem, które właśnie powstało: naszym albo otwartym przez stronę. */
  meet(started: BrowserProcess, link: Link, waiting: boolean, byPage: boolean): Promise<void>;
  /** Którekolwiek okno na ekranie. */
  anyLink(): Link | undefined;
  /** Ostatnie okno czeka, aż otworzą się następne: to ono je otwiera. */
  closeTarget(link: Link): void;
  vanished(sessionId: string): void;
  allVanished(): void;
}

const OPEN_MS = 2000;
const RETRY_MS = 3000;
/** Adresy, pod którymi powstają nasze okna, zanim dostaną swoją stronę. */
const OWN = 'about:blank#okno-';
/** Okno, które otworzyła sama przeglądarka, a nie strona. */
const BLANK = 'puste';
/** Niewidoczna strona nie dostaje klatek obrazu, a muzyka i gra mają w niej iść dalej. */
const TICKING = `
  requestAnimationFrame = (draw) => setTimeout(() => draw(performance.now()), 16);
  cancelAnimationFrame = clearTimeout;
`;

type Claim = (link: Link, windowScript: string) => OwnWindow;

/** Czyje jest nowe okno: tego, kto na nie czeka, strony, która je otworzyła, albo już niczyje. */
export function ownerOf<Waiting>(
  url: string,
  byPage: boolean,
  expected: ReadonlyMap<string, Waiting>,
): Waiting | 'page' | 'nobody' {
  const address = byPage ? url : BLANK;
  const isLate = address.startsWith(OWN) || (!byPage && isBlank(url));
  return expected.get(address) ?? (isLate ? 'nobody' : 'page');
}

/** `adopt` robi okno programu z tego, które otworzyła strona. */
export function createOpening(
  browser: RunningBrowser,
  calls: Calls,
  setup: OpeningSetup,
  adopt: (link: Link) => Promise<OwnWindow>,
): Opening {
  /** Także okna, z którymi program już się pożegnał. */
  const onScreen = new Map<string, Link>();
  /** Kto czeka na otwarcie swojego okna, po adresie, pod którym ono powstaje. */
  const expected = new Map<string, Claim>();
  let queue: Promise<unknown> = Promise.resolve();

  const anyLink = () => [...onScreen.values()][0];

  async function meet(started: BrowserProcess, link: Link, waiting: boolean, byPage: boolean) {
    const window = deferred<OwnWindow>();
    const [windowScript] = await Promise.all([
      prepare(started, link, window.promise),
      waiting && link.session.send('Runtime.runIfWaitingForDebugger'),
    ]);
    const { result } = await link.session.send('Runtime.evaluate', { expression: 'location.href' });
    const owner = ownerOf(String(result.value), byPage, expected);
    if (owner === 'nobody') {
      // Spóźniło się i na jego miejsce powstało już inne.
      await started.devtools.send('Target.closeTarget', { targetId: link.targetId });
      return;
    }
    onScreen.set(link.targetId, link);
    window.resolve(owner === 'page' ? await adopt(link) : owner(link, windowScript));
  }

  async function prepare({ userAgent }: BrowserProcess, link: Link, owner: Promise<OwnWindow>) {
    link.session
      .send('Emulation.setUserAgentOverride', { userAgent: `${userAgent} ${setup.userAgentToken}` })
      .catch(() => {});
    const [script] = await Promise.all([calls.prepare(link.session, owner), keepStrangersOut(link, setup)]);
    return script;
  }

  async function equip(window: OwnWindow, link: Link, windowScript: string) {
    const { preload } = window.options;
    if (preload) await calls.usePreload(link.session, windowScript, preload);
    await window.attach(link);
  }

  async function openUnseen(window: OwnWindow) {
    const started = await browser.start();
    const link = await openHidden(started);
    await link.session.send('Page.addScriptToEvaluateOnNewDocument', { source: TICKING });
    await equip(window, link, await prepare(started, link, Promise.resolve(window)));
  }

  async function openOnScreen(window: OwnWindow) {
    const found = deferred<void>();
    const expect = (address: string) =>
      expected.set(address, (link, windowScript) => {
        // Okna otwierają się po jednym, więc każde następne byłoby już zbędne.
        expected.clear();
        equip(window, link, windowScript).then(() => found.resolve(), found.reject);
        return window;
      });
    const first = !browser.asked;
    const address = first ? BLANK : `${OWN}${window.window.id}`;
    expect(address);
    const { ended, openBlankWindow } = await browser.start();
    const there = (patience: number) =>
      Promise.race([found.promise.then(() => true), ended.then(() => true), wait(patience, false)]);
    if (!first) {
      // Stronie, która przyjęła prośbę, daje się więcej czasu: na wolnym komputerze okna by się dublowały.
      if (await there((await askPageToOpen(address, window.options)) ? 4 * OPEN_MS : 0)) return;
      if (expected.has(address)) {
        expect(BLANK);
        openBlankWindow();
      }
    }
    if (!(await there(10 * OPEN_MS))) throw new Error('nie otworzyło się');
  }

  /** Najszybciej i od razu na miejscu otwiera okno inna strona, o ile nie wisi. */
  async function askPageToOpen(address: string, { x = 80, y = 60, width, height }: WindowOptions) {
    const features = `popup,noopener,left=${x},top=${y},width=${width},height=${height}`;
    const expression = `open(${JSON.stringify(address)}, '_blank', '${features}')`;
    const asked = anyLink()?.session.send('Runtime.evaluate', { expression, userGesture: true });
    return Boolean(await Promise.race([asked?.catch(() => null), wait(OPEN_MS)]));
  }

  function openLater(window: OwnWindow) {
    const open = async () => {
      if (window.window.destroyed || window.link() || browser.closing) return;
      await (window.options.hidden ? openUnseen : openOnScreen)(window);
    };
    queue = queue.then(open).catch((error: Error) => {
      if (!browser.closing)
        setup.log(`⚠️ Okno ${window.options.title ?? ''}: ${error.message}; próbuję znowu`);
      void wait(RETRY_MS).then(() => openLater(window));
    });
  }

  return {
    meet,
    anyLink,
    openLater,
    closeTarget({ targetId }) {
      void wait(0)
        .then(() => queue)
        .then(() => browser.now?.devtools.send('Target.closeTarget', { targetId }))
        .catch(() => {});
    },
    vanished(sessionId) {
      for (const [targetId, link] of onScreen) if (link.sessionId === sessionId) onScreen.delete(targetId);
    },
    allVanished() {
      // Kto czekał na pierwsze okno, dostanie je od następnej przeglądarki.
      onScreen.clear();
    },
  };
}
