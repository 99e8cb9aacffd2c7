import { PROFANITY_WORDS } from '../../../ui/common/profanity-words.ts';

export const DIRTY_PROPOSAL = 'Propozycja zawiera niedozwolone słowo.';

/** Bez wielkich liter i ogonków; każdy znak przestankowy staje się odstępem. */
export const normalizeText = (text: string): string =>
  text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[^a-z0-9ł\s]/g, ' ');

/** Z gwiazdką zamienioną na odstęp wpis łapałby styk dwóch zwykłych słów, np. „niech ja”. */
const MASKED = PROFANITY_WORDS.filter((entry) => entry.includes('*'));
const ENTRIES = PROFANITY_WORDS.filter((entry) => entry.length >= 3 && !MASKED.includes(entry)).map(
  normalizeText,
);

export function containsProfanity(text: string): boolean {
  const normal = normalizeText(text);
  const words = normal.split(/\s+/);
  return (
    MASKED.some((entry) => text.toLowerCase().includes(entry)) ||
    ENTRIES.some((entry) => (entry.length >= 4 ? normal.includes(entry) : words.includes(entry)))
  );
}
