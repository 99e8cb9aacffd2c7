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

let io: GameIo;
let url: string;
let steps: number;
const panels: Awaited<ReturnType<typeof openPanel>>[] = [];

const room: EventFamily = ({ onMove }) => {
  const move = onMove as (event: string, handler: () => void | boolean | Promise<void>) => void;
  move('dalej', () => void steps++);
  move('odmowa', () => false);
  move('powoli', async () => {
    steps++;
    await wait(200);
  });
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
  // Panel, który dopiero wszedł, najpierw musi zobaczyć stan.
  await wait(4 * ms + 50);
  return opened;
}

test('drugie stuknięcie, zanim panel zobaczył skutek pierwszego, przepada; następne działa', async () => {
  const { tap } = await panel('A', 100);
  for (const afterMs of [0, 150, 400]) tap('dalej', undefined, afterMs);
  await wait(600);
  expect(steps).toBe(2);
});

test('dwa panele, które stuknęły to samo, to jeden ruch; panel w ramce tego samego telefonu nie czeka', async () => {
  const [one, frame, other] = [await panel('A'), await panel('A'), await panel('B')];
  one.tap('dalej');
  for (const afterMs of [150, 500]) other.tap('dalej', undefined, afterMs);
  await wait(550);
  expect(steps).toBe(1);
  frame.tap('dalej');
  await wait(50);
  expect(steps).toBe(2);
});

test('stuknięcie, które przeczekało przerwę w Wi‑Fi, przepada, choćby trwała minutę', async ({
  onTestFinished,
}) => {
  const [one, away] = [await panel('A'), await panel('B')];
  away.socket.off('moved');
  one.tap('dalej');
  await wait(50);
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 60_000);
  onTestFinished(() => clock.mockRestore());
  away.tap('dalej');
  await wait(50);
  expect(steps).toBe(1);
});

test('odmowa nie jest ruchem, a ruch w toku wstrzymuje następne', async () => {
  const { tap } = await panel('A');
  tap('odmowa');
  tap('powoli');
  await wait(100);
  tap('dalej');
  await wait(150);
  expect(steps).toBe(1);
  tap('dalej');
  await wait(50);
  expect(steps).toBe(2);
});

test('zebrany stan wyprzedza znak ruchu, a strona bez znaku urządzenia rusza zawsze', async () => {
  const heard: string[] = [];
  const { socket, tap } = await panel('A');
  socket.onAny((event) => heard.push(event));
  tap('razem');
  await wait(50);
  tap('razem');
  await wait(50);
  expect(heard).toEqual(['stan', 'moved', 'stan', 'moved']);
  const plain = await panel('');
  plain.tap('dalej');
  plain.tap('dalej');
  await wait(50);
  expect(steps).toBe(4);
});
