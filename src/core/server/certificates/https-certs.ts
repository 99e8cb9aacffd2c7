/*
 * Chooses the key and certificate HTTPS starts with and tells how long the certificate is valid. A
 * local CA in the data directory comes first; its pair can be replaced on a running server when
 * the network changes. Without it, a stored pair is used, and a self-signed one is made when its
 * files are missing or empty. If that fails as well, the pair is null and a warning is logged, so
 * the program can go on with HTTP.
 */
import { execFileSync } from 'node:child_process';
import { X509Certificate } from 'node:crypto';
import { mkdirSync, readFileSync, statSync } from 'node:fs';
import type { Server } from 'node:https';
import { join } from 'node:path';
import { createSecureContext } from 'node:tls';
import type { Network } from '../network/network.ts';
import { writeWholeSync } from '../storage/json-file.ts';
import type { Places } from '../storage/places.ts';
import { ensure, type LocalCaState, type ServerPair } from './local-ca.ts';
import { available, daysLeft, issueCertificate, makeKey } from './x509.ts';

const REFRESH_MS = 30_000;
const WARN_DAYS = 30;

/**
 * A snapshot: `expired` is worked out when the object is made, so a kept copy goes stale.
 */
export interface CertMeta {
  validTo: string;
  expired: boolean;
}

/** Certyfikat, z którym rusza HTTPS; bez niego (`options` puste) zostaje samo HTTP. */
export interface HttpsCerts {
  options: ServerPair | null;
  localCa: LocalCaState | null;
  getHttpsCertMeta(): CertMeta | null;
  /**
   * Pilnuje, by certyfikat nadążał za siecią. Woła się, zanim o zmianę adresu poproszą kody: telefon
   * z nowym kodem ma zastać nowy certyfikat. Zwraca zatrzymanie.
   */
  startRefresh(httpsServer: Server, network: Pick<Network, 'onAddressChange'>): () => void;
}

interface CertsPaths {
  dir: string;
  keyPath: string;
  certPath: string;
}

const pairIn = (dir: string): CertsPaths => ({
  dir,
  keyPath: join(dir, 'key.pem'),
  certPath: join(dir, 'cert.pem'),
});
/** Na pełnym dysku zostają po certyfikacie puste pliki. */
const isComplete = ({ keyPath, certPath }: CertsPaths) =>
  [keyPath, certPath].every((path) => statSync(path, { throwIfNoEntry: false })?.size);

export function loadHttpsCerts(places: Places): HttpsCerts {
  const localCa = loadLocalCa(join(places.dataDir, 'certs'));
  if (localCa) {
    const { key, cert } = localCa;
    return {
      options: { key, cert },
      localCa,
      // Reads the certificate from the shared state on each call, because a refresh replaces it
      // there; the pair in `options` stays the one from the start.
      getHttpsCertMeta: () => certMeta(localCa.cert),
      startRefresh: (httpsServer, network) => startRefresh(localCa, httpsServer, network),
    };
  }
  const paths = resolveCertsPaths(places);
  return {
    options: loadStoredPair(paths),
    localCa: null,
    getHttpsCertMeta: () => readCertMeta(paths.certPath),
    // A stored pair does not follow the network, but callers still get a stop function and need
    // not tell the two cases apart.
    startRefresh: () => () => {},
  };
}

/**
 * Null means either no toolkit or a failed `ensure`; both send the caller on to the stored pair.
 */
function loadLocalCa(dir: string): LocalCaState | null {
  if (!available()) return null;
  try {
    const localCa = ensure(dir);
    console.log(`✅ HTTPS: certyfikat lokalny Tramvela Quiz dla ${localCa.ips.join(', ')} (${dir})`);
    return localCa;
  } catch (error) {
    console.warn('⚠️ Certyfikat lokalny niedostępny — zostaje stary:', (error as Error).message);
    return null;
  }
}

/** Gdzie szukać plików certyfikatu, gdy nie ma lokalnego urzędu. */
export function resolveCertsPaths({ appDir, dataDir, projectDir }: Places): CertsPaths {
  const shipped = pairIn(join(appDir, 'certs'));
  const own = pairIn(join(dataDir, 'certs'));
  // The data directory is returned even when it holds no pair yet, since `loadStoredPair` creates
  // one there.
  if (!isComplete(shipped)) return own;
  if (projectDir) return shipped;
  // Folder zainstalowanego programu bywa tylko do odczytu, a certyfikat trzeba czasem wymienić.
  if (!isComplete(own)) copyPair(shipped, own);
  return own;
}

function copyPair(from: CertsPaths, to: CertsPaths): void {
  try {
    writePair(to, { key: readFileSync(from.keyPath, 'utf8'), cert: readFileSync(from.certPath, 'utf8') });
    console.log('✅ Skopiowano certyfikaty HTTPS do', to.dir);
  } catch (error) {
    console.warn('⚠️ Nie udało się skopiować certów do katalogu danych:', (error as Error).message);
  }
}

function writePair({ keyPath, certPath }: CertsPaths, { key, cert }: ServerPair): void {
  writeWholeSync(keyPath, key, { ownerOnly: true });
  writeWholeSync(certPath, cert);
}

function loadStoredPair(paths: CertsPaths): ServerPair | null {
  try {
    // Remembered before anything is generated, because it later picks the log message and limits
    // the expiry warning to pairs that were already there.
    const stored = isComplete(paths);
    if (!stored) makeSelfSigned(paths);
    // The second look catches a generator that finished but left a file missing or empty.
    if (!isComplete(paths)) throw new Error('nie ma gdzie zapisać certyfikatu');
    const pair = { key: readFileSync(paths.keyPath, 'utf8'), cert: readFileSync(paths.certPath, 'utf8') };
    // Uszkodzona para wychodzi na jaw tutaj, a nie przy tworzeniu serwera, które przerwałoby start.
    createSecureContext(pair);
    console.log(
      stored ? '✅ Certyfikaty HTTPS załadowane z' : '✅ Wygenerowano certyfikaty HTTPS w',
      paths.dir,
    );
    if (stored) warnBeforeExpiry(paths.certPath);
    return pair;
  } catch (error) {
    console.warn('⚠️ HTTPS niedostępny:', (error as Error).message);
    console.warn(
      '   Wake Lock w admin PWA / Familiada wymaga HTTPS. QR panelu na telefonie użyje wtedy HTTP (ekran może gasnąć).',
    );
    return null;
  }
}

function warnBeforeExpiry(certPath: string): void {
  const meta = readCertMeta(certPath);
  if (!meta) return;
  if (meta.expired) {
    console.warn(
      `⚠️ Certyfikat HTTPS WYGASŁ (${meta.validTo}) — telefony na HTTPS mogą odrzucać połączenie; Wake Lock nie zadziała. Wygeneruj nowy cert w certs/.`,
    );
    return;
  }
  // Rounded down, so 30.9 days left warns as 30, while 31.0 days stays silent.
  const days = Math.floor(daysLeft(meta));
  if (days <= WARN_DAYS) console.warn(`⚠️ Certyfikat HTTPS wygasa za ${days} dni (${meta.validTo})`);
}

function makeSelfSigned(paths: CertsPaths): void {
  // Windows gets its pair from the in-process toolkit, so no openssl program is needed there; if
  // the toolkit is missing, this throws and `loadStoredPair` reports it.
  if (process.platform === 'win32') {
    const key = makeKey();
    const cert = issueCertificate({ subject: { commonName: 'localhost' }, key, days: 365, extensions: [] });
    writePair(paths, { key, cert });
    return;
  }
  mkdirSync(paths.dir, { recursive: true });
  const request = ['req', '-x509', '-newkey', 'rsa:2048', '-nodes', '-sha256', '-subj', '/CN=localhost'];
  const output = ['-keyout', paths.keyPath, '-out', paths.certPath, '-days', '365'];
  // Nie każdy openssl sam zamyka plik z kluczem przed innymi.
  const previous = process.umask(0o077);
  try {
    execFileSync('openssl', [...request, ...output], { stdio: 'pipe' });
  } finally {
    // The umask belongs to the whole process, so it has to return even after a failed openssl run;
    // otherwise later files would be closed to other users too.
    process.umask(previous);
  }
}

function readCertMeta(certPath: string): CertMeta | null {
  try {
    return certMeta(readFileSync(certPath));
  } catch {
    return null;
  }
}

function certMeta(cert: string | Buffer): CertMeta | null {
  try {
    const { validTo } = new X509Certificate(cert);
    return { validTo, expired: Date.parse(validTo) < Date.now() };
  } catch {
    return null;
  }
}

function startRefresh(
  localCa: LocalCaState,
  httpsServer: Server,
  network: Pick<Network, 'onAddressChange'>,
): () => void {
  const refresh = () => {
    try {
      const pair = localCa.refresh();
      // Null means the present certificate still fits, so the server keeps its context.
      if (!pair) return;
      // New connections get the new pair, while those already open carry on undisturbed.
      httpsServer.setSecureContext(pair);
      console.log(`🔐 Nowe IP — certyfikat HTTPS odświeżony: ${localCa.ips.join(', ')}`);
    } catch (error) {
      console.warn('⚠️ Odświeżenie certyfikatu:', (error as Error).message);
    }
  };
  network.onAddressChange(refresh);
  // The timer also covers what no address change announces, such as a certificate coming close to
  // its end.
  const timer = setInterval(refresh, REFRESH_MS);
  // Without this the timer alone would keep the process alive.
  timer.unref();
  return () => clearInterval(timer);
}
