/*
 * Checks over real sockets that one busy address cannot stop the game for the others. The first
 * test compares how many quiz questions a room finishes in peace and beside a flood. The rest
 * cover a crowd behind one address, the limits on silent lines, and the sharing of the thread
 * among queued events.
 */
import { once } from 'node:events';
import { readdirSync } from 'node:fs';
import { Agent, createServer, request } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { Server } from 'socket.io';
import { io as visit } from 'socket.io-client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type Flood, flood } from '../../../../test/flood.ts';
import { startQuizParty } from '../../../../test/quiz-party.ts';
import { GUEST_HOST, startTestServer, type TestServer } from '../../../../test/server.ts';
import type { GameIo } from '../core.ts';
import { LINES, openDoor } from './door.ts';

const QUESTIONS = 500;
const FLOOD_MS = 1000;

/**
 * Each extra header must bring its own line ending, because the last CRLF here is the empty line
 * that closes the headers.
 */
const ask = (path: string, headers = '') => `GET ${path} HTTP/1.1\r\nHost: ${GUEST_HOST}\r\n${headers}\r\n`;
/**
 * The key is 24 characters of base64, the form of the 16 bytes that a WebSocket handshake
 * requires.
 */
const webSocket = ask(
  '/socket.io/?EIO=4&transport=websocket',
  `Connection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Version: 13\r\nSec-WebSocket-Key: ${'A'.repeat(22)}==\r\n`,
);
/**
 * Sends the headers only. The body is chunked and no closing chunk follows, so the server keeps
 * waiting for more.
 */
const upload =
  `POST /api/party-hits/vote HTTP/1.1\r\nHost: ${GUEST_HOST}\r\n` +
  'Content-Type: application/json\r\nTransfer-Encoding: chunked\r\n\r\n';
/**
 * 0x80 sets the mask bit with length 0, and the four zeros are the mask that a client's frame must
 * carry. Kind 0x8a is a final pong frame.
 */
const emptyFrame = (kind: number) => String.fromCharCode(kind, 0x80, 0, 0, 0, 0);

/**
 * Each entry breaks a different habit of browsers. The long path has 15,001 characters: under
 * Node's default header limit of 16 KiB, but over the 4,000 the door allows, so it reaches the
 * door's own check.
 */
const FLOODS: Record<string, Flood> = {
  'zmiana protokołu donikąd': {
    lines: 20,
    first: ask('/api/ping'),
    again: ask('/x', 'Connection: Upgrade\r\nUpgrade: x\r\n'),
    hangsUp: true,
  },
  'długie adresy': { lines: 20, again: ask(`/${'a/'.repeat(7500)}`) },
  'żądania bez czekania na odpowiedź': { lines: 1, again: ask('/gra') },
  'obrazki, po które nikt nie czeka': {
    lines: 5,
    again: ask('/uploads/quiz-kot.webp').repeat(100),
    hangsUp: true,
  },
  'żądania do socket.io': { lines: 4, again: ask('/socket.io/?EIO=4&transport=polling') },
  'pongi bez pingów': { lines: 4, first: webSocket, again: emptyFrame(0x8a) },
  'treść po jednym bajcie': { lines: 4, first: upload, again: '1\r\n \r\n' },
  'powitania HTTPS': { lines: 100, secure: true, hangsUp: true },
};

/**
 * /dev/fd lists the descriptors this process holds, sockets included, so lines left open show up
 * in the count.
 */
const openFiles = () => readdirSync('/dev/fd').length;

test.each(Object.entries(FLOODS))(
  'dziesięciu gości gra dalej, gdy jeden wysyła: %s',
  async (_what, order) => {
    const party = await startQuizParty();
    const question = { type: 'QUIZ', question: 'Która?', answers: ['A', 'B'], correct: 0, time: 900 };
    await party.play('sala', Array(QUESTIONS).fill(question));
    const phones = await Promise.all(Array.from({ length: 10 }, (_, place) => party.phone(`Gość ${place}`)));
    let cut = 0;
    for (const { socket } of phones) socket.on('disconnect', () => cut++);
    const before = openFiles();

    let index = 0;
    /** Ile pytań sala skończy, zanim to minie. */
    async function questionsDuring(time: Promise<unknown>) {
      const first = index;
      let isOver = false;
      // The flag can change only while the loop awaits, so a question already begun is still
      // finished and counted.
      time.then(() => {
        isOver = true;
      });
      for (; !isOver; index++) {
        await party.open(index);
        for (const phone of phones) phone.answer({ index: 0, team: null });
        // Waiting for the statistics of this very index keeps the next question from opening too
        // early.
        await party.hostSees((state) => state.activeQuestionIndex === index && state.type === 'GAME_STATS');
      }
      return index - first;
    }
    // A warm-up whose result is dropped, so that start-up costs do not lower the peaceful count.
    await questionsDuring(sleep(FLOOD_MS / 2));
    const inPeace = await questionsDuring(sleep(FLOOD_MS));
    const port = (order.secure ? party.server.httpsPort : party.server.port) ?? 0;
    const besideFlood = await questionsDuring(
      flood({ ...order, port, localAddress: '127.0.0.2', ms: FLOOD_MS }),
    );
    expect(cut).toBe(0);
    // The game may slow down but not stall: with 40 questions in peace, more than 10 must pass
    // beside the flood.
    expect(besideFlood).toBeGreaterThan(inPeace / 4);
    // Lines close a little after the flood ends, so the count is polled, with a margin for a few
    // unrelated descriptors.
    await expect.poll(openFiles).toBeLessThan(before + 5);
  },
);

/** Kod odpowiedzi, po którą telefon otworzył osobne łącze. */
async function statusFrom(localAddress: string, { port }: TestServer, path: string): Promise<number> {
  // `agent: false` opens a new connection for this one request instead of reusing a pooled one.
  const call = request({ port, path, localAddress, agent: false, headers: { Host: GUEST_HOST } }).end();
  const [reply] = await once(call, 'response');
  // Draining the unread body lets the response end and its line close.
  return reply.resume().statusCode;
}

test('za jednym routerem wraca po przerwie naraz dwustu gości i każdy wchodzi', async () => {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const from = '127.0.0.3';
  // Each return makes five requests on lines of their own and joins two guests, so 200 returns
  // give 1,000 requests and 400 guests from one address.
  const comesBack = async () => {
    const pages = ['/vote.html', '/gra', '/api/ping', '/api/server-info', '/uploads/quiz-kot-thumb.webp'];
    const statuses = pages.map((path) => statusFrom(from, server, path));
    await Promise.all([server.guest(undefined, from), server.guest(undefined, from)]);
    return Promise.all(statuses);
  };
  const statuses = await Promise.all(Array.from({ length: 200 }, comesBack));
  expect([...new Set(statuses.flat())]).toEqual([200]);
});

// Second column is the limit in `LINES` to lower, third the number of addresses. With five
// addresses each holds 16 of the 80 lines, so only the common limit of 50 can be passed.
test.each([
  ['jednego adresu', 'anAddress', 1],
  ['wielu adresów', 'inAll', 5],
] as const)('milczące łącza %s ustępują tym, którymi ktoś o coś prosi', async (_whose, limit, addresses) => {
  vi.spyOn(LINES, limit, 'get').mockReturnValue(50);
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const silent = Array.from({ length: 80 }, (_, line) => {
    // Odd lines go to the HTTPS port when there is one, which shows that both ports share the
    // limits.
    const port = (line % 2 && server.httpsPort) || server.port;
    const localAddress = `127.0.0.${2 + (line % addresses)}`;
    // A line the server cuts may report an error, and without a listener that would fail the run.
    return connect({ port, host: '127.0.0.1', localAddress }).on('error', () => {});
  });
  onTestFinished(() => silent.forEach((line) => void line.destroy()));
  // 80 lines against a limit of 50 leave 30 to be closed.
  await expect.poll(() => silent.filter(({ closed }) => closed).length).toBe(30);
  // The limit is full again, so this line gets in by pushing out the oldest silent one.
  expect(await statusFrom('127.0.0.2', server, '/api/ping')).toBe(200);
});

test.each(['websocket', 'polling'])('setka próśb naraz przepuszcza resztę sali: %s', async (transport) => {
  const http = createServer();
  const io: GameIo = new Server(http);
  // Must come after Socket.IO has attached its listeners, because the door wraps those present at
  // the time of the call.
  openDoor(http, null, io);
  http.listen(0);
  onTestFinished(() => void io.close());
  let answered = 0;
  let atOnce = 0;
  let most = 0;
  // Runs whenever the event loop gets to its timers, so `atOnce` counts the events answered
  // without a break for others.
  const othersTurn = setInterval(() => {
    atOnce = 0;
  });
  onTestFinished(() => clearInterval(othersTurn));
  io.on('connection', (socket) =>
    socket.on('request_state', () => {
      const begun = performance.now();
      // Blocks the thread on purpose for 3 ms, as a costly answer would. A hundred in a row would
      // hold it for about 300 ms.
      while (performance.now() - begun < 3);
      answered++;
      most = Math.max(most, ++atOnce);
    }),
  );
  const { port } = http.address() as AddressInfo;
  const agent = new Agent({ localAddress: '127.0.0.2' }) as unknown as string;
  const guest = visit(`http://127.0.0.1:${port}`, { transports: [transport], agent });
  onTestFinished(() => void guest.close());
  await new Promise<void>((done) => guest.once('connect', done));
  for (let ask = 0; ask < 100; ask++) guest.emit('request_state');
  await expect.poll(() => answered).toBe(100);
  // Handled in one go, the hundred events would bring this to 100.
  expect(most).toBeLessThan(10);
});
