import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';

/** Pusty folder na czas jednego testu; znika dopiero po `afterEach`, gdy serwery już do niego nie piszą. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'tramvela-test-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));
  return folder;
}
