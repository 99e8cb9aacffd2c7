import { html, nothing, type TemplateResult } from 'lit';
import { settles } from '../../../../ui/web/settles.ts';

export interface ButtonLook {
  look?: string;
  hint?: string;
  off?: boolean;
  /** Każde naciśnięcie to krok dalej, także bardzo szybkie. */
  step?: boolean;
}

export const button = (
  label: unknown,
  press: () => unknown,
  { look = '', hint, off, step = false }: ButtonLook = {},
): TemplateResult =>
  html`<button type="button" class="button ${look}" ?data-step=${step} ${settles(typeof label === 'string' ? label : '', / main\b/.test(` ${look}`))} title=${hint ?? nothing} ?disabled=${off} @click=${() => press()}>${label}</button>`;

export const pair = (...parts: unknown[]): TemplateResult => html`<div class="pair">${parts}</div>`;

export const note = (text: unknown): TemplateResult => html`<p class="note">${text}</p>`;

export const hintRow = (mark: string, text: unknown, look = ''): TemplateResult =>
  html`<p class="hint-row ${look}"><b>${mark}</b><span>${text}</span></p>`;
