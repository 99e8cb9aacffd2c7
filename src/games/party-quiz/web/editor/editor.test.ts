/*
 * Runs the Party editor in a real browser against a test server and checks the files that end up
 * in its data directory. One server and one browser serve all the tests, while pages are closed
 * after each, so stored files carry over from test to test but open pages do not. The small
 * helpers press buttons by their exact names and wait for visible results, since loading and
 * saving finish some time after the click.
 */
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../../test/browser.ts';
import { add, giveName, save } from '../../../../../test/quiz-editor.ts';
import { startTestServer, type TestServer } from '../../../../../test/server.ts';
import { withoutJson } from '../../../../core/common/json.ts';
import { validatePartyQuiz } from '../../common/party-check.ts';
import { isPartyGoldenFile, PARTY_GOLDEN_FILE } from '../../common/party-file.ts';
import type { PartyQuizFile } from '../../common/party-writing.ts';

let server: TestServer;
let browser: Browser;

beforeAll(async () => {
  [server, browser] = await Promise.all([startTestServer(), openBrowser()]);
});
// Closing the browser contexts drops pages, storage and routes, but not the files a test has
// written to the data directory.
afterEach(() => Promise.all(browser.contexts().map((device) => device.close())));
afterAll(() => Promise.all([server.close(), browser.close()]));

const BUILT_IN = join('public', 'party-quizzes');
const read = (path: string) => JSON.parse(readFileSync(path, 'utf8'));
const pathOf = (name: string) => join(server.dataDir, 'party-quizzes', name);
/**
 * Reads what is on the disk now, so call it only after the page has shown that saving is done.
 */
const stored = (name: string): PartyQuizFile => read(pathOf(name));

const openEditor = () => visit(browser, 'laptop', `${server.url}/party-quiz/editor.html`);
const toast = (page: Page, text: string) => page.locator('#editor-toast', { hasText: text }).waitFor();
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * The load is finished when the name field holds the file name without .json. Going on earlier
 * would act on the quiz that was open before. A file that fails to load cannot use this helper, as
 * the name would not change.
 */
async function load(page: Page, name: string) {
  await page.selectOption('#server-files-list', name);
  await press(page, '📥 Wczytaj');
  await expect.poll(() => page.locator('#filename').inputValue()).toBe(withoutJson(name));
}

/** Napis po poprzednim zapisie udawałby, że ten też już doszedł. */
async function saveAgain(page: Page) {
  await page.locator('#editor-toast').evaluate((toast) => toast.replaceChildren());
  await save(page);
}

test('każdy wbudowany plik da się zagrać i wraca z edytora ze wszystkimi polami', async () => {
  const names = readdirSync(BUILT_IN).filter((name) => name.endsWith('.json') && !isPartyGoldenFile(name));
  // Guards against an empty or misread directory, with which the loop below would check nothing
  // and pass. Adding or removing a built-in quiz means changing this number.
  expect(names).toHaveLength(8);
  const page = await openEditor();
  for (const name of names) {
    const shipped: PartyQuizFile = read(join(BUILT_IN, name));
    expect(validatePartyQuiz(shipped).errors, name).toEqual([]);
    // Searching the JSON text finds uploads and img paths in any field, each up to its closing
    // quote, and checks that the picture is really there.
    for (const [path] of JSON.stringify(shipped).matchAll(/\/(uploads|img)\/[^"]+/g)) {
      expect(existsSync(join('public', path)), path).toBe(true);
    }

    await load(page, name);
    await saveAgain(page);
    // Saving is expected to give each question a new id and a time of 45 for LETTER and 0 for the
    // rest. All other shipped fields must come back with the same values.
    const questions = shipped.questions.map((question) => ({
      ...question,
      id: expect.stringMatching(/^q_\d{13}_/),
      time: question.type === 'LETTER' ? 45 : 0,
    }));
    expect(stored(name), name).toMatchObject({ ...shipped, questions });
  }
  // Loading and saving the other quizzes must leave the golden list equal to the built-in one.
  expect(read(pathOf(PARTY_GOLDEN_FILE))).toEqual(read(join(BUILT_IN, PARTY_GOLDEN_FILE)));
});

test('Familiada i szybka lista: od pustej karty do listy bocznej i złotej listy', async () => {
  const page = await openEditor();
  await page.locator('#filename').fill('Zagadki');
  await page.locator('#side-list').check();

  const board = await add(page, '🎤 Familiada', 'Co <b>lata</b>?');
  // Rows are removed from the last to the first, because each removal shifts the rows below it.
  // Going 3, 4, 5 would hit the wrong ones. Rows 0 to 2 remain for the three answers.
  for (const row of [5, 4, 3]) await board.getByTitle('Usuń wiersz').nth(row).click();
  for (const [row, text] of ['Ptak', 'Mucha', 'Czas'].entries())
    await board.locator('.board-text').nth(row).fill(text);
  await press(page, '🔢 Rozdziel automatycznie');
  // The automatic split leaves 50 and 33 for the first two answers, so 60 for the last gives 50 +
  // 33 + 60 = 143. The total may pass 100.
  await board.locator('.board-points').last().fill('60');
  await board.getByText('Suma punktów: 143 / 100').waitFor();
  await board.locator('.star').click();
  // The star adds one question to a list of 11; the second star below makes it 13.
  await toast(page, 'Złota lista Party: 12 pytań');

  const list = await add(page, '⚡ Szybka lista', 'Stolice');
  await press(page, '+ Dodaj pozycję');
  // Typed without choosing a field, so this also checks that adding an item puts the focus into
  // its question.
  await page.keyboard.type('Czechy');
  await list.locator('.item-answer').last().fill('Praga');
  await list.locator('.star').click();
  await toast(page, 'Złota lista Party: 13 pytań');

  await saveAgain(page);
  // The side list is saved under a name with the "SL - " prefix, while its label stays without it.
  // The answers come back ordered by points, so Czas with 60 has moved ahead of Ptak with 50.
  expect(stored('SL - Zagadki.json')).toMatchObject({
    partySideList: true,
    sideListLabel: 'Zagadki',
    questions: [
      {
        question: 'Co <b>lata</b>?',
        answers: [{ text: 'Czas', points: 60 }, { text: 'Ptak', points: 50 }, { text: 'Mucha' }],
      },
      { fastListItems: [{ question: 'Czechy', answer: 'Praga' }] },
    ],
  });

  // The setting is saved in the background. Polling the server makes sure it has arrived before
  // the reload, after which the box must still be unchecked.
  await page.getByText('Złota lista w panelu admina').click();
  await expect
    .poll(async () => (await fetch(`${server.url}/api/golden-list-prefs`)).json())
    .toMatchObject({ partyQuiz: false });
  await page.reload();
  await load(page, 'SL - Zagadki.json');
  // Both saved questions must be recognised as golden list members after a fresh load.
  await expect.poll(() => page.locator('.star').allTextContents()).toEqual(['★', '★']);
  expect(await page.getByLabel('Złota lista w panelu admina').isChecked()).toBe(false);

  await page.locator('#side-list').uncheck();
  await saveAgain(page);
  expect(stored('Zagadki.json')).not.toHaveProperty('partySideList');
  // Turning the side list off moves the quiz to the plain name, so the prefixed file must not stay
  // behind as a second copy.
  expect(existsSync(pathOf('SL - Zagadki.json'))).toBe(false);
});

test('kopia, import i uszkodzony plik nie ruszają otwartego quizu, a on nie bierze powitania po poprzednim', async () => {
  writeFileSync(pathOf('ich.json'), '{"welcome":{"title":"Ola i Jan"},"questions":[]}');
  writeFileSync(pathOf('mój.json'), '{"questions":[{"type":"FAST_LIST","question":"Moje?"}]}');
  writeFileSync(pathOf('uszkodzony.json'), '{"questions":[{"quest');
  const page = await openEditor();
  // Loaded first only for its welcome. The file opened next has none, and its copy must later
  // carry the default title, not this one.
  await load(page, 'ich.json');
  await load(page, 'mój.json');

  // The steps of load are written out here because a damaged file leaves the name field as it was.
  await page.selectOption('#server-files-list', 'uszkodzony.json');
  await press(page, '📥 Wczytaj');
  await toast(page, 'plik jest uszkodzony');
  await press(page, '📋 Zapisz jako NOWY');
  await giveName(page, 'kopia');
  await press(page, 'Anuluj');
  // Cancelling the copy must keep the open quiz under its own name.
  expect(await page.locator('#filename').inputValue()).toBe('mój');

  await press(page, '📋 Zapisz jako NOWY');
  await giveName(page, 'kopia');
  await press(page, 'Zapisz mimo to');
  await toast(page, 'Zapisano kopia.json');
  expect(stored('kopia.json').welcome.title).toBe('Party Quiz');
  await press(page, '📋 Zapisz jako NOWY');
  // This name leads to a further question after the warning is accepted. Turning back there must
  // leave the stored copy as it is, which the last check confirms.
  await giveName(page, 'kopia?');
  await press(page, 'Zapisz mimo to');
  await press(page, 'Wróć do edycji');
  await press(page, '📋 Wklej JSON');
  await page.locator('#pasteArea').fill('[{"type":"OPEN","question":"Wklejone?"}]');
  await press(page, 'Załaduj');
  await page.locator('#filename').fill('wklejony');
  await saveAgain(page);
  const first = (name: string) => stored(`${name}.json`).questions[0]?.question;
  // Pasting replaces the open quiz, so this shows that neither the earlier file nor its copy
  // received the pasted question.
  expect(['mój', 'kopia', 'wklejony'].map(first)).toEqual(['Moje?', 'Moje?', 'Wklejone?']);
});

test('usunięcie pyta o pliki niezapisanego quizu, a usunięty quiz wraca z pobranego pakietu', async () => {
  const questions = [{ type: 'OPEN', question: 'Co to?', media: '/uploads/tylko-tu.webp' }];
  const picture = join(server.dataDir, 'uploads', 'tylko-tu.webp');
  writeFileSync(pathOf('do kosza.json'), JSON.stringify({ questions }));
  writeFileSync(picture, readFileSync(join('public', 'uploads', 'quiz-kot-thumb.webp')));
  const page = await openEditor();
  await load(page, 'do kosza.json');
  // The wait for the download starts together with the click; started after it, the event could
  // already have passed.
  const [archive] = await Promise.all([
    page.waitForEvent('download'),
    press(page, '📦 Pobierz Pakiet (JSON + pliki)'),
  ]);

  // The typed name no longer matches the file chosen for deletion, so the page asks first, and
  // going back must leave the quiz in place.
  await page.locator('#filename').fill('nowy');
  await page.locator('#delete-btn').click();
  await page.locator('#delete-confirm-btn').click();
  await press(page, 'Wróć do edycji');
  // Pod otwartym oknem pole nie przyjmuje tekstu.
  await page.locator('#deleteModal').waitFor({ state: 'hidden' });
  // Pod taką nazwą zapisałby się ten sam plik.
  await page.locator('#filename').fill('do kosza?');
  await page.locator('#delete-btn').click();
  await page.locator('#delete-confirm-btn').click();
  await toast(page, 'Przeniesiono do Kosza: do kosza.json');
  // The picture was used by this quiz alone and has to leave the uploads together with it.
  expect([pathOf('do kosza.json'), picture].filter(existsSync)).toEqual([]);

  await page.reload();
  await page.locator('#package-input').setInputFiles(await archive.path());
  await page.locator('.question-card').waitFor();
  await page.locator('#filename').fill('z pakietu');
  await saveAgain(page);
  // The quiz was written with the picture under media and is read back under image. Were the field
  // missing, String would turn it into "undefined", no such file would exist and the test would
  // fail.
  expect(existsSync(join(server.dataDir, String(stored('z pakietu.json').questions[0]?.image)))).toBe(true);
});

test('pytanie z banku dostaje punkty, a gwiazdka nie zmaże listy, której nie przeczytała', async () => {
  // A plain file is opened first to get a page on which the routes can be set before the editor
  // loads. Service workers are blocked because requests they handle would bypass page.route.
  const page = await visit(browser, 'laptop', `${server.url}/favicon.svg`, { serviceWorkers: 'block' });
  const json = [{ question: 'Co szczeka?', answers: ['Pies', { text: 'Lis', points: 7 }] }];
  await page.route('**/universal-bank.json', (route) => route.fulfill({ json }));
  // Only reading the golden list fails. Other methods still reach the server, so a mistaken write
  // would really change the file and be noticed.
  await page.route('**/api/party-quiz/golden', (route) =>
    route.request().method() === 'GET' ? route.abort() : route.continue(),
  );
  await page.goto(`${server.url}/party-quiz/editor.html`);
  await page.getByText('📚 Bank pytań Familiady').click();
  await press(page, 'Dodaj');
  // An answer given as plain text gets automatic points, here 60, while the one with its own 7
  // keeps them: 60 + 7 = 67.
  await page.getByText('Suma punktów: 67 / 100').waitFor();

  // Compared as raw text, so even a rewrite with the same questions in another layout would fail
  // the test.
  const before = readFileSync(pathOf(PARTY_GOLDEN_FILE), 'utf8');
  await page.locator('.star').click();
  await toast(page, 'Nie udało się wczytać złotej listy');
  expect(readFileSync(pathOf(PARTY_GOLDEN_FILE), 'utf8')).toBe(before);
});
