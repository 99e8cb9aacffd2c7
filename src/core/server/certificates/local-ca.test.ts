import { X509Certificate } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { connect } from 'node:tls';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { listenLocally } from '../../../../test/http.ts';
import { mobileconfig } from './ca-profile.ts';
import { ensure, type LocalCaState } from './local-ca.ts';

const computer = vi.hoisted(() => ({ name: 'sala-2.local', addresses: ['192.168.1.20'] }));
vi.mock('node:os', async (original) => ({
  ...(await original<typeof import('node:os')>()),
  hostname: () => computer.name,
  networkInterfaces: () => ({
    lo: [{ family: 'IPv4', internal: true, address: '127.0.0.1' }],
    wlan0: computer.addresses.map((address) => ({ family: 'IPv4', internal: false, address })),
  }),
}));

let dir: string;
beforeEach(() => {
  Object.assign(computer, { name: 'sala-2.local', addresses: ['192.168.1.20'] });
  dir = join(temporaryFolder(), 'certs');
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const filesNow = () =>
  Object.fromEntries(readdirSync(dir).map((name) => [name, readFileSync(join(dir, name), 'utf8')]));

/** Telefon, który zainstalował urząd, otwiera panel pod podanym adresem. */
async function trusts({ key, cert, caPem }: LocalCaState, host: string): Promise<void> {
  const server = createServer({ key, cert });
  await listenLocally(server);
  try {
    await new Promise<void>((done, failed) => {
      const { port } = server.address() as AddressInfo;
      const phone = connect({ host, port, ca: caPem, servername: host === 'localhost' ? host : '' });
      phone.once('secureConnect', () => phone.end(done)).once('error', failed);
    });
  } finally {
    server.close();
  }
}

test('urządzenie z urzędem ufa serwerowi, a drugi start niczego nie zmienia', async () => {
  const first = ensure(dir);
  await trusts(first, '127.0.0.1');
  await trusts(first, 'localhost');

  expect(first.fingerprint).toMatch(/^([0-9A-F]{2}:){31}[0-9A-F]{2}$/);
  expect(first.caName).toBe('Tramvela Quiz - certyfikat lokalny (sala-2)');
  for (const key of [first.files.caKey, first.files.key]) expect(statSync(key).mode & 0o777).toBe(0o600);

  const before = filesNow();
  expect(Object.keys(before)).toHaveLength(4);
  expect(ensure(dir).fingerprint).toBe(first.fingerprint);
  expect(filesNow()).toEqual(before);
});

test('nowy adres wystawia certyfikat od nowa, utracony nie', () => {
  const state = ensure(dir);
  const before = filesNow();

  computer.addresses = ['10.0.0.5'];
  const pair = state.refresh();
  expect(pair).toEqual({ key: state.key, cert: state.cert });
  expect(state.ips).toEqual(['10.0.0.5', '127.0.0.1']);
  expect(new X509Certificate(state.cert).checkIP('10.0.0.5')).toBe('10.0.0.5');
  expect(filesNow()).toEqual({ ...before, 'tramvela-server.pem': state.cert });

  expect(state.refresh()).toBeNull();
  computer.addresses = [];
  expect(state.refresh()).toBeNull();
});

test('certyfikat, którego nie ma gdzie zapisać, działa z pamięci', async () => {
  const state = ensure(dir);
  computer.addresses = ['10.0.0.5'];
  rmSync(state.files.cert);
  mkdirSync(state.files.cert);
  vi.spyOn(console, 'warn').mockReturnValue();
  expect(state.refresh()).toEqual({ key: state.key, cert: state.cert });
  expect(new X509Certificate(state.cert).checkIP('10.0.0.5')).toBe('10.0.0.5');
  expect(console.warn).toHaveBeenCalledOnce();
  await trusts(state, '127.0.0.1');
});

test.each([
  ['uszkodzony urząd', 'tramvela-ca.pem', 'śmieci', true],
  ['uszkodzony klucz urzędu', 'tramvela-ca-key.pem', 'śmieci', true],
  ['klucz innego urzędu', 'tramvela-ca-key.pem', 'tramvela-server-key.pem', true],
  ['uszkodzony certyfikat serwera', 'tramvela-server.pem', 'śmieci', false],
  ['uszkodzony klucz serwera', 'tramvela-server-key.pem', 'śmieci', false],
  ['klucz innego serwera', 'tramvela-server-key.pem', 'tramvela-ca-key.pem', false],
])('%s: powstaje to, co trzeba', async (_what, file, content, newCa) => {
  const before = ensure(dir);
  writeFileSync(join(dir, file), filesNow()[content] ?? content);

  const healed = ensure(dir);
  await trusts(healed, '127.0.0.1');
  expect(healed.fingerprint !== before.fingerprint).toBe(newCa);
  if (newCa) expect(healed.key).toBe(before.key);
});

test.each([
  ['urząd ma jeszcze ponad rok', 3650 - 1 - 366, false],
  ['urząd ma rok albo mniej', 3650 - 1 - 365, true],
])('%s', async (_what, daysLater, newCa) => {
  const { fingerprint } = ensure(dir);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + daysLater * 86_400_000 });
  expect(ensure(dir).fingerprint !== fingerprint).toBe(newCa);
});

test.each([
  ['sala-2.local', 'sala-2', ['sala-2', 'sala-2.local']],
  ['Łódź_Basi', 'odz_Basi', []],
  ['日本', 'komputer', []],
  [`${'a'.repeat(38)}.local`, 'a'.repeat(27), ['a'.repeat(38), `${'a'.repeat(38)}.local`]],
])('komputer „%s”', (name, label, extraNames) => {
  Object.assign(computer, { name, addresses: [] });
  const { caName, cert } = ensure(dir);
  const leaf = new X509Certificate(cert);
  expect(caName).toBe(`Tramvela Quiz - certyfikat lokalny (${label})`);
  expect(leaf.subject).toContain('CN=localhost');
  const names = ['localhost', 'tramvela.local', ...extraNames].map((one) => `DNS:${one}`);
  expect(leaf.subjectAltName).toBe([...names, 'IP Address:127.0.0.1'].join(', '));
});

test('profil dla iPhone’a niesie ten urząd i stałe identyfikatory', () => {
  computer.name = 'Basia & <Tomek>';
  const state = ensure(dir);
  const profile = mobileconfig(state);
  const data = /<data>([^<]*)<\/data>/.exec(profile)?.[1] ?? '';
  expect(Buffer.from(data, 'base64').equals(state.caDer)).toBe(true);
  expect(profile).toContain('(Basia &amp; &lt;Tomek');
  const uuids = profile.match(/<string>[0-9A-F]{8}-[0-9A-F]{4}-4[0-9A-F]{3}-A[0-9A-F]{3}-[0-9A-F]{12}</g);
  expect(new Set(uuids).size).toBe(2);
  expect(mobileconfig(ensure(dir))).toBe(profile);
});
