import { findGoldenIndexByQuestion, MAX_GOLDEN } from '../../../core/common/golden-list.ts';
import { requestJson } from '../requests.ts';

/** Złota lista widziana z edytora. Zapisuje się ją w całości, więc przed odczytem nic się nie zmienia. */
export interface GoldenStars<T extends { question: string }> {
  /** `undefined`, dopóki odczyt się nie udał. */
  readonly list: readonly T[] | undefined;
  loadGoldenList(): Promise<void>;
  isQuestionInGolden(question: { question: string }): boolean;
  /** Oddaje, ile pytań serwer zachował. */
  save(list: readonly T[]): Promise<number>;
  /** Dodaje albo zdejmuje pytanie; `edited` to lista z niezapisanymi poprawkami. `false`: lista jest pełna. */
  toggleGolden(question: T, edited?: readonly T[]): Promise<boolean>;
}

export function createGoldenStars<T extends { question: string }>(address: string): GoldenStars<T> {
  let list: readonly T[] | undefined;

  function known(): readonly T[] {
    if (!list) throw new Error('nie udało się jej wczytać. Odśwież stronę.');
    return list;
  }

  async function save(next: readonly T[]) {
    known();
    const kept = next.slice(0, MAX_GOLDEN);
    const { count } = await requestJson<{ count: number }>(
      address,
      { method: 'POST', body: kept },
      'Błąd zapisu',
    );
    list = kept;
    return count;
  }

  return {
    get list() {
      return list;
    },
    async loadGoldenList() {
      list = (await requestJson<T[]>(address)).slice(0, MAX_GOLDEN);
    },
    isQuestionInGolden: (question) => findGoldenIndexByQuestion(list ?? [], question) >= 0,
    save,
    async toggleGolden(question, edited = known()) {
      const place = findGoldenIndexByQuestion(edited, question);
      if (place < 0 && edited.length >= MAX_GOLDEN) return false;
      await save(place < 0 ? [...edited, question] : edited.filter((_, each) => each !== place));
      return true;
    },
  };
}
