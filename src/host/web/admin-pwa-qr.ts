/*
 * Fetches the panel's address and QR code from the server and draws the whole page from the reply.
 * load draws a waiting text first and then either the code or an error, each time through draw,
 * which renders into the same body. The badge, the advice and the certificate block all depend on
 * isHttps, so they cannot contradict each other.
 */
import '../../ui/web/admin-key.ts';
import { html, nothing, render } from 'lit';
import type { AdminPwaQrInfo } from '../../core/common/joining.ts';

/**
 * Every field is optional because an error reply has the same type; this is why the functions
 * below supply fallbacks.
 */
type Reply = Partial<AdminPwaQrInfo> & { error?: string };

/** Klucz siedzi w kodzie; napisany na ekranie trafiłby na czyjeś zdjęcie. */
const printed = (url = '') => url.replace(/#.*/, '');

const isHttps = ({ httpsAvailable, protocol }: Reply) => httpsAvailable === true && protocol === 'https';

function badge(reply: Reply) {
  if (!isHttps(reply)) return html`<p class="status alarm">HTTP — ekran może gasnąć</p>`;
  const port = /:(\d+)/.exec(reply.url ?? '')?.[1] ?? '3443';
  return html`<p class="status ok">HTTPS · port ${port}</p>`;
}

/**
 * HTTP comes first because certificate advice would be useless there. After that, localCa decides
 * between installing the certificate once and accepting a warning.
 */
function note(reply: Reply) {
  if (!isHttps(reply)) {
    const expired = reply.certExpired ? ' Certyfikat HTTPS wygasł — wygeneruj nowy w folderze certs/.' : '';
    return `Kod QR wskazuje HTTP, bo serwer HTTPS nie wystartował. Zrestartuj aplikację.${expired}`;
  }
  if (reply.localCa) {
    return 'Dzięki HTTPS ekran nie gaśnie podczas prowadzenia. Jeśli telefon pokazuje ostrzeżenie o certyfikacie — zainstaluj go raz (kod niżej).';
  }
  return html`Po zeskanowaniu telefon może poprosić o <b>zaakceptowanie certyfikatu</b> (bezpieczne w sieci lokalnej). Dzięki HTTPS ekran nie będzie gasnął podczas prowadzenia.`;
}

const certificate = ({ certQr, certUrl }: Reply) => html`
  <section class="card certificate">
    <p><b>Pierwszy raz na tym telefonie lub tablecie?</b></p>
    <p class="muted">Zeskanuj najpierw ten kod i zainstaluj certyfikat programu — jeden raz, ok. 2 minuty. Potem panel otwiera się bez ostrzeżenia „Zaawansowane → Przejdź dalej”, w każdej sieci.</p>
    <img src=${certQr ?? ''} alt="QR certyfikatu">
    <p class="small">${certUrl ?? ''}</p>
  </section>`;

/** Strona startowa otwiera kod w osobnym oknie. Druga taka strona myliłaby: zamknięcie pierwszej kończy program. */
function goBack(event: Event) {
  // The link works normally if this window has its own history or was not opened from the start
  // page; only a fresh window coming from there is closed.
  if (history.length > 1 || document.referrer !== `${location.origin}/start.html`) return;
  event.preventDefault();
  window.close();
}

function draw(box: unknown, reply?: Reply) {
  // The check for undefined also lets the compiler accept reply in the certificate call below. A
  // certificate code alone is not enough, HTTPS must be running.
  const withCertificate = reply !== undefined && isHttps(reply) && Boolean(reply.certQr);
  render(
    html`
      <main class=${withCertificate ? 'two' : ''}>
        <a class="button quiet back" href="/start.html" @click=${goBack}>← Powrót do wyboru trybu</a>
        <h1>📱 Panel na telefonie</h1>
        <p class="muted">Zeskanuj kod QR telefonem, aby otworzyć panel sterowania na urządzeniu mobilnym.</p>
        ${reply ? badge(reply) : nothing}
        ${reply ? html`<p class="small">${note(reply)}</p>` : nothing}
        <div class="code" role="status">${box}</div>
        <p class="address">${printed(reply?.url)}</p>
        ${withCertificate ? certificate(reply) : nothing}
      </main>`,
    document.body,
  );
}

const trouble = (text: string) => html`<p class="alarm">${text}</p>`;

/**
 * The status code is not examined. An error sent as JSON shows its own text through the missing
 * qrCode, while a body that is not JSON makes json() throw and ends in the catch, like a lost
 * connection.
 */
async function load() {
  draw('Ładowanie QR…');
  try {
    const reply: Reply = await (await fetch('/api/admin-pwa-qr')).json();
    if (reply.qrCode) draw(html`<img src=${reply.qrCode} alt="QR">`, reply);
    else draw(trouble(reply.error || 'Błąd generowania QR'));
  } catch (error) {
    draw(trouble(`Błąd połączenia: ${(error as Error).message || 'Nieznany'}`));
  }
}

void load();
