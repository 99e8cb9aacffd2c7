/*
 * Runs one or two wells of falling blocks, one per player. Reset centres them on the field, update
 * steps those still alive, sums their scores and ends the game when none is left. Moving and
 * landing pieces is left to wells.ts, while the pace of the fall is set here.
 */
import { counted } from '../../../../core/common/polish.ts';
import { H, W } from '../kit/field.ts';
import type { RetroGameOptions, Stage } from '../kit/game.ts';
import { RELEASED, type RetroPadState } from '../kit/pads.ts';
import { playing } from '../kit/sides.ts';
import { COLS, canFall, dropOnce, newWell, ROWS, steerPiece, type Well } from './wells.ts';

const CELL = 46;
const GAP = 64;

/**
 * Seconds per row: 0.58 at the start, 0.30 after 10 rows and the floor of 0.14 from 16 rows on.
 */
export const fallInterval = (rows: number, down: boolean): number =>
  down ? 0.05 : Math.max(0.14, 0.58 - 0.028 * rows);

function stepWell(well: Well, dt: number, pad: RetroPadState, stage: Stage) {
  steerPiece(well, dt, pad, stage);
  const interval = fallInterval(well.score, pad.down);
  well.drop += dt;
  // A long frame can be worth several rows. When dropOnce returns false the leftover time is
  // discarded, which also ends the loop.
  while (well.drop >= interval) well.drop = dropOnce(well, stage) ? well.drop - interval : 0;
  well.fy = canFall(well) ? well.drop / interval : 0;
}

export const klocki: RetroGameOptions<Well[]> = {
  id: 'klocki',
  reset(api) {
    const width = COLS * CELL;
    const left = api.two ? (W - GAP) / 2 - width : (W - width) / 2;
    return playing(api.two).map((side) =>
      newWell({ x: left + side * (width + GAP), y: (H - ROWS * CELL) / 2, cell: CELL }, api),
    );
  },

  update(wells, dt, { held }, api) {
    for (const [side, well] of wells.entries()) {
      if (well.alive) stepWell(well, dt, held[side] ?? RELEASED, api);
    }
    api.score = wells.reduce((sum, { score }) => sum + score, 0);
    if (!wells.some(({ alive }) => alive)) api.end();
  },

  idleHud: ({ two }) =>
    two
      ? 'Klocki · dwa stoły · lewy pad i prawy pad · spacja obrót'
      : 'Klocki · strzałki · spacja obrót o 90°',
  hud(wells, { padLabel }) {
    const lines = wells.map(
      ({ score }, side) => `Gracz ${side + 1}: ${score} pkt · ${counted(score, 'rząd', 'rzędy', 'rzędów')}`,
    );
    return `${lines.join('   ')} · ${padLabel || 'pad'}`;
  },
};
