/*
 * Runs a real test server and talks to it as hosts, screens, button tablets and guests, over
 * sockets and HTTP. A test sends events, then waits for a state reply or a broadcast before
 * checking, as emitting alone does not show that the server has acted. The cases centre on races,
 * late or repeated messages, reloads and restarts, where the server has to keep one consistent
 * game.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { sendJson } from '../../../../test/http.ts';
import { openPanel } from '../../../../test/panel.ts';
import { allowFloods } from '../../../../test/prankster.ts';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../../test/server.ts';
import { REST_MS } from '../../../core/server/moves.ts';
import type { FamiliadaQuestion } from '../common/bank.ts';
import { GOLDEN_LIST_DEFAULT } from '../common/golden-default.ts';

/**
 * Reassigned before each test, and by the restart test in its middle, so afterEach closes
 * whichever server is current.
 */
let server: TestServer;
beforeEach(async () => {
  server = await startTestServer();
});
afterEach(() => server.close());

/**
 * A body makes it a POST; DELETE has no body and must be named explicitly.
 */
const api = (path: string, body?: unknown, method = body ? 'POST' : 'GET') =>
  sendJson(`${server.url}/api/familiada/${path}`, body, method);
const read = async (path: string) => (await (await api(path)).json()) as FamiliadaQuestion[];
const question = (text: string, points = 50) => ({ question: text, answers: [{ text: 'tak', points }] });

/**
 * Also serves as a barrier: events on one socket arrive in order, so the reply comes after the
 * server has received what this socket sent before. It says nothing about other sockets.
 */
function stateOf(socket: TestSocket) {
  socket.emit('familiada_request_state');
  return next(socket, 'familiada_state');
}

async function joined(role: 'admin' | 'screen' | 'buttons', as: 'host' | 'guest' = 'host') {
  const socket = await server[as]();
  const heard: string[] = [];
  // Attached before registering, so events sent in response to the registration are recorded as
  // well. The array keeps growing after joined returns.
  socket.onAny((event) => heard.push(event));
  socket.emit('register_familiada', { role });
  // A screen additionally asks for the familiada mode, which matters in the tests about reloaded
  // and late screens.
  if (role === 'screen') socket.emit('familiada_set_mode');
  await stateOf(socket);
  return Object.assign(socket, { heard });
}

test('z dwóch naciśnięć wygrywa pierwsze, tysiąc razy na tysiąc', async () => {
  allowFloods();
  const [host, tablet] = [await joined('admin'), await joined('buttons', 'guest')];
  const winners: number[] = [];
  tablet.on('familiada_button_flash', ({ team }) => winners.push(team));
  // Team 2 is first in rounds 0, 3, 6 and so on, giving 2, 1, 1, 2, 1, 1; a server that favoured
  // one team would fail.
  const firsts = Array.from({ length: 1000 }, (_, round) => (round % 3 === 0 ? 2 : 1));
  for (const first of firsts) {
    host.emit('select_question', 0);
    // The tablet must see the new round before pressing, since host and tablet are separate
    // connections with no shared order.
    await next(tablet, 'board_update');
    tablet.emit('familiada_button_press', { team: first });
    tablet.emit('familiada_button_press', { team: first === 1 ? 2 : 1 });
    await stateOf(tablet);
  }
  // Comparing whole lists also proves a single flash per round: a second winner would make the
  // list longer.
  expect(winners).toEqual(firsts);
});

test('dwaj prowadzący naraz: intro gra raz, a dżingiel jednego nie zatrzymuje pytania drugiego', async () => {
  const board = await joined('screen');
  const [one, other] = [await openPanel(server.url, 'jeden'), await openPanel(server.url, 'drugi')];
  for (const { socket } of [one, other]) {
    socket.emit('register_familiada', { role: 'admin' });
    await stateOf(socket);
  }
  const played: string[] = [];
  board.on('play_sound_event', (name) => played.push(name));
  one.tap('play_sound', 'jingle');
  await next(board, 'play_sound_event');
  other.tap('select_question', 0);
  await next(board, 'board_update');
  // Waits longer than REST_MS.finger, so the intro taps fall outside that interval after the
  // earlier ones.
  await new Promise((rested) => setTimeout(rested, REST_MS.finger + 200));
  for (const panel of [one, other]) panel.tap('play_sound', 'intro');
  await next(board, 'play_sound_event');
  // Gives the second intro tap its turn at the server before the list is checked; otherwise a
  // repeated intro could arrive too late to be noticed.
  for (const panel of [one, other]) await stateOf(panel.socket);
  expect(played).toEqual(['jingle', 'intro']);
});

test('naciśnięcie, które utknęło do następnej rundy, w niej przepada', async () => {
  const [host, tablet] = [await joined('admin'), await joined('buttons', 'guest')];
  host.emit('select_question', 0);
  // Keeps the serial of the first round. The reset starts another, so a press carrying the old
  // serial must be dropped, while the same press with the new one counts.
  const { buzzerSerial: about } = await stateOf(host);
  host.emit('familiada_reset_buttons');
  const now = await stateOf(host);
  tablet.emit('familiada_button_press', { team: 1, about });
  expect((await stateOf(tablet)).buttonUsedThisRound).toBe(false);
  tablet.emit('familiada_button_press', { team: 1, about: now.buzzerSerial });
  expect((await stateOf(tablet)).buttonUsedThisRound).toBe(true);
});

test('dwóch prowadzących przyznaje punkty tej samej drużynie: zostają, a oba piloty widzą to samo', async () => {
  const [one, other] = [await joined('admin'), await joined('admin')];
  one.emit('select_question', 1).emit('reveal_answer', 1);
  // Makes sure the other host has seen the revealed row before both award points.
  await next(other, 'familiada_panel', ({ open }) => open?.round.revealed.length === 1);
  const award = { team: 1, points: 40, playSound: false } as const;
  // Both hosts say give: true outright. Under the plain toggle in withAward, the second award to
  // the same team would undo the first and leave 0 instead of 40.
  for (const host of [one, other]) host.emit('add_points', { ...award, give: true });
  const { question } =
    (await next(other, 'familiada_panel', ({ awarded }) => awarded === 1)).open?.round ?? {};
  expect((await stateOf(one)).t1).toBe(40);
  one.emit('add_points', { ...award, give: false });
  expect((await stateOf(one)).t1).toBe(0);
  // Closed by the host who did not open it, and checked on the first one, so the asked list must
  // reach both panels.
  other.emit('familiada_close_question', question?.question ?? '');
  expect(await next(one, 'familiada_panel', ({ open }) => !open)).toMatchObject({
    asked: [question?.question],
  });
});

test('po awarii programu zadane pytania wracają z otwartego pilota, a nie po nowej grze', async () => {
  const host = await server.host();
  // The panel sends the asked questions it remembers while registering. A server that has just
  // started takes them over.
  const panel = (asked: string[]) =>
    next(host.emit('register_familiada', { role: 'admin', asked }), 'familiada_panel');
  expect((await panel(['Kto?'])).asked).toEqual(['Kto?']);
  // After a reset the same remembered list is out of date, so registering with it again must bring
  // nothing back.
  host.emit('familiada_screen_reset');
  await stateOf(host);
  expect((await panel(['Kto?'])).asked).toEqual([]);
});

test('gość podający się za prowadzącego niczego nie zmienia ani nie dostaje banku', async () => {
  // The role says admin, but the connection is a guest's; rights must follow the connection, not
  // the claimed role.
  const guest = await joined('admin', 'guest');
  guest.emit('select_question', 0);
  guest.emit('add_points', { team: 1, points: 500, playSound: false });
  guest.emit('send_error', { team: 1, count: 1 });
  expect(await stateOf(guest)).toMatchObject({ t1: 0, questionActive: false });
  // init_admin and board_update would show that the guest had been treated as a host or had opened
  // a question.
  expect(guest.heard.filter((event) => ['init_admin', 'board_update'].includes(event))).toEqual([]);
});

test('czołówkę i zerowanie dostaje tylko nowa gra, a nie tablica wczytana w jej środku', async () => {
  const host = await joined('admin');
  host.emit('screen_switch', { mode: 'familiada' });
  // Tablica jeszcze się wczytuje, a prowadzący już gra.
  host.emit('add_points', { team: 2, points: 70, playSound: false });
  await stateOf(host);
  expect((await joined('screen')).heard).toContain('familiada_show_start_screen');
  // Switching to familiada while it is already the current mode is not a new game, so the score of
  // 70 must survive and the reloaded screen must get no opening.
  host.emit('screen_switch', { mode: 'familiada' });
  await stateOf(host);
  const reloaded = await joined('screen');
  expect(reloaded.heard).not.toContain('familiada_show_start_screen');
  expect((await stateOf(reloaded)).t2).toBe(70);
});

test('pytania trwającej gry zmienia tylko panel, otwarte zostaje na tablicy, a uszkodzony bank niczego nie zmienia', async () => {
  const host = await joined('admin');
  const played = await read('data');
  const [opened] = played;
  host.emit('select_question', 0);
  await stateOf(host);
  expect((await api('save', [question('Inne')])).status).toBe(409);
  // Listening starts before the request, because the server sends the file list before it answers;
  // a later listener could miss it.
  const files = next(host, 'familiada_files_list');
  expect(await (await api('save', { filename: 'Inne', data: [question('Inne')] })).json()).toMatchObject({
    waits: true,
  });
  expect(await files).toContain('Inne.json');
  expect(await read('data')).toEqual(played);
  host.emit('familiada_load_file', 'Inne.json');
  await next(host, 'familiada_load_ok');
  host.emit('familiada_reset_buttons');
  // Resetting the buttons replays the open question. It must still be the one opened earlier,
  // although the bank it came from has been replaced.
  expect(await next(host, 'board_update')).toMatchObject({ type: 'NEW_ROUND', data: opened });

  // Written straight to disk, because the save route would never produce broken JSON.
  writeFileSync(join(server.dataDir, 'familiada', 'zepsuty.json'), '[{');
  host.emit('familiada_load_file', 'zepsuty.json');
  await next(host, 'familiada_load_error');
  expect((await api('data?file=zepsuty.json')).status).toBe(500);
  expect(await read('data')).toEqual([question('Inne')]);
});

test('poprawiony wbudowany bank otwiera się poprawiony, a złe nazwy dostają odmowę', async () => {
  await api('save', { filename: 'Pytania klasyczne', data: [question('Moje'), { question: ' ' }] });
  // The blank question was dropped on saving, and the name is found despite different letter case.
  expect(await read('data?file=PYTANIA KLASYCZNE.json')).toEqual([question('Moje')]);
  const refusals = [
    api('save', { filename: '../ucieczka', data: [] }),
    api('save', { data: [] }),
    api('file/Familiada-Golden.json', undefined, 'DELETE'),
    api('file/nie-ma.json', undefined, 'DELETE'),
  ];
  expect((await Promise.all(refusals)).map(({ status }) => status)).toEqual([400, 400, 400, 404]);
});

test('złota lista zostaje taka, jak ją zapisano; wbudowane pytania wracają po restarcie, na koniec', async () => {
  expect(await read('golden')).toEqual(GOLDEN_LIST_DEFAULT);
  // The second question is the fourth built-in in capitals and with other points. It must count as
  // the same question, so the merge may not add the built-in again.
  const own = [question('Własne'), question(GOLDEN_LIST_DEFAULT[3]?.question.toUpperCase() ?? '', 7)];
  await api('golden', own);
  const host = await joined('admin');
  host.emit('select_golden_question', 1);
  expect(await next(host, 'board_update')).toMatchObject({ data: own[1] });

  const { dataDir } = server;
  // keepData leaves the folder in place for the next server, which performs the startup merge on
  // it.
  await server.close({ keepData: true });
  server = await startTestServer({ dataDir });
  // The two own questions come first, unchanged, followed by the nine built-ins that were missing:
  // 11 in all.
  expect(await read('golden')).toEqual([...own, ...GOLDEN_LIST_DEFAULT.filter((_, place) => place !== 3)]);
});

test('tablica odświeżona w nowej grze nie pokazuje finału poprzedniej', async () => {
  const host = await joined('admin');
  host.emit('show_final');
  host.emit('screen_switch', { mode: 'familiada' });
  await stateOf(host);
  // The first screen takes the new game's opening; the second stands for a refresh and must not be
  // sent the previous final.
  await joined('screen');
  expect((await joined('screen')).heard).not.toContain('familiada_round');
});

test('spóźniona tablica nie odbiera telewizora grze, która już na nim jest, ani nie zeruje wyniku', async () => {
  const host = await joined('admin');
  host.emit('screen_switch', { mode: 'familiada' });
  host.emit('add_points', { team: 2, points: 70, playSound: false });
  host.emit('screen_switch', { mode: 'quiz' });
  await stateOf(host);
  // Joining as a screen also emits familiada_set_mode, the very request that must not take the
  // television back from the quiz.
  const late = await joined('screen');
  expect((await stateOf(late)).t2).toBe(70);
  // Stan quizu wychodzi do wszystkich tylko wtedy, gdy to quiz rządzi telewizorem.
  host.emit('admin_toggle_zaraz');
  expect(await next(late, 'update_state')).toMatchObject({ showZarazZaczynamy: true });
});
