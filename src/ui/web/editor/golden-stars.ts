import type { FileTrip } from '../../../core/common/file-marks.ts';
import { findGoldenIndexByQuestion, MAX_GOLDEN } from '../../../core/common/golden-list.ts';
import { onTrip, requestJson } from '../requests.ts';

const NOT_READ = 'Nie udało się wczytać złotej listy. Spróbuj za chwilę.';

/** Złota lista widziana z edytora. Zapisuje się ją w całości, więc przed odczytem nic się nie zmienia. */
export interface GoldenStars<T extends { question: string }> {
  /** `undefined`, dopóki odczyt się nie udał. */
  readonly list: readonly T[] | undefined;
  loadGoldenList(): Promise<void>;
  isQuestionInGolden(question: { question: string }): boolean;
  /** Oddaje, ile pytań serwer zachował. */
  save(list: readonly T[]): Promise<number>;
  /** Zmienia najnowszą listę, bo inna strona mogła tymczasem dodać swoje pytanie. */
  change(edit: (newest: readonly T[]) => readonly T[]): Promise<number>;
}

export function createGoldenStars<T extends { question: string }>(address: string): GoldenStars<T> {
  let list: readonly T[] | undefined;

  function known(): readonly T[] {
    if (!list) throw new Error('nie udało się jej wczytać. Odśwież stronę.');
    return list;
  }

  async function loadGoldenList() {
    list = (await requestJson<T[]>(address, {}, NOT_READ, NOT_READ)).slice(0, MAX_GOLDEN);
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

  async function change(edit: (newest: readonly T[]) => readonly T[]): Promise<number> {
    const read: FileTrip = {};
    await onTrip(read, loadGoldenList);
    const next = edit(known());
    const sent: FileTrip = { basis: read.stored };
    try {
      return await onTrip(sent, () => save(next));
    } catch (error) {
      if (!sent.stored?.conflict) throw error;
      return change(edit);
    }
  }

  return {
    get list() {
      return list;
    },
    loadGoldenList,
    isQuestionInGolden: (question) => findGoldenIndexByQuestion(list ?? [], question) >= 0,
    save,
    change,
  };
}
