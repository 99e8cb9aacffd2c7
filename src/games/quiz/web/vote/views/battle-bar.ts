/*
 * Draws two vote counts as a split bar; missing counts are zero, and with no votes the split sits
 * at 50%.
 */
import { html, type TemplateResult } from 'lit';
import { shares } from '../../../common/figures.ts';
import type { AnswerStats } from '../../../common/state.ts';

export function battleBar({ A = 0, B = 0 }: AnswerStats = {}): TemplateResult {
  const [first, second] = shares(A, B);
  return html`
    <div class="battle figure" id="hot-battle-bar-container" style="--share: ${A + B > 0 ? first : 50}%">
      <i></i><b>${first}%</b><b>${second}%</b>
    </div>`;
}
