import { html } from 'lit';
import { shares } from '../../../common/figures.ts';
import type { AnswerStats } from '../../../common/state.ts';

/** Dwie strony głosowania na jednym pasku. */
export function battleBar({ A = 0, B = 0 }: AnswerStats) {
  const [first, second] = shares(A, B);
  return html`
    <div id="live-battle-bar-container" class="figure">
      <div id="live-battle-bar-fill" style="width: ${A + B > 0 ? (A / (A + B)) * 100 : 50}%"></div>
      <span id="score-val-a">${first}%</span>
      <span id="score-val-b">${second}%</span>
    </div>`;
}
