/*
 * Browser tests that play the party quiz through real pages: the host's panel, the TV, the buzzer
 * tablet and a guest's phone, all talking to a test server. One browser serves the whole run,
 * while the server is started anew for each test. A test drives one page by clicks or emits socket
 * events as a second host, then waits for the effect on another page. Scores in the panel are read
 * as blue:red throughout.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, FrameLocator, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../test/browser.ts';
import { openQuizTv, reads, started } from '../../../../test/quiz-tv.ts';
import { next, startTestServer, type TestServer } from '../../../../test/server.ts';

/**
 * Points add up to 85, not 100. The 40 of the first answer is the amount later seen as the sum on
 * the TV and awarded to the red team.
 */
const board = [
  { text: 'Pierwszy taniec', points: 40 },
  { text: 'Tort', points: 25 },
  { text: 'Oczepiny', points: 20 },
];
const fastListItems = [
  { question: 'Stolica Francji?', answer: 'Paryż' },
  { question: 'Ile nóg ma pająk?', answer: 'Osiem' },
];
/**
 * The order matters, because tests start questions by zero-based index while pages show numbers
 * from 1: index 4 is the letter question, 5 the estimation shown as "Pytanie 6", and 6 the open
 * one shown as "Pytanie 7".
 */
const QUESTIONS = [
  {
    type: 'QUIZ',
    question: 'Gdzie stoi Wawel?',
    answers: ['Kraków', 'Gdańsk', 'Poznań', 'Toruń'],
    correct: 0,
  },
  { type: 'FAMILIADA', question: 'Bez czego nie ma wesela?', answers: board },
  { type: 'FAST_LIST', question: 'Na rozgrzewkę', fastListItems },
  {
    type: 'SHIPS',
    question: 'Bitwa morska',
    boardSize: 6,
    ships: [{ row: 0, col: 0, size: 2, vertical: false }],
  },
  { type: 'LETTER', question: 'Miasto na literę' },
  { type: 'ESTIMATION', question: 'Ile kilometrów ma Wisła?', correctValue: 1000, min: 0, max: 5000 },
  { type: 'OPEN', question: 'Zanućcie marsz weselny' },
];

let server: TestServer;
let browser: Browser;

/**
 * Can be used only after the server has started, since it needs dataDir. It does not create
 * folders, so party-quizzes must already exist there.
 */
const write = (name: string, content: object) =>
  writeFileSync(join(server.dataDir, 'party-quizzes', name), JSON.stringify(content));

beforeAll(async () => {
  browser = await openBrowser();
});
// The files are written after the server is up, so the tests count on it reading them when a quiz
// is loaded.
beforeEach(async () => {
  server = await startTestServer();
  writeFileSync(join(server.dataDir, 'music-games.json'), JSON.stringify({ legacyImport: 2, games: [] }));
  write('Wesele.json', { questions: QUESTIONS });
});
afterEach(async () => {
  // Pages are closed before the server, so they do not try to reconnect while it shuts down. The
  // browser itself stays open for the next test.
  await Promise.all(browser.contexts().map((device) => device.close()));
  await server.close();
});
afterAll(() => browser.close());

/**
 * Accepts a page or a frame, because the panel is opened both directly and inside the phone's
 * page.
 */
function hands(panel: Page | FrameLocator) {
  // A string name matches part of the label, so "Wawel" finds the button of "Gdzie stoi Wawel?".
  // Taking the first match avoids Playwright's error when several buttons fit.
  const tap = (name: string | RegExp) => panel.getByRole('button', { name }).first().click();
  return {
    tap,
    scores: async () => (await panel.locator('[id^="score-"]').allTextContents()).join(':'),
    async load(file: string) {
      await panel.getByLabel('Plik Party Quiz').selectOption(file);
      await tap('Wczytaj plik');
    },
    async run(title: string) {
      // Selecting a question and starting it are two separate clicks; the first alone does not put
      // it on the TV.
      await tap(title);
      await tap('🎬 Uruchom');
    },
  };
}

async function openPanel() {
  const page = await visit(browser, 'laptop', `${server.url}/party-quiz/admin.html`);
  // Confirmation dialogs are accepted here. A test that needs to refuse one has to open the page
  // itself.
  page.on('dialog', (dialog) => dialog.accept());
  return { page, ...hands(page) };
}

// Follows one evening from start to finish. Points carry over between questions, so the expected
// scores below depend on the steps before them.
test('cały plik z telefonu prowadzącego, z odświeżeniem w środku plansz, aż do finału i zwykłego quizu', async () => {
  const tv = await openQuizTv(browser, `${server.url}/Screen.html?tvShell=1`);
  const phone = await visit(browser, 'phone', `${server.url}/admin-pwa.html`, { deviceScaleFactor: 1 });
  phone.on('dialog', (dialog) => dialog.accept());
  // The panel sits in an iframe. A frame locator is resolved again on each use, so it keeps
  // working after the phone reloads.
  const panel = phone.frameLocator('iframe[src^="/party-quiz/admin.html"]');
  const { tap, scores, load, run } = hands(panel);

  // The golden question is stored before the panel is opened and is not needed until late in the
  // test.
  await phone.request.post(`${server.url}/api/party-quiz/golden`, {
    data: [{ question: 'Ulubiony ser?', answers: board }],
  });
  await phone.getByRole('button', { name: 'Party Quiz' }).click();
  await phone.locator('nav').getByText('Admin').click();
  await load('Wesele.json');
  await tv.getByRole('heading', { name: 'Wesele' }).waitFor();
  const tablet = await visit(browser, 'laptop', `${server.url}/party-quiz/buttons.html`);

  await run('Wawel');
  await tv.getByText('Kraków').waitFor();
  await tablet.getByRole('button', { name: 'Czerwoni' }).click();
  await panel.getByText('Pierwszy nacisnął: CZERWONI').waitFor();
  // Gdańsk is a wrong answer, yet the red team still gets points below: the award is the host's
  // decision.
  await tap('Gdańsk');
  await tv.locator('.picked').waitFor();
  // A double click must count once, giving 10 and not 20 or a return to 0.
  await panel.getByRole('button', { name: /Czerwoni \+10/ }).dblclick();
  await expect.poll(scores).toBe('0:10');
  await tap(/Niebiescy \+10/);
  // Giving the points to blue moves them from red, so the bar reads 10 and 0, not 10 and 10.
  await expect.poll(() => reads(tv, '#party-team-bar b')).toEqual(['10', '0']);

  await tap('Następne pytanie');
  await tap('1. Pierwszy taniec');
  // The exact match keeps "XX" from also finding a longer label that contains it.
  await panel
    .getByRole('region', { name: 'Czerwoni' })
    .getByRole('button', { name: 'XX', exact: true })
    .click();
  await expect.poll(() => started(tv)).toEqual(expect.arrayContaining(['correct', 'bad']));
  // Reloads the three devices in the middle of a board. The sum of 40 and the two lit marks of
  // team 2 must come back, which shows they do not live only in the page.
  await Promise.all([tv.reload(), phone.reload(), tablet.reload()]);
  await tv.getByText('SUMA: 40').waitFor();
  expect(await tv.locator('[data-team="2"] .lit').count()).toBe(2);
  // The reloaded page has new audio elements, so they are unlocked again before the jingle is
  // checked.
  await tv.evaluate('unlockQuizAudioElements()');
  await tap('DŻINGIEL');
  await panel
    .getByRole('dialog')
    .getByRole('button', { name: /Czerwoni \+40/ })
    .click();
  await expect.poll(() => started(tv)).toContain('jingle');

  await tap('Następne pytanie');
  await tap('POKAŻ ODP.');
  await expect.poll(() => started(tv)).toContain('tlowyborcze');
  // A reload while the answer is on show must bring the answer back, not just the question.
  await tv.reload();
  await tv.getByText('Paryż').waitFor();
  await tap(/Niebiescy \+5/);
  const undoHint = panel.getByText('Cofanie');
  await undoHint.waitFor();
  await tap('NASTĘPNE');
  await expect.poll(() => reads(tv, '.party-fast')).toEqual(['⚡ 2 / 2 Ile nóg ma pająk?']);
  // The undo hint belongs to the item just scored and has to go once the list moves to the next
  // one.
  await undoHint.waitFor({ state: 'detached' });

  await run('Bitwa morska');
  await panel.locator('.ships-pad [data-cell="0_0"]').click();
  // Blue had 10 from the first question and 5 from the fast list, and the hit adds 5, giving 20.
  // Red has the 40 from the board.
  await expect.poll(scores).toBe('20:40');
  await tv.reload();
  await tv.locator('[data-cell="0_0"].hit').waitFor();
  // After blue's shot the turn has passed to red, and this survives the TV reload.
  expect(await reads(tv, '.party-turn b')).toEqual(['Czerwoni']);

  await tap('Złota lista');
  await run('Ulubiony ser?');
  await tv.getByText('Ulubiony ser?').waitFor();

  // A guest who joins in the middle of the party lands on the question in progress, not on a
  // waiting screen.
  const guest = await visit(browser, 'phone', `${server.url}/vote.html`);
  await guest.getByPlaceholder('Twoje imię...').fill('Basia');
  await guest.getByText('DOŁĄCZ DO GRY').tap();
  await guest.getByText('Ulubiony ser?').waitFor();
  await tap('Pokaż wyniki końcowe');
  // Red wins by 40 to 20, since nobody was given points for the golden question.
  await tv.getByText('Wygrywają: Czerwoni').waitFor();
  await guest.getByText('Obserwuj ekran główny').waitFor();
  const host = await server.host();
  host.emit('screen_switch', { mode: 'quiz' });
  // Switching to the quiz has to clear both the party class and the final scene from the page
  // body.
  await tv.locator('body:not(.party-active):not([data-scene="party-final"])').waitFor();
  // Coming back shows the final again, so the result is kept while another game is on the TV.
  host.emit('screen_switch', { mode: 'party' });
  await tv.getByText('Wygrywają: Czerwoni').waitFor();
});

// Checks the dialog shown when the host leaves a question: confirming the team that already has
// the points changes nothing, and the dialog closes if the question changes underneath it.
test('okno „Jak kończymy?” nie odbiera punktów i nie przeżywa swojego pytania', async () => {
  const { page, tap, scores, load, run } = await openPanel();
  const host = await server.host();
  const modal = page.getByRole('dialog');
  await load('Wesele.json');
  await run('Miasto');
  await tap(/Niebiescy \+10/);
  await expect.poll(scores).toBe('10:0');
  await run('Wisła');
  // Blue already holds the 10 points, so choosing blue again must leave 10:0, as checked further
  // down.
  await modal.getByRole('button', { name: /Niebiescy/ }).click();

  await page.getByLabel('Odpowiedź gracza:').fill('1234.5');
  // Clicking the heading moves focus out of the number field, as a host would do after typing.
  await page.getByRole('heading', { name: 'Pytanie 6' }).click();
  host.emit('party_button_press', { team: 'blue' });
  await page.getByText('Pierwszy nacisnął').waitFor();
  // The difference is 1234.5 - 1000 = 234.5. Against the question's range of 0 to 5000 that is
  // about 4.7%, which fits the 95% closeness shown. The entered answer also has to survive the
  // buzzer press.
  await page.getByText('Podano: 1234,5 · Poprawna: 1000 · Różnica: 234,50 · Bliskość: 95%').waitFor();
  expect(await scores()).toBe('10:0');

  await run('Wawel');
  await modal.waitFor();
  // Another host starts question 7 while the dialog still asks about question 6, so the dialog has
  // to disappear by itself.
  host.emit('party_run_question', 6);
  await modal.waitFor({ state: 'detached' });
  await tap('Bez punktów');
  await tap('📊 Pokaż wyniki');
  await page.getByText('Ukryj wyniki na TV').waitFor();
  expect(await reads(page, '.live h1')).toEqual(['Pytanie 7: Zanućcie marsz weselny 10 pkt']);
});

// The socket acts as a second host next to the open panel, so both can change the file, the
// question and the points at the same time.
test('dwa urządzenia: panel idzie za cudzym plikiem, a jednoczesne przyznanie liczy się raz', async () => {
  const { page, scores, load } = await openPanel();
  const host = await server.host();
  write('Urodziny.json', { questions: [{ question: 'Ile świeczek?', answers: ['18', '40'], correct: 1 }] });
  await load('Wesele.json');
  await page.getByText('Lista pytań (7)').waitFor();
  // „Następne” drugiego prowadzącego trafiłoby już w „Bez punktów”.
  const rests = page.waitForFunction(() =>
    [...document.querySelectorAll('[aria-disabled]')].some(
      ({ textContent }) => textContent === 'Bez punktów',
    ),
  );
  // Both events go out without waiting in between, so the panel has to follow a change of file and
  // question coming together. The wait in rests was started earlier because the state it looks for
  // may be brief.
  host.emit('party_load_quiz', 'Urodziny.json');
  host.emit('party_run_question', 0);
  await page.getByRole('heading', { name: 'Pytanie 1: Ile świeczek?' }).waitFor();
  await rests;
  // Palec tego prowadzącego był już w drodze, gdy jego panel narysował punkty przyznane przez drugiego.
  const late = page.waitForFunction(() => {
    // Runs inside the page and clicks in the same check that first sees the red award held, faster
    // than a separate Playwright click could. Until the button appears it returns null and the
    // wait goes on.
    const given = document.querySelector<HTMLElement>('.award.red.holds');
    given?.click();
    return given;
  });
  host.emit('party_award_points', { team: 'red', give: true });
  await late;

  await page.getByText('Nazwy drużyn').click();
  await page.locator('#name-blue').fill('Żubry');
  await page.locator('#name-red').fill('Łosie');
  await expect.poll(() => reads(page, '.award span')).toEqual(['🔵 Żubry', '🔴 Łosie']);
  // The late click neither added a second 10 nor took the first away.
  expect(await scores()).toBe('0:10');

  // Sala ogląda quiz, a panel odświeżył się sam.
  host.emit('screen_switch', { mode: 'quiz' });
  // The panel must reopen with the one-question file even though the TV is now showing another
  // game.
  await page.reload();
  await page.getByText('Lista pytań (1)').waitFor();
});

// Covers two buzzer pages: the Familiada one, which reacts to the party only in some questions,
// and the party one, which reconnects while the TV is showing the quiz.
test('przyciski Familiady służą Party tylko w planszach, a tablet Party po powrocie nie przerywa quizu', async () => {
  const host = await server.host();
  const tablet = await visit(browser, 'laptop', `${server.url}/familiada/buttons.html`);
  const blue = tablet.getByRole('button', { name: 'Niebiescy' });
  host.emit('party_load_quiz', 'Wesele.json');
  host.emit('party_run_question', 4);
  // The wait is set up before the click, so a fast reply cannot be missed.
  const flash = next(host, 'party_button_flash');
  await blue.click();
  expect(await flash).toEqual({ team: 'blue' });
  // A new letter releases the button that the press had blocked.
  host.emit('party_next_letter');
  await expect.poll(() => blue.isDisabled()).toBe(false);
  host.emit('party_run_question', 0);
  // Index 0 is the ABCD question, where this Familiada page must stay disabled.
  await expect.poll(() => blue.isDisabled()).toBe(true);

  // Starts as an empty function and is replaced whenever the page opens a socket, so calling it
  // closes the newest connection. The route is set before goto because it covers only sockets
  // opened afterwards.
  let drop = async () => {};
  await tablet.routeWebSocket(/socket\.io/, (link) => {
    link.connectToServer();
    drop = () => link.close();
  });
  await tablet.goto(`${server.url}/party-quiz/buttons.html`);
  const online = tablet.getByText('OK', { exact: true });
  await online.waitFor();
  await Promise.all([next(host, 'party_button_flash'), blue.click()]);
  host.emit('screen_switch', { mode: 'quiz' });
  await drop();
  // The name is changed around the time of the break, so the tablet has to pick it up once it is
  // connected again. The button stays disabled because the quiz is on the TV.
  host.emit('party_set_team_name', { team: 'blue', name: 'Żubry' });
  await tablet.getByRole('button', { name: 'Żubry', disabled: true }).waitFor();
  await online.waitFor();
  // The swap puts the name under red, and the second swap puts it back and prompts a fresh
  // party_state to inspect.
  host.emit('party_swap_teams');
  await tablet.locator('.side.red', { hasText: 'Żubry' }).waitFor();
  host.emit('party_swap_teams');
  // An inactive party here means that the tablet's return did not take the TV away from the quiz.
  expect((await next(host, 'party_state')).active).toBe(false);
});

// No question is started in this test: loading the file is enough for the buzzers to work.
test('po starcie programu przyciski działają od wczytania pliku, a pod inną grą panel nie mówi „Gotowe”', async () => {
  const { page, load } = await openPanel();
  const host = await server.host();
  await page.getByText('🔔 Buzzery').click();
  await load('Wesele.json');
  await page.getByText('Gotowe — czekamy na naciśnięcie').waitFor();
  // The emit call returns the socket, so it can be passed straight to next.
  await next(host.emit('party_button_press', { team: 'red' }), 'party_button_flash');
  // Resetting first rules out the earlier press as the reason why the panel stops saying it is
  // ready.
  host.emit('party_reset_buttons').emit('screen_switch', { mode: 'quiz' });
  await page.getByText('Przyciski ruszą, gdy Party będzie na TV').waitFor();
});

test('gdy quiz pokaże ekran Pary Młodej, panel znów proponuje powitanie Party', async () => {
  const { page, tap } = await openPanel();
  await tap('Pokaż powitanie');
  const hide = page.getByRole('button', { name: 'Ukryj powitanie' });
  await hide.waitFor();
  // The TV leaves the party welcome without the panel's doing, so the panel's button must turn
  // from hiding back to showing.
  (await server.host()).emit('screen_switch', { mode: 'welcome' });
  await tap('Pokaż powitanie');
  await hide.waitFor();
});

test('po ostatnim pytaniu i po pytaniu ze złotej listy złoty przycisk prowadzi do wyników końcowych', async () => {
  // A file with one question makes its first question also the last.
  write('Krótki.json', { questions: QUESTIONS.slice(0, 1) });
  const tv = await openQuizTv(browser, `${server.url}/Screen.html?tvShell=1`);
  const { page, tap, load, run } = await openPanel();
  await load('Krótki.json');
  await run('Wawel');
  await tap(/Czerwoni \+10/);
  // There is no question left, so "Next" is disabled and the main button of the live section leads
  // to the final results instead.
  await expect.poll(() => page.getByRole('button', { name: 'Następne pytanie' }).isDisabled()).toBe(true);
  await page.locator('.live .main', { hasText: 'Wyniki końcowe' }).waitFor();
  await tap('Złota lista');
  // The loaded file holds just the Wawel question, so this title cannot come from the ordinary
  // list.
  await tap('Bez czego nie ma wesela?');
  // Comparing the whole array also proves that a single main button is visible: with a question
  // selected, the one for final results gives way.
  await expect.poll(() => page.locator('.main').allInnerTexts()).toEqual(['🎬 Uruchom na tablicy']);
  await tap('🎬 Uruchom');
  await tap('Bez punktów');
  await page.locator('.live .main').click();
  await tv.getByText('Wygrywają: Czerwoni').waitFor();
  // Once another game has covered the final, the panel has to offer it again.
  (await server.host()).emit('screen_switch', { mode: 'quiz' });
  await tv.getByText('Wygrywają: Czerwoni').waitFor({ state: 'hidden' });
  await tap('🏁 Pokaż wyniki końcowe');
  await tv.getByText('Wygrywają: Czerwoni').waitFor();
});

test('„Uruchom” nad trwającymi statkami i szybką listą nie zaczyna ich od nowa bez zgody', async () => {
  const host = await server.host();
  // A side list containing just the fast list, so its tab in the panel has one question to start.
  const content = { partySideList: true, questions: QUESTIONS.filter(({ type }) => type === 'FAST_LIST') };
  // Waits for the save status, so the file exists before the panel is opened.
  await next(host.emit('party_editor_save_file', { filename: 'Bok', content }), 'party_editor_save_status');
  // Opened without openPanel, whose automatic acceptance would answer the dialogs that this test
  // must refuse.
  const page = await visit(browser, 'laptop', `${server.url}/party-quiz/admin.html`);
  const { tap, scores, load, run } = hands(page);
  await tap(/Bok/);
  await run('Na rozgrzewkę');
  await tap('POKAŻ ODP.');
  await tap('NASTĘPNE');
  await page.getByText('2 / 2').waitFor();
  // Prepared before the click, because an open dialog blocks the page and the click would not
  // finish until it is answered.
  const again = page.waitForEvent('dialog').then((dialog) => dialog.dismiss());
  await tap('🎬 Uruchom');
  await again;
  // The reload shows the state kept by the server: still item 2 of 2, so refusing did not restart
  // the list.
  await page.reload();
  await page.getByText('2 / 2').waitFor();

  await load('Wesele.json');
  await run('Bitwa morska');
  await page.locator('.ships-pad [data-cell="0_0"]').click();
  // Blue shoots first, and one hit is worth the default 5 points.
  await expect.poll(scores).toBe('5:0');
  const asked = page.waitForEvent('dialog').then((dialog) => dialog.dismiss());
  await run('Wawel');
  await asked;
  await page.reload();
  // The hit is still there after refusal and reload, so Wawel did not replace the ships.
  await page.getByText('Niebiescy: 1 trafienie').waitFor();
});

test('szybkie naciśnięcia strzałki liczą się wszystkie', async () => {
  const { page } = await openPanel();
  await page.getByText('🌈 Tło TV').click();
  await page.getByLabel('Animowane tło TV').check();
  // Reads the number from the label by removing all non-digits, so "Motyw #12" gives 12.
  const theme = async () => Number((await page.getByText(/^Motyw #/).textContent())?.replace(/\D/g, ''));
  const before = await theme();
  // Sends five clicks without waiting for the panel to redraw, so a handler counting from an old
  // drawn value would lose some.
  await page.getByTitle('Następny motyw').click({ clickCount: 5 });
  // The plain sum assumes that at least five themes follow the starting one.
  await expect.poll(theme).toBe(before + 5);
});

test('telewizor pięć minut przed laptopem pokazuje punkty, a po zamianie stron nazwa idzie za kolorem', async () => {
  // Sets the TV's clock 300,000 ms, or five minutes, ahead, so a comparison of its own time with
  // times from elsewhere would go wrong.
  const tv = await openQuizTv(browser, `${server.url}/Screen.html?tvShell=1`, (page) =>
    page.clock.setSystemTime(Date.now() + 300_000),
  );
  const host = await server.host();
  host.emit('party_load_quiz', 'Wesele.json');
  host.emit('party_run_question', 0);
  // Waits for the element to be attached, not visible, since its class marks the scores as hidden.
  await tv.locator('.party-scores-hidden').waitFor({ state: 'attached' });
  host.emit('party_award_points', { team: 'red' });
  await tv.locator('#party-team-bar:not(.party-scores-hidden)').waitFor();

  host.emit('party_swap_teams');
  host.emit('party_run_question', 1);
  // After the swap, the place of team 1 must carry red's name together with red's 10 points.
  await expect.poll(() => reads(tv, '.hall.swapped .team-1')).toEqual(['CZERWONI 10']);
});
