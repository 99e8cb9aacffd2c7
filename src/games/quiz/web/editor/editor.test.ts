/*
 * Drives the quiz editor in a real browser against a running test server, and the portable editor
 * from a file on disk. Most checks follow one path: fill the page, save, then read the stored JSON
 * and uploads straight from the server's data folder. One server and one browser serve the whole
 * file, so stored files outlive the test that made them; tests therefore use their own quiz names
 * and narrow or compare their counts of uploads.
 */
import { readdirSync, readFileSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { strToU8, zipSync } from 'fflate';
import type { Browser, Page, Route } from 'playwright-core';
import sharp from 'sharp';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../../test/browser.ts';
import { makeTone } from '../../../../../test/music.ts';
import { add, giveName, save, uploaded } from '../../../../../test/quiz-editor.ts';
import { next, startTestServer, type TestServer } from '../../../../../test/server.ts';
import type { QuizFile, QuizQuestion } from '../../common/quiz-file.ts';

/**
 * Not a constant: one test stops the server and puts a new one in its place, and the helpers and
 * the final clean-up must then use the new one.
 */
let server: TestServer;
let browser: Browser;
let photo: { name: string; mimeType: string; buffer: Buffer };
/**
 * The name has a space, a comma and a Polish letter on purpose, while the content is a real MP3.
 * The path is relative, so the tests must run from the main folder of the project.
 */
const song = {
  name: 'Sto lat, młodzi.mp3',
  mimeType: 'audio/mpeg',
  buffer: readFileSync('public/uploads/sfx/question_open.mp3'),
};

beforeAll(async () => {
  [server, browser] = await Promise.all([startTestServer(), openBrowser()]);
  // Larger than the stored sizes and exactly 4:3, so the expected results come out even: 1920 ×
  // 0.75 = 1440 and 500 × 0.75 = 375.
  const picture = sharp({ create: { width: 2148, height: 1611, channels: 3, background: '#ffc53d' } });
  photo = { name: 'Zdjęcie 1.jpg', mimeType: 'image/jpeg', buffer: await picture.jpeg().toBuffer() };
});
// Closes the pages of the finished test, so they do not stay connected to the shared server during
// the next one.
afterEach(() => Promise.all(browser.contexts().map((device) => device.close())));
afterAll(() => Promise.all([server.close(), browser.close()]));

/**
 * Reads the file anew at each call, so it shows what the server has really written, not what the
 * page believes.
 */
const stored = (name: string): QuizFile =>
  JSON.parse(readFileSync(join(server.dataDir, 'quizzes', `${name}.json`), 'utf8'));
/**
 * A saved copy may get other question ids, so they are dropped before two quizzes are compared.
 */
const withoutIds = ({ questions, ...quiz }: QuizFile) => ({
  ...quiz,
  questions: questions.map(({ id: _, ...question }) => question),
});
/**
 * Stored paths begin with a slash, and `join` still keeps them inside the data folder.
 */
const pixels = async (path = '') => {
  const { width, height } = await sharp(join(server.dataDir, path)).metadata();
  return [width, height];
};

const toast = (page: Page, text: string) => page.locator('#editor-toast', { hasText: text }).waitFor();
/**
 * The exact name matters, because „🗑️ Usuń wszystkie” on the page and „Usuń wszystkie” in the
 * question that follows are two different buttons.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * Accepts a whole quiz or a bare list of questions; the tests below paste lists.
 */
async function paste(page: Page, quiz: unknown) {
  await press(page, '📋 Wklej JSON');
  await page.locator('#pasteArea').fill(JSON.stringify(quiz));
  await press(page, 'Załaduj');
}

// Goes the full circle: a card of each kind is filled in, the file on disk is checked, the server
// starts questions from it, and the page loads it and saves a copy that must be equal.
test('quiz z każdym rodzajem pytania zapisuje się tak, jak go napisano, i wraca taki sam', async () => {
  const page = await visit(browser, 'laptop', `${server.url}/editor.html`);
  await page.locator('#filename').fill('wesele Basi');
  await page.locator('#thanks-text').fill('Dziękujemy!');

  // Tags, quotes and an ampersand have to come back as the same plain text, neither escaped nor
  // removed.
  const quiz = await add(page, 'QUIZ (Wielokrotny)', 'Gdzie <b>"poszli"</b> & kiedy?');
  for (const [row, answer] of ['Kraków', 'Gdańsk', 'Łódź', 'Żory'].entries()) {
    await quiz.locator('.ans-input').nth(row).fill(answer);
  }
  // Rows count from 0, so this marks „Łódź” and the file must say `correct: 2`.
  await quiz.getByTitle('Zaznacz jeśli poprawna').nth(2).click();
  await quiz.locator('input[type=file]').setInputFiles(photo);
  await quiz.locator('.preview').waitFor();

  const music = await add(page, 'Muzyka', 'Co to za piosenka?');
  await music.locator('.ans-input').nth(4).fill('Sto lat');
  await music.getByTitle('Zaznacz jeśli poprawna').nth(4).click();
  await music.locator('input[type=file]').setInputFiles(song);
  await uploaded(page);

  await add(page, 'Głosowanie', 'Czy Tomek gotuje?');
  await (await add(page, 'Foto Głos', 'Czy to Basia?')).getByText('Tylko A').click();
  const hot = await add(page, 'HOT OR NOT', 'Która suknia?');
  await hot.locator('input[type=file]').first().setInputFiles(photo);
  await uploaded(page);
  // The second picture is typed in as an address, which checks that a path given by hand is saved
  // unchanged.
  await hot.locator('.hot-image-b-input').fill('/uploads/b.webp');
  await hot.getByText('Oba (A i B)').click();
  const estimation = await add(page, 'Szacowanie', 'Ile kilometrów?');
  // A fraction, to show that the value is not rounded. The limits are left alone, so the 0 and 100
  // expected later are what a new card starts with.
  await estimation.locator('.est-correct-value').fill('43.5');
  await add(page, 'Pytanie otwarte', 'Czego życzycie?');
  await add(page, '🔤 Pytanie z literą', 'Co zabierzesz?');
  const ships = await add(page, '⚓ Statki', 'Zatop flotę!');
  await press(page, '3 Maszty');
  // B2 is row 1 and column 1 counted from 0. Three masts placed vertically take B2, B3 and B4, so
  // the next click on B3 hits an occupied square and must be refused. The file then holds one
  // ship.
  await ships.getByRole('button', { name: 'B2', exact: true }).click();
  await ships.getByRole('button', { name: 'B3', exact: true }).click();
  await ships.getByText('Nie można umieścić statku w tym miejscu!').waitFor();
  await add(page, '👑 Wyborczy', 'Oceń kreację');
  const hnc = await add(page, '🏆 Hot or Not Champ.', 'Najładniejszy uśmiech');
  await hnc.locator('input[multiple]').setInputFiles([photo, { ...photo, name: 'Druga.jpg' }]);
  // Two photos are too few for this game. The editor says so but still lets the quiz be saved, and
  // the file keeps both.
  await hnc.getByText('2 — wymagane: 4, 8 lub 16').waitFor();
  // Moves the whole card above „Wyborczy”, which was added before it. That is why HNC comes first
  // in the order expected below.
  await hnc.getByTitle('Przesuń w górę').click();

  await save(page);
  const written = stored('wesele Basi');
  expect(written.thanksScreen).toEqual({ text: 'Dziękujemy!', image: null });
  const kinds = written.questions.map(({ type }) => type);
  expect(kinds.join()).toBe('QUIZ,MUSIC,VOTE,VOTE_IMG,HOT_OR_NOT,ESTIMATION,OPEN,LETTER,SHIPS,HNC,WYBORCZY');
  const of = (type: string) => written.questions.find((question) => question.type === type) as QuizQuestion;
  expect(of('QUIZ')).toMatchObject({
    question: 'Gdzie <b>"poszli"</b> & kiedy?',
    answers: ['Kraków', 'Gdańsk', 'Łódź', 'Żory'],
    correct: 2,
  });
  expect(await pixels(of('QUIZ').image)).toEqual([1920, 1440]);
  expect(await pixels(of('QUIZ').imageSmall)).toEqual([500, 375]);
  // An MP3 must be stored byte for byte, without another conversion.
  expect(readFileSync(join(server.dataDir, of('MUSIC').audio ?? ''))).toEqual(song.buffer);
  // Nothing was typed or marked on this card: the answers are the ready ones and -1 says that none
  // is correct.
  expect(of('VOTE')).toMatchObject({ answers: ['Tak', 'Nie'], correct: -1 });
  expect(of('VOTE_IMG').correct).toBe(0);
  expect(of('HOT_OR_NOT')).toMatchObject({ imageB: '/uploads/b.webp', correct: [0, 1] });
  expect(of('ESTIMATION')).toMatchObject({ correctValue: 43.5, min: 0, max: 100 });
  expect(of('SHIPS')).toMatchObject({ boardSize: 8, ships: [{ row: 1, col: 1, size: 3, vertical: true }] });
  expect(of('HNC').photos).toHaveLength(2);

  const host = await server.host();
  host.emit('admin_load_quiz', 'wesele Basi.json');
  // SHIPS has index 8, so the eight kinds before it, from QUIZ to LETTER, are started one by one.
  for (const [index, question] of written.questions.slice(0, kinds.indexOf('SHIPS')).entries()) {
    // Listening starts before the message is sent, otherwise a quick reply could slip by. The
    // condition on the id skips states that still show the previous question.
    const started = next(host, 'update_state', (state) => state.activeQuestion?.id === question.id);
    host.emit('admin_start_question', index);
    expect((await started).activeQuestion).toMatchObject(question);
  }

  await page.reload();
  await page.selectOption('#server-files-list', 'wesele Basi.json');
  await press(page, '📥 Wczytaj');
  // Index 10 is the eleventh card, so the whole quiz is on the page before it is saved under a new
  // name.
  await page.locator('.question-card').nth(10).waitFor();
  await press(page, '📋 Zapisz jako NOWY');
  await giveName(page, 'kopia');
  await press(page, 'Zapisz mimo to');
  await toast(page, 'Zapisano kopia.json');
  // Equality here means that loading and saving lose no field of any kind used above.
  expect(withoutIds(stored('kopia'))).toEqual(withoutIds(written));
});

// Three troubles in a row on one page: a broken file, a lost server and an overwrite that the user
// takes back. After each of them the earlier work must still be there.
test('uszkodzony plik i brak połączenia zostawiają quiz na stronie', async () => {
  // JSON cut off in the middle of a word, as after an interrupted write.
  writeFileSync(join(server.dataDir, 'quizzes', 'uszkodzony.json'), '{"questions":[{"quest');
  const page = await visit(browser, 'laptop', `${server.url}/editor.html`);
  await add(page, 'Pytanie otwarte', 'Moje?');
  await page.locator('#filename').fill('moje');
  await save(page);
  await page.selectOption('#server-files-list', 'uszkodzony.json');
  await press(page, '📥 Wczytaj');
  await toast(page, 'plik jest uszkodzony');
  expect(await page.locator('.q-text').inputValue()).toBe('Moje?');

  const { port, dataDir } = server;
  // The data folder stays, so the new server finds the quiz saved a moment ago. It also takes the
  // same port, because the open page reconnects to the address it already knows.
  await server.close({ keepData: true });
  await page.locator('.banner').waitFor();
  await press(page, '💾 Zapisz na dysku');
  await toast(page, 'Nie zapisano: brak połączenia');
  server = await startTestServer({ port, dataDir });
  await page.locator('.banner').waitFor({ state: 'hidden' });
  await save(page);

  // The pasted quiz keeps the name of a saved one, so saving has to ask first. After going back to
  // editing, the file still holds the old question.
  await paste(page, [{ type: 'OPEN', question: 'Wklejone?' }]);
  await press(page, '💾 Zapisz na dysku');
  await press(page, 'Wróć do edycji');
  expect(stored('moje').questions[0]?.question).toBe('Moje?');
});

test('zdjęcia z niezapisanego quizu przetrwają sprzątanie i usunięcie wiersza z tym samym zdjęciem', async () => {
  const page = await visit(browser, 'laptop', `${server.url}/editor.html`);
  // Looks only at names with `sto_lat`, the form in which the server stores „sto lat.jpg”, so
  // photos from other tests do not disturb the count.
  const uploads = () =>
    readdirSync(join(server.dataDir, 'uploads')).filter((name) => name.includes('sto_lat'));
  const hnc = await add(page, '🏆 Hot or Not Champ.', 'Najładniejszy uśmiech');
  // Inverted colours give other bytes than `photo` has, so this picture is not shared with quizzes
  // saved by other tests.
  const twice = {
    ...photo,
    name: 'sto lat.jpg',
    buffer: await sharp(photo.buffer).negate().jpeg().toBuffer(),
  };
  // The same file twice gives two rows with one picture. Removing one row must leave the file,
  // because the other row still shows it.
  await hnc.locator('input[multiple]').setInputFiles([twice, twice]);
  await hnc.locator('.photo-row').nth(1).waitFor();
  await hnc.getByTitle('Usuń zdjęcie').first().click();
  await expect.poll(() => hnc.locator('.photo-row').count()).toBe(1);
  expect(uploads()).toHaveLength(1);

  await press(page, '🔍 Skanuj osierocone pliki');
  await page.getByText('Brak osieroconych plików').waitFor();
  // A fresh upload is not reported as orphaned, as the first scan has shown. Setting the file's
  // time back to 1970 takes that protection away, so the second scan does list it.
  for (const name of uploads()) utimesSync(join(server.dataDir, 'uploads', name), 0, 0);
  await press(page, '🔍 Skanuj osierocone pliki');
  await press(page, '🗑️ Usuń wszystkie');
  await press(page, 'Usuń wszystkie');
  // No saved quiz uses the photo, but the open page does, so deleting has to wait for a save.
  await toast(page, 'Najpierw zapisz quiz');
  expect(uploads()).toHaveLength(1);
  // This was the last row with the photo, so now the file goes too.
  await hnc.getByTitle('Usuń zdjęcie').click();
  await toast(page, 'Usunięto plik');
  expect(uploads()).toHaveLength(0);
});

test('zdjęcie, którego telewizor nie pokaże, nie wchodzi do quizu, a wiadomość nie zasłania zapisu', async () => {
  const page = await visit(browser, 'laptop', `${server.url}/editor.html`, {
    viewport: { width: 1200, height: 800 },
  });
  const card = await add(page, 'QUIZ (Wielokrotny)', 'Kto to?');
  // A HEIC file is recognised by the `ftypheic` marker that follows its first four bytes; there is
  // no real picture behind it.
  const iphone = { name: 'IMG_1.HEIC', mimeType: 'image/heic', buffer: Buffer.from('....ftypheic') };
  await card.locator('input[type=file]').setInputFiles(iphone);
  await toast(page, 'Telewizor nie pokaże tego zdjęcia');
  // The refused photo must leave no address in the card, or the quiz would be saved with a picture
  // that does not show.
  expect(await card.locator('.media-input').inputValue()).toBe('');
  const [message, buttons] = await Promise.all(
    ['#editor-toast', '.commands'].map((selector) => page.locator(selector).boundingBox()),
  );
  // The lower edge of the message may not pass the upper edge of the buttons. A message that
  // starts at 640 and is 60 high ends at 700, which is fine for buttons that start at 720.
  expect((message?.y ?? 0) + (message?.height ?? 0)).toBeLessThanOrEqual(buttons?.y ?? 0);
});

// The picture is mentioned in `answerImages`, a field pasted with the quiz that the card does not
// draw. Clean-up has to look at the whole quiz, not at the visible fields.
test('sprzątanie omija też plik z pola, którego karta nie pokazuje', async () => {
  const file = join(server.dataDir, 'uploads', 'przy-odpowiedzi.webp');
  writeFileSync(file, 'obraz');
  // Old enough to be listed by the scan, so the refusal comes from the open quiz and not from the
  // age of the file.
  utimesSync(file, 0, 0);
  const page = await visit(browser, 'laptop', `${server.url}/editor.html`);
  await paste(page, [{ type: 'VOTE', answerImages: ['/uploads/przy-odpowiedzi.webp'] }]);
  await press(page, '🔍 Skanuj osierocone pliki');
  await press(page, '🗑️ Usuń wszystkie');
  await press(page, 'Usuń wszystkie');
  await toast(page, 'Najpierw zapisz quiz');
});

test('zapis w trakcie wgrywania ostrzega i pokazuje tę kartę, także daleko na liście', async () => {
  // Requests handled by a service worker would bypass the route set on the page, so workers are
  // blocked.
  const page = await visit(browser, 'laptop', `${server.url}/editor.html`, { serviceWorkers: 'block' });
  // The handler neither answers nor passes the request on, so the upload stays in progress for the
  // whole test.
  await page.route('**/upload', () => {});
  await page.locator('#filename').fill('długi');
  await paste(page, Array(200).fill({ type: 'OPEN', question: 'Kto?' }));
  // Index 120 is question 121, the number the message has to give. It lies far below the first
  // screen, so the page must scroll to it.
  await page.locator('.question-card input[type=file]').nth(120).setInputFiles(photo);
  await press(page, '💾 Zapisz na dysku');
  await page.getByText('Pytanie 121: Plik jeszcze się wgrywa').waitFor();
  const top = async () => (await page.locator('.validation-error').boundingBox())?.y;
  // Asked repeatedly, because scrolling takes a while. A position between 0 and 500 means that the
  // message can be seen near the top.
  await expect.poll(top).toSatisfy((y: number) => y > 0 && y < 500);
});

// Holds the upload of the final picture half-way, saves without it, opens another quiz and only
// then lets the upload finish. The late picture must not land in the quiz that is open by then.
test('o obrazek ekranu końcowego w drodze pytają pakiet i zapis, a do następnego quizu on nie wchodzi', async () => {
  const page = await visit(browser, 'laptop', `${server.url}/editor.html`, { serviceWorkers: 'block' });
  let sent: Route | undefined;
  // The route is kept instead of answered, so the test itself chooses when the upload goes on.
  await page.route('**/upload', (route) => {
    sent = route;
  });
  await page.locator('#filename').fill('z obrazkiem');
  await add(page, 'Pytanie otwarte', 'Kto?');
  // Waiting starts before the file is chosen; after `await sending` the request is known to be on
  // its way.
  const sending = page.waitForRequest('**/upload');
  await page.locator('#thanks-image-file').setInputFiles(photo);
  await sending;
  await press(page, '📦 Pobierz Pakiet (JSON + pliki)');
  await press(page, 'Wróć do edycji');
  await press(page, '💾 Zapisz na dysku');
  await press(page, 'Zapisz bez niego');
  await toast(page, 'Zapisano');

  await page.selectOption('#server-files-list', 'Co to za melodia.json');
  await press(page, '📥 Wczytaj');
  await press(page, 'Porzuć zmiany');
  await expect.poll(() => page.locator('#filename').inputValue()).toBe('Co to za melodia');
  const before = await page.locator('#thanks-image').inputValue();
  // Has to be set up before the upload is released, because the page asks for the finished picture
  // right after it.
  const shown = page.waitForResponse(/uploads\/\d+-Zdj/);
  await sent?.continue();
  // Strona ogląda wgrany obrazek, zanim go weźmie; ten sam obejrzany po niej mówi, że już skończyła.
  await page.evaluate(async (address) => {
    await Object.assign(new Image(), { src: address }).decode();
  }, (await shown).url());
  // The field still holds what the second quiz brought with it.
  expect(await page.locator('#thanks-image').inputValue()).toBe(before);
});

// Carries a quiz from the portable editor to the one on the server: the package is built without a
// server, loaded on the server's page and saved, and finally opened again in the portable editor.
test('edytor z dysku pakuje quiz z plikami, a serwer je przyjmuje', async () => {
  // Opens the built page straight from disk, so the build has to exist before this test runs.
  const page = await visit(browser, 'laptop', pathToFileURL('build/pages/editor-standalone.html').href);
  // One loaded font shows that the page brings Lexend with it and does not need a server for it.
  expect(await page.evaluate(() => document.fonts.load('16px Lexend').then((fonts) => fonts.length))).toBe(1);
  await page.locator('#filename').fill('z pendrive’a');
  const quiz = await add(page, 'QUIZ (Wielokrotny)', 'Kto to?');
  const film = { name: 'Film.mp4', mimeType: 'video/mp4', buffer: Buffer.from('film') };
  await quiz.locator('input[type=file]').setInputFiles(film);
  await toast(page, '„Film.mp4” to nie obrazek');
  await quiz.locator('input[type=file]').setInputFiles(photo);
  await quiz.locator('.preview').waitFor();
  const music = await add(page, 'Muzyka', 'Co to?');
  // The portable editor takes the WMA and keeps its name, unlike the server, which turns such
  // recordings into MP3.
  await music.locator('input[type=file]').setInputFiles(makeTone(join(server.dataDir, 'walc.wma')));
  await expect.poll(() => music.locator('.media-input').inputValue()).toMatch(/walc\.wma$/);
  // The name and type say MP3, but the content is three letters. The refusal shows that the page
  // goes by the content.
  await music
    .locator('input[type=file]')
    .setInputFiles({ ...song, name: 'Walc.MP3', buffer: Buffer.from('mp3') });
  await toast(page, 'Telewizor nie zagra pliku „Walc.MP3”');
  await music.locator('input[type=file]').setInputFiles(song);
  await uploaded(page);

  // Sam JSON nie ocala plików, więc strona dalej pilnuje zamknięcia.
  await press(page, '💾 Pobierz Plik (.json)');
  await Promise.all([page.waitForEvent('download'), press(page, 'Pobierz mimo to')]);
  // `dispatchEvent` returns false when a listener has called `preventDefault`. So false means that
  // the page would ask before closing, and true that it lets go.
  const mayClose = () => page.evaluate(() => dispatchEvent(new Event('beforeunload', { cancelable: true })));
  expect(await mayClose()).toBe(false);

  await press(page, '📦 Pobierz Pakiet (ZIP – JSON + pliki)');
  // Listening for the download starts before the confirmation, which is the click that sets it
  // off.
  const packing = page.waitForEvent('download');
  await press(page, 'Pobierz mimo to');
  const download = await packing;
  expect(download.suggestedFilename()).toBe('z pendrive’a-pakiet.zip');
  const archive = await download.path();
  // The package holds the files as well as the JSON, so now nothing would be lost by closing the
  // page.
  expect(await mayClose()).toBe(true);

  const recordings = () =>
    readdirSync(join(server.dataDir, 'uploads')).filter((name) => name.endsWith('.mp3')).length;
  const before = recordings();
  const home = await visit(browser, 'laptop', `${server.url}/editor.html`);
  await home.locator('#filename').fill('z pakietu');
  await home.locator('#package-input').setInputFiles(archive);
  await home.locator('.question-card').nth(1).waitFor();
  await save(home);
  const [first, second] = stored('z pakietu').questions;
  expect(await pixels(first?.image)).toEqual([1920, 1440]);
  expect(readFileSync(join(server.dataDir, second?.audio ?? ''))).toEqual(song.buffer);
  // Exactly one new recording: the song. The WMA it replaced in the card must not travel in the
  // package.
  expect(recordings()).toBe(before + 1);

  // Pretends that each Blob has 130 MB, so the size limit can be checked without building a
  // package that large.
  await home.evaluate(() =>
    Object.defineProperty(Blob.prototype, 'size', { get: () => 130 * 1024 ** 2, configurable: true }),
  );
  await press(home, '📦 Pobierz Pakiet (JSON + pliki)');
  await press(home, 'Pobierz mimo to');
  await toast(home, 'Pakiet ma 130 MB, a program wczyta najwyżej 100 MB');

  await page.reload();
  await page.locator('#package-input').setInputFiles(archive);
  // The natural width is 0 until the picture has loaded, so 1920 proves that the preview really
  // shows the photo from the package.
  await expect
    .poll(() =>
      page
        .locator('.preview')
        .first()
        .evaluate((it: HTMLImageElement) => it.naturalWidth),
    )
    .toBe(1920);
  expect(await page.locator('#filename').inputValue()).toBe('quiz');
});

// Imports a package made by hand, with one recording in a format the TV cannot play and one that
// cannot be read at all. The first is converted, the second is reported by name, and the quiz
// loads with both questions.
test('nagranie z pakietu, którego telewizor nie zagra, staje się MP3, a uszkodzone ma nazwę', async () => {
  const wma = readFileSync(makeTone(join(server.dataDir, 'walc.wma')));
  const questions = ['walc.wma', 'zepsuty.mp3'].map((name) => ({
    type: 'MUSIC',
    question: name,
    answers: ['A', 'B'],
    audio: `/uploads/${name}`,
  }));
  const archive = zipSync({
    'quiz.json': strToU8(JSON.stringify({ questions })),
    'uploads/walc.wma': new Uint8Array(wma),
    'uploads/zepsuty.mp3': new Uint8Array(50_000),
  });
  // Uses the server's editor, because the conversion to MP3 is expected here.
  const page = await visit(browser, 'laptop', `${server.url}/editor.html`);
  const file = { name: 'stary.zip', mimeType: 'application/zip', buffer: Buffer.from(archive) };
  await page.locator('#package-input').setInputFiles(file);
  await toast(page, 'Telewizor nie zagra pliku „zepsuty.mp3”');
  await page.locator('.question-card').nth(1).waitFor();
  await page.locator('#filename').fill('ze starego');
  await save(page);
  const sounds = stored('ze starego').questions.map(({ audio }) => audio);
  // The WMA now points to an MP3, while the broken file keeps the address it had in the package,
  // so its question is not lost.
  expect(sounds).toEqual([expect.stringMatching(/walc\.mp3$/), '/uploads/zepsuty.mp3']);
});
