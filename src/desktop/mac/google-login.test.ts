/*
 * Runs the login with small shell scripts in place of the system helper and records, in order,
 * what the program does in response. This covers success, cancelling and a helper that ends
 * without an answer.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { testShell } from '../../../test/shell.ts';
import { setupGoogleInApp } from './google-login.ts';

// The cancelled case prints another line first, because only the last line counts. The third
// prints nothing, which sends the login to the browser.
test.each([
  ['udane', 'echo "OK $1 $2"', ['na wierzch']],
  ['przerwane', 'echo okno; echo CANCEL', ['anulowane', 'na wierzch']],
  ['bez słowa', 'exit 3', ['https://w.przegladarce']],
])('logowanie w oknie systemu, %s', async (_what, script, expected) => {
  const folder = mkdtempSync(join(tmpdir(), 'tramvela-logowanie-'));
  const helper = join(folder, 'pomocnik');
  writeFileSync(helper, `#!/bin/sh\n${script}`, { mode: 0o755 });
  const happened: string[] = [];
  globalThis.tramvelaFocusApp = () => void happened.push('na wierzch');
  setupGoogleInApp(
    testShell().shell,
    async (address) => void happened.push(address),
    () => helper,
  );

  const request = {
    appUrl: 'https://w.oknie',
    browserUrl: 'https://w.przegladarce',
    onCancel: () => happened.push('anulowane'),
  };
  // A scheme with dashes is refused before anything starts, so it adds nothing to the recorded
  // events.
  expect(globalThis.tramvelaGoogleInApp?.({ ...request, scheme: '--zly' })).toBe(false);
  expect(globalThis.tramvelaGoogleInApp?.({ ...request, scheme: 'tramvela' })).toBe(true);
  await expect.poll(() => happened).toEqual(expected);
  rmSync(folder, { recursive: true });
});
