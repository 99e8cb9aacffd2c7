/*
 * Drives the whole tunnel path through sockets, with a shell script in place of the real client
 * and a local HTTP server in place of outside services. Each script decides when the client prints
 * its address, registers, waits or exits, and the tests watch the events, the shared joining state
 * and the log file. Together they cover a normal start, the second attempt over TCP, failures,
 * stopping at awkward moments and pasted addresses.
 */
import { chmodSync, readFileSync, writeFileSync } from 'node:fs';
import type { ServerResponse } from 'node:http';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { folder, openDoors, serve, soon } from '../../../../test/joining.ts';

/** Klient tunelu, który robi to, co `script`, zamiast łączyć się z internetem. */
function installClient(script: string): void {
  const path = join(folder, 'cloudflared');
  // Appending the arguments to the calls file leaves one line per launch, so a test can count
  // launches and see the chosen protocol.
  writeFileSync(path, `#!/bin/sh\necho "$@" >> ${folder}/calls\n${script}\n`);
  // Rewriting an existing file keeps its old mode, so this also restores the execute bit after the
  // test case that removes it.
  chmodSync(path, 0o755);
}
const calls = () => readFileSync(join(folder, 'calls'), 'utf8').trim().split('\n');
const ADDRESS = 'https://ala-ma-kota.trycloudflare.com';
const PRINT_ADDRESS = `echo "INF |  ${ADDRESS}  |" >&2`;
const REGISTER = 'echo "INF Registered tunnel connection connIndex=0" >&2';
/**
 * exec replaces the shell, so SIGTERM reaches sleep itself. Otherwise sleep would outlive the
 * shell and hold the output pipes open, delaying the client's close event.
 */
const STAY = 'exec sleep 30';
const WORKING = [PRINT_ADDRESS, REGISTER, STAY].join('\n');

/** Klient stoi w tym miejscu, aż test go puści. */
const WAIT = 'until [ -e "$(dirname "$0")/dalej" ]; do sleep 0.02; done';
const letGo = () => writeFileSync(join(folder, 'dalej'), '');

test('tunel: jedno kliknięcie daje adres, krótki link i kod sesji', async () => {
  const asked: string[] = [];
  // One server plays both shorteners and the join page. The first shortener gets a login page,
  // which lacks the expected https prefix, so the code must move on to the second; the newline
  // after its address checks the trimming.
  const internet = await serve(async (req, res) => {
    let body = '';
    for await (const chunk of req) body += chunk;
    asked.push(`${req.method} ${req.url} ${body}`);
    const host = req.headers.host;
    res.end(
      req.url?.startsWith('/api-create.php') ? `https://${host}/abc\n` : '<h1>Zaloguj się do Wi-Fi</h1>',
    );
  });
  const service = `http://127.0.0.1:${internet.port}`;
  installClient(WORKING);
  const { page, joining, origin } = await openDoors({
    TRAMVELA_SHORTENER_URL: service,
    TRAMVELA_SHORTENER_2_URL: service,
    RENDER_EXTERNAL_URL: service,
  });
  const host = await page();
  const guest = await page({ host: 'ala.trycloudflare.com' });
  joining.phoneCodesWanted = () => true;

  guest.emit('admin_start_tunnel');
  // Two clicks in a row must end in one tunnel: the later request finds a start already in
  // progress and returns.
  const started = await host.after('tunnel_started', () =>
    host.emit('admin_start_tunnel').emit('admin_start_tunnel'),
  );
  const code = joining.currentSessionCode;
  // The session code is drawn from 1000 to 9999, hence four digits with no leading zero.
  expect(started).toEqual({
    tunnelUrl: ADDRESS,
    shortUrl: `https://127.0.0.1:${internet.port}/abc`,
    sessionCode: expect.stringMatching(/^[1-9]\d{3}$/),
  });
  expect(calls()).toEqual([`tunnel --no-autoupdate --protocol auto --url ${origin}`]);
  const gameUrl = `${ADDRESS}/gra`;
  // Registration is sent without being awaited, so tunnel_started may arrive before the third
  // request has been recorded.
  await soon(() => expect(asked).toHaveLength(3));
  expect(asked).toEqual([
    `GET /create.php?format=simple&url=${encodeURIComponent(gameUrl)} `,
    `GET /api-create.php?url=${encodeURIComponent(gameUrl)} `,
    `POST /api/register-game-session ${JSON.stringify({ code, redirectUrl: gameUrl })}`,
  ]);
  // Phone codes go out as the last step, after tunnel_started, so the test has to wait for them.
  await soon(() =>
    expect(guest.last('qr_codes_on_phones')).toMatchObject({ gameQR: { url: gameUrl }, localGameQR: null }),
  );
  expect(guest.last('qr_code')).toMatch(/^data:image/);

  // With a tunnel already open, the answer repeats the address alone: no new session code, no new
  // short link.
  expect(await host.after('tunnel_started', () => host.emit('admin_start_tunnel'))).toEqual({
    tunnelUrl: ADDRESS,
  });
  await host.after('tunnel_stopped', () => host.emit('admin_stop_tunnel'));
  await soon(() => expect(guest.last('qr_codes_on_phones')).toMatchObject({ tunnelQR: null }));
  expect(guest.last('qr_code')).toBeNull();
  expect(joining).toMatchObject({ currentPinggyUrl: null, currentShortUrl: null, currentSessionCode: null });
});

// Columns are the name, the client script, the expected reason and an optional time limit. The
// silent client prints an address but never registers, so it uses up 300 ms twice, once for each
// protocol. The panel address is found in the output and then refused because of the word
// dashboard. A null script means a file that cannot be executed, undefined means no file.
test.each([
  ['milczy', `${PRINT_ADDRESS}\n${STAY}`, /port 7844/, 300],
  ['kończy się od razu', 'echo "brak sieci"; exit 3', /^Cloudflare zakończył się \(kod 3\)\. brak sieci\s*$/],
  [
    'podaje adres panelu',
    `echo https://dashboard-x.trycloudflare.com; ${REGISTER}; ${STAY}`,
    /nieprawidłowy adres/,
  ],
  ['nie daje się uruchomić', null, /^Błąd cloudflared: /],
  ['nie istnieje', undefined, /^Nie znaleziono pliku cloudflared\. Sprawdzono: /],
])(
  'klient tunelu, który %s: gospodarz widzi dlaczego, a przycisk LTE gaśnie',
  async (_what, script, reason, limit = 30_000) => {
    if (script !== undefined) installClient(script ?? '');
    if (script === null) chmodSync(join(folder, 'cloudflared'), 0o644);
    // The empty PATH keeps a client installed on the test machine from being found.
    const { page, joining, timeouts } = await openDoors({ PATH: '' }, { auto: limit, http2: limit });
    const host = await page();
    // The start goes through the LTE button, because a failure reports tv_qr_problem and switches
    // the button off only while that button is waiting.
    const error = await host.after('tunnel_error', () => host.emit('tv_qr_toggle', { key: 'tunnel' }));
    expect(error).toEqual({ message: expect.stringMatching(reason), logPath: join(folder, 'tunnel.log') });
    await soon(() => expect(host.last('tv_qr_problem')).toMatchObject({ code: 'tunnel' }));
    expect(joining).toMatchObject({ showTunnelQR: false, tvQrTunnelStarting: false, currentPinggyUrl: null });
    await soon(() => expect(readFileSync(join(folder, 'tunnel.log'), 'utf8')).toMatch(/=== tunnel start/));
    // Następna próba nie może odbić się od poprzedniej.
    installClient(WORKING);
    // The limits object is read anew at each attempt, so changing it here reaches the tunnel that
    // already exists.
    timeouts.auto = 30_000;
    await host.after('tunnel_started', () => host.emit('admin_start_tunnel'));
  },
);

test('gdy UDP jest zablokowane, tunel rusza po TCP, a gospodarz nie widzi błędu', async () => {
  // The arguments contain http2 in the second attempt alone, so the first prints an address, never
  // registers and runs out of its 300 ms.
  installClient(`${PRINT_ADDRESS}\ncase "$*" in *http2*) ${REGISTER};; esac\n${STAY}`);
  const { page, joining } = await openDoors({}, { auto: 300 });
  const host = await page();
  await host.after('tunnel_started', () => host.emit('tv_qr_toggle', { key: 'tunnel' }));
  await soon(() =>
    expect(readFileSync(join(folder, 'tunnel.log'), 'utf8')).toContain('(auto) — druga próba po TCP'),
  );
  expect(host.all('tunnel_error')).toEqual([]);
  await soon(() => expect(joining.showTunnelQR).toBe(true));
});

test('zatrzymanie w czasie czekania na krótki link zostaje w mocy', async () => {
  const waiting: ServerResponse[] = [];
  const slow = await serve((_req, res) => waiting.push(res));
  installClient(WORKING);
  const { page, joining } = await openDoors({ TRAMVELA_SHORTENER_URL: `http://127.0.0.1:${slow.port}` });
  const host = await page();
  host.emit('tv_qr_toggle', { key: 'tunnel' });
  // The held request proves that the client has registered and the start is now waiting for the
  // short link.
  await soon(() => expect(waiting).toHaveLength(1));
  await host.after('tunnel_stopped', () => host.emit('admin_stop_tunnel'));
  // The late answer is a valid short link, so nothing but the check for a changed client can keep
  // the stopped tunnel from being announced.
  waiting[0]?.end(`https://127.0.0.1:${slow.port}/abc`);
  // Czekamy na coś, co nie ma prawa przyjść, więc tylko chwilę.
  await new Promise((done) => setTimeout(done, 300));
  expect(host.all('tunnel_started')).toEqual([]);
  expect(host.last('qr_code')).toBeNull();
  expect(joining).toMatchObject({ currentPinggyUrl: null, currentShortUrl: null, showTunnelQR: false });
});

test('zatrzymanie przed zgłoszeniem klienta go nie dotyczy: tunel otwiera się jak zwykle', async () => {
  installClient(`${WAIT}\n${WORKING}`);
  const { page, joining } = await openDoors();
  const host = await page();
  host.emit('admin_start_tunnel');
  // The client has not registered yet, so the state holds no process to stop. The stop clears the
  // state and is confirmed, while the start in progress carries on.
  await host.after('tunnel_stopped', () => host.emit('admin_stop_tunnel'));
  await host.after('tunnel_started', letGo);
  expect(joining.currentPinggyUrl).toBe(ADDRESS);
});

test('klient, który padł w trakcie gry, zabiera kody z ekranów', async () => {
  installClient(WORKING);
  const { page, joining } = await openDoors();
  const host = await page();
  await host.after('tunnel_started', () => host.emit('tv_qr_toggle', { key: 'tunnel' }));
  await soon(() => expect(joining.showTunnelQR).toBe(true));
  // This ends the client directly, bypassing stopTunnel, so the clean-up has to come from the
  // handler waiting for the client's end.
  joining.tunnelProcess?.stop();
  await soon(() => expect(host.last('qr_code')).toBeNull());
  await soon(() => expect(host.last('tv_qr_state')).toMatchObject({ show: { tunnel: false } }));
  expect(joining.currentPinggyUrl).toBeNull();
  expect(host.all('tunnel_error')).toEqual([]);
});

test('wklejony adres wystarcza przyciskowi LTE, także gdy klient jeszcze próbuje', async () => {
  installClient(`${WAIT}\nexit 1`);
  const { page, joining } = await openDoors();
  const host = await page();
  const toggle = () => host.emit('tv_qr_toggle', { key: 'tunnel' });
  const paste = (text: unknown) =>
    host.after('pinggy_url_set', () => host.emit('admin_set_pinggy_url', text));

  expect(await paste('http://gra.example.org/panel#x')).toEqual({ tunnelUrl: 'https://gra.example.org' });
  // An address is already set, so the button shows the code without launching a client.
  await host.after('qr_code', toggle);
  expect(joining.showTunnelQR).toBe(true);
  expect(await paste(null)).toEqual({ tunnelUrl: null });

  // The first toggle hides the code. The second shows it again, and with the address now cleared
  // it launches the client, which stands waiting.
  await host.after('tv_qr_state', toggle);
  await host.after('tv_qr_state', toggle);
  expect(joining.showTunnelQR).toBe(false);
  await paste('https://gra.example.org');
  await soon(() => expect(joining.showTunnelQR).toBe(true));
  // Both attempts now exit with code 1. The pasted address has already ended the button's wait, so
  // this failure must not switch the code off.
  await host.after('tunnel_error', letGo);
  expect(joining.showTunnelQR).toBe(true);
});
