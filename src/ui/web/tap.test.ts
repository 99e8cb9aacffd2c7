/*
 * Runs createTap against a fake connection, with memory replaced by a map and timers by fake ones.
 * openPage stands for one loaded page: connect changes the connection id, and state sets the round
 * and calls follow, as a new game state would. The tests play the server by calling the reply
 * functions collected in asked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Connection } from './connection.ts';
import { createTap } from './tap.ts';
import { toast } from './toast.ts';

/**
 * vi.mock is hoisted above the imports, so the map its factory uses has to be hoisted too.
 */
const stored = vi.hoisted(() => new Map<string, unknown>());
vi.mock('./toast.ts', () => ({ toast: vi.fn() }));
vi.mock('./memory.ts', () => ({
  memory: {
    readJson: (key: string) => stored.get(key),
    // Cloning imitates stored JSON: later changes to a tap, such as its by or heard mark, don't
    // leak into the saved copy.
    writeJson: (key: string, value: unknown) => stored.set(key, structuredClone(value)),
    remove: (key: string) => stored.delete(key),
  },
}));
vi.stubGlobal('location', { pathname: '/gra' });
beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.mocked(toast).mockClear();
  stored.clear();
});

function openPage() {
  const asked: { payload: unknown; number: number; reply: (answer: unknown) => void }[] = [];
  const connection = {
    connected: true,
    id: 'pierwsze' as string | undefined,
    ask: (_event: string, payload: unknown, number: number, reply: (answer: unknown) => void) =>
      asked.push({ payload, number, reply }),
    reconnect: vi.fn(),
  };
  const connect = (id?: string) => Object.assign(connection, { id, connected: id !== undefined });
  let round = 1;
  const tap = createTap(
    connection as unknown as Connection,
    'dek_answer',
    (label: string) => ({ label, round, token: '' }),
    { question: () => round },
  );
  const state = (next: number) => {
    round = next;
    tap.follow();
  };
  // The first follow records the connection id as greeted; until then a tap would only wait.
  state(1);
  return { asked, connect, connection, tap, state };
}

test('dotknięcie z przerwy idzie po powitaniu jako to samo i mówi gościowi, że było za późno', () => {
  const { asked, connect, tap, state } = openPage();
  tap.tap('Lata 80');
  connect();
  // Strona odświeża widok także w samej przerwie.
  state(1);
  connect('drugie');
  // The new id alone sends nothing. The tap still carries the old id, so it waits until the next
  // follow.
  expect([tap.value, tap.waits, asked.length]).toEqual(['Lata 80', true, 1]);
  state(2);
  // The repeated state must not ask again, because the tap is already marked with this connection.
  state(2);
  expect(asked).toHaveLength(2);
  expect(asked[1]).toMatchObject({ payload: { label: 'Lata 80', round: 1 }, number: asked[0]?.number });
  expect(tap.value).toBeUndefined();
  expect(toast).not.toHaveBeenCalled();
  asked[1]?.reply(false);
  expect(toast).toHaveBeenCalledOnce();
  state(2);
  expect(asked).toHaveLength(2);
});

test('wybór widać, aż pokaże go stan gry; milczące połączenie strona stawia od nowa', () => {
  const { asked, connection, tap, state } = openPage();
  tap.tap('Lata 80');
  vi.advanceTimersByTime(5999);
  // The answer comes 1 ms before the 6000 ms limit and cancels the timer, so the next advance
  // causes no reconnect.
  asked[0]?.reply(true);
  vi.advanceTimersByTime(6000);
  expect([tap.value, connection.reconnect.mock.calls.length]).toEqual(['Lata 80', 0]);
  state(1);
  expect(tap.value).toBeUndefined();
  tap.tap('Lata 90');
  vi.advanceTimersByTime(6000);
  expect(connection.reconnect).toHaveBeenCalledOnce();
});

test('dwa wybory z dwóch przerw idą razem, także ze strony wczytanej od nowa, i gość słyszy o obu', () => {
  const first = openPage();
  first.connect();
  first.tap.tap('Lata 80');
  first.state(2);
  first.tap.tap('Lata 90');
  // This page reads both saved taps from the map and asks them in its own first follow, before
  // state(3).
  const { asked, state } = openPage();
  state(3);
  expect(asked.map(({ payload }) => payload)).toMatchObject([{ round: 1 }, { round: 2 }]);
  asked[0]?.reply(false);
  asked[1]?.reply(false);
  expect(vi.mocked(toast).mock.calls).toHaveLength(2);
  expect(stored.size).toBe(0);
});
