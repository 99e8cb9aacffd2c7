/*
 * Plays quizzes against a test server: a host and phones exchange socket messages, and the checks
 * read the states and scores that come back. Many cases turn on order, such as a late answer, a
 * timer firing under another scene or a file played twice. Question timers are recognised by their
 * length and fired by hand, so the question's time need not pass. Before such a step caughtUp
 * makes sure the server has handled what a socket sent, and a guest who stays silent keeps a
 * question from ending early.
 */
import { expect, test, vi } from 'vitest';
import { PATIENCE } from '../../../../test/patience.ts';
import { allowFloods } from '../../../../test/prankster.ts';
import { caughtUp, scores, startQuizParty, watchTimers } from '../../../../test/quiz-party.ts';
import { counted, next, type TestSocket } from '../../../../test/server.ts';
import { BLINK_MS, HALL_RETURN_MS } from '../../../core/server/attendance.ts';
import { DISCONNECT_GRACE_PERIOD } from './seats.ts';
import { ABANDONED_AFTER_MS } from './session.ts';

const TWO_CHOICES = { type: 'QUIZ', question: 'Tak czy nie?', answers: ['Tak', 'Nie', '', ''], correct: 0 };

test('ten sam plik zagrany drugi raz zaczyna się od zera i znów przyjmuje odpowiedzi', async () => {
  const { play, hostSees, open, phone } = await startQuizParty();
  // The stored id is kept on both loads, so an answer left over from the first party would sit
  // under the same key and get in the way of the second.
  const quiz = [{ id: 'stałe', type: 'ESTIMATION', question: 'Ile?', correctValue: 10 }];
  const ala = await phone('Ala');
  const stamps = new Set<number>();
  for (const _ of ['pierwsza impreza', 'druga impreza']) {
    await play('ten-sam', quiz);
    stamps.add((await hostSees(({ type }) => type === 'INTRO')).loadStamp);
    expect(await ala.score()).toBe(0);
    await open(0);
    ala.answer({ value: 10 });
    // An exact estimate is worth 100. In the second round 100 rather than 200 shows that the first
    // party's points are gone.
    await next(ala.socket, 'player_score_update', ({ score }) => score === 100);
    await hostSees(({ type }) => type === 'GAME_STATS');
  }
  expect(stamps.size).toBe(2);
});

test('koniec czasu pod podziękowaniem rozdaje punkty i nie rusza sceny', async () => {
  const { host, play, hostSees, open, phone } = await startQuizParty();
  await play('krótki', [{ type: 'ESTIMATION', question: 'Ile?', correctValue: 10, time: 77 }]);
  // Watching starts before the question opens, so its timer is caught when it is set; the length
  // of 77 seconds then identifies it.
  const timers = watchTimers();
  const ala = await phone('Ala');
  // Bartek stays silent, otherwise Ala's answer would complete the set and end the question
  // without the clock.
  await phone('Bartek');
  await open(0);
  ala.answer({ value: 10 });
  host.emit('admin_show_thanks');
  // Answer and command travel on separate sockets, so both must be handled before the timer fires;
  // points for an estimate are paid when the question settles.
  await Promise.all([caughtUp(host), caughtUp(ala.socket)]);
  timers.fire(77_000);
  expect(await ala.score()).toBe(100);
  expect((await hostSees(({ timeLeft }) => timeLeft === 0)).type).toBe('THANKS');
});

test('odpowiedź i głos, które minęły się z „Następne”, nie liczą się następnemu, a telefon się o tym dowiaduje', async () => {
  const { host, play, hostSees, open, phone } = await startQuizParty();
  const elimination = { ...TWO_CHOICES, elimination: true };
  await play('krótki', [
    { ...elimination, id: 'pierwsze' },
    { ...elimination, id: 'drugie' },
  ]);
  const ala = await phone('Ala');
  await phone('Bartek');
  await open(1);
  // The first answer names the previous question and is refused. The third is confirmed although
  // the second already stands: true means that an answer to this question is recorded, and the 200
  // points show that index 0, the correct one, was kept.
  const heard = [
    await counted(ala.socket, 'send_answer', { index: 1, about: 'pierwsze' }),
    await counted(ala.socket, 'send_answer', { index: 0, about: 'drugie' }),
    // Tak odpowiada strona odświeżona zaraz po dotknięciu.
    await counted(ala.socket, 'send_answer', { index: 1, about: 'drugie' }),
  ];
  expect(await ala.score()).toBe(200);
  expect(heard).toEqual([false, true, true]);

  host.emit('admin_start_playoff', 'Tort');
  await hostSees(({ playoff }) => playoff?.word === 'Tort');
  ala.answer({ index: 1, about: 'Żurek' });
  ala.answer({ index: 0, about: 'Tort' });
  const oneYes = { A: 1, B: 0 };
  expect((await hostSees(({ playoff }) => playoff?.voted.length === 1)).playoff?.stats).toEqual(oneYes);

  await ala.reloads();
  // After a reload the same guest is told that the vote is in, but the tally stays 1 to 0, so
  // reloading gives no second vote.
  expect(await counted(ala.socket, 'send_answer', { index: 1, about: 'Tort' })).toBe(true);
  host.emit('request_state');
  expect((await next(host, 'update_state')).playoff?.stats).toEqual(oneYes);
});

test('koniec czasu w eliminacji zeruje tego, kto milczał, i jego odpowiedź już się nie liczy', async () => {
  const { play, hostSees, open, phone } = await startQuizParty();
  // With correct at -1 there is no right choice, so points come from voting itself, and staying
  // silent is what eliminates.
  const poll = { ...TWO_CHOICES, type: 'VOTE', correct: -1, time: 77 };
  await play('krótki', [poll, { ...poll, elimination: true }]);
  const timers = watchTimers();
  const ala = await phone('Ala');
  const bartek = await phone('Bartek');
  await open(0);
  // Bartek earns points here, so his final 0 proves they were taken away, not that he had none.
  for (const one of [ala, bartek]) one.answer({ index: 0 });
  await hostSees(({ type }) => type === 'GAME_STATS');
  await open(1);
  ala.answer({ index: 0 });
  await caughtUp(ala.socket);
  timers.fire(77_000);
  bartek.answer({ index: 0 });
  expect(await scores([ala, bartek])).toEqual([200, 0]);
  const { eliminatedMap } = await hostSees(({ type }) => type === 'GAME_STATS');
  expect(Object.values(eliminatedMap)).toEqual([false, true]);
});

test('koniec gry zatrzymuje zegar pytania, żeby nie wyeliminował następnych gości, i nie przyjmuje już odpowiedzi, która była w drodze', async () => {
  const { host, play, hostSees, open, phone } = await startQuizParty();
  await play('krótki', [{ ...TWO_CHOICES, elimination: true, time: 77 }]);
  const timers = watchTimers();
  const { activeQuestion } = await open(0);
  // The question runs with nobody in the hall, so its clock would otherwise still be ticking when
  // Ala comes in.
  expect(timers.running(77_000)).toHaveLength(1);
  host.emit('admin_end_game_session');
  await hostSees(({ type }) => type === 'IDLE');
  expect(timers.running(77_000)).toEqual([]);
  const { socket } = await phone('Ala');
  expect(await counted(socket, 'send_answer', { index: 0, about: activeQuestion?.id })).toBe(false);
});

test('punkty drużyn zostają po końcu gry do przeczytania, a następna gra zaczyna od zera', async () => {
  const { host, play, hostSees, open, phone } = await startQuizParty();
  await play('krótki', [TWO_CHOICES]);
  host.emit('admin_set_teams', { teamA: 'Panny', teamB: 'Kawalerowie' });
  const ala = await phone('Ala');
  ala.socket.emit('player_join_team', 'A');
  await open(0);
  ala.answer({ index: 0 });
  const { teams } = await hostSees(({ type }) => type === 'GAME_STATS');
  expect(teams.A.score).toBeGreaterThan(0);
  host.emit('admin_end_game_session');
  expect((await hostSees(({ type }) => type === 'IDLE')).teams.A.score).toBe(teams.A.score);
  expect((await open(0)).teams.A.score).toBe(0);
});

test('pytanie na miliony sekund nie kończy się od razu, a cofnięty zegar nie daje premii', async () => {
  const { play, hostSees, open, phone } = await startQuizParty();
  await play('krótki', [{ ...TWO_CHOICES, time: 9_999_999 }]);
  const ala = await phone('Ala');
  await phone('Bartek');
  await open(0);
  // Sets the clock back to 0, far before the question's start, so the answer seems to take
  // negative time; 200 is the score without a bonus.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(0);
  ala.answer({ index: 0 });
  const score = await ala.score();
  clock.mockRestore();
  expect(score).toBe(200);
  // The requested time exceeds what a Node timer can hold, and an overlong delay would fire almost
  // at once; still being in GAME shows that it did not.
  expect((await hostSees(({ stats }) => stats?.A === 1)).type).toBe('GAME');
});

test('quiz kończy się sam tylko wtedy, gdy od kwadransa nikogo nie ma i nikt nie ma punktów', async () => {
  const { server, host, play, hostSees, open, phone } = await startQuizParty();
  // Here the quiz is stored as an object, and with time points off the question gets no timer, so
  // nothing but the players and the host moves it on.
  await play('krótki', { disableTimePoints: true, questions: [TWO_CHOICES] });
  async function sceneAfter(ms: number) {
    // The spy still calls the real clock while the argument is worked out, so the result is now
    // plus ms. The jump covers just the guest's connection; the clock is back before the state is
    // requested.
    const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + ms);
    const first = await server.guest();
    clock.mockRestore();
    first.emit('request_state');
    return (await next(first, 'update_state')).type;
  }
  const timers = watchTimers();
  const ala = await phone('Ala');
  await open(0);
  ala.answer({ index: 0 });
  await hostSees(({ type }) => type === 'GAME_STATS');
  host.disconnect();
  await ala.leaves();
  timers.fire(DISCONNECT_GRACE_PERIOD);
  // Ala has left but her points remain, so the jump of ABANDONED_AFTER_MS does not end the quiz.
  expect(await sceneAfter(ABANDONED_AFTER_MS)).toBe('GAME_STATS');

  // Próba bez gości: panel znika na chwilę, gdy przypadkiem łączy się jakaś strona.
  const again = await server.host();
  await caughtUp(again.emit('admin_login').emit('admin_reset_game').emit('admin_start_question', 0));
  again.disconnect();
  await vi.waitFor(async () => {
    const guest = await server.guest();
    guest.emit('request_state');
    expect(await next(guest, 'update_state')).toMatchObject({ showAdminQR: true, type: 'GAME' });
  }, PATIENCE);
  // Goście oglądają zdjęcia, a telefon prowadzącego zgasł.
  const tiles = await server.host();
  const show = (mode: 'quiz' | 'guest-photos') =>
    next(tiles.emit('screen_switch', { mode, keep: true }), 'screen_switch');
  await show('quiz');
  const bartek = await phone('Bartek');
  await show('guest-photos');
  await bartek.leaves();
  expect(await sceneAfter(ABANDONED_AFTER_MS)).toBe('GAME');
  await show('quiz');
  expect(await sceneAfter(ABANDONED_AFTER_MS), 'pierwszy telefon, który wraca').toBe('GAME');
  // Until these timers have fired, the jump leaves the question in place; once they have, the same
  // jump with photos on show ends the quiz.
  timers.fire(BLINK_MS);
  timers.fire(HALL_RETURN_MS);
  // Po samej próbie wieczorni goście nie zastają pytania, choćby telewizor pokazywał już co innego.
  await show('guest-photos');
  expect(await sceneAfter(ABANDONED_AFTER_MS)).toBe('IDLE');
});

test('pełny reset: telefony wracają do nicka, a quiz zostaje z nowymi numerami pytań', async () => {
  const { host, play, hostSees, phone } = await startQuizParty();
  await play('krótki', [{ ...TWO_CHOICES, id: 'stałe' }]);
  const ala = await phone('Ala');
  const forgotten = next(ala.socket, 'game_reset');
  host.emit('admin_reset_game');
  await forgotten;
  const state = await hostSees(({ type }) => type === 'LOGIN');
  expect(state).toMatchObject({ playersCount: 0, questions: [{ question: 'Tak czy nie?' }] });
  expect(state.questions[0]?.id).not.toBe('stałe');
});

test('telefony dostają kody do przekazania tylko wtedy, gdy gospodarz je włączył', async () => {
  const { server, host } = await startQuizParty();
  const guest = await server.guest();
  const codes: unknown[] = [];
  guest.on('qr_codes_on_phones', (payload) => codes.push(payload));
  // Asked while the codes are off, so this must bring nothing; the single payload counted at the
  // end comes from switching them on.
  guest.emit('request_qr_codes_on_phones');
  const enabled = next(host, 'show_qr_on_phones_enabled');
  host.emit('admin_toggle_show_qr_on_phones');
  await enabled;
  // Both events reach the same socket in order, so once the guest hears of the switch-off, codes
  // sent before it have been collected.
  const disabled = next(guest, 'show_qr_on_phones_disabled');
  host.emit('admin_toggle_show_qr_on_phones');
  await disabled;
  expect(codes).toHaveLength(1);
});

test('po ruchu panel dostaje jeden stan, także gdy na telewizorze stoi Familiada', async () => {
  const { host, play } = await startQuizParty();
  await play('krótki', [TWO_CHOICES]);
  const scenes: unknown[] = [];
  for (const mode of ['quiz', 'familiada'] as const) {
    await next(host.emit('screen_switch', { mode }), 'screen_switch');
    await caughtUp(host);
    const note = ({ type }: { type?: unknown }) => void scenes.push(`${mode} ${type}`);
    host.on('update_state', note);
    await caughtUp(host.emit('admin_start_question', 0));
    await caughtUp(host.emit('admin_show_leaderboard'));
    host.off('update_state', note);
  }
  // Two commands in two modes give four entries; a doubled state would add a fifth.
  expect(scenes).toEqual(['quiz GAME', 'quiz LEADERBOARD', 'familiada GAME', 'familiada LEADERBOARD']);
});

test('fala odpowiedzi to dla telefonów jeden stan', async () => {
  const { server, play, open, phone } = await startQuizParty({ quietMs: 1500 });
  await play('krótki', [{ ...TWO_CHOICES, type: 'VOTE', correct: -1 }]);
  const guests = await Promise.all(Array.from({ length: 20 }, (_, number) => phone(`Gość ${number}`)));
  await open(0);
  const tv = await server.guest();
  // The TV joins after the question is open and catches up first, so the count covers the answers
  // alone.
  await caughtUp(tv);
  let states = 0;
  tv.on('update_state', () => states++);
  for (const one of guests) one.answer({ index: 0 });
  const result = await next(tv, 'update_state', ({ type }) => type === 'GAME_STATS');
  expect(result.stats).toMatchObject({ A: 20 });
  expect(result).not.toHaveProperty('playerNicks');
  expect(states).toBe(1);
});

test('słowo ze skryptu nie zasłania chmury', async () => {
  const { play, hostSees, open, phone } = await startQuizParty();
  await play('otwarte', [{ type: 'OPEN', question: 'Czego życzycie?' }]);
  const joker = await phone('Psotnik');
  await open(0);
  joker.answer({ text: 'ż'.repeat(5000) });
  const { openCloud } = await hostSees(({ type }) => type === 'GAME_STATS');
  expect(openCloud?.map(({ word }) => word.length)).toEqual([80]);
});

test('śmieci z sieci niczego nie psują i nikomu nie dają punktów', async () => {
  allowFloods();
  const { server, host, play, hostSees, open, phone } = await startQuizParty();
  const huge = 'a'.repeat(90_000);
  const junk = [undefined, null, '', 7, Number.NaN, [], {}, [null], huge, { index: huge }, { index: 1.5 }];
  const fields = [
    { index: null },
    { index: true },
    { value: '' },
    { value: [] },
    { text: {} },
    { text: [{}, 7] },
  ];
  // The first two entries are not records and are dropped on loading, so five questions remain and
  // indexes 0 to 4 cover each kind once.
  await play('śmieci', [
    null,
    'pytanie',
    { ...TWO_CHOICES, type: 'VOTE', correct: -1 },
    { type: 'ESTIMATION', question: 'Ile?', correctValue: 10 },
    { type: 'OPEN', question: 'Co?' },
    { type: 'LETTER', question: 'Litera' },
    { type: 'SHIPS', question: 'Statki' },
  ]);
  const ala = await phone('Ala');
  const bartek = await phone('Bartek');
  const stranger = await server.guest();
  const send = (socket: TestSocket, event: string, payload: unknown) =>
    (socket as unknown as { emit(event: string, payload: unknown): void }).emit(event, payload);

  for (const index of [0, 1, 2, 3, 4]) {
    await open(index);
    for (const payload of [...junk, ...fields]) send(ala.socket, 'send_answer', payload);
    // Well-formed answers, but from a socket that has not registered as a player, so they must not
    // count either.
    for (const payload of [{ index: 0 }, { value: 10 }, { text: 'tort' }])
      send(stranger, 'send_answer', payload);
    await Promise.all([caughtUp(ala.socket), caughtUp(stranger)]);
  }
  for (const event of ['player_device', 'register_player', 'player_join_team', 'admin_load_quiz']) {
    for (const payload of junk.filter((value) => value !== huge)) send(stranger, event, payload);
  }
  for (const event of ['admin_start_question', 'admin_set_teams', 'admin_podium_step', 'quiz_set_bg_viz']) {
    for (const payload of junk) send(host, event, payload);
  }
  send(host, 'admin_load_quiz', '../first-steps.json');
  // The slash fails the file name check, which yields an empty quiz, so loadQuiz returns null and
  // the loaded questions stay for the next step.
  expect(await next(host, 'quiz_error')).toBe('Plik jest pusty');

  // Po tym wszystkim gra się dalej, a pierwsza odpowiedź wciąż jest pierwsza.
  await open(0);
  // Ala's second answer is ignored, which leaves two votes for index 1: A: 0, B: 2. Scores of 100
  // each show that the junk earned nothing earlier.
  ala.answer({ index: 1 });
  ala.answer({ index: 0 });
  bartek.answer({ index: 1 });
  const state = await hostSees(({ type }) => type === 'GAME_STATS');
  expect(state).toMatchObject({ stats: { A: 0, B: 2 }, playersCount: 2, teamBattleMode: false });
  expect(await scores([ala, bartek])).toEqual([100, 100]);
});

test('kafelek zaprasza gości przed pierwszym pytaniem, a w przerwie już nie, choćby nikt jeszcze nie odpowiedział', async () => {
  const { host, play, hostSees, open, phone } = await startQuizParty();
  await play('krótki', [TWO_CHOICES]);
  const ala = await phone('Ala');
  const comeBack = () => host.emit('screen_switch', { mode: 'quiz', keep: true });
  comeBack();
  await hostSees(({ showPlayersWithQR }) => showPlayersWithQR === true);
  await open(0);
  host.emit('admin_idle');
  await hostSees(({ type }) => type === 'IDLE');
  // Telewizor pokazał zdjęcia, a telefony poszły za nim.
  await ala.leaves();
  const back = next(host, 'update_state');
  comeBack();
  expect((await back).showPlayersWithQR).toBe(false);

  // Ending the game sets the index back to -1, and from then on the tile invites guests again for
  // the next party.
  host.emit('admin_end_game_session');
  await hostSees(({ activeQuestionIndex }) => activeQuestionIndex === -1);
  await phone('Następny gość');
  comeBack();
  await hostSees(({ showPlayersWithQR }) => showPlayersWithQR === true);
});
