import { ARROWS, type KeyTable, KIT_KEYS, readKeys, WASD } from './keyboard.ts';
import { either, RELEASED, type RetroPadState } from './pads.ts';

/** 0 to niebiescy, 1 czerwoni albo komputer. */
export type Side = 0 | 1;
export type Pair<T> = [T, T];

export const SIDES: readonly Side[] = [0, 1];
export const TEAM_NAMES: Pair<string> = ['Niebiescy', 'Czerwoni'];
export const SOLO_NAMES: Pair<string> = ['Ty', 'Komputer'];
export const TEAM_COLORS: Pair<string> = ['#38bdf8', '#f87171'];

export const rivalOf = (side: Side): Side => (side === 0 ? 1 : 0);
export const playing = (two: boolean): readonly Side[] => (two ? SIDES : [0]);

export interface Sides {
  held: Pair<RetroPadState>;
  rising: Pair<RetroPadState>;
  /** Czerwoni mają własny pad; w części gier zajmuje on miejsce komputera. */
  secondPad: boolean;
}

/** Dwóch graczy przy jednej klawiaturze, gdy padów jest mniej niż dwa. */
export interface SharedKeys {
  blue: KeyTable;
  red: KeyTable;
  /** Jedyny pad steruje niebieskimi, dopóki nikt nie trzyma któregoś z tych klawiszy. */
  padYieldsTo: readonly string[] | 'any';
}

export const STEERING_KEYS: SharedKeys = {
  blue: WASD,
  red: ARROWS,
  padYieldsTo: Object.values(ARROWS).flat(),
};

export const SHOOTER_KEYS: SharedKeys = {
  ...STEERING_KEYS,
  blue: { ...WASD, fire: [' ', 'x', 'f'] },
  red: { ...ARROWS, fire: ['Enter', 'l', 'm', '0'] },
};

export function sides(
  raw: ReadonlySet<string>,
  [first = RELEASED, second]: readonly RetroPadState[],
  shared?: SharedKeys,
): Pair<RetroPadState> {
  if (second || !shared) return [either(readKeys(raw, KIT_KEYS), first), second ?? RELEASED];
  const { blue, red, padYieldsTo } = shared;
  const yields = padYieldsTo === 'any' ? raw.size > 0 : padYieldsTo.some((key) => raw.has(key));
  return [either(readKeys(raw, blue), yields ? RELEASED : first), readKeys(raw, red)];
}
