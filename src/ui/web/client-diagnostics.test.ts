/*
 * Checks the whole path of an error report, from a script failing in a real browser page to a line
 * in the test server's JSONL file. The page and the server run for real, so the tests poll the
 * file until the expected number of reports has arrived.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser } from '../../../test/browser.ts';
import { startTestServer, type TestServer } from '../../../test/server.ts';

let browser: Browser;
let server: TestServer;

beforeAll(async () => {
  [browser, server] = await Promise.all([openBrowser(), startTestServer()]);
});
afterAll(async () => {
  await browser.close();
  await server.close();
});

/**
 * A file that doesn't exist yet, or a line that can't be parsed yet, counts as no reports, so
 * polling simply goes on.
 */
function reports(): { kind: string; message: string; page: string; stack: string }[] {
  try {
    const lines = readFileSync(join(server.dataDir, 'client-diagnostics.jsonl'), 'utf8').trim().split('\n');
    return lines.map((line) => JSON.parse(line));
  } catch {
    return [];
  }
}

test('błędy stron trafiają do pliku na laptopie, ale nie zasypują go', async () => {
  const page = await (await browser.newContext()).newPage();
  await page.goto(`${server.guestUrl}/welcome-editor.html?pass=tajne`);
  await page.evaluate(() => {
    // Separate timers make five separate uncaught errors. Being identical, they leave one report,
    // which with the rejection makes two.
    for (let again = 0; again < 5; again++) {
      setTimeout(() => {
        throw new Error('zepsuty przycisk');
      });
    }
    void Promise.reject('bez zasięgu');
  });
  await expect.poll(() => reports().length).toBe(2);
  const rejected = reports().find(({ kind }) => kind === 'unhandledrejection');
  expect(rejected).toMatchObject({
    message: 'bez zasięgu',
    stack: '',
    page: '/welcome-editor.html?pass=***',
  });
  expect(reports().find(({ kind }) => kind === 'error')?.message).toBe('zepsuty przycisk');

  await page.evaluate(() => {
    const { TramvelaClientDiagnostics: diagnostics } = window as unknown as {
      TramvelaClientDiagnostics: { report(payload: unknown): void };
    };
    // Plain text isn't a record, so it leaves no line.
    diagnostics.report('sam tekst');
    diagnostics.report({ message: 'x'.repeat(4100) });
    // Two reports came earlier and the long one is third, so 47 of these 60 fit under the limit of
    // 50.
    for (let number = 0; number < 60; number++) diagnostics.report({ message: number });
  });
  await expect.poll(() => reports().length).toBe(50);
  expect(reports().find(({ message }) => message.startsWith('x'))).toMatchObject({
    kind: 'event',
    message: `${'x'.repeat(4000)}…`,
  });
});
