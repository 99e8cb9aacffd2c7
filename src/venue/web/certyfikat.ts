/*
 * Helps a guest make this device accept the program's certificate. It opens the guide for the
 * detected system at once, then asks the program for the certificate's status and, on plain HTTP,
 * probes the HTTPS port. Each outcome ends in one status card, with advice added when the program
 * is unreachable or has no certificate.
 */
import { byId } from '../../ui/web/dom.ts';
import { reachesHttps } from '../../ui/web/https-trust.ts';
import '../../ui/web/admin-key.ts';
import type { CertificateStatus } from '../../core/common/certificate-status.ts';

const PROBE_MS = 6000;

function ownSystem(): string {
  const agent = navigator.userAgent;
  // iPad przedstawia się jako Mac, ale ma dotyk.
  if (/iPhone|iPad|iPod/.test(agent) || (/Macintosh/.test(agent) && 'ontouchend' in document)) return 'ios';
  if (/Android/.test(agent)) return 'android';
  if (/Mac OS X|Macintosh/.test(agent)) return 'mac';
  // Systems not recognised, such as desktop Linux, get the Android guide.
  return /Windows/.test(agent) ? 'windows' : 'android';
}

const tabs = document.querySelectorAll<HTMLButtonElement>('.tabs button');

function showGuide(system?: string): void {
  for (const tab of tabs) {
    const chosen = tab.dataset.system === system;
    tab.setAttribute('aria-pressed', String(chosen));
    // A tab's data-system is also the id of its guide section, so the two must match in the page.
    byId(tab.dataset.system as string).hidden = !chosen;
  }
}

function showStatus(text: string, look: 'ok' | 'wait' | 'alarm', ...more: Node[]): void {
  const status = byId('status');
  // Setting the text removes earlier children, so the extra nodes must be added after it.
  status.textContent = text;
  status.append(...more);
  status.className = `card trust ${look}`;
}

function advise(text: string): void {
  byId('advice').textContent = text;
  byId('advice').hidden = false;
}

/**
 * A probe still silent after 6 s counts as false; it is not cancelled, its late result is just
 * ignored.
 */
const isTrusted = (port: number) =>
  Promise.race([reachesHttps(port), new Promise<boolean>((decide) => setTimeout(decide, PROBE_MS, false))]);

async function askProgram(): Promise<CertificateStatus> {
  const reply = await fetch('/api/certyfikat', { cache: 'no-store' });
  // fetch does not reject on an error status, so throwing here leads it to the same message as a
  // lost connection.
  if (!reply.ok) throw new Error(`Status ${reply.status}`);
  return reply.json();
}

async function checkTrust(): Promise<void> {
  let certificate: CertificateStatus;
  try {
    certificate = await askProgram();
  } catch {
    showStatus('Nie udało się połączyć z programem.', 'alarm');
    advise('Sprawdź, czy to urządzenie jest w tej samej sieci co komputer z programem, i odśwież stronę.');
    return;
  }
  if (!certificate.available) {
    showStatus('Certyfikat lokalny nie jest dostępny w tej wersji programu.', 'alarm');
    advise('Panel działa bez niego pod zwykłym adresem HTTP, ale ekran może gasnąć.');
    // Without an address the links stay readable but lead nowhere.
    for (const download of document.querySelectorAll('.guide a')) download.removeAttribute('href');
    return;
  }

  const code = document.createElement('code');
  code.textContent = certificate.fingerprint;
  // append keeps what is already there, so a second run on the same page would show the
  // fingerprint twice.
  byId('fingerprint').append('Odcisk certyfikatu (SHA-256): ', code);

  if (location.protocol === 'https:') {
    showStatus(
      '✅ To urządzenie ufa programowi — ta strona otworzyła się przez HTTPS bez ostrzeżenia.',
      'ok',
    );
    return;
  }
  const httpsOrigin = `https://${location.hostname}:${certificate.httpsPort}`;
  if (await isTrusted(certificate.httpsPort)) {
    const panel = document.createElement('a');
    panel.href = `${httpsOrigin}/admin-pwa.html`;
    panel.className = 'button main';
    panel.textContent = 'Otwórz panel (HTTPS)';
    showStatus('✅ To urządzenie już ufa programowi. ', 'ok', panel);
  } else {
    showStatus('⚠️ To urządzenie jeszcze nie ufa programowi — wykonaj kroki poniżej (raz).', 'wait');
  }
}

for (const tab of tabs) tab.addEventListener('click', () => showGuide(tab.dataset.system));
// Comes before the check, so the instructions do not wait for the network.
showGuide(ownSystem());
void checkTrust();
