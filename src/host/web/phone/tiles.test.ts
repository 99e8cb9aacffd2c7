/*
 * Checks in a real browser, against a test server, that TV tiles switch screens without ending
 * what runs behind them. One phone page taps the tiles while a host socket plays the other
 * devices: it starts questions, awards points and records the latest quiz and party states. The
 * tests share that page, socket and server and run in order, so each begins with the screen and
 * tab the previous one left.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../test/browser.ts';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../../test/server.ts';
import { writeJsonSync } from '../../../core/server/storage/json-file.ts';
import type { PartyStatePayload } from '../../../games/party-quiz/common/state.ts';
import type { UpdateStatePayload } from '../../../games/quiz/common/state.ts';

const QUESTIONS = [
  { type: 'QUIZ', question: 'Gdzie się poznali?', answers: ['Sopot', 'Ustka'], correct: 0, time: 900 },
  { type: 'QUIZ', question: 'Kto prowadzi?', answers: ['Ona', 'On'], correct: 0, time: 900 },
];

let browser: Browser;
let server: TestServer;
let host: TestSocket;
let page: Page;
let quiz: Partial<UpdateStatePayload>;
let party: PartyStatePayload;

beforeAll(async () => {
  [browser, server] = await Promise.all([openBrowser(), startTestServer()]);
  // Both games get the same two questions under the same file name, so wesele.json can be loaded
  // in either.
  for (const folder of ['quizzes', 'party-quizzes'])
    writeJsonSync(`${server.dataDir}/${folder}/wesele.json`, { questions: QUESTIONS });
  host = await server.host();
  host.on('update_state', (state) => {
    quiz = state;
  });
  host.on('party_state', (state) => {
    party = state;
  });
  page = await visit(browser, 'phone', `${server.url}/admin-pwa.html`);
  // The top bar naming the TV view shows that the page has received the screen state, so tapping
  // can begin.
  await page.getByTitle('Co jest teraz na TV').getByText('Prezentacja').waitFor();
});
afterAll(() => Promise.all([browser.close(), server.close()]));

async function tapTile(name: string) {
  // Listening starts before the tap; otherwise a quick screen_switch could pass unnoticed and the
  // await would hang.
  const switched = next(host, 'screen_switch');
  // Names match by substring, so "Quiz" would also find "Party Quiz"; only that one needs an exact
  // match.
  await page
    .locator('#tab-tv')
    .getByRole('button', { name, exact: name === 'Quiz' })
    .tap();
  await switched;
  host.emit('request_state');
  // Waiting for users_count after request_state gives the fresh states time to reach the
  // listeners, so assertions after tapTile do not read the values from before the tap.
  await next(host, 'users_count');
}

test('kafelek nie kończy gry: pytanie quizu, punkty i pytanie Party i tablica Familiady wracają takie, jakie były', async () => {
  await tapTile('Quiz');
  // Before any question the quiz shows the players with the QR code. The loop below expects false,
  // which tells a kept question from a game set back to its start.
  expect(quiz.showPlayersWithQR).toBe(true);
  host.emit('admin_load_quiz', 'wesele.json');
  host.emit('admin_start_question', 1);
  for (const other of ['Ekran komputera', 'Familiada', 'Party Quiz']) {
    await tapTile(other);
    await tapTile('Quiz');
    expect(quiz, other).toMatchObject({ type: 'GAME', activeQuestionIndex: 1, showPlayersWithQR: false });
  }

  await tapTile('Party Quiz');
  /** Z panelu Party, bez kafelka. */
  async function runParty(event: 'party_run_question' | 'party_run_golden_question') {
    // As in tapTile, the wait is set up before the event that causes the switch.
    const partyIsOn = next(host, 'screen_switch');
    host.emit(event, 0);
    await partyIsOn;
  }
  await runParty('party_run_golden_question');
  await tapTile('Quiz');
  // Time points must be enabled again whenever the quiz returns, whatever Party question was shown
  // in between.
  const clock = { quizOptions: { disableTimePoints: false } };
  expect(quiz).toMatchObject({ type: 'GAME', activeQuestionIndex: 1, ...clock });
  host.emit('admin_set_teams', { teamA: 'Kuzyni', teamB: 'Sąsiedzi' });
  await tapTile('Party Quiz');
  // Teams were set while the quiz was on screen, and Party must still hold golden question 0. Back
  // in the quiz, question 1 and the team mode must both be there.
  expect([party.currentGoldenIndex, quiz.type]).toEqual([0, 'GAME']);
  await tapTile('Quiz');
  expect(quiz).toMatchObject({ activeQuestionIndex: 1, teamBattleMode: true, ...clock });
  await runParty('party_run_golden_question');
  host.emit('party_end_question');
  // The quiz moves to question 0 after a golden question has ended, so the return must give 0 and
  // not the earlier 1.
  host.emit('admin_start_question', 0);
  await tapTile('Party Quiz');
  await tapTile('Quiz');
  expect(quiz).toMatchObject({ type: 'GAME', activeQuestionIndex: 0, ...clock });

  await tapTile('Party Quiz');
  host.emit('party_load_quiz', 'wesele.json');
  host.emit('party_run_question', 0);
  // Points for question 0 go to blue before question 1 starts. That is why the loop expects index
  // 1 as current, [0] as asked, answer 1 selected and a score of 10, and the same after each
  // detour, with nothing added twice.
  host.emit('party_award_points', { team: 'blue' });
  host.emit('party_run_question', 1);
  host.emit('party_quiz_select_answer', { index: 1 });
  for (const other of ['Familiada', 'Quiz']) {
    await tapTile(other);
    await tapTile('Party Quiz');
    expect(party, other).toMatchObject({
      active: true,
      currentIndex: 1,
      selectedAnswerIndex: 1,
      askedIndices: [0],
    });
    expect(party.teams.blue.score).toBe(10);
    // While Party is on TV, the quiz state carries Party's question 1. The quiz's own question is
    // 0, and the check after the loop expects it back.
    expect(quiz).toMatchObject({ type: 'GAME', activeQuestionIndex: 1 });
  }

  await tapTile('Quiz');
  expect(quiz).toMatchObject({ type: 'GAME', activeQuestionIndex: 0, ...clock });
  await runParty('party_run_question');
  await tapTile('Party Quiz');
  expect(party.currentIndex).toBe(0);
  await tapTile('Quiz');
  host.emit('admin_load_quiz', 'wesele.json');
  // The quiz now gets question 1 while Party runs question 0, so the differing indexes show whose
  // question came back.
  host.emit('admin_start_question', 1);
  await runParty('party_run_question');
  await tapTile('Party Quiz');
  await tapTile('Quiz');
  expect(quiz).toMatchObject({ type: 'GAME', activeQuestionIndex: 1, ...clock });
  await runParty('party_run_golden_question');
  // A reset during a golden question must still leave the quiz with its own two questions, not the
  // Party one.
  host.emit('admin_reset_game');
  await tapTile('Party Quiz');
  await tapTile('Quiz');
  expect(quiz.questions).toMatchObject(QUESTIONS);

  await tapTile('Familiada');
  host.emit('register_familiada', { role: 'admin' });
  host.emit('select_question', 0);
  host.emit('add_points', { team: 2, points: 70, playSound: false });
  await tapTile('Quiz');
  await tapTile('Familiada');
  host.emit('familiada_request_state');
  // The 70 points given to team 2 come back as t2, and the question opened before the detour is
  // still active.
  expect(await next(host, 'familiada_state')).toMatchObject({ t2: 70, questionActive: true });
});

test('złoty jest ten kafelek, który jest na telewizorze; pokaz z tła wraca nim, a gaśnie dopiero drugim', async () => {
  // Returns the labels of all pressed tiles. Comparing with a one-element array therefore also
  // proves that no second tile is lit.
  const pressed = () => page.locator('#tab-tv [aria-pressed=true]').allInnerTexts();
  await tapTile('Revovuv udovido');
  // Telewizor zmienia inne urządzenie, a głosowanie trwa dalej.
  await next(host.emit('screen_switch', { mode: 'quiz' }), 'screen_switch');
  await expect.poll(pressed).toEqual([expect.stringContaining('Quiz')]);
  // The show is still running but off the TV, so the first tap brings it back and the second, made
  // while it is on screen, turns it off and leaves Prezentacja.
  for (const shown of ['Revovuv udovido', 'Prezentacja']) {
    await page.waitForTimeout(1000);
    await tapTile('Revovuv udovido');
    await expect.poll(pressed).toEqual([expect.stringContaining(shown)]);
  }

  await tapTile('Koło Fortuny');
  await page.getByRole('navigation', { name: 'Zakładki' }).getByText('Admin').tap();
  // Opening Admin after tapping a tile must select that game's panel instead of the one remembered
  // from before.
  await expect.poll(() => page.getByRole('combobox', { name: 'Panel' }).inputValue()).toBe('kolo');
});

test('dwaj prowadzący stukają w ten sam kafelek: pokaz zostaje na telewizorze', async () => {
  const other = await visit(browser, 'phone', `${server.url}/admin-pwa.html`);
  const tile = other.locator('#tab-tv').getByRole('button', { name: 'Zdjęcia gości' });
  await other.locator('#tab-tv [aria-pressed=true]').waitFor();
  // Strona, która się dopiero wczytuje, nie czeka na palec w drodze.
  await other.waitForTimeout(1000);
  // The previous test left this page on the Admin tab, so the tiles have to be brought back first.
  await page.getByRole('navigation', { name: 'Zakładki' }).getByText('TV').tap();
  await tapTile('Zdjęcia gości');
  await expect.poll(() => tile.getAttribute('aria-pressed')).toBe('true');
  // The click lands just after the other host's tap lit the tile, as if the finger had already
  // been on its way. It must not count as the second tap that turns the show off.
  await tile.dispatchEvent('click');
  await other.waitForTimeout(300);
  // Asks the server through admin_join, because the tile alone could show a state not yet
  // confirmed.
  expect(await next(host.emit('admin_join'), 'screen_state')).toMatchObject({ mode: 'guest-photos' });
});

test('kto trafił w zły kafelek, od razu wraca do pokazu', async () => {
  await tapTile('Quiz');
  await tapTile('Zdjęcia gości');
  await tapTile('Statki');
  const tile = page.locator('#tab-tv').getByRole('button', { name: 'Zdjęcia gości' });
  // The show was replaced by Statki only a moment ago, and this click comes without a pause.
  // Unlike the late tap in the previous test, it must take effect and light the tile again.
  await tile.dispatchEvent('click');
  await expect.poll(() => tile.getAttribute('aria-pressed')).toBe('true');
});
