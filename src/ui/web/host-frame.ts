import './host-frame.css';
import { html, render } from 'lit';
import { memory } from './memory.ts';
import { watchGestures } from './panel-gestures.ts';

/**
 * Każdy panel prowadzącego i każdy pulpit gry muzycznej na telefonie importuje ten plik jako pierwszy:
 * trzyma wspólną wielkość czcionki i rozpoznaje, że panel stoi w ramce panelu na telefonie
 * (`tvl-in-pwa` na `html`; co ma wtedy zniknąć, dostaje klasę `own-window`).
 */

type FontMode = 'normal' | 'large';

const STORED = 'tramvelaAdminFont';
const OLD_STORED = 'adminFontSize';
const PHONE_PANEL = '/admin-pwa.html';

const pathOf = (place: Location) => place.pathname.replace(/\/+$/, '') || '/';
export const isMainAdminPwa = (): boolean => pathOf(location) === PHONE_PANEL;

export const readMode = (): FontMode =>
  (memory.read(STORED) || memory.read(OLD_STORED)) === 'large' ? 'large' : 'normal';

export function applyMode(wanted: unknown): void {
  const mode: FontMode = wanted === 'large' ? 'large' : 'normal';
  document.documentElement.dataset.tvlFont = mode;
  document.body?.classList.toggle('font-large', mode === 'large');
  document.body?.classList.toggle('font-standard', mode === 'normal');
  // Zapis tej samej wartości nikogo nie budzi, więc okna nie odbijają jej sobie bez końca.
  memory.write(STORED, mode);
  drawSwitch(mode);
  for (const frame of document.querySelectorAll('iframe')) {
    frame.contentWindow?.postMessage({ type: 'tramvela_admin_font', mode }, '*');
  }
}

function drawSwitch(current: FontMode) {
  const bar = document.getElementById('tvl-font-bar');
  if (!bar) return;
  const choice = (mode: FontMode, label: string, hint: string) => html`
    <button type="button" class="button" title=${hint} aria-pressed=${mode === current} @click=${() => applyMode(mode)}>
      ${label}
    </button>`;
  render(
    [choice('normal', 'Aa Normalna', 'Normalna czcionka'), choice('large', 'A+ Duża', 'Duża czcionka')],
    bar,
  );
}

/** Wkłada przełącznik do `pwa-font-slot`; panel telefonu woła to, gdy narysuje swoje ustawienia. */
export function mountBar(): void {
  const slot = document.getElementById('pwa-font-slot');
  if (!slot || window.parent !== window || !isMainAdminPwa() || document.getElementById('tvl-font-bar'))
    return;
  const bar = document.createElement('div');
  bar.id = 'tvl-font-bar';
  bar.className = 'font-switch';
  bar.setAttribute('role', 'group');
  bar.setAttribute('aria-label', 'Wielkość czcionki');
  slot.append(bar);
  applyMode(readMode());
}

function isFramedInPhonePanel(): boolean {
  // Pulpity gier muzycznych mają własne gesty i wygląd.
  if (location.pathname.endsWith('/phone.html')) return false;
  if (new URLSearchParams(location.search).get('pwa') === '1') return true;
  try {
    return window.top !== null && window.top !== window && pathOf(window.top.location) === PHONE_PANEL;
  } catch {
    // Okno z innego adresu nie da się zapytać.
    return false;
  }
}

/** Czy panel stoi w ramce panelu na telefonie; nie zmienia się, dopóki strona jest otwarta. */
export const inPhonePanel = isFramedInPhonePanel();

/** Gesty, które zaczynają się nad ramką, kończą się w panelu telefonu. */
export function forwardGestures(): void {
  watchGestures(document, (type) => window.parent.postMessage({ type }, location.origin));
}

/** Panel telefonu znaczy ramkę: jej gry nie ma na telewizorze albo telefon stracił połączenie. */
function followMarks(frame: Element) {
  const copy = () => {
    for (const mark of ['off-tv', 'no-link'])
      document.documentElement.classList.toggle(mark, frame.classList.contains(mark));
  };
  new MutationObserver(copy).observe(frame, { attributeFilter: ['class'] });
  copy();
}

applyMode(readMode());
if (inPhonePanel) {
  if (window.frameElement) followMarks(window.frameElement);
  document.documentElement.classList.add('tvl-in-pwa');
  forwardGestures();
}
addEventListener('message', ({ data }) => {
  if (data?.type === 'tramvela_admin_font') applyMode(data.mode);
});
addEventListener('storage', ({ key, newValue }) => {
  if (key === STORED && newValue) applyMode(newValue);
});
mountBar();
