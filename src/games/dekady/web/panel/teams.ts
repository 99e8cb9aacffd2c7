/*
 * Builds two lit templates from the same panel state: the list of teams with their answers, and
 * the tools under it for adding a team and switching the speed bonus. Neither function changes the
 * state. Each control sends a `dek_` message through the `send` it was given, and the templates
 * show a change only when they are built again from a newer state.
 */
import { html, type TemplateResult } from 'lit';
import { textOf } from '../../../../core/common/read.ts';
import { LONGEST_TEAM_NAME } from '../../../../core/common/teams.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { teamRow, tickBox } from '../../../../ui/web/team-panel.ts';
import type { PanelState, TeamRow } from '../../common/views.ts';

const STEP = 5;

/**
 * The order of the checks matters: reveal comes before the tablet count, so a team without a
 * tablet still gets its ✓ or ✗ line there, or a dash if it gave no answer.
 */
function answerColumn(
  { phase, liveAnswers }: PanelState,
  { id, answer, ok, fast, tablets, inRound }: TeamRow,
) {
  if (phase === 'reveal') {
    return {
      text: answer ? `${ok ? '✓' : '✗'} ${answer}${fast ? ' ⚡' : ''}` : '—',
      look: ok ? 'ok' : 'alarm',
    };
  }
  if (tablets === 0) return { text: 'bez tabletu' };
  if (phase === 'idle') return { text: '📱' };
  // `liveAnswers` may be absent and may lack this team; both cases fall through to the thinking or
  // offline text.
  const label = liveAnswers?.find((each) => each.id === id)?.label;
  if (label) return { text: label, look: '' };
  return inRound ? { text: 'myśli…', look: 'wait' } : { text: 'offline' };
}

export function teamList(state: PanelState, send: Connection['send']): TemplateResult {
  if (state.teams.length === 0) {
    return html`<p class="muted">Jeszcze nikt nie dołączył. Tablety: kod „2. Gra w Wi‑Fi” albo /gra — wpisują nazwę drużyny.</p>`;
  }
  const row = (team: TeamRow) =>
    teamRow(team, answerColumn(state, team), {
      // The direction carries the sign: with -1 the delta sent is -5.
      score: (direction) => send('dek_score', { teamId: team.id, delta: direction * STEP }),
      remove: () => send('dek_remove_team', { teamId: team.id }),
    });
  return html`<ul>${state.teams.map(row)}</ul>`;
}

export function teamTools(state: PanelState, send: Connection['send']): TemplateResult {
  function add(event: Event) {
    event.preventDefault();
    const form = event.target as HTMLFormElement;
    // The field is cleared only when `send` reports success, so a name that did not go out stays
    // there for another try.
    if (send('dek_add_team', { name: textOf(new FormData(form).get('team')) })) form.reset();
  }
  return html`
    <form class="add-team field" @submit=${add}>
      <input name="team" maxlength=${LONGEST_TEAM_NAME} placeholder="Drużyna bez tabletu (nazwa)" aria-label="Drużyna bez tabletu" autocomplete="off">
      <button type="submit" class="button">+ Dodaj</button>
    </form>
    <p class="muted small">
      Każdy tablet to drużyna — nazwę wpisują na tablecie, drużyn może być dowolnie dużo. Drużyna bez tabletu dostaje punkty
      tylko z ±. Dobra odpowiedź: 10 pkt.
    </p>
    ${tickBox('⚡ Bonus za szybkość: najszybsza dobra odpowiedź +1 pkt', state.fastBonus, (fastBonus) => send('dek_settings', { fastBonus }))}`;
}
