/*
 * Checks that a choice made while the connection is down goes out once after it returns, even if
 * follow runs during the gap.
 */
import { expect, test, vi } from 'vitest';
import type { Connection } from '../connection.ts';
import { createPendingTap } from './pending-tap.ts';

test('dotknięcie bez sieci czeka na powrót, choćby strona odświeżyła widok w samej przerwie', () => {
  let lose = (_reason: string) => {};
  const onLost: Connection['onLost'] = (handler) => {
    lose = handler;
  };
  const connection = { connected: true, onLost };
  const send = vi.fn();
  const pending = createPendingTap<string>(connection as Connection, send);
  pending.follow('zapisy', true);
  connection.connected = false;
  lose('');
  pending.follow('zapisy', true);
  pending.tap('Ala');
  // tap calls send at once even while offline, so that call is cleared and only the repeat is
  // counted.
  send.mockClear();
  connection.connected = true;
  pending.follow('zapisy', true);
  pending.follow('zapisy', true);
  expect(send.mock.calls).toEqual([['Ala']]);
});
