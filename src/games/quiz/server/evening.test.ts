/*
 * Plays one whole evening through a real test server: a host and four phones go through teams,
 * twelve questions, a playoff, the leaderboard, the podium and the farewell. Points pile up from
 * step to step, so the sums near the end depend on every earlier answer, and changing one of them
 * shifts the expected totals. Most steps wait for a state seen by the host before the next one
 * starts, which keeps the order of messages fixed.
 */
import { expect, test } from 'vitest';
import { scores, startQuizParty } from '../../../../test/quiz-party.ts';
import { next } from '../../../../test/server.ts';

/**
 * The position in questions is the number passed to open(). Adding a question in the middle moves
 * all later calls, and the three kinds at 7, 8 and 9 have to stay together for the loop that opens
 * them.
 */
const EVENING = {
  disableTimePoints: true,
  thanksScreen: { text: 'Do zobaczenia!', image: null },
  questions: [
    { type: 'QUIZ', question: 'Ile lamp wisi nad salą?', answers: ['1', '2', '3', '4'], correct: 1 },
    {
      type: 'QUIZ',
      question: 'Kto pierwszy?',
      answers: ['A', 'B', 'C', 'D'],
      correct: [0, 2],
      speedrun: true,
    },
    { type: 'VOTE', question: 'Gramy dalej?', answers: ['Tak', 'Nie'], correct: -1 },
    { type: 'ESTIMATION', question: 'Ile świec na torcie?', correctValue: 1000, min: 0, max: 2000 },
    { type: 'OPEN', question: 'Co zjemy?' },
    { type: 'LETTER', question: 'Coś słodkiego' },
    { type: 'MUSIC', question: 'Co gra?', answers: ['a', 'b', 'c', 'd', 'e'], correct: 2, elimination: true },
    { type: 'SHIPS', question: 'Statki', boardSize: 8, ships: [] },
    { type: 'WYBORCZY', question: 'Które zdjęcie?', photos: [] },
    { type: 'HNC', question: 'Mistrz', photos: [] },
    { type: 'HOT_OR_NOT', question: 'Kto lepszy?', answers: ['Jeden', 'Drugi'], correct: -1 },
    { type: 'VOTE_IMG', question: 'To panna młoda?', answers: ['Tak', 'Nie'], correct: 1 },
  ],
};

test('cały wieczór: każdy rodzaj pytania, drużyny, dogrywka, powroty i podium', async () => {
  const { host, play, hostSees, open, phone } = await startQuizParty();
  expect((await play('wieczór', EVENING)).questions).toHaveLength(EVENING.questions.length);
  expect((await hostSees((state) => state.type === 'INTRO')).quizTitle).toBe('WIECZÓR');

  host.emit('screen_switch', { mode: 'quiz' });
  expect((await hostSees(({ showPlayersWithQR }) => showPlayersWithQR === true)).type).toBe('INTRO');
  const ala = await phone('Ala');
  const bartek = await phone('Bartek');
  const celina = await phone('Celina');
  const darek = await phone('Darek');
  const all = [ala, bartek, celina, darek];

  // The waits are set up before the host sends the teams, otherwise a quick message could arrive
  // with nobody listening.
  const asked = all.map(({ socket }) =>
    next(socket, 'update_state', ({ type }) => type === 'TEAM_SELECTION'),
  );
  host.emit('admin_set_teams', { teamA: ' Lampy ', teamB: 'Tort' });
  await Promise.all(asked);
  for (const one of all) one.socket.emit('player_join_team', one === darek ? 'B' : 'A');
  // Trzy osoby na jedną: punkty Darka liczą się drużynie potrójnie.
  await hostSees(({ teams }) => teams?.A.playerCount === 3 && teams.B.playerCount === 1);

  // B is correct, so Ala, Bartek and Darek get 100 each and Celina nothing.
  await open(0);
  ala.answer({ index: 1 });
  bartek.answer({ index: 1 });
  celina.answer({ index: 0 });
  darek.answer({ index: 1 });
  expect((await hostSees(({ type }) => type === 'GAME_STATS')).stats).toEqual({
    A: 1,
    B: 3,
    C: 0,
    D: 0,
    E: 0,
  });

  // Waiting for the queue to grow fixes the order: Darek is first and gets 1000, Ala 900, Celina
  // 800. Bartek picks a wrong answer and gets 0. Ala's phone sleeps after answering, and the
  // question still has to end once the last two have replied.
  await open(1);
  darek.answer({ index: 2 });
  await hostSees(({ speedrunQueue }) => speedrunQueue?.length === 1);
  ala.answer({ index: 0 });
  await hostSees(({ speedrunQueue }) => speedrunQueue?.length === 2);
  await ala.sleeps();
  celina.answer({ index: 0 });
  bartek.answer({ index: 1 });
  await hostSees(({ type }) => type === 'GAME_STATS');

  await open(2);
  bartek.answer({ index: 0 });
  await hostSees(({ stats }) => stats?.A === 1);
  // Bartek repeats his vote after a reload. A stays at 1 and B reaches 3, so the second sending is
  // not counted.
  await bartek.reloads();
  bartek.answer({ index: 0 });
  for (const one of [ala, celina, darek]) one.answer({ index: 1 });
  expect((await hostSees(({ type }) => type === 'GAME_STATS')).stats).toMatchObject({ A: 1, B: 3 });

  // The misses are 0, 100, 250 and 400 on a scale of 0 to 2000, which bring 100, 80, 50 and 20
  // points.
  await open(3);
  ala.answer({ value: 1000 });
  bartek.answer({ value: 1100 });
  celina.answer({ value: 1250 });
  darek.answer({ value: 1400 });
  const estimates = await hostSees(({ type }) => type === 'GAME_STATS');
  expect(estimates.estimationCorrectValue).toBe(1000);
  expect(estimates.estimationStats?.map(({ value }) => value)).toEqual([1000, 1100, 1250, 1400]);
  host.emit('admin_show_correct');
  await hostSees(({ showCorrect }) => showCorrect === true);

  // Letter case and outer spaces do not matter: three spellings make one entry „Tort” with a count
  // of 3.
  await open(4);
  ala.answer({ text: 'TORT' });
  bartek.answer({ text: ' tort ' });
  celina.answer({ text: 'Żurek' });
  darek.answer({ text: 'Tort' });
  const cloud = (await hostSees(({ type }) => type === 'GAME_STATS')).openCloud;
  expect(cloud).toEqual([
    { word: 'Tort', count: 3 },
    { word: 'Żurek', count: 1 },
  ]);
  // Przegrana dogrywka zabiera sto punktów, a druga o to samo słowo już nic.
  for (const _ of [1, 2]) {
    host.emit('admin_start_playoff', 'Tort');
    // The authors of the word are Ala, Bartek and Darek. One vote falls on each side, and this tie
    // already counts as lost for them.
    await hostSees(({ playoff }) => playoff?.submitters.length === 3);
    ala.answer({ index: 0 });
    celina.answer({ index: 1 });
    await hostSees(({ playoff }) => playoff?.voted.length === 2);
    host.emit('admin_end_playoff');
    await hostSees(({ playoff }) => playoff === null);
  }

  await open(5);
  host.emit('admin_start_letter_game', 2);
  const dealt = (await hostSees(({ letterGame }) => letterGame?.gameStarted === true)).letterGame;
  const words = (id = '') => (dealt?.playerLetters[id] ?? []).map((letter) => `${letter}ala`);
  // Celina's words are built before her phone sleeps, while her socket id is still the one the
  // letters were dealt to. She then sends them as a single text with commas and the others send
  // lists; both forms score.
  const celinasWords = words(celina.socket.id);
  await celina.sleeps();
  for (const one of [ala, bartek, darek]) one.answer({ text: words(one.socket.id) });
  celina.answer({ text: celinasWords.join(', ') });
  await hostSees(({ type }) => type === 'GAME_STATS');

  await open(6);
  // Celina is the only one who is wrong, so this elimination question puts her out. Her own score
  // drops to 0.
  for (const one of all) one.answer({ index: one === celina ? 0 : 2 });
  const afterMusic = await hostSees(({ type }) => type === 'GAME_STATS');
  expect(afterMusic.eliminatedMap?.[celina.socket.id ?? '']).toBe(true);

  // Te rodzaje zbierają odpowiedzi same: zwykła odpowiedź nie daje punktów i niczego nie kończy.
  for (const index of [7, 8, 9]) {
    await open(index);
    for (const one of all) one.answer({ index: 0 });
    expect(await scores(all)).toEqual([1400, 480, 0, 1420]);
    expect((await hostSees(() => true)).type).toBe('GAME');
  }

  await open(10);
  // Celina answers as well, but she is already out, so A stops at 3.
  for (const one of all) one.answer({ index: 0 });
  await hostSees(({ stats }) => stats?.A === 3);

  await open(11);
  // Darek is wrong here, which is why his row ends with 0 while Ala and Bartek gain 100.
  for (const one of all) one.answer({ index: one === darek ? 0 : 1 });
  await hostSees(({ stats }) => stats?.A === 1 && stats.B === 2);

  host.emit('admin_show_leaderboard');
  const { leaderboard } = await hostSees(({ type }) => type === 'LEADERBOARD');
  // QUIZ, speedrun, sonda, szacowanie, słowo, dogrywka, litery, muzyka, sonda, zdjęcie.
  expect(leaderboard.map(({ nick, score, correctCount }) => [nick, score, correctCount])).toEqual([
    ['Ala', 100 + 900 + 100 + 100 + 100 - 100 + 100 + 100 + 100 + 100, 8],
    ['Darek', 100 + 1000 + 100 + 20 + 100 - 100 + 100 + 100 + 100 + 0, 7],
    ['Bartek', 100 + 0 + 100 + 80 + 100 - 100 + 100 + 100 + 100 + 100, 7],
    ['Celina', 0, 5],
  ]);
  // The phones are asked separately from the leaderboard, in the order of all: Ala, Bartek,
  // Celina, Darek.
  expect(await scores(all)).toEqual([1600, 680, 0, 1520]);

  // Po innej grze telewizor wraca do quizu na kody z imionami.
  host.emit('screen_switch', { mode: 'quiz' });
  await hostSees(({ showPlayersWithQR }) => showPlayersWithQR === true);
  host.emit('admin_show_podium');
  const { winners, showPlayersWithQR } = await hostSees(({ type }) => type === 'PODIUM');
  // The podium has to take the codes off the screen by itself, as the host did not switch them
  // off.
  expect(showPlayersWithQR).toBe(false);
  // Tort has Darek's 1520 three times, so 4560. Lampy has 1600 from Ala, 680 from Bartek and the
  // 1150 Celina earned before she was put out, so 3430: elimination clears her own score but not
  // what the team already has.
  expect(winners).toEqual([
    { name: 'Tort', score: 3 * (100 + 1000 + 100 + 20 + 100 - 100 + 100 + 100 + 100) },
    { name: 'Lampy', score: 200 + (900 + 800) + 300 + (100 + 80 + 50) + 300 - 200 + 300 + 200 + 200 + 200 },
  ]);

  host.emit('admin_show_thanks');
  expect((await hostSees(({ type }) => type === 'THANKS')).thanksScreen?.text).toBe('Do zobaczenia!');
  // The listeners must be in place before the session ends, or a disconnect could be missed and
  // the test would hang.
  const gone = all.map(({ socket }) => new Promise((done) => socket.once('disconnect', done)));
  host.emit('admin_end_game_session');
  await Promise.all(gone);
  expect((await hostSees(({ type }) => type === 'IDLE')).playersCount).toBe(0);
});
