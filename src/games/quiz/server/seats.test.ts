/*
 * Exercises the seat rules against a running server: who may take a nick, what survives a lost
 * connection, and when an absent player stops holding up a question. A test typically starts a
 * party, opens a question, lets phones answer or leave, and checks what the host and the phones
 * are told. Long waits are ended by firing timers by their length, so the order of those calls is
 * part of each scenario. Attendance waits usually go before the grace period, because a player who
 * is still awaited is not given up.
 */
import { expect, test, vi } from 'vitest';
import { PATIENCE } from '../../../../test/patience.ts';
import { caughtUp, type Phone, scores, startQuizParty, watchTimers } from '../../../../test/quiz-party.ts';
import { next, type TestSocket } from '../../../../test/server.ts';
import { BLINK_MS, HALL_RETURN_MS } from '../../../core/server/attendance.ts';
import { DISCONNECT_GRACE_PERIOD, KEPT_PLAYERS } from './seats.ts';

/**
 * Index 0 is the right answer and index 1 a wrong one. Tests spread this object and override the
 * fields they need.
 */
const TWO_CHOICES = { type: 'QUIZ', question: 'Tak czy nie?', answers: ['Tak', 'Nie', '', ''], correct: 0 };

test('nick należy do telefonu, a punkty do dokładnego nicka', async () => {
  const { server, host, play, hostSees, open, phone } = await startQuizParty();
  await play('krótki', [{ ...TWO_CHOICES, type: 'VOTE', correct: -1 }]);
  const ala = await phone('Ala');
  const stranger = await server.guest();
  const refused = next(stranger, 'nick_taken');
  stranger.emit('register_player', ' ALA ');
  // The refusal repeats the nick as typed, trimmed to 'ALA', not the seated spelling 'Ala'.
  // Matching ignores letter case, so the two still collide.
  expect(await refused).toEqual({ nick: 'ALA' });

  await open(0);
  ala.answer({ index: 1 });
  await hostSees(({ type }) => type === 'GAME_STATS');
  await caughtUp(ala.socket);
  const again = next(ala.socket, 'player_score_update');
  ala.socket.emit('register_player', 'Ala');
  // Registering the same nick again on the same socket finds the player already sitting there, so
  // the score is simply sent again and nothing is reset.
  expect(await again).toEqual({ score: 100, correctCount: 1 });

  await ala.sleeps();
  expect(await ala.score()).toBe(100);
  await ala.leaves();
  // Points follow the exact spelling, so 'ala' starts from zero although 'Ala' has 100.
  // 'constructor' is a name plain objects inherit, so a nick lookup in such an object would find
  // something that is no player.
  expect(await scores([await phone('ala'), await phone('constructor')])).toEqual([0, 0]);
  host.emit('admin_show_leaderboard');
  const { leaderboard } = await hostSees(({ type }) => type === 'LEADERBOARD');
  expect(leaderboard.map(({ nick, score }) => `${nick} ${score}`)).toEqual([
    'Ala 100',
    'ala 0',
    'constructor 0',
  ]);
});

test('miejsce nieobecnej Kasi czeka na jej przeglądarkę albo na tego, kto mówi, że to on', async () => {
  const { server, host } = await startQuizParty();
  // The request form matters: a record marks a page that asks the guest itself, while a bare
  // string counts as already claiming to be that player.
  async function says(device: string, request: string | { nick: string; unseen: boolean }) {
    const socket = await server.guest({
      page: '/vote.html',
      reads: ['nick_taken', 'player_score_update'],
      device,
    });
    socket.emit('register_player', request);
    // A flat refusal and the question whether it is the same guest both arrive as `nick_taken`;
    // only the payload tells them apart. Whichever event comes first decides the answer.
    const answer = await Promise.race([
      next(socket, 'player_score_update').then(() => 'siedzi'),
      next(socket, 'nick_taken'),
    ]);
    return { socket, answer };
  }
  async function leaves({ socket }: { socket: TestSocket }, others = 0) {
    // Waiting for the host's count proves the server has noticed the departure. Without it the
    // next registration could still meet an online player. `others` is how many remain seated.
    const left = next(host, 'users_count', (count) => count === others);
    socket.disconnect();
    await left;
  }
  const asks = (nick: string) => ({ nick, unseen: false });
  const question = { nick: 'Kasia', away: true };
  await leaves(await says('pierwsza', asks('Kasia')));
  // Strona powtarza zgłoszenie po każdej ciszy, a cały tunel ma jeden adres.
  for (const nick of ['Kasia', 'Kasia', 'kasia'])
    expect((await says('druga', asks(nick))).answer).toEqual(question);
  const back = await says('pierwsza', asks('Kasia'));
  expect(back.answer).toBe('siedzi');
  // Kasia is connected again, so there is nothing to ask: the reply lacks `away` and is a plain
  // refusal.
  expect((await says('druga', asks('Kasia'))).answer).toEqual({ nick: 'Kasia' });
  await leaves(back);

  // Inna pisownia to inny gracz, ale nie zamyka pierwszej drogi.
  const other = await says('druga', 'kasia');
  // Two seats now match regardless of case: 'kasia', online on the second device, and the absent
  // 'Kasia'. The exact nick last played from this browser is preferred, otherwise the online one
  // would cause a refusal.
  const again = await says('pierwsza', asks('Kasia'));
  expect([other.answer, again.answer]).toEqual(['siedzi', 'siedzi']);
  await leaves(other, 1);
  await leaves(again);
  // The bare string claims the absent seat from a new device, and the seat then remembers that
  // device. That is why the first browser, once recognised at once, gets the question below.
  const borrowed = await says('pożyczony', 'Kasia');
  expect(borrowed.answer).toBe('siedzi');
  await leaves(borrowed);
  expect((await says('pierwsza', asks('Kasia'))).answer).toEqual(question);
});

test('dwa telefony z jednym nickiem w tej samej chwili: siada jeden', async () => {
  const { server } = await startQuizParty();
  const phones = await Promise.all([server.guest(), server.guest()]);
  const heard: string[] = [];
  for (const socket of phones) {
    socket.on('nick_taken', () => heard.push('zajęty'));
    socket.on('player_score_update', () => heard.push('siedzi'));
    // '__proto__' has a special meaning as a key of a plain object, so this nick also checks that
    // seats are found without such lookups.
    socket.emit('register_player', '__proto__');
  }
  await Promise.all(phones.map(caughtUp));
  // Which phone wins is not fixed, hence the sort; what matters is exactly one seat and one
  // refusal.
  expect(heard.sort()).toEqual(['siedzi', 'zajęty']);
});

test('po minucie bez sieci miejsce czeka już tylko na tego, kto ma punkty', async () => {
  const { host, play, hostSees, open, phone } = await startQuizParty();
  await play('krótki', { disableTimePoints: true, questions: [TWO_CHOICES] });
  const timers = watchTimers();
  const ala = await phone('Ala');
  const bartek = await phone('Bartek');
  await open(0);
  ala.answer({ index: 0 });
  bartek.answer({ index: 1 });
  await hostSees(({ type }) => type === 'GAME_STATS');
  await Promise.all([ala.leaves(), bartek.leaves()]);
  async function ranking() {
    await caughtUp(host);
    host.emit('admin_show_leaderboard');
    await caughtUp(host);
    return (await hostSees(() => true)).leaderboard.map(({ nick }) => nick);
  }
  expect(await ranking()).toEqual(['Ala', 'Bartek']);
  // The order matters: the grace timer starts anew for a player who is still awaited. After the
  // blink nobody waits for either of them, so Bartek with 0 points is dropped and Ala is kept for
  // her score.
  timers.fire(BLINK_MS);
  timers.fire(DISCONNECT_GRACE_PERIOD);
  expect(await ranking()).toEqual(['Ala']);
  expect(await (await phone('Ala')).score()).toBe(100);
});

test('kto wyszedł, nie trzyma pytania, a sala, która zniknęła naraz, ma prawie minutę na powrót', async () => {
  const { play, hostSees, open, phone } = await startQuizParty();
  await play('krótki', { disableTimePoints: true, questions: [TWO_CHOICES, TWO_CHOICES] });
  const timers = watchTimers();
  const nicks = ['Ala', 'Bartek', 'Celina', 'Darek', 'Ewa', 'Filip', 'Gosia'];
  const [ala, bartek, ...others] = await Promise.all(nicks.map(phone));
  const [celina, darek, ...early] = others as [Phone, Phone, ...Phone[]];
  for (const one of early) {
    await one.leaves();
    // Firing the blink after each departure makes these three leave separately, so they do not add
    // up to a hall vanishing at once. Four players remain for the first question.
    timers.fire(BLINK_MS);
  }
  await open(0);
  for (const one of [celina, darek]) await one.leaves();
  for (const one of [ala, bartek]) one?.answer({ index: 0 });
  await hostSees(({ stats }) => stats?.A === 2);
  timers.fire(BLINK_MS);
  // Two of the four left together, yet the question ends right after the blink, with the two
  // answers given.
  await hostSees(({ type }) => type === 'GAME_STATS');

  const back = await Promise.all(['Celina', 'Darek'].map(phone));
  await open(1);
  for (const one of [bartek, ...back]) await one?.leaves();
  ala?.answer({ index: 0 });
  timers.fire(BLINK_MS);
  // This time three of the four are gone at once. The blink no longer ends the question, and only
  // the longer hall wait does.
  expect((await hostSees(({ stats }) => stats?.A === 1)).type).toBe('GAME');
  timers.fire(HALL_RETURN_MS);
  await hostSees(({ type }) => type === 'GAME_STATS');
});

test('telefony rozłączone końcem gry nie wyglądają w następnym quizie na awarię sieci', async () => {
  const { host, play, hostSees, open, phone } = await startQuizParty();
  const timers = watchTimers();
  const nicks = ['Ala', 'Bartek', 'Celina'];
  await Promise.all(nicks.map(phone));
  await caughtUp(host.emit('admin_end_game_session'));
  await play('następny', { disableTimePoints: true, questions: [TWO_CHOICES] });
  const [ala, ...others] = await Promise.all(nicks.map(phone));
  await open(0);
  await ala?.leaves();
  for (const one of others) one.answer({ index: 0 });
  await hostSees(({ stats }) => stats?.A === 2);
  timers.fire(BLINK_MS);
  // Only Ala left this quiz. If the three disconnections from the ended session still counted, a
  // hall wait would be running here.
  expect(timers.running(HALL_RETURN_MS)).toEqual([]);
  await hostSees(({ type }) => type === 'GAME_STATS');
});

test('pierwszy telefon, który wraca za telewizorem, nie kończy pytania pozostałym', async () => {
  const { host, play, hostSees, open, phone } = await startQuizParty();
  const timers = watchTimers();
  const show = (mode: 'quiz' | 'guest-photos') =>
    next(host.emit('screen_switch', { mode, keep: true }), 'screen_switch');
  await show('quiz');
  await play('krótki', { disableTimePoints: true, questions: [TWO_CHOICES] });
  const phones = await Promise.all(['Ala', 'Bartek', 'Celina'].map(phone));
  await open(0);
  await show('guest-photos');
  for (const one of phones) await one.leaves();
  // When this timer finds a player who is still awaited, the seat is not given up but the wait
  // starts again.
  timers.fire(DISCONNECT_GRACE_PERIOD);
  await show('quiz');
  (await phone('Ala')).answer({ index: 0 });
  await hostSees(({ stats }) => stats?.A === 1);
  (await phone('Bartek')).answer({ index: 1 });
  timers.fire(BLINK_MS);
  // Ala and Bartek are back and have answered, but Celina's return is still awaited, so the blink
  // must not close the question.
  expect((await hostSees(({ stats }) => stats?.B === 1)).type).toBe('GAME');
  timers.fire(HALL_RETURN_MS);
  await hostSees(({ type }) => type === 'GAME_STATS');
});

test('kto odpowiedział w porę, dostaje punkty także wtedy, gdy wynik pokazano, zanim jego telefon wrócił', async () => {
  const { host, play, hostSees, open, phone } = await startQuizParty();
  const timers = watchTimers();
  const show = (mode: 'quiz' | 'guest-photos') =>
    next(host.emit('screen_switch', { mode, keep: true }), 'screen_switch');
  await show('quiz');
  const estimation = { type: 'ESTIMATION', question: 'Ile?', correctValue: 10 };
  await play('krótki', [{ ...TWO_CHOICES, speedrun: true }, estimation]);
  const phones = [await phone('Ala'), await phone('Bartek'), await phone('Celina')] as const;
  for (const [index, given] of [{ index: 0 }, { value: 10 }].entries()) {
    await open(index);
    // Celina never answers, which keeps the question open until the host shows the result.
    for (const one of phones.slice(0, 2)) one.answer(given);
    await hostSees(({ answeredCount }) => answeredCount === 2);
    await show('guest-photos');
    for (const one of phones) await one.leaves();
    timers.fire(DISCONNECT_GRACE_PERIOD);
    await show('quiz');
    // The result is revealed while the phones are still disconnected, so points have to reach
    // players who are seated only in the server's memory.
    host.emit('admin_show_correct');
    await hostSees(({ showCorrect }) => showCorrect === true);
    for (const one of phones) await one.sleeps();
  }
  // An exact estimate is worth 100, so the speedrun gave Ala 1000 for being first and Bartek 900:
  // 1000 + 100 and 900 + 100. Celina gave no answer and has 0.
  expect(await scores(phones)).toEqual([1100, 1000, 0]);
});

test('na tego, kto odpadł, pytanie nie czeka', async () => {
  const { play, hostSees, open, phone } = await startQuizParty();
  await play('krótki', [{ ...TWO_CHOICES, elimination: true }, TWO_CHOICES]);
  const [ala, bartek] = [await phone('Ala'), await phone('Bartek')];
  await open(0);
  ala.answer({ index: 0 });
  bartek.answer({ index: 1 });
  await hostSees(({ type }) => type === 'GAME_STATS');
  // Bartek was eliminated by his wrong answer. One able player of two is exactly half, so the
  // question waits for Ala alone and counts only her as silent.
  expect(await open(1)).toMatchObject({ silentCount: 1 });
  ala.answer({ index: 0 });
  await hostSees(({ type }) => type === 'GAME_STATS');
});

test('kto pierwszy wybrał drużynę, nie kończy pytania sali, która dopiero wybiera', async () => {
  const { host, play, hostSees, open, phone } = await startQuizParty();
  await play('krótki', [TWO_CHOICES]);
  const [ala, ...others] = [await phone('Ala'), await phone('Bartek'), await phone('Celina')];
  host.emit('admin_set_teams', { teamA: 'Lampy', teamB: 'Tort' });
  // Przed pierwszym wyborem panel pyta, zanim utnie pytanie, którego nikt jeszcze nie zobaczył.
  expect(await open(0)).toMatchObject({ silentCount: 3 });
  ala.socket.emit('player_join_team', 'A');
  ala.answer({ index: 0 });
  // One of three has a team, so the question still waits for all three, while the silent count
  // looks only at Ala, who has answered.
  expect(await hostSees(({ stats }) => stats?.A === 1)).toMatchObject({ type: 'GAME', silentCount: 0 });
  for (const one of others) {
    one.socket.emit('player_join_team', 'B');
    one.answer({ index: 1 });
  }
  // From the second choice on, those with a team are the majority (2 × 2 is not below 3), and the
  // question closes once they have answered.
  await hostSees(({ type }) => type === 'GAME_STATS');
});

test('odpowiedź telefonu, który śpi od minuty, czeka na punkty i nie wstrzymuje sali po jego powrocie', async () => {
  const { play, hostSees, open, phone } = await startQuizParty();
  await play('krótki', [{ type: 'ESTIMATION', question: 'Ile?', correctValue: 10 }]);
  const timers = watchTimers();
  const [ala, bartek] = [await phone('Ala'), await phone('Bartek')];
  await open(0);
  ala.answer({ value: 10 });
  await caughtUp(ala.socket);
  await ala.leaves();
  timers.fire(BLINK_MS);
  // Ala has no points yet, but her answer to the question still in play is enough to keep her seat
  // past the grace period.
  timers.fire(DISCONNECT_GRACE_PERIOD);
  const back = await phone('Ala');
  bartek.answer({ value: 10 });
  // Her answer came back with the seat, so Bartek's is the last one needed.
  await hostSees(({ type }) => type === 'GAME_STATS');
  expect(await scores([back, bartek])).toEqual([100, 100]);
});

test('gracze zmyśleni przez skrypt wypierają z pamięci siebie, a nie gościa, który wyszedł z punktami', async () => {
  const { server, play, hostSees, open, phone } = await startQuizParty();
  await play('krótki', [{ type: 'VOTE', question: 'Gramy?', answers: ['Tak', 'Nie'], correct: -1 }]);
  const timers = watchTimers();
  // The limit is read each time a player is stored, so lowering it here takes effect without
  // restarting the server.
  vi.spyOn(KEPT_PLAYERS, 'most', 'get').mockReturnValue(3);
  const ala = await phone('Ala');
  await open(0);
  const crowd: TestSocket[] = [];
  for (const number of [0, 1, 2]) {
    const socket = await server.guest(undefined, '127.0.0.3');
    crowd.push(socket.emit('register_player', `Psotnik ${number}`).emit('send_answer', { index: 0 }));
    await caughtUp(socket);
  }
  ala.answer({ index: 0 });
  await hostSees(({ type }) => type === 'GAME_STATS');
  for (const socket of crowd) socket.disconnect();
  ala.socket.disconnect();
  const waiting = () => timers.running(DISCONNECT_GRACE_PERIOD);
  // The server notices disconnections with a delay. Firing before all four grace timers exist
  // would leave some players out of the scenario.
  await vi.waitFor(() => expect(waiting()).toHaveLength(4), PATIENCE);
  // Attendance waits end first, since the grace timer would only restart for players still
  // awaited.
  for (const ms of [BLINK_MS, HALL_RETURN_MS, DISCONNECT_GRACE_PERIOD]) timers.fire(ms);
  const back = ['Ala', 'Psotnik 0', 'Psotnik 1'].map((nick) => phone(nick));
  // Four players with 100 each exceed the limit of three. The invented ones form the biggest crowd
  // from one address, so one of them loses the place and returns with 0.
  expect((await scores(await Promise.all(back))).sort()).toEqual([0, 100, 100]);
  expect(await (await back[0])?.score()).toBe(100);
});

test('kogo nie było przy rozdaniu liter, dostaje swoją po powrocie', async () => {
  const { host, play, hostSees, open, phone } = await startQuizParty();
  await play('krótki', [{ type: 'LETTER', question: 'Zwierzę' }]);
  const away = await phone('Ala');
  await phone('Bartek');
  await open(0);
  await away.leaves();
  host.emit('admin_start_letter_game', 1);
  await hostSees(({ letterGame }) => letterGame?.gameStarted === true);
  // Ala comes back under a new connection number and had no letter to bring along, so she is dealt
  // one on taking her seat.
  const ala = await phone('Ala');
  const { id = '' } = ala.socket;
  const { letterGame } = await hostSees((state) => Boolean(state.letterGame?.playerLetters[id]));
  // The letters are an array, which a template string joins: a single K gives 'Kala'.
  ala.answer({ text: `${letterGame?.playerLetters[id]}ala` });
  expect(await ala.score()).toBe(100);
  // Celina never sat here before, so there is no earlier connection to move letters from; joining
  // a running letter game deals her a letter as well.
  const { socket } = await phone('Celina');
  await hostSees((state) => Boolean(state.letterGame?.playerLetters[socket.id ?? '']));
});
