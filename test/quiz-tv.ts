import type { Browser, Page } from 'playwright-core';
import { onTestFinished } from 'vitest';
import { DEVICES } from './browser.ts';

/**
 * Ekran quizu na czas jednego testu, w małej rozdzielczości, bo rysuje go procesor.
 * `prepare` podmienia odpowiedzi serwera, zanim strona o nie poprosi.
 */
export async function openQuizTv(
  browser: Browser,
  address: string,
  prepare?: (tv: Page) => Promise<unknown>,
): Promise<Page> {
  // Żądań, które przechodzą przez robotnika offline, test nie mógłby zatrzymać.
  const device = await browser.newContext({ ...DEVICES.laptop, serviceWorkers: 'block' });
  onTestFinished(() => device.close());
  const tv = await device.newPage();
  tv.on('pageerror', (error) => {
    throw error;
  });
  await tv.addInitScript(() => {
    const started: string[] = [];
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      if (!this.src.startsWith('data:')) started.push(this.src.replace(/^.*\/|\.\w+$/g, ''));
      return play.call(this);
    };
    Object.assign(window, { started });
  });
  await prepare?.(tv);
  await tv.goto(address);
  await tv.locator('body[data-scene]').waitFor();
  return tv;
}

/** Nazwy plików, które strona dotąd zaczęła grać, po kolei. */
export const started = (tv: Page): Promise<string[]> =>
  tv.evaluate(() => (window as unknown as { started: string[] }).started);

/** Tekst tak, jak czyta go sala: bez odstępów między wierszami szablonu. */
export const reads = async (tv: Page, selector: string): Promise<string[]> =>
  (await tv.locator(selector).allInnerTexts()).map((text) => text.replace(/\s+/g, ' ').trim());
