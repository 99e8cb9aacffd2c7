/*
 * Builds the set-up parts of the admin page as lit templates from a `Remote`: question file, team
 * names, tool buttons, phone code and the end of the game. Nothing is kept here between draws. A
 * press becomes a message or a call on the remote, and its effect shows when the state changes and
 * the page is drawn again. Team names being typed live only in their inputs and are read on
 * submit.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { askFirst } from '../../../../ui/web/ask-first.ts';
import type { DeckCommand } from '../../../../ui/web/command-deck.ts';
import { byId, fieldValue } from '../../../../ui/web/dom.ts';
import { goFullScreen, noFullScreenToOffer } from '../../../../ui/web/full-screen.ts';
import { settles } from '../../../../ui/web/settles.ts';
import { bankLabel } from '../../common/bank.ts';
import { DEFAULT_NAMES } from '../../common/round.ts';
import { finalCommand, soundCommands } from './lists.ts';
import { resetButtons } from './question-panel.ts';
import type { Remote } from './remote.ts';

/**
 * Trimming turns a name made of spaces into an empty one, so `apply` falls back to the default.
 */
const typed = (id: string) => byId<HTMLInputElement>(id).value.trim();

export function bankRow({ state, chooseFile, loadFamiliadaFile }: Remote): TemplateResult {
  // The choice is marked on the options, because a value set on the select before its options
  // exist would not hold.
  const option = (name: string, label: string) =>
    html`<option value=${name} .selected=${name === state.chosenFile}>${label}</option>`;
  return html`
    <div class="line">
      <span class="field">
        <select aria-label="Lista pytań" @change=${(event: Event) => chooseFile(fieldValue(event))}>
          ${option('', '-- Wybierz plik --')}${state.files.map((name) => option(name, bankLabel(name)))}
        </select>
      </span>
      <button type="button" class="button" @click=${loadFamiliadaFile}>Załaduj</button>
    </div>`;
}

export function namesRow({ state, send }: Remote): TemplateResult {
  function apply(event: Event) {
    // Without this the browser would submit the form itself and reload the page, dropping the
    // connection.
    event.preventDefault();
    send('familiada_set_team_names', {
      team1: typed('team1') || DEFAULT_NAMES.team1,
      team2: typed('team2') || DEFAULT_NAMES.team2,
    });
  }
  // Wartość zmienia się tylko z nową nazwą z serwera, więc wpisana zostaje aż do „OK”.
  const field = (id: 'team1' | 'team2', number: number) => html`
    <span class="field">
      <input id=${id} aria-label="Nazwa drużyny ${number}" maxlength="60" placeholder=${DEFAULT_NAMES[id]} .value=${state.names[id]}>
    </span>`;
  return html`
    <form class="line" @submit=${apply}>
      ${field('team1', 1)}${field('team2', 2)}
      <button class="button" title="Zastosuj nazwy drużyn">OK</button>
    </form>`;
}

/**
 * `nothing` leaves the title attribute out; `undefined` would leave an empty one.
 */
const toolButton = ({ label, hint, on = false, press }: DeckCommand) =>
  html`<button type="button" class="button" title=${hint ?? nothing} ${settles(on, on)} @click=${press}>${label}</button>`;

/** Czego akurat nie ma na pulpicie, to stoi tutaj. */
export function tools(remote: Remote): TemplateResult {
  const { state, send } = remote;
  const { t1, t2 } = state.scores;
  // At 120:80 the sum is 200, so the host is asked and the button flashes three times for 400 ms;
  // at 0:0 there is nothing to lose and the message goes straight away. A refusal stops before
  // both the flash and the message.
  function doReset({ currentTarget }: Event) {
    if (t1 + t2 > 0 && !confirm(`Wyzerować punkty (${t1}:${t2})?`)) return;
    if (t1 + t2 > 0)
      (currentTarget as HTMLElement).animate(
        { background: ['#ffc53d', 'none'] },
        { duration: 400, iterations: 3 },
      );
    send('reset_game');
  }
  // The first buttons depend on the question: an open one brings the sound commands and the final,
  // otherwise the reset buttons take their place.
  return html`
    <div class="tools">
      ${(state.game.open ? [...soundCommands(remote), finalCommand(remote)] : [resetButtons(remote)]).map(toolButton)}
      <button type="button" class="button sides" aria-pressed=${state.swapped}
        title="Kolory jak na TV: lewa i prawa strona. Naciśnij, żeby zamienić."
        @click=${() => send('familiada_toggle_color_sides', { swapped: !state.swapped })}>🔄 KOLORY STRON</button>
      <button type="button" class="button" @click=${doReset}>🔄 ZERUJ PUNKTY (${t1}:${t2})</button>
      <button type="button" class="button own-window" title="Pełny ekran" ?hidden=${noFullScreenToOffer()}
        @click=${goFullScreen}>⛶ Pełny ekran</button>
    </div>`;
}

/**
 * `qr` is undefined until the server sends it, and it may carry an address without a picture; each
 * part is then simply left empty.
 */
export const buzzerCode = ({ state: { qr } }: Remote): TemplateResult => html`
  <details class="fold code">
    <summary>📱 Przyciski na telefonie — kod QR</summary>
    <p class="muted small">Zeskanuj – wczytaj przyciski niebieski/czerwony na telefonie.</p>
    ${qr?.qrCode ? html`<img src=${qr.qrCode} alt="QR Przyciski" width="180">` : nothing}
    <p class="small">${qr?.url}</p>
  </details>`;

export const endGame = ({ send }: Remote): TemplateResult => html`
  <button type="button" class="button danger end" @click=${askFirst('Zakończyć Familiadę? Punkty przepadną.', () => send('familiada_end_game'))}>⛔ ZAKOŃCZ GRĘ</button>
  <p class="muted small">Rozłącza przyciski i wyłącza dźwięk Familiady.</p>`;
