/*
 * Opens WebKitGTK at phone size through the WebDriver protocol and offers a small set of actions a
 * guest could perform. openIphone starts the error-collecting proxy, then the driver on its own
 * virtual screen, then a session that uses both, and finally trims the window. Lookups run as
 * scripts inside the page and search its visible frames too, while taps and keys travel as real
 * input actions. Everything waits by polling, and cleanup is registered with the running test.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { type AddressInfo, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished, vi } from 'vitest';
import { PATIENCE } from './patience.ts';
import { openScreen } from './virtual-desktop.ts';
import { openProxy } from './webkit-proxy.ts';

/** Tyle zostaje stronie między paskami Safari. */
export const IPHONE = { width: 390, height: 664 };

const OFTEN = { ...PATIENCE, interval: 50 };
/**
 * Key under which a WebDriver reply carries the reference to a found element; pickFiles reads the
 * id through it.
 */
const ELEMENT = 'element-6066-11e4-a52e-4f735466cecf';

const LIKE_IPHONE = [
  '--user-agent=Mozilla/5.0 (iPhone; CPU iPhone OS 18_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.5 Mobile/15E148 Safari/604.1',
  '--enable-fullscreen=false',
  '--media-playback-requires-user-gesture=true',
];

/** Początek skryptów strony: gry stoją w ramkach, więc szukamy we wszystkich widocznych. */
const SEARCH = `
  const shown = (node) => node.getClientRects().length > 0 && getComputedStyle(node).visibility === 'visible';
  const inside = (page) => [...page.querySelectorAll('iframe')].filter(shown).map((frame) => frame.contentDocument);
  const pagesOf = (page) => (page?.body ? [page, ...inside(page).flatMap(pagesOf)] : []);
  const all = (selector) => pagesOf(document).flatMap((page) => [...page.querySelectorAll(selector)]).filter(shown);
`;

/** Środek przycisku albo pola o tej nazwie, o ile nic go nie zasłania. */
const AIM = `${SEARCH}
  const nameOf = (node) => (node.placeholder || node.ariaLabel || node.textContent).replace(/\\s+/g, ' ').trim();
  const named = all('button, a, label, input, textarea, summary')
    .filter((node) => !node.disabled && nameOf(node).includes(arguments[0]))
    .sort((one, other) => nameOf(one).length - nameOf(other).length);
  for (const target of named) {
    target.scrollIntoView({ block: 'nearest' });
    const box = target.getBoundingClientRect();
    let [x, y] = [box.left + box.width / 2, box.top + box.height / 2];
    let free = true;
    for (let node = target; node; node = node.ownerDocument.defaultView.frameElement) {
      if (node !== target) [x, y] = [x + node.getBoundingClientRect().left, y + node.getBoundingClientRect().top];
      free &&= node.contains(node.ownerDocument.elementFromPoint(x, y));
    }
    if (free) return { x: Math.round(x), y: Math.round(y) };
  }
`;

/**
 * Binding port 0 lets the system choose a free port. The probe is fully closed before the number
 * is returned, because the driver has to bind the same port itself.
 */
async function freePort(): Promise<number> {
  const probe = createServer();
  await once(probe.listen(0, '127.0.0.1'), 'listening');
  const { port } = probe.address() as AddressInfo;
  await once(probe.close(), 'close');
  return port;
}

/**
 * The screen and the home directory come before the driver, because their values go into its
 * environment. The promise resolves once the driver answers, so callers can create a session
 * straight away.
 */
async function startDriver() {
  const screen = await openScreen('1280x1280x24');
  const home = mkdtempSync(join(tmpdir(), 'tramvela-webkit-'));
  // Pasek narzędzi nie dałby zwęzić okna do szerokości telefonu.
  mkdirSync(join(home, '.config', 'gtk-3.0'), { recursive: true });
  writeFileSync(join(home, '.config', 'gtk-3.0', 'gtk.css'), '* { min-width: 0; padding: 0; margin: 0; }');
  const port = await freePort();
  // Zamknięte wejście kończy całą grupę, z przeglądarką, także wtedy, gdy ktoś zabije sam test.
  const driver = spawn('sh', ['-c', `WebKitWebDriver --port=${port} & read _; kill -KILL 0`], {
    env: {
      PATH: process.env.PATH,
      HOME: home,
      DISPLAY: screen.display,
      // Bez tego GTK uruchomiłby własną szynę, która przeżyłaby test.
      DBUS_SESSION_BUS_ADDRESS: 'disabled:',
      WEBKIT_DISABLE_COMPOSITING_MODE: '1',
    },
    stdio: ['pipe', 'ignore', 'ignore'],
    detached: true,
  });
  // Ending stdin makes the shell's read return, and the shell then kills its whole process group.
  // Being detached, it leads a group of its own, so the test runner is not hit. The screen and the
  // home directory go after the exit, since a live browser could still be using them.
  onTestFinished(async () => {
    driver.stdin.end();
    await once(driver, 'exit');
    screen.close();
    await rm(home, { recursive: true, force: true, maxRetries: 5 });
  });

  // Sends POST when there is a body and GET otherwise, since spreading undefined adds no options.
  // The protocol wraps results in a value field, and on failure that same field holds the error
  // name and message used here.
  async function ask<Value>(path: string, body?: object): Promise<Value> {
    const request = body && { method: 'POST', body: JSON.stringify(body) };
    const signal = AbortSignal.timeout(PATIENCE.timeout);
    const response = await fetch(`http://127.0.0.1:${port}${path}`, { ...request, signal });
    const { value } = await response.json();
    if (!response.ok) throw new Error(`WebKit, ${path}: ${value.error} ${value.message}`);
    return value;
  }
  // The driver needs a moment before it listens; until then fetch rejects and the attempt is
  // repeated every 50 ms.
  await vi.waitFor(() => ask('/status'), OFTEN);
  return { ask, display: screen.display };
}

export type Iphone = Awaited<ReturnType<typeof openIphone>>;

/** Silnik Safari w oknie wielkości telefonu; zamyka się razem z testem. */
export async function openIphone({ width, height } = IPHONE) {
  const proxy = await openProxy();
  onTestFinished(proxy.close);
  const { ask, display } = await startDriver();
  // Accepting prompts automatically keeps an alert or a confirm from blocking the commands that
  // follow it. The manual proxy setting is what makes pages pass through openProxy, so without it
  // no script errors would be collected.
  const alwaysMatch = {
    unhandledPromptBehavior: 'accept',
    proxy: { proxyType: 'manual', httpProxy: proxy.address },
    'webkitgtk:browserOptions': { args: ['--automation', ...LIKE_IPHONE] },
  };
  const { sessionId } = await ask<{ sessionId: string }>('/session', { capabilities: { alwaysMatch } });
  const command = <Value>(path: string, body?: object) => ask<Value>(`/session/${sessionId}${path}`, body);
  const run = <Value>(script: string, ...args: unknown[]) =>
    command<Value>('/execute/sync', { script, args });
  // The search helpers are glued in front of the script, and the whole text runs as a function
  // body, so a script must use return to give a result back.
  const look = <Value>(script: string) => run<Value>(SEARCH + script);
  const text = () =>
    look<string>(
      `return pagesOf(document).map((page) => page.body.innerText).join(' ').replace(/\\s+/g, ' ')`,
    );

  /** Po nieudanym czekaniu mówi, co gość ma przed oczami. */
  const until = <Value>(what: string, found: () => Promise<Value>) =>
    vi.waitFor(async () => {
      // Any falsy result means "not yet": null from an aim, false from a text check. The page text
      // is read again for each failed attempt, so the final error describes the latest state.
      const value = await found();
      if (!value) throw new Error(`Nie ma „${what}”. Strona: ${await text()} Błędy: ${proxy.errors}`);
      return value;
    }, OFTEN);

  async function tap(name: string) {
    // AIM tries the shortest matching name first, so "Quiz" prefers a button called exactly that
    // to "Party Quiz". It then climbs out of the frames, adding each offset: a centre at 50,20 in
    // a frame placed at 10,100 becomes 60,120 in the top window. A covered target is skipped in
    // favour of the next match.
    const aim = () => run<{ x: number; y: number } | null>(AIM, name);
    // Dwa pomiary, żeby nie trafić obok przycisku, który dopiero wjeżdża.
    const place = await until(name, async () => {
      // Measurements of x 100 and then 104 differ, so the result is null and the wait goes on; 104
      // twice is accepted. Two misses also compare equal, but then the second one is null and
      // counts as not found.
      const [first, second] = [await aim(), await aim()];
      return first?.x === second?.x && first?.y === second?.y ? second : null;
    });
    const actions = [
      { type: 'pointerMove', ...place },
      { type: 'pointerDown', button: 0 },
      { type: 'pointerUp', button: 0 },
    ];
    await command('/actions', { actions: [{ type: 'pointer', id: 'palec', actions }] });
  }

  async function type(keys: string) {
    // Spreading splits by code point, so an emoji outside the basic plane stays one key. "ab"
    // becomes down a, up a, down b, up b. The keys go to whatever has focus, so a field has to be
    // tapped first.
    const actions = [...keys].flatMap((value) => ['keyDown', 'keyUp'].map((type) => ({ type, value })));
    await command('/actions', { actions: [{ type: 'key', id: 'klawiatura', actions }] });
  }

  /** Wybór plików na stronie w pierwszej ramce, czyli w grze pod `/gra`. */
  async function pickFiles(...paths: string[]) {
    // The driver looks up elements in the current frame only, unlike the scripts above, which walk
    // the frames themselves from the top. The switch back with null at the end is needed because
    // those scripts would otherwise start from the game's document.
    await command('/frame', { id: 0 });
    const picker = await command<Record<string, string>>('/element', {
      using: 'css selector',
      value: 'input[type=file]',
    });
    // For a file input the protocol takes several paths in one text, separated by newlines.
    await command(`/element/${picker[ELEMENT]}/value`, { text: paths.join('\n') });
    await command('/frame', { id: null });
  }

  // The driver sets the outer window size, while the caller asks for page size. With an outer
  // height of 800 and an inner one of 747, the difference is 53, so a page of 664 needs a window
  // of 717.
  const toolbar = await run<number>('return outerHeight - innerHeight');
  await command('/window/rect', { width, height: height + toolbar });

  return {
    /** Nieobsłużone błędy skryptów ze wszystkich stron i ramek. */
    errors: proxy.errors,
    goto: (url: string) => command('/url', { url }),
    /** Skrypt ma pod ręką `all(selektor)`: widoczne elementy ze wszystkich ramek. */
    look,
    // text() collapses runs of whitespace into single spaces, so the words sought must be written
    // with single spaces as well.
    reads: (words: string) => until(words, async () => (await text()).includes(words)),
    tap,
    type,
    pickFiles,
    /** Stąd bierze się zrzut ekranu: polecenie sterownika potrafi zawisnąć. */
    display,
  };
}
