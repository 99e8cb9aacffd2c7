import { html, nothing, type TemplateResult } from 'lit';
import { settles } from '../../../../ui/web/settles.ts';

export interface ButtonLook {
  look?: string;
  hint?: string;
  off?: boolean;
  /** Każde naciśnięcie to krok dalej, także bardzo szybkie. */
  step?: boolean;
  /** Włączone: następne naciśnięcie je cofa, a palec drugiego prowadzącego mógł być w drodze do włączenia. */
  on?: boolean;
  /** Czego dotyczy przycisk, który coś kończy: palec mógł być w drodze do tego, co stało tu przedtem. */
  ends?: string;
}

export const button = (
  label: unknown,
  press: () => unknown,
  { look = '', hint, off, step = false, on = false, ends }: ButtonLook = {},
): TemplateResult =>
  html`<button type="button" class="button ${look}" ?data-step=${step} ${settles(ends ?? (typeof label === 'string' ? label : on), on || ends !== undefined || / main\b/.test(` ${look}`))} title=${hint ?? nothing} ?disabled=${off} @click=${() => press()}>${label}</button>`;

export const pair = (...parts: unknown[]): TemplateResult => html`<div class="pair">${parts}</div>`;

export const note = (text: unknown): TemplateResult => html`<p class="note">${text}</p>`;

export const hintRow = (mark: string, text: unknown, look = ''): TemplateResult =>
  html`<p class="hint-row ${look}"><b>${mark}</b><span>${text}</span></p>`;
