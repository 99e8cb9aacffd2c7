/*
 * Draws the light-bulb board: both teams on top, and below them their X marks on either side of a
 * display with the answers and the sum. `lampBoard` builds it all from one `LampBoard` value and
 * keeps no state, so a change shows when the caller renders again. The left side is team 1 and the
 * right side team 2 in the markup.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import { familiadaLedXSvg } from '../../../../ui/web/lamp-board/led-x.ts';

export interface LampTeam {
  name: string;
  score: number;
  /** Czy świeci jej pierwszy, drugi, trzeci X. */
  hasMark(count: number): boolean;
}

export interface LampBoard {
  question: string;
  /**
   * The order matters: the position in this array gives the number shown in the row.
   */
  answers: readonly { text: string; points: number; revealed: boolean }[];
  pot: number;
  left: LampTeam;
  right: LampTeam;
  /** Zamienia tylko barwy stron. */
  swapped: boolean;
  centreX: boolean;
}

const UNLIT = Array(16).fill('•').join(' ');

/** Tablica z żarówek na cały ekran; `covers` leżą na niej. Strona dołącza `board.css`. */
export const lampBoard = (board: LampBoard, covers: unknown = nothing): TemplateResult => html`
  <div class="hall ${board.swapped ? 'swapped' : ''}">
    <header>
      ${lampTeam(board.left, 1)}
      <div class="question"><h1>${tiedWords(board.question)}</h1></div>
      ${lampTeam(board.right, 2)}
    </header>
    <main>${marks(board.left, 1)}${display(board)}${marks(board.right, 2)}</main>
    ${covers}
  </div>`;

/** Litery zapalają się po kolei. */
export const lampLetters = (text: string): TemplateResult[] =>
  [...text].map((letter, place) => html`<i style="--place: ${place}">${letter}</i>`);

/**
 * `keyed` replaces the whole score element when the score changes, not just its text, so an
 * animation attached to it starts afresh.
 */
export const lampTeam = (
  { name, score }: Omit<LampTeam, 'hasMark'>,
  side: 1 | 2,
  outcome = '',
): TemplateResult => html`
  <div class="lamp-team team-${side} ${outcome}">
    <p style="--length: ${name.length}">${tiedWords(name)}</p>
    ${keyed(score, html`<output>${score}</output>`)}
  </div>`;

/**
 * `hasMark` is taken off its object and called on its own, so an implementation must not depend on
 * `this`.
 */
const marks = ({ hasMark }: LampTeam, side: 1 | 2) => html`
  <div class="marks" data-team=${side}>
    ${[1, 2, 3].map((count) => html`<div class="mark ${hasMark(count) ? 'lit' : ''}">${familiadaLedXSvg()}</div>`)}
  </div>`;

/**
 * A hidden answer's text and points are left out of the markup altogether; the row gets bulbs
 * instead.
 */
const row = ({ text, points, revealed }: LampBoard['answers'][number], place: number) =>
  revealed
    ? html`<li class="lit"><b>${place + 1}</b><span style="--length: ${text.length}">${lampLetters(text)}</span><output>${points}</output></li>`
    : html`<li><b>${place + 1}</b><span class="unlit">${UNLIT}</span></li>`;

/**
 * The row font counts one extra line for the sum: 6 answers give 49 / 7 = 7.00vh, unless 4.2vw is
 * smaller.
 */
const display = ({ answers, pot, centreX }: LampBoard) => html`
  <div class="display" style="--row-font: ${rowFont(answers.length)}">
    <ol>${answers.map(row)}</ol>
    <p class="pot">SUMA: ${pot}</p>
    ${centreX ? html`<div class="centre-x">${familiadaLedXSvg()}</div>` : nothing}
  </div>`;

/** Tak duże, żeby wszystkie wiersze i suma zmieściły się w wysokości tablicy. */
const rowFont = (count: number) => `min(4.2vw, ${(49 / (count + 1)).toFixed(2)}vh)`;
