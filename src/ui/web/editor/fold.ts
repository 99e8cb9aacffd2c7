import { html, type TemplateResult } from 'lit';

const besideCards = matchMedia('(min-width: 60.01rem)').matches;

/** Karta z boku edytora. W wąskim oknie stoi nad treścią, więc zaczyna zwinięta do jednego wiersza. */
export const fold = (title: string, content: unknown): TemplateResult => html`
  <details class="card fold" ?open=${besideCards}>
    <summary>${title}</summary>
    ${content}
  </details>`;
