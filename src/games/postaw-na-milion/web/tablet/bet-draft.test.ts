import { afterEach, expect, test, vi } from 'vitest';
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
  const draft = createBetDraft(send);
  draft.follow(asked(1));
  for (const bet of [1, 2, 3]) draft.place([bet, 0, 0]);
  vi.advanceTimersByTime(120);
  expect(send.mock.calls).toEqual([[[3, 0, 0]]]);

  draft.doubt();
  draft.follow(asked(1));
  expect(send).toHaveBeenCalledTimes(2);

  draft.doubt();
  draft.follow(asked(2));
  expect(send).toHaveBeenCalledTimes(2);
  expect(draft.bets).toBeUndefined();
});
