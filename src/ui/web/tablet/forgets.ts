import { html } from 'lit';
import { memory } from '../memory.ts';

const warning = memory.warning();

/** Stoi wszędzie tam, gdzie tablet zapisuje się do gry. */
export const forgetsNote = warning && html`<p class="note">${warning}</p>`;
