import { html, nothing } from 'lit';
import { plural } from '../../../../../core/common/polish.ts';
import { tiedWords } from '../../../../../ui/common/tied-words.ts';
import { withIcons } from '../../../../../ui/web/icons/with-icons.ts';
import { questionLines } from '../../../common/question-lines.ts';
import { inPlayoff, type Moment } from './moment.ts';
import { timerBadge } from './timer.ts';
import { titleShape } from './title-shape.ts';

const LINE_MARKS = ['', '', 'multi-line two-lines', 'multi-line three-lines'];

/** Odznaka zegara i liczba graczy mają stałe miejsca, więc pytanie nie rusza się między nimi. */
export const questionHeader = (moment: Moment, players: number | undefined) => html`
  <header class="question-top">
    <div>${timerBadge(moment)}</div>
    <div class="title">${inPlayoff(moment.state) ? playoffTitle(moment) : questionTitle(moment)}</div>
    <div class="standing">${moment.party ? nothing : standing(moment, players)}</div>
  </header>`;

function standing({ state }: Moment, players: number | undefined) {
  const count = state.questions?.length ?? 0;
  const number = (state.activeQuestionIndex ?? 0) + 1;
  return html`
    ${count > 1 && number > 0 ? html`<p class="kicker">Pytanie <b>${number} z ${count}</b></p>` : nothing}
    ${players === undefined ? nothing : html`<p><b id="user-count-header" class="figure">${players}</b> ${plural(players, 'gracz', 'graczy', 'graczy')}</p>`}`;
}

function questionTitle({ state, question, entrance }: Moment) {
  const text = state.type ? (question?.question ?? '') : '...';
  const marks = LINE_MARKS[Math.min(questionLines(text).length, 3)];
  const { lines, rows, perRow } = titleShape(tiedWords(text));
  const flows = text.includes('<br>') ? '' : 'flows';
  return html`
    <h1 id="main-q" class="${marks} ${flows} ${entrance ? 'animate-question' : ''}" style="--rows: ${rows}; --per-row: ${perRow}; --length: ${text.length}">
      ${lines.map((line, row) => html`${row ? html` <br>` : nothing}${line}`)}
    </h1>`;
}

function playoffTitle({ state }: Moment) {
  const word = state.playoff?.word ?? '';
  const { rows, perRow } = titleShape(word);
  return html`
    <h1 id="main-q" class="playoff-word" style="--rows: ${rows + 1}; --per-row: ${perRow}">
      ${word ? html`${word} <small>${withIcons('🎤 DOGRYWKA')}</small>` : nothing}
    </h1>`;
}
