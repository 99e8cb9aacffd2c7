/*
 * Builds the pieces of a phone's duel view from the tournament state. They hold no state: the
 * caller passes in the chosen side and handles taps.
 */
import './phone-views.css';
import { html, nothing, type TemplateResult } from 'lit';
import { championOf, type HncMatch, type HncSide, type HncState, matchNumber } from '../../common/hnc.ts';
import { picture } from '../picture.ts';
import { resultBar } from './result-bar.ts';

export const notice = (large: string, small = ''): TemplateResult =>
  html`<div class="state"><h1>${large}</h1><p>${small}</p></div>`;

export const championNotice = (state: HncState): TemplateResult =>
  notice('🏆 KONIEC TURNIEJU', championOf(state)?.desc);

export const matchHeading = (state: HncState): TemplateResult => html`
  <h1 class="duel-question" ?hidden=${!state.questionText}>${state.questionText}</h1>
  <p class="duel-round"><b class="kicker">${state.matchName || 'RUNDA'}</b><span>Mecz ${matchNumber(state)}</span></p>`;

/**
 * Kept by the caller; `sent` locks the other side.
 */
interface Choice {
  chosen: HncSide | undefined;
  sent: boolean;
  tap(side: HncSide): void;
}

/**
 * Before the result the mark follows the voter's choice, afterwards the winner. With A chosen and
 * sent, B is disabled but A stays enabled, so `tap` can still be called for A and must cope with a
 * repeat.
 */
export function duelButtons(
  { phase }: HncState,
  match: HncMatch,
  { chosen, sent, tap }: Choice,
): TemplateResult {
  const decided = phase === 'match_result';
  function button(side: HncSide) {
    const photo = match[`photo${side}`];
    const marked = decided ? photo?.id === match.winner?.id : side === chosen;
    return html`
      <button data-answer=${side} aria-pressed=${marked}
        ?disabled=${(sent || decided) && !marked} @click=${() => tap(side)}>
        ${picture(photo?.url)}<span><b>${side}</b> ${photo?.desc}</span>
      </button>`;
  }
  return html`<div class="duel-buttons">${button('A')}${button('B')}</div>${decided ? resultBar(match) : nothing}`;
}
