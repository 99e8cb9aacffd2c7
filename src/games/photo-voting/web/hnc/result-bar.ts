/*
 * Draws how the votes of a match were split as one bar; B gets what is left of A's share, so 62%
 * stands beside 38%.
 */
import './result-bar.css';
import { html, type TemplateResult } from 'lit';
import { type HncMatch, shareOfA } from '../../common/hnc.ts';

export function resultBar(match: HncMatch): TemplateResult {
  const share = shareOfA(match);
  return html`<p class="duel-bar figure" style="--share: ${share}%"><span>${share}%</span><span>${100 - share}%</span></p>`;
}
