import { html, nothing, type TemplateResult } from 'lit';

export interface ButtonLook {
  look?: string;
  hint?: string;
  off?: boolean;
}

export const button = (
  label: unknown,
  press: () => unknown,
  { look = '', hint, off }: ButtonLook = {},
): TemplateResult =>
  html`<button type="button" class="button ${look}" title=${hint ?? nothing} ?disabled=${off} @click=${() => press()}>${label}</button>`;

export const pair = (...parts: unknown[]): TemplateResult => html`<div class="pair">${parts}</div>`;

export const note = (text: unknown): TemplateResult => html`<p class="note">${text}</p>`;

export const hintRow = (mark: string, text: unknown, look = ''): TemplateResult =>
  html`<p class="hint-row ${look}"><b>${mark}</b><span>${text}</span></p>`;
