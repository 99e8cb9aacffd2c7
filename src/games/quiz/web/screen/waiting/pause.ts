import type { Tv, TvState } from '../scene.ts';

/** Przerwa ucisza salę raz, gdy się zaczyna: muzyka, którą gospodarz włączy potem, gra dalej. */
export function hushOnPause(state: TvState, tv: Tv, before: TvState | undefined): void {
  if (isPause(state) && state.type !== before?.type) tv.sound.stopAllAudio();
}

export const isPause = ({ type }: TvState): boolean => type === 'IDLE' || type === 'LOGIN';
