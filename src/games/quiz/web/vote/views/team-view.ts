import { html } from 'lit';
import type { TeamLetter } from '../../../common/state.ts';
import type { Phone, PhoneView, QuizState } from '../phone.ts';

const teamButton = (team: TeamLetter, { teams }: QuizState, me: Phone) => html`
  <button class="answer" data-answer=${team} @click=${() => me.selectTeam(team)}>
    <span>${teams?.[team]?.name.trim() || `Drużyna ${team}`}</span>
  </button>`;

export const teamView: PhoneView = {
  id: 'team-selection-screen',
  fits(state, me) {
    if (!me.playerNick || me.playerTeam || !me.known) return false;
    // Tablica drużyn Party Quizu też przychodzi jako gra drużyn, ale nikt tam niczego nie wybiera.
    if ('partyTeamLeaderboardActive' in state && state.partyTeamLeaderboardActive) return false;
    return state.type === 'TEAM_SELECTION' || state.teamBattleMode === true;
  },
  draw: (state, me) => html`
    <h1>Wybierz swoją drużynę</h1>
    <div class="answers teams">${teamButton('A', state, me)}${teamButton('B', state, me)}</div>`,
};
