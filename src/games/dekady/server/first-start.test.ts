/*
 * Walks a new server through a first use over real sockets: a screen and a panel register, the
 * game that likelyGame picks is loaded, and its first fragment is asked for.
 */
import { expect, onTestFinished, test } from 'vitest';
import { next, startTestServer } from '../../../../test/server.ts';
import { likelyGame } from '../common/views.ts';

test('po pierwszym uruchomieniu pilot podsuwa grę z dekadami, a jej fragment da się pobrać', async () => {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const [host, tv] = await Promise.all([server.host(), server.host()]);
  await next(tv.emit('dek_register', { role: 'screen' }), 'dek_state');
  const games = await next(host.emit('dek_register', { role: 'admin' }), 'dek_games');
  const loaded = await next(host.emit('dek_load', { gameId: likelyGame(games) }), 'dek_state');
  expect(loaded).toMatchObject({
    total: 30,
    options: ['Lata 60', 'Lata 70', 'Lata 80', 'Lata 90', 'Lata 2000', 'Lata 2010'],
  });
  host.emit('dek_question');
  const { url } = await next(tv, 'dek_audio');
  // A HEAD request proves the relative address leads to a served file without downloading the
  // sound.
  expect((await fetch(server.url + url, { method: 'HEAD' })).status).toBe(200);
});
