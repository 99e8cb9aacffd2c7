/*
 * Defines the two teams with their colours and names, and joins each team's gamepad and keyboard
 * input into one state. splitPads reads the input per team, and virtualPad turns such a state back
 * into pad form for a framed game.
 */
import { ARROWS, type KeyTable, readKeys, WASD } from '../kit/keyboard.ts';
import { either, type RelayedPad, type RetroPadState, readPad } from '../kit/pads.ts';

export const TEAMS = ['blue', 'red'] as const;
export type Team = (typeof TEAMS)[number];
export type Teams<T> = Record<Team, T>;
export type TeamPads = Teams<RetroPadState>;

export const BLUE = '#4aa3ff';
export const RED = '#ff5a4a';
export const COLOR_OF: Teams<string> = { blue: BLUE, red: RED };
export const NAME_OF: Teams<string> = { blue: 'Niebiescy', red: 'Czerwoni' };
export const CAPITALS_OF: Teams<string> = { blue: 'NIEBIESCY', red: 'CZERWONI' };

export const otherTeam = (team: Team): Team => (team === 'blue' ? 'red' : 'blue');

/**
 * side is the team's position, 0 for blue and 1 for red, which splitPads uses as the pad index.
 */
export const perTeam = <T>(make: (team: Team, side: number) => T): Teams<T> => ({
  blue: make('blue', 0),
  red: make('red', 1),
});

const KEYS: Teams<KeyTable> = { blue: { ...WASD, fire: [' ', 'q'] }, red: { ...ARROWS, fire: ['x'] } };

/** Pierwszy pad jest niebieskich, drugi czerwonych; klawisze działają obok nich. */
export function splitPads(pads: readonly (RelayedPad | null)[], keys: ReadonlySet<string>): TeamPads {
  // Empty slots go first, so a lone pad in the second slot still plays for blue.
  const present = pads.filter((pad) => pad != null);
  return perTeam((team, side) => either(readPad(present[side], 0.55, [0, 5]), readKeys(keys, KEYS[team])));
}

/** Drużyna przebrana za pad: gra w ramce nie musi wiedzieć, kto siedzi przy klawiaturze. */
export function virtualPad(name: string, { fire, up, down, left, right }: RetroPadState): RelayedPad {
  // Button numbers follow the standard gamepad layout, where 12 to 15 are the directional pad.
  const held: Record<number, boolean> = { 0: fire, 12: up, 13: down, 14: left, 15: right };
  // Only fire carries a value; directions have to be read from pressed.
  const buttons = Array.from({ length: 16 }, (_, index) => ({
    pressed: held[index] ?? false,
    value: Number(index === 0 && fire),
  }));
  return { id: name, axes: [0, 0], buttons };
}
