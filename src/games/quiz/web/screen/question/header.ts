import { html, nothing } from 'lit';
import { questionLines } from './lines.ts';
import { inPlayoff, type Moment } from './moment.ts';
import { timerBadge } from './timer.ts';

const LINE_MARKS = ['', '', 'multi-line two-lines', 'multi-line three-lines'];

/** Odznaka zegara i liczba graczy mają stałe miejsca, więc pytanie nie rusza się między nimi. */
export const questionHeader = (moment: Moment, players: number | undefined) => html`
  <header class="question-top">
    <div>${timerBadge(moment)}</div>
    <div class="title">${inPlayoff(moment.state) ? playoffTitle(moment) : questionTitle(moment)}</div>
    <p class="players">
      ${moment.party ? nothing : html`<b id="user-count-header" class="figure">${players ?? 0}</b> <span>w grze</span>`}
    </p>
  </header>`;

/** Od tylu znaków w wierszu pismo byłoby za małe: taki tekst łamie się sam. */
const LONGEST_LINE = 60;

function questionTitle({ state, question, entrance, party }: Moment) {
  let lines = questionLines(state.type ? (question?.question ?? '') : '...');
  const marks = LINE_MARKS[Math.min(lines.length, 3)];
  if (lines.some((line) => line.length > LONGEST_LINE)) lines = [lines.join(' ')];
  const count = state.questions?.length ?? 0;
  return html`
    ${count > 1 && !party ? html`<p class="kicker">Pytanie ${(state.activeQuestionIndex ?? 0) + 1} z ${count}</p>` : nothing}
    <h1 id="main-q" class="${marks} ${entrance ? 'animate-question' : ''}" style="--longest: ${rowLength(lines)}">
      ${lines.map((line, row) => html`${row ? html`<br>` : nothing}${line}`)}
    </h1>`;
}

/** Z ilu znaków jest najdłuższy rząd na ekranie: tekst bez podziału sam łamie się na dwa albo cztery. */
function rowLength(lines: string[]): number {
  const longest = Math.max(...lines.map((line) => line.length), 1);
  if (lines.length > 1) return longest;
  return longest > LONGEST_LINE ? longest / 4 + 4 : Math.max(longest / 2 + 2, 10);
}

const playoffTitle = ({ state }: Moment) => html`
  <h1 id="main-q" class="playoff-word" style="--longest: ${rowLength([state.playoff?.word ?? ''])}">
    ${state.playoff?.word ? html`${state.playoff.word} <small>🎤 DOGRYWKA</small>` : nothing}
  </h1>`;
