/** Karta z kluczem, po którym `repeat` poznaje ją po przestawieniu. */
export type Keyed<T> = T & { readonly key: string };

/** Karty edytora, dowolnego rodzaju, w kolejności gry. Każda zmiana rysuje stronę od nowa. */
export interface CardList<T> {
  readonly list: readonly Keyed<T>[];
  /** Na końcu; zwraca klucz. */
  add(card: T): string;
  remove(key: string): void;
  move(key: string, step: 1 | -1): void;
  change(key: string, change: Partial<T> | ((card: T) => Partial<T>)): void;
  replaceAll(cards: readonly T[]): void;
}

/** Ta sama lista z jednym elementem zamienionym z sąsiadem; na brzegu bez zmian. */
export function swapped<T>(list: readonly T[], index: number, step: 1 | -1): readonly T[] {
  const [one, other] = [list[index], list[index + step]];
  if (one === undefined || other === undefined) return list;
  return list.map((each) => (each === one ? other : each === other ? one : each));
}

export const newKey = (): string => Date.now() + Math.random().toString(36).slice(2, 7);

export function createCardList<T extends object>(redraw: () => void): CardList<T> {
  let list: readonly Keyed<T>[] = [];
  const keyed = (card: T): Keyed<T> => ({ ...card, key: newKey() });
  const show = (cards: readonly Keyed<T>[]) => {
    list = cards;
    redraw();
  };

  return {
    get list() {
      return list;
    },
    add(card) {
      const added = keyed(card);
      show([...list, added]);
      return added.key;
    },
    remove: (key) => show(list.filter((card) => card.key !== key)),
    move(key, step) {
      const index = list.findIndex((card) => card.key === key);
      show(swapped(list, index, step));
    },
    change(key, how) {
      const changed = (card: Keyed<T>) => ({ ...card, ...(typeof how === 'function' ? how(card) : how) });
      show(list.map((card) => (card.key === key ? changed(card) : card)));
    },
    replaceAll: (cards) => show(cards.map(keyed)),
  };
}
