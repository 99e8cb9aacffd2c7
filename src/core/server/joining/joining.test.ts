import { chmodSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import express from 'express';
import { Server } from 'socket.io';
import { io as connect } from 'socket.io-client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createAdminKey } from '../admin-key.ts';
import type { Core, Env, GameIo } from '../core.ts';
import { createDevSync } from '../dev-sync.ts';
import { openHub } from '../hub.ts';
import { createOperatorRights } from '../operator.ts';
import { createPairingLog } from '../pairing-log.ts';
import { settlePlaces } from '../places.ts';
import { createJoining } from './joining.ts';
import type { Patience } from './tunnel.ts';

let folder: string;
let log: string;
const closing: (() => unknown)[] = [];

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'tramvela-wejscie-'));
  log = '';
  for (const level of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation((...words) => {
      log += `${words.join(' ')}\n`;
    });
  }
});
afterEach(async () => {
  for (const close of closing.splice(0).reverse()) await close();
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true, force: true });
});

async function serve(
  answer: RequestListener,
): Promise<{ server: ReturnType<typeof createServer>; port: number }> {
  const server = createServer(answer);
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  closing.push(() => server.close());
  return { server, port: (server.address() as AddressInfo).port };
}

/** Serwer z samym wejściem do gry, w sieci, którą test może zmienić. */
async function openDoors(env: Env = {}, silence: Partial<Patience> = {}) {
  const patience = { auto: 8000, http2: 8000, shortener: 500, ...silence };
  const app = express();
  const { server, port } = await serve(app);
  const io: GameIo = new Server(server);
  const moved: (() => void)[] = [];
  const network = {
    ip: '192.168.1.20',
    port,
    httpsPort: null,
    getAdminHost: () => network.ip,
    onAddressChange: (tell: () => void) => void moved.push(tell),
  };
  const places = {
    ...settlePlaces({ TRAMVELA_DATA_DIR: folder }),
    appDir: join(folder, 'program'),
    projectDir: null,
  };
  const adminKey = createAdminKey(folder);
  const rights = createOperatorRights(adminKey);
  const core: Core = {
    env: {
      TRAMVELA_RESOURCES_PATH: folder,
      TRAMVELA_SHORTENER_URL: 'http://127.0.0.1:1',
      TRAMVELA_SHORTENER_2_URL: 'http://127.0.0.1:1',
      ...env,
    },
    places,
    io,
    network,
    rights,
    adminKey,
    devSync: createDevSync(places, async () => {}),
    onClose: (stop) => closing.push(stop),
  };
  const joining = createJoining(core, { localCa: null, getHttpsCertMeta: () => null }, patience);
  app.use(joining.routes);
  openHub(io, rights, createPairingLog({}), [joining.events]);
  closing.push(() => io.close());
  const origin = `http://localhost:${port}`;

  return {
    joining,
    origin,
    patience,
    key: adminKey.getAdminKey(),
    moveTo(ip: string) {
      network.ip = ip;
      for (const tell of moved) tell();
    },
    /** Strona: bez `host` na tym komputerze, z nim po drugiej stronie tunelu. */
    async page({ host, adminKey }: { host?: string; adminKey?: string } = {}) {
      const socket = connect(origin, {
        forceNew: true,
        transports: ['websocket'],
        auth: adminKey ? { adminKey } : {},
        ...(host ? { extraHeaders: { host } } : {}),
      });
      closing.push(() => socket.close());
      const seen: [event: string, payload: unknown][] = [];
      socket.onAny((event, payload) => seen.push([event, payload]));
      const all = (event: string) => seen.filter(([name]) => name === event).map(([, payload]) => payload);
      const page = {
        everything: seen,
        emit: socket.emit.bind(socket),
        all,
        last: (event: string) => all(event).at(-1),
        /** Czeka na wiadomość, która przyjdzie po `act`. */
        async after<T = Record<string, unknown>>(event: string, act: () => void): Promise<T> {
          const before = all(event).length;
          act();
          await vi.waitFor(() => expect(all(event).length, event).toBeGreaterThan(before), 5000);
          return all(event)[before] as T;
        },
      };
      await page.after('qr_admin', () => {});
      return page;
    },
  };
}

/** Klient tunelu, który robi to, co `script`, zamiast łączyć się z internetem. */
function installClient(script: string): void {
  const path = join(folder, 'cloudflared');
  writeFileSync(path, `#!/bin/sh\necho "$@" >> ${folder}/calls\n${script}\n`);
  chmodSync(path, 0o755);
}
const calls = () => readFileSync(join(folder, 'calls'), 'utf8').trim().split('\n');
const ADDRESS = 'https://ala-ma-kota.trycloudflare.com';
const PRINT_ADDRESS = `echo "INF |  ${ADDRESS}  |" >&2`;
const REGISTER = 'echo "INF Registered tunnel connection connIndex=0" >&2';
const STAY = 'exec sleep 30';
const WORKING = [PRINT_ADDRESS, REGISTER, STAY].join('\n');

test('kod panelu ma klucz tylko dla kogoś przy tym komputerze', async () => {
  const { page, origin, key } = await openDoors();
  const urlFor = async (who: Parameters<typeof page>[0]) => {
    const asking = await page(who);
    return (await asking.after('qr_admin_pwa', () => asking.emit('request_qr_admin_pwa'))).url;
  };
  const panel = expect.stringMatching(/^http:\/\/192\.168\.1\.20:\d+\/admin-pwa\.html$/);
  // Przeglądarka laptopa, która kiedyś zapisała klucz, nadal jest przy tym komputerze.
  expect(await urlFor({ adminKey: 'stary' })).toContain(`/admin-pwa.html#k=${key}`);
  expect(await urlFor({ host: 'ala.trycloudflare.com', adminKey: key })).toEqual(panel);

  const reply = await fetch(`${origin}/api/admin-pwa-qr`);
  expect(await reply.json()).toMatchObject({
    url: expect.stringContaining(key),
    protocol: 'http',
    httpsUrl: null,
    localCa: false,
    certQr: null,
  });
  expect(log).toContain('admin-pwa.html (HTTP');
  expect(log).not.toContain(key);
});

test('sieć dla gości: raz zapisana, wraca po restarcie, a hasło widzi tylko gospodarz', async () => {
  const first = await openDoors();
  const host = await first.page();
  const guest = await first.page({ host: 'ala.trycloudflare.com' });
  const toggle = () => host.emit('tv_qr_toggle', { key: 'wifi' });

  expect(await host.after('tv_qr_problem', toggle)).toMatchObject({ key: 'wifi', code: 'no_wifi' });
  const save = (network: object) =>
    host.after('wifi_settings_saved', () => host.emit('wifi_settings_save', network));
  expect(await save({ ssid: ' Sala ', password: 'krótkie', type: 'WPA2' })).toMatchObject({ ok: false });
  expect(await save({ ssid: ' Sala ', password: 'tajne;hasło', type: 'XYZ' })).toMatchObject({
    ok: true,
    ssid: 'Sala',
    error: '',
  });
  expect(await guest.after('qr_wifi', toggle)).toEqual({
    qrCode: expect.stringMatching(/^data:image\/png/),
    ssid: 'Sala',
    hasPassword: true,
  });
  expect(first.joining.hasWifi).toBe(true);
  first.joining.phoneCodesWanted = () => true;
  await guest.after('qr_codes_on_phones', () => host.emit('admin_set_show_local_qr', true));
  expect(guest.last('qr_codes_on_phones')).toMatchObject({ wifiSSID: 'Sala', wifiQR: { ssid: 'Sala' } });
  expect(JSON.stringify(guest.everything)).not.toContain('tajne');
  expect(log).not.toContain('tajne');
  expect(statSync(join(folder, 'wifi-goscie.json')).mode & 0o777).toBe(0o600);

  const second = await openDoors();
  const again = await second.page();
  expect(await again.after('wifi_settings', () => again.emit('wifi_settings_get'))).toEqual({
    ssid: 'Sala',
    password: 'tajne;hasło',
    type: 'WPA2',
  });
  expect(await again.after('tv_qr_state', () => again.emit('tv_qr_get'))).toEqual({
    show: { wifi: false, local: false, tunnel: false },
    ssid: 'Sala',
    hasPassword: true,
    tunnelRunning: false,
    tunnelStarting: false,
  });
});

test('szybkie wyłączenie nie zostawia kodu na telewizorze, a stan quizu idzie za kodami', async () => {
  const { page, joining } = await openDoors();
  const tv = await page();
  const order: string[] = [];
  joining.onAccessChange(() => order.push('tablety'));
  joining.onChange(() => order.push('quiz'));
  for (let click = 0; click < 4; click++) tv.emit('tv_qr_toggle', { key: 'local' });
  await vi.waitFor(() => expect(order).toHaveLength(8));
  expect([order[0], order.at(-1)]).toEqual(['tablety', 'quiz']);
  await vi.waitFor(() => expect(tv.all('qr_local_game')).toHaveLength(4));
  expect(tv.last('qr_local_game')).toEqual({ qrCode: null });
  expect(joining.showLocalGameQR).toBe(false);
});

test('po przejściu do innej sieci wszyscy dostają kody z nowym adresem', async () => {
  const { page, joining, moveTo } = await openDoors();
  const tv = await page();
  await tv.after('qr_local_game', () => tv.emit('tv_qr_toggle', { key: 'local' }));
  const code = await tv.after('qr_local_game', () => moveTo('10.0.0.7'));
  expect(code.url).toMatch(/^http:\/\/10\.0\.0\.7:\d+\/gra$/);
  expect(tv.last('qr_admin')).toMatchObject({ url: expect.stringContaining('10.0.0.7') });
  expect(joining.localGameUrl()).toBe(code.url);
});

test('tunel: jedno kliknięcie daje adres, krótki link i kod sesji', async () => {
  const asked: string[] = [];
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
  host.emit('admin_start_tunnel');
  const started = await host.after('tunnel_started', () => host.emit('admin_start_tunnel'));
  const code = joining.currentSessionCode;
  expect(started).toEqual({
    tunnelUrl: ADDRESS,
    shortUrl: `https://127.0.0.1:${internet.port}/abc`,
    sessionCode: expect.stringMatching(/^[1-9]\d{3}$/),
  });
  expect(calls()).toEqual([`tunnel --no-autoupdate --protocol auto --url ${origin}`]);
  const gameUrl = `${ADDRESS}/gra`;
  await vi.waitFor(() => expect(asked).toHaveLength(3));
  expect(asked).toEqual([
    `GET /create.php?format=simple&url=${encodeURIComponent(gameUrl)} `,
    `GET /api-create.php?url=${encodeURIComponent(gameUrl)} `,
    `POST /api/register-game-session ${JSON.stringify({ code, redirectUrl: gameUrl })}`,
  ]);
  await vi.waitFor(() =>
    expect(guest.last('qr_codes_on_phones')).toMatchObject({ gameQR: { url: gameUrl }, localGameQR: null }),
  );
  expect(guest.last('qr_code')).toMatch(/^data:image/);

  expect(await host.after('tunnel_started', () => host.emit('admin_start_tunnel'))).toEqual({
    tunnelUrl: ADDRESS,
  });
  await host.after('tunnel_stopped', () => host.emit('admin_stop_tunnel'));
  await vi.waitFor(() => expect(guest.last('qr_codes_on_phones')).toMatchObject({ tunnelQR: null }));
  expect(guest.last('qr_code')).toBeNull();
  expect(joining).toMatchObject({ currentPinggyUrl: null, currentShortUrl: null, currentSessionCode: null });
});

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
  async (_what, script, reason, limit = 8000) => {
    if (script !== undefined) installClient(script ?? '');
    if (script === null) chmodSync(join(folder, 'cloudflared'), 0o644);
    const { page, joining, patience } = await openDoors({ PATH: '' }, { auto: limit, http2: limit });
    const host = await page();
    const error = await host.after('tunnel_error', () => host.emit('tv_qr_toggle', { key: 'tunnel' }));
    expect(error).toEqual({ message: expect.stringMatching(reason), logPath: join(folder, 'tunnel.log') });
    await vi.waitFor(() => expect(host.last('tv_qr_problem')).toMatchObject({ code: 'tunnel' }));
    expect(joining).toMatchObject({ showTunnelQR: false, tvQrTunnelStarting: false, currentPinggyUrl: null });
    await vi.waitFor(() =>
      expect(readFileSync(join(folder, 'tunnel.log'), 'utf8')).toMatch(/=== tunnel start/),
    );
    // Następna próba nie może odbić się od poprzedniej.
    installClient(WORKING);
    patience.auto = 8000;
    await host.after('tunnel_started', () => host.emit('admin_start_tunnel'));
  },
);

test('gdy UDP jest zablokowane, tunel rusza po TCP, a gospodarz nie widzi błędu', async () => {
  installClient(`${PRINT_ADDRESS}\ncase "$*" in *http2*) ${REGISTER};; esac\n${STAY}`);
  const { page, joining } = await openDoors({}, { auto: 300 });
  const host = await page();
  await host.after('tunnel_started', () => host.emit('tv_qr_toggle', { key: 'tunnel' }));
  expect(calls().map((call) => call.split(' ')[3])).toEqual(['auto', 'http2']);
  expect(host.all('tunnel_error')).toEqual([]);
  await vi.waitFor(() => expect(joining.showTunnelQR).toBe(true));
});

test('zatrzymanie w czasie czekania na krótki link zostaje w mocy', async () => {
  const silent = await serve(() => {});
  installClient(WORKING);
  const { page, joining } = await openDoors({ TRAMVELA_SHORTENER_URL: `http://127.0.0.1:${silent.port}` });
  const host = await page();
  host.emit('tv_qr_toggle', { key: 'tunnel' });
  await vi.waitFor(() => expect(joining.currentPinggyUrl).toBe(ADDRESS));
  await host.after('tunnel_stopped', () => host.emit('admin_stop_tunnel'));
  await new Promise((done) => setTimeout(done, 700));
  expect(host.all('tunnel_started')).toEqual([]);
  expect(host.last('qr_code')).toBeNull();
  expect(joining).toMatchObject({ currentPinggyUrl: null, tvQrTunnelStarting: false, showTunnelQR: false });
});

test('zatrzymanie przed zgłoszeniem klienta go nie dotyczy: tunel otwiera się jak zwykle', async () => {
  installClient(`sleep 0.2\n${WORKING}`);
  const { page, joining } = await openDoors();
  const host = await page();
  host.emit('admin_start_tunnel');
  await host.after('tunnel_stopped', () => host.emit('admin_stop_tunnel'));
  await host.after('tunnel_started', () => {});
  expect(joining.currentPinggyUrl).toBe(ADDRESS);
});

test('klient, który padł w trakcie gry, zabiera kody z ekranów', async () => {
  installClient(WORKING);
  const { page, joining } = await openDoors();
  const host = await page();
  await host.after('tunnel_started', () => host.emit('tv_qr_toggle', { key: 'tunnel' }));
  await vi.waitFor(() => expect(joining.showTunnelQR).toBe(true));
  joining.tunnelProcess?.stop();
  await vi.waitFor(() => expect(host.last('qr_code')).toBeNull());
  await vi.waitFor(() => expect(host.last('tv_qr_state')).toMatchObject({ show: { tunnel: false } }));
  expect(joining.currentPinggyUrl).toBeNull();
  expect(host.all('tunnel_error')).toEqual([]);
});

test('wklejony adres wystarcza przyciskowi LTE, także gdy klient jeszcze próbuje', async () => {
  installClient(STAY);
  const { page, joining } = await openDoors({}, { auto: 300, http2: 1000 });
  const host = await page();
  const toggle = () => host.emit('tv_qr_toggle', { key: 'tunnel' });
  const paste = (text: unknown) =>
    host.after('pinggy_url_set', () => host.emit('admin_set_pinggy_url', text));

  expect(await paste('http://gra.example.org/panel#x')).toEqual({ tunnelUrl: 'https://gra.example.org' });
  await host.after('qr_code', toggle);
  expect(joining.showTunnelQR).toBe(true);
  expect(await paste(null)).toEqual({ tunnelUrl: null });

  await host.after('tv_qr_state', toggle);
  await host.after('tv_qr_state', toggle);
  expect(joining.showTunnelQR).toBe(false);
  await paste('https://gra.example.org');
  await vi.waitFor(() => expect(joining.showTunnelQR).toBe(true));
  await host.after('tunnel_error', () => {});
  expect(joining.showTunnelQR).toBe(true);
});
