/*
 * Drives a real test server with one host and one guest to check that game screens receive
 * identical access codes and that a guest's attempt to change them has no effect. Changes are
 * polled for, since `emit` does not wait for the server.
 */
import { expect, onTestFinished, test } from 'vitest';
import { next, startTestServer } from '../../../../test/server.ts';
import { accessCards } from '../../common/tablet-access.ts';

test('trzy gry dostają te same kody, a zmienia je tylko gospodarz', async () => {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const [host, guest] = await Promise.all([server.host(), server.guest()]);
  const ask = () => next(host.emit('pnm_request_access'), 'pnm_access');

  guest.emit('milionerzy_access_show', { key: 'local', on: true });
  const first = await next(guest.emit('dek_request_access'), 'dek_access');
  expect(first).toMatchObject({ tunnel: null, tunnelRunning: false, wifi: null });
  expect(first.local.url).toMatch(new RegExp(`^http://.+:${server.port}/gra$`));
  expect(await ask()).toEqual(first);
  // The local address is always sent, but it gets no card until the host switches it on.
  expect(accessCards(first)).toEqual([]);

  host.emit('milionerzy_wifi_qr', { ssid: ' Wesele ', password: 'tajne-haslo' });
  for (const key of ['wifi', 'local', 'tunnel'] as const)
    host.emit('milionerzy_access_show', { key, on: true });
  // `tunnel` is switched on too, yet has no card because its address is null.
  await expect.poll(async () => accessCards(await ask()).map(({ key }) => key)).toEqual(['wifi', 'local']);
  expect((await ask()).wifi).toMatchObject({ ssid: 'Wesele', hasPassword: true });

  host.emit('milionerzy_wifi_qr', { ssid: ' ' });
  await expect.poll(async () => (await ask()).wifi).toBeNull();
});
