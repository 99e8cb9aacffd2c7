import { html, type TemplateResult } from 'lit';
import { clamp } from '../../../../../core/common/numbers.ts';
import { topCount } from '../../../common/figures.ts';
import type { QuizQuestion } from '../../../common/quiz-file.ts';
import type { QuizState } from '../phone.ts';

export function wordCloud(_question: QuizQuestion, { openCloud }: QuizState): TemplateResult {
  if (!openCloud?.length) {
    return html`<div class="state"><h2>Brak odpowiedzi</h2><p class="muted">Gracze jeszcze nie odpowiedzieli</p></div>`;
  }
  const most = Math.max(...openCloud.map(({ count }) => count));
  const gold = topCount(openCloud);
  return html`
    <ul class="cloud">
      ${openCloud.map(({ word, count }) => {
        const size = clamp(14 + (34 * count) / most, 14, 48);
        return html`<li class=${count === gold ? 'top' : ''} style="font-size: ${size}px">${word}${count > 1 ? ` (${count})` : ''}</li>`;
      })}
    </ul>`;
}
