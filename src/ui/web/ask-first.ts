/** Dla przycisku, który coś kończy albo kasuje. */
export const askFirst = (question: string, act: () => unknown) => (): void => {
  if (confirm(question)) act();
};

/** Dla polecenia, które ucina odpowiadanie: drużynie bez odpowiedzi może skończyć grę. */
export const askWhileAnswering = (answered: number, of: number, act: () => unknown) => (): void => {
  if (answered >= of || confirm(`Odpowiedzi: ${answered} z ${of}. Zakończyć odpowiadanie?`)) act();
};
