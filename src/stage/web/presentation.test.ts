/*
 * Runs presentations end to end: a real browser opens the editor, the phone panel and the TV page,
 * while a host socket sends the server commands directly. Tests then look at what the TV or a
 * panel shows, or at the JSON written under the server's data directory. The browser is shared by
 * the tests, but the server and the host socket start anew for each one. Most of the care goes
 * into order: listeners are set before the action they wait for, and slow answers are held back on
 * purpose.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, Locator, Page, Route } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { openBrowser, visit } from '../../../test/browser.ts';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../test/server.ts';
import type { PresentationConfig } from '../common/presentation.ts';

let browser: Browser;
let server: TestServer;
let host: TestSocket;
beforeAll(async () => {
  browser = await openBrowser();
});
beforeEach(async () => {
  server = await startTestServer();
  host = await server.host();
});
// Pages close before the server they talk to. The browser itself stays open for the next test.
afterEach(async () => {
  for (const context of browser.contexts()) await context.close();
  await server.close();
});
afterAll(() => browser.close());

/** Mały ekran, bo w testach efekty rysuje procesor. */
const openTv = (query = '') =>
  visit(browser, 'tv', `${server.url}/prezentacja-screen.html${query}`, {
    viewport: { width: 320, height: 180 },
  });
/**
 * Exact, because Playwright otherwise matches parts of names, and „Zapisz” would also find „💾
 * Zapisz jako”.
 */
const button = (page: Page | Locator, name: string) => page.getByRole('button', { name, exact: true });
/**
 * The selector is glued straight onto the active frame. With a leading space it looks for
 * something inside the frame, and without one, as in [data-index="0"], it tests the frame itself.
 */
const shown = (tv: Page, selector: string) => tv.locator(`.slide.active${selector}`).waitFor();
/**
 * Reads the file as it stands at this moment, so after a save the test first waits for the message
 * that it is done.
 */
const stored = (name: string): PresentationConfig =>
  JSON.parse(readFileSync(join(server.dataDir, 'prezentacje', `${name}.json`), 'utf8'));

/**
 * Puts a configuration on disk without the editor and returns once the server reports it loaded.
 * The name is fixed, so a second load in the same test replaces the first file.
 */
async function load(config: PresentationConfig) {
  writeFileSync(join(server.dataDir, 'prezentacje', 'Test.json'), JSON.stringify(config));
  host.emit('prezentacja_load', { name: 'Test' });
  await next(host, 'prezentacja_loaded');
}

/**
 * Needs ffmpeg on the machine. It makes one second of a test picture with a sine tone, so the film
 * has a sound track too. The pixel format is given because the encoder could otherwise keep full
 * colour resolution, which browsers often cannot play.
 */
function clip(name: string, codec: string): string {
  const file = join(server.dataDir, 'uploads', name);
  const sources = ['testsrc=size=160x90:duration=1', 'sine=duration=1'].flatMap((source) => [
    '-f',
    'lavfi',
    '-i',
    source,
  ]);
  execFileSync('ffmpeg', ['-loglevel', 'error', ...sources, '-c:v', codec, '-pix_fmt', 'yuv420p', file]);
  return file;
}

/**
 * Waiting for the file chooser starts together with the click; started after it, the wait could
 * miss the event.
 */
async function pick(page: Page, name: string, files: string[]) {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button(page, name).click()]);
  await chooser.setFiles(files);
}

async function openCard() {
  const phone = await visit(browser, 'phone', `${server.url}/admin-pwa.html`, { deviceScaleFactor: 1 });
  await phone.getByRole('button', { name: 'Admin' }).click();
  await phone.locator('.picker').getByRole('button', { name: 'Prezentacje' }).click();
  return phone;
}

async function loadFromPhone(phone: Page, name: string) {
  await phone.getByLabel('Plik prezentacji (JSON)').selectOption(name);
  await button(phone, 'Załaduj').click();
  await phone.locator('.presentation-card .now b').waitFor();
}

test('prezentacja z każdym rodzajem slajdu: z edytora, przez telefon, na telewizor', async () => {
  const editor = await visit(browser, 'laptop', `${server.url}/editor-prezentacja.html`);
  await editor.locator('#preset-name').fill('Wesele 2024!');
  await button(editor, '➕ Napis').click();
  // The angle brackets check that the text reaches the TV as typed and is not taken for markup.
  await editor.getByLabel('Tekst').fill('a<b>b');
  await button(editor, 'Zastosuj').click();
  await pick(editor, 'DODAJ ZDJECIA', ['public/uploads/quiz-kot.webp']);
  await editor.getByText('quiz-kot.webp').waitFor();
  await pick(editor, '➕ Film', [clip('film.mp4', 'libx264')]);
  await editor.getByText('film.mp4').waitFor();
  for (const kind of ['🕐 Zegar', '📊 dB', '🎵 Logo Bouncer', '✨ Deruzede', '⏱ Odliczanie'])
    await button(editor, kind).click();
  await editor.getByLabel('Czas odliczania').fill('7');
  // The countdown was added last. One step up makes it seventh and Deruzede eighth, which is the
  // order checked on the TV: seven selectors in the loop, then the canvas.
  await editor.getByTitle('Wyżej').last().click();
  await button(editor, '💾 Zapisz').click();
  await editor.getByText('Zapisano: Wesele 2024!').waitFor();

  const [tv, phone] = await Promise.all([openTv(), openCard()]);
  await tv.getByText('Wybierz prezentację w panelu admina.').waitFor();
  // The list knows the presentation by its file, so „Wesele 2024!” is picked here as Wesele_2024.
  await loadFromPhone(phone, 'Wesele_2024');
  const slides = [
    ' :text("a<b>b")',
    ' img[src*="Wesele_2024"]',
    ' video[src$="film.mp4"]',
    ' .clock-time:text-matches("^..:..:..$")',
    ' .db-value:text-matches(",. dB")',
    ' .logo-img[style*="scale"]',
    // Na zajętym komputerze pierwsza sekunda mija, zanim ktoś spojrzy.
    ' .countdown-time:text-matches("^(7:00|6:5.)$")',
  ];
  // The TV and the phone must agree on each place before the next click. Seven clicks from slide 1
  // end on slide 8.
  for (const [place, slide] of slides.entries()) {
    await shown(tv, slide);
    await phone.getByText(`Slajd ${place + 1} z 8`).waitFor();
    await button(phone, '▶').dispatchEvent('click');
  }
  await shown(tv, ' canvas');
  await button(phone, '⏱ Odliczanie').click();
  // A decimal comma has to work: 1,5 minutes is 90 seconds, shown as 1:30.
  await phone.getByPlaceholder('np. 1,5').fill('1,5');
  await button(phone, 'OK').click();
  await tv.locator('#live-overlay').getByText('1:30').waitFor();
  // The handler must be in place before the file is picked. An open dialog blocks the page, and
  // with no listener Playwright would dismiss it and its message would be lost.
  const refusal = phone.waitForEvent('dialog').then(async (dialog) => {
    await dialog.accept();
    return dialog.message();
  });
  const heic = join(server.dataDir, 'IMG_1.HEIC');
  // Only the opening of a HEIC file: four bytes, the ftyp mark and the heic brand, with no picture
  // behind them.
  writeFileSync(heic, '....ftypheic');
  await pick(phone, '📁 Obrazek', [heic]);
  expect(await refusal).toContain('HEIC');
  await pick(phone, '📁 Obrazek', ['public/uploads/quiz-pies.webp']);
  await tv.locator('#prez-photo-img').waitFor();
  await button(phone, '↻ Obróć').click();
  await tv.locator('#prez-photo-img.sideways').waitFor();
  // Strzałka zmieniłaby tu tylko wygląd tła.
  await button(phone, 'Następny slajd').click();
  // The show was on slide 8, so one step forward wraps round to the first.
  await phone.getByText('Slajd 1 z 8').waitFor();
});

test('edytor pyta o zdjęcia w drodze, a spóźnione nie wchodzą do następnej prezentacji', async () => {
  // Requests made by a service worker would bypass the route set on the page, and the upload could
  // not be held back.
  const editor = await visit(browser, 'laptop', `${server.url}/editor-prezentacja.html`, {
    serviceWorkers: 'block',
  });
  let sent: Route | undefined;
  // The handler neither continues nor answers the request, so the upload hangs until the test
  // calls continue on it. Only the latest request is remembered.
  await editor.route('**/upload', (route) => {
    sent = route;
  });
  // Returns when the upload has left the page, not when it is answered, so the caller acts while
  // the photo is still on its way.
  const choose = async (name: string, files: string[]) => {
    const sending = editor.waitForRequest('**/upload');
    await pick(
      editor,
      name,
      files.map((file) => `public/uploads/${file}.webp`),
    );
    await sending;
  };
  await editor.locator('#preset-name').fill('Zdjęcia');
  await choose('DODAJ ZDJECIA', ['quiz-kot']);
  await button(editor, '💾 Zapisz').click();
  await button(editor, 'Wróć do edycji').click();
  await sent?.continue();
  await editor.getByTitle('Edytuj').click();
  await choose('📁 Wybierz pliki', ['quiz-pies']);
  await button(editor, '💾 Zapisz').click();
  // Saving without the photo does not give up the upload: once the request is let go,
  // quiz-pies.webp still appears in the editor.
  await button(editor, 'Zapisz bez niego').click();
  await editor.getByText('Zapisano: Zdjęcia').waitFor();
  await sent?.continue();
  await editor.getByText('quiz-pies.webp').waitFor();

  await choose('DODAJ ZDJECIA', ['quiz-kot', 'quiz-taniec']);
  await editor.getByLabel('Otwórz').selectOption('x4');
  await button(editor, 'Porzuć zmiany').click();
  await expect.poll(() => editor.locator('#preset-name').inputValue()).toBe('x4');
  await sent?.continue();
  await button(editor, 'DODAJ ZDJECIA').waitFor();
  // One edit button is the single slide of x4. A higher count would mean that a photo meant for
  // the abandoned presentation got in.
  expect(await editor.getByTitle('Edytuj').count()).toBe(1);
});

test('tło nastrojone z telefonu widać od razu, a „Zapisz” bierze ostatni ruch suwaka', async () => {
  const [tv, phone] = await Promise.all([openTv(), openCard()]);
  await loadFromPhone(phone, 'x4');
  // The TV background carries its settings in the hash. The 0.07 at its start returns below as the
  // saved speed, and the 15 that comes with Marmur as the saved field.
  await shown(tv, ' fluid-bg[hash^="#p=0.07,"]');
  await phone.getByLabel('Typ wzoru').selectOption('Marmur');
  await shown(tv, ' fluid-bg[hash*=",0,0,15,"]');
  await button(phone.locator('.presentation-card details'), 'Zapisz').click();
  // The slider moves when the overwrite question is already open, and the answer follows at once.
  // The file gets 0.5 only if this last move reaches the server ahead of the save.
  await phone.getByRole('slider', { name: 'Dim (0–1)' }).fill('0.5');
  await button(phone.getByRole('dialog', { name: 'Nadpisać preset?' }), 'Zapisz').click();
  await phone.getByText('Zapisano: x4').waitFor();
  expect(stored('x4').vizSettings?.fluidBg).toMatchObject({ field: 15, dim: 0.5, speed: 0.07 });
});

test('edytor otwarty wcześniej pyta, zanim zapisze się na tle nastrojonym z telefonu', async () => {
  const editor = await visit(browser, 'laptop', `${server.url}/editor-prezentacja.html`);
  await editor.locator('select').first().selectOption('x4');
  await expect.poll(() => editor.locator('#preset-name').inputValue()).toBe('x4');
  const save = () => button(editor, '💾 Zapisz').click();
  // The editor's own save comes first and passes without a question. The later question is then
  // due to the phone's save in between and not to an old copy.
  await save();
  await editor.getByText('Zapisano: x4').waitFor();

  const phone = await openCard();
  await loadFromPhone(phone, 'x4');
  await phone.getByLabel('Typ wzoru').selectOption('Marmur');
  await button(phone.locator('.presentation-card details'), 'Zapisz').click();
  await button(phone.getByRole('dialog', { name: 'Nadpisać preset?' }), 'Zapisz').click();
  await phone.getByText('Zapisano: x4').waitFor();
  await save();
  await editor.getByText('zapisano tymczasem gdzie indziej').waitFor();
  // Field 15 is still there, so the editor has written nothing while its question is open.
  expect(stored('x4').vizSettings?.fluidBg).toMatchObject({ field: 15 });
});

test('„Zapisz jako” pyta, zanim zastąpi otwartą prezentację, a o jej własną nazwę i o nową kopię nie pyta', async () => {
  const editor = await visit(browser, 'laptop', `${server.url}/editor-prezentacja.html`, {
    serviceWorkers: 'block',
  });
  await editor.getByLabel('Otwórz').selectOption('x4');
  await expect.poll(() => editor.locator('#preset-name').inputValue()).toBe('x4');
  const saveAs = async (name: string) => {
    await button(editor, '💾 Zapisz jako').click();
    await editor.locator('dialog input').fill(name);
    await editor.keyboard.press('Enter');
  };
  // Another title, but it comes down to the same file as the open x4, hence the question. Going
  // back must leave the stored name as it was.
  await saveAs('x4?');
  await button(editor, 'Wróć do edycji').click();
  expect(stored('x4').name).toBe('x4');
  // A capital letter is enough for a separate copy, so this one is saved without asking.
  await saveAs('X4');
  await editor.getByText('Zapisano jako: X4').waitFor();
  await saveAs('X4?');
  await button(editor, 'Zastąp').click();
  await editor.getByText('Zapisano jako: X4?').waitFor();
  await button(editor, '💾 Zapisz').click();
  await editor.getByText('Zapisano: X4?').waitFor();

  // Potwierdzenie przepada, a o własny zapis strona potem nie pyta.
  const losesAnswer = (route: Route) => route.fetch().then(() => route.abort());
  // The route lets the server finish and only then drops the answer, so Kopia exists although the
  // editor reports an error. It works once; the second save goes through, with a clock added so
  // that its content differs from the first.
  await editor.route('**/api/prezentacje/save', losesAnswer, { times: 1 });
  await saveAs('Kopia');
  await editor.getByText('Błąd: Brak połączenia').waitFor();
  await button(editor, '🕐 Zegar').click();
  await saveAs('Kopia');
  await editor.getByText('Zapisano jako: Kopia').waitFor();
});

test('preset nie nadpisze bez pytania prezentacji ukrytej na liście ani nie „wczyta” takiej, której nie ma', async () => {
  // An empty object has no slides to show, yet it takes the name: „Demo 1” leads to Demo_1.json,
  // and the save must stop at the notice.
  writeFileSync(join(server.dataDir, 'prezentacje', 'Demo_1.json'), '{}');
  const phone = await openCard();
  await loadFromPhone(phone, 'Deruzede');
  await phone.getByLabel('Nowa nazwa').fill('Nie ma takiej');
  await button(phone, 'Wczytaj').click();
  await phone.getByText('Nie znaleziono').waitFor();
  await phone.getByLabel('Nowa nazwa').fill('Demo 1');
  await button(phone.locator('.presentation-card details'), 'Zapisz').click();
  await phone.getByText('Preset „Demo 1” już istnieje.').waitFor();
});

test('filmy grają po kolei, zepsuty jest pomijany, a muzyka wraca po nich i po zerwanym połączeniu', async () => {
  clip('a.mp4', 'libx264');
  clip('b.webm', 'libvpx-vp9');
  // The middle film is never created, so the player has to get past it to reach the third.
  const films = ['a.mp4', 'brak.mp4', 'b.webm'].map((file) => ({ type: 'video', src: `uploads/${file}` }));
  await load({ slides: [...films, { type: 'countdown' }], backgroundMusic: 'uploads/melodia-walc.mp3' });
  const tv = await openTv();
  await shown(tv, ' video');
  // Left unawaited on purpose: the listener must be in the page before the first film starts, and
  // its result is collected after play.
  const heard = tv.evaluate(() => {
    const sounds: unknown[] = [];
    return new Promise((done) => {
      function ended({ target }: Event) {
        const { muted, volume } = target as HTMLVideoElement;
        if (sounds.push([muted, volume.toFixed(3)]) === 2) done(sounds);
      }
      // Media events do not bubble, so window hears them only in the capture phase.
      addEventListener('ended', ended, true);
    });
  });
  // Inaczej „dalej” i powrót do prezentacji cofałyby salę do filmu.
  const followed = next(host, 'prezentacja_slide', ({ index }) => index === 3);
  // The countdown asks for its alarm tune only when no music plays. A request for it would mean
  // that slide 3 started before the music was back.
  const countdownTune = vi.fn();
  tv.on('request', (request) => request.url().includes('podziekowanie') && countdownTune());
  host.emit('prezentacja_play');
  // Two endings, both with sound and at the same volume: the missing film gave none.
  expect(await heard).toEqual(Array(2).fill([false, '0.708']));
  const musicPlays = () =>
    tv.waitForFunction(() => document.querySelector<HTMLAudioElement>('#bg-music')?.paused === false);
  await musicPlays();
  await followed;
  expect(countdownTune).not.toHaveBeenCalled();

  await tv.evaluate('releaseTramvelaStage()');
  // After the release no audio element and no loaded video is left, so the music awaited below has
  // to be started afresh by the command.
  expect(await tv.locator('audio, video[src]').count()).toBe(0);
  host.emit('prezentacja_go', { index: 3 });
  await musicPlays();
});

test('zegar zmienia się z pełną minutą, a drugie odliczanie wieczoru rusza od nowa', async () => {
  const tv = await openTv();
  await tv.clock.install({ time: new Date(2030, 5, 1, 21, 4, 35) });
  await load({ slides: [{ type: 'visualization', vizOverlayClock: true, vizOverlayClockSeconds: false }] });
  await shown(tv, ' :text("21:04")');
  // 21:04:35 and 26 seconds make 21:05:01, just past the full minute.
  await tv.clock.fastForward(26_000);
  expect(await tv.locator('.clock-time').textContent()).toBe('21:05');

  const overlay = tv.locator('#live-overlay');
  host.emit('prezentacja_overlay', { type: 'countdown', countdownMinutes: 1 });
  host.emit('prezentacja_play');
  await tv.locator('#countdown-alarm').waitFor({ state: 'attached' });
  await tv.clock.fastForward(61_000);
  await overlay.locator('.countdown-zero').getByText('0:00').waitFor();
  await tv.locator('#countdown-bell').waitFor({ state: 'attached' });
  // The first countdown has reached zero, and run shows only 0:00 for a slide marked that way.
  // Seeing 9 minutes proves that the mark was cleared and the new time is running.
  host.emit('prezentacja_overlay', { type: 'countdown', countdownMinutes: 10 });
  await overlay.getByText(/^9:\d\d$/).waitFor();
});

test('minuty z panelu ustawiają slajd z odliczaniem, a zbłąkane „dalej” go nie cofa', async () => {
  const tv = await openTv();
  await tv.clock.install();
  await load({ slides: [{ type: 'countdown', minutes: 5 }] });
  host.emit('prezentacja_play');
  host.emit('prezentacja_overlay', { type: 'countdown', countdownMinutes: 12.5 });
  await shown(tv, ' :text-matches("^12:(30|2.)$")');
  // Po dłuższym skoku telewizor uznałby, że serwer zamilkł, i połączyłby się od nowa.
  await tv.clock.fastForward(31_000);
  for (const step of ['prezentacja_next', 'prezentacja_prev'] as const) host.emit(step);
  // The loop command serves as a fence: its answer comes after the server has dealt with both
  // steps sent before it.
  await next(host.emit('prezentacja_loop', { loop: true }), 'prezentacja_loop');
  // 12:30 less 31 seconds is 11:59. A countdown restarted by next or prev would be back above 12
  // minutes.
  await shown(tv, ' :text-matches("^11:..$")');
  await load({ slides: [{ type: 'visualization' }] });
  expect(await tv.locator('#live-overlay .countdown').count()).toBe(0);
});

// Slide: 5 minutes less 61 seconds is 3:59, and the 6 sent with type none must not count. Overlay:
// 6 minutes start at 61 seconds and the reload comes at 122, which again leaves 61 seconds gone
// and 4:59 on the screen.
test.each([
  ['slajdu', { type: 'countdown', minutes: 5 }, 'none', '3:'],
  ['z nakładki', { type: 'visualization' }, 'countdown', '4:'],
])('odświeżony telewizor nie cofa odliczania %s', async (_kind, slide, type, minutesLeft) => {
  const tv = await openTv();
  await load({ slides: [slide] });
  // The real function is kept before the spy takes its place; calling performance.now inside the
  // mock would loop forever.
  const now = performance.now.bind(performance);
  const clock = vi.spyOn(performance, 'now');
  onTestFinished(() => clock.mockRestore());
  await next(host.emit('prezentacja_play'), 'prezentacja_playing');
  clock.mockImplementation(() => now() + 61_000);
  await next(host.emit('prezentacja_overlay', { type, countdownMinutes: 6 }), 'prezentacja_overlay');
  if (type === 'countdown') clock.mockImplementation(() => now() + 122_000);
  await tv.reload();
  // A face is drawn with 0:00 before its countdown is shown, so that text is skipped until the
  // real time appears.
  expect(await tv.locator('.countdown-time:not(:text("0:00"))').textContent()).toMatch(minutesLeft);
});

test('ze stu pięćdziesięciu zdjęć wczytują się trzy, a pokaz bez pętli staje na ostatnim', async () => {
  const slides = Array.from({ length: 150 }, (_, n) => ({
    type: 'image',
    src: `/uploads/quiz-kot.webp?${n}`,
  }));
  await load({ slides, loop: false, globalImageDurationSec: 1 });
  const tv = await openTv();
  await shown(tv, '[data-index="0"]');
  // The slide on view and its neighbours on both sides: 0, 1 and, round the end, 149.
  expect(await tv.locator('img.medium[src]').count()).toBe(3);
  await tv.clock.install();
  host.emit('prezentacja_play');
  host.emit('prezentacja_go', { index: 148 });
  await shown(tv, '[data-index="149"]');
  // Three times the one-second slide length, enough for a looping show to have left the last
  // photo.
  await tv.clock.runFor(3000);
  expect(await tv.locator('.slide.active').getAttribute('data-index')).toBe('149');
});

test('tło za quizem bierze ostatni wybór, choć wcześniejsza odpowiedź przychodzi później', async () => {
  const tv = await openTv('?bgOnly=1&name=Delikatne_tlo');
  await shown(tv, ' canvas');
  // The answer for the first name is held until the clock of the second is on screen, which forces
  // the wrong order.
  await tv.route(/name=odliczanie/, async (late) => {
    await shown(tv, ' .clock');
    await late.continue();
  });
  const answered = tv.waitForEvent('requestfinished', (request) => request.url().endsWith('odliczanie'));
  await tv.evaluate(() => {
    for (const name of ['odliczanie', 'zegar']) postMessage({ type: 'party_bg_presentation', name }, '*');
  });
  await answered;
  // A finished request does not mean the page has used it yet, so a late change gets a moment to
  // show itself.
  await tv.evaluate(() => new Promise((done) => setTimeout(done, 100)));
  expect(await tv.locator('.clock').count()).toBe(1);
});

test('bez WebGL i mikrofonu ekran nie jest czarny', async () => {
  const tv = await openTv();
  await tv.evaluate(() => {
    const { getContext } = HTMLCanvasElement.prototype;
    Object.assign(HTMLCanvasElement.prototype, {
      getContext(this: HTMLCanvasElement, kind: string) {
        return kind === '2d' ? getContext.call(this, kind) : null;
      },
    });
    // The property is a getter with no setter, so a plain assignment would not hide it.
    Object.defineProperty(navigator, 'mediaDevices', { value: undefined });
  });
  await load({
    slides: ['deruzede', 'fluid', 'milkdrop', 'led'].map((preset) => ({ type: 'visualization', preset })),
  });
  // The signs stand in the order of the presets above, as the index ties them together: two
  // gradients painted by style, then two messages.
  for (const [index, seen] of [
    ' canvas[style*="linear-gradient"]',
    ' canvas[style*="radial-gradient"]',
    ' :text("WebGL 2")',
    ' :text("Brak dostępu do mikrofonu")',
  ].entries()) {
    host.emit('prezentacja_go', { index });
    await shown(tv, seen);
  }
});
