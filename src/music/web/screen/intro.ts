import { html, nothing } from 'lit';
import type { MusicAudioMode } from '../../../core/common/views.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { toggleFullScreen } from '../../../ui/web/full-screen.ts';
import { fullScreenIcon } from '../../../ui/web/full-screen-icon.ts';
import { apiOf, type MusicGameInfo } from '../../common/games.ts';
import { askQuietly } from '../ask.ts';
import { leaveEditor } from '../editor/page.ts';

interface Code {
  url: string;
  qrCode: string;
}

interface Commands {
  redraw(): void;
  edit(): void;
  start(): unknown;
  stop(): unknown;
}

const PANEL_LEAD = 'Zeskanuj QR – panel na telefonie. Ostatnie ustawienia zostaną użyte.';
const SAME_NETWORK = 'Telefon i komputer w tej samej sieci.';

const INTROS: Record<MusicAudioMode, { icon: string; lead: unknown; lte?: true }> = {
  sampler: { icon: '🎛️', lead: PANEL_LEAD },
  orvessa: { icon: '🥁', lead: PANEL_LEAD, lte: true },
  spiewaj: {
    icon: '🎤',
    lead: 'Zeskanuj QR – lista na telefonie. Ostatnie ustawienia zostaną użyte.',
    lte: true,
  },
  bitwa: {
    icon: '🎤',
    lead: html`Zeskanuj QR – lista na telefonie. Domyślnie załadowane: <b>Panie VS Panowie</b>. Zmień listę w Edytorze.`,
    lte: true,
  },
  kolvator: {
    icon: '🎵',
    lead: 'Panel na telefonie: muzyka do tańca, regulacja głośności. Animator na parkiecie – odpal zdalnie, wyreguluj, poprowadź taniec.',
  },
};

const picture = (code: Code | undefined, alt: string) =>
  code
    ? html`<img src=${code.qrCode} alt=${alt} width="280" height="280"><small>${code.url}</small>`
    : nothing;

/** Kody, którymi telefon otwiera pulpit gry, i jej włącznik. */
export function createIntro(
  game: MusicGameInfo,
  connection: Connection,
  { redraw, edit, start, stop }: Commands,
) {
  const { icon, lead, lte } = INTROS[game.mode];
  /** Listę otwartą w edytorze w trakcie gry włącza dopiero „Start”. */
  const hasLists = game.mode !== 'sampler' && game.mode !== 'orvessa';
  let local: Code | undefined;
  let tunnel: Code | undefined;
  let tunnelStatus = '';

  async function loadQRData() {
    const code = (mode: string) => askQuietly<Code>('GET', `${apiOf(game)}/phone-qr?mode=${mode}`);
    local = (await code('local')) ?? local;
    const info = await askQuietly<{ pinggyAvailable: boolean }>('GET', `${apiOf(game)}/connection-info`);
    tunnel = info?.pinggyAvailable ? await code('pinggy') : undefined;
    setStatus(tunnel ? '' : tunnelStatus);
  }

  function setStatus(text: string) {
    tunnelStatus = text;
    redraw();
  }

  function startTunnel() {
    if (connection.send('admin_start_tunnel')) setStatus('Uruchamianie tunelu...');
  }

  connection.on('tunnel_started', loadQRData);
  connection.on('tunnel_error', ({ message }) => setStatus(message || 'Błąd tunelu'));

  const localBox = () => html`
    <section class="card">
      <h2>${lte ? '1. Sieć lokalna (Wi‑Fi)' : 'Wi‑Fi (sieć lokalna)'}</h2>
      <p class="muted small">
        ${SAME_NETWORK} ${lte ? '' : 'Narzędzie wielokrotnego użytku – po przerwie otwórz stronę ponownie.'}
      </p>
      ${picture(local, 'QR lokalna')}
    </section>`;

  const tunnelBox = () => html`
    <b>LUB</b>
    <section class="card">
      <h2>2. LTE (sieć komórkowa)</h2>
      <p class="muted small">Telefon przez LTE/4G. Kliknij „Sterowanie LTE” aby uruchomić tunel.</p>
      <p class="muted small">⏱️ Tunel ok. 60 min.</p>
      ${tunnel ? picture(tunnel, 'QR LTE') : html`<button type="button" class="button" @click=${startTunnel}>🌐 Sterowanie LTE</button>`}
      <p role="status">${tunnelStatus}</p>
    </section>`;

  const view = (active: boolean) => html`
    <main class="intro">
      <h1>${icon} ${game.name}</h1>
      <p>${lead}</p>
      <div class="codes">${localBox()} ${lte ? tunnelBox() : nothing}</div>
      <footer class="commands">
        <button type="button" class="button ${active ? 'danger' : 'main'}" @click=${active ? stop : start}>
          ${active ? '⏹️ Stop' : '▶️ Start'}
        </button>
        ${active && hasLists ? html`<button type="button" class="button" @click=${start}>▶️ Start</button>` : nothing}
        <button type="button" class="button" @click=${edit}>✏️ Edytor</button>
        <button type="button" class="button" title="Pełny ekran" @click=${toggleFullScreen}>${fullScreenIcon}&nbsp;PEŁNY EKRAN</button>
        <button type="button" class="button quiet" title="Wróć do wyboru trybu" @click=${leaveEditor}>← Wróć</button>
      </footer>
    </main>`;

  return { loadQRData, view };
}
