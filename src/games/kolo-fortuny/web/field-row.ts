/*
 * Renders one editable prize row, with an optional ending such as a remove button. Typing writes
 * straight into the given field object, so callers pass a copy if the original must stay
 * unchanged.
 */
import './field-row.css';
import { html, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { textOf } from '../../../core/common/read.ts';
import type { KoloField } from '../../../ui/common/kolo-field.ts';
import { fieldValue } from '../../../ui/web/dom.ts';

/** Pisanie zmienia samo `field`; na serwer trafia dopiero przy zapisie. */
export function fieldRow(field: KoloField, ending?: TemplateResult): TemplateResult {
  const type = (member: 'n' | 'text') => (event: Event) => {
    field[member] = fieldValue(event);
  };
  // live compares with the input's current content, so a reused row shows its new field's text.
  return html`
    <li class="kolo-field field" style="--field: ${field.color ?? '#f1c40f'}">
      <input maxlength="3" aria-label="Numer" .value=${live(textOf(field.n))} @input=${type('n')}>
      <input aria-label="Nagroda" .value=${live(textOf(field.text))} @input=${type('text')}>
      ${ending}
    </li>`;
}
