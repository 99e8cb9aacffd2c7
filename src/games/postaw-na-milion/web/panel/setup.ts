/*
 * Renders the player list and the settings form, taking all values from the Panel and sending
 * changes as events. The settings controls are not the source of truth: each draw sets them again
 * from the server's state, or from chosenFile for the list of sets. Choosing a set only records it
 * locally, and loading it is a separate press.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { withoutJson } from '../../../../core/common/json.ts';
import { LONGEST_PLAYER_NAME } from '../../../../core/common/lobby.ts';
import { byId, fieldValue } from '../../../../ui/web/dom.ts';
import { doorLetter } from '../../common/bets.ts';
import { isUnderWay, SECONDS } from '../../common/game.ts';
import { withCount } from '../../common/set.ts';
import type { ShownPlayer } from '../../common/views.ts';
import { worth } from '../pieces.ts';
import type { Panel } from './panel.ts';

/**
 * Only some durations have a name; a value without an entry, such as 90, would read "90 s".
 */
const TIME_NAMES: Record<number, string> = { 0: 'bez limitu', 60: '60 s (jak w TV)', 120: '2 min' };

/**
 * Once there is a result, bundles no longer holds the amount that was bet from, so the unplaced
 * count comes from the result. Before that, 20 bundles with 18 placed give "wolne 2". At zero the
 * ending is left out.
 */
function betsLine({ bets, bundles, placed, result }: ShownPlayer) {
  if (!bets) return nothing;
  const free = result ? result.unplaced : bundles - placed;
  return html`<small>${bets.map((bet, door) => `${doorLetter(door)}:${bet}`).join(' ')}${free > 0 ? ` · wolne ${free}` : ''}</small>`;
}

export function playersSection({ state, send }: Panel): TemplateResult {
  function row(player: ShownPlayer) {
    const { id, name, host, online, ready, status, bundles } = player;
    // Declining the confirmation sends nothing. The button is hidden while a game is under way.
    const kick = () => confirm('Usunąć gracza?') && send('pnm_kick', { id });
    return html`
      <li class=${status === 'out' ? 'out' : ''}>
        <span class="grow">${host ? '🎤 ' : ''}${name}${online ? '' : ' ⚠️'}${ready ? ' ✓' : ''} ${state.question ? betsLine(player) : nothing}</span>
        <b class="figure">${worth(bundles)}</b>
        <button type="button" class="button quiet" ?hidden=${isUnderWay(state.phase)} @click=${kick}>usuń</button>
      </li>`;
  }
  function addTeam(event: Event) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    // A name that is blank after trimming becomes "Drużyna", so the team still gets one.
    send('pnm_host_play', { name: byId<HTMLInputElement>('team').value.trim() || 'Drużyna' });
  }
  // The form shows only in the lobby and disappears once the list contains a host team.
  return html`
    <section class="players">
      <h2>👥 Gracze</h2>
      <form class="field pair" ?hidden=${state.phase !== 'lobby' || state.players.some(({ host }) => host)} @submit=${addTeam}>
        <input id="team" maxlength=${LONGEST_PLAYER_NAME} placeholder="Nazwa drużyny bez tabletu" aria-label="Nazwa drużyny bez tabletu">
        <button type="submit" class="button">+ Dodaj</button>
      </form>
      ${state.players.length ? html`<ul class="list">${state.players.map(row)}</ul>` : html`<p class="muted">Nikt jeszcze nie dołączył.</p>`}
    </section>`;
}

export function settings({ state, files, chosenFile, chooseFile, send, complain }: Panel): TemplateResult {
  // With no file chosen the complaint is shown locally and nothing is sent.
  const load = () =>
    chosenFile ? send('pnm_load', { file: chosenFile }) : complain('Wybierz zestaw z listy');
  // The field value is converted to a number, so the option without a limit goes out as 0. Each
  // handler sends just the setting that changed.
  const setTime = (event: Event) => send('pnm_settings', { seconds: Number(fieldValue(event)) });
  const setCategories = ({ currentTarget }: Event) =>
    send('pnm_settings', { categories: (currentTarget as HTMLInputElement).checked });
  // live compares with the control's present value in the DOM, not the last rendered one. If the
  // admin ticks the box but state.categories stays false, a plain binding would see no change and
  // leave it ticked; live unticks it on the next draw.
  return html`
    <h2>⚙️ Zestaw i ustawienia</h2>
    <div class="field pair">
      <select aria-label="Zestaw pytań" @change=${(event: Event) => chooseFile(fieldValue(event))}>
        <option value="">— wybierz zestaw —</option>
        ${files.map(({ file, own }) => html`<option value=${file} .selected=${live(file === chosenFile)}>${withoutJson(file)}${own ? '' : ' (wbudowany)'}</option>`)}
      </select>
      <button type="button" class="button" ?disabled=${isUnderWay(state.phase)} @click=${load}>Załaduj</button>
    </div>
    <label class="field">Czas na rozłożenie pieniędzy
      <select @change=${setTime}>
        ${SECONDS.map((seconds) => html`<option value=${seconds} .selected=${live(seconds === state.seconds)}>${TIME_NAMES[seconds] ?? `${seconds} s`}</option>`)}
      </select>
    </label>
    <label class="check">
      <input type="checkbox" .checked=${live(state.categories)} @change=${setCategories}> Wybór kategorii przed każdym pytaniem (jak w TV)
    </label>
    <p>${state.setFile ? `Zestaw: ${withCount(state.title, state.setCount, (count) => ` — ${count}`)}` : 'Brak zestawu — załaduj plik.'}</p>
    <p class="muted small">Zasady: start 1 000 000 zł w 20 plikach po 50 000 zł. Pytania 1–4: 4 odpowiedzi, 5–7: 3, ostatnie: 2.
      Jedna zapadnia zawsze pusta, niepołożone pliki przepadają.</p>`;
}
