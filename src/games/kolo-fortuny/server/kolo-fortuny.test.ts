/*
 * Runs the prize wheel against a real test server, through HTTP uploads and sockets, with a fresh
 * server for each test. The cases cover banks surviving a restart, failed writes, competing saves
 * from two panels, and who may spin and when.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Socket } from 'socket.io-client';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { sendJson } from '../../../../test/http.ts';
import { next, startTestServer, type TestServer } from '../../../../test/server.ts';
import { BANKS_ADDRESS } from '../common/wheel.ts';

let server: TestServer;
beforeEach(async () => {
  server = await startTestServer();
});
afterEach(() => server.close());

const upload = (body: object) => sendJson(server.url + BANKS_ADDRESS, body, 'PUT');
const stateOfTv = async () => next((await server.guest()).emit('screen_join'), 'kolo_state');
/**
 * The data directory is kept, and meanwhile runs while the server is down, so it can change files
 * before they are loaded again.
 */
async function restart(meanwhile?: () => void) {
  await server.close({ keepData: true });
  meanwhile?.();
  server = await startTestServer({ dataDir: server.dataDir });
}

test('wgrane banki przeżywają restart, a uszkodzony plik oddaje miejsce wbudowanym', async () => {
  // Sixty fields with empty texts show that an upload is neither cut to 24 nor stripped of
  // unfilled fields, unlike a save from the panel.
  const fields = Array.from({ length: 60 }, (_, n) => ({ n: String(n), text: '' }));
  const banks = [
    { id: 'a', title: 'A', fields: [] },
    { title: 'bez id', fields },
    null,
    { id: 'b', fields: [null, ...fields] },
  ];
  expect((await upload({ banks: 'nie' })).status).toBe(400);
  expect(await (await upload({ banks, bankId: 'b' })).json()).toEqual({ ok: true });
  await restart();
  expect(await stateOfTv()).toMatchObject({ bankId: 'b', banks: [{ id: 'a' }, { id: 'b' }], fields });

  // Broken JSON yields no usable banks, so the built-in ones are loaded.
  await restart(() => writeFileSync(join(server.dataDir, 'kolo-banks.json'), '{"banks": ['));
  expect(await stateOfTv()).toMatchObject({
    bankId: 'oczepiny',
    banks: { length: 3 },
    fields: { length: 5 },
  });
});

test('zapis, którego dysk nie przyjął, nie udaje udanego', async () => {
  // A directory standing at the file's path makes the write fail.
  mkdirSync(join(server.dataDir, 'kolo-banks.json'));
  expect((await upload({ banks: [] })).status).toBe(500);
  const host: Socket = await server.host();
  const reply = await host.emitWithAck('kolo_save_fields', { fields: [] });
  expect(reply).toEqual({ error: expect.stringContaining('Nie udało się zapisać nagród') });
});

test.each([
  ['', false],
  [', także gdy zastąpiły zapis laptopa', true],
])(
  'nagrody zapisane samym machnięciem są dla tego panelu własne, a dla innych cudze%s',
  async (_, isLate) => {
    const host: Socket = await server.host();
    const fields = (text: string) => [{ n: '1', text }];
    const { stored } = await host.emitWithAck('kolo_save_fields', { fields: fields('Tort') });
    // Both panels reuse the mark from this first save. After the spin has stored its own prizes,
    // that mark is outdated for the laptop but still accepted from the phone that spun.
    const basis = { ...stored, by: 'telefon' };
    const save = (by: string) =>
      host.emitWithAck('kolo_save_fields', { fields: fields('Ser'), basis: { ...basis, by } });
    if (isLate) await save('laptop');
    await host.emitWithAck('kolo_spin', { velocity: 1, fields: fields('Wino'), basis });
    expect(await save('laptop')).toMatchObject({ stored: { conflict: 'outdated' } });
    expect(await save('telefon')).not.toHaveProperty('error');
  },
);

test('kręci tylko gospodarz, tylko raz naraz i tylko kołem z polami', async () => {
  const [host, guest] = await Promise.all([server.host(), server.guest()]);
  await next(guest.emit('kolo_spin', { velocity: 9 }), 'admin_auth_required');
  host.emit('kolo_save_fields', { fields: [] });
  await next(host, 'kolo_state');
  // A refused spin sends nothing back, so admin_join is used to ask for the state. Effect 0 proves
  // that no spin began on the empty bank.
  host.emit('kolo_spin', { velocity: 1 }).emit('admin_join');
  expect(await next(host, 'kolo_state')).toMatchObject({ phase: 'idle', field: null, fields: [], effect: 0 });

  host.emit('kolo_select_bank', { bankId: 'nagrody' });
  await next(host, 'kolo_state');
  const spin = await next(host.emit('kolo_spin', { velocity: 1 }), 'kolo_spin');
  // The second spin and kolo_next arrive while the wheel is turning and must change nothing:
  // effect stays 1, and rotation stays 0 until the result.
  host.emit('kolo_spin', { velocity: 3 }).emit('kolo_next').emit('admin_join');
  expect(await next(host, 'kolo_state')).toMatchObject({
    phase: 'spin',
    rotation: 0,
    field: spin.field,
    effect: 1,
  });
});
