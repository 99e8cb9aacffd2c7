/*
 * Builds the panel card for the guest gallery: TV settings, the upload QR code, the photo browser,
 * the ZIP link and clearing. Incoming state goes through apply, which stores it, feeds the form,
 * the browser and the QR follower, and then draws. User actions go to the server as commands or a
 * settings POST. draw reads the shared state and code variables and must cope with both being
 * empty at first.
 */
import './cards.css';
import { html, render } from 'lit';
import type { PhoneTools } from '../../../host/web/phone/rooms.ts';
import { followCode } from '../../../ui/web/linked-code.ts';
import { alertOnFailure, postChecked } from '../../../ui/web/requests.ts';
import { cardButton, guestCode, qrButton } from '../../../ui/web/show-card.ts';
import { formatGpBytes, type GuestPhotosState } from '../../common/gallery.ts';
import { DEFAULT_DISPLAY } from '../../common/settings.ts';
import { createGalleryBrowser } from './gallery-browser.ts';
import { createSettingsForm, TRANSITION_NAMES } from './settings-form.ts';

const API = '/api/guest-photos';
const SURE_TO_CLEAR = 'Usunąć wszystkie zdjęcia gości z tej duvadoy?\nTej operacji nie można cofnąć.';

/**
 * Both the colour and the warning text follow the bytesWarn flag from the state; no threshold is
 * worked out here.
 */
function spaceLine({ bytes, bytesMax, bytesWarn }: GuestPhotosState) {
  const warning = bytesWarn ? ' — zbliża się limit 8 GB' : '';
  return html`<p class="small ${bytesWarn ? 'nearly-full' : 'muted'}">Miejsce: ${formatGpBytes(bytes)} / ${formatGpBytes(bytesMax)}${warning}</p>`;
}

export function mountGalleryCard(card: HTMLElement, { connection, shows }: PhoneTools): void {
  // Undefined until the first state arrives, which is why draw falls back to dashes and empty
  // strings.
  let state: GuestPhotosState | undefined;
  let code = '';
  const form = createSettingsForm(DEFAULT_DISPLAY);
  // The picture comes separately from the state, so this callback has to draw on its own.
  const followUploadUrl = followCode(`${API}/qr`, 'uploadQr', (picture) => {
    code = picture;
    draw();
  });
  const gallery = shows.add<GuestPhotosState>({
    mode: 'guest-photos',
    name: 'Zdjęcia gości',
    api: API,
    replaces: ['booth-live'],
    // Uses browser, which is declared further down and itself needs gallery.command. That works
    // because apply runs later; called before browser is set, it would throw.
    apply(next) {
      state = next;
      form.follow(next.displaySettings);
      browser.setSlides(next.slides);
      followUploadUrl(next.uploadUrl);
      draw();
    },
  });
  const browser = createGalleryBrowser(gallery.command, draw);

  async function toggleQr() {
    // With no state yet the code counts as hidden, so the first press asks to show it.
    const show = !state?.showQr;
    // Asked before the command, so a no leaves the server untouched; hiding the code does not need
    // the TV and skips the question.
    if (show && !connection.mayTakeTv('guest-photos')) return;
    await gallery.command('show-qr', { show }, 'QR failed');
    // Comes after the command, so a failed request does not take over the TV.
    if (show) gallery.takeTv();
  }

  async function saveSettings() {
    // Fills the form from the server's reply, so the fields show what was accepted and not what
    // was typed.
    form.fill(
      (await postChecked<GuestPhotosState>(`${API}/settings`, form.draft, 'Zapis failed')).displaySettings,
    );
    draw();
  }

  async function clear() {
    if (!confirm(SURE_TO_CLEAR)) return;
    // Read before the command, because a state event arriving during the wait could already
    // replace state with the cleared gallery.
    const wasActive = state?.active;
    await gallery.command('clear', undefined, 'Clear failed');
    if (wasActive) shows.leaveTv('guest-photos');
  }

  // With a total of zero or no state, the ZIP link gives way to a button that does nothing but
  // redraw.
  function draw() {
    const view = html`
      <div class="show-card">
        <p class="muted small">Na start galerii pokaż na TV duży kod „Wyślij zdjęcie”. Goście skanują i dodają fotki na ten sam Worker co fotobudka (osobny folder). Potem ukryj kod — leci pętla zdjęć.</p>
        <p class="muted small">Kod tego komputera: ${state?.computerCode || '—'}<br>${state?.albumId ? `Folder: goscie/${state.albumId}` : ''}</p>
        <details class="fold">
          <summary>Wyświetlanie na TV</summary>
          <div class="pair">
            ${form.seconds('Czas zdjęcia', 'slideSec')}
            ${form.seconds('Czas przejścia', 'betweenSec', 0)}
          </div>
          ${form.choice('Efekt przejścia', 'transition', TRANSITION_NAMES)}
          ${cardButton('Zastosuj', () => alertOnFailure('Zdjęcia gości — ustawienia: ', saveSettings))}
        </details>
        ${guestCode('QR dla gości — dodaj zdjęcie', state?.uploadUrl ?? '', code, 'Kod QR: dodaj zdjęcie')}
        <section>
          <h2>Galeria</h2>
          <div><p>Zdjęć w galerii: ${state?.total ?? '—'}</p>${state && spaceLine(state)}</div>
          ${browser.view()}
          ${state?.total ? html`<a class="button" href="${API}/zip" download>⬇ Pobierz ZIP</a>` : cardButton('⬇ Pobierz ZIP', draw, '', true)}
        </section>
        <section>
          ${cardButton('Wyczyść całą galerię', () => alertOnFailure('Nie udało się wyczyścić: ', clear), 'danger')}
        </section>
        ${qrButton(Boolean(state?.showQr), () => alertOnFailure('Kod QR: ', toggleQr))}
      </div>`;
    render(view, card);
  }

  // Po restarcie serwera to pytanie przynosi też nowe ciasteczko dla linku do ZIP-a.
  connection.onConnect(gallery.refresh);
  connection.on('guest_photos_state', gallery.sync);
  // Puts the card on the page before any state has come.
  draw();
}
