/** Dla przycisku, który coś kończy albo kasuje; `needed` mówi, czy jest co tracić. */
export const askFirst =
  (question: string, act: () => unknown, needed = true) =>
  (): void => {
    if (!needed || confirm(question)) act();
  };

/** Dla polecenia, które ucina odpowiadanie: drużynie bez odpowiedzi może skończyć grę. */
export const askWhileAnswering = (answered: number, of: number, act: () => unknown) => (): void => {
  if (answered >= of || confirm(`Odpowiedzi: ${answered} z ${of}. Zakończyć odpowiadanie?`)) act();
};
