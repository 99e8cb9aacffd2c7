import { readGuestToken } from '../../core/common/guest-token.ts';
import { memory } from './memory.ts';

const STORED = 'tramvelaGuestToken';
const SIGNS = 'abcdefghijklmnopqrstuvwxyz0123456789';

/** Ten sam do zdjęć i do głosowania. Pusty, gdy telefon nie umie go zapamiętać. */
export function guestToken(): string {
  try {
    const known = readGuestToken(localStorage.getItem(STORED));
    if (known) return known;
    const bytes = crypto.getRandomValues(new Uint8Array(16));
    const token = Array.from(bytes, (byte) => SIGNS[byte % SIGNS.length]).join('');
    localStorage.setItem(STORED, token);
    return token;
  } catch {
    return '';
  }
}

export const forgetGuestToken = (): void => memory.remove(STORED);
