/*
 * Draws the names and scores of both teams, swapping the sides when the state asks for it.
 * teamScores settles each team's name and rounded score from fresh and the state, then hands every
 * card both teams so it can tell whether its own leads.
 */
import { html, nothing } from 'lit';
import { tiedWords } from '../../../../../ui/common/tied-words.ts';
import type { QuizTeam, QuizTeams, TeamLetter } from '../../../common/state.ts';
import type { TvState } from '../scene.ts';

/** Punkty drużyny mają ułamki, bo słabsza dostaje więcej za odpowiedź; na ekranie są całe. */
export const wholeScore = (score: number | undefined): number => Math.round(score ?? 0);

/** `fresh`: punkty, które przyszły po stanie; pusta nazwa zostawia w nich dawną. */
export function teamScores(state: TvState, fresh: QuizTeams | undefined) {
  // The name falls through empty strings one source at a time, but the score source is chosen as a
  // whole: when fresh exists, its 0 counts and the state's score is ignored.
  const team = (letter: TeamLetter): QuizTeam => ({
    name: fresh?.[letter].name || state.teams?.[letter]?.name || `Team ${letter}`,
    score: wholeScore((fresh ?? state.teams)?.[letter]?.score),
  });
  const [A, B] = [team('A'), team('B')];
  // Built anew on each call, so reversing it in place below does not carry over to the next
  // drawing.
  const cards = [card('A', A, B), card('B', B, A)];
  return html`
    <section class="scene team-scores" id="leaderboard">
      ${
        state.partyTeamLeaderboardActive
          ? html`<img class="logo" src=${state.partyLeaderboardLogoUrl || '/img/logo_tramvela.png'} alt="">`
          : nothing
      }
      <h1>WYNIK DRUŻYN</h1>
      <div class="teams" style="--digits: ${String(Math.max(A.score, B.score)).length}">
        ${state.partyTeamsSidesSwapped ? cards.reverse() : cards}
      </div>
    </section>`;
}

/**
 * Compares rounded scores: 100.4 against 99.6 puts 100 on both cards, and neither leads.
 */
const card = (letter: TeamLetter, team: QuizTeam, rival: QuizTeam) => html`
  <article class="team ${team.score > rival.score ? 'leads' : ''}" data-answer=${letter}>
    <h2 style="--length: ${team.name.length}"><span id="screen-team-name-${letter.toLowerCase()}" class="fitted">${tiedWords(team.name)}</span></h2>
    <b id="screen-team-score-${letter.toLowerCase()}" class="figure">${team.score}</b>
  </article>`;
