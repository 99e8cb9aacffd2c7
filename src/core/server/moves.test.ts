/*
 * Checks over real socket.io connections that a tap counts only from a panel that has seen the
 * previous move. A small room registers four events, and `steps` counts the moves that were let
 * through, so each test compares it with the number of taps sent. Server and counter are new for
 * every test, and the opened panels are gathered in `panels` to be disconnected afterwards.
 */
import { createServer } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import { Server } from 'socket.io';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { listenLocally } from '../../../test/http.ts';
import { openPanel } from '../../../test/panel.ts';
import { createOperatorRights } from './access/operator.ts';
import { createPairingLog } from './access/pairing-log.ts';
import { atMostEvery } from './broadcast.ts';
import type { GameIo } from './core.ts';
import { type EventFamily, openHub } from './hub.ts';
import { REST_MS } from './moves.ts';

// Na zajętym komputerze drugi palec dociera i po sekundzie.
REST_MS.finger = 60_000;

let io: GameIo;
let url: string;
let steps: number;
const panels: Awaited<ReturnType<typeof openPanel>>[] = [];

const room: EventFamily = ({ onMove }) => {
  const move = onMove as (event: string, handler: () => void | boolean | Promise<void>) => void;
  // `void` matters: the handler returns undefined, which counts as a move, while `false` would
  // mean that nothing happened.
  move('dalej', () => void steps++);
  move('odmowa', () => false);
  move('powoli', async () => {
    steps++;
    // Keeps the move unfinished for 200 ms, so another tap can arrive in the meantime.
    await wait(200);
  });
  // With a gap of 10 s a second `stan` would come far too late, unless the move itself sends the
  // gathered news.
  const news = atMostEvery(10_000, () => (io as unknown as Server).emit('stan', steps));
  move('razem', () => {
    steps++;
    news.request();
  });
};

beforeEach(async () => {
  steps = 0;
  const http = createServer();
  io = new Server(http);
  const rights = createOperatorRights({ getAdminKey: () => '', adminKeyMatches: () => false });
  openHub(io, rights, createPairingLog({ TRAMVELA_DATA_DIR: 'dane' }), [room, () => {}]);
  url = `http://127.0.0.1:${await listenLocally(http)}`;
});
afterEach(async () => {
  for (const { socket } of panels.splice(0)) socket.disconnect();
  await io.close();
});

async function panel(device: string, ms = 0) {
  const opened = await openPanel(url, device, ms);
  panels.push(opened);
  return opened;
}

test('drugie stuknięcie, zanim panel zobaczył skutek pierwszego, przepada; następne działa', async () => {
  const { tap } = await panel('A', 100);
  // The second tap leaves 150 ms later, still before the panel's reply to `moved` has reached the
  // server.
  await Promise.all([0, 150].map((afterMs) => tap('dalej', undefined, afterMs)));
  expect(steps).toBe(1);
  await tap('dalej');
  expect(steps).toBe(2);
});

test('dwa panele, które stuknęły to samo, to jeden ruch; panel w ramce tego samego telefonu nie czeka', async () => {
  const [one, frame, other] = [await panel('A'), await panel('A'), await panel('B')];
  await one.tap('dalej');
  // Panel B has another device, so it rests for the finger time, set to a minute above, and both
  // taps are lost.
  for (let tap = 0; tap < 2; tap++) await other.tap('dalej');
  expect(steps).toBe(1);
  await frame.tap('odmowa');
  // The frame shares device A with the mover, so its rest ends with its reply. The refused tap
  // before it started no new rest.
  await frame.tap('dalej');
  expect(steps).toBe(2);
});

test('stuknięcie, które przeczekało przerwę w Wi‑Fi, przepada, choćby trwała minutę', async ({
  onTestFinished,
}) => {
  const [one, away] = [await panel('A'), await panel('B')];
  // Without this listener the panel never replies to `moved`, so its rest stays infinite.
  away.socket.off('moved');
  await one.tap('dalej');
  // A minute ahead is past the 5 s limit for endless moves, so only the missing reply can still
  // block the tap.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 60_000);
  onTestFinished(() => clock.mockRestore());
  await away.tap('dalej');
  expect(steps).toBe(1);
});

test('odmowa nie jest ruchem, a ruch w toku wstrzymuje następne', async () => {
  const { tap } = await panel('A');
  await tap('odmowa');
  // `powoli` adds its step at once and is still running when `dalej` arrives, so only one step
  // counts.
  await Promise.all([tap('powoli'), tap('dalej')]);
  expect(steps).toBe(1);
  await tap('dalej');
  expect(steps).toBe(2);
});

test('zebrany stan wyprzedza znak ruchu, a strona bez znaku urządzenia rusza zawsze', async () => {
  const heard: string[] = [];
  const { socket, tap } = await panel('A');
  socket.onAny((event) => heard.push(event));
  await tap('razem');
  await tap('razem');
  // Gathered news goes out before `moved`, so a panel that replies has already been sent the new
  // state.
  expect(heard).toEqual(['stan', 'moved', 'stan', 'moved']);
  const plain = await panel('');
  await Promise.all([plain.tap('dalej'), plain.tap('dalej')]);
  // Two steps from `razem` and two from the page without a device sign, which is never made to
  // rest.
  expect(steps).toBe(4);
});
