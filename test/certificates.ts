import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ensure } from '../src/core/server/certificates/local-ca.ts';

/** Klucze to większość startu serwera, więc powstają raz, przed wszystkimi testami. */
export function setup(): () => void {
  const folder = mkdtempSync(join(tmpdir(), 'tramvela-certy-'));
  ensure(folder);
  process.env.TRAMVELA_TEST_CERTS = folder;
  return () => rmSync(folder, { recursive: true, force: true });
}
