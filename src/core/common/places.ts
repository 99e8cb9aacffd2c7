type Result<T> = (entry: T) => string | number;

/** Miejsce na uporządkowanej liście. Równi mają wspólne, a następny liczy wszystkich przed sobą: 1, 1, 3. */
export function placeOf<T>(entry: T, ranked: readonly T[], result: Result<T>): number {
  const own = result(entry);
  return ranked.findIndex((other) => result(other) === own) + 1;
}

export const sharedPlaces = <T>(ranked: readonly T[], result: Result<T>): number[] =>
  ranked.map((entry) => placeOf(entry, ranked, result));

export const isDraw = (places: readonly number[]): boolean =>
  places.length > 1 && places.every((place) => place === 1);

export interface Placed<T> {
  entry: T;
  place: number;
}

const STEPS = 3;

/**
 * Na trzy stopnie wchodzą tylko wszyscy równi albo żaden z nich: inaczej o medalu decydowałby alfabet.
 * Równi, których na medalowym miejscu jest za dużo, są w `shared` i dostają jeden wspólny stopień.
 */
export function onPodium<T>(
  ranked: readonly T[],
  result: Result<T>,
): { steps: Placed<T>[]; shared: Placed<T>[]; others: Placed<T>[]; draw: boolean } {
  const places = sharedPlaces(ranked, result);
  const placed = ranked.map((entry, index) => ({ entry, place: places[index] ?? 0 }));
  const fits = ({ place }: Placed<T>) => places.filter((other) => other <= place).length <= STEPS;
  return {
    steps: placed.filter(fits),
    shared: placed.filter((each) => each.place <= STEPS && !fits(each)),
    others: placed.filter(({ place }) => place > STEPS),
    draw: isDraw(places),
  };
}

/** Stopnie od lewej: zwycięzca stoi pośrodku, a gdy są tylko dwa, na początku. */
export const stepsFromLeft = (count: number): readonly number[] => (count > 2 ? [1, 0, 2] : [0, 1]);
