/*
 * Shows the host whether guest tablets are kept lit and lets the host end that or resume it. The
 * last server state is all the card remembers: a tap only sends a request, and the card is redrawn
 * when guest_party_state arrives. The connect callback asks for that state.
 */
import { html, render } from 'lit';
import type { GuestPartyState } from '../../../core/common/views.ts';
import type { Connection } from '../../../ui/web/connection.ts';

const SURE =
  'Wygasić tablety gości? Pokażą podziękowanie, a ekrany zgasną po czasie ustawionym w Androidzie.';

/** Koniec imprezy dla ekranów gości i ich wznowienie. */
export function mountGuestTablets(card: HTMLElement, connection: Connection): void {
  let party: Partial<GuestPartyState> | undefined;

  function toggle() {
    // Before the first state arrives, ended is undefined, so on becomes true and the tap counts as
    // ending. Only ending asks for confirmation; when ended is true, on is false and the resume
    // request goes out at once.
    const on = !party?.ended;
    if (!on || confirm(SURE)) connection.send('guest_party_end', { on });
  }

  const state = ({ ended, tablets = 0 }: Partial<GuestPartyState>) =>
    `${
      ended
        ? '🌙 Tablety wygaszone — wybór gry na TV albo przycisk niżej je wznowi.'
        : '✅ Tablety podtrzymują ekran w trakcie gry.'
    } Połączone teraz: ${tablets}.`;

  const draw = () =>
    render(
      html`
        <h2>📱 Tablety gości</h2>
        <p class="muted small">
          Tablety i telefony na <b>/gra</b> świecą przez całą grę. Gasną same 5 minut po zamknięciu programu
          (i po czasie wygaszania ustawionym w urządzeniu), a ten przycisk robi to od razu.
        </p>
        <p role="status">${party ? state(party) : '—'}</p>
        <button type="button" class="button" @click=${toggle}>${
          party?.ended ? '☀️ Wznów tablety' : '🌙 Koniec duvadoy — wygaś tablety'
        }</button>`,
      card,
    );

  connection.onConnect(() => connection.send('guest_party_get'));
  connection.on('guest_party_state', (next) => {
    party = next;
    draw();
  });
  // Draws before any reply, so the status reads as a dash until the state comes.
  draw();
}
