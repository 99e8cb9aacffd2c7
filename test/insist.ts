import type { Locator } from 'playwright-core';
import { expect } from 'vitest';

/**
 * Prowadzący stuka do skutku, zwykle aż przycisk zniknie albo zgaśnie. Stuknięcie, które wyprzedza na panelu obraz
 * poprzedniego ruchu, serwer pomija, a test jest szybszy od palca.
 */
export async function insist(button: Locator, effect?: Locator): Promise<void> {
  await button.first().waitFor({ state: 'attached' });
  const isDone = async () => (effect ? await effect.isVisible() : (await button.count()) === 0);
  async function tap() {
    if (await isDone()) return true;
    await button.evaluateAll((found) => (found[0] as HTMLElement | undefined)?.click());
    return isDone();
  }
  await expect.poll(tap).toBe(true);
}
