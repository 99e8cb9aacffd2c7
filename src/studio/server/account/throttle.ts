/**
 * Counts failed logins per e-mail in memory, so a restart clears them.
 */
const WINDOW_MS = 15 * 60_000;
const MOST_FAILURES = 8;

/** Osiem nieudanych logowań zamyka e-mail do końca kwadransa liczonego od pierwszego z nich. */
export function createLoginThrottle() {
  const accountLoginAttempts = new Map<string, { firstAt: number; count: number }>();
  const keyOf = (email: string) => email.trim().toLowerCase().slice(0, 120);

  function current(email: string, now: number) {
    const entry = accountLoginAttempts.get(keyOf(email));
    // At exactly 900,000 ms the entry still counts; a millisecond later it is deleted.
    if (entry && now - entry.firstAt <= WINDOW_MS) return entry;
    accountLoginAttempts.delete(keyOf(email));
    return undefined;
  }

  return {
    accountLoginBlocked: (email: string, now: number) => (current(email, now)?.count ?? 0) >= MOST_FAILURES,
    noteAccountLoginFailure(email: string, now: number) {
      // Keeps the first time, so further failures do not prolong the block.
      const { firstAt, count } = current(email, now) ?? { firstAt: now, count: 0 };
      accountLoginAttempts.set(keyOf(email), { firstAt, count: count + 1 });
    },
  };
}
