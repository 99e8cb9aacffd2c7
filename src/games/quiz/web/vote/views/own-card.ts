/*
 * Renders the guest's own card: a caption, the nick or dashes when there is none, and the points.
 * The team name joins them only when the guest has a team and a team battle is on.
 */
import { html, nothing } from 'lit';
import { ownPoints, type Phone } from '../phone.ts';
import { isTeamBattle, teamNameOf } from './team-view.ts';

/** W bitwie drużyn gość po kwadransie nie pamięta, za kogo gra. */
function ownTeam({ currentGameState: state, playerTeam }: Phone) {
  if (!playerTeam || !isTeamBattle(state)) return nothing;
  return html`<span class="own-team" data-answer=${playerTeam}>${teamNameOf(state, playerTeam)}</span>`;
}

export const ownCard = (title: string, me: Phone) => html`
  <div class="card me">
    <span class="muted">${title}</span><b>${me.playerNick || '---'}</b>
    <span class="kicker figure">${ownPoints(me)}</span>
    ${ownTeam(me)}
  </div>`;
