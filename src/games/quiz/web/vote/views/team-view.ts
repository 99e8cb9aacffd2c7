/*
 * Lets a guest pick one of two teams, and decides for other views whether a team battle is on and
 * what a team is called. A tap passes the letter to the phone, and the screen stops fitting once
 * the phone has a team.
 */
import { html } from 'lit';
import type { TeamLetter } from '../../../common/state.ts';
import type { Phone, PhoneView, QuizState } from '../phone.ts';

/**
 * A missing or blank name falls back to the letter, so team A becomes "Drużyna A".
 */
export const teamNameOf = ({ teams }: QuizState, team: TeamLetter): string =>
  teams?.[team]?.name.trim() || `Drużyna ${team}`;

const teamButton = (team: TeamLetter, state: QuizState, me: Phone) => html`
  <button class="answer" data-answer=${team} @click=${() => me.selectTeam(team)}>
    <span>${teamNameOf(state, team)}</span>
  </button>`;

/** Tablica drużyn Party Quizu też przychodzi jako gra drużyn, ale telefony do nich nie należą. */
export const isTeamBattle = (state: QuizState): boolean =>
  (state.type === 'TEAM_SELECTION' || state.teamBattleMode === true) &&
  !('partyTeamLeaderboardActive' in state && state.partyTeamLeaderboardActive);

export const teamView: PhoneView = {
  id: 'team-selection-screen',
  fits(state, me) {
    return Boolean(me.playerNick && !me.playerTeam && me.known) && isTeamBattle(state);
  },
  draw: (state, me) => html`
    <h1>Wybierz swoją drużynę</h1>
    <div class="answers teams">${teamButton('A', state, me)}${teamButton('B', state, me)}</div>`,
};
