/*
 * Plays the ships question, the solo game and the solo board's routes against a started server,
 * with sockets standing in for the host, phones and guest pages. Most quiz tests start from
 * battle, which opens one question on a 6 by 6 board and returns helpers for shooting and reading
 * the state. Timers are watched and fired by hand, so turns and deadlines pass without real
 * waiting. Messages travel asynchronously, so the helpers wait for a socket to catch up before
 * results are compared.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { caughtUp, type Phone, scores, startQuizParty, watchTimers } from '../../../../test/quiz-party.ts';
import { next } from '../../../../test/server.ts';
import { BLINK_MS } from '../../../core/server/attendance.ts';
import { CONFIG_ADDRESS } from '../common/solo.ts';
import { SHIPS_QUIZ_AUTO_ADVANCE_MS } from './ships-question.ts';

/**
 * One horizontal ship covering 0_0, 0_1 and 0_2; the expected hits and scores below depend on this
 * position.
 */
const ships = [{ row: 0, col: 0, size: 3, vertical: false }];

async function battle(...nicks: string[]) {
  const party = await startQuizParty();
  await party.play('statki', { questions: [{ type: 'SHIPS', question: 'Ognia!', boardSize: 6, ships }] });
  const phones = [];
  for (const nick of nicks) phones.push(await party.phone(nick));
  const questionId = (await party.open(0)).shipsGame?.questionId ?? '';
  // Sends no turn number, so the shot counts for whichever turn is current. The casts let tests
  // send coordinates that are not numbers.
  async function shoot({ socket }: Pick<Phone, 'socket'>, row: unknown, col: unknown) {
    socket.emit('ships_shot', { questionId, row: row as number, col: col as number });
    await caughtUp(socket);
  }
  // Lets the host's socket catch up first, so the state requested afterwards includes earlier
  // messages.
  async function now() {
    await caughtUp(party.host);
    party.host.emit('request_state');
    return next(party.host, 'update_state');
  }
  // The cast promises three phones for easy destructuring; tests that pass two nicks must not
  // touch the third.
  return { ...party, phones: phones as [Phone, Phone, Phone], questionId, shoot, now };
}

test('maszt dzieli się między strzelców jednej tury, a następna rusza sama', async () => {
  const { phones, shoot, hostSees, host, questionId } = await battle('Ala', 'Bob', 'Cezary');
  // Timers have to be watched before the last shot, because that shot starts the countdown.
  const timers = watchTimers();
  // All three hit the same mast in turn 0, so its 100 points end up as 33 for each.
  for (const phone of phones) await shoot(phone, 0, 0);
  expect(await scores(phones)).toEqual([33, 33, 33]);
  await hostSees(({ showStats }) => showStats === true);
  timers.fire(SHIPS_QUIZ_AUTO_ADVANCE_MS);
  await hostSees(({ shipsGame, showStats }) => shipsGame?.currentTurn === 1 && !showStats);

  const [ala, bob, cezary] = phones;
  // It is already turn 1, so this shot marked with turn 0 is refused and does not use up Ala's
  // turn. Her next shot, at the mast already hit, brings no points but does use it up, so 0_1
  // stays out of the final list of shots.
  ala.socket.emit('ships_shot', { questionId, about: 0, row: 0, col: 1 });
  await shoot(ala, 0, 0);
  await shoot(ala, 0, 1);
  // Each of these lies off the board or is not a whole coordinate. None uses up Bob's shot, so 0_2
  // still brings him 100, for 133 in total.
  for (const [row, col] of [
    [6, 0],
    [0.5, 1],
    ['__proto__', 1],
    [-1, 0],
  ])
    await shoot(bob, row, col);
  await shoot(bob, 0, 2);
  // A player asking for the next turn is ignored, which is why currentTurn is still 1 at the end.
  bob.socket.emit('ships_next_turn', { questionId });
  await caughtUp(bob.socket);
  host.emit('ships_end_game', { questionId });
  const { shipsGame } = await hostSees((state) => state.shipsGame?.gameEnded === true);
  // The game has ended by now, so Cezary stays at 33.
  await shoot(cezary, 0, 1);
  expect(await scores(phones)).toEqual([33, 133, 33]);
  expect([shipsGame?.currentTurn, Object.keys(shipsGame?.shots ?? {})]).toEqual([1, ['0_0', '0_2']]);
});

// Ala fires at an uncovered ship and gets nothing. The next turn covers the fleet again, and Bob's
// shot at the same cell then brings the full 100.
test('strzał w odsłoniętą flotę nie daje punktów', async () => {
  const { phones, shoot, host, hostSees, questionId } = await battle('Ala', 'Bob');
  host.emit('admin_show_ships_answer');
  await hostSees(({ showCorrect }) => showCorrect === true);
  await shoot(phones[0], 0, 0);
  host.emit('ships_next_turn', { questionId });
  await hostSees(({ showCorrect }) => showCorrect === false);
  await shoot(phones[1], 0, 0);
  expect(await scores(phones)).toEqual([0, 100]);
});

test('kto wraca, nie strzela drugi raz, a na tego, kto wyszedł, tura nie czeka', async () => {
  const { phones, shoot, now } = await battle('Ala', 'Bob', 'Cezary');
  const timers = watchTimers();
  const [ala, bob, cezary] = phones;
  await shoot(ala, 0, 0);
  await ala.sleeps();
  // After coming back Ala has another connection, but her shot was handed over to it, so this one
  // is refused and her statistics stay at one hit.
  await shoot(ala, 0, 1);
  await shoot(bob, 5, 5);
  // Bob has fired and left, but Cezary has not fired yet, so the turn must stay open.
  await bob.leaves();
  const { shipsGame, showStats } = await now();
  expect(shipsGame?.playerStats[ala.socket.id ?? '']).toEqual({ nick: 'Ala', hits: 1, misses: 0 });
  expect(showStats).toBe(false);
  await cezary.leaves();
  // Cezary's absence counts once the blink period is over; the turn then ends without him. The
  // result is polled because it arrives some time after the timer.
  timers.fire(BLINK_MS);
  await expect.poll(async () => (await now()).showStats).toBe(true);
});

test('tura czeka na tych, których telefony poszły za telewizorem', async () => {
  const { host, phones, shoot, now } = await battle('Ala', 'Bob');
  await next(host.emit('screen_switch', { mode: 'quiz', keep: true }), 'screen_switch');
  await shoot(phones[0], 0, 0);
  await next(host.emit('screen_switch', { mode: 'guest-photos' }), 'screen_switch');
  // Ala has fired, so a turn that simply stopped waiting for Bob would end here. With the
  // television on another view it has to stay open.
  await phones[1].leaves();
  expect((await now()).showStats).toBe(false);
});

test('strona gościa nie dostaje cudzych numerów połączeń', async () => {
  const { server, phones, shoot } = await battle('Ala', 'Bob');
  const socket = await server.guest({ page: '/vote.html', reads: ['update_state', 'ships_game_update'] });
  // Listening starts before the shot, so the update cannot slip past.
  const update = next(socket, 'ships_game_update');
  await shoot(phones[0], 0, 0);
  // The exact comparison proves that the shot carries nothing besides the hit; likewise
  // playersShot is empty for the guest although Ala has just fired.
  expect((await update).shots).toEqual({ '0_0': { hit: true } });
  const { shipsGame } = await next(socket.emit('request_state'), 'update_state');
  expect([shipsGame?.shots, shipsGame?.playersShot]).toEqual([{ '0_0': { hit: true } }, []]);
});

test('w Party Quizie telefon nie dostaje planszy, na której sprawdziłby, gdzie stoją statki', async () => {
  const { server, host, hostSees } = await startQuizParty();
  const questions = [{ type: 'SHIPS', question: 'Ognia!', boardSize: 6, ships }];
  // The quiz is written straight into the data directory, so the host can load it by file name.
  writeFileSync(join(server.dataDir, 'party-quizzes', 'statki.json'), JSON.stringify({ questions }));
  host.emit('party_load_quiz', 'statki.json').emit('party_run_question', 0);
  await hostSees(({ type }) => type === 'GAME');
  const socket = await server.guest({ page: '/vote.html', reads: ['update_state'] });
  const { activeQuestion, shipsGame } = await next(socket.emit('request_state'), 'update_state');
  expect([activeQuestion?.question, activeQuestion?.ships, shipsGame]).toEqual(['Ognia!', undefined, null]);
});

test('w grze solo strzela tylko gospodarz, a cel bez strzału przepada', async () => {
  const { server, host } = await startQuizParty();
  const guest = await server.guest();
  const timers = watchTimers();
  await next(host.emit('ships_solo_init', { ships, rewards: ['Tort'] }), 'ships_solo_state');
  // A guest's shot is answered with a demand for host rights and leaves the board untouched, so
  // the host's later shot is the only one in the result.
  expect((await next(guest.emit('ships_solo_shot', { row: 0, col: 0 }), 'admin_auth_required')).event).toBe(
    'ships_solo_shot',
  );
  await next(host.emit('ships_solo_aim', { aimCol: 2, phase: 'row' }), 'ships_solo_aim_update');
  // Choosing the row opens a ten second window. When it runs out, both coordinates are cleared and
  // aiming starts again from the column.
  timers.fire(10_000);
  expect(await next(host, 'ships_solo_aim_update')).toEqual({ aimRow: null, aimCol: null, phase: 'col' });
  const result = await next(host.emit('ships_solo_shot', { row: 0, col: 1 }), 'ships_solo_shot_result');
  expect(result.shots).toEqual({ '0_1': { hit: true, reward: 'Tort', shipSize: 3 } });
});

test('plansza solo: wbudowana z podkładem, a zepsuta własna to błąd', async () => {
  const { server } = await startQuizParty();
  const ask = (address: string) => fetch(server.url + address);
  const builtIn = (await (await ask(CONFIG_ADDRESS)).json()) as { soundtrack: string };
  expect((await ask(builtIn.soundtrack)).headers.get('content-type')).toBe('audio/mpeg');
  // A lone brace is invalid JSON, so the request has to fail with 500 and not fall back to the
  // built-in board.
  writeFileSync(join(server.dataDir, 'statki-solo-config.json'), '{');
  expect((await ask(CONFIG_ADDRESS)).status).toBe(500);
  // No tunnel is running here, so asking for its code by name gives 400; capital letters in the
  // mode make no difference.
  expect((await ask('/api/statki-solo/phone-qr?mode=PINGGY')).status).toBe(400);
});
