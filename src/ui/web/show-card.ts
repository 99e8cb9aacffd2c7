import { html, nothing, type TemplateResult } from 'lit';
import { settles } from './settles.ts';
import './show-card.css';

/** Części wspólne kart galerii i głosowania w panelu na telefonie. */

export const cardButton = (label: string, press: () => unknown, look = '', off = false): TemplateResult =>
  html`<button type="button" class="button ${look}" ?disabled=${off} @click=${press}>${label}</button>`;

/** Stoi na końcu karty, a trzyma się dołu ekranu, jak złote pole paneli gier. */
export const qrButton = (shown: boolean, press: () => unknown): TemplateResult => html`
  <div class="deck">
    <button type="button" class="button ${shown ? 'lit' : 'main'}" ${settles(shown)} @click=${press}>
      ${shown ? '✕ Ukryj kod QR' : '📱 Pokaż kod QR na TV'}
    </button>
  </div>`;

export const guestCode = (
  heading: string,
  address: string,
  picture: string,
  alt: string,
): TemplateResult => html`
  <section>
    <h2>${heading}</h2>
    <p class="muted small">${address}</p>
    ${picture ? html`<img class="guest-code" src=${picture} alt=${alt}>` : nothing}
  </section>`;
