export type Facing = 'environment' | 'user';

/** Telefony nazywają obiektywy po swojemu; gospodarz ma zobaczyć, który jest szeroki. */
const LENSES: readonly (readonly [RegExp, string])[] = [
  [/ultra\s*wide|ultraszer|0\.5/i, 'Ultraszeroki'],
  [/tele/i, 'Tele'],
  [/dual wide|triple|logical/i, 'Tylna (system)'],
  [/wide.*(back|rear|tyl)|(back|rear|tyl).*wide/i, 'Szeroki'],
];

export const cameraLensLabel = (label: string, place: number): string =>
  LENSES.find(([name]) => name.test(label))?.[1] ?? (label || `Kamera ${place}`);

const facingOf = (label: string): Facing => (/front|user|face|przedn/i.test(label) ? 'user' : 'environment');

/** Bez zgody na kamerę telefon nie podaje nazw, więc wybór zostaje pełny. */
export function lensesFor<T extends { label: string }>(facing: Facing, cameras: readonly T[]): readonly T[] {
  const matching = cameras.filter(({ label }) => facingOf(label) === facing);
  return matching.length ? matching : cameras;
}
