import { H, W } from '../../common/kit/field.ts';
import { BLUE, RED } from '../../common/tournament/teams.ts';
import { pool } from '../kit/paint.ts';
import type { Backdrop } from '../kit/surface.ts';

/** Ciemna sala, z lewej światło niebieskich, z prawej czerwonych. */
export const HALL: Backdrop = {
  sky: ['#070910', '#070910'],
  scenery(ctx) {
    pool(ctx, -60, H / 2, H / 2, BLUE, 0.9);
    pool(ctx, W + 60, H / 2, H / 2, RED, 0.9);
  },
};
