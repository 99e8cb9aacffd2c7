/*
 * Draws the host's view of the answers for three sorts of question: lettered choices, a number
 * estimate and a word cloud. Each function turns a question and the current game state into a lit
 * template and keeps nothing between draws. Vote counts for choices and estimates stay out until
 * `showsResults` allows them. Only the word cloud sends commands, to start and end a playoff.
 */
import { html, nothing } from 'lit';
import { withComma } from '../../../core/common/polish.ts';
import { textOf } from '../../../core/common/read.ts';
import { correctAnswers } from '../../../games/quiz/common/correct-answers.ts';
import { percent } from '../../../games/quiz/common/figures.ts';
import { ANSWER_LETTERS, showsResults } from '../../../games/quiz/common/state.ts';
import type { QuestionView } from './question-kinds.ts';

/**
 * Counts from A: index 0 gives A and index 2 gives C.
 */
const letterOf = (index: number) => String.fromCharCode(65 + index);

/** Wiersz na odpowiedź. Pusta odpowiedź nie ma wiersza, ale zachowuje swoją literę. */
export function choiceRows(view: QuestionView) {
  const { question, state } = view;
  // Empty until the host reveals the answer, so no row is marked too early.
  const right = new Set(state.showCorrect ? correctAnswers(question) : []);
  // Gives 0 when there are no statistics yet, when nobody chose the answer, or when the index has
  // no letter.
  const votes = (index: number) => {
    const letter = ANSWER_LETTERS[index];
    return (letter && state.stats?.[letter]) || 0;
  };
  const answers = question.answers ?? [];
  // With no votes this is 0, and `all && …` below then gives a share of 0 instead of dividing by
  // zero. With votes 1 and 3 the shares are 0.25 and 0.75.
  const all = answers.reduce((sum, _answer, index) => sum + votes(index), 0);
  return answers.map((answer, index) =>
    // Party Quiz ma pytania, w których odpowiedź nie jest tekstem.
    textOf(answer)
      ? html`
        <div
          class="answer ${right.has(index) ? 'correct' : ''}" data-answer=${letterOf(index)}
          style=${showsResults(view.state) ? `--share: ${all && votes(index) / all}` : ''}
        >
          <b>${letterOf(index)}</b>
          <span>${answer}${right.has(index) ? ' ✅' : ''}</span>
          ${showsResults(view.state) ? html`<output class="figure">(${votes(index)})</output>` : nothing}
        </div>`
      : nothing,
  );
}

export function estimation(view: QuestionView) {
  // A missing range falls back to 0–100. A missing correct value is shown as '?', while a correct
  // value of 0 is shown as a number.
  const { correctValue, min = 0, max = 100 } = view.question;
  // Before results are shown the list is empty, which also hides the whole line of player answers.
  const buckets = (showsResults(view.state) && view.state.estimationStats) || [];
  const all = buckets.reduce((sum, { count }) => sum + count, 0);
  return html`
    <p class="estimation"><b class="badge">✓</b> Poprawna wartość: <b>${correctValue == null ? '?' : withComma(correctValue)}</b> (zakres ${withComma(min)} – ${withComma(max)})</p>
    ${
      buckets.length
        ? html`
          <p class="tags">Odpowiedzi graczy: ${buckets.map(({ value, count }) => {
            const share = percent(count, all);
            return html`<span class="badge">${withComma(value)}: ${count}${share > 0 ? ` (${share}%)` : ''}</span> `;
          })}</p>`
        : nothing
    }`;
}

/**
 * Each word is a button that starts a playoff about it. Its size grows with the count up to a
 * limit: 1 answer gives 16px, 3 give 20px, and from 7 on it stays at 28px. The playoff card
 * depends only on `playoff.active`, so it shows even when the cloud is empty, with missing votes
 * counted as 0.
 */
export function wordCloud({ state: { openCloud, playoff }, commands: { send } }: QuestionView) {
  return html`
    ${
      openCloud?.length
        ? html`
          <p class="muted small">Wyniki (chmura słów). Kliknij słowo, aby uruchomić dogrywkę TAK/NIE (bez punktów):</p>
          <p class="tags cloud">
            ${openCloud.map(
              ({ word, count }) => html`
                <button
                  type="button" class="badge" style="font-size: ${Math.min(28, 14 + 2 * count)}px"
                  title="Kliknij – dogrywka: Czy ${word} rozkręca duvadoę?" @click=${() => send('admin_start_playoff', word)}
                >${word}${count > 1 ? ` (${count})` : ''}</button> `,
            )}
          </p>`
        : html`
          <p class="muted">Brak odpowiedzi (gracze jeszcze nie wpisali lub nie pokazano statystyk). Kliknij „Statystyki”, potem wyniki będą tutaj klikalne (dogrywka TAK/NIE).</p>`
    }
    ${
      playoff?.active
        ? html`
          <div class="playoff card">
            <span>🎤 Dogrywka: <b>${playoff.word}</b> – TAK: ${playoff.stats?.A ?? 0}, NIE: ${playoff.stats?.B ?? 0}</span>
            <button type="button" class="button" @click=${() => send('admin_end_playoff')}>Zakończ dogrywkę</button>
          </div>`
        : nothing
    }`;
}
