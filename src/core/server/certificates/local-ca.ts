/*
 * Keeps a certification authority and the server certificate it signs as PEM files in one folder,
 * reusing what is still valid and replacing the rest. `ensure` settles the authority first, then
 * the server key, and lets `refresh` issue the certificate if needed. The returned state is
 * changed in place, so whoever holds it sees new addresses and certificates. Each issue reads the
 * authority's key from disk, so that file must stay there while the program runs.
 */
import { createPrivateKey, X509Certificate } from 'node:crypto';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { hostname, networkInterfaces } from 'node:os';
import { join } from 'node:path';
import { writeWholeSync } from '../storage/json-file.ts';
import { daysLeft, issueCertificate, loadToolkit, makeKey } from './x509.ts';

const CA_DAYS = 3650;
/**
 * The authority is reused only with more than this left. Issued for 3650 days counted from
 * yesterday, it has 366 left after 3283 days and stays; a day later it has 365 and is replaced.
 */
const CA_REUSE_DAYS = 365;
/** Przeglądarki i Apple przyjmują certyfikaty serwerów ważne najwyżej około 13 miesięcy. */
const LEAF_DAYS = 397;
const RENEW_BEFORE_DAYS = 30;

const ORGANIZATION = 'Tramvela Quiz';
const OWN_NAME = 'tramvela.local';

const LOOPBACK = '127.0.0.1';
/** Rodzaje wpisów w liście nazw certyfikatu. */
const DNS_NAME = 2;
const IP_ADDRESS = 7;

interface CaFiles {
  readonly caKey: string;
  readonly caCert: string;
  readonly key: string;
  readonly cert: string;
}

export interface ServerPair {
  key: string;
  cert: string;
}

/** Urząd certyfikacji tej instalacji i certyfikat, który wystawił serwerowi. */
export interface LocalCaState extends ServerPair {
  dir: string;
  files: CaFiles;
  /** Adresy, dla których wystawiono obecny certyfikat. */
  ips: string[];
  caPem: string;
  caDer: Buffer;
  fingerprint: string;
  caName: string;
  /** Nowa para, gdy komputer dostał adres spoza certyfikatu; inaczej `null`. */
  refresh(): ServerPair | null;
}

/**
 * Zwraca urząd z folderu `dir`, a czego brakuje, tworzy. Urząd zostaje na lata, bo gospodarz
 * instaluje go na swoich urządzeniach; certyfikat serwera zmienia się z siecią.
 */
export function ensure(dir: string): LocalCaState {
  // Fails before any key is generated or file written when the toolkit is missing.
  loadToolkit();
  const files = {
    caKey: join(dir, 'tramvela-ca-key.pem'),
    caCert: join(dir, 'tramvela-ca.pem'),
    key: join(dir, 'tramvela-server-key.pem'),
    cert: join(dir, 'tramvela-server.pem'),
  };
  // Must run before the server certificate is read below: a new authority deletes the old one. The
  // server key is independent and survives the change.
  const caPem = storedCa(files) ?? createCa(files);
  const key = storedServerKey(files.key) ?? createKey(files.key);
  const ca = new X509Certificate(caPem);

  const state: LocalCaState = {
    dir,
    files,
    ips: localIps(),
    key,
    cert: readText(files.cert),
    caPem,
    caDer: ca.raw,
    fingerprint: ca.fingerprint256,
    caName: String(ca.toLegacyObject().subject.CN ?? ORGANIZATION),
    refresh() {
      const ips = localIps();
      if (!leafNeedsRenew(state, ips)) return null;
      const cert = makeLeaf(state, ips);
      // Memory is updated before the file, so a failed write still leaves a working pair to
      // return.
      state.cert = cert;
      state.ips = ips;
      try {
        writeWholeSync(files.cert, cert);
      } catch (error) {
        // Plik jest tylko po to, żeby następny start nie wystawiał certyfikatu od nowa.
        console.warn('⚠️ Certyfikat działa, ale się nie zapisał:', (error as Error).message);
      }
      return { key, cert };
    },
  };
  // Fills in the certificate on the first start and replaces an unsuitable one; a stored one that
  // fits is left as it is.
  state.refresh();
  return state;
}

const readText = (path: string) => (existsSync(path) ? readFileSync(path, 'utf8') : '');

/** Uszkodzony albo obcy plik to nie błąd: po prostu powstanie od nowa. */
function holds(check: () => boolean): boolean {
  try {
    return check();
  } catch {
    return false;
  }
}

function storedCa(files: CaFiles): string | null {
  const key = readText(files.caKey);
  const cert = readText(files.caCert);
  // Missing or damaged text makes the parsing throw, which `holds` turns into a plain no. The key
  // check matters because a key from another authority can be perfectly readable.
  const usable = holds(() => {
    const ca = new X509Certificate(cert);
    return ca.ca && ca.checkPrivateKey(createPrivateKey(key)) && daysLeft(ca) > CA_REUSE_DAYS;
  });
  return usable ? cert : null;
}

function createCa(files: CaFiles): string {
  const key = createKey(files.caKey);
  const cert = makeCa(key);
  writeWholeSync(files.caCert, cert);
  // Its signature came from the former authority; `force` allows for a first start, when there is
  // no such file.
  rmSync(files.cert, { force: true });
  return cert;
}

function storedServerKey(path: string): string | null {
  const key = readText(path);
  return holds(() => createPrivateKey(key).asymmetricKeyType === 'rsa') ? key : null;
}

function createKey(path: string): string {
  const key = makeKey();
  writeWholeSync(path, key, { ownerOnly: true });
  return key;
}

/**
 * A path length of 0 lets this authority sign server certificates but no further authorities.
 */
function makeCa(key: string): string {
  return issueCertificate({
    subject: {
      commonName: `Tramvela Quiz - certyfikat lokalny (${hostLabel()})`,
      organizationName: ORGANIZATION,
      organizationalUnitName: 'Siec lokalna na duvadoie',
    },
    key,
    days: CA_DAYS,
    extensions: [
      { name: 'basicConstraints', cA: true, pathLenConstraint: 0, critical: true },
      { name: 'keyUsage', keyCertSign: true, cRLSign: true, critical: true },
    ],
  });
}

function makeLeaf({ key, caPem, files }: LocalCaState, ips: string[]): string {
  return issueCertificate({
    subject: {
      commonName: ips.find((ip) => ip !== LOOPBACK) ?? 'localhost',
      organizationName: ORGANIZATION,
    },
    key,
    ca: { cert: caPem, key: readFileSync(files.caKey, 'utf8') },
    days: LEAF_DAYS,
    extensions: [
      { name: 'basicConstraints', cA: false, critical: true },
      { name: 'keyUsage', digitalSignature: true, keyEncipherment: true, critical: true },
      { name: 'extKeyUsage', serverAuth: true },
      {
        name: 'subjectAltName',
        altNames: [
          ...hostNames().map((value) => ({ type: DNS_NAME, value })),
          ...ips.map((ip) => ({ type: IP_ADDRESS, ip })),
        ],
      },
    ],
  });
}

/** Adres, którego komputer już nie ma, nie przeszkadza; zniknie przy następnym wystawieniu. */
function leafNeedsRenew({ cert, key, caPem }: LocalCaState, ips: string[]): boolean {
  // Any exception counts as a need to renew. `checkIssued` compares only metadata, which a
  // recreated authority may share with the old one, so `verify` tests the signature itself.
  return !holds(() => {
    const leaf = new X509Certificate(cert);
    const ca = new X509Certificate(caPem);
    return (
      leaf.checkIssued(ca) &&
      leaf.verify(ca.publicKey) &&
      leaf.checkPrivateKey(createPrivateKey(key)) &&
      daysLeft(leaf) >= RENEW_BEFORE_DAYS &&
      ips.every((ip) => leaf.checkIP(ip))
    );
  });
}

export function localIps(): string[] {
  const lan = Object.values(networkInterfaces())
    .flatMap((entries) => entries ?? [])
    .filter(({ family, internal }) => family === 'IPv4' && !internal);
  // Loopback is present even without a network. The order is textual and repeatable, which keeps
  // the choice of common name steady.
  return [...new Set([LOOPBACK, ...lan.map(({ address }) => address)])].sort();
}

const withoutLocal = (name: string) => name.replace(/\.local$/i, '');

function hostNames(): string[] {
  const own = withoutLocal(hostname());
  const names = ['localhost', OWN_NAME];
  // Only a plain DNS label is added: sala-2.local gives sala-2 and sala-2.local, while Łódź_Basi
  // adds nothing.
  if (/^[a-z0-9-]{1,63}$/i.test(own)) names.push(own, `${own}.local`);
  return [...new Set(names.map((name) => name.toLowerCase()))];
}

/** Nazwa komputera w nazwie urzędu: ta mieści 64 znaki, z czego 37 zajmuje stały tekst. */
function hostLabel(): string {
  // Decomposition splits off accents before non-ASCII characters are dropped, so Łódź_Basi becomes
  // odz_Basi; Ł has no decomposition and disappears whole.
  const ascii = hostname()
    .normalize('NFD')
    .replace(/[^ -~]/g, '');
  return withoutLocal(ascii).slice(0, 27) || 'komputer';
}
