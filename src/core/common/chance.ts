/** Liczba od 0 do 1. Reguły dostają ją w argumencie, żeby test mógł podać własną. */
export type Chance = () => number;

export const between = (from: number, to: number, chance: Chance = Math.random): number =>
  from + chance() * (to - from);

export const pick = <T>(list: readonly T[], chance: Chance = Math.random): T =>
  list[Math.floor(chance() * list.length)] as T;

export function shuffled<T>(list: readonly T[], chance: Chance = Math.random): T[] {
  const mixed = [...list];
  for (let last = mixed.length - 1; last > 0; last--) {
    const other = Math.floor(chance() * (last + 1));
    [mixed[last], mixed[other]] = [mixed[other] as T, mixed[last] as T];
  }
  return mixed;
}
