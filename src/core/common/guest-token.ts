/** Znak jednego telefonu: po nim liczy się limity i blokuje nadawcę. Niczego nie dowodzi. */
const GUEST_TOKEN_RE = /^[a-z0-9]{16,32}$/;

/** Pusty tekst, gdy to nie jest token. */
export function readGuestToken(value: unknown): string {
  const token = typeof value === 'string' ? value.trim().toLowerCase() : '';
  return GUEST_TOKEN_RE.test(token) ? token : '';
}
