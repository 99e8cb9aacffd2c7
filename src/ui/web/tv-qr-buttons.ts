/*
 * Draws the switches for the codes on the TV and sends the host's clicks to the server. mount
 * keeps the latest state, problem and waiting flag for one box, and messages from the connection
 * update them and redraw. A click doesn't flip a button by itself; that happens when the next
 * tv_qr_state arrives.
 */
import './tv-qr-buttons.css';
import { html, nothing, render } from 'lit';
import type { TvQrKey, TvQrProblemPayload, TvQrState } from '../../core/common/joining.ts';
import type { Connection } from './connection.ts';
import { settles } from './settles.ts';

declare global {
  interface Window {
    /** Panel na telefonie: przechodzi na kartę z siecią dla gości. Wołają ją też panele w jego ramkach. */
    pwaOpenWifiSettings?: () => void;
  }
}

const PROBLEM_MS = 15_000;

/**
 * The order here gives the numbers on the buttons. off is the small text while a code is hidden,
 * and onTv names the code in the line below.
 */
const BUTTONS: readonly { key: TvQrKey; title: string; off: string; onTv: (state: TvQrState) => string }[] = [
  { key: 'wifi', title: 'Wi‑Fi', off: 'sieć z hasłem', onTv: ({ ssid }) => `sieć Wi‑Fi „${ssid}”` },
  { key: 'local', title: 'Gra w Wi‑Fi', off: 'sieć na sali', onTv: () => 'gra w Wi‑Fi' },
  { key: 'tunnel', title: 'LTE', off: 'internet w telefonie', onTv: () => 'gra przez LTE' },
];

interface Problem extends Partial<TvQrProblemPayload> {
  at: number;
}

/** Trzy przełączniki kodów na telewizorze. Wyglądają tak, jak mówi serwer, więc na każdym panelu tak samo. */
function mount(box: HTMLElement, connection: Connection): void {
  let state: TvQrState | undefined;
  let problem: Problem | undefined;
  let waits = false;

  const toggle = (key: TvQrKey) => {
    // Asks for the opposite of the last known state. An older problem is forgotten only when send
    // reports success.
    if (connection.send('tv_qr_toggle', { key, on: !state?.show[key] })) problem = undefined;
  };
  const draw = () => render(buttons(state, problem, toggle, waits), box);

  connection.on('tv_qr_state', (next) => {
    state = next;
    // No timer removes a problem; its age is checked when a state arrives. One noted at 20 000 ms
    // survives a state at 30 000 and goes with one at 35 000.
    if (problem && performance.now() - problem.at >= PROBLEM_MS) problem = undefined;
    draw();
  });
  connection.on('tv_qr_problem', (next: TvQrProblemPayload | undefined) => {
    if (!next) return;
    problem = { ...next, at: performance.now() };
    draw();
  });
  connection.on('tv_takes_codes', (takes) => {
    waits = !takes;
    draw();
  });
  // Asking on every connection also catches changes made while this panel was offline.
  connection.onConnect(() => connection.send('tv_qr_get'));
  draw();
}

/**
 * Tries the top window first, then this one, and loads the panel's page only if neither has the
 * function. Reading the property from a top window of another origin throws, and the catch lets
 * the search go on.
 */
function openWifiSettings(): void {
  let open: (() => void) | undefined;
  try {
    open = window.top?.pwaOpenWifiSettings;
  } catch {
    // Okno z innego adresu nie da się zapytać.
  }
  open ??= window.pwaOpenWifiSettings;
  if (open) open();
  else location.href = '/admin-pwa.html#ust-wifi';
}

export const TvQrButtons = { mount, openWifiSettings };

function buttons(
  state: TvQrState | undefined,
  problem: Problem | undefined,
  toggle: (key: TvQrKey) => void,
  waits: boolean,
) {
  // While the tunnel starts, its button shows as busy and not pressed, even if show already has it
  // on. Until the first state arrives all buttons are disabled. A problem takes the place of the
  // state line.
  return html`
    <div class="tv-qr-buttons">
      ${BUTTONS.map(({ key, title, off }, index) => {
        const busy = key === 'tunnel' && state?.tunnelStarting === true;
        const on = !busy && state?.show[key] === true;
        const idle = (key === 'wifi' && state?.ssid) || off;
        return html`
          <button type="button" class="button ${busy ? 'busy' : ''}" aria-pressed=${on} ?disabled=${!state} ${settles(state?.show[key] === true)} @click=${() => toggle(key)}>
            <b>${index + 1}</b><span>${title}</span>
            <small>${busy ? 'łączę… do minuty' : on ? (waits ? 'czeka' : 'na TV') : idle}</small>
          </button>`;
      })}
    </div>
    ${problem ? problemLine(problem) : stateLine(state, waits)}
    ${state?.noNetwork && state.show.local ? NO_NETWORK : nothing}`;
}

const NO_NETWORK = html`
  <p class="tv-qr-no-network">Komputer nie jest w żadnej sieci, więc kod gry nie zadziała. Połącz go z Wi‑Fi na sali – kod zmieni się sam.</p>`;

function problemLine({ code, message }: Problem) {
  // Only these two codes can be solved in the Wi‑Fi settings, so they get a warning with a button
  // there; others are shown as errors.
  const settings = code === 'no_wifi' || code === 'no_password';
  return html`
    <p role="status" class=${settings ? 'warn' : 'err'}>
      ${message || 'Coś poszło nie tak.'}
      ${
        settings
          ? html`<button type="button" @click=${openWifiSettings}>Przejdź do ustawień Wi‑Fi →</button>`
          : nothing
      }
    </p>`;
}

function stateLine(state: TvQrState | undefined, waits: boolean) {
  // A starting tunnel comes first and hides the list of other codes.
  if (state?.tunnelStarting) {
    return html`
      <p role="status" class="warn">Uruchamiam połączenie LTE… zwykle kilka sekund, przy słabym zasięgu do minuty.</p>`;
  }
  // With wifi and tunnel on and the network named Sala, this gives „sieć Wi‑Fi „Sala”” and „gra
  // przez LTE”, joined below with a dot.
  const shown = state ? BUTTONS.filter(({ key }) => state.show[key]).map(({ onTv }) => onTv(state)) : [];
  if (shown.length && waits) {
    return html`<p role="status" class="warn">Kod pokaże się, gdy na TV będzie początek gry albo przerwa.</p>`;
  }
  return html`
    <p role="status">${
      shown.length
        ? `Na TV: ${shown.join(' · ')}. Drugie kliknięcie chowa kod.`
        : 'Kliknij, żeby pokazać kod na TV. Drugie kliknięcie go chowa.'
    }</p>`;
}
