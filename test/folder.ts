import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import { filesWritten } from '../src/core/server/storage/json-file.ts';

/** Pusty folder na czas jednego testu; znika po `afterEach` i po zapisach, które serwery jeszcze kończą. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'tramvela-test-'));
  onTestFinished(async () => {
    await filesWritten();
    await rm(folder, { recursive: true, force: true, maxRetries: 5 });
  });
  return folder;
}
