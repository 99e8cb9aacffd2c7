import { setupProfanityFilter } from './profanity-guard.ts';

/** Przy dwóch polach `ref` woła tę samą funkcję z każdym przerysowaniem. */
const guarded = new WeakSet<Element>();

/**
 * Pole, które samo usuwa wulgaryzmy; jego ostrzeżenie stoi pod nim i należy tylko do niego.
 * `ref` z tą funkcją stoi przed `@input`, żeby strona czytała tekst już oczyszczony.
 */
export const guardWords = (message: string) => (field?: Element) => {
  if (!(field instanceof HTMLInputElement) || guarded.has(field)) return;
  guarded.add(field);
  setupProfanityFilter(
    field,
    undefined,
    field.parentElement?.querySelector<HTMLElement>('.blocked'),
    message,
  );
};
