import { PROFANITY_WORDS } from './profanity-words.ts';

/** Wulgaryzmy w tekstach gości. Telefon i serwer muszą oceniać je tak samo, więc pytają o to jedno miejsce. */

const LETTERS: Readonly<Record<string, string>> = { 0: 'o', 1: 'i', 3: 'e', 4: 'a', 5: 's', 7: 't' };

/** Bez wielkich liter, ogonków, odstępów i cyfr w miejscu liter, którymi zwykle się je ukrywa. */
const normalizeText = (text: string) =>
  text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[^a-z0-9]/g, '')
    .replace(/[013457]/g, (digit) => LETTERS[digit] ?? digit);

const ENTRIES = Array.from(new Set(PROFANITY_WORDS.map(normalizeText)));
const INSIDE = ENTRIES.filter((entry) => entry.length >= 4);
const WHOLE = ENTRIES.filter((entry) => entry.length === 3);

/** Tekst, który jest zły, cokolwiek jeszcze się do niego dopisze. „Lol” nie: może z niego być Lola. */
export function staysProfane(text: string): boolean {
  const normal = normalizeText(text);
  return INSIDE.some((entry) => normal.includes(entry));
}

const containsProfanity = (text: unknown): boolean =>
  typeof text === 'string' && (WHOLE.includes(normalizeText(text)) || staysProfane(text));

export const ProfanityFilter = {
  containsProfanity,

  /** Tekst bez złych słów. */
  removeProfanityWords<T>(text: T): T | string {
    if (typeof text !== 'string') return text;
    return text
      .split(/(\s+|[^\s\w]+)/)
      .filter((piece) => !/^\w+$/.test(piece) || !containsProfanity(piece))
      .join('')
      .replace(/\s+/g, ' ')
      .trim();
  },

  /** Tekst ze złymi słowami w gwiazdkach. */
  censorText<T>(text: T): T | string {
    if (typeof text !== 'string') return text;
    return text.replace(/\S+/g, (word) =>
      containsProfanity(word) ? `${word[0]}${'*'.repeat(word.length - 2)}${word[word.length - 1]}` : word,
    );
  },
};
