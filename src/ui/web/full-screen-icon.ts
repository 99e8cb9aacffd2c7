import { html } from 'lit';

/** Znak ⛶, narysowany: wiele urządzeń nie ma go w żadnej czcionce i przycisk byłby pusty. */
export const fullScreenIcon = html`
  <svg viewBox="0 0 24 24" width="22" height="22" fill="none" stroke="currentColor" stroke-width="2" aria-hidden="true">
    <path d="M3 9V3h6M15 3h6v6M21 15v6h-6M9 21H3v-6" />
  </svg>`;
