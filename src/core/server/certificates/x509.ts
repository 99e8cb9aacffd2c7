import { createPublicKey, generateKeyPairSync, randomBytes, sign } from 'node:crypto';
import { createRequire } from 'node:module';
import type { pki } from 'node-forge';

const TOOLKIT = 'node-forge';
const DAY_MS = 86_400_000;
/** Nazwa komputera może mieć znaki, których nie ma w domyślnym typie tekstu. */
const UTF8_STRING: number = 12;

const load = createRequire(import.meta.url);

/** Bez tej biblioteki program ma działać dalej, więc nie wolno jej zwyczajnie zaimportować. */
export function loadToolkit(): typeof import('node-forge') {
  try {
    return load(TOOLKIT);
  } catch (cause) {
    throw new Error(`Brak biblioteki ${TOOLKIT}`, { cause });
  }
}

export function available(): boolean {
  try {
    loadToolkit();
    return true;
  } catch {
    return false;
  }
}

export const daysLeft = ({ validTo }: { validTo: string }) => (Date.parse(validTo) - Date.now()) / DAY_MS;

/** Klucz RSA jako PEM. Trwa to zauważalnie długo, więc tylko przy pierwszym starcie. */
export function makeKey(): string {
  return generateKeyPairSync('rsa', {
    modulusLength: 2048,
    privateKeyEncoding: { type: 'pkcs1', format: 'pem' },
    publicKeyEncoding: { type: 'spki', format: 'pem' },
  }).privateKey;
}

/** Klucze i certyfikaty są tu tekstem PEM. */
export interface CertificateOrder {
  subject: Readonly<Record<string, string>>;
  key: string;
  days: number;
  extensions: readonly object[];
  /** Urząd, który podpisuje; bez niego certyfikat podpisuje sam siebie. */
  ca?: { cert: string; key: string };
}

/** Wystawia certyfikat od ręki, bez obietnic: serwer jeszcze nie nasłuchuje albo właśnie trwa gra. */
export function issueCertificate({ subject, key, days, extensions, ca }: CertificateOrder): string {
  const { asn1, md, pki } = loadToolkit();
  const certificate = pki.createCertificate();
  const publicKey = createPublicKey(key).export({ type: 'spki', format: 'pem' }).toString();
  certificate.publicKey = pki.publicKeyFromPem(publicKey);
  // Pierwszy bajt 01: numer ma być zawsze dodatni.
  certificate.serialNumber = `01${randomBytes(15).toString('hex')}`;

  // Ważny od wczoraj, bo zegar telefonu może się spóźniać.
  const start = Date.now() - DAY_MS;
  certificate.validity.notBefore = new Date(start);
  certificate.validity.notAfter = new Date(start + days * DAY_MS);

  certificate.setSubject(
    Object.entries(subject).map(([name, value]) => ({ name, value, valueTagClass: UTF8_STRING })),
  );
  const issuer = ca ? pki.certificateFromPem(ca.cert) : certificate;
  certificate.setIssuer(issuer.subject.attributes);
  const keyIdentifier = pki.getPublicKeyFingerprint(issuer.publicKey).getBytes();
  certificate.setExtensions([
    ...extensions,
    { name: 'subjectKeyIdentifier' },
    ...(ca ? [{ name: 'authorityKeyIdentifier', keyIdentifier }] : []),
  ]);

  // Podpis liczy Node: biblioteka potrzebuje na to 50 ms, a przez ten czas stoi cała gra.
  const signer = {
    sign() {
      const body = Buffer.from(asn1.toDer(certificate.tbsCertificate).getBytes(), 'latin1');
      return sign('sha256', body, ca?.key ?? key).toString('latin1');
    },
  };
  certificate.sign(signer as unknown as pki.rsa.PrivateKey, md.sha256.create());
  return pki.certificateToPem(certificate).replaceAll('\r\n', '\n');
}
