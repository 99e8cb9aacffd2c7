/*
 * Runs a real server with two host connections, one changing the greeting and one acting as the
 * television. It compares what a screen that stayed open has drawn with what a freshly loaded one
 * would show.
 */
import { expect, onTestFinished, test } from 'vitest';
import { caughtUp } from '../../../test/quiz-party.ts';
import { next, startTestServer } from '../../../test/server.ts';

test('powitanie Party zasłania ekran Pary Młodej, a nie zastępuje go', async () => {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const host = await server.host();
  const tv = await server.host();
  /** Co rysuje telewizor, który był tu cały czas, i taki, który dopiero się wczytał. */
  let drawn = '';
  tv.on('welcome_update', ({ text }) => {
    drawn = text;
  });
  async function look() {
    await Promise.all([caughtUp(host), caughtUp(tv)]);
    const { welcome, partyWelcome } = await next(tv.emit('screen_join'), 'screen_state');
    // The Party greeting takes precedence here as it does in the broadcast; own looks beneath it.
    return { drawn, reloaded: (partyWelcome ?? welcome)?.text, own: welcome?.text };
  }

  host.emit('welcome_update', { text: 'Basia i Tomek' }).emit('screen_switch', { mode: 'welcome' });
  host.emit('welcome_update', { text: 'Party Quiz', partyMode: true });
  expect(await look()).toEqual({ drawn: 'Party Quiz', reloaded: 'Party Quiz', own: 'Basia i Tomek' });

  // Coming back with resume keeps the Party greeting, while the plain switch further down drops
  // it.
  host.emit('screen_switch', { mode: 'camera' }).emit('screen_switch', { mode: 'welcome', resume: true });
  expect((await look()).reloaded).toBe('Party Quiz');

  host.emit('screen_switch', { mode: 'party' }).emit('screen_switch', { mode: 'welcome' });
  expect(await look()).toEqual({ drawn: 'Basia i Tomek', reloaded: 'Basia i Tomek', own: 'Basia i Tomek' });
});
