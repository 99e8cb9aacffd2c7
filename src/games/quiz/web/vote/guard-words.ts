import { setupProfanityFilter } from '../../../../ui/web/profanity-guard.ts';

/**
 * Pole, które samo usuwa wulgaryzmy; jego ostrzeżenie stoi pod nim i należy tylko do niego.
 * `ref` z tą funkcją stoi przed `@input`, żeby strona czytała tekst już oczyszczony.
 */
export const guardWords = (message: string) => (field?: Element) => {
  const input = field as HTMLInputElement | undefined;
  setupProfanityFilter(
    input,
    undefined,
    input?.parentElement?.querySelector<HTMLElement>('.blocked'),
    message,
  );
};
