/** Dla przycisku, który coś kończy albo kasuje. */
export const askFirst = (question: string, act: () => unknown) => (): void => {
  if (confirm(question)) act();
};
