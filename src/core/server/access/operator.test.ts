import { readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Request } from 'express';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { createAdminKey } from './admin-key.ts';
import { createOperatorRights } from './operator.ts';

vi.mock('node:os', async (real) => ({
  ...(await real<typeof import('node:os')>()),
  hostname: () => 'Laptop-Ani.local',
  networkInterfaces: () => ({ wlan0: [{ address: '192.168.1.20' }] }),
}));

let dataDir: string;
beforeEach(() => {
  dataDir = temporaryFolder();
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
});

test.each([
  ['laptop pod swoim adresem', '::ffff:192.168.1.20', '192.168.1.20:3000', true],
  ['laptop pod swoją nazwą', '192.168.1.20', 'laptop-ani.local:3443', true],
  ['laptop pod krótką nazwą', '192.168.1.20', 'Laptop-Ani:3000', true],
  ['obca domena, która zaczyna się jak laptop', '192.168.1.20', 'laptop-ani.zla.example:3000', false],
  ['nazwa, którą ogłosił ktoś z sali', '192.168.1.20', 'zla.local:3000', false],
  ['obca domena skierowana na adres laptopa', '192.168.1.20', 'zla.example:3000', false],
  ['telefon w tej samej sieci', '192.168.1.77', '192.168.1.20:3000', false],
  ['telefon, który podaje się za localhost', '192.168.1.77', 'localhost:3000', false],
])('%s', (_who, remoteAddress, host, isHost) => {
  const req = { socket: { remoteAddress }, headers: { host, origin: `http://${host}` } } as Request;
  expect(createOperatorRights(createAdminKey(dataDir)).reqIsOperator(req)).toBe(isHost);
});

test('klucz powstaje raz, tylko dla właściciela, i przeżywa nowy start', () => {
  const key = createAdminKey(dataDir).getAdminKey();
  expect(key).toMatch(/^[0-9a-f]{32}$/);
  expect(statSync(join(dataDir, 'admin-key.json')).mode & 0o777).toBe(0o600);
  expect(createAdminKey(dataDir).adminKeyMatches(key)).toBe(true);
});

test.each([
  ['ab'.repeat(20), true],
  ['AB'.repeat(16), false],
  ['ab'.repeat(15), false],
])('zapisany klucz %s zostaje: %s', (stored, kept) => {
  const file = join(dataDir, 'admin-key.json');
  writeFileSync(file, JSON.stringify({ key: stored }));
  const key = createAdminKey(dataDir).getAdminKey();
  expect(key === stored).toBe(kept);
  expect(JSON.parse(readFileSync(file, 'utf8')).key).toBe(key);
});
