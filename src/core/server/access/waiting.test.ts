/*
 * Runs a real server against hand-written Socket.IO long-polling guests, who fetch messages only
 * when told to, so whatever is sent to them piles up in server memory. One test checks that a big
 * hall of sleeping phones stays under the limit from waiting.ts, the other that greedy connections
 * sharing an address lose some of their number. Both lower the shared limit through a spy, undone
 * when the test ends, and count cuts by the warning that waiting.ts prints.
 */
import { once } from 'node:events';
import { request } from 'node:http';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startQuizParty } from '../../../../test/quiz-party.ts';
import { GUEST_HOST } from '../../../../test/server.ts';
import { WAITING } from './waiting.ts';

const SCRIPT = 30;

/** Gość, który odpowiedzi odbiera tylko wtedy, gdy zapyta; przez `via` wchodzi tunelem. */
async function enter(port: number, localAddress: string | undefined, via = {}) {
  const path = '/socket.io/?EIO=4&transport=polling';
  const headers = { Host: GUEST_HOST, ...via };
  async function call(sid: string, body?: string) {
    const method = body ? 'POST' : 'GET';
    const options = { port, localAddress, path: path + sid, method, headers, agent: false } as const;
    const [reply] = await once(request(options).end(body), 'response');
    return { status: reply.statusCode, body: await text(reply) };
  }
  // The first reply is an Engine.IO open packet, the digit 0 followed by JSON, so one character is
  // dropped before parsing. Then 40 joins the main namespace, and one more GET collects what is
  // waiting.
  const sid = `&sid=${JSON.parse((await call('')).body.slice(1)).sid}`;
  await call(sid, '40');
  await call(sid);
  return {
    // Fifty requests travel in one POST, split by the Engine.IO 4 record separator. No GET
    // follows, so the answers stay on the server.
    ask: () => call(sid, Array(50).fill('42["request_state"]').join('\x1e')),
    // A lone 3 is a pong; the server refuses it with another status once the session is closed.
    isConnected: async () => (await call(sid, '3')).status === 200,
  };
}

test('pięćset telefonów za jednym routerem zasypia w środku gry i żaden nie przepada', async () => {
  vi.spyOn(WAITING, 'atMost', 'get').mockReturnValue(WAITING.atMost / 2);
  const warned = vi.spyOn(console, 'warn');
  onTestFinished(() => void vi.restoreAllMocks());
  const party = await startQuizParty();
  const question = { type: 'QUIZ', question: 'Który to lampion? '.repeat(20), answers: ['Ten'], time: 900 };
  await party.play('sala', Array(10).fill(question));
  const asleep = Array.from({ length: 500 }, () => enter(party.server.port, '127.0.0.3'));
  await Promise.all(asleep);
  for (let number = 0; number < 10; number++) await party.open(number);
  expect(warned.mock.calls.flat().filter((words) => /nie odbiera/.test(words))).toEqual([]);
});

test.each([
  ['z sali', '127.0.0.2', {}],
  ['z tunelu', undefined, { 'CF-Connecting-IP': '203.0.113.7' }],
])(
  'skromne łącza skryptu %s razem nie zapełnią pamięci, a śpiący telefon zostaje',
  async (_whence, from, via) => {
    vi.spyOn(WAITING, 'atMost', 'get').mockReturnValue(40_000_000);
    const warned = vi.spyOn(console, 'warn');
    onTestFinished(() => void vi.restoreAllMocks());
    const party = await startQuizParty();
    // The text is 16 characters long, so 2000 repeats give 32,000, which waiting.ts counts as
    // 64,000 bytes unless pre-encoded. Fifty such answers make about 3.2 million per guest, and
    // thirty guests pass the 40,000,000 limit.
    await party.play('sala', [{ type: 'OPEN', question: 'Długie pytanie. '.repeat(2000), time: 900 }]);
    await party.open(0);
    const { port } = party.server;
    const asleep = await enter(port, '127.0.0.3');
    await asleep.ask();
    const script = await Promise.all(Array.from({ length: SCRIPT }, () => enter(port, from, via)));
    for (const guest of script) await guest.ask();

    const cut = () => warned.mock.calls.flat().filter((words) => /nie odbiera/.test(words)).length;
    // Samo pytanie też zajmuje pamięć i bywa, że odpada przez nie jeszcze jedno łącze.
    await expect
      .poll(async () => {
        const left = await Promise.all(script.map((guest) => guest.isConnected()));
        return left.filter((isConnected) => isConnected).length + cut();
      })
      .toBe(SCRIPT);
    expect(cut()).toBeGreaterThan(0);
    expect(cut()).toBeLessThan(SCRIPT);
    // The sleeper asked for just as much, but its address owes far less than the one shared by the
    // script.
    expect(await asleep.isConnected()).toBe(true);
  },
);
