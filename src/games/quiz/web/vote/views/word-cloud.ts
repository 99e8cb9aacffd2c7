/*
 * Renders the answers to an open question as a cloud in which more frequent words are larger and
 * those with the top count are marked. A common unit scales the whole cloud to the phone's width.
 */
import { html, type TemplateResult } from 'lit';
import { clamp } from '../../../../../core/common/numbers.ts';
import { topCount } from '../../../common/figures.ts';
import type { QuizQuestion } from '../../../common/quiz-file.ts';
import type { QuizState } from '../phone.ts';

/** Tyle szerokości telefonu dzieli się na litery, żeby najdłuższe słowo nie pękło w połowie. */
const WIDEST_VW = 145;
/**
 * Splits at ordinary spaces only, so a count tied on with a non-breaking space belongs to its
 * word: "Basia (3)" is 9 characters.
 */
const longestPart = (text: string) => Math.max(...text.split(' ').map((part) => part.length));

export function wordCloud(_question: QuizQuestion, { openCloud }: QuizState): TemplateResult {
  if (!openCloud?.length) {
    return html`<div class="state"><h2>Brak odpowiedzi</h2><p class="muted">Gracze jeszcze nie odpowiedzieli</p></div>`;
  }
  const most = Math.max(...openCloud.map(({ count }) => count));
  const gold = topCount(openCloud);
  // With a highest count of 4, a word given twice gets 14 + 17 = 31 and the top one 48.
  const words = openCloud.map(({ word, count }) => ({
    text: count > 1 ? `${word}\u00a0(${count})` : word,
    size: clamp(14 + (34 * count) / most, 14, 48),
    isTop: count === gold,
  }));
  // The most demanding word sets the unit for the whole cloud, which keeps the proportions. An
  // 8-letter word at size 48 gives 145 / 48 / 8, about 0.38vw; on wide screens the 1px limit takes
  // over.
  const unit = Math.min(...words.map(({ text, size }) => WIDEST_VW / size / longestPart(text)));
  return html`
    <ul class="cloud">
      ${words.map(
        ({ text, size, isTop }) =>
          html`<li class=${isTop ? 'top' : ''} style="font-size: calc(${size} * min(1px, ${unit}vw))">${text}</li>`,
      )}
    </ul>`;
}
