import type { Locator } from 'playwright-core';
import { expect } from 'vitest';

/**
 * Prowadzący stuka do skutku, zwykle aż przycisk zniknie albo zgaśnie. Stuknięcie, które wyprzedza na panelu obraz
 * poprzedniego ruchu, serwer pomija, a test jest szybszy od palca.
 */
export async function insist(button: Locator, effect?: Locator): Promise<void> {
  const comes = { state: effect ? 'visible' : 'detached', timeout: 1000 } as const;
  const sees = () =>
    (effect ?? button.first()).waitFor(comes).then(
      () => true,
      () => false,
    );
  async function taps() {
    if (await sees()) return true;
    await button.evaluateAll((found) => (found[0] as HTMLElement | undefined)?.click());
    return false;
  }
  await button.first().dispatchEvent('click');
  await expect.poll(taps).toBe(true);
}
