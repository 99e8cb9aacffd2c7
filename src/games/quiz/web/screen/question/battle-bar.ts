import { html } from 'lit';
import type { AnswerStats } from '../../../common/state.ts';

/** Dwie strony głosowania na jednym pasku. Nowe pytanie zaczyna od zera, a nie od remisu. */
export function battleBar({ A = 0, B = 0 }: AnswerStats, first: boolean) {
  const share = A + B > 0 ? (A / (A + B)) * 100 : 50;
  const label = (side: number) => (first && A + B === 0 ? '0%' : `${Math.round(side)}%`);
  return html`
    <div id="live-battle-bar-container" class="figure">
      <div id="live-battle-bar-fill" style="width: ${share}%"></div>
      <span id="score-val-a">${label(share)}</span>
      <span id="score-val-b">${label(100 - share)}</span>
    </div>`;
}
