import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import type { Card } from '../../../../ui/common/question-cards.ts';
import { answersSection } from '../../../../ui/web/editor/answers.ts';
import { checkBox, textField } from '../../../../ui/web/editor/fields.ts';
import { mediaSection } from '../../../../ui/web/editor/media-field.ts';
import type { PhotoLists } from '../../../../ui/web/editor/photo-lists.ts';
import { photoSection } from '../../../../ui/web/editor/photo-section.ts';
import type { QuizEditor } from './quiz-editor.ts';

export interface CardPlace {
  editor: QuizEditor;
  photoLists?: PhotoLists;
  number: number;
  /** Pierwsza uwaga przed zapisem jest przy tej karcie. */
  flagged: boolean;
}

const NOTES: Readonly<Record<string, unknown>> = {
  LETTER: '⚠️ Speedrun i Eliminacja są niedostępne dla pytań z literą',
  WYBORCZY: '👑 Speedrun i Eliminacja niedostępne. Czas = sekundy na jedno zdjęcie.',
  HNC: html`🏆 Speedrun i Eliminacja niedostępne. Czas = sekundy na jeden mecz. Dozwolone liczby zdjęć:
    <b>4, 8 lub 16</b>.`,
};

function labelOf({ type, kind }: Card): string {
  if (type === 'MUSIC') return 'MUSIC (5 odp)';
  return type === 'WYBORCZY' && kind.photoText ? '👑 Wyborczy' : type;
}

export function questionCard(card: Card, place: CardPlace): TemplateResult {
  const { editor, photoLists, number, flagged } = place;
  const { key, type, kind } = card;
  const { cards, storage } = editor;
  const change = (patch: Partial<Card>) => cards.change(key, patch);
  return html`
    <article class="card question-card ${flagged ? 'validation-error' : ''}" id="card-${key}"
      data-type=${type} data-question-number=${number}>
      <header>
        <h2>Pytanie ${number}: ${labelOf(card)}</h2>
        <button type="button" class="button quiet" title="Przesuń w górę" @click=${() => cards.moveQuestionUp(key)}>
          ${arrow('M6 15l6-6 6 6')}
        </button>
        <button type="button" class="button quiet" title="Przesuń w dół" @click=${() => cards.moveQuestionDown(key)}>
          ${arrow('M6 9l6 6 6-6')}
        </button>
        <button type="button" class="button danger" @click=${() => cards.removeQuestion(key)}>Usuń</button>
      </header>
      <label class="field question">
        Treść pytania / Tytuł
        <textarea class="q-text" rows="1" placeholder="Wpisz pytanie..." .value=${live(card.text)}
          @input=${({ currentTarget }: Event) => change({ text: (currentTarget as HTMLTextAreaElement).value })}></textarea>
      </label>
      ${type === 'SHIPS' ? nothing : timing()}
      ${kind.photoText && photoLists ? photoSection(card, cards, photoLists) : mediaSection(card, cards, storage.media)}
      ${kind.photoText ? nothing : html`<div class="answers-area">${answersSection(card, cards)}</div>`}
    </article>`;

  function timing() {
    return html`
      <div class="timing">
        <label class="time">
          Czas (sekundy)
          ${textField({ className: 'q-time', type: 'number', value: card.time, label: 'Czas (sekundy)', input: (time) => change({ time }) })}
        </label>
        ${kind.boxes ? boxes() : html`<p class="note">${NOTES[type]}</p>`}
      </div>`;
  }

  function boxes() {
    return html`
      ${checkBox('⏱️ Speedrun (punkty tylko dla 10 pierwszych: 1000→100)', {
        className: 'q-speedrun',
        id: `speedrun-${key}`,
        checked: card.speedrun,
        toggle: (speedrun) => change({ speedrun }),
      })}
      ${checkBox('💀 Eliminacja (zła odp. = odpadasz, wynik zerowany)', {
        className: 'q-elimination',
        id: `elimination-${key}`,
        checked: card.elimination,
        toggle: (elimination) => change({ elimination }),
      })}`;
  }
}

const arrow = (path: string) => html`
  <svg viewBox="0 0 24 24" width="24" fill="none" stroke="currentColor" stroke-width="3" stroke-linecap="round"
    stroke-linejoin="round" aria-hidden="true"><path d=${path}></path></svg>`;
