import { html, nothing, type TemplateResult } from 'lit';
import { clamp } from '../../../../../core/common/numbers.ts';
import { percent } from '../../../common/figures.ts';
import type { QuizQuestion } from '../../../common/quiz-file.ts';
import type { AnswerStats } from '../../../common/state.ts';
import { choiceButtons, isDuel } from '../inputs/choice.ts';
import { picturePair } from '../inputs/picture-pair.ts';
import { answerTexts, type Phone, type PhoneView, type QuizState } from '../phone.ts';
import { estimationChart } from './estimation-chart.ts';
import { eliminated, questionHead } from './question-view.ts';

/** Udział pierwszej strony w procentach; bez głosów po równo. */
const shareOf = (a: number, b: number): number => (a + b === 0 ? 50 : percent(a, a + b));

const battleBar = ({ A = 0, B = 0 }: AnswerStats) => {
  const share = shareOf(A, B);
  return html`
    <div class="battle figure" id="hot-battle-bar-container" style="--share: ${share}%">
      <i></i><b>${share}%</b><b>${100 - share}%</b>
    </div>`;
};

function wordCloud({ openCloud }: QuizState): TemplateResult {
  if (!openCloud?.length) {
    return html`<div class="state"><h2>Brak odpowiedzi</h2><p class="muted">Gracze jeszcze nie odpowiedzieli</p></div>`;
  }
  const top = Math.max(1, ...openCloud.map(({ count }) => count));
  return html`
    <ul class="cloud">
      ${openCloud.map(({ word, count }) => {
        const size = clamp(14 + (34 * count) / top, 14, 48);
        return html`<li style="font-size: ${size}px">${word}${count > 1 ? ` (${count})` : nothing}</li>`;
      })}
    </ul>`;
}

function resultsOf(question: QuizQuestion, state: QuizState, me: Phone): unknown {
  const { type } = question;
  if (type === 'OPEN' || type === 'LETTER') return wordCloud(state);
  if (type === 'ESTIMATION') return estimationChart(question, state);
  const pair = type === 'HOT_OR_NOT';
  const duel = isDuel(question) || (pair && state.showStats);
  return html`
    ${pair ? picturePair(question, state, me) : choiceButtons(question, state, me)}
    ${duel ? battleBar(state.stats ?? {}) : nothing}`;
}

const hasResults = (question: QuizQuestion) =>
  ['OPEN', 'LETTER', 'ESTIMATION', 'HOT_OR_NOT'].includes(question.type) ||
  answerTexts(question).some(Boolean);

export const resultsView: PhoneView = {
  id: 'voting-screen',
  fits: ({ type, activeQuestion }) => type === 'GAME_STATS' && Boolean(activeQuestion),
  draw(state, me) {
    const question = state.activeQuestion as QuizQuestion;
    return html`
      ${questionHead(question, state, me)}
      ${hasResults(question) ? resultsOf(question, state, me) : html`<p class="state">Patrz na ekran!</p>`}
      ${
        me.answerWaits()
          ? html`<p class="note">Twoja odpowiedź nie dotarła na czas: zabrakło połączenia.</p>`
          : nothing
      }
      ${me.playerEliminated ? eliminated : nothing}`;
  },
};
