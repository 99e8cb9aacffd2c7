/*
 * Opens a guest page through a router the test can hang and switch back on, and counts how often
 * the server accepts the page. The same scenario runs twice, with the stuck attempt ended either
 * by time passing or by a tap on the retry button.
 */
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { openBrowser, visit } from '../../../test/browser.ts';
import { openRouter } from '../../../test/router.ts';
import { startTestServer } from '../../../test/server.ts';

test.for<[string, (phone: Page) => Promise<void>]>([
  // Przewija czekanie na próbę, która utknęła.
  ['nic nie robi', (phone) => phone.clock.fastForward(8000)],
  ['dotyka „Ponów”', (phone) => phone.getByText('Ponów').click()],
])(
  'próba połączenia, która utknęła w czasie awarii Wi‑Fi, nie wstrzymuje powrotu, gdy gość %s',
  async ([, wait]) => {
    const [browser, server] = await Promise.all([openBrowser(), startTestServer()]);
    onTestFinished(async () => {
      await browser.close();
      await server.close();
    });
    const router = await openRouter(server.port);
    const phone = await visit(browser, 'phone', 'about:blank');
    // Installed before the page loads, so that the page's own timers run on the clock the test
    // winds forward.
    await phone.clock.install();
    let joined = 0;
    phone.on('websocket', (socket) =>
      socket.on('framereceived', ({ payload }) => {
        // Tak zaczyna się pakiet, którym serwer przyjmuje stronę.
        if (String(payload).startsWith('40')) joined++;
      }),
    );
    await phone.goto(`${router.url}/vote.html`);
    await expect.poll(() => joined).toBe(1);

    await router.hang();
    router.on();

    await wait(phone);

    // A second acceptance proves that a new connection was made, not just that the page looks
    // connected.
    await expect.poll(() => joined).toBe(2);
  },
);
