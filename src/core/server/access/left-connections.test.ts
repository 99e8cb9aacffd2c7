/*
 * Opens two pages with different marks, then the first mark again, and checks that only the older
 * connection with the repeated mark is closed.
 */
import { expect, onTestFinished, test } from 'vitest';
import { next, startTestServer } from '../../../../test/server.ts';

test('strona, która wróciła nowym połączeniem, nie ma już starego, a cudze zostaje', async () => {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const openPage = (opened: string) => server.guest({ page: '', reads: ['milm_lobby'], opened } as never);
  const [old, other] = [await openPage('strona'), await openPage('inna')];
  // Otherwise the old client could reconnect by itself after the cut and compete with the new one.
  old.io.reconnection(false);
  const closed = new Promise((done) => old.once('disconnect', done));
  const back = await openPage('strona');
  await closed;
  for (const page of [back, other]) await next(page.emit('milm_hello', { token: '' }), 'milm_lobby');
  expect([back.connected, other.connected]).toEqual([true, true]);
});
