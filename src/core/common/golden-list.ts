/** Złota lista: ulubione pytania, po które gospodarz sięga w każdej rozgrywce. Mają ją Familiada i Party Quiz. */

export const MAX_GOLDEN = 20;

export interface GoldenListPrefs {
  familiada: boolean;
  partyQuiz: boolean;
}

declare module './events.ts' {
  interface ServerToPage {
    golden_list_prefs: (prefs: GoldenListPrefs) => void;
  }
}

interface Asked {
  question: string;
}

export const goldenQuestionKey = ({ question }: Asked): string => question.trim().toLowerCase();

export function findGoldenIndexByQuestion(list: readonly Asked[], wanted: Asked): number {
  const key = goldenQuestionKey(wanted);
  return key === '' ? -1 : list.findIndex((entry) => goldenQuestionKey(entry) === key);
}

/** Pytania gospodarza zostają pierwsze i w jego wersji; wbudowane tylko dopełniają listę. */
export function mergeGolden<T extends Asked>(own: readonly T[], shipped: readonly T[]): T[] {
  const missing = shipped.filter((entry) => findGoldenIndexByQuestion(own, entry) < 0);
  return [...own, ...missing].slice(0, MAX_GOLDEN);
}
