/*
 * Turns what each person entered into a value that can be compared, worded and matched.
 * `normalise` stores a choice of person as an absolute role, so `isMatch` can compare both sides
 * directly, and `label` turns it back into words seen from one side.
 */
import { withComma } from '../../../core/common/polish.ts';
import { readInteger, textOf } from '../../../core/common/read.ts';
import type { ZgodnoscQuestion } from './questions.ts';

export const ROLES = ['groom', 'bride'] as const;
export type Role = (typeof ROLES)[number];
export type Couple<T> = Record<Role, T>;

export const ROLE_NAME: Couple<string> = { groom: 'Pan młody', bride: 'Pani młoda' };
export const PRONOUN: Couple<string> = { groom: 'ON', bride: 'ONA' };

export const isRole = (value: unknown): value is Role => value === 'groom' || value === 'bride';
export const partnerOf = (role: Role): Role => (role === 'groom' ? 'bride' : 'groom');
export const forBoth = <T>(of: (role: Role) => T): Couple<T> => ({ groom: of('groom'), bride: of('bride') });

/** Wskazana osoba, liczba albo numer odpowiedzi z listy. */
export type Answer = Role | number | null;

export const hundredths = (number: number): number => Math.round(number * 100) / 100;

/**
 * 'partner' sent by the bride becomes 'groom', the same value as 'me' sent by the groom. An option
 * number must exist in the list. Anything unusable becomes null, which counts as no answer.
 */
export function normalise({ type, opts = [] }: ZgodnoscQuestion, role: Role, value: unknown): Answer {
  if (type === 'kto') {
    if (value === 'me') return role;
    return value === 'partner' ? partnerOf(role) : null;
  }
  if (type === 'wybor') {
    const index = readInteger(value);
    return index !== undefined && opts[index] !== undefined ? index : null;
  }
  // '1,75 m' becomes 1.75.
  const digits = textOf(value)
    .replace(',', '.')
    .replace(/[^\d.-]/g, '');
  const number = hundredths(Number(digits));
  // A text without digits would turn into the number 0, so at least one digit is required; '1-2'
  // is not a number and gives null.
  return /\d/.test(digits) && Number.isFinite(number) ? number : null;
}

/**
 * The wording is that of the person answering: their own role reads 'JA', the other one a pronoun.
 */
export function label({ type, opts, unit }: ZgodnoscQuestion, role: Role, answer: Answer): string | null {
  if (answer === null) return null;
  if (isRole(answer)) return answer === role ? 'JA' : PRONOUN[answer];
  if (type === 'wybor') return opts?.[answer] ?? null;
  return unit ? `${withComma(answer)} ${unit}` : withComma(answer);
}

/**
 * Two missing answers are not a match. The small margin absorbs rounding: 1.1 minus 1 comes out
 * slightly above 0.1 and still has to pass a tolerance of 0.1.
 */
export function isMatch({ type, tol = 0 }: ZgodnoscQuestion, { groom, bride }: Couple<Answer>): boolean {
  if (groom === null || bride === null) return false;
  return type === 'liczba' ? Math.abs(Number(groom) - Number(bride)) <= tol + 1e-9 : groom === bride;
}
