import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { askFirst } from '../../../../ui/web/ask-first.ts';
import { fieldValue, selectAll } from '../../../../ui/web/dom.ts';
import { unlessInHand } from '../../../../ui/web/field-in-hand.ts';
import { panelButton, teamRow } from '../../../../ui/web/team-panel.ts';
import { type Couple, ROLES, type Role } from '../../common/answers.ts';
import { BET_WAIT, cleanNames, LONGEST_NAME, type ZgodnoscPhase } from '../../common/game.ts';
import { betVerdict, type TeamRow } from '../../common/views.ts';
import { ZgIcon } from '../ikony.ts';
import type { Panel } from './panel.ts';

const PLACEHOLDERS: Couple<string> = { groom: 'Imię Pana Młodego', bride: 'Imię Pani Młodej' };

/** Od pierwszej litery, aż serwer potwierdzi zapis, pole nie idzie za nim. */
let typedNames: Partial<Couple<string>> = {};
let areSent = false;

function currentNames({ state: { names } }: Panel): Couple<string> {
  const wanted = cleanNames({ ...names, ...typedNames });
  if (areSent && ROLES.every((role) => wanted[role] === names[role])) typedNames = {};
  return { ...names, ...typedNames };
}

function saveNames(panel: Panel) {
  areSent = panel.send('zg_names', currentNames(panel));
}

/** Wpisane imiona idą na telewizor także bez „Zapisz imiona”: po wyjściu z pola albo z pierwszym poleceniem gry. */
export function sendTypedNames(panel: Panel): void {
  if (Object.keys(typedNames).length > 0) saveNames(panel);
}

function namesForm(panel: Panel) {
  const field = (role: Role) => {
    function type(event: Event) {
      typedNames = { ...typedNames, [role]: fieldValue(event) };
      areSent = false;
    }
    return html`
      <label class="field">
        <input maxlength=${LONGEST_NAME} placeholder=${PLACEHOLDERS[role]} aria-label=${PLACEHOLDERS[role]}
          .value=${live(currentNames(panel)[role])} @focus=${selectAll} @input=${type} @change=${() => saveNames(panel)}>
      </label>`;
  };
  function save(event: Event) {
    event.preventDefault();
    saveNames(panel);
  }
  return html`<form class="names" @submit=${save}>${ROLES.map(field)}<button type="submit" class="button">Zapisz imiona</button></form>`;
}

function tabletRow({ state, send }: Panel, role: Role) {
  const { joined, online } = state.players[role];
  const away = joined ? 'tablet rozłączony' : 'brak tabletu';
  const free = askFirst('Zwolnić tablet? Będzie można wybrać osobę od nowa.', () =>
    send('zg_kick', { role }),
  );
  return html`
    <li class="slim-row">
      ${ZgIcon(role)}
      <span class="grow">
        <b>${state.roleName[role]}: ${state.names[role]}</b>
        <small class="status ${online ? 'ok' : 'muted'}">${online ? 'tablet połączony' : away}</small>
      </span>
      ${joined ? panelButton('Zwolnij', free) : nothing}
    </li>`;
}

export const coupleSection = (panel: Panel): TemplateResult => html`
  <section class="part">
    <h2>💑 Para</h2>
    ${namesForm(panel)}
    <ul>${ROLES.map((role) => tabletRow(panel, role))}</ul>
    <p class="muted small">
      Tablety: otwórz <b>/gra</b> w trybie tabletu (albo stuknij na tablecie „To tablet do gry (Para / drużyna)”) i wybierz osobę.
      Telefony gości widzą tylko podgląd.
    </p>
  </section>`;

function teamStatus(phase: ZgodnoscPhase, team: TeamRow) {
  if (phase === 'question' && team.betDone) return { text: '✓ obstawili' };
  if (phase === 'question') return { text: team.awaited ? 'obstawiają…' : 'offline' };
  if (phase !== 'reveal') return { text: team.online ? 'tablet ✓' : 'offline' };
  return team.ok ? { text: `${betVerdict(team)} +${team.gain}`, look: 'wait' } : { text: betVerdict(team) };
}

export function teamsSection({ state, send }: Panel): TemplateResult {
  const row = (team: TeamRow) =>
    teamRow(team, teamStatus(state.phase, team), {
      score: (delta) => send('zg_team_score', { teamId: team.id, delta }),
      remove: () => send('zg_team_remove', { teamId: team.id }),
    });
  const setWait = (event: Event) => send('zg_settings', { betWait: Number(fieldValue(event)) });
  return html`
    <section class="part">
      <h2>👥 Drużyny gości</h2>
      ${state.teams.length > 0 ? html`<ul>${state.teams.map(row)}</ul>` : html`<p>Brak drużyn — gra działa też bez nich.</p>`}
      <p class="muted small">
        Tablety 3, 4, 5…: na tablecie „👥 Drużyna gości” i nazwa (np. Rodzina Panny Młodej). Drużyny obstawiają, czy Para
        będzie zgodna — trafienie +1 pkt.
      </p>
      <label class="field">Czekaj na obstawienie drużyn:
        <select .value=${unlessInHand(state.betWait)} @change=${setWait}>
          ${BET_WAIT.map((seconds) => html`<option value=${seconds} ?selected=${seconds === state.betWait}>${seconds ? `${seconds} s` : 'nie czekaj'}</option>`)}
        </select>
      </label>
    </section>`;
}
