/*
 * Plays one player's taps through fake timers and a hand-made connection. It expects quick taps to
 * end in one send, an unconfirmed bet to cause a reconnect, and a resend just while the round
 * stays the same.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { Connection } from '../../../../ui/web/connection.ts';
import type { PnmPersonalState } from '../../common/views.ts';
import { createBetDraft } from './bet-draft.ts';

const asked = (round: number) =>
  ({
    status: 'playing',
    phase: 'question',
    round,
    question: { text: 'Ile?' },
    bets: [0, 0, 0],
  }) as PnmPersonalState;

afterEach(() => void vi.useRealTimers());

test('seria stuknięć to jeden zakład; po przerwie idzie znowu, ale tylko w tym samym pytaniu', () => {
  vi.useFakeTimers();
  const send = vi.fn();
  let lose = (_reason: string) => {};
  const reconnect = vi.fn(() => lose(''));
  // Keeps whichever handler gets registered, so the test can break the connection itself by
  // calling lose. The reconnect mock reads the variable when called and so reaches the same
  // handler.
  const onLost: Connection['onLost'] = (handler) => {
    lose = handler;
  };
  const draft = createBetDraft({ connected: true, reconnect, onLost } as unknown as Connection, send);
  draft.follow(asked(1));
  for (const bet of [1, 2, 3]) draft.place([bet, 0, 0]);
  vi.advanceTimersByTime(120);
  expect(send.mock.calls).toEqual([[[3, 0, 0]]]);

  vi.advanceTimersByTime(6000);
  expect(reconnect).toHaveBeenCalledOnce();
  draft.follow(asked(1));
  expect(send).toHaveBeenCalledTimes(2);

  draft.place([4, 0, 0]);
  vi.advanceTimersByTime(120);
  // This state carries the bets just sent, which confirms them, so the next 6 seconds bring no
  // second reconnect.
  draft.follow({ ...asked(1), bets: [4, 0, 0] });
  vi.advanceTimersByTime(6000);
  expect(reconnect).toHaveBeenCalledOnce();

  draft.place([5, 0, 0]);
  vi.advanceTimersByTime(120);
  // Earlier sends are forgotten here, so the last check covers just what follows the move to round
  // 2.
  send.mockClear();
  lose('');
  draft.follow(asked(2));
  expect(send).not.toHaveBeenCalled();
  expect(draft.bets).toBeUndefined();
});
