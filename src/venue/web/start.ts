import { html, nothing, render } from 'lit';
import { toDataURL } from 'qrcode';

interface ServerInfo {
  ip: string;
  http: { port: number };
}

interface Start {
  server: 'unknown' | 'running' | 'silent';
  version: string;
  /** Adres strony certyfikatu, który otworzy telefon w tym samym Wi-Fi; pusty, gdy nie da się go podać. */
  phoneAddress: string;
  phoneCode: string;
}

const state: Start = { server: 'unknown', version: '', phoneAddress: '', phoneCode: '' };

const isLocal = (host: string) => /^(localhost|127\..*|\[::1\])$/.test(host);

async function ask<T>(path: string): Promise<T | undefined> {
  const response = await fetch(path, { cache: 'no-store', signal: AbortSignal.timeout(4000) });
  return response.ok ? response.json() : undefined;
}

async function findPhoneAddress(): Promise<string> {
  const info = await ask<ServerInfo>('/api/server-info');
  if (info) return isLocal(info.ip) ? '' : `http://${info.ip}:${info.http.port}/certyfikat`;
  return isLocal(location.hostname) ? '' : `${location.origin}/certyfikat`;
}

/** Pyta serwer, czy działa; gdy wrócił po przerwie, mógł dostać inny adres. */
async function check() {
  try {
    const reply = await ask<{ version: string }>('/api/version');
    state.version = reply?.version ?? '';
    if (state.server !== 'running') {
      state.phoneAddress = await findPhoneAddress();
      state.phoneCode =
        state.phoneAddress && (await toDataURL(state.phoneAddress, { width: 440, margin: 0 }));
    }
    state.server = 'running';
  } catch {
    state.server = 'silent';
  }
  draw();
  setTimeout(check, 4000);
}

const greeting = {
  unknown: html`
    <p class="status wait">Łączę się z programem…</p>`,
  running: html`
    <p class="status ok">Program działa</p>
    <h1>Ten laptop prowadzi imprezę.</h1>
    <p class="muted">Telefony gości łączą się z nim przez Wi‑Fi. Internet nie jest potrzebny.</p>`,
  silent: html`
    <p class="status alarm">Program nie odpowiada</p>
    <h1>Światła zgasły.</h1>
    <p class="muted">Uruchom program jeszcze raz na tym laptopie. Ta strona sama się z nim połączy.</p>`,
};

function ticket({ phoneAddress, phoneCode }: Start) {
  return html`
    <section class="ticket">
      <h2>Twój telefon</h2>
      <p>
        Zainstaluj na nim certyfikat programu: raz, około 2 minut.
        Potem strony z tego laptopa otwierają się bez ostrzeżeń.
      </p>
      ${phoneAddress ? phoneCard(phoneAddress, phoneCode) : nothing}
      <a class="button main" href="/certyfikat">Jak zainstalować certyfikat</a>
    </section>`;
}

function phoneCard(address: string, code: string) {
  return html`
    <div class="scan">
      <img src=${code} alt="Kod QR strony certyfikatu">
      <p>Połącz telefon z tym samym Wi‑Fi co laptop i zeskanuj kod albo wpisz adres:</p>
      <b>${address.replace('http://', '')}</b>
    </div>`;
}

function draw() {
  document.body.classList.toggle('dark', state.server === 'silent');
  render(
    html`
      <main>
        <header>
          <img class="logo" src="/img/logo_tramvela.png" alt="Tramvela Quiz" width="1200" height="274">
          ${greeting[state.server]}
        </header>
        ${state.server === 'running' ? ticket(state) : nothing}
      </main>
      <footer class="small muted">Tramvela Quiz ${state.version && `v${state.version}`}</footer>`,
    document.body,
  );
}

draw();
check();
