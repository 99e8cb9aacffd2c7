/** Krok podium: 0 to sam tytuł, potem odsłania się trzecie, drugie i pierwsze miejsce. */
export type PodiumStep = 0 | 1 | 2 | 3;

/** Który krok widać po poleceniu `podiumStep`, gdy dotąd było widać `current`. */
export function nextStep(podiumStep: unknown, current: PodiumStep, teams: boolean): PodiumStep {
  const asked = Number(podiumStep) || 0;
  if (asked <= 0) return 0;
  if (asked !== 1 && asked !== 2 && asked !== 3) return current;
  if (!teams) return asked;
  // Drużyny są dwie, a odsłonięta już nie znika.
  return asked === 1 || current === 1 ? 1 : 2;
}
