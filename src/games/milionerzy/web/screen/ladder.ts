/*
 * Draws the money ladder and the row of lifeline badges, along with two icons for those badges. It
 * holds no state and knows no game rules: callers say which rung is current, which are done and
 * whether the player fell.
 */
import { html, svg, type TemplateResult } from 'lit';
import { classMap } from 'lit/directives/class-map.js';
import { showMoney } from '../../common/money.ts';

export interface Ladder {
  amounts: readonly number[];
  checkpoints: readonly number[];
  currency: string;
  level: number;
  highlighted: boolean;
  doneUpTo?: number;
  fell?: boolean;
}

export function renderLadder({
  amounts,
  checkpoints,
  currency,
  level,
  highlighted,
  doneUpTo = 0,
  fell,
}: Ladder): TemplateResult {
  const rungs = amounts.map((amount, index) => {
    const rung = index + 1;
    const current = highlighted && rung === level;
    // Marks can overlap. At level 5 rungs 1 to 4 are done; with doneUpTo 5 the fifth is done as
    // well, and still current if highlighted. A fall shows only on the current rung, so without
    // highlighting it is not visible.
    const marks = {
      safe: checkpoints.includes(rung),
      done: rung < level || rung <= doneUpTo,
      current,
      fell: current && Boolean(fell),
    };
    return html`<li class=${classMap(marks)}><span>${rung}</span><i></i><b>${showMoney(amount, currency)}</b></li>`;
  });
  // Reversed so that the highest amount is on top. The array comes fresh from map, so turning it
  // in place leaves the caller's amounts alone.
  return html`<ol class="ladder figure">${rungs.reverse()}</ol>`;
}

/**
 * The shapes passed in must be made with lit's svg tag; through html they would land in the wrong
 * namespace and not be drawn.
 */
const icon = (shapes: TemplateResult) => html`<svg viewBox="0 0 48 32">${shapes}</svg>`;

export const PHONE_ICON = icon(
  svg`<path d="M14 2c-3 1-5 4-4 8 2 9 11 19 21 20 4 0 6-2 7-5l-7-5-4 3c-4-2-8-6-10-10l3-4z" />`,
);

export const AUDIENCE_ICON = icon(svg`
  <circle cx="24" cy="8" r="6" /><path d="M14 30v-6c0-11 20-11 20 0v6z" />
  <circle cx="9" cy="12" r="4.5" /><path d="M1 30v-4c0-6 7-9 12-7-2 4-1 7-1 11z" />
  <circle cx="39" cy="12" r="4.5" /><path d="M47 30v-4c0-6-7-9-12-7 2 4 1 7 1 11z" />`);

export interface Badge {
  face: TemplateResult | string;
  mark: 'used' | 'active' | '';
}

export const badges = (list: Badge[]): TemplateResult =>
  html`<ul class="badges figure">${list.map(({ face, mark }) => html`<li class=${mark}>${face}</li>`)}</ul>`;
