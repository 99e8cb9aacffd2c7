import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../../test/server.ts';
import type { SendAnswerPayload } from '../common/events.ts';
import type { UpdateStatePayload } from '../common/state.ts';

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
  ],
};

let server: TestServer;
let host: TestSocket;
/** Ostatni stan, który dostał panel gospodarza. */
let seen: Partial<UpdateStatePayload> | undefined;

beforeEach(async () => {
  server = await startTestServer({ env: { TRAMVELA_BROADCAST_DEBOUNCE_MS: '20' } });
  seen = undefined;
  host = await server.host();
  host.on('update_state', (state) => {
    seen = state;
  });
  host.emit('admin_login', { isComputer: true });
  await next(host, 'admin_from_computer_confirmed');
});
afterEach(() => server.close());

function store(name: string, quiz: unknown) {
  writeFileSync(join(server.dataDir, 'quizzes', `${name}.json`), JSON.stringify(quiz));
}

async function play(name: string, quiz: unknown) {
  store(name, quiz);
  host.emit('admin_load_quiz', `${name}.json`);
  return next(host, 'quiz_loaded');
}

async function hostSees(fits: (state: Partial<UpdateStatePayload>) => boolean) {
  if (!seen || !fits(seen)) await next(host, 'update_state', fits);
  return seen as UpdateStatePayload;
}

async function open(index: number) {
  host.emit('admin_start_question', index);
  return hostSees((state) => state.activeQuestionIndex === index && state.type === 'GAME');
}

interface Phone {
  socket: TestSocket;
  nick: string;
  /** To, co telefon pokazuje jako swój wynik. */
  score: number;
  answer(given: SendAnswerPayload): void;
  /** Telefon zasypia i wraca z nowym połączeniem. */
  sleeps(): Promise<void>;
  /** Strona otwarta od nowa, zanim serwer zauważył, że stara zniknęła. */
  reloads(): Promise<void>;
}

async function phone(nick: string): Promise<Phone> {
  async function join() {
    const socket = await server.guest();
    socket.on('player_score_update', ({ score }) => {
      one.score = score;
    });
    socket.emit('player_device', `telefon-${nick}`);
    const welcome = next(socket, 'player_score_update');
    socket.emit('register_player', nick);
    await welcome;
    return socket;
  }
  const one: Phone = {
    socket: undefined as unknown as TestSocket,
    nick,
    score: -1,
    answer: (given) => one.socket.emit('send_answer', given),
    async sleeps() {
      const left = next(host, 'users_count');
      one.socket.disconnect();
      await left;
      one.socket = await join();
    },
    async reloads() {
      const closed = new Promise((done) => one.socket.once('disconnect', done));
      const fresh = await join();
      // Po takim powodzie stara karta nie łączy się sama, więc dwie karty nie wyrzucają się bez końca.
      expect(await closed).toBe('io server disconnect');
      one.socket = fresh;
    },
  };
  one.socket = await join();
  return one;
}

test('cały wieczór: każdy rodzaj pytania, drużyny, dogrywka, powroty i podium', async () => {
  expect((await play('wieczór', EVENING)).questions).toHaveLength(EVENING.questions.length);
  expect((await hostSees((state) => state.type === 'INTRO')).quizTitle).toBe('WIECZÓR');

  host.emit('screen_switch', { mode: 'quiz' });
  expect((await hostSees(({ showPlayersWithQR }) => showPlayersWithQR === true)).type).toBe('INTRO');
  const ala = await phone('Ala');
  const bartek = await phone('Bartek');
  const celina = await phone('Celina');
  const darek = await phone('Darek');
  const all = [ala, bartek, celina, darek];

  const asked = all.map(({ socket }) =>
    next(socket, 'update_state', ({ type }) => type === 'TEAM_SELECTION'),
  );
  host.emit('admin_set_teams', { teamA: ' Lampy ', teamB: 'Tort' });
  await Promise.all(asked);
  for (const one of all) one.socket.emit('player_join_team', one === darek ? 'B' : 'A');
  // Trzy osoby na jedną: punkty Darka liczą się drużynie potrójnie.
  await hostSees(({ teams }) => teams?.A.playerCount === 3 && teams.B.playerCount === 1);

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
  await bartek.reloads();
  bartek.answer({ index: 0 });
  for (const one of [ala, celina, darek]) one.answer({ index: 1 });
  expect((await hostSees(({ type }) => type === 'GAME_STATS')).stats).toMatchObject({ A: 1, B: 3 });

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
  const celinasWords = words(celina.socket.id);
  await celina.sleeps();
  for (const one of [ala, bartek, darek]) one.answer({ text: words(one.socket.id) });
  celina.answer({ text: celinasWords.join(', ') });
  await hostSees(({ type }) => type === 'GAME_STATS');

  await open(6);
  for (const one of all) one.answer({ index: one === celina ? 0 : 2 });
  const afterMusic = await hostSees(({ type }) => type === 'GAME_STATS');
  expect(afterMusic.eliminatedMap?.[celina.socket.id ?? '']).toBe(true);

  // Te rodzaje zbierają odpowiedzi same: zwykła odpowiedź nie daje punktów i niczego nie kończy.
  for (const index of [7, 8, 9]) {
    await open(index);
    for (const one of all) one.answer({ index: 0 });
  }

  await open(10);
  for (const one of all) one.answer({ index: 0 });
  await hostSees(({ stats }) => stats?.A === 3);

  host.emit('admin_show_leaderboard');
  const { leaderboard } = await hostSees(({ type }) => type === 'LEADERBOARD');
  // QUIZ, speedrun, sonda, szacowanie, słowo, dogrywka, litery, muzyka, sonda.
  expect(leaderboard.map(({ nick, score, correctCount }) => [nick, score, correctCount])).toEqual([
    ['Darek', 100 + 1000 + 100 + 20 + 100 - 100 + 100 + 100 + 100, 7],
    ['Ala', 100 + 900 + 100 + 100 + 100 - 100 + 100 + 100 + 100, 7],
    ['Bartek', 100 + 0 + 100 + 80 + 100 - 100 + 100 + 100 + 100, 6],
    ['Celina', 0, 5],
  ]);
  expect(all.map(({ score }) => score)).toEqual([1500, 580, 0, 1520]);

  host.emit('admin_show_podium');
  const { winners } = await hostSees(({ type }) => type === 'PODIUM');
  expect(winners).toEqual([
    { name: 'Tort', score: 3 * (100 + 1000 + 100 + 20 + 100 - 100 + 100 + 100 + 100) },
    { name: 'Lampy', score: 200 + (900 + 800) + 300 + (100 + 80 + 50) + 300 - 200 + 300 + 200 + 200 },
  ]);

  host.emit('admin_show_thanks');
  expect((await hostSees(({ type }) => type === 'THANKS')).thanksScreen?.text).toBe('Do zobaczenia!');
  const gone = all.map(({ socket }) => new Promise((done) => socket.once('disconnect', done)));
  host.emit('admin_end_game_session');
  await Promise.all(gone);
  expect((await hostSees(({ type }) => type === 'IDLE')).playersCount).toBe(0);
});

const TWO_CHOICES = { type: 'QUIZ', question: 'Tak czy nie?', answers: ['Tak', 'Nie', '', ''], correct: 0 };

test('nick należy do telefonu, a punkty do dokładnego nicka', async () => {
  await play('krótki', [{ ...TWO_CHOICES, type: 'VOTE', correct: -1 }]);
  const ala = await phone('Ala');
  const stranger = await server.guest();
  const refused = next(stranger, 'nick_taken');
  stranger.emit('register_player', ' ALA ');
  expect(await refused).toEqual({ nick: 'ALA' });

  await open(0);
  ala.answer({ index: 1 });
  await hostSees(({ type }) => type === 'GAME_STATS');
  const again = next(ala.socket, 'player_score_update');
  ala.socket.emit('register_player', 'Ala');
  expect(await again).toEqual({ score: 100, correctCount: 1 });

  await ala.sleeps();
  expect(ala.score).toBe(100);
  const left = next(host, 'users_count', (count) => count === 0);
  ala.socket.disconnect();
  await left;
  expect((await phone('ala')).score).toBe(0);
  expect((await phone('constructor')).score).toBe(0);
  host.emit('admin_show_leaderboard');
  const { leaderboard } = await hostSees(({ type }) => type === 'LEADERBOARD');
  expect(leaderboard.map(({ nick, score }) => `${nick} ${score}`)).toEqual([
    'Ala 100',
    'ala 0',
    'constructor 0',
  ]);
});

test('ten sam plik zagrany drugi raz zaczyna się od zera i znów przyjmuje odpowiedzi', async () => {
  const quiz = [{ id: 'stałe', type: 'ESTIMATION', question: 'Ile?', correctValue: 10 }];
  const ala = await phone('Ala');
  const stamps = new Set<number>();
  for (const _ of ['pierwsza impreza', 'druga impreza']) {
    await play('ten-sam', quiz);
    stamps.add((await hostSees(({ type }) => type === 'INTRO')).loadStamp);
    expect(ala.score).toBe(0);
    await open(0);
    ala.answer({ value: 10 });
    await next(ala.socket, 'player_score_update', ({ score }) => score === 100);
    await hostSees(({ type }) => type === 'GAME_STATS');
  }
  expect(stamps.size).toBe(2);
});

test('koniec czasu pod podziękowaniem rozdaje punkty i nie rusza sceny', async () => {
  await play('krótki', [{ type: 'ESTIMATION', question: 'Ile?', correctValue: 10, time: 1 }]);
  const ala = await phone('Ala');
  await phone('Bartek');
  await open(0);
  ala.answer({ value: 10 });
  host.emit('admin_show_thanks');
  await next(ala.socket, 'player_score_update', ({ score }) => score === 100);
  expect((await hostSees(({ timeLeft }) => timeLeft === 0)).type).toBe('THANKS');
});

test('pytanie bez gości trwa, dopóki panel jest otwarty; porzuconą grę zamyka następna strona', async () => {
  await play('próba', [TWO_CHOICES]);
  await open(0);
  const guest = await server.guest();
  guest.emit('request_state');
  expect(await next(guest, 'update_state')).toMatchObject({ type: 'GAME' });
  host.disconnect();
  await vi.waitFor(async () => {
    guest.emit('request_state');
    expect((await next(guest, 'update_state')).showAdminQR).toBe(true);
  });
  const late = await server.guest();
  late.emit('request_state');
  expect(await next(late, 'update_state', ({ type }) => type === 'IDLE')).toMatchObject({ questions: [] });
});

test('pełny reset: telefony wracają do nicka, a quiz zostaje z nowymi numerami pytań', async () => {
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
  const guest = await server.guest();
  const codes: unknown[] = [];
  guest.on('qr_codes_on_phones', (payload) => codes.push(payload));
  guest.emit('request_qr_codes_on_phones');
  const enabled = next(host, 'show_qr_on_phones_enabled');
  host.emit('admin_toggle_show_qr_on_phones');
  await enabled;
  const disabled = next(guest, 'show_qr_on_phones_disabled');
  host.emit('admin_toggle_show_qr_on_phones');
  await disabled;
  expect(codes).toHaveLength(1);
});

test('fala odpowiedzi to dla telefonów jeden stan', async () => {
  await play('krótki', [{ ...TWO_CHOICES, type: 'VOTE', correct: -1 }]);
  const guests = await Promise.all(Array.from({ length: 20 }, (_, number) => phone(`Gość ${number}`)));
  await open(0);
  const tv = await server.guest();
  tv.emit('request_state');
  await next(tv, 'users_count');
  let states = 0;
  tv.on('update_state', () => states++);
  for (const one of guests) one.answer({ index: 0 });
  const result = await next(tv, 'update_state', ({ type }) => type === 'GAME_STATS');
  expect(result.stats).toMatchObject({ A: 20 });
  expect(result).not.toHaveProperty('playerNicks');
  expect(states).toBe(1);
});

test('śmieci z sieci niczego nie psują i nikomu nie dają punktów', async () => {
  const huge = 'a'.repeat(200_000);
  const junk = [undefined, null, '', 7, Number.NaN, [], {}, [null], huge, { index: huge }, { index: 1.5 }];
  const fields = [
    { index: null },
    { index: true },
    { value: '' },
    { value: [] },
    { text: {} },
    { text: [{}, 7] },
  ];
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
    for (const payload of [{ index: 0 }, { value: 10 }, { text: 'tort' }])
      send(stranger, 'send_answer', payload);
  }
  for (const event of ['player_device', 'register_player', 'player_join_team', 'admin_load_quiz']) {
    for (const payload of junk.filter((value) => value !== huge)) send(stranger, event, payload);
  }
  for (const event of ['admin_start_question', 'admin_set_teams', 'admin_podium_step', 'quiz_set_bg_viz']) {
    for (const payload of junk) send(host, event, payload);
  }
  send(host, 'admin_load_quiz', '../first-steps.json');
  expect(await next(host, 'quiz_error')).toBe('Plik jest pusty');

  // Po tym wszystkim gra się dalej, a pierwsza odpowiedź wciąż jest pierwsza.
  await open(0);
  ala.answer({ index: 1 });
  ala.answer({ index: 0 });
  bartek.answer({ index: 1 });
  const state = await hostSees(({ type }) => type === 'GAME_STATS');
  expect(state).toMatchObject({ stats: { A: 0, B: 2 }, playersCount: 2, teamBattleMode: false });
  expect([ala.score, bartek.score]).toEqual([100, 100]);
});
