import { html, type TemplateResult } from 'lit';
import { percent } from '../../../common/figures.ts';
import type { AnswerStats } from '../../../common/state.ts';

/** Udział pierwszej strony w procentach; bez głosów po równo. */
const shareOf = (a: number, b: number): number => (a + b === 0 ? 50 : percent(a, a + b));

export function battleBar({ A = 0, B = 0 }: AnswerStats = {}): TemplateResult {
  const share = shareOf(A, B);
  return html`
    <div class="battle figure" id="hot-battle-bar-container" style="--share: ${share}%">
      <i></i><b>${share}%</b><b>${100 - share}%</b>
    </div>`;
}
