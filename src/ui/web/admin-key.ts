import type { AuthRequired } from '../../core/common/admin-auth.ts';
import { keyInAddress } from './key-in-address.ts';
import { memory } from './memory.ts';

/**
 * Klucz gospodarza na tym urządzeniu. Strona, która go ma, steruje grą; strona bez niego działa
 * jak zwykle i dopiero przy odmowie mówi, jak sparować telefon.
 */
export interface AdminKeyClient {
  /** Czy strona miała klucz, gdy się wczytała. */
  readonly has: boolean;
  showPairing(refusal?: Partial<AuthRequired>): void;
}

declare global {
  interface Window {
    /** Woła go też panel w ramce, żeby prośba o sparowanie zakryła całe okno. */
    TramvelaAdminKey?: AdminKeyClient;
  }
}

const STORED = 'tramvela_admin_key';
const HEADER = 'X-Tramvela-Admin-Key';
/** Klucz znika z paska adresu, zanim ktoś zrobi zdjęcie ekranu albo wyśle link dalej. */
function takeKey(): boolean {
  const found = keyInAddress(location);
  if (!found) return false;
  memory.write(STORED, found.key);
  // Przy zablokowanej pamięci to urządzenie jest gościem, a adres zostaje, jaki był.
  if (memory.read(STORED) !== found.key) return false;
  history.replaceState(history.state, '', found.cleaned);
  return true;
}

takeKey();
const key = memory.read(STORED);

// Kod zeskanowany do otwartej już karty zmienia w niej tylko koniec adresu i nic się nie wczytuje.
addEventListener('hashchange', () => {
  if (takeKey()) location.reload();
});

function isOurs(address: string): boolean {
  try {
    return new URL(address, location.href).host === location.host;
  } catch {
    return false;
  }
}

let noticeShown = false;

function showPairing(refusal?: Partial<AuthRequired>): void {
  if (noticeShown) return;
  noticeShown = true;
  if (handedToTopWindow(refusal)) return;
  const wrongKey = refusal?.reason === 'bad_key' || key !== '';
  const closed = () => {
    noticeShown = false;
  };
  import('./pairing-notice.ts').then(({ showNotice }) => showNotice(wrongKey, closed), closed);
}

function handedToTopWindow(refusal?: Partial<AuthRequired>): boolean {
  try {
    const top = window.top === window ? undefined : window.top?.TramvelaAdminKey;
    top?.showPairing(refusal);
    return top !== undefined;
  } catch {
    // Okno z innego adresu nie da się zapytać.
    return false;
  }
}

const platformFetch = window.fetch.bind(window);

window.fetch = async (input, options) => {
  const request = input instanceof Request ? input : undefined;
  const address = request?.url ?? String(input);
  if (!isOurs(address)) return platformFetch(input, options);
  const headers = new Headers(options?.headers ?? request?.headers);
  if (key) headers.set(HEADER, key);
  const response = await platformFetch(input, key ? { ...options, headers } : options);
  if (response.status === 403) void explainRefusal(response.clone());
  return response;
};

async function explainRefusal(response: Response) {
  const reply = await response.json().catch(() => undefined);
  if (reply?.code === 'admin_auth_required') showPairing({ reason: key ? 'bad_key' : 'no_key' });
}

if (key) {
  const { open, send } = XMLHttpRequest.prototype;
  const ours = new WeakSet<XMLHttpRequest>();
  XMLHttpRequest.prototype.open = function (this: XMLHttpRequest, ...call: unknown[]) {
    if (isOurs(String(call[1]))) ours.add(this);
    else ours.delete(this);
    return Reflect.apply(open, this, call);
  } as typeof open;
  XMLHttpRequest.prototype.send = function (body) {
    if (ours.has(this)) this.setRequestHeader(HEADER, key);
    send.call(this, body);
  };
}

/** Dopisywane do zgłoszenia każdego połączenia. */
export const adminAuth: { adminKey?: string } = key ? { adminKey: key } : {};

export const TramvelaAdminKey: AdminKeyClient = { has: key !== '', showPairing };
window.TramvelaAdminKey = TramvelaAdminKey;
