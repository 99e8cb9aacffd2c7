import { html, nothing, type TemplateResult } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { familiadaLedXSvg } from '../../../../ui/web/lamp-board/led-x.ts';
import type { PassingLayer } from '../../../../ui/web/passing-layer.ts';
import type { FamiliadaAnswer } from '../../common/bank.ts';
import type { FinalScores } from '../../common/events.ts';
import { hasMark, MAX_ROWS, type Round, shownColor, type Team } from '../../common/round.ts';

/** Wszystko, co widać na tablicy. */
export interface Board {
  scores: FinalScores;
  roundAwarded: boolean;
  swapped: boolean;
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
const UNLIT = Array(16).fill('•').join(' ');

export const boardView = (board: Board): TemplateResult => html`
  <div class="hall ${board.swapped ? 'swapped' : ''}">
    <header>
      ${teamPanel(board.scores, 1)}
      <div class="question"><h1>${unbroken(board.round?.question.question ?? 'OCZEKIWANIE...')}</h1></div>
      ${teamPanel(board.scores, 2)}
    </header>
    <main>${marks(board.round, 1)}${display(board)}${marks(board.round, 2)}</main>
    ${board.final ? finalScreen(board.final) : nothing}
    ${board.cover ? html`<section class="cover ${board.cover}">${title()}</section>` : nothing}
    ${
      board.jingle.phase === 'off'
        ? nothing
        : html`<section class="cover jingle ${board.jingle.phase}">${title()}${scoreRow(board.scores)}</section>`
    }
    ${board.flash.phase === 'off' ? nothing : flash(board)}
    <img class="logo" src="/img/logo_tramvela_mini.png" alt="Tramvela Quiz" ?hidden=${board.fullScreen}>
  </div>`;

/** Jednoliterowe słowo nie zostaje na końcu wiersza. */
const unbroken = (text: string) => text.replace(/(^|\s)(\p{L}) /gu, '$1$2\u00a0');

/** Litery zapalają się po kolei. */
const letters = (text: string) =>
  [...text].map((letter, place) => html`<i style="--place: ${place}">${letter}</i>`);

const title = () => html`<p class="title-word">${letters('FAMILIADA')}</p>`;

function teamPanel({ team1, team2, t1, t2 }: FinalScores, team: Team, outcome = '') {
  const [name, score] = team === 1 ? [team1, t1] : [team2, t2];
  return html`
    <div class="team team-${team} ${outcome}">
      <p style="--length: ${name.length}">${name}</p>
      ${keyed(score, html`<output>${score}</output>`)}
    </div>`;
}

const scoreRow = (scores: FinalScores) =>
  html`<div class="score-row">${TEAMS.map((team) => teamPanel(scores, team))}</div>`;

const marks = (round: Round | undefined, team: Team) => html`
  <div class="marks" data-team=${team}>
    ${[1, 2, 3].map(
      (count) =>
        html`<div class="mark ${round && hasMark(round, team, count) ? 'lit' : ''}">${familiadaLedXSvg()}</div>`,
    )}
  </div>`;

function display({ round, centreX }: Board) {
  const answers = round?.question.answers ?? [];
  const row = ({ text, points }: FamiliadaAnswer, place: number) =>
    round?.revealed.includes(place + 1)
      ? html`<li class="lit"><b>${place + 1}</b><span style="--length: ${text.length}">${letters(text)}</span><output>${points}</output></li>`
      : html`<li><b>${place + 1}</b><span class="unlit">${UNLIT}</span></li>`;
  return html`
    <div class="display" style="--row-font: ${rowFont(answers.length)}">
      <ol>${answers.slice(0, MAX_ROWS).map(row)}</ol>
      <p class="pot">SUMA: ${round?.pot ?? 0}</p>
      ${centreX.phase === 'on' ? html`<div class="centre-x">${familiadaLedXSvg()}</div>` : nothing}
    </div>`;
}

/** Tak duże, żeby wszystkie wiersze i suma zmieściły się w wysokości tablicy. */
const rowFont = (count: number) => `min(4.2vw, ${(49 / (Math.min(count, MAX_ROWS) + 1)).toFixed(2)}vh)`;

function finalScreen(scores: FinalScores) {
  const lead = scores.t1 - scores.t2;
  const outcome = (ahead: number) => (ahead > 0 ? 'winner' : ahead < 0 ? 'loser' : '');
  return html`
    <section class="cover final">
      ${title()}
      <div class="score-row">${teamPanel(scores, 1, outcome(lead))}${teamPanel(scores, 2, outcome(-lead))}</div>
    </section>`;
}

const flash = ({ buzzed, swapped, scores, flash: { phase } }: Board) => html`
  <section class="cover flash ${shownColor(buzzed, swapped)} ${phase}">
    <p class="title-word">FAMILIADA</p>
    <p class="who">${buzzed === 1 ? scores.team1 : scores.team2}</p>
  </section>`;
