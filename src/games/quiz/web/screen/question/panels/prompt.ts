import { html } from 'lit';

/** Zdanie zamiast odpowiedzi: sala ma patrzeć w telefony. */
export const phonePrompt = (sign: string, text: string) =>
  html`<p class="prompt"><i>${sign}</i> <span>${text}</span></p>`;
