/*
 * Small template pieces shared by the tablet screens: message box, header, sums, question and
 * answer tile. They keep no state and get everything through arguments, so each screen decides
 * what is open and what a tap does.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { type PlateMarks, plateClass, plateFace } from '../pieces.ts';

/**
 * `look` becomes a CSS class as it stands, so a new value needs its own style.
 */
export interface Message {
  lines: string[];
  amount?: string;
  look?: 'success' | 'failure' | 'information';
}

/**
 * Makes a plain message, one paragraph per argument, with no amount and no look.
 */
export const say = (...lines: string[]): Message => ({ lines });

/**
 * An undefined message draws nothing. `role="status"` lets screen readers announce changes.
 */
export const messageBox = (message: Message | undefined) =>
  message
    ? html`
      <div class="message ${message.look ?? ''}" role="status">
        ${message.lines.map((line) => html`<p>${line}</p>`)}
        ${message.amount ? html`<output class="figure">${message.amount}</output>` : nothing}
      </div>`
    : nothing;

export const headLine = (name: string, progress: string): TemplateResult =>
  html`<header class="top"><b>${name}</b> <span class="muted">${progress}</span></header>`;

export const money = (label: string, amount: string): TemplateResult =>
  html`<span>${label} <b class="figure">${amount}</b></span>`;

/** `leaving`: serwer jeszcze nie potwierdził rezygnacji. */
export const walkLabel = (leaving: boolean, amount = '') =>
  leaving ? 'Wysyłam rezygnację…' : `Rezygnuję${amount && ` (${amount})`}`;

export const questionBox = (text: string): TemplateResult => html`<h1 class="plate question">${text}</h1>`;

/**
 * A tile taken away stays in the layout but is disabled even while answering is open. A disabled
 * button fires no click, so `pick` is not called from it.
 */
export const answerTile = (
  index: number,
  text: string,
  marks: PlateMarks,
  open: boolean,
  pick: (index: number) => void,
) => html`
  <button type="button" class=${plateClass(marks)} ?disabled=${!open || marks.gone} @click=${() => pick(index)}>
    ${plateFace(index, text)}
  </button>`;
