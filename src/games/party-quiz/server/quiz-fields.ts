/*
 * Adds the Party fields to the quiz state, separately for the TV and for phones. The TV fields are
 * filled when the scene is Party's and are null or false otherwise, so a classic quiz shows
 * nothing of them. Phones get the same fields as undefined, with the letter game and the final
 * screen overridden while Party is on.
 */
import type { QuizExtension } from '../../quiz/server/extension.ts';
import { fastListRound } from '../common/state.ts';
import { partyLogo } from '../common/welcome.ts';
import type { PartyGame } from './party-game.ts';

/** Co Party Quiz dopisuje do stanu quizu, z którego rysuje telewizor. */
export const quizFields = ({ state, isOn }: PartyGame): QuizExtension => ({
  stateFields({ scene, activeQuestion }) {
    const on = scene === 'party';
    // Team results need both the flag and the Party scene, so a flag left raised can't cover
    // another scene.
    const results = on && state.teamLeaderboardVisible;
    const { blue, red } = state.teams;
    // With results up, the last spread replaces the type and teams, blue as A and red as B. When
    // they are down it spreads false, which adds nothing.
    return {
      partyQuizSelected: on ? state.selectedAnswerIndex : null,
      partyLetter: on ? state.currentLetter : null,
      partyEstimationAnswer: on ? (state.estimationAnswer?.value ?? null) : null,
      partyFastList: on && activeQuestion?.type === 'FAST_LIST' ? fastListRound(state, activeQuestion) : null,
      partyTeamLeaderboardActive: results,
      partyLeaderboardLogoUrl: results ? partyLogo(state.quiz?.meta.welcome) : null,
      partyTeamsSidesSwapped: on && state.swapped,
      ...(results && {
        type: 'LEADERBOARD',
        teamBattleMode: true,
        teams: { A: { ...blue, playerCount: 0 }, B: { ...red, playerCount: 0 } },
      }),
    };
  },

  /** Telefony tych pól nie rysują, na literę odpowiadają tu na głos drużyny, a po finale nic już nie pyta. */
  phoneFields: () => ({
    ...(isOn() && { letterGame: null }),
    ...(isOn() && state.finalScreenVisible && { type: 'INTRO' }),
    partyQuizSelected: undefined,
    partyLetter: undefined,
    partyEstimationAnswer: undefined,
    partyFastList: undefined,
    partyLeaderboardLogoUrl: undefined,
    partyTeamsSidesSwapped: undefined,
  }),
});
