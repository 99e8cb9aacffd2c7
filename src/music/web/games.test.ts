/*
 * Plays whole evenings through a real browser and a test server: editors on a laptop, the host's
 * phone and the television page. Every test gets its own server and folder, while the browser is
 * shared. Helpers imitate what a person does, such as dropping files, swiping or losing the
 * connection. Two views are compared: sounding reads what the audio elements really play, and
 * marked reads what the phone shows as playing or used. Most steps go through until, since news
 * travels between devices with a delay.
 */
import { readFileSync, renameSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Browser, FrameLocator, Page, Route } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { openBrowser, visit } from '../../../test/browser.ts';
import { temporaryFolder } from '../../../test/folder.ts';
import { call, listOfBanks, makeTone, setOfTiles, storedJson, storeFile } from '../../../test/music.ts';
import { next, startTestServer, type TestServer } from '../../../test/server.ts';

let browser: Browser;
let server: TestServer;
let files: string;

/**
 * Repeats the reading until the matcher passes or time runs out. It has to be awaited, and the
 * reader may itself be asynchronous.
 */
const until = <T>(read: () => T) => expect.poll(read);
const post = (path: string, body?: object) => call(server, 'POST', `/api/${path}`, body);
/**
 * Creates a file in the test's own folder, as if on the host's disk, while uploaded puts one
 * straight into the server's uploads and returns its address. Both last 60 seconds, so that a
 * track doesn't end by itself in the middle of a test.
 */
const song = (name: string) => makeTone(join(files, name), { seconds: 60 });
const uploaded = (name: string) =>
  `/uploads/${basename(makeTone(join(server.dataDir, 'uploads', name), { seconds: 60 }))}`;

beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());
beforeEach(async () => {
  server = await startTestServer();
  // Bez importu wbudowanych list: ich wyrównywanie zajęłoby komputer.
  storeFile(server.dataDir, 'music-games.json', { legacyImport: 2, games: [] });
  files = temporaryFolder();
});
afterEach(async () => {
  // The pages are closed before the server, so none of them is left reconnecting to a server that
  // is going away.
  for (const device of browser.contexts()) await device.close();
  await server.close();
  // One test replaces HOME; without this the change would carry over to the tests after it.
  vi.unstubAllEnvs();
});

const openEditor = (address: string) =>
  visit(browser, 'laptop', server.url + address, { viewport: { width: 720, height: 800 } });

async function openPhone(address = '/admin-pwa.html') {
  // Opens empty first, because an init script works only in documents loaded after it was added.
  // The real address follows below.
  const page = await visit(browser, 'phone', 'about:blank');
  await page.addInitScript(() => {
    const Socket = WebSocket;
    // Each socket listens in its own window for the event “zerwij” and closes itself. The page
    // sees an ordinary lost connection and has to reconnect by its own means.
    window.WebSocket = class extends Socket {
      constructor(address: string | URL) {
        super(address);
        addEventListener('zerwij', () => this.close());
      }
    };
  });
  await page.goto(server.url + address);
  // The games are behind a tab in the admin panel; the other phone pages open straight on their
  // pad.
  if (address === '/admin-pwa.html') await press(page, 'Gry');
  return page;
}

/** Telefon na chwilę traci Wi-Fi; wraca, gdy panel wczytał pulpit od nowa. */
async function loseWifi(phone: Page) {
  // The waiting starts before the cut. Begun afterwards, it could miss a reload that had already
  // happened.
  const reloaded = phone.waitForEvent('framenavigated');
  // Wszystkie ramki naraz: panel wraca tak szybko, że pulpit wczytałby się od nowa przed swoją kolejką.
  await phone.evaluate(() => {
    // window.length is the number of frames, and window[0], window[1] and so on are the frames
    // themselves. With one frame the list is the page and that frame.
    for (const page of [window, ...Array.from({ length: window.length }, (_, place) => window[place])]) {
      page?.dispatchEvent(new Event('zerwij'));
    }
  });
  await reloaded;
}

/**
 * A plain string matches any button whose name contains it, in any letter case, and the first one
 * is pressed. Where that is too broad the tests pass a pattern: /^Zamknij$/ doesn't catch “Zamknij
 * sampler”.
 */
const press = (page: Page | FrameLocator, name: string | RegExp) =>
  page.getByRole('button', { name }).first().click();
const padOf = (phone: Page, title = 'Panel') => phone.frameLocator(`iframe[title="${title}"]`);
/**
 * Reads the state at this instant without waiting, so it is wrapped in until where a change has
 * yet to arrive.
 */
const marked = (pad: Page | FrameLocator, mark: string) =>
  pad.locator(`[data-mark="${mark}"] b`).allTextContents();

async function openTv() {
  const tv = await visit(browser, 'laptop', `${server.url}/screen-controller.html`);
  // Switching to the quiz gives every test the same starting screen before any music begins.
  (await server.host()).emit('screen_switch', { mode: 'quiz' });
  return tv;
}

/** Adresy wszystkiego, co na tej stronie i w jej ramkach gier naprawdę gra. */
async function sounding(page: Page) {
  const frames = page.frames().filter((frame) => !frame.url().includes('Screen.html'));
  // An element counts only when it isn't paused and its time has moved, so a play call that hasn't
  // produced sound yet doesn't pass. A frame that vanishes during the reading counts as silent.
  // The addresses are joined into one text, and an empty text means silence.
  const lists = frames.map((frame) =>
    frame
      .$$eval('audio', (all) => all.filter((one) => !one.paused && one.currentTime > 0).map((one) => one.src))
      .catch(() => []),
  );
  return (await Promise.all(lists)).flat().join(' ');
}

async function tapOnceTvListens(tv: Page, pad: FrameLocator, mode: string, name: string) {
  // The audio element shows that the frame for this game has loaded on the television. Waiting for
  // it to be attached is enough, as a player without controls is never visible.
  await tv.frameLocator(`#iframe-${mode}`).locator('audio').first().waitFor({ state: 'attached' });
  await pad.getByRole('button', { name }).tap();
  // Any sound satisfies this, so it proves the tap worked only if the television was silent
  // before.
  await until(() => sounding(tv)).not.toBe('');
}

async function drop(page: Page, target: string, paths: string[], y = 5) {
  // The point lies 100 pixels from the left edge of the target and, by default, 5 below its top,
  // which is the upper part of a row.
  const { x: left = 0, y: top = 0 } = (await page.locator(target).first().boundingBox()) ?? {};
  // The drag goes through the browser's devtools with real paths, so the page receives true files
  // and whole folders, which a synthetic event in the page couldn't supply.
  const devtools = await page.context().newCDPSession(page);
  const drag = { x: left + 100, y: top + y, data: { items: [], files: paths, dragOperationsMask: 1 } };
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await devtools.send('Input.dispatchDragEvent', { type, ...drag });
}

async function swipe(phone: Page, y: number, fromX: number, toX: number) {
  const devtools = await phone.context().newCDPSession(phone);
  // The protocol counts in seconds, hence the division. All three touches share one timestamp, so
  // a busy computer doesn't make the swipe look slow.
  const timestamp = Date.now() / 1000;
  // The last entry has no x, which gives an empty list of touch points, as lifting the finger
  // requires. A swipe can't pass through x = 0, since that would also count as no touch.
  for (const [type, x] of [['touchStart', fromX], ['touchMove', toX], ['touchEnd']] as const) {
    await devtools.send('Input.dispatchTouchEvent', { type, timestamp, touchPoints: x ? [{ x, y }] : [] });
  }
}

test('sampler: kafelek z edytora gra tylko na telewizorze, także po przerwie w Wi-Fi i na wierzchu panelu', async () => {
  // The second bank points at a file that doesn't exist, which the end of the test needs for its
  // error message.
  const second = { name: 'Finał', tiles: setOfTiles({ Zepsuty: '/uploads/nie-ma.mp3' }).tiles };
  await post('ovra-sampler/config', {
    name: 'Moje',
    config: { tileCount: 8, banks: [{ name: 'Start', tiles: [] }, second] },
  });
  // The set has to be assigned as well as saved, or the phone wouldn't offer it.
  await post('ovra-sampler/bank-assignment', { bankAssignments: ['Moje'] });
  const editor = await openEditor('/ovra-sampler.html');
  const card = editor.getByRole('region', { name: 'Kafelek 1' });
  await card.getByPlaceholder('np. Uśmiech').fill('Fanfary');
  await card.getByRole('button', { name: '🎉' }).click();
  await drop(editor, '.tile-card', [song('Żółte 100%.mp3')]);
  // The percent sign in the name was chosen on purpose: the stored file ends in “100_.mp3”, and
  // the same ending is looked for later on the television.
  await card.getByText('100_.mp3').waitFor();
  await press(editor, /💾 Zapisz$/);
  await press(editor, /^Zapisz$/);
  await editor.getByText('Zapisano zestaw „Moje”.').waitFor();

  const [tv, phone] = await Promise.all([openTv(), openPhone()]);
  const pad = padOf(phone);
  await press(phone, 'Ovra Sampler');
  await tapOnceTvListens(tv, pad, 'sampler', 'Fanfary');
  expect(await sounding(editor)).toBe('');
  await loseWifi(phone);
  // The reloaded pad starts with nothing, so the mark has to come back from what the server
  // remembers.
  await until(() => marked(pad, 'playing')).toEqual(['Fanfary']);

  // A swipe to the right near the top edge opens the sampler over the panel. It is a second frame
  // with its own title, and it must show the same tile as playing.
  await swipe(phone, 20, 60, 300);
  await until(() => marked(padOf(phone, 'Sampler'), 'playing')).toEqual(['Fanfary']);
  await press(phone, 'Zamknij sampler');
  await phone.locator('.sampler-overlay').waitFor({ state: 'hidden' });
  // Closing the overlay mustn't stop a sound that was started before it was opened.
  expect(await sounding(tv)).toContain('100_.mp3');

  // A swipe to the left further down goes to the second bank, where the broken tile is.
  await swipe(phone, 400, 300, 60);
  await phone.locator('.music-pad').getByText('2 z 2').waitFor();
  await pad.getByRole('button', { name: 'Zepsuty' }).tap();
  await pad.getByText('Dźwięk nie zagrał').waitFor();
  // Fanfary z pierwszego banku grają dalej.
  expect([await marked(pad, 'playing'), await sounding(tv)]).toEqual([
    [],
    expect.stringContaining('100_.mp3'),
  ]);
});

test('sampler: edytor mówi, że zestawu nie ma na telefonie, dopóki przypisanie nie jest zapisane', async () => {
  const config = setOfTiles({ Brawa: uploaded('brawa.wav') });
  for (const name of ['Wieczór', 'domyslna']) await post('ovra-sampler/config', { name, config });
  await post('ovra-sampler/bank-assignment', { bankAssignments: ['Wieczór'] });
  const editor = await openEditor('/ovra-sampler.html');
  const missing = editor.getByText('Zestawu „domyslna” nie ma jeszcze na telefonie');
  await missing.waitFor();
  await editor.locator('summary', { hasText: 'Przypisanie banków' }).click();
  await editor.getByLabel('Bank 1:').selectOption('domyslna');
  // The same notice is awaited again after choosing the set in the list, since the choice alone
  // doesn't reach the phone. It may go only after the save below.
  await missing.waitFor();
  await press(editor, 'Zapisz przypisanie');
  await missing.waitFor({ state: 'detached' });
});

test('gra ze studia: z upuszczonych plików na telewizor; przerwa w Wi-Fi nie kasuje zagranych', async () => {
  const studio = await openEditor('/studio-gier-muzycznych.html');
  await studio.getByPlaceholder('Nazwa gry').fill('Wesele');
  const titles = () =>
    studio
      .getByPlaceholder('Nazwa wyświetlana')
      .evaluateAll((all) => all.map((one) => (one as HTMLInputElement).value));
  // The file lies two folders deep, and only the outer folder is dropped, so the intake has to go
  // down through subfolders.
  song('folder/głębiej/Sto lat.ogg');
  await drop(studio, '.drop-zone', [join(files, 'folder'), song('Góralu.m4a')]);
  await until(titles).toEqual(['Sto lat', 'Góralu']);
  // Dropped on the upper part of the first row, so the new track lands at the front and not at the
  // end.
  await drop(studio, '.track', [song('Sokoły.flac')]);
  await until(titles).toEqual(['Sokoły', 'Sto lat', 'Góralu']);
  // Takes the handle of “Sokoły” at index 0 to the row at index 1, so the two swap places.
  await studio.locator('.drag-handle').first().dragTo(studio.locator('.track small').nth(1));
  expect(await titles()).toEqual(['Sto lat', 'Sokoły', 'Góralu']);

  // The phone is open before the game is saved, so the new tile has to appear in the panel without
  // a reload.
  const [tv, phone] = await Promise.all([openTv(), openPhone()]);
  await press(studio, 'Zapisz');
  const pad = padOf(phone);
  await press(phone, /Wesele\s*3 utw/);
  await tapOnceTvListens(tv, pad, 'spiewaj', 'Sto lat');
  // Starting the second track moves the first from playing to used, which the pairs below expect.
  await pad.getByRole('button', { name: 'Góralu' }).tap();
  await until(() => pad.locator('.progress').getAttribute('style')).toContain('--played');
  const marks = async () => [await marked(pad, 'used'), await marked(pad, 'playing')];
  await loseWifi(phone);
  await until(marks).toEqual([['Sto lat'], ['Góralu']]);
  // A full reload clears everything the page held, so the marks can only come from the server.
  await phone.reload();
  await press(phone, 'Gry');
  await press(phone, /Wesele\s*3 utw/);
  await until(marks).toEqual([['Sto lat'], ['Góralu']]);

  // While a game from the studio is running, this editor must hold back its form, and with it the
  // save button. Once the phone closes the game it shows its own content without being reopened.
  const editor = await openEditor('/razaviv-izora.html');
  await editor.getByText('trwa gra ze studia').waitFor();
  expect(await editor.getByRole('button', { name: 'Zapisz' }).count()).toBe(0);
  await press(phone, /^Zamknij$/);
  await until(() => sounding(tv)).toBe('');
  await editor.getByText('Fragmenty muzyczne').waitFor();
});

test('edytor przepisuje nagranie, którego telewizor nie zagra, i wymienia to, z czego nic nie będzie', async () => {
  const studio = await openEditor('/studio-gier-muzycznych.html');
  // One file has an audio extension but no audio in it, the other isn't audio at all. Both must be
  // named in the refusal.
  for (const name of ['zepsuty.mp3', 'okładka.jpg']) storeFile(files, name, 'x'.repeat(50_000));
  const foreign = makeTone(join(server.dataDir, 'uploads/obcy.wma'));
  // Renaming leaves the contents as they were, so the extension promises something playable that
  // the file isn't. Looking at the name wouldn't be enough to catch it.
  renameSync(foreign, foreign.replace('.wma', '.m4a'));
  storeFile(files, 'lista.m3u', '/uploads/obcy.m4a');
  const dropped = [song('Walc.wma'), join(files, 'zepsuty.mp3'), join(files, 'okładka.jpg')];
  await drop(studio, '.drop-zone', dropped);
  await studio.getByText('Nie dodano: zepsuty.mp3, okładka.jpg.').waitFor();
  const titles = () => studio.locator('.track small').allTextContents();
  // Exactly one row may remain, and its name now ends in mp3: the wma recording was converted and
  // the two bad files left nothing behind.
  await until(async () => (await titles()).join()).toMatch(/^\s*utwor-\S+Walc\.mp3\s*$/);
  let check = () => {};
  const isChecked = new Promise<void>((done) => {
    check = done;
  });
  // Requests for this file are held until check is called. The row has to appear during that time,
  // which shows that the list doesn't wait for the check to finish.
  await studio.route(/obcy/, async (route) => {
    await isChecked;
    await route.continue();
  });
  await studio.locator('input[type=file]').setInputFiles(join(files, 'lista.m3u'));
  await until(async () => (await titles()).join()).toMatch(/obcy\.m4a/);
  check();
  await studio.getByText('Telewizor nie zagra: obcy.m4a').waitFor();

  await studio.goto(`${server.url}/orvessa.html`);
  const tile = studio.getByRole('region', { name: 'Kafelek 1' });
  // A video dropped into a tile ends up as an mp3 with its sound.
  await tile.locator('input[type=file]').setInputFiles(song('Film.mp4'));
  await tile.getByText('Film.mp3').waitFor();
});

test('Kolvator i Orvessa: edycja, gra z panelu i wyciszenie przed końcem', async () => {
  const editor = await openEditor('/kolvator.html');
  async function startNewList() {
    await editor.getByTitle('Więcej').click();
    await press(editor, 'Nowa lista');
  }
  await startNewList();
  await press(editor, /💾 Zapisz$/);
  await editor.getByPlaceholder('Nazwa listy').fill('Próba');
  // Potwierdzenie przepada, a o własny zapis strona potem nie pyta.
  const losesAnswer = (route: Route) => route.fetch().then(() => route.abort());
  await editor.route('**/api/kolvator/config', losesAnswer, { times: 1 });
  await press(editor, /💾 Zapisz$/);
  await editor.getByText('Błąd: brak połączenia').waitFor();
  await editor.getByPlaceholder('Nazwa banku').fill('Walce');
  await press(editor, /💾 Zapisz$/);
  await editor.getByText('Zapisano jako: Próba').waitFor();
  await editor.getByTitle('Więcej').click();
  await press(editor, 'Zapisz jako…');
  await editor.getByPlaceholder('Nazwa listy').fill('Druga');
  await press(editor, /💾 Zapisz$/);
  await editor.getByText('Zapisano jako: Druga').waitFor();
  await editor.getByPlaceholder('Nazwa banku').fill('Polki');
  await editor.getByTitle('Więcej').click();
  await press(editor, 'Zapisz jako…');
  // The added exclamation mark must still clash with the stored “Druga”, so the question about
  // replacing it is expected, and the way back from it is tested.
  await editor.getByPlaceholder('Nazwa listy').fill('Druga!');
  await press(editor, /💾 Zapisz$/);
  await press(editor, 'Wróć do edycji');
  await press(editor, 'Anuluj');
  await startNewList();
  // The playlist has one real track and one missing one, which gives the “1 z 2” in the warning.
  storeFile(files, 'Taniec.m3u', `#EXTM3U\n${uploaded('polka.wav')}\n/nie/ma.mp3`);
  await editor.locator('input[type=file]').setInputFiles(join(files, 'Taniec.m3u'));
  await editor.getByText('Nie zagra 1 z 2').waitFor();
  await press(editor, 'Zamknij');
  await press(editor, 'Tak');
  // Enter accepts the suggested name, and the stored file moja_lista.json comes from it. The bank
  // is named after the playlist file.
  await editor.getByPlaceholder('Nazwa listy').press('Enter');
  await editor.waitForURL('**/start.html');
  expect(storedJson(server, 'kolvator-configs/moja_lista.json').banks[0].name).toBe('Taniec');
  await editor.goto(`${server.url}/kolvator.html?editor=1`);
  // The warning after opening comes from the check of an opened bank, as nothing was added this
  // time.
  await editor.getByText('Brak pliku: ma.mp3').waitFor();

  await editor.goto(`${server.url}/orvessa.html`);
  await editor.getByPlaceholder('np. Uśmiech').first().fill('Polka');
  await editor.getByPlaceholder('Szukaj w uploads').first().fill('polka.w');
  await press(editor, 'polka.wav');
  await press(editor, 'Zapisz');
  await editor.getByText('Zapisano.').waitFor();

  const [tv, phone] = await Promise.all([openTv(), openPhone()]);
  const pad = padOf(phone);
  // Track and tile differ in spelling because one name comes from the file “polka.wav” and the
  // other was typed in the editor.
  for (const [mode, tile, name] of [
    ['kolvator', 'Kolvator', 'polka'],
    ['orvessa', 'Orvessa', 'Polka'],
  ] as const) {
    await press(phone, tile);
    await tapOnceTvListens(tv, pad, mode, name);
    await loseWifi(phone);
    await until(() => marked(pad, 'playing')).toEqual([name]);
    const audio = tv.frameLocator(`#iframe-${mode}`).locator('audio');
    // A handle keeps the array inside the page, where it goes on collecting volume changes after
    // this call returns. It is read only once the television is silent.
    const heard = await audio.evaluateHandle((player: HTMLAudioElement) => {
      const levels = [player.volume];
      player.onvolumechange = () => levels.push(player.volume);
      return levels;
    });
    await pad.getByRole('button', { name }).tap();
    await until(() => sounding(tv)).toBe('');
    const levels = await heard.jsonValue();
    // The matcher allows a difference below 0.005, so the starting level lies above 0.703.
    expect(levels[0]).toBeCloseTo(0.708);
    // That start can't meet the limit of 0.7 by itself, so a level in between proves that the
    // sound was faded and not cut off.
    expect(levels.some((level) => level > 0 && level < 0.7)).toBe(true);
  }
});

test('DJ dostaje następną listę w trakcie grania, a utwór gra dalej', async () => {
  await post('kolvator/config', { name: 'Druga', config: listOfBanks({ Walc: uploaded('walc.wav') }) });
  // Saved last, so this is the list the editor opens with, and the phone shows its “Polka”.
  await post('kolvator/config', { name: 'Pierwsza', config: listOfBanks({ Polka: uploaded('polka.wav') }) });
  const editor = await openEditor('/kolvator.html');
  const phone = await openPhone('/kolvator/phone.html');
  await phone.getByRole('button', { name: 'Polka' }).tap();
  // No television is open in this test, so the editor's own page plays the music.
  await until(() => sounding(editor)).toMatch(/polka/);
  await editor.locator('#config-select').selectOption('Druga');
  await press(editor, 'Kod dla telefonu');
  await press(editor, '▶️ Start');
  await phone.getByRole('button', { name: 'Walc' }).waitFor();
  // The phone already shows the new list, yet the old track must keep both its sound and its mark,
  // though it isn't in that list.
  expect(await sounding(editor)).toMatch(/polka/);
  expect(await marked(phone, 'playing')).toEqual(['Polka']);

  await press(editor, 'Edytor');
  await editor.getByTitle('Więcej').click();
  await press(editor, 'Nowa lista');
  await press(editor, 'Utwórz nową');
  let arrive = () => {};
  const sent = new Promise<void>((done) => {
    arrive = done;
  });
  // Holds the upload until arrive is called, so the attempt to start another new list below falls
  // in the middle of it.
  await editor.route('**/upload*', (route) => sent.then(() => route.continue()));
  await editor.locator('input[type=file]').setInputFiles(song('Samba.wav'));
  await editor.getByTitle('Więcej').click();
  await press(editor, 'Nowa lista');
  // Turning back has to keep the bank being filled, so that the track from the delayed upload
  // still finds its place once released.
  await press(editor, 'Wróć do edycji');
  arrive();
  await editor.locator('.track').waitFor();
  await press(editor, 'Kod dla telefonu');
  await press(editor, '▶️ Start');
  await editor.getByPlaceholder('Nazwa listy').press('Enter');
  await phone.getByRole('button', { name: 'Samba' }).waitFor();
  expect(await sounding(editor)).toMatch(/polka/);
});

test('dwa telefony gospodarza: budzący się nie wraca ze swoją grą, a „Zamknij” nie ucisza cudzej', async () => {
  await post('kolvator/config', {
    config: listOfBanks({ Polka: uploaded('polka.wav') }, { Walc: uploaded('walc.wav') }),
  });
  const config = setOfTiles({ Brawa: uploaded('brawa.wav') });
  await post('orvessa/config', { config });
  const [tv, first, second] = await Promise.all([openTv(), openPhone(), openPhone()]);
  await press(first, 'Kolvator');
  // “Walc” is in the second bank, so the first phone has to move on to it before tapping.
  await first.getByRole('button', { name: 'Następny panel' }).click();
  await tapOnceTvListens(tv, padOf(first), 'kolvator', 'Walc');
  await press(second, 'Kolvator');
  // The second phone never changed the bank itself. Seeing the mark shows that it followed to
  // where the track is playing.
  await until(() => marked(padOf(second), 'playing')).toEqual(['Walc']);
  await until(() => marked(padOf(first), 'playing')).toEqual(['Walc']);

  // Muzyka do tańca gra dalej pod zabawą z drugiego telefonu.
  await second.reload();
  await press(second, 'Gry');
  await press(second, 'Orvessa');
  await tv.frameLocator('#iframe-orvessa').locator('audio').first().waitFor({ state: 'attached' });
  await padOf(second).getByRole('button', { name: 'Brawa' }).tap();
  // The order depends on the order of frames on the page, so both are accepted. Both sounds have
  // to be there at once.
  await until(() => sounding(tv)).toMatch(/brawa.*walc|walc.*brawa/);
  await press(first, /^Zamknij$/);
  // The pattern covers the whole text: only one address may remain, so the dance music stopped and
  // the other phone's sound went on.
  await until(() => sounding(tv)).toMatch(/^\S*brawa\.wav$/);

  await press(first, 'Ovra Sampler');
  await until(() => sounding(tv)).toBe('');
  // The phone wakes with “Orvessa” still open, though the other has started the sampler meanwhile.
  // Its pad must close and the sampler must stay active on the server.
  await loseWifi(second);
  await second.locator('.music-pad').waitFor({ state: 'hidden' });
  expect(await call(server, 'GET', '/api/ovra-sampler/config')).toMatchObject({ active: true });
  await press(second, 'Orvessa');
  await padOf(second).getByRole('button', { name: 'Brawa' }).tap();
  await until(() => sounding(tv)).toMatch(/brawa/);
  // By now this phone's game has been replaced by the other's, so closing it may only tidy up its
  // own screen.
  await press(first, /^Zamknij$/);
  await first.locator('.music-pad').waitFor({ state: 'hidden' });
  await until(() => marked(padOf(second), 'playing')).toEqual(['Brawa']);
  expect(await sounding(tv)).toMatch(/brawa/);
});

test('dwa telefony gospodarza: kto zamyka grę, nie zabiera jej drugiemu, a ostatni ją wyłącza', async () => {
  const [polka, walc] = [uploaded('polka.wav'), uploaded('walc.wav')];
  // The name and id come after the spread and so replace those of the bank. Both games hold the
  // same track, so the address alone can't tell which of them is playing.
  const games = ['Pierwsza', 'Druga'].map((name) => ({
    ...listOfBanks({ Polka: polka }).banks[0],
    name,
    id: name,
  }));
  await post('music-games', { games });
  await post('kolvator/config', { config: listOfBanks({ Walc: walc }) });
  const [tv, first, second] = await Promise.all([openTv(), openPhone(), openPhone()]);
  await press(first, /Pierwsza/);
  await tapOnceTvListens(tv, padOf(first), 'spiewaj', 'Polka');
  await press(second, /Druga/);
  // Because the track is the same, the change of game is recognised by the silence between them.
  await until(() => sounding(tv)).toBe('');
  await first.locator('.music-head').getByText('Druga').waitFor();
  await tapOnceTvListens(tv, padOf(second), 'spiewaj', 'Polka');
  await press(first, /^Zamknij$/);
  await first.locator('.music-pad').waitFor({ state: 'hidden' });
  // Nothing announces that a sound was left alone, so the test gives an unwanted stop half a
  // second to show itself before checking.
  await first.waitForTimeout(500);
  // Either the uploaded file or its copy with evened loudness may be playing, depending on whether
  // the copy was ready.
  expect(await sounding(tv)).toMatch(/polka|music-norm/);

  await press(first, 'Kolvator');
  await press(second, 'Kolvator');
  await tapOnceTvListens(tv, padOf(second), 'kolvator', 'Walc');
  await press(first, /^Zamknij$/);
  await first.locator('.music-pad').waitFor({ state: 'hidden' });
  await first.waitForTimeout(500);
  expect(await marked(padOf(second), 'playing')).toEqual(['Walc']);
  expect(await sounding(tv)).toMatch(/walc/);
  // No other phone has the game open any more, so this time closing has to silence the television
  // and turn the game off on the server.
  await press(second, /^Zamknij$/);
  await until(() => sounding(tv)).toBe('');
  expect(await call(server, 'GET', '/api/kolvator/config')).toMatchObject({ active: false });
});

test('utwór z pytania słychać, choć grał długi kafelek samplera', async () => {
  const config = setOfTiles({ Brawa: uploaded('brawa.wav') });
  await post('ovra-sampler/config', { name: 'Moje', config });
  await post('ovra-sampler/bank-assignment', { bankAssignments: ['Moje'] });
  // Within this test song is the address of an uploaded file and hides the helper of the same
  // name.
  const song = uploaded('przeboj.wav');
  const questions = [
    { type: 'MUSIC', question: 'Kto śpiewa?', answers: ['A', 'B'], correct: 0, audio: song },
  ];
  storeFile(server.dataDir, 'quizzes/wesele.json', { questions });
  const [tv, phone] = await Promise.all([openTv(), openPhone()]);
  await press(phone, 'Ovra Sampler');
  await tapOnceTvListens(tv, padOf(phone), 'sampler', 'Brawa');
  const host = await server.host();
  host.emit('admin_load_quiz', 'wesele.json');
  host.emit('admin_start_question', 0);
  const music = tv.frameLocator('#iframe-quiz').locator('#audio-music');
  // Both properties are read, because a muted player can run without being heard, and a paused one
  // isn't running at all.
  await until(() => music.evaluate(({ paused, muted }: HTMLAudioElement) => [paused, muted])).toEqual([
    false,
    false,
  ]);
  // The phone has to learn that its tile was stopped, or it would go on showing it as playing.
  await until(() => marked(padOf(phone), 'playing')).toEqual([]);

  // Pod zdjęciami gra znowu muzyka z sali; po powrocie do pytania ma brzmieć ono.
  host.emit('screen_switch', { mode: 'guest-photos' });
  await tapOnceTvListens(tv, padOf(phone), 'sampler', 'Brawa');
  host.emit('screen_switch', { mode: 'quiz', keep: true });
  await until(() => marked(padOf(phone), 'playing')).toEqual([]);
  await until(() => music.evaluate(({ paused, muted }: HTMLAudioElement) => [paused, muted])).toEqual([
    false,
    false,
  ]);
});

test('drugie stuknięcie w kafelek nie zamyka gry, którą pierwsze dopiero włącza', async () => {
  await post('orvessa/config', { config: setOfTiles({ Brawa: uploaded('brawa.wav') }) });
  const phone = await openPhone();
  // The request that starts the game waits until arrive is called, so the second press surely
  // comes while the first is still on its way.
  let arrive = () => {};
  const onSlowWifi = new Promise<void>((done) => {
    arrive = done;
  });
  await phone.route('**/start', async (route) => {
    await onSlowWifi;
    await route.continue();
  });
  await press(phone, 'Orvessa');
  await press(phone, 'Orvessa');
  arrive();
  await padOf(phone).getByRole('button', { name: 'Brawa' }).waitFor();
  expect(await call(server, 'GET', '/api/orvessa/config')).toMatchObject({ active: true });
});

test('sampler zamknięty na wierzchu panelu kończy to, co sam zaczął, a nie występ sprzed niego', async () => {
  const [phone, tv] = await Promise.all([openPhone(), server.host()]);
  // This connection stands in for the television and joins as the one that plays sound, so the
  // test can catch the commands themselves without a page.
  tv.emit('ovra_sampler_join_screen', { audioHost: true });
  // The sampler is either on or off before the overlay opens, and closing must restore exactly
  // that. The first pass expects active to stay true, the second false.
  for (const wasOn of [true, false]) {
    await post(`ovra-sampler/${wasOn ? 'start' : 'stop'}`);
    await swipe(phone, 20, 60, 300);
    // Listening begins before the tap, and likewise before closing below; an event sent earlier
    // than that would be lost.
    const played = next(tv, 'ovra_sampler_play');
    await padOf(phone, 'Sampler').locator('.sound').first().tap();
    await played;
    const silenced = next(tv, 'ovra_sampler_stop');
    const closed = phone.waitForResponse('**/ovra-sampler/stop');
    await press(phone, 'Zamknij sampler');
    // Waits until the whole response has arrived, so the question about active is asked after the
    // server has dealt with the stop.
    await (await closed).finished();
    await silenced;
    expect(await call(server, 'GET', '/api/ovra-sampler/config')).toMatchObject({ active: wasOn });
    await phone.locator('.sampler-overlay').waitFor({ state: 'hidden' });
  }
});

test('„wstecz” w telefonie nie zamienia otwartego pulpitu na poprzedni ani na pusty', async () => {
  const phone = await openPhone();
  // Loading a new address in an existing frame can add a step to the browser history. Equal length
  // before and after means that “back” has no earlier pad to return to.
  const steps = () => phone.evaluate(() => history.length);
  const before = await steps();
  for (const game of ['Ovra Sampler', 'Orvessa', 'Kolvator']) {
    await press(phone, game);
    await padOf(phone).locator('main > *').first().waitFor();
  }
  await swipe(phone, 20, 60, 300);
  await padOf(phone, 'Sampler').locator('.sound').first().waitFor();
  await press(phone, 'Zamknij sampler');
  await press(phone, /^Zamknij$/);
  await phone.locator('.music-pad').waitFor({ state: 'hidden' });
  expect(await steps()).toBe(before);
});

test('dotknięcie, zanim pulpit w ramce się połączy, nie przepada', async () => {
  await post('kolvator/config', { config: listOfBanks({ Polka: uploaded('polka.wav') }) });
  const tv = await server.guest();
  tv.emit('kolvator_join_screen', { audioHost: true });
  const phone = await openPhone();
  // Applies only to documents loaded from now on. The panel itself is already open and keeps its
  // normal connection, while the pad's frame gets the changed one.
  await phone.addInitScript(() => {
    // Zegar stoi, żeby na zajętym komputerze dotknięcie się nie przedawniło.
    const now = Date.now();
    Date.now = () => now;
    const send = WebSocket.prototype.send;
    const touched = new Promise((done) => addEventListener('touchend', done));
    // Everything the frame sends is held until the finger is lifted, so the tap always comes
    // before the connection is of any use.
    WebSocket.prototype.send = function (data) {
      void touched.then(() => send.call(this, data));
    };
  });
  await press(phone, 'Kolvator');
  const played: string[] = [];
  tv.on('kolvator_play', ({ trackId }) => played.push(trackId));
  await padOf(phone).getByRole('button', { name: 'Polka' }).tap();
  // The exact list matters: the tap has to arrive, and arrive once.
  await until(() => played).toEqual(['Polka']);
  await until(() => marked(padOf(phone), 'playing')).toEqual(['Polka']);
});

test('Deziz oruduzi: edytor nie zapisze listy, której nie wczytał, a bez telewizora gra sam', async () => {
  await post('deziz-oruduzi/config', {
    name: 'Bitwa',
    config: listOfBanks({ Panie: uploaded('panie.mp3') }),
  });
  // The good contents are kept aside, so the damaged file can be put right later without going
  // through the editor.
  const stored = readFileSync(join(server.dataDir, 'deziz-oruduzi-configs/Bitwa.json'), 'utf8');
  storeFile(server.dataDir, 'deziz-oruduzi-configs/Bitwa.json', '{');
  const editor = await openEditor('/deziz-oruduzi.html');
  await editor.getByText('jest uszkodzony').waitFor();
  // With the save button missing, an editor that couldn't read the list has no way to write an
  // empty one over it.
  expect(await editor.getByRole('button', { name: 'Zapisz' }).count()).toBe(0);
  storeFile(server.dataDir, 'deziz-oruduzi-configs/Bitwa.json', stored);

  // The page isn't reloaded after the file is repaired. This button appears only if the editor
  // tries again by itself.
  await press(editor, 'Kopiuj bank');
  await press(editor, 'Wklej bank');
  await editor.getByPlaceholder('Nazwa wyświetlana').fill('Panowie');
  await press(editor, 'Zapisz');
  await editor.getByText('Zapisano.').waitFor();

  const phone = await openPhone('/deziz-oruduzi/phone.html');
  await phone.getByRole('button', { name: 'Panie' }).waitFor();
  await swipe(phone, 400, 300, 60);
  await phone.getByText('Bank 1 (kopia)').waitFor();
  await phone.getByRole('button', { name: 'Panowie' }).tap();
  await until(() => sounding(editor)).toMatch(/panie\.mp3|music-norm/);
  // The phone loses its connection and then the page that played the music goes away. Afterwards
  // the track must be shown as used and no longer as playing.
  await phone.evaluate(() => dispatchEvent(new Event('zerwij')));
  await editor.close();
  await until(() => marked(phone, 'used')).toEqual(['Panowie']);
});

test('studio z uszkodzonym plikiem zaczyna się od nowa, a bez połączenia tylko czeka', async () => {
  storeFile(server.dataDir, 'music-games.json', '{');
  const studio = await openEditor('/studio-gier-muzycznych.html');
  const anew = studio.getByRole('button', { name: 'Zacznij od nowa' });
  await anew.waitFor();
  // From now on the questions fail before reaching the server. The message has to change, and the
  // button for starting anew must vanish, as the state of the file is no longer known.
  await studio.route('**/api/music-games', (route) => route.abort());
  await studio.getByText('brak połączenia').waitFor();
  expect(await anew.count()).toBe(0);
  await studio.unroute('**/api/music-games');
  // The click waits for the button to return, which happens once the connection is back and the
  // file is again found damaged.
  await anew.click();
  await press(studio, 'Zapisz');
  // A file already exists under this name, so saving asks for consent before replacing it.
  await press(studio, 'Zastąp');
  await studio.getByText('Zapisano 1 grę').waitFor();
});

test('w oknie programu nagranie zostaje na miejscu, chyba że serwer go stamtąd nie zagra', async () => {
  // Makes the folder “dom” the home folder, so the first recording lies inside it and the one from
  // “pendrive” outside.
  vi.stubEnv('HOME', join(files, 'dom'));
  const [own, stick] = [song('dom/z domu.mp3'), song('pendrive/z pendrive.mp3')];
  const studio = await openEditor('/studio-gier-muzycznych.html');
  await press(studio, /^\+\s*Nowa gra/);
  // Adding a game also opens it. Going back to the first one puts the tracks into games[0], which
  // is read at the end.
  await studio.locator('.game').first().click();
  for (const [count, path] of [own, stick].entries()) {
    // Imitates the program window, which can tell the path of a chosen file. The function runs in
    // the page and can't see the test's variables, so the path is passed as an argument, anew for
    // each file.
    await studio.evaluate(
      (known) => Object.assign(window, { kolvatorNative: { pathForFile: async () => known } }),
      path,
    );
    await studio.locator('input[type=file]').setInputFiles(path);
    await studio.locator('.track').nth(count).waitFor();
  }
  await studio.keyboard.press('Control+s');
  await studio.getByText('Zapisano 2 gry').waitFor();
  // The recording from the home folder keeps its own path. The other is copied to uploads, and its
  // display name still comes from the original file.
  expect(storedJson(server, 'music-games.json').games[0].tracks).toMatchObject([
    { audio: own },
    { audio: expect.stringMatching(/^\/uploads\//), displayName: 'z pendrive' },
  ]);
});
