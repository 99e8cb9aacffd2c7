import { countedFiles } from '../../../core/common/polish.ts';
import { readList, readNumber } from '../../../core/common/read.ts';

export const BUNDLE = 50_000;
export const BUNDLES = 20;

export const trapdoorsFor = (round: number): number => (round <= 4 ? 4 : round <= 7 ? 3 : 2);
export const doorLetter = (door: number): string => 'ABCD'.charAt(door);
export const placed = (bets: readonly number[]): number => bets.reduce((sum, bet) => sum + bet, 0);
/** Rozkład w całych plikach albo zdanie, czemu nie można go przyjąć. */
export function validBets(given: unknown, doors: number, held: number): number[] | string {
  const list = readList(given);
  if (list?.length !== doors) return 'Zła liczba zapadni';
  const bets = list.map((bet) => Math.floor(readNumber(bet) ?? -1));
  if (bets.some((bet) => bet < 0)) return 'Zła liczba plików';
  if (placed(bets) > held) return `Masz tylko ${countedFiles(held)}`;
  return bets.every((bet) => bet > 0) ? 'Jedna zapadnia musi zostać pusta' : bets;
}

export type BetMove = 'less' | 'more' | 'all';

/** Rozkład po naciśnięciu przycisku przy zapadni; `undefined`, gdy reguły na to nie pozwalają. */
export function moveBundles(
  bets: readonly number[],
  held: number,
  door: number,
  move: BetMove,
): number[] | undefined {
  const moved = bets.map((bet, index) => {
    if (move === 'all') return index === door ? held : 0;
    return index === door ? bet + (move === 'more' ? 1 : -1) : bet;
  });
  return typeof validBets(moved, bets.length, held) === 'string' ? undefined : moved;
}
