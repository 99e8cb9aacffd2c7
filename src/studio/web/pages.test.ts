/*
 * Drives the editors and the account page in a real browser against one running studio, then
 * checks the saved files and, in several tests, plays them through a game socket. The studio and
 * its data folder live through the whole run, while the browser context is closed after each test.
 * Order therefore matters: later tests load sets saved by earlier ones, and the account tests
 * without AI run before the second group logs in. Model replies are scripted or held back, so a
 * test can act while an answer is still on its way.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, describe, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../test/browser.ts';
import { giveName } from '../../../test/quiz-editor.ts';
import type { TestSocket } from '../../../test/server.ts';
import { HOST_LOGIN, modelSays, startStudio, type TestStudio } from '../../../test/studio.ts';

let browser: Browser;
let studio: TestStudio;
let page: Page;

beforeAll(async () => {
  [browser, studio] = await Promise.all([openBrowser(), startStudio()]);
});
afterEach(() => page.context().close());
afterAll(() => Promise.all([browser.close(), studio.close()]));

/**
 * Sets the shared `page`, which the helpers below use, so it has to come first in each test.
 */
async function open(address: string) {
  page = await visit(browser, 'laptop', studio.server.url + address, {
    viewport: { width: 720, height: 800 },
  });
}
const press = (name: string) => page.getByRole('button', { name, exact: true }).first().click();
/**
 * Waits until the text is visible, so it also holds the test until the previous action has
 * finished.
 */
const sees = (text: string) => page.getByText(text).first().waitFor();
const stored = (path: string) => JSON.parse(readFileSync(join(studio.server.dataDir, path), 'utf8'));

/**
 * Listening starts before the click, or the chooser could open unnoticed. The button name is
 * matched by part, so a longer label works too.
 */
async function choose(button: string, file: string) {
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: button }).first().click();
  await (await chooser).setFiles(file);
}

async function saveAs(name: string) {
  await press('Zapisz');
  await giveName(page, name);
}

/**
 * How a host loads a file and starts its first question in each game. Where a start follows an
 * event, it waits for the server's answer to the load or join. In `postaw-na-milion` the host
 * socket also joins as a player, and the game starts once `pnm_you` arrives.
 */
const START: Record<string, (host: TestSocket, file: string) => unknown> = {
  quiz: (host, file) =>
    host.emit('admin_load_quiz', file).once('quiz_loaded', () => host.emit('admin_start_question', 0)),
  party: (host, file) => host.emit('party_load_quiz', file).emit('party_run_question', 0),
  // Uses `on`, not `once`: each data update selects question 0 again, so it doesn't matter which
  // update brings the loaded file.
  familiada: (host, file) =>
    host
      .emit('register_familiada', { role: 'admin' })
      .emit('familiada_load_file', file)
      .on('familiada_data_updated', () => host.emit('select_question', 0)),
  // The parameter is called `filename` because its name becomes the key in the payload.
  milionerzy: (host, filename) =>
    host
      .emit('register_milionerzy', { role: 'admin' })
      .emit('milionerzy_load', { filename })
      .once('milionerzy_load_ok', () => host.emit('milionerzy_start', {})),
  'postaw-na-milion': (host, file) =>
    host
      .emit('pnm_register', { role: 'admin' })
      .emit('pnm_settings', { categories: false })
      .emit('pnm_load', { file })
      .emit('pnm_open')
      .emit('pnm_join', { name: 'Ala' })
      .once('pnm_you', () => host.emit('pnm_start')),
};

/** Gra wczytuje plik i ogłasza jego pierwsze pytanie jako bieżące. */
async function plays(game: string, file: string, question: string) {
  const host = await studio.server.host();
  const heard: string[] = [];
  // Attached before the game starts, so no early event is lost. The question may come in any
  // event, hence the search through all payloads as text.
  host.onAny((_event, payload) => heard.push(JSON.stringify(payload)));
  START[game]?.(host, file);
  await expect.poll(() => heard.join()).toContain(question);
  host.disconnect();
}

describe('bez konta', () => {
  // Each run leaves a set called `Ręczny` for its game. The library test and the golden list test
  // load these sets later.
  test.each(['quiz', 'party', 'familiada'])('%s: zestaw napisany ręcznie trafia do gry', async (mode) => {
    await open(`/ai-editor.html?mode=${mode}`);
    await sees('Zaloguj się na Moje konto');
    await press('Edycja ręczna');
    await page.locator('.type-bar .button').first().click();
    // Types into whatever has focus, so adding a question has to put the cursor in its wording.
    await page.keyboard.type(`Ręczne ${mode}?`);
    await page.getByLabel('Odpowiedź 1').fill('Kraków');
    await page.getByLabel('Odpowiedź 2').fill('Łeba');
    await saveAs('Ręczny');
    if (mode !== 'familiada') await press('Zapisz mimo to');
    await sees('Zapisano 1 pytanie jako Ręczny.json');
    // `isVisible` doesn't wait, so this check makes sense only after the save message has
    // appeared.
    expect(await page.getByText('niezapisane zmiany').isVisible()).toBe(false);
    await plays(mode, 'Ręczny.json', `Ręczne ${mode}?`);
  });

  test('ankieta wchodzi z Familiady przez quiz do Party jako tablica z punktami, a z Party do quizu jako ABCD', async () => {
    await open('/ai-editor.html');
    await press('Edycja ręczna');
    await press('+ 🎤 Familiada');
    await page.keyboard.type('Co lata?');
    await page.getByLabel('Odpowiedź 1').fill('Ptak');
    await press('Rozdziel punkty');
    await page.getByRole('tab', { name: 'Quiz', exact: true }).click();
    await page.getByRole('tab', { name: 'Party Quiz' }).click();
    await saveAs('Ankieta');
    await sees('Zapisano 1 pytanie');
    // The only filled answer takes all 100 points, and they survive the passage through the quiz
    // tab. Other answers may stand beside it, hence `arrayContaining`.
    expect(stored('party-quizzes/Ankieta.json').questions).toMatchObject([
      { type: 'FAMILIADA', answers: expect.arrayContaining([{ text: 'Ptak', points: 100 }]) },
    ]);
    await press('+ 🎤 Familiada');
    await page.keyboard.type('Co pływa?');
    await page.getByRole('tab', { name: 'Quiz', exact: true }).click();
    await saveAs('Ankieta');
    await sees('Zapisano 2 pytania');
    // Both questions are checked: the one that has been through Party and the one just added
    // there.
    for (const question of stored('quizzes/Ankieta.json').questions)
      expect(question).not.toHaveProperty('type');
  });

  test('statki, zdjęcia i ustawienia wracają z pliku', async () => {
    await open('/ai-editor.html?mode=quiz');
    await press('Edycja ręczna');
    await press('+ ⚓ Statki');
    await page.keyboard.type('Bitwa');
    // The ship placed at A1 stays and the second click at A2 is refused, so the file below holds
    // one ship with three masts at row 0, column 0.
    await press('3 maszty');
    for (const cell of ['A1', 'A2']) await press(cell);
    await sees('Tu się nie mieści.');
    await press('+ 🏆 Champion');
    await page.keyboard.type('Turniej');
    await choose('+ Zdjęcia', 'public/img/icon-192.png');
    await page.getByPlaceholder('opis', { exact: true }).fill('Logo');
    await page.getByText('Ustawienia zestawu').click();
    // Turning off points for speed is saved as `disableTimePoints: true` and shown after loading
    // as „stałe punkty”.
    await page.getByText('Szybsza odpowiedź').click();
    await saveAs('Gry');
    // One photo is fewer than the smallest allowed number, 4, but this is a warning that the host
    // can override.
    await sees('Champion wymaga dokładnie 4, 8 albo 16 zdjęć (jest: 1).');
    await press('Zapisz mimo to');
    await sees('Zapisano 2 pytania');
    expect(stored('quizzes/Gry.json')).toMatchObject({
      disableTimePoints: true,
      questions: [{ ships: [{ row: 0, col: 0, size: 3, vertical: true }] }, { photos: [{ desc: 'Logo' }] }],
    });
    // The reload drops the page's own state, so what is seen next has to come from the saved file.
    await page.reload();
    await page.getByLabel('Zapisane zestawy').selectOption('Gry');
    await press('Wczytaj');
    await sees('1 statek · 5 pkt/trafienie');
    await sees('stałe punkty');
    expect(await page.getByText('niezapisane zmiany').isVisible()).toBe(false);
  });

  test('biblioteka: kopia, nowa nazwa, pakiet i zgoda na nadpisanie', async () => {
    await open('/ai-editor.html?mode=quiz');
    await page.getByLabel('Zapisane zestawy').selectOption('Ręczny');
    await press('Wczytaj');
    // The steps build on each other: the copy made first is what blocks the first rename. `RĘCZNY`
    // differs from the set's present name only in letter case, and that is accepted.
    for (const [button, answer, outcome] of [
      ['Duplikuj', 'Kopia', 'Zapisano kopię: Kopia'],
      ['Zmień nazwę', 'Kopia', 'Zestaw „Kopia” już istnieje.'],
      ['Zmień nazwę', 'RĘCZNY', 'Nowa nazwa: RĘCZNY'],
    ] as const) {
      await press(button);
      await giveName(page, answer);
      await sees(outcome);
    }
    const downloading = page.waitForEvent('download');
    await press('📦 Pakiet ZIP');
    expect((await downloading).suggestedFilename()).toMatch(/-pakiet\.zip$/);
    // `Kopia` already exists, so after the warning about the questions comes a second one about
    // overwriting. Refusing it has to leave the file alone.
    await page.getByLabel('Nazwij zestaw pytań').fill('Kopia');
    await press('Zapisz');
    await press('Zapisz mimo to');
    await press('Wróć do edycji');
    await sees('Nie zapisano — zmień nazwę zestawu.');
    // The handler never answers, so the upload stays pending while the package is requested.
    await page.route('**/upload', () => {});
    await choose('Z dysku komputera', 'public/img/icon-192.png');
    await press('📦 Pakiet ZIP');
    await press('Wróć do edycji');
    await sees('gdy plik się wgra');
  });

  test('gwiazdka nie rusza złotej listy, której nie udało się odczytać', async () => {
    const before = stored('familiada/familiada-golden.json');
    await open('/ai-editor.html');
    await page.getByLabel('Zapisane zestawy').selectOption('Ręczny');
    await press('Wczytaj');
    // Only reading fails; writing would still go through. An editor that took the failed read for
    // an empty list would overwrite the file, which the comparison with `before` would show.
    await page.route('**/api/familiada/golden', (route) =>
      route.request().method() === 'GET' ? route.abort() : route.continue(),
    );
    await press('Dodaj do złotej listy');
    await sees('Nie zapisano złotej listy.');
    expect(stored('familiada/familiada-golden.json')).toEqual(before);
    await page.unrouteAll();
    // Removing one entry first leaves room for the star even if the list was full. With 20 entries
    // the badge text would go to 19/20.
    await page.locator('.golden summary').click();
    await page.locator('.golden').getByRole('button', { name: 'Usuń' }).first().click();
    await sees(`Złota lista: ${before.length - 1}/20`);
    await press('Dodaj do złotej listy');
    await sees('★');
    expect(stored('familiada/familiada-golden.json').at(-1).question).toBe('Ręczne familiada?');
  });

  test('konto zakłada się i usuwa w oknie strony startowej', async () => {
    await open('/start.html');
    await page.getByRole('link', { name: 'Moje konto' }).click();
    const frame = page.frameLocator('iframe[title="Moje konto"]');
    await frame.getByLabel('E-mail').fill('na@chwile.test');
    await frame.getByLabel('Hasło').fill(HOST_LOGIN.password);
    // `count` doesn't wait, but filling the fields above has already shown that the form is drawn.
    // A local account has no Google button.
    expect(await frame.getByText('Google').count()).toBe(0);
    for (const name of ['Zaloguj / Utwórz konto', 'OK', 'Usuń konto…']) {
      await frame.getByRole('button', { name, exact: true }).click();
    }
    // The leading space and the capital letters are deliberate: the confirmation has to accept
    // them as the same address.
    await frame.getByLabel('Wpisz e-mail konta').fill(' NA@chwile.test');
    // The pattern ends at `/api/account`, so it skips the refresh request and waits for the read
    // that follows it. The redraw after that read must not close the deletion box or lose the
    // typed address.
    const refreshed = page.waitForResponse('**/api/account');
    await frame.locator('body').evaluate(() => dispatchEvent(new Event('focus')));
    await refreshed;
    await frame.getByText('Usuń konto na zawsze').click();
    await frame.getByText('Konto zostało usunięte.').waitFor();
  });
});

describe('z AI', () => {
  // Runs after the whole group above, so those tests still work without this login.
  beforeAll(() => studio.call('account/login', HOST_LOGIN));

  const choice = { type: 'QUIZ', answers: ['Łeba', 'Hel'], correct: 0, media: '/img/logo_tramvela.png' };
  const survey = { answers: [{ text: 'Łeba', points: 100 }] };

  test.each([
    ['quiz', choice, 'docx'],
    ['party', choice, 'rtf'],
    ['familiada', survey, 'pdf'],
  ])('%s: od dokumentu, przez czat i korektę, do gry', async (mode, fields, format) => {
    // `more` adds fields beside `questions`, such as the notes used by the proofreading step.
    const set = (question: string, more = {}) => modelSays({ questions: [{ ...fields, question }], ...more });
    await open(`/ai-editor.html?mode=${mode}`);
    await choose('Upuść plik', `test/documents/ankieta.${format}`);
    studio.model.script.push(set('Gdzie się poznali?'));
    await press('Załaduj przez AI');
    await sees('Gotowe: 1 pytanie · mały');

    // The next model answer waits until `give` is called, which leaves time to write a second
    // message while the first is being handled.
    const give = studio.model.hold();
    const chat = page.getByLabel('Wiadomość do AI');
    for (const message of ['skróć', 'jeszcze to']) {
      await chat.fill(message);
      await chat.press('Enter');
    }
    give(set('gdzie'));
    await page.getByRole('heading', { name: 'gdzie', exact: true }).waitFor();
    // Enter pressed during the work neither sends the second message nor clears it.
    expect(await chat.inputValue()).toBe('jeszcze to');
    // The document has to be in the chat prompt exactly once, and the prompt has to end with the
    // first message, not the one still in the field.
    expect(studio.lastPrompt().match(/Żółta łódź/g)).toHaveLength(1);
    expect(studio.lastPrompt()).toMatch(/UŻYTKOWNIK:\nskróć$/);

    studio.model.script.push(set(`Gdzie ${mode}?`, { notes: { language: ['wielka litera'] } }));
    await press('Test AI');
    await sees('Test AI: 1 poprawka');
    // The proofreading reply changes `gdzie` to, for example, `Gdzie quiz?`, and the card marks
    // that one change.
    expect(await page.locator('.question-card .ai-changed').count()).toBe(1);
    await saveAs('Z ankiety');
    await sees('Zapisano 1 pytanie');
    await plays(mode, 'Z ankiety.json', `Gdzie ${mode}?`);
  });

  test.each([
    ['quiz', 'quizzes'],
    ['party', 'party-quizzes'],
  ])('%s: drugi zestaw z jednego posiedzenia ma swój plik i swoje ustawienia', async (mode, folder) => {
    await open(`/ai-editor.html?mode=${mode}`);
    await page.getByText('Ustawienia zestawu').click();
    // Set once, before the loop. It belongs to the first set, and loading the second one has to
    // drop it.
    await page.getByLabel('Napis').fill('Do zobaczenia!');
    for (const name of ['Pierwszy', 'Drugi']) {
      await page.getByLabel('Źródło pytań').fill('Kartka');
      studio.model.script.push(modelSays({ questions: [{ ...choice, question: `${name}?` }] }));
      await press('Załaduj przez AI');
      await page.getByRole('heading', { name: `${name}?` }).waitFor();
      await saveAs(name);
      await sees(`Zapisano 1 pytanie jako ${name}.json`);
    }
    expect(stored(`${folder}/Pierwszy.json`)).toMatchObject({
      thanksScreen: { text: 'Do zobaczenia!' },
      questions: [{ question: 'Pierwszy?' }],
    });
    // A missing field and a `null` both mean there is no closing screen.
    expect(stored(`${folder}/Drugi.json`).thanksScreen ?? null).toBeNull();
  });

  test('nowy zestaw od AI zastępuje stary, ale nie to, co gospodarz robi, gdy czeka', async () => {
    const set = (...names: string[]) =>
      modelSays({ questions: names.map((question) => ({ ...choice, question })) });
    await open('/ai-editor.html?mode=quiz');
    const source = page.getByLabel('Źródło pytań');
    await source.fill('Kartka');
    // Two replies in order: the first answers the load, the second the chat message. The second
    // has 1 question instead of 3, so the page asks before it would shrink the set.
    studio.model.script.push(set('Stare 1', 'Stare 2', 'Stare 3'), set('Trudne 2'));
    await press('Załaduj przez AI');
    await sees('Gotowe: 3 pytania');
    await page.getByLabel('Wiadomość do AI').fill('drugie trudniejsze');
    await page.keyboard.press('Enter');
    await sees('AI oddało tylko 1 pytanie z 3.');
    await press('Wróć do edycji');
    await page.getByRole('log').getByText('Zestaw zostaje taki, jaki jest.').waitFor();

    await press('Edycja ręczna');
    await page.getByText('Ustawienia zestawu').click();
    await page.getByLabel('Napis').fill('Pa, Aniu!');
    // The closing text was typed before this load, so it goes with the old set. The checkbox, the
    // new source and the added question are changed while the answer is held, so they have to
    // stay.
    const give = studio.model.hold();
    await press('Załaduj przez AI');
    await press('Porzuć zmiany');
    await page.getByLabel('Szybsza odpowiedź').uncheck();
    await source.fill('Druga kartka');
    await page.locator('.type-bar .button').first().click();
    await page.keyboard.type('Dopisane');
    give(set('Nowe'));
    await sees('Gotowe: 1 pytanie');
    // The three old questions are gone, and the one added during the wait stands after the new
    // one.
    const wordings = await page.getByLabel('Treść pytania').all();
    expect(await Promise.all(wordings.map((field) => field.inputValue()))).toEqual(['Nowe', 'Dopisane']);
    expect(await page.getByLabel('Napis').inputValue()).toBe('');
    expect(await page.getByLabel('Szybsza odpowiedź').isChecked()).toBe(false);
    expect(await source.inputValue()).toBe('Druga kartka');
  });

  test('strona jest zajęta, dopóki rysuje się ostatni obrazek', async () => {
    await open('/ai-editor.html?mode=quiz');
    await press('Edycja ręczna');
    await press('+ Hot or Not');
    await page.keyboard.type('Kot czy pies?');
    await press('+ Otwarte');
    await page.getByTitle('Wpisz opis', { exact: true }).last().click();
    // Both holds are set before any picture is requested, so the two answers can be released one
    // by one. Enter after `balony` starts one picture, the click below the other.
    const [first, second] = [studio.model.hold(), studio.model.hold()];
    await page.keyboard.type('balony\n');
    await page.getByTitle('Generuj obraz AI').nth(1).click();
    const picture = { data: [{ b64_json: readFileSync('public/img/icon-192.png', 'base64') }] };
    const isBusy = () => page.getByRole('button', { name: 'Test AI' }).isDisabled();
    first([200, picture]);
    await sees('Obrazek gotowy · AI · −1 token');
    // The first picture is ready, but the second is still being made, so the page has to stay
    // busy.
    expect(await isBusy()).toBe(true);
    second([200, picture]);
    await expect.poll(isBusy).toBe(false);
    expect(await page.locator('.slot img').count()).toBe(2);
  });

  test('zdjęcie w drodze trafia na kartę, którą tymczasem poprawiły Test AI i czat', async () => {
    const set = (question: string) => modelSays({ questions: [{ ...choice, media: '', question }] });
    await open('/ai-editor.html?mode=quiz');
    await page.getByLabel('Źródło pytań').fill('Kartka');
    studio.model.script.push(set('gdzie'), set('Gdzie'), set('Gdzie?'));
    await press('Załaduj przez AI');
    await sees('Gotowe');
    // `arrive` gets its real function inside the promise, which runs at once. The upload then
    // waits in the route until the test calls it.
    let arrive = () => {};
    const sent = new Promise<void>((done) => {
      arrive = done;
    });
    await page.route('**/upload*', async (route) => {
      await sent;
      await route.continue();
    });
    await choose('Z dysku komputera', 'public/img/icon-192.png');
    await press('Test AI');
    await sees('Test AI: bez zmian tekstu');
    await page.getByLabel('Wiadomość do AI').fill('zapytaj');
    await page.keyboard.press('Enter');
    // By now the wording has gone from `gdzie` through `Gdzie` to `Gdzie?`, and the picture was
    // requested for the first of them. It still has to land on the card.
    await expect.poll(() => page.getByLabel('Treść pytania').inputValue()).toBe('Gdzie?');
    arrive();
    await page.locator('.slot img').waitFor();
  });

  test('zła odpowiedź i odmowa gospodarza zostawiają pytania', async () => {
    await open('/ai-editor.html');
    await page.getByLabel('Źródło pytań').fill('Kartka');
    // The first reply is a bare list without the `questions` wrapper and has to be accepted. The
    // second is JSON cut off in the middle.
    studio.model.script.push(modelSays([{ ...survey, question: 'Moje' }]), modelSays('{"questions": [{"que'));
    await press('Załaduj przez AI');
    await sees('Gotowe');
    await press('Załaduj przez AI');
    await press('Wróć do edycji');
    await press('Załaduj przez AI');
    await press('Porzuć zmiany');
    await sees('Model oddał tekst bez JSON.');
    await page.getByRole('heading', { name: 'Moje' }).waitFor();
    // An empty script shows that both replies were used. The load refused with „Wróć do edycji”
    // didn't reach the model, or the third attempt would have found nothing to read.
    expect(studio.model.script).toEqual([]);
  });

  test.each([
    ['milionerzy', [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12]],
    ['postaw-na-milion', [1, 3, 4, 6, 7, 9, 10, 12]],
  ])('%s: od dokumentu do pliku gry; korekta nie nadpisuje tego, co wpisano', async (game, levels) => {
    const answers = ['a', 'b', 'c', 'd'];
    // `end` works as in `slice`: with `-1` the reply leaves out the last question.
    const set = (name: string, end?: number) =>
      modelSays(
        levels.slice(0, end).map((level) => ({
          level,
          question: `${name} ${level}`,
          answers,
          correct: 1,
          category: 'Para',
        })),
      );
    await open(`/${game}/editor.html`);
    await choose('wybierz z dysku', 'test/documents/ankieta.odt');
    await page.getByLabel('Polecenie dla AI').fill('O parze, dla gości');
    const wording = page.getByLabel('Treść pytania');
    let give = studio.model.hold();
    await press('✨ Ułóż pytania');
    // Added while the first answer is held. It has to survive the reply, and the count in the
    // message covers only the model's questions.
    await press('➕ Pytanie');
    await wording.fill('Dopisane');
    give(set('pierwsze'));
    await sees(`Gotowe: ${levels.length} pytań.`);
    expect(await wording.nth(1).inputValue()).toBe('Dopisane');
    expect(studio.lastPrompt()).toContain('Żółta łódź');
    await page.getByLabel('Polecenie dla AI').fill('skróć');
    give = studio.model.hold();
    await page.keyboard.press('Control+Enter');
    // This edit happens during the work, so the reply can't replace the set without asking.
    await wording.first().fill('Poprawione w trakcie');
    give(set('krótsze'));
    await sees('Zmiany wprowadzone podczas pracy AI znikną.');
    // Space must not answer the question by accident: the next line still needs the „Zastąp”
    // button to be there.
    await page.keyboard.press('Space');
    await press('Zastąp');
    await sees('Zmienione.');

    give = studio.model.hold();
    // The last wording is emptied before the check, and the reply below covers all questions but
    // that one.
    await wording.last().fill('');
    await press('🔎 Sprawdź błędy (AI)');
    // Typed while the check is running, so the correction for this question has to be dropped,
    // while the first question takes its correction.
    await wording.nth(1).fill('Własne');
    give(set('Poprawione', -1));
    await sees('Bez błędów.');
    await wording.last().fill('Ostatnie');
    await press('💾 Zapisz');
    await sees('Zapisano');
    // Hyphens change to underscores in the file name but not in the folder, for example
    // `postaw-na-milion/postaw_na_milion_o_parze.json`. The rest comes from the first instruction,
    // not from the later „skróć”.
    const file = `${game.replaceAll('-', '_')}_o_parze.json`;
    const { questions } = stored(`${game}/${file}`);
    // Saved levels follow the position. The model's 1, 3, 4, 6, 7, 9, 10, 12 become 1 to 8.
    expect(questions.map(({ level }: { level: number }) => level)).toEqual(
      levels.map((_, place) => place + 1),
    );
    expect(questions.slice(0, 2)).toMatchObject([
      { question: 'Poprawione 1', correct: 1 },
      { question: 'Własne' },
    ]);

    await page.getByLabel('Materiał dla AI').fill('Druga kartka');
    studio.model.script.push(set('Inne'));
    await press('✨ Ułóż pytania');
    await press('Ułóż nowy');
    await sees('Gotowe');
    await press('💾 Zapisz');
    // Refuses to overwrite the file, so the game below still has to get the earlier set, not
    // `Inne`.
    await press('Wróć do edycji');
    await plays(game, file, 'Poprawione 1');
  });
});
