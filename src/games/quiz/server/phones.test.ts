/*
 * Compares what two kinds of guest sockets receive from a test server during a quiz: the small
 * states sent to our phone page and the fuller ones sent to other guests. Solutions and other
 * players' entries must stay off the phone, and a state that would look the same there is not sent
 * again. The last tests cover the timer that limits how long a result can be held back and which
 * host commands stop an answer from scoring.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { caughtUp, startQuizParty, watchTimers } from '../../../../test/quiz-party.ts';
import { next, type TestServer } from '../../../../test/server.ts';
import { LONGEST_WAIT_MS } from '../../../core/server/broadcast.ts';
import { PHONE_PAGE } from '../common/phone-state.ts';
import type { QuizQuestion } from '../common/quiz-file.ts';
import type { UpdateStatePayload } from '../common/state.ts';

const QUESTION = { type: 'QUIZ', question: 'Tak czy nie?', answers: ['Tak', 'Nie'], correct: 1 };

/**
 * The listener goes on after registration has caught up, so states caused by joining are not
 * collected. smallMessages waits for the socket to catch up, then splice(0) hands over the
 * collected states and empties the list.
 */
async function ourPage(server: TestServer, nick: string) {
  const socket = await server.guest({ page: PHONE_PAGE, reads: ['update_state', 'kolvator_volume_sync'] });
  const states: Partial<UpdateStatePayload>[] = [];
  socket.emit('register_player', nick);
  await caughtUp(socket);
  socket.on('update_state', (state) => states.push(state));
  return { socket, id: socket.id ?? '', smallMessages: () => caughtUp(socket).then(() => states.splice(0)) };
}

test('nasza strona dostaje własne wpisy i żadnych rozwiązań, a obca wszystko poza nimi', async () => {
  const { server, host, play, hostSees, open, phone } = await startQuizParty();
  await play('dwa', [QUESTION, { type: 'LETTER', question: 'Zwierzę' }]);
  const [ala, other] = [await ourPage(server, 'Ala'), await phone('Ola')];

  const whole = next(other.socket, 'update_state', ({ type }) => type === 'GAME');
  const full = await open(0);
  // The other guest must get the host's state minus the nicks and the solution; of the two
  // questions just their number is compared, not their contents.
  const { playerNicks: _, questions: _all, activeQuestion, ...forGuests } = full;
  const { correct: _right, ...unsolved } = activeQuestion as QuizQuestion;
  expect(await whole).toEqual({
    ...forGuests,
    activeQuestion: unsolved,
    questions: [expect.anything(), expect.anything()],
  });
  const asked = (await ala.smallMessages()).at(-1);
  expect(asked?.activeQuestion?.answers).toEqual(['Tak', 'Nie']);
  expect(asked?.answerIsSecret).toBe(true);
  expect(asked?.eliminatedMap).toEqual({ [ala.id]: false });
  // A text search also catches a leak in a nested or unexpected field, such as the next question's
  // text or the other guest's nick.
  expect(JSON.stringify(asked)).not.toMatch(/"correct"|Zwierzę|Ola/);

  host.emit('admin_show_correct');
  const shown = await next(ala.socket, 'update_state', ({ showCorrect }) => showCorrect === true);
  expect(shown.activeQuestion?.correct).toBe(1);
  expect(shown.answerIsSecret).toBeUndefined();

  await open(1);
  host.emit('admin_start_letter_game', 1);
  const { letterGame } = await hostSees((state) => state.letterGame?.gameStarted === true);
  expect((await ala.smallMessages()).at(-1)?.letterGame?.playerLetters).toEqual({
    [ala.id]: letterGame?.playerLetters[ala.id],
  });
});

test('zdjęcie z pytania ma na telefonie adres bez nazwy, ten sam przed odpowiedzią i po niej', async () => {
  const { server, host, play, open } = await startQuizParty();
  const [photo, small] = ['/uploads/1-Babcia_Krysia.webp', '1-Babcia_Krysia-thumb.webp'];
  writeFileSync(join(server.dataDir, photo), 'zdjęcie');
  const question = { ...QUESTION, media: photo, image: photo, imageSmall: small, answerImages: [photo, ''] };
  await play('babcia', [question]);
  const [ala, tv] = [await ourPage(server, 'Ala'), await server.guest()];
  const onTv = next(tv, 'update_state', ({ type }) => type === 'GAME');
  await open(0);
  const asked = (await ala.smallMessages()).at(-1)?.activeQuestion;
  expect(JSON.stringify([asked, await onTv])).not.toMatch(/Babcia/);
  expect(asked?.image).toMatch(/\.webp$/);
  expect(await (await fetch(server.url + asked?.image)).text()).toBe('zdjęcie');

  host.emit('admin_show_correct');
  const shown = await next(ala.socket, 'update_state', ({ showCorrect }) => showCorrect === true);
  // Spreading asked demands the same address after the reveal; the empty second entry stays in
  // place, so positions still match the answers.
  expect(shown.activeQuestion).toMatchObject({ ...asked, answerImages: [asked?.image, ''] });
});

test('cudze wejście i cudza odpowiedź nic telefonu nie kosztują', async () => {
  const { server, host, play, hostSees, open, phone } = await startQuizParty();
  await play('jedno', [QUESTION]);
  host.emit('screen_switch', { mode: 'quiz' });
  await hostSees(({ showPlayersWithQR }) => showPlayersWithQR === true);
  const [tv, ala] = [await server.guest(), await ourPage(server, 'Ala')];

  // Once the TV hears of two players, the server has handled Ola's entry, so Ala's empty list is
  // not just a message still on its way.
  const seated = next(tv, 'update_state', ({ playersCount }) => playersCount === 2);
  const ola = await phone('Ola');
  await seated;
  expect(await ala.smallMessages()).toEqual([]);

  await open(0);
  await ala.smallMessages();
  ola.answer({ index: 0 });
  await next(tv, 'update_state', ({ stats }) => stats?.A === 1);
  expect(await ala.smallMessages()).toEqual([]);

  ala.socket.emit('send_answer', { index: 1 });
  // Ala's answer is the last one awaited, so it closes the question with Ola's A and her own B.
  const result = await next(ala.socket, 'update_state');
  expect(result).toMatchObject({ type: 'GAME_STATS', stats: { A: 1, B: 1 } });
});

test('gość, który bez przerwy zmienia drużynę, nie wstrzyma wyniku', async () => {
  // The quiet period is one millisecond shorter than the longest wait, so the two timers can be
  // told apart by length.
  const { server, play, open, phone } = await startQuizParty({ quietMs: LONGEST_WAIT_MS - 1 });
  await play('jedno', [QUESTION]);
  const [tv, ala] = [await server.guest(), await phone('Ala')];
  await open(0);
  const timers = watchTimers();
  ala.answer({ index: 1 });
  for (const team of ['A', 'B', 'A'] as const) ala.socket.emit('player_join_team', team);
  await caughtUp(ala.socket);
  expect(timers.running(LONGEST_WAIT_MS)).toHaveLength(1);
  timers.fire(LONGEST_WAIT_MS);
  await next(tv, 'update_state', ({ type }) => type === 'GAME_STATS');
});

// The answer sent is the correct one, index 1, so a zero score can come just from the commands
// before it. Revealing the solution stops scoring, and a leaderboard shown afterwards does not
// bring it back.
test.each([
  [['admin_show_stats'], true],
  [['admin_show_correct'], false],
  [['admin_show_correct', 'admin_show_leaderboard'], false],
] as const)('odpowiedź po %s daje punkty: %s', async (commands, counts) => {
  const { host, play, open, phone } = await startQuizParty();
  await play('jedno', [QUESTION]);
  const ala = await phone('Ala');
  await open(0);
  for (const command of commands) host.emit(command);
  await caughtUp(host);
  ala.answer({ index: 1 });
  expect((await ala.score()) > 0).toBe(counts);
});
