/*
 * Builds the lower part of the panel: the game picker, the settings and the list of pairs. Values
 * come from the server's state and changes go back as messages, so a control shows a new setting
 * once the state returns. The picked game is the exception: it is handed to the choose callback
 * and loaded by a separate command.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { counted } from '../../../../core/common/polish.ts';
import { askFirst } from '../../../../ui/web/ask-first.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { fieldValue } from '../../../../ui/web/dom.ts';
import { unlessInHand } from '../../../../ui/web/field-in-hand.ts';
import { panelButton, tickBox } from '../../../../ui/web/team-panel.ts';
import { AFTER } from '../../common/game.ts';
import { type DekadyGamesList, isFinished, type PanelState } from '../../common/views.ts';
import { againCommand } from './flow.ts';

type Games = DekadyGamesList['games'];

export function gameChoice(games: Games, chosen: string, choose: (id: string) => void): TemplateResult {
  // A game with no pairs stays on the list but is labelled as such, so the host can see why it
  // won't load.
  const option = ({ id, icon, name, pairs }: Games[number]) =>
    html`<option value=${id} .selected=${id === chosen}>${icon || '🎵'} ${name} — ${pairs > 0 ? counted(pairs, 'para', 'pary', 'par') : 'brak par'}</option>`;
  // With no games the single option has an empty value, which the load command in admin-pwa.ts
  // ignores.
  return html`
    <label class="field">
      <select aria-label="Gra" @change=${(event: Event) => choose(fieldValue(event))}>
        ${games.length > 0 ? games.map(option) : html`<option value="">Brak gier w Studiu gier muzycznych</option>`}
      </select>
      <small>Gry ze <b>Studia gier muzycznych</b>. Kafelek z dekadą w nazwie („Lata 80”) to odpowiedź do fragmentu przed nim.</small>
    </label>`;
}

/**
 * The pairs may be missing from the state, so they default to an empty list and the message is
 * shown.
 */
function pairList({ pairs = [], index }: PanelState, send: Connection['send']) {
  if (pairs.length === 0) return html`<p class="muted">Brak wczytanej gry.</p>`;
  const row = ({ i, q, label }: (typeof pairs)[number]) => {
    // The question shows the place counted from 1, while the message carries the index from 0: the
    // row labelled 3 sends 2.
    const jump = askFirst(`Ustawić utwór ${i + 1} jako następny do zagrania?`, () =>
      send('dek_goto', { index: i }),
    );
    return html`
      <li class="slim-row ${i < index ? 'past' : i === index ? 'current' : ''}">
        <button type="button" class="grow" @click=${jump}>${i + 1}. ${q}</button><b>${label}</b>
      </li>`;
  };
  return html`<ol class="scrolling">${pairs.map(row)}</ol>`;
}

/**
 * Time and automatic reveal are sent separately, each message naming just the setting that
 * changed. The restart button is left out once the game is finished, because the command deck
 * offers it then.
 */
export function settings(state: PanelState, send: Connection['send']): TemplateResult {
  // A field gives text, so the seconds are turned into a number before sending.
  const setAfter = (event: Event) => send('dek_settings', { after: Number(fieldValue(event)) });
  return html`
    <label class="field">Czas po muzyce
      <select .value=${unlessInHand(state.after)} @change=${setAfter}>
        ${AFTER.map((seconds) => html`<option value=${seconds} ?selected=${seconds === state.after}>${seconds} s</option>`)}
      </select>
      <small>Odliczanie rusza, gdy fragment się skończy (albo gdy klikniesz „Wycisz”). Odpowiadać można już w trakcie muzyki.</small>
    </label>
    ${tickBox('Odkryj odpowiedź sama, gdy odpowiedzą wszystkie drużyny albo minie czas', state.auto, (auto) => send('dek_settings', { auto }))}
    <div class="tools">
      ${isFinished(state) ? nothing : panelButton(againCommand(send).label, againCommand(send).press)}
      ${panelButton(
        '🗑 Usuń drużyny',
        askFirst('Usunąć wszystkie drużyny? Tablety poproszą o nazwę od nowa.', () =>
          send('dek_clear_teams'),
        ),
      )}
    </div>
    <h2>🎵 Pary w grze</h2>
    ${pairList(state, send)}`;
}
