/*
 * Draws the answer buttons of a choice question and decides their marks, for the open question as
 * well as for its results. `choiceButtons` builds the list, `answerMark` gives the class of one
 * button and `answersMark` the class of the whole group. A tap checks again that the question is
 * open before it sends the index.
 */
import { html, nothing } from 'lit';
import { correctAnswers } from '../../../common/correct-answers.ts';
import type { QuizQuestion } from '../../../common/quiz-file.ts';
import { ANSWER_LETTERS } from '../../../common/state.ts';
import { answerTexts, isOpen, type Phone, type QuizState } from '../phone.ts';
import { pictureAddress } from '../pictures.ts';

/**
 * Duels show two options with thumbnails and leave out the vote counts.
 */
const isDuel = ({ type }: QuizQuestion): boolean => type === 'VOTE' || type === 'VOTE_IMG';

/** Znak przy odpowiedzi: dobra, gdy gospodarz ją pokazał, a do tego czasu i w głosowaniach własna. */
export function answerMark(
  index: number,
  question: QuizQuestion,
  { showCorrect }: QuizState,
  me: Phone,
): string {
  const right = correctAnswers(question);
  // Once the right answers are shown, the player's own wrong choice loses its mark. A question
  // without right answers falls through and keeps marking the own choice.
  if (showCorrect && right.length > 0) return right.includes(index) ? 'right' : '';
  return me.answer && 'index' in me.answer && me.answer.index === index ? 'chosen' : '';
}

function thumbnail({ answerImages, imageA, imageB }: QuizQuestion, index: number) {
  // `imageA` and `imageB` cover only indexes 0 and 1; for a higher index that entry is undefined.
  const address = pictureAddress(answerImages?.[index], [imageA, imageB][index]);
  return address ? html`<img class="thumb" src=${address} alt="">` : nothing;
}

/**
 * Missing statistics and all zeros both count as no votes.
 */
const hasVotes = ({ stats }: QuizState) => Object.values(stats ?? {}).some((count) => count > 0);

/** Wyniki nie wjeżdżają drugi raz i gasną dopiero obok dobrej odpowiedzi; bez głosów wyglądałyby na pytanie. */
export function answersMark(state: QuizState, open: boolean): string {
  const { type, showCorrect, activeQuestion } = state;
  // Outside the results the group depends only on whether answers are accepted.
  if (type !== 'GAME_STATS') return open ? '' : 'closed';
  const hasRight = showCorrect && activeQuestion && correctAnswers(activeQuestion).length > 0;
  return hasRight || !hasVotes(state) ? 'results closed' : 'results';
}

/** Te same przyciski przyjmują odpowiedź i pokazują wyniki. */
export function choiceButtons(question: QuizQuestion, state: QuizState, me: Phone) {
  const duel = isDuel(question);
  const open = isOpen(state, me);
  const counted = state.type === 'GAME_STATS' && state.showStats && hasVotes(state) && !duel;
  // Blank texts stay in the list and are skipped while drawing, so positions hold: with the second
  // option blank, the third is still sent as index 2.
  const texts = answerTexts(question).slice(0, duel ? 2 : 5);
  // With no text at all there would be no button to draw, so the player is sent to the big screen.
  if (!texts.some(Boolean)) return html`<p class="state">Patrz na ekran!</p>`;
  const long = texts.some((text) => text.length > 48) ? 'long' : '';
  const five = texts.length > 4 ? 'five' : '';
  return html`
    <div class="answers ${long} ${five} ${answersMark(state, open)}" id="answers-grid">
      ${texts.map((text, index) => {
        const letter = ANSWER_LETTERS[index] ?? 'A';
        if (!text) return nothing;
        return html`
          <button class="answer ${answerMark(index, question, state, me)}" data-answer=${letter}
            @click=${() => isOpen(state, me) && me.sendAnswer({ index })}>
            <b>${letter}</b>${duel ? thumbnail(question, index) : nothing}<span>${text}</span>
            ${counted ? html`<i class="figure">${state.stats?.[letter] ?? 0}</i>` : nothing}
          </button>`;
      })}
    </div>`;
}
