/*
 * Shows the closing band with the verdict text, in the winner's colour.
 */
import { leaderOf, verdict } from '../../common/games/match-texts.ts';
import { type Pair, TEAM_COLORS } from '../../common/kit/sides.ts';
import { finalBand } from '../kit/lettering.ts';
import { type Ctx, GOLD } from '../kit/paint.ts';

export function paintVerdict(ctx: Ctx, points: Pair<number>, two: boolean, age: number): void {
  const winner = leaderOf(points);
  // Compared with undefined because side 0 is a valid winner yet falsy.
  finalBand(ctx, verdict(points, two), winner === undefined ? GOLD : TEAM_COLORS[winner], age);
}
