import type { LeaderboardEntry } from './state.ts';

/** Liczby, które telewizor, telefony i panel muszą pokazać tak samo. */

/** Bez głosów udziałów nie ma. */
export const percent = (count: number, total: number): number =>
  total > 0 ? Math.round((100 * count) / total) : 0;

/** Obie strony głosowania; razem zawsze 100. */
export const shares = (a: number, b: number): [number, number] =>
  a + b > 0 ? [percent(a, a + b), 100 - percent(a, a + b)] : [0, 0];

export const points = (score: number): string => `${Math.round(score)} pkt`;

/** „5/8”; w quizie z samych sond nie ma czego liczyć. */
export const rightAnswers = ({ rightOfTotal, totalQuestions }: LeaderboardEntry): string =>
  rightOfTotal === undefined || !totalQuestions ? '' : `${rightOfTotal}/${totalQuestions}`;

/** Tyle razy padło słowo, które się wyróżnia; nic, gdy wszystkie padły tak samo często. */
export function topCount(words: readonly { count: number }[]): number | undefined {
  const top = Math.max(...words.map(({ count }) => count));
  return top > 1 && (words.length === 1 || words.some(({ count }) => count < top)) ? top : undefined;
}
