/*
 * Turns a Board snapshot into the lit template of the game screen. boardView prepares the
 * question, answers and team sides for lampBoard and passes it the result of covers, which adds
 * the final, title, jingle and flash sections as the state asks for them. Nothing is stored here,
 * so what is shown depends on the Board passed in.
 */
import { html, nothing, type TemplateResult } from 'lit';
import type { FinalScores } from '../../common/events.ts';
import { hasMark, MAX_ROWS, type Round, shownColor, type Team } from '../../common/round.ts';
import { lampBoard, lampLetters, lampTeam } from '../lamp-board/board.ts';
import type { PassingLayer } from '../passing-layer.ts';

/** Wszystko, co widać na tablicy. */
export interface Board {
  scores: FinalScores;
  roundAwarded: boolean;
  swapped: boolean;
  /**
   * Without a round no team has marks; the question, pot and answers below have their own
   * fallbacks too.
   */
  round?: Round;
  final?: FinalScores;
  /** Plansza z tytułem, która stoi, aż ktoś ją zdejmie. */
  cover?: 'start' | 'title';
  buzzed: Team;
  centreX: PassingLayer;
  jingle: PassingLayer;
  flash: PassingLayer;
  fullScreen: boolean;
}

const TEAMS = [1, 2] as const;

const teamOf = ({ team1, team2, t1, t2 }: FinalScores, team: Team) =>
  team === 1 ? { name: team1, score: t1 } : { name: team2, score: t2 };

export function boardView(board: Board): TemplateResult {
  const { round, scores, swapped, centreX } = board;
  const side = (team: Team) => ({
    ...teamOf(scores, team),
    hasMark: (count: number) => round !== undefined && hasMark(round, team, count),
  });
  // Places in round.revealed count from 1, so the answer at index 0 is revealed when the list
  // contains 1. Rows past MAX_ROWS are cut before this.
  const answers = (round?.question.answers ?? [])
    .slice(0, MAX_ROWS)
    .map((answer, place) => ({ ...answer, revealed: round?.revealed.includes(place + 1) === true }));
  return lampBoard(
    {
      question: round?.question.question ?? 'OCZEKIWANIE...',
      answers,
      pot: round?.pot ?? 0,
      left: side(1),
      right: side(2),
      swapped,
      centreX: centreX.phase === 'on',
    },
    covers(board),
  );
}

/**
 * The jingle and flash sections stay in the page in any phase but 'off' and carry the phase as a
 * class, so styles can act on it.
 */
const covers = (board: Board) => html`
  ${board.final ? finalScreen(board.final) : nothing}
  ${board.cover ? html`<section class="cover ${board.cover}">${title()}</section>` : nothing}
  ${
    board.jingle.phase === 'off'
      ? nothing
      : html`<section class="cover jingle ${board.jingle.phase}">${title()}${scoreRow(board.scores)}</section>`
  }
  ${board.flash.phase === 'off' ? nothing : flash(board)}
  <img class="logo" src="/img/logo_tramvela_mini.png" alt="Tramvela Quiz" ?hidden=${board.fullScreen}>`;

const title = () => html`<p class="title-word">${lampLetters('FAMILIADA')}</p>`;

const teamPanel = (scores: FinalScores, team: Team, outcome = '') =>
  lampTeam(teamOf(scores, team), team, outcome);

const scoreRow = (scores: FinalScores) =>
  html`<div class="score-row">${TEAMS.map((team) => teamPanel(scores, team))}</div>`;

function finalScreen(scores: FinalScores) {
  // The lead is seen from team 1, and team 2 gets it negated: 200 to 150 gives 50 and -50, so
  // winner and loser. A tie gives both an empty outcome.
  const lead = scores.t1 - scores.t2;
  const outcome = (ahead: number) => (ahead > 0 ? 'winner' : ahead < 0 ? 'loser' : '');
  return html`
    <section class="cover final">
      ${title()}
      <div class="score-row">${teamPanel(scores, 1, outcome(lead))}${teamPanel(scores, 2, outcome(-lead))}</div>
    </section>`;
}

/**
 * The colour depends on whether the sides are swapped, but the name follows the team that buzzed.
 */
const flash = ({ buzzed, swapped, scores, flash: { phase } }: Board) => html`
  <section class="cover flash ${shownColor(buzzed, swapped)} ${phase}">
    <p class="title-word">FAMILIADA</p>
    <p class="who">${buzzed === 1 ? scores.team1 : scores.team2}</p>
  </section>`;
