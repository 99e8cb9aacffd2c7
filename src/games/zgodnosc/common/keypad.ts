/**
 * Builds a typed number one key at a time, allowing one comma and letting a digit replace a lone
 * 0.
 */
export const KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', ',', '0', '⌫'];
const LONGEST = 7;

export function pressKey(typed: string, key: string): string {
  if (key === '⌫') return typed.slice(0, -1);
  if (key === ',') return typed && !typed.includes(',') ? `${typed},` : typed;
  if (typed === '0') return key;
  return typed.length < LONGEST ? typed + key : typed;
}
