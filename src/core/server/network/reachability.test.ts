/*
 * Tests what tells a phone how well it can reach the laptop: the Wi-Fi name, the signal reading
 * and the bridge to the desktop program. The name tests replace the system commands with canned
 * output. The other two run real HTTP servers on local ports, so requests pass through the actual
 * routes.
 */
import { createServer } from 'node:http';
import express from 'express';
import { expect, test, vi } from 'vitest';
import { listenLocally } from '../../../../test/http.ts';
import { next, startTestServer } from '../../../../test/server.ts';
import type { Core } from '../core.ts';
import { createDesktopBridge, desktopRoutes } from '../program/desktop-bridge.ts';
import { createWifiName, type RunProgram, readWifiSsid } from './wifi-name.ts';

/** Komputer, na którym działa tylko jeden z programów. */
const only =
  (program: string, output: string): RunProgram =>
  async (cmd, args) =>
    `${cmd} ${args.join(' ')}`.includes(program) ? output : '';

// The second column is a fragment of the one command that answers; the others return empty text.
// The `BSSID` lines precede `SSID` to show that the pattern is tied to the start of the line, and
// `Sala: Żuka` that a colon inside the name survives while outer spaces go.
test.each([
  ['win32', 'netsh', '    Name  : Wi-Fi\r\n    BSSID : aa:bb\r\n    SSID  : Sala: Żuka \r\n', 'Sala: Żuka'],
  ['win32', 'iwgetid', 'Sala', null],
  ['darwin', 'getairportnetwork en1', 'Current Wi-Fi Network: Sala Balowa\n', 'Sala Balowa'],
  ['darwin', 'airport -I', '   BSSID: aa:bb\n    SSID: Sala\n', 'Sala'],
  [
    'darwin',
    'SPAirPort',
    'Current Network Information:\n            Sala Balowa:\n   PHY Mode: 802.11ac',
    'Sala Balowa',
  ],
  ['darwin', 'getairportnetwork en0', 'Current Wi-Fi Network: <redacted>\n', null],
  [
    'darwin',
    'SPAirPort',
    'Current Network Information:\n            <redacted>:\n   PHY Mode: 802.11ac',
    null,
  ],
  ['win32', 'netsh', '    SSID                   : Sala \uFFFDuka\r\n', null],
  ['linux', 'iwgetid', 'Sala\n', 'Sala'],
  ['linux', 'nic', '', null],
] as const)('nazwa sieci na %s z programu %s', async (platform, program, output, name) => {
  expect(await readWifiSsid(platform, only(program, output))).toBe(name);
});

// The first two calls share one pending lookup. The third is answered from the remembered null, so
// a failure is cached like a name and `read` runs once.
test('dwa pytania o nazwę sieci to jedno sprawdzenie, a błąd to brak nazwy', async () => {
  const read = vi.fn().mockRejectedValue(new Error('brak karty'));
  vi.spyOn(console, 'warn').mockReturnValue();
  const wifiName = createWifiName(read);
  expect(await Promise.all([wifiName(), wifiName()])).toEqual([null, null]);
  expect(await wifiName()).toBeNull();
  expect(read).toHaveBeenCalledTimes(1);
});

test('pomiar Wi-Fi z telefonu jest przycinany, dochodzi do wszystkich i starzeje się', async () => {
  const server = await startTestServer();
  const ask = async () => (await fetch(`${server.url}/api/wifi-signal`)).json();
  // With no measurement yet the stored time is 0, shown as `at: null` and counted as stale.
  expect(await ask()).toEqual({ stars: 0, at: null, stale: true });
  const [host, guest] = await Promise.all([server.host(), server.guest()]);
  host.emit('wifi_signal', { stars: 9, medianMs: 'szybko' as unknown as number });
  // The guest is also sent the current reading on connecting, still with 0 stars, so the predicate
  // waits for the new one. Nine stars are clamped to 5 and the text in `medianMs` becomes null.
  expect(await next(guest, 'wifi_signal', ({ stars }) => stars > 0)).toMatchObject({
    stars: 5,
    medianMs: null,
    stale: false,
  });
  // Only `Date` is faked, so the network request keeps its real timers. 151 seconds is just past
  // the 150-second limit.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 151_000 });
  expect(await ask()).toMatchObject({ stars: 5, stale: true });
  vi.useRealTimers();
  await server.close();
});

test('prośby do programu okienkowego: odpowiedź bez zmian, a bez programu stała odmowa', async () => {
  const asked: string[] = [];
  const program = createServer((req, res) => {
    asked.push(`${req.method} ${req.url}`);
    if (req.url === '/screen-status') res.end('{"ok":true,"desktop":true,"enabled":true}');
    else res.writeHead(404).end();
  });
  const port = await listenLocally(program);
  // The stub lets each request through as the operator's, the one part of `Core` given here.
  const core = { rights: { rejectIfNotOperator: () => false } } as unknown as Core;
  const routes = desktopRoutes(core, createDesktopBridge({ host: '127.0.0.1', port }));
  const web = createServer(express().use(express.json(), routes));
  const url = `http://127.0.0.1:${await listenLocally(web)}/api/desktop/screen`;
  const set = async (body: string) =>
    (await fetch(url, { method: 'POST', headers: { 'Content-Type': 'application/json' }, body })).json();

  expect(await (await fetch(url)).json()).toEqual({ ok: true, desktop: true, deskhost: true, enabled: true });
  expect(await set('{"enabled":"yes"}')).toEqual({});
  expect(await set('{}')).toEqual({});
  expect(asked).toEqual(['POST /screen-status', 'POST /screen-set?enabled=1', 'POST /screen-set?enabled=0']);

  // Idle keep-alive connections could delay the `close` callback, so they are dropped first. From
  // then on the port refuses connections and the fixed refusal is expected.
  program.closeAllConnections();
  await new Promise((done) => program.close(done));
  expect(await (await fetch(url)).json()).toEqual({
    ok: false,
    desktop: false,
    deskhost: false,
    enabled: false,
  });
  expect(await set('{}')).toMatchObject({
    ok: false,
    desktop: false,
    error: expect.stringContaining('Tramvela Quiz'),
  });
  web.close();
});
