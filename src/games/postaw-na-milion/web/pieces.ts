import '../common/events.ts';
import { html, type TemplateResult } from 'lit';
import { formatMoney } from '../../milionerzy/common/money.ts';
import { type BetMove, BUNDLE, moveBundles } from '../common/bets.ts';

export const worth = (bundles: number): string => formatMoney(bundles * BUNDLE);

/** Stopnie podium wyrastają po kolei, od trzeciego miejsca. */
const PODIUM_STEP_MS = 400;
const PODIUM_POP_MS = 600;
export const PODIUM_MS = 2 * PODIUM_STEP_MS + PODIUM_POP_MS;
export const podiumPace = `--step: ${PODIUM_STEP_MS}ms; --pop: ${PODIUM_POP_MS}ms`;

/** Po tylu milisekundach otwiera się kolejna zapadnia; dobra jest zawsze ostatnia. */
export const doorOpensAfter = (turn: number): number => 600 + turn * 1100;

export const bundleBars = (count: number): TemplateResult[] =>
  Array.from({ length: count }, (_, index) => html`<i class="bundle" style="--n: ${index}"></i>`);

export interface BetTable {
  bets: readonly number[];
  held: number;
  /** Bez tego przyciski są zgaszone. */
  place?: ((bets: number[]) => void) | undefined;
}

/** Przyciski jednej zapadni. Nie są `.button`, bo tu dwa szybkie stuknięcia to dwa pliki. */
export function betControls({ bets, held, place }: BetTable, door: number, amount: unknown): TemplateResult {
  function step(move: BetMove, label: string) {
    const moved = place && moveBundles(bets, held, door, move);
    return html`<button type="button" class="step ${move}" ?disabled=${!moved} @click=${() => moved && place(moved)}>${label}</button>`;
  }
  return html`<div class="steps">${step('less', '−')}<output>${amount}</output>${step('more', '+')}${step('all', 'wszystko')}</div>`;
}
