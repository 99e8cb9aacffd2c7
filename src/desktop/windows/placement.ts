/*
 * Works out display indexes and window rectangles from plain data, without touching any window, so
 * callers pass in a fresh display list and apply the result themselves.
 */
import { clamp } from '../../core/common/numbers.ts';
import type { Display, Rect } from '../runtime/runtime.ts';

/** Numer z pliku pochodzi z dnia, w którym ekranów mogło być więcej. */
export const clampIndex = (index: number, displays: Display[]) =>
  clamp(Math.trunc(index) || 0, 0, Math.max(displays.length - 1, 0));

/** Miejsce okna gospodarza, którego nie zasłoni pasek systemu ani nie utnie mniejszy ekran. */
export function clampRectToWorkArea(rect: Partial<Rect>, display: Display | undefined): Rect {
  const area = display?.workArea ?? display?.bounds ?? { x: 0, y: 0, width: 1280, height: 720 };
  // A missing, NaN or zero size takes the preferred one. The lower limit gives way on a small
  // area: with 300 pixels available, a least width of 400 becomes 300.
  const side = (given: unknown, preferred: number, least: number, whole: number) =>
    clamp(isNumber(given) && given !== 0 ? given : preferred, Math.min(least, whole), whole);
  const width = side(rect.width, 720, 400, area.width);
  const height = side(rect.height, 760, 420, area.height);
  // A missing coordinate centres the window. `free` cannot be negative, because `side` has already
  // held the size within the area.
  const place = (given: unknown, start: number, free: number) =>
    clamp(isNumber(given) ? given : start + Math.floor(free / 2), start, start + free);
  return {
    x: place(rect.x, area.x, area.width - width),
    y: place(rect.y, area.y, area.height - height),
    width,
    height,
  };
}

const isNumber = (value: unknown): value is number => typeof value === 'number' && !Number.isNaN(value);

/** Rzutnikiem jest największy z ekranów, które nie są laptopem. */
export function findBestProjectorDisplayIndex(displays: Display[], preferDisplay?: Display): number | null {
  if (displays.length < 2) return null;
  // A display given by the caller wins even if a larger one is connected. Without one, the id is
  // compared with undefined and the search falls through to size.
  const preferred = displays.findIndex(({ id }) => id === preferDisplay?.id);
  if (preferred >= 0) return preferred;
  const area = ({ bounds }: Display) => bounds.width * bounds.height;
  // Filtering makes a new array, so sorting leaves the caller's order alone. The sort is stable,
  // so the first of equal displays wins, and indexOf turns it back into an index of the full list.
  const [best] = displays.filter(({ primary }) => !primary).sort((a, b) => area(b) - area(a));
  return best ? displays.indexOf(best) : null;
}

/**
 * Right and bottom edges are excluded, so a point on the border of two adjoining displays belongs
 * to one of them.
 */
export const contains = ({ bounds }: Display, { x, y }: { x: number; y: number }) =>
  x >= bounds.x && x < bounds.x + bounds.width && y >= bounds.y && y < bounds.y + bounds.height;
