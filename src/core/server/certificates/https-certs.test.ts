/*
 * Exercises certificate loading on real files in a temporary folder: the local authority with its
 * refresh, the fallback to a plain certificate pair, expiry warnings, and HTTP alone when nothing
 * works. The last test asks the certificate routes over HTTP. Each test gets a fresh folder and a
 * fresh log of console lines, and many checks rely on the order of those lines. Most tests first
 * block the local authority, because the older pair is used only without it.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { createServer as createHttpServer } from 'node:http';
import { createServer } from 'node:https';
import type { Server } from 'node:net';
import { join } from 'node:path';
import { connect } from 'node:tls';
import express from 'express';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { listenLocally } from '../../../../test/http.ts';
import { settlePlaces } from '../storage/places.ts';
import { certificateRoutes } from './certificate-routes.ts';
import { loadHttpsCerts } from './https-certs.ts';

let root: string;
let log: string[];
const open: Server[] = [];

beforeEach(() => {
  root = temporaryFolder();
  log = [];
  for (const level of ['log', 'warn'] as const) {
    // Both levels go into one list, so log[0] and log[1] follow the order of printing across log
    // and warn.
    vi.spyOn(console, level).mockImplementation((...words) => void log.push(words.join(' ')));
  }
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  // splice empties the list while handing over its servers, so the next test doesn't close them
  // again.
  for (const server of open.splice(0)) server.close();
});

/**
 * The user's data folder, as opposed to the program's own folder below, which holds the
 * certificate shipped with it.
 */
const data = () => join(root, 'dane', 'certs');
const shipped = () => join(root, 'program', 'certs');
const places = () =>
  settlePlaces({ TRAMVELA_APP_PATH: join(root, 'program'), TRAMVELA_DATA_DIR: join(root, 'dane') });

/** Folder w miejscu pliku: urząd nie może się wczytać ani powstać od nowa. */
const breakLocalCa = () => mkdirSync(join(data(), 'tramvela-server.pem'), { recursive: true });

function putPair(dir: string): void {
  mkdirSync(dir, { recursive: true });
  // The validity of 365 days is what the expiry test counts from.
  const output = ['-keyout', join(dir, 'key.pem'), '-out', join(dir, 'cert.pem'), '-days', '365'];
  // A self-signed pair; -nodes leaves the key without a password, so the server can read it
  // unattended.
  execFileSync('openssl', ['req', '-x509', '-newkey', 'rsa:2048', '-nodes', '-subj', '/CN=sala', ...output], {
    stdio: 'ignore',
  });
}

async function listen<T extends Server>(server: T): Promise<number> {
  // Noted before listening starts, so afterEach closes the server even if listening fails.
  open.push(server);
  return listenLocally(server);
}

test('odświeżony certyfikat dostają nowe połączenia, bez restartu', async () => {
  const certs = loadHttpsCerts(places());
  const { localCa } = certs;
  if (!certs.options || !localCa) throw new Error('Brak lokalnego urzędu');
  expect(log).toContain(
    `✅ HTTPS: certyfikat lokalny Tramvela Quiz dla ${localCa.ips.join(', ')} (${data()})`,
  );

  const server = createServer(certs.options);
  const port = await listen(server);
  const seenSerial = () =>
    new Promise<string>((done, failed) => {
      // Each call makes a new connection that trusts only the local authority. A certificate it
      // didn't sign, or one that doesn't cover this host, ends in an error instead of a serial
      // number.
      const phone = connect({ host: '127.0.0.1', port, ca: localCa.caPem });
      phone.once('secureConnect', () => {
        const { serialNumber } = phone.getPeerCertificate();
        phone.end(() => done(serialNumber));
      });
      phone.once('error', failed);
    });

  // Only intervals are faked, so the TLS connections keep their real timers. This must come before
  // startRefresh, which would otherwise get a real interval.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  let changeAddress = () => {};
  const stop = certs.startRefresh(server, {
    onAddressChange: (tell) => {
      // Keeps the callback, so the test can report a new address itself.
      changeAddress = tell;
    },
  });
  const first = await seenSerial();
  // Nothing has changed yet, so a refresh tick must leave the certificate alone.
  vi.advanceTimersByTime(30_000);
  expect(await seenSerial()).toBe(first);

  // Stands in for a certificate that no longer fits; the next tick should issue another, and new
  // connections should see it without a restart.
  localCa.cert = 'certyfikat, który już nie pasuje';
  vi.advanceTimersByTime(30_000);
  const second = await seenSerial();
  expect(second).not.toBe(first);
  localCa.cert = 'certyfikat z poprzedniej sieci';
  // The clock doesn't move here, so the new certificate can come only from the reported address
  // change.
  changeAddress();
  expect(await seenSerial()).not.toBe(second);
  // Two replacements, two messages: the first tick, which changed nothing, printed none.
  expect(log.filter((line) => line.startsWith('🔐 Nowe IP'))).toHaveLength(2);
  expect(certs.getHttpsCertMeta()).toMatchObject({ expired: false });

  // Without the authority's key no certificate can be signed. The failure has to end as a warning,
  // not as an exception from the timer.
  rmSync(localCa.files.caKey);
  localCa.cert = '';
  vi.advanceTimersByTime(30_000);
  expect(log.at(-1)).toContain('⚠️ Odświeżenie certyfikatu:');
  stop();
});

test.each(['linux', 'win32'] as const)(
  'bez urzędu i bez plików powstaje certyfikat własny (%s)',
  (platform) => {
    breakLocalCa();
    vi.spyOn(process, 'platform', 'get').mockReturnValue(platform);
    const { options, localCa, getHttpsCertMeta } = loadHttpsCerts(places());
    expect(localCa).toBeNull();
    expect(options?.cert).toBe(readFileSync(join(data(), 'cert.pem'), 'utf8'));
    expect(getHttpsCertMeta()?.expired).toBe(false);
    // The mask keeps only the permission bits; 0o600 means that the owner alone may read and write
    // the key.
    expect(statSync(join(data(), 'key.pem')).mode & 0o777).toBe(0o600);
    expect(log[0]).toContain('⚠️ Certyfikat lokalny niedostępny — zostaje stary:');
    expect(log[1]).toBe(`✅ Wygenerowano certyfikaty HTTPS w ${data()}`);
  },
);

test('zainstalowany program kopiuje dołączony certyfikat raz, a w pracy nad programem czyta go na miejscu', () => {
  breakLocalCa();
  putPair(shipped());
  const shippedCert = readFileSync(join(shipped(), 'cert.pem'), 'utf8');

  // With projectDir set, the shipped pair is read where it lies, and the next check confirms that
  // folder in the log.
  expect(loadHttpsCerts({ ...places(), projectDir: root }).options?.cert).toBe(shippedCert);
  expect(log.at(-1)).toBe(`✅ Certyfikaty HTTPS załadowane z ${shipped()}`);

  // Two starts on the same data folder: the first copies the pair, the second must find it already
  // there, so the copy message appears once.
  for (let start = 0; start < 2; start++) expect(loadHttpsCerts(places()).options?.cert).toBe(shippedCert);
  expect(log.filter((line) => line === `✅ Skopiowano certyfikaty HTTPS do ${data()}`)).toHaveLength(1);
  expect(log.at(-1)).toBe(`✅ Certyfikaty HTTPS załadowane z ${data()}`);
});

test('kończący się certyfikat ostrzega, ale działa', () => {
  breakLocalCa();
  putPair(data());
  const issued = Date.now();
  const warningAfter = (days: number) => {
    // Emptied on each call, so log[2] is the third line of this start alone, or undefined if there
    // is none.
    log = [];
    // Only Date is faked: the certificate stays the same and the day of the start moves.
    vi.useFakeTimers({ toFake: ['Date'], now: issued + days * 86_400_000 });
    expect(loadHttpsCerts(places()).options).not.toBeNull();
    return log[2];
  };
  expect(warningAfter(333)).toBeUndefined();
  // The certificate was made just before issued was read, so after 334 days slightly less than 31
  // remain, reported as 30. A day earlier it was slightly less than 32, still without a warning.
  expect(warningAfter(334)).toContain('⚠️ Certyfikat HTTPS wygasa za 30 dni (');
  // Even on day 366, past the end of validity, options must not be null.
  expect(warningAfter(366)).toContain('⚠️ Certyfikat HTTPS WYGASŁ (');
});

test.each([
  ['uszkodzone pliki', () => putPair(data()), () => writeFileSync(join(data(), 'cert.pem'), 'śmieci')],
  [
    'puste pliki i brak openssl',
    () => vi.stubEnv('PATH', root),
    () => {
      // The files exist but are empty, and PATH points to a folder without openssl, so no new pair
      // can be made.
      for (const name of ['key.pem', 'cert.pem']) writeFileSync(join(data(), name), '');
    },
  ],
])('%s: zostaje samo HTTP', (_what, prepare, spoil) => {
  breakLocalCa();
  // Order matters: the first case needs a valid pair on disk before spoil overwrites its
  // certificate.
  prepare();
  spoil();
  expect(loadHttpsCerts(places()).options).toBeNull();
  expect(log[1]).toContain('⚠️ HTTPS niedostępny:');
  // afterEach restores mocks and timers but not the environment, so PATH is put back here.
  vi.unstubAllEnvs();
});

test('adresy certyfikatu: z urzędem pobieranie, bez niego jasna odmowa', async () => {
  mkdirSync(places().pagesDir, { recursive: true });
  writeFileSync(join(places().pagesDir, 'certyfikat.html'), 'strona');
  const withCa = loadHttpsCerts(places());
  const { localCa } = withCa;

  // The same requests run twice, with the authority and with a copy of the result that lacks it.
  for (const certs of [withCa, { ...withCa, localCa: null }]) {
    const port = await listen(createHttpServer(express().use(certificateRoutes(certs, places()))));
    const ask = (address: string) => fetch(`http://127.0.0.1:${port}${address}`);

    expect(await (await ask('/certyfikat')).text()).toBe('strona');
    const status = await ask('/api/certyfikat');
    expect(status.headers.get('cache-control')).toBe('no-store');
    expect(await status.json()).toEqual(
      certs.localCa
        ? {
            available: true,
            httpsPort: 3443,
            fingerprint: localCa?.fingerprint,
            name: localCa?.caName,
            ips: localCa?.ips,
          }
        : { available: false },
    );

    for (const [file, type, fileName] of [
      ['tramvela-ca.crt', 'application/x-x509-ca-cert', 'Tramvela-Quiz-certyfikat.crt'],
      ['tramvela-ca.pem', 'application/x-pem-file', 'Tramvela-Quiz-certyfikat.pem'],
      ['tramvela.mobileconfig', 'application/x-apple-aspen-config', 'Tramvela-Quiz.mobileconfig'],
    ]) {
      const reply = await ask(`/certyfikat/${file}`);
      const body = Buffer.from(await reply.arrayBuffer());
      if (certs.localCa) {
        expect(reply.headers.get('content-type')).toBe(type);
        expect(reply.headers.get('content-disposition')).toBe(`attachment; filename="${fileName}"`);
        // A size check, so that an empty or cut-off download doesn't pass.
        expect(body.length).toBeGreaterThan(500);
        // Checked for all three formats, as only the public certificate may leave the computer.
        expect(body.toString()).not.toContain('PRIVATE KEY');
      } else {
        // Status and text are compared together, so a failure shows both.
        expect([reply.status, body.toString()]).toEqual([404, 'Brak certyfikatu']);
      }
    }
  }
});
