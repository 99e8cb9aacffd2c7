import { html } from 'lit';
import { tiedWords } from '../../../../../../ui/common/tied-words.ts';
import { withIcons } from '../../../../../../ui/web/icons/with-icons.ts';

/** Sam rysunek, gdy odpowiada się na głos. */
export const ringed = (sign: string) => html`<p class="prompt"><i>${withIcons(sign)}</i></p>`;

/** Zdanie zamiast odpowiedzi: sala ma patrzeć w telefony. */
export const phonePrompt = (sign: string, text: string) =>
  html`<p class="prompt"><i>${withIcons(sign)}</i> <span>${tiedWords(text)}</span></p>`;
