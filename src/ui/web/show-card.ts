import { html, nothing, type TemplateResult } from 'lit';
import './show-card.css';

/** Części wspólne kart galerii i głosowania w panelu na telefonie. */

export const cardButton = (label: string, press: () => unknown, look = '', off = false): TemplateResult =>
  html`<button type="button" class="button ${look}" ?disabled=${off} @click=${press}>${label}</button>`;

/** Stoi na końcu karty, a trzyma się dołu ekranu, jak złote pole paneli gier. */
export const qrButton = (shown: boolean, press: () => unknown): TemplateResult => html`
  <div class="deck">
    ${shown ? cardButton('✕ Ukryj kod QR', press, 'lit') : cardButton('📱 Pokaż kod QR na TV', press, 'main')}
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
