/*
 * Replaces the page body with a panel describing an error, on request or when the window reports
 * an uncaught one.
 */
import { html, render } from 'lit';

export function showErrorPanel(heading: string, message: string, detail: string): void {
  const panel = document.createElement('main');
  panel.className = 'error-panel';
  render(html`<h1>${heading}</h1><p>${message}</p><small>${detail}</small>`, panel);
  document.body.replaceChildren(panel);
}

export function watchErrors(release: () => void): void {
  addEventListener('error', ({ message, error, filename, lineno }) => {
    // To tylko uwaga przeglądarki o spóźnionym pomiarze, nie błąd.
    if (message?.includes('ResizeObserver loop')) return;
    // Runs first, while the elements it may have to stop are still in the document.
    release();
    showErrorPanel('Błąd', message || error?.message || '', `${filename}:${lineno}`);
  });
}
