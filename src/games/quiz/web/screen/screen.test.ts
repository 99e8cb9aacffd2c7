/*
 * Plays short quizzes with a host and phones and checks what the TV page shows in a real browser:
 * question types, failing pictures, very long texts, team names on the podium and a screen opened
 * during Party Quiz. The quiz helper starts a server with the given questions and two phones, and
 * returns an answer function together with the page address. Layout tests switch animations off
 * and wait for fonts, because they measure positions.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser } from '../../../../../test/browser.ts';
import { caughtUp, startQuizParty } from '../../../../../test/quiz-party.ts';
import { openQuizTv, reads } from '../../../../../test/quiz-tv.ts';
import { next } from '../../../../../test/server.ts';
import type { SendAnswerPayload } from '../../common/events.ts';
import type { QuizQuestion } from '../../common/quiz-file.ts';

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

async function quiz(...questions: Partial<QuizQuestion>[]) {
  const party = await startQuizParty();
  await party.play('wesele', { questions });
  const phones = [await party.phone('Ala'), await party.phone('Olek')];
  // Answers go to phones by position, the first to Ala and the second to Olek. With one answer
  // Olek stays silent, yet both sockets are waited for.
  async function answer(...answers: SendAnswerPayload[]) {
    for (const [guest, given] of answers.entries()) phones[guest]?.answer(given);
    await Promise.all(phones.map(({ socket }) => caughtUp(socket)));
  }
  return { ...party, answer, address: `${party.server.url}/Screen.html` };
}

test('każdy rodzaj pytania: od otwarcia przez głosy do dobrej odpowiedzi', async () => {
  const { host, answer, address } = await quiz(
    { type: 'QUIZ', question: 'Gdzie się poznali?', answers: ['Kraków', '', 'Łódź', 'Żory'], correct: 2 },
    { type: 'VOTE', question: 'Kto zmywa?', answers: ['Ona', 'On', 'Nikt'], correct: -1 },
    {
      type: 'HOT_OR_NOT',
      question: 'Która suknia?',
      imageA: 'quiz-kot.webp',
      imageB: 'brak.png',
      correct: 0,
    },
    { type: 'ESTIMATION', question: 'Ile świec?', min: 0, max: 100, correctValue: 12 },
    { type: 'OPEN', question: 'Co zjemy?' },
  );
  const tv = await openQuizTv(browser, address);
  const question = async (index: number, title: string) => {
    host.emit('admin_start_question', index);
    await tv.locator('#main-q', { hasText: title }).waitFor();
  };

  await question(0, 'Gdzie się poznali?');
  const seconds = async () => Number(await tv.locator('#time-left').innerText());
  const atFirst = await seconds();
  // Some seconds may pass before the first reading, so the test checks only the upper bound and
  // then that the number falls.
  expect(atFirst).toBeLessThanOrEqual(30);
  await expect.poll(seconds).toBeLessThan(atFirst);
  // The empty answer at index 1 is left out and the letters close up, so the correct index 2,
  // Łódź, appears as B.
  expect(await reads(tv, '.answer')).toEqual(['A Kraków', 'B Łódź', 'C Żory']);
  await answer({ index: 2 }, { index: 0 });
  host.emit('admin_show_correct');
  await tv.locator('.answer.right').waitFor();
  expect(await reads(tv, '.answer')).toEqual(['A Kraków 1 (50%)', 'B Łódź 1 (50%)', 'C Żory 0 (0%)']);
  expect(await reads(tv, '.right > b')).toEqual(['B']);
  expect(await tv.locator('#timer-badge').count()).toBe(0);

  await question(1, 'Kto zmywa?');
  // Of the three answers given for this VOTE question, the screen shows the first two.
  expect(await reads(tv, '.answer')).toEqual(['A Ona', 'B On']);
  expect(await reads(tv, '#score-val-a, #score-val-b')).toEqual(['0%', '0%']);
  // Drugi gość czeka: po ostatnim głosie pasek od razu ustępuje wynikom.
  await answer({ index: 1 });
  // Only one guest has voted, for index 1, so the second option holds all the votes.
  await tv.locator('#score-val-b', { hasText: '100%' }).waitFor();

  await question(2, 'Która suknia?');
  // The second picture does not load and its side shows the placeholder, while the first side must
  // keep its own picture.
  await tv.locator('.qc-b').getByText('Brak obrazka').waitFor();
  expect(await tv.locator('.qc-a').getByAltText('Opcja A').isVisible()).toBe(true);
  await answer({ index: 0 });
  host.emit('admin_show_stats');
  host.emit('admin_show_correct');
  await tv.locator('.qc-a.is-correct').waitFor();
  expect(await tv.locator('.qc-b.is-wrong').count()).toBe(1);

  await question(3, 'Ile świec?');
  await tv.getByText('📐 Gracze wpisują liczbę na telefonach').waitFor();
  await answer({ value: 12 }, { value: 50 });
  host.emit('admin_show_correct');
  await tv.getByText('Poprawna odpowiedź: 12').waitFor();
  expect(await reads(tv, '.guess')).toEqual(['10 1 osoba', '50']);

  await question(4, 'Co zjemy?');
  await answer({ text: 'Pierogi' }, { text: '<b>Tort</b>' });
  host.emit('admin_show_stats');
  // The tag typed by the guest must be readable as text; had it become markup, this search would
  // not find it.
  await tv.locator('.word-cloud').getByText('<b>tort</b>', { exact: false }).waitFor();

  host.emit('admin_start_playoff', 'pierogi');
  await tv.getByText('🎤 DOGRYWKA').waitFor();
  await answer({ index: 0 });
  // One vote out of two phones is enough for 100%, since the share counts votes cast and not
  // guests.
  await expect.poll(() => reads(tv, '.playoff-vote > div')).toEqual(['TAK 100% 1 głos', 'NIE 0% 0 głosów']);
});

test('obraz pytania przeżywa odpowiedzi, chwilowo zepsuty wraca, a o zepsuty na dobre ekran przestaje prosić', async () => {
  const pictured = (image: string) => ({
    type: 'QUIZ' as const,
    question: 'Co to?',
    answers: ['A', 'B'],
    correct: 0,
    image,
  });
  const { host, open, answer, address } = await quiz(pictured('quiz-kot.webp'), pictured('brak.png'));
  // Counts every request for the picture, including the one let through: two are aborted, the
  // third continues, and the counter stands at 3.
  let refused = 0;
  const tv = await openQuizTv(browser, address, (page) =>
    page.route('**/quiz-kot.webp', (route) => (refused++ < 2 ? route.abort() : route.continue())),
  );
  await open(0);
  const picture = tv.locator('#hero-image.hero-reveal');
  await picture.waitFor();
  const first = await picture.elementHandle();

  await answer({ index: 0 });
  host.emit('admin_show_stats');
  await tv.locator('.show-stats').waitFor();
  // The same element before and after the answers means that the picture was not rebuilt, and the
  // counter still at 3 shows that it was not fetched again.
  expect(await picture.evaluate((image, before) => image === before, first)).toBe(true);
  expect(refused).toBe(3);

  await open(1);
  await tv.getByText('Brak obrazka').waitFor();
  // The timer badge shows that the question carries on without its picture.
  expect(await tv.locator('#timer-badge').count()).toBe(1);
});

test('najdłuższe teksty mieszczą się także na rzutniku 4:3', async () => {
  // The phrase has 36 characters, so nine copies give 324, enough for the longest slice of 300.
  const text = (length: number) => 'Zażółć gęślą jaźń w Szczebrzeszynie '.repeat(9).slice(0, length);
  const sizes = [
    [300, 200],
    [300, 110],
    [150, 60],
    [60, 12],
  ] as const;
  const { open, address } = await quiz(
    ...sizes.map(([question, answer]) => ({
      type: 'QUIZ' as const,
      question: text(question),
      answers: Array(5).fill(text(answer)),
      correct: 0,
    })),
  );
  const tv = await openQuizTv(browser, address);
  // An element caught in mid-animation would give a position that is not its final one.
  await tv.addStyleTag({ content: '* { animation: none !important }' });
  for (const index of sizes.keys()) {
    await open(index);
    // The first two questions have identical text, so only the counter tells that the new one is
    // drawn.
    await tv.getByText(`${index + 1} z ${sizes.length}`).waitFor();
    await tv.evaluate(() => document.fonts.ready);
    for (const screen of [
      { width: 1280, height: 720 },
      { width: 1024, height: 768 },
    ]) {
      await tv.setViewportSize(screen);
      const edges = (id: string) => tv.locator(id).evaluate((part) => part.getBoundingClientRect().toJSON());
      const [title, answers] = [await edges('#main-q'), await edges('#quiz-grid')];
      // The margins scale with the height: at 720 the title must start below 43.2 and the answers
      // must end above 684.
      expect(title.top).toBeGreaterThan(screen.height * 0.06);
      expect(title.bottom).toBeLessThan(answers.top);
      expect(answers.bottom).toBeLessThan(screen.height * 0.95);
    }
  }
});

test('zwykłe nazwy drużyn zostawiają na podium miejsce na punkty', async () => {
  const { host, phone, open, hostSees, address } = await quiz({
    type: 'QUIZ',
    answers: ['1', '2'],
    correct: 0,
  });
  host.emit('admin_set_teams', { teamA: 'Rodzina i goście Pana Młodego', teamB: 'Przyjaciele Pani Młodej' });
  const tv = await openQuizTv(browser, address);
  await tv.addStyleTag({ content: '* { animation: none !important }' });
  // Goes straight to step 1, where both cards are uncovered. A draw prints its title on two cards,
  // hence first().
  const podium = async (title: string) => {
    host.emit('admin_show_podium');
    host.emit('admin_podium_step', 1);
    await tv.getByText(title).first().waitFor();
    await tv.evaluate(() => document.fonts.ready);
    for (const score of await tv.locator('.cards .score').all())
      expect(await score.evaluate((points) => points.getBoundingClientRect().bottom)).toBeLessThan(
        720 * 0.94,
      );
  };
  // Nobody has scored yet, so both teams stand at 0 and the draw layout is measured first.
  await podium('REMIS');
  const guest = await phone('Ela');
  guest.socket.emit('player_join_team', 'A');
  await open(0);
  guest.answer({ index: 0 });
  // Without this wait the second podium could still be drawn from the level scores, and the
  // winner's card would not appear.
  await hostSees(({ teams }) => Number(teams?.A.score) > 0);
  await podium('1. MIEJSCE');
});

test('ekran quizu nie przerywa Party Quiz, także otwarty w osobnym oknie', async () => {
  const { server, host } = await startQuizParty();
  const guest = await server.guest();
  /** Tylko w Party Quiz goście dostają pełny stan, z nickami. */
  const isParty = async () => {
    guest.emit('request_state');
    return 'playerNicks' in (await next(guest, 'update_state'));
  };
  host.emit('set_game_mode', 'party');
  await expect.poll(isParty).toBe(true);
  for (const page of ['/Screen.html?tvShell=1', '/Screen.html']) {
    const tv = await openQuizTv(browser, server.url + page);
    await tv.locator('body.party-active').waitFor();
    // Nothing should happen here, so there is no event to wait for; the pause gives the page time
    // to send a message that would end Party.
    await tv.waitForTimeout(300);
    // The page address is passed as the message, so a failure names the variant that caused it.
    expect(await isParty(), page).toBe(true);
  }
});
