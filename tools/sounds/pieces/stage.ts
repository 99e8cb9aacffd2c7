/** Dzwon na koniec odliczania. */
import { band } from '../band.ts';
import { bell } from '../instruments.ts';
import type { Piece } from '../piece.ts';

export const countdownBell: Piece = {
  file: '../sfx/undertakers-bell',
  loudness: -14,
  hall: 3.2,
  play() {
    const show = band({ tempo: 34, beats: 4 });
    show.play(bell, 'd4 d4 d4:2', { gain: 1, room: 0.45, force: 1 });
    show.play(bell, 'd3 d3 d3:2', { gain: 0.4, room: 0.5, force: 0.9 });
    return show;
  },
};
