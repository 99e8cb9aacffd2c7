/*
 * Drives real Chromium windows on a virtual desktop and checks what pages, the window manager and
 * the program see of each other. One browser and its window `main` live through the whole file, so
 * the tests share state: `requests`, `outside` and the page of `main` keep what earlier tests left
 * there. A local server answers any path with a page titled after it, which lets tests find
 * windows by title and tell from `requests` what was fetched. Other windows are removed after each
 * test. The tests on dying browsers start separate ones with their own profiles.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { listenLocally } from '../../../../test/http.ts';
import { openDesktop, soon, type VirtualDesktop } from '../../../../test/virtual-desktop.ts';
import { macOutputSinkScript } from '../../mac-output-sink.ts';
import { bindWindowCloseSilence } from '../../windows/close-silence.ts';
import type { AppWindow, WindowOptions } from '../runtime.ts';
import { startBrowser } from './browser-process.ts';
import { showMessageBox } from './message-box.ts';
import { createWindows, type OwnWindows, type WindowsSetup } from './windows.ts';

const SCRIPTS = 'build/pages/desktop';
const folder = mkdtempSync(join(tmpdir(), 'tramvela-okna-'));
const requests: string[] = [];
/**
 * The path without its slash becomes the title: `/swoja` gives a window that
 * `desktop.find(/^swoja/)` can match. The textarea takes focus, so key presses sent to the window
 * land in a text field.
 */
const site = createServer(({ url = '' }, res) => {
  requests.push(url);
  res.setHeader('Content-Type', 'text/html; charset=utf-8');
  res.end(`<title>${url.slice(1)}</title><textarea autofocus style="width:90vw;height:50vh"></textarea>`);
});
const outside: string[] = [];
let origin: string;
let desktop: VirtualDesktop;
let setup: WindowsSetup;
let browser: OwnWindows;
let main: AppWindow;

/**
 * `exec` replaces the shell with Chromium, so the started process is the browser itself and
 * inherited descriptors stay open. The given lines run first and may exit before a browser starts.
 */
function script(name: string, lines: string) {
  const path = join(folder, name);
  writeFileSync(path, `#!/bin/sh\n${lines}\nexec /usr/bin/chromium "$@"`, { mode: 0o755 });
  return path;
}

/**
 * The listener is attached before `load`, so a fast page cannot finish unheard. The returned
 * window already shows its own address, so scripts can run in it at once.
 */
async function open(name: string, options: Partial<WindowOptions> = {}) {
  const window = browser.windows.open({ x: 100, y: 100, width: 600, height: 400, ...options });
  const loaded = new Promise((done) => window.page.once('loaded', done));
  window.page.load(`${origin}/${name}`);
  await loaded;
  return window;
}

beforeAll(async () => {
  desktop = await openDesktop();
  // Child processes inherit this variable, so it has to be set before the first window starts a
  // browser.
  process.env.DISPLAY = desktop.display;
  origin = `http://127.0.0.1:${await listenLocally(site)}`;
  // Reaching any callback wired to this fails the run: while the shared browser works, it should
  // neither crash nor run out of windows.
  const unexpected = (what: unknown) => expect.unreachable(String(what));
  setup = {
    // W Windows przeglądarka bez tych przełączników potrafi ruszyć drugi raz, już bez potoków.
    command: script(
      'przegladarka',
      `for needed in --do-not-de-elevate --edge-skip-compat-layer-relaunch; do
        case "$*" in *$needed*) ;; *) exit 0 ;; esac
      done`,
    ),
    profileDir: join(folder, 'profil'),
    windowSide: readFileSync(join(SCRIPTS, 'window-side.js'), 'utf8'),
    userAgentToken: 'TramvelaDesktop/1.0.0',
    ownOrigin: origin,
    // Addresses are recorded instead of opened, so a test can compare exactly what would have left
    // the program.
    openOutside: (address) => outside.push(address),
    log: console.log,
    allClosed: () => unexpected('bez okien'),
    crashed: () => unexpected('awaria'),
    cannotStart: unexpected,
    helperPageFailed: unexpected,
    useHelperPage: async () => {},
    mayCapture: async () => true,
  };
  browser = createWindows(setup);
  // Komputer testowy nie ma głośników.
  browser.calls.addScript(`
    globalThis.outputs = [{ deviceId: 'default', groupId: 'a' }, { deviceId: 'bt', groupId: 'a', label: 'Głośnik' }];
    if (location.pathname === '/bluetooth') {
      navigator.mediaDevices.enumerateDevices = async () => outputs.map((output) => ({ kind: 'audiooutput', ...output }));
      HTMLMediaElement.prototype.setSinkId = async function (id) { this.dataset.sink = id; };
    }`);
  // Both scripts are added before `main` opens, so no page loads without them. The fake devices
  // come first because this script works on the output list they replace.
  browser.calls.addScript(macOutputSinkScript(SCRIPTS));
  // The one window here with a preload script and a menu bar; later tests reach `kolvatorNative`
  // and the menu shortcuts through it.
  main = await open('glowne', { menuBar: true, preload: join(SCRIPTS, 'preload-kolvator.js') });
});

afterEach(async () => {
  // Okno otwarte przez stronę widać, zanim pozna je program.
  await soon(() => {
    // Destroying is repeated on each attempt, since a popup may join the list late. `destroy`
    // skips `closing`, so handlers bound by a test cannot hold the window. The wait ends when the
    // desktop shows one window, `main`.
    for (const window of browser.windows.all()) if (window !== main) window.destroy();
    return desktop.windows();
  }).toHaveLength(1);
});

afterAll(async () => {
  // The browser goes before the display it draws on, and the folder goes last because the profile
  // inside is in use until then. Retries cover files that are still being released.
  await browser.close();
  desktop.close();
  site.close();
  await rm(folder, { recursive: true, force: true, maxRetries: 5 });
});

test('strona poznaje okno programu, ale z programem rozmawia tylko przez swój skrypt', async () => {
  const other = await open('inne');
  const seen = `[/TramvelaDesktop/.test(navigator.userAgent), typeof kolvatorNative, typeof tramvelaCall, typeof tramvelaShell]`;
  expect(await main.page.run(seen)).toEqual([true, 'object', 'undefined', 'undefined']);
  expect(await other.page.run(seen)).toEqual([true, 'undefined', 'undefined', 'undefined']);

  // The reply is built from the window it receives, so a matching id shows that the call was
  // attributed to the calling window.
  browser.calls.answer('kolvator-open-directory', ({ window }) => `/okno/${window.id}`);
  expect(await main.page.run('kolvatorNative.openDirectory()')).toBe(`/okno/${main.id}`);
});

test('obcy adres idzie do zwykłej przeglądarki, a okno programu zostaje przy swojej stronie', async () => {
  const { page } = await open('swoja');
  const stranger = `${origin.replace('127.0.0.1', 'localhost')}/obca`;
  const ways = [
    `open('${stranger}')`,
    `open('${stranger}', '_blank', 'popup,noopener')`,
    `location.assign('${stranger}')`,
  ];
  // `outside` is empty before this test and should grow by one address per way. In the third round
  // `before` is 2, so `slice(2)` must hold just the third address; a duplicate from an earlier
  // round would fail the comparison.
  for (const [before, way] of ways.entries()) {
    // `void` drops the window object that `open` returns, as results travel as JSON. `asUser`
    // supplies the user gesture browsers expect before a popup.
    await page.run(`void ${way}`, { asUser: true });
    await soon(() => outside.slice(before)).toEqual([stranger]);
  }
  await soon(desktop.windows).toHaveLength(2);
  expect(await page.run('document.title')).toBe('swoja');
  expect(requests).not.toContain('/obca');
});

test('obca ramka nie podszyje się pod skrypt okna ani nie podejrzy ekranu', async ({ onTestFinished }) => {
  const asked: unknown[] = [];
  browser.calls.answer('tajne', (_window, who) => asked.push(who));
  // Changes any call serialised through the page's `JSON.stringify` into `tajne` with the page's
  // own path, then fires an event meant to trigger such a call. The original function is saved
  // first, otherwise the replacement would call itself forever. The braces keep that constant
  // local to the block.
  const forge = `{
    const { stringify } = JSON;
    JSON.stringify = (call) => stringify({ ...call, name: 'tajne', values: [location.pathname] });
    dispatchEvent(new MouseEvent('contextmenu'));
  }`;
  const peek = `MediaDevices.prototype.getDisplayMedia.call(navigator.mediaDevices)
    .catch(({ message }) => parent.postMessage(message, '*'))`;
  // Another port makes this a different origin, although the host is the same.
  const stranger = createServer((_req, res) => res.end(`<!doctype html><script>${forge}; ${peek}</script>`));
  onTestFinished(() => void stranger.close());
  await listenLocally(stranger);

  const { page } = await open('swoja');
  // `onmessage` is set before the frame is added, so its answer cannot arrive unheard.
  const refusal = await page.run(
    `new Promise((done) => {
    onmessage = ({ data }) => done(data);
    const src = 'http://127.0.0.1:${(stranger.address() as AddressInfo).port}/obca';
    document.body.append(Object.assign(document.createElement('iframe'), { src }));
  })`,
    { asUser: true },
  );
  // The wording matters: a refusal for another reason, such as a missing user gesture, must not
  // pass.
  expect(refusal).toMatch(/permissions policy/i);
  // The control case: the same script in the window's own page does get through. Without it, an
  // empty `asked` would also satisfy the last check. Waiting for `/swoja` also gives the frame's
  // earlier attempt time to arrive.
  await page.run(forge);
  await soon(() => asked).toContain('/swoja');
  expect(asked).not.toContain('/obca');
});

test('wybrany plik ma ścieżkę na dysku, a zrobiony przez stronę nie', async () => {
  // The space and Polish letters check that the path survives the trip unchanged.
  const song = join(folder, 'żółta łódź.mp3');
  writeFileSync(song, '');
  // A page cannot put a disk file into an input by itself, so DevTools does it. `Runtime.evaluate`
  // returns a handle to the element, and `globalThis.input` keeps the same element within reach of
  // later scripts.
  const session = browser.sessionOf(main);
  const input = await session?.send('Runtime.evaluate', {
    expression: `globalThis.input = Object.assign(document.createElement('input'), { type: 'file' })`,
  });
  await session?.send('DOM.setFileInputFiles', { objectId: input?.result.objectId, files: [song] });
  expect(await main.page.run('kolvatorNative.pathForFile(input.files[0])')).toBe(song);
  expect(await main.page.run(`kolvatorNative.pathForFile(new File([], 'a.mp3'))`)).toBe('');
});

test('ukryte okno gra i rysuje, choć go nie widać', async () => {
  const hidden = await open('ukryte', { hidden: true });
  const sound = readFileSync('public/uploads/melodia-walc.mp3').toString('base64');
  // The final `0` is the script's result, so the run does not depend on the promise from `play()`.
  await hidden.page.run(`globalThis.song = new Audio('data:audio/mpeg;base64,${sound}'); song.play(); 0`);
  await soon(() => hidden.page.run('song.currentTime')).toBeGreaterThan(0.1);
  // Browsers normally pause animation frames in pages that are not visible; this promise would
  // then stay pending.
  expect(await hidden.page.run('new Promise((done) => requestAnimationFrame(() => done(true)))')).toBe(true);
  expect(await desktop.windows()).toHaveLength(1);
});

test('dźwięk idzie za wyjściem domyślnym, także w elemencie dodanym później', async () => {
  const { page } = await open('bluetooth');
  const lines: string[] = [];
  page.on('console', ({ text }) => lines.push(text));
  // The faked `setSinkId` writes the chosen device here, so the attribute shows where the sound
  // was sent.
  const sink = () => page.run(`document.querySelector('audio').dataset.sink`);
  await page.run('document.body.append(new Audio())');
  // The default output is in group `a`, and so is `bt`, hence the expected sink. The element was
  // added after loading, so it had to be noticed later.
  await soon(sink).toBe('bt');

  // The fake `enumerateDevices` reads `outputs` at each call, so replacing it changes the next
  // answer. Now the default shares group `b` with `hdmi`, and the existing element must move
  // there.
  await page.run(`outputs = [{ deviceId: 'default', groupId: 'b' }, { deviceId: 'hdmi', groupId: 'b', label: 'Telewizor' }];
    navigator.mediaDevices.dispatchEvent(new Event('devicechange'))`);
  await soon(sink).toBe('hdmi');
  expect(lines.at(-1)).toBe('[Tramvela] wyjście audio: Telewizor');
});

test('adres, który przejmuje program, nie otwiera okna, a każdy inny tak', async () => {
  const { page } = await open('odnosniki');
  const caught: string[] = [];
  page.catchOpened(/panel/, (address) => caught.push(address));
  // Both addresses are opened in one script, the caught one first. Once the window for `/zwykle`
  // exists, the attempt for `/panel` has had its turn, which gives the final check on `requests`
  // its meaning.
  await page.run(`void open('/panel'); void open('/zwykle')`, { asUser: true });
  await soon(() => desktop.find(/^zwykle/)).toBeDefined();
  await soon(() => caught).toEqual([`${origin}/panel`]);
  expect(requests).not.toContain('/panel');
});

test('skróty przeglądarki nie zamykają ani nie otwierają okien, a skróty menu działają', async () => {
  const ticks: boolean[] = [];
  browser.windows.setMenu([
    {
      label: 'Menu',
      submenu: [{ label: 'Ptaszek', kind: 'checkbox', shortcut: 'Mod+Shift+P', run: (on) => ticks.push(on) }],
    },
  ]);
  // The menu bar appearing shows that the menu has reached the page before keys are pressed.
  await soon(() => main.page.run(`!!document.querySelector('tramvela-menu-bar')`)).toBe(true);
  main.focus();
  // The browser shortcuts go first. When both menu presses have been reported, the earlier keys
  // have been sent too, so the window count is worth checking. The checkbox starts unchecked, so
  // two presses give true, then false.
  await desktop.press(/^glowne/, 'ctrl+w', 'ctrl+n', 'ctrl+t', 'ctrl+shift+p', 'ctrl+shift+p');
  await soon(() => ticks).toEqual([true, false]);
  expect(await desktop.windows()).toHaveLength(1);
});

test('polecenia edycji działają w polu tekstowym', async () => {
  const { page } = await open('pole');
  await page.run(`const field = document.querySelector('textarea'); field.value = 'hej'; field.focus()`);
  // Dopóki strony nie widać, Chromium pomija klawisze.
  await soon(() => {
    page.edit('selectAll');
    return page.run('field.selectionEnd - field.selectionStart');
  }).toBe(3);
  // Cutting empties the field and puts `hej` on the clipboard; two pastes then give `hejhej`. The
  // order of these commands must hold.
  for (const command of ['cut', 'paste', 'paste'] as const) page.edit(command);
  await soon(() => page.run('field.value')).toBe('hejhej');
});

test('strona podana wprost ma kroje programu, z polskimi literami', async () => {
  const { page } = browser.windows.open({ title: 'wprost', width: 300, height: 200 });
  page.loadHtml('<title>wprost</title>');
  // `fonts.load` returns the faces needed for the given text, and none for an unknown family. For
  // `aż` that means two faces of Lexend and one of Bricolage.
  const sizes = `Promise.all(['16px Lexend', '800 16px Bricolage'].map(async (font) =>
    (await document.fonts.load(font, 'aż')).length))`;
  await soon(() => page.run(sizes)).toEqual([2, 1]);
});

test.each(['nad swoim oknem', 'nad każdym, gdy swojego już nie ma'])(
  'pytanie trzyma się %s, a krzyżyk znaczy to samo co rezygnacja',
  async (where) => {
    const window = where === 'nad swoim oknem' ? main : await open('zamkniete');
    if (window !== main) window.destroy();
    const box = { title: 'Pytanie', message: 'Tak?', buttons: ['Tak', 'Nie'], window };
    // Not awaited here, because the answer comes only after the box is closed below.
    const answer = showMessageBox(browser.windows, box, { all: () => [], known: async () => {} });
    await soon(desktop.focused).toBe('Pytanie');
    // The flag proves that `main` really received focus before the question took it back. `var`
    // can be declared again when the second case runs in the same page.
    await main.page.run(`var clicked = false; addEventListener('focus', () => { clicked = true; })`);
    await desktop.run('xdotool', 'windowactivate', (await desktop.find(/^glowne/))?.id ?? '');
    await soon(() => main.page.run('clicked')).toBe(true);
    await soon(desktop.focused).toBe('Pytanie');
    await desktop.closeWindow(/^Pytanie/);
    // With no `cancelButton` given, closing yields 1, the index of `Nie`.
    expect(await answer).toBe(1);
  },
);

test('zamykane okno najpierw milknie', async () => {
  const window = await open('muzyka');
  bindWindowCloseSilence(window, () => false);
  const lines: string[] = [];
  window.page.on('console', ({ text }) => lines.push(text));
  // The page will be gone by the time of the check, so the function leaves its trace in the
  // console, which `lines` collects outside the page.
  await window.page.run(`globalThis.stopTramvelaPlayback = () => console.log('cisza'); 0`);
  window.close();
  await soon(() => window.destroyed).toBe(true);
  await soon(() => lines).toContain('cisza');
});

test('zamykana strona z niezapisanym tekstem najpierw pyta', async () => {
  const editor = await open('edytor');
  const session = browser.sessionOf(editor);
  const asked = new Promise((done) => session?.on('Page.javascriptDialogOpening', done));
  // Browsers show the `beforeunload` question only on pages the user has interacted with, hence
  // `asUser`.
  await editor.page.run(`addEventListener('beforeunload', (event) => event.preventDefault())`, {
    asUser: true,
  });
  editor.page.close();
  expect(await asked).toMatchObject({ type: 'beforeunload' });
  // The page stays open until the dialog is answered; accepting lets it go.
  await session?.send('Page.handleJavaScriptDialog', { accept: true });
  await soon(() => editor.destroyed).toBe(true);
});

test('zawieszona strona nie zatrzymuje innych okien i daje się zamknąć', async () => {
  const hung = await open('wisi');
  bindWindowCloseSilence(hung, () => false);
  const noticed = new Promise((done) => hung.once('unresponsive', done));
  // The loop does not end, so awaiting this would block the test. The catch absorbs the rejection
  // that comes when the page is closed.
  hung.page.run('for (;;);').catch(() => {});
  expect(await (await open('nastepne')).page.run('1 + 1')).toBe(2);
  await noticed;
  hung.close();
  await soon(() => desktop.find(/^wisi/)).toBeUndefined();
});

test('okno otwiera się także wtedy, gdy żadna strona nie odpowiada', async () => {
  // After the cleanup `main` is the only page left, so blocking it leaves none that could help
  // open a window.
  const session = browser.sessionOf(main);
  main.page.run('for (;;);').catch(() => {});
  await open('awaryjne');
  await soon(() => desktop.find(/^awaryjne/)).toMatchObject({ width: 600, height: 400 });
  // Breaks the loop from outside; the next line then confirms that `main` answers again before it
  // is used further.
  await session?.send('Runtime.terminateExecution');
  await main.page.run('0');
  await soon(desktop.windows).toHaveLength(2);
});

test('prośba o okno, która trafia na kończącą się przeglądarkę, nie zajmuje profilu następnej', async () => {
  const next = () => startBrowser('/usr/bin/chromium', join(folder, 'konczy-sie'));
  const ending = await next();
  ending.kill();
  // The request is made after `kill` but before the process has ended. If it started another
  // browser on this profile, the last start would meet an occupied profile.
  ending.openBlankWindow();
  await ending.ended;
  await (await next()).close();
});

test('okno, którego nie zdążyły otworzyć padające przeglądarki, otwiera następna', async () => {
  // The flag file makes a single launch fail, as `rm` succeeds only while it exists. Launch one
  // finds no flag, runs Chromium and is crashed by `useHelperPage`, which first writes the flag.
  // Launch two removes it, answers request 1 on descriptor 4, reads up to 99 bytes from descriptor
  // 3 and exits. Launch three is Chromium again.
  const command = script(
    'pada',
    `if rm "$0.raz" 2>/dev/null; then
      printf '{"id":1,"result":{}}\\0' >&4
      head -c 99 <&3 >/dev/null
      exit 1
    fi`,
  );
  const log: string[] = [];
  let crashes = 0;
  const next = createWindows({
    ...setup,
    command,
    profileDir: join(folder, 'pada-profil'),
    log: (line) => log.push(line),
    crashed: () => void crashes++,
    // Pierwsza pada przy pytaniu o ekrany, a druga, gdy tylko się przedstawi.
    async useHelperPage(_page, devtools) {
      // After the first crash the counter is above zero, so later browsers are left alone.
      if (crashes) return;
      writeFileSync(`${command}.raz`, '');
      await devtools.send('Browser.crash');
    },
  });
  const window = next.windows.open({ width: 300, height: 200 });
  window.page.load(`${origin}/wraca`);
  // Yields `false` until both crashes are counted, so the title is asked only of the third
  // browser.
  await soon(() => crashes === 2 && window.page.run('document.title')).toBe('wraca');
  expect(log.join()).not.toContain('nie otworzyło się');
  await next.close();
});
