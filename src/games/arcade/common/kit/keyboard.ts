import { type Button, padWhere, type RetroPadState } from './pads.ts';

/** Litery zawsze małe. */
export type KeyTable = Readonly<Partial<Record<Button, readonly string[]>>>;

export const WASD = { left: ['a'], right: ['d'], up: ['w'], down: ['s'] } satisfies KeyTable;
export const ARROWS = {
  left: ['ArrowLeft'],
  right: ['ArrowRight'],
  up: ['ArrowUp'],
  down: ['ArrowDown'],
} satisfies KeyTable;

/** Klawisze jedynego gracza. */
export const KIT_KEYS: KeyTable = {
  left: ['ArrowLeft', 'a'],
  right: ['ArrowRight', 'd'],
  up: ['ArrowUp', 'w'],
  down: ['ArrowDown', 's'],
  fire: [' ', 'x'],
};

/** „d” bywa puszczane jako „D” (Shift, Caps Lock), a to wciąż ten sam klawisz. */
export const keyName = (key: string): string => (key.length === 1 ? key.toLowerCase() : key);

export const readKeys = (raw: ReadonlySet<string>, table: KeyTable): RetroPadState =>
  padWhere((button) => table[button]?.some((key) => raw.has(key)));
