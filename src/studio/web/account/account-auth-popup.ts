/*
 * Shows the progress and the outcome of account actions in a single modal dialog. wait, info and
 * done render into the same overlay, so each card replaces the previous one, and a waiting card
 * stays until another card or hide follows. forgot runs a whole password reset through these
 * cards. The object is also put on window, for code that does not import it.
 */
import { html, nothing, render } from 'lit';
import { requestAccount } from './requests.ts';

const MAIL_COMES =
  'Jeśli konto z tym adresem jest na Ovra, przyjdzie mail z linkiem do nowego hasła. Program na tym komputerze zostaje zalogowany.';
const SITE_OPENED =
  'Otworzyłem stronę Ovra. Wpisz tam ten e-mail. Przyjdzie link do nowego hasła. Program na tym komputerze zostaje zalogowany.';

const overlay = document.createElement('dialog');
overlay.className = 'auth-popup';
// Zamyka ją tylko wynik albo „OK”.
overlay.setAttribute('closedby', 'none');
// Escape fires cancel on a dialog, so this keeps the card up where the closedby attribute is not
// supported.
overlay.addEventListener('cancel', (event) => event.preventDefault());

function show(card: unknown) {
  // showModal throws on a dialog outside the document, so the overlay is attached first.
  if (!overlay.isConnected) document.body.append(overlay);
  render(card, overlay);
  if (!overlay.open) overlay.showModal();
  overlay.querySelector('button')?.focus();
}

const hide = () => overlay.close();

const wait = (label = 'Sprawdzam konto…') =>
  show(html`<span class="ring" aria-hidden="true"></span><p role="status">${label}</p>`);

function info(title: string, text: string, then?: () => void) {
  function agree() {
    // Closes before then runs, so a card opened by then is not closed along with this one.
    hide();
    then?.();
  }
  show(html`
    <h2>${title}</h2>
    ${text ? html`<p>${text}</p>` : nothing}
    <button type="button" class="button main" @click=${agree}>OK</button>`);
}

const done = (
  created: boolean,
  then?: () => void,
  text = 'Na maila przyjdzie link do zarządzania kontem na Ovra.',
) => info(created ? 'Zarejestrowano' : 'Zalogowano', text, then);

/** Program okienkowy otwiera adres sam; bez niego serwer oddaje go stronie. */
export async function openSite(address: string): Promise<void> {
  // A failed request becomes an empty url, the same as when the program opened the address itself:
  // no tab opens and nothing is thrown.
  const { url } = await requestAccount<{ url?: string }>('open', { url: address }, '').catch(() => ({
    url: '',
  }));
  if (url) open(url, '_blank', 'noopener');
}

async function forgot(typed: string): Promise<{ ok: boolean; error?: string }> {
  const email = typed.trim();
  if (!email.includes('@')) return { ok: false, error: 'Wpisz e-mail, na który mamy wysłać link.' };
  wait('Wysyłam link na maila…');
  try {
    type Reply = { fallback: boolean; url: string; message: string };
    const reply = await requestAccount<Reply>('password-reset', { email }, 'Nie udało się wysłać linku.');
    if (reply.fallback) await openSite(reply.url);
    info('Sprawdź maila', reply.fallback ? SITE_OPENED : reply.message || MAIL_COMES);
    return { ok: true };
  } catch (error) {
    // The waiting card has no button, so leaving it up would block the page.
    hide();
    return { ok: false, error: (error as Error).message };
  }
}

export const AccountAuthPopup = { wait, done, info, forgot, hide };
Object.assign(window, { AccountAuthPopup });
