import { html, nothing } from 'lit';
import type { QuizTeam, TeamLetter } from '../../../common/state.ts';
import type { TvState } from '../scene.ts';

declare module '../../../common/state.ts' {
  interface UpdateStatePayload {
    partyTeamLeaderboardActive?: boolean;
    partyTeamsSidesSwapped?: boolean;
    partyLeaderboardLogoUrl?: string | null;
  }
}

/** Punkty drużyny mają ułamki, bo słabsza dostaje więcej za odpowiedź; na ekranie są całe. */
export const wholeScore = (score: number | undefined): number => Math.round(score ?? 0);

export function teamScores(state: TvState) {
  const { A, B } = state.teams ?? {};
  const cards = [card('A', A, B), card('B', B, A)];
  return html`
    <section class="team-scores" id="leaderboard">
      ${
        state.partyTeamLeaderboardActive
          ? html`<img class="logo" src=${state.partyLeaderboardLogoUrl || '/img/logo_tramvela.png'} alt="">`
          : nothing
      }
      <h1>WYNIK DRUŻYN</h1>
      <div class="teams" style="--digits: ${String(wholeScore(Math.max(A?.score ?? 0, B?.score ?? 0))).length}">
        ${state.partyTeamsSidesSwapped ? cards.reverse() : cards}
      </div>
    </section>`;
}

const card = (letter: TeamLetter, team: QuizTeam | undefined, rival: QuizTeam | undefined) => html`
  <article class="team ${(team?.score ?? 0) > (rival?.score ?? 0) ? 'leads' : ''}" data-answer=${letter}>
    <h2>${team?.name || `Team ${letter}`}</h2>
    <b class="figure">${wholeScore(team?.score)}</b>
  </article>`;
