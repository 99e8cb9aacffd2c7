import { html, nothing, type TemplateResult } from 'lit';
import type { Card } from '../../../../ui/common/question-cards.ts';
import { cardFrame } from '../../../../ui/web/editor/card-frame.ts';
import { checkBox, textField } from '../../../../ui/web/editor/fields.ts';
import { answersSection } from './parts/answers.ts';
import { mediaSection } from './parts/media-field.ts';
import type { PhotoLists } from './parts/photo-lists.ts';
import { photoSection } from './parts/photo-section.ts';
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

export function questionCard(card: Card, place: CardPlace): TemplateResult {
  const { editor, photoLists, number, flagged } = place;
  const { key, type, kind } = card;
  const { cards, storage } = editor;
  const change = (patch: Partial<Card>) => cards.change(key, patch);
  const body = html`
      ${type === 'SHIPS' ? nothing : timing()}
      ${kind.photoText && photoLists ? photoSection(card, cards, photoLists) : mediaSection(card, cards, storage.media)}
      ${kind.photoText ? nothing : html`<div class="answers-area">${answersSection(card, cards)}</div>`}`;
  return cardFrame(card, cards, { number, flagged }, body);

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
