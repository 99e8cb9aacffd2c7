import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { startTestServer, type TestServer } from './server.ts';

export const TABLE_NAMES = [
  'Rodzina Pana Młodego',
  'Świadkowie',
  'Ciocie z Radomia',
  'Ekipa ze studiów',
  'Stolik 7',
];

/** Jak po zaniku prądu: nowy serwer zastaje tylko to, co stary zapisał sam, zanim go zamknięto. */
export async function crashOnceSaved(server: TestServer, name: string, saved: object): Promise<TestServer> {
  const file = join(server.dataDir, name);
  await expect.poll(() => existsSync(file) && JSON.parse(readFileSync(file, 'utf8'))).toMatchObject(saved);
  const onDisk = readFileSync(file);
  await server.close({ keepData: true });
  writeFileSync(file, onDisk);
  return startTestServer({ dataDir: server.dataDir, port: server.port });
}
