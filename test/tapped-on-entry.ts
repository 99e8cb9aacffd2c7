import type { Page } from 'playwright-core';

/**
 * W co trafi dotknięcie tego przycisku w chwili, w której wejdzie na ekran.
 * Patrzy sama strona: na zajętym komputerze następna klatka bywa za późno.
 */
export async function tappedOnEntry(page: Page, selector: string): Promise<() => Promise<string>> {
  const entry = await page.evaluateHandle(
    (wanted) => ({
      found: new Promise<string>((found) => {
        new MutationObserver((_, watch) => {
          const button = document.querySelector(wanted);
          if (!button) return;
          watch.disconnect();
          const { x, y, width, height } = button.getBoundingClientRect();
          const top = document.elementFromPoint(x + width / 2, y + height / 2);
          found(top?.closest('button') ? 'przycisk' : 'nic');
        }).observe(document.body, { childList: true, subtree: true });
      }),
    }),
    selector,
  );
  return () => entry.evaluate(({ found }) => found);
}
