/**
 * Formats amounts for display, with digits in groups of three or full millions in words.
 */
const MILLION = 1_000_000;

/** `digits`: „1 000 000 zł”; `words`: pełne miliony słowem, „1 MILION zł”. */
export type MillionStyle = 'digits' | 'words';

export function formatMoney(
  amount: number | undefined,
  currency?: string,
  millions: MillionStyle = 'digits',
): string {
  // A missing amount or NaN becomes 0, and fractions are rounded.
  const whole = Math.round(Number(amount) || 0);
  const label = currency || 'zł';
  // Only whole millions are shortened: 2 000 000 becomes "2 MLN zł", while 2 500 000 stays in
  // digits.
  if (millions === 'words' && whole >= MILLION && whole % MILLION === 0) {
    return whole === MILLION ? `1 MILION ${label}` : `${whole / MILLION} MLN ${label}`;
  }
  // The non-breaking space keeps a sum from splitting across lines.
  return `${String(whole).replace(/\B(?=(\d{3})+$)/g, '\u00a0')} ${label}`;
}

/** Kwota tak, jak widzą ją goście. */
export const showMoney = (amount: number | undefined, currency?: string): string =>
  formatMoney(amount, currency, 'words');
