import { html, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import type { Card } from '../../common/question-cards.ts';
import { fieldValue } from '../dom.ts';
import type { Cards } from './cards.ts';

export interface CardFrame {
  number: number;
  /** Pierwsza uwaga przed zapisem jest przy tej karcie. */
  flagged: boolean;
  /** Przyciski przed strzałkami. */
  tools?: unknown;
}

function labelOf({ type, kind }: Card): string {
  if (type === 'MUSIC') return 'MUSIC (5 odp)';
  return type === 'WYBORCZY' && kind.photoText ? '👑 Wyborczy' : type;
}

/** To, co ma karta każdego rodzaju: numer, strzałki, usuwanie i treść pytania. */
export function cardFrame(
  card: Card,
  cards: Cards,
  { number, flagged, tools }: CardFrame,
  body: unknown,
): TemplateResult {
  const { key, type } = card;
  return html`
    <article class="card question-card ${flagged ? 'validation-error' : ''}" id="card-${key}"
      data-type=${type} data-question-number=${number}>
      <header>
        <h2>Pytanie ${number}: ${labelOf(card)}</h2>
        ${tools}
        <button type="button" class="button quiet" title="Przesuń w górę" @click=${() => cards.moveQuestionUp(key)}>
          ${ARROW_UP}
        </button>
        <button type="button" class="button quiet" title="Przesuń w dół" @click=${() => cards.moveQuestionDown(key)}>
          ${ARROW_DOWN}
        </button>
        <button type="button" class="button danger" @click=${() => cards.removeQuestion(key)}>Usuń</button>
      </header>
      <label class="field question">
        Treść pytania / Tytuł
        <textarea class="q-text" rows="1" placeholder="Wpisz pytanie..." .value=${live(card.text)}
          @input=${(event: Event) => cards.change(key, { text: fieldValue(event) })}></textarea>
      </label>
      ${body}
    </article>`;
}

const chevron = (path: string) => html`
  <svg viewBox="0 0 24 24" width="24" fill="none" stroke="currentColor" stroke-width="3" stroke-linecap="round"
    stroke-linejoin="round" aria-hidden="true"><path d=${path}></path></svg>`;

export const ARROW_UP = chevron('M6 15l6-6 6 6');
export const ARROW_DOWN = chevron('M6 9l6 6 6-6');
