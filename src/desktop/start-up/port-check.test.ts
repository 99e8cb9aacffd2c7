/*
 * Runs the port check against real processes that listen on a real port and answer the version
 * question in different ways. The host's choice comes from a function given to the test shell, and
 * that function may itself change who holds the port. The tests look at the decision, the boxes
 * shown and whether the other process is still alive; processes left over are killed after each
 * test.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type TestShellOptions, testShell, testWindow } from '../../../test/shell.ts';
import { resolvePortConflict } from './port-check.ts';
import { listeningPid } from './port-owner.ts';

let port: number;
const others: ChildProcess[] = [];

beforeEach(async () => {
  // Port 0 lets the system pick a free port; it is released at once so that the test can use its
  // number.
  const probe = createServer().listen(0);
  await once(probe, 'listening');
  port = (probe.address() as AddressInfo).port;
  probe.close();
});
afterEach(() => {
  for (const other of others.splice(0)) other.kill('SIGKILL');
});

/** Inny proces, który zajął port i tak odpowiada na pytanie o wersję. */
async function otherProgram(reply: string): Promise<ChildProcess> {
  const script = `require('http').createServer((req, res) => { ${reply} })
    .listen(${port}, '0.0.0.0', () => console.log('słucha'))`;
  const other = spawn(process.execPath, ['-e', script], { stdio: ['ignore', 'pipe', 'inherit'] });
  others.push(other);
  // The script prints only once it is listening, so the port is taken by the time this returns.
  await once(other.stdout as NodeJS.ReadableStream, 'data');
  return other;
}
const version = (text: string) => `res.end(JSON.stringify({ version: '${text}' }))`;
/**
 * A process ended by a signal keeps a null exit code, so both fields have to be checked.
 */
const isRunning = (other: ChildProcess) => other.exitCode === null && other.signalCode === null;

function check(answer?: TestShellOptions['answer']) {
  const loading = testWindow();
  const test = testShell({ answer });
  const decision = resolvePortConflict(test.shell, { loadingWindow: () => loading.window }, port);
  return { ...test, loading, decision };
}

test('wolny port i serwer tej samej wersji nie wymagają pytań', async () => {
  expect(await check().decision).toBe('free');
  await otherProgram(version('1.8.7'));
  expect(await check().decision).toBe('attach');
});

test('starsza kopia: gospodarz zamyka ją i uruchamia tę', async () => {
  const old = await otherProgram(version('1.8.5'));
  const { decision, boxes, loading, log } = check(() => 'Zamknij tamten i uruchom ten');
  expect(await decision).toBe('free');
  expect(isRunning(old)).toBe(false);
  expect(boxes).toHaveLength(1);
  expect(boxes[0]).toMatchObject({
    message: 'Działa już inna wersja Tramvela Quiz (1.8.5).',
    buttons: ['Zamknij tamten i uruchom ten', 'Spróbuj ponownie', 'Zakończ'],
    cancelButton: 2,
  });
  expect(boxes[0]?.detail).toContain('Ta wersja to 1.8.7.');
  // Hidden for the question and shown again after it; the second pass finds the port free and asks
  // nothing.
  expect(loading.calls).toEqual(['hide', 'show']);
  expect(log).toContain(`🛑 Wysłano SIGTERM do PID ${old.pid}`);
});

// The 404 fails on its status despite the right version, the endless reply passes 4000 characters
// with its second batch of 3000, and silence runs into the 2.5-second timeout. All three count as
// no version.
test.each([
  ['strona 404', 'res.writeHead(404).end(JSON.stringify({ version: "1.8.7" }))'],
  ['odpowiedź bez końca', 'setInterval(() => res.write("1".repeat(3000)), 5)'],
  ['cisza', ''],
])('obcy program (%s): gospodarz rezygnuje, a tamten działa dalej', async (_what, reply) => {
  const stranger = await otherProgram(reply);
  const { decision, boxes, loading } = check(() => 'Zakończ');
  expect(await decision).toBe('quit');
  expect(boxes[0]?.message).toMatch(/^Port 3000 zajmuje inny program: \S+\.$/);
  expect(loading.calls).toEqual(['hide']);
  expect(isRunning(stranger)).toBe(true);
});

test('port zmienił właściciela, gdy okienko stało otwarte: nowego nikt nie zamyka', async () => {
  const old = await otherProgram(version('1.8.5'));
  let newcomer: ChildProcess | undefined;
  const { decision, boxes } = check(async () => {
    // Set during the first question, so the second one is answered by quitting and the loop ends.
    if (newcomer) return 'Zakończ';
    old.kill('SIGKILL');
    await once(old, 'exit');
    newcomer = await otherProgram(version('1.8.6'));
    return 'Zamknij tamten i uruchom ten';
  });
  expect(await decision).toBe('quit');
  expect(boxes.map(({ message }) => message.match(/1\.8\.\d/)?.[0])).toEqual(['1.8.5', '1.8.6']);
  // Its process number is not the one the host was asked about, so `endOwner` leaves it alone.
  expect(newcomer && isRunning(newcomer)).toBe(true);
});

test('Windows po polsku nie mówi LISTENING', () => {
  // The first TCP row has local port 3000 but remote port 51000, and the second has 30001, so only
  // the third, with remote port 0, may match.
  const netstat = [
    'Aktywne połączenia',
    '',
    '  Protokół  Adres lokalny          Obcy adres             Stan            PID',
    '  TCP    192.168.1.5:3000       192.168.1.9:51000      USTANOWIONO     111',
    '  TCP    0.0.0.0:30001          0.0.0.0:0              NASŁUCHIWANIE   222',
    '  TCP    0.0.0.0:3000           0.0.0.0:0              NASŁUCHIWANIE   4321',
  ].join('\r\n');
  expect(listeningPid(netstat, 3000)).toBe(4321);
  expect(listeningPid(netstat, 3443)).toBe(null);
});
