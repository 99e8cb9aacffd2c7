import { html, nothing, type TemplateResult } from 'lit';
import { textOf } from '../../../core/common/read.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { swapped } from '../../../ui/web/editor/card-list.ts';
import { textField } from '../../../ui/web/editor/fields.ts';
import { fileButton } from '../../../ui/web/editor/file-drop.ts';
import { unlessInHand } from '../../../ui/web/field-in-hand.ts';
import type { Question } from '../../common/questions.ts';
import { drawing, renderCards } from '../state.ts';

/** Przycisk, który zmienia budowę karty. */
export function action(label: string, press: () => unknown, title?: string): TemplateResult {
  function pressed() {
    press();
    renderCards();
  }
  return html`<button type="button" class="button ${title ? 'quiet' : ''}" title=${title ?? nothing}
    aria-label=${title ?? nothing} @click=${pressed}>${label}</button>`;
}

/** Strzałki i usuwanie. `keep` dostaje numery elementów, które zostają, w nowej kolejności. */
export function orderTools(
  count: number,
  place: number,
  keep: (order: readonly number[]) => void,
  what: string,
) {
  const order = Array.from({ length: count }, (_, each) => each);
  const move = (step: 1 | -1) => keep(swapped(order, place, step));
  return html`
    <span class="order">
      ${action('↑', () => move(-1), 'Wyżej')}
      ${action('↓', () => move(1), 'Niżej')}
      ${action('×', () => keep(order.filter((each) => each !== place)), `Usuń ${what}`)}
    </span>`;
}

export const writeTo = (record: Record<string, unknown>, field: string) =>
  drawing((value: unknown) => {
    record[field] = value;
  });

interface NumberField {
  label: string;
  value: unknown;
  placeholder?: string | number;
  range?: readonly [min: number, max: number];
  input(value: number | ''): unknown;
}

export function numberField({
  label,
  value,
  placeholder = label,
  range,
  input,
}: NumberField): TemplateResult {
  const typed = drawing((event: Event) => input(fieldValue(event) === '' ? '' : Number(fieldValue(event))));
  return html`<input type="number" class="number" aria-label=${label} placeholder=${placeholder} step="any"
    min=${range?.[0] ?? nothing} max=${range?.[1] ?? nothing} .value=${unlessInHand(textOf(value))} @input=${typed}>`;
}

/** Pole tekstu, który mógł poprawić Test AI: ramka znika, gdy gospodarz zacznie w nim pisać. */
export function markedField(question: Question, field: 'question' | 'answer') {
  return {
    className: question._ai?.[field] ? 'ai-changed' : '',
    input(text: string) {
      delete question._ai?.[field];
      writeTo(question, field)(text);
    },
  };
}

export const fact = (text: unknown, beside?: unknown): TemplateResult =>
  html`<p class="fact"><span>${text}</span> <b>${beside ?? nothing}</b></p>`;

interface AudioRow {
  label: string;
  path: string;
  placeholder: string;
  input(path: string): void;
  take(file: File): void;
}

export const audioRow = ({ label, path, placeholder, input, take }: AudioRow): TemplateResult => html`
  <div class="field">
    ${label}
    <div class="media-path">
      ${textField({ className: '', value: path, label, placeholder, input })}
      ${fileButton({ label: '📂 Z dysku', accept: 'audio/*', take: ([file]) => file && take(file) })}
    </div>
  </div>`;
