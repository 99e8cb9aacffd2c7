/*
 * Draws the teams on the big screen in two forms. During the game they are a row of pills in the
 * order received, each with a short status that depends on the phase. At the end they are a list
 * sorted by score, where equal scores share a place and the leaders are marked.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { sharedPlaces } from '../../../../core/common/places.ts';
import { byScore } from '../../../../core/common/teams.ts';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import type { ZgodnoscPhase } from '../../common/game.ts';
import { betVerdict, type TeamRow, type ZgodnoscStatePayload } from '../../common/views.ts';

const dot = ({ color }: TeamRow) => html`<i class="dot" style="background: ${color}"></i>`;
/**
 * Starts at 13 teams; 12 still get the normal layout.
 */
const crowding = (teams: readonly TeamRow[]) => (teams.length > 12 ? 'crowd' : '');

/**
 * In the question phase a placed bet is checked first, so a team that has bet and then lost its
 * connection still shows as done. Outside question and reveal the text is empty, which makes
 * teamsRow omit the status and the points gained.
 */
function standing(phase: ZgodnoscPhase, team: TeamRow): { text: string; look: string } {
  if (phase === 'reveal') return { text: betVerdict(team), look: team.ok ? 'right' : 'missed' };
  if (phase !== 'question') return { text: '', look: '' };
  if (team.betDone) return { text: '✓ obstawili', look: 'done' };
  return { text: team.awaited ? 'obstawiają…' : 'offline', look: '' };
}

export function teamsRow({ teams, phase }: ZgodnoscStatePayload): TemplateResult {
  const pill = (team: TeamRow) => {
    const { text, look } = standing(phase, team);
    return html`
      <li class="pill ${look}">
        ${dot(team)}<span class="name">${team.name}</span><b class="figure">${team.score}</b>
        ${text ? html`<small>${text} ${team.gain > 0 ? html`<b class="ok">+${team.gain}</b>` : nothing}</small>` : nothing}
      </li>`;
  };
  return html`<ul class="teams ${crowding(teams)}">${teams.map(pill)}</ul>`;
}

export function ranking(teams: readonly TeamRow[]): TemplateResult {
  const ranked = byScore(teams);
  // Places must be computed from the sorted list, because each row looks its place up by its index
  // there.
  const places = sharedPlaces(ranked, ({ score }) => score);
  const row = (team: TeamRow, index: number) => {
    // Several teams can win together, but a score of 0 does not win; otherwise a game without
    // points would give everyone a trophy.
    const wins = places[index] === 1 && team.score > 0;
    return html`
      <li class="pill ${wins ? 'winner' : ''}">
        ${dot(team)}<span class="name">${withIcons(wins ? '🏆 ' : '')}${team.name}</span><b class="figure">${team.score} pkt</b>
      </li>`;
  };
  // A second row that also holds place 1 means a tie at the top. With a single team there is no
  // second place, so its lead is clear.
  const lead = places[1] === 1 ? '' : 'clear-lead';
  return html`<ol class="teams ranking ${lead} ${crowding(teams)}">${ranked.map(row)}</ol>`;
}
