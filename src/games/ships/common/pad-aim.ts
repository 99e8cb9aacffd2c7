import { clamp } from '../../../core/common/numbers.ts';

/** Geometria celowania palcem: które pole jest pod nim i w które poszedł strzał. */

export interface PadCell {
  r: number;
  c: number;
}

export interface PadSample extends PadCell {
  time: number;
}

export interface PlayRectangle {
  left: number;
  top: number;
  width: number;
  height: number;
}

const STICKY_MS = 140;
const HYSTERESIS = 0.22;
const SMALLEST_BOARD_PX = 8;
export const SAMPLE_MEMORY_MS = 260;

export const padSize = (size: number): number => clamp(Math.trunc(size) || 8, 4, 10);

/** Drżący palec na granicy pól nie przerzuca celu tam i z powrotem. */
export function cellFromPoint(
  point: { x: number; y: number },
  board: PlayRectangle | undefined,
  size: number,
  sticky: PadCell | undefined,
): PadCell | undefined {
  if (!board || Math.min(board.width, board.height) < SMALLEST_BOARD_PX) return sticky;
  const across = ((point.x - board.left) / board.width) * size;
  const down = ((point.y - board.top) / board.height) * size;
  const holds = (place: number, line: number) => Math.abs(place - line - 0.5) < 0.5 + HYSTERESIS;
  if (sticky && holds(across, sticky.c) && holds(down, sticky.r)) return sticky;
  return { r: clamp(Math.floor(down), 0, size - 1), c: clamp(Math.floor(across), 0, size - 1) };
}

/**
 * Odrywany palec się ześlizguje, więc wygrywa pole, na którym był najczęściej tuż przedtem.
 * Palec, który leżał bez ruchu, nie ma świeżych próbek: strzela tam, gdzie pokazuje „Cel”.
 */
export function pickFromCollection(samples: readonly PadSample[], now: number): PadCell | undefined {
  const counts = new Map<string, number>();
  let best: PadCell | undefined;
  let most = 0;
  for (const { r, c } of samples.filter(({ time }) => now - time <= STICKY_MS)) {
    const count = (counts.get(`${r}_${c}`) ?? 0) + 1;
    counts.set(`${r}_${c}`, count);
    if (count < most) continue;
    most = count;
    best = { r, c };
  }
  return best;
}
