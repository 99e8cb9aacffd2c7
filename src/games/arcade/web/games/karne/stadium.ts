/*
 * Paints the stadium behind the penalty kicks: stands, advertising boards, striped grass, chalk
 * lines, the crowd and the goal with its net. SPOT is shared with the code that places the shooter
 * and the ball. The ground is drawn from back to front, so later shapes cover earlier ones, while
 * the crowd and the goal have functions of their own because they move with the clock and the
 * ball.
 */
import { between, pick } from '../../../../../core/common/chance.ts';
import { GOAL, type Kick, onField } from '../../../common/games/karne.ts';
import { distance, H, type Point, TAU, times, W } from '../../../common/kit/field.ts';
import { write } from '../../kit/lettering.ts';
import { bg, type Ctx, circle, fill, line, pool, rect } from '../../kit/paint.ts';

export const SPOT: Point = { x: W / 2, y: 0.85 * H };
const STANDS = 0.3 * H;
const BOARD = 44;
const CHALK = '#ffffffb0';
const SHIRTS = ['#38bdf8', '#f87171', '#facc15', '#e2e8f0', '#a78bfa', '#4ade80'];

/**
 * Drawn at random once, when the module loads, so everyone keeps their seat, shirt and rhythm from
 * frame to frame.
 */
const CROWD = times(260, () => ({
  x: between(0, W),
  y: between(14, STANDS - BOARD - 24),
  color: `${pick(SHIRTS)}88`,
  phase: between(0, TAU),
}));

export function paintStadium(ctx: Ctx): void {
  bg(ctx, W, STANDS, '#120d22', '#271d47');
  for (let row = 28; row < STANDS; row += 28) rect(ctx, 0, row, W, 3, '#0000003a');
  for (let board = 0; board < 8; board++) {
    const [ground, ink] = board % 2 ? ['#facc15', '#1d4ed8'] : ['#1d4ed8', '#facc15'];
    rect(ctx, (board * W) / 8, STANDS - BOARD, W / 8, BOARD, ground);
    write(ctx, 'TRAMVELA', ((board + 0.5) * W) / 8, STANDS - BOARD / 2, { size: 28, color: ink });
  }
  for (let band = 0; band < 10; band++) {
    // The power 1.5 widens the bands towards the viewer: they start at 0, 0.03, 0.09 and 0.16 of
    // the grass. Each is painted far too tall and the next one covers the surplus.
    rect(ctx, 0, STANDS + (H - STANDS) * (band / 10) ** 1.5, W, H, band % 2 ? '#17803d' : '#1c9448');
  }
  pool(ctx, W / 2, 600, 700, '#d9f99d', 0.2);
  const [near, far] = [2.4 * GOAL.half, 1.6 * GOAL.half];
  line(ctx, [0, GOAL.line, W, GOAL.line], CHALK, 4);
  line(
    ctx,
    [W / 2 - far, GOAL.line, W / 2 - near, 0.78 * H, W / 2 + near, 0.78 * H, W / 2 + far, GOAL.line],
    CHALK,
    5,
  );
  circle(ctx, SPOT.x, SPOT.y + 22, 34, 10);
  fill(ctx, CHALK);
  rect(ctx, W / 2 - GOAL.half, GOAL.line - GOAL.height, 2 * GOAL.half, GOAL.height, '#06140c73');
}

export function paintCrowd(ctx: Ctx, cheering: boolean, now: number): void {
  for (const { x, y, color, phase } of CROWD) {
    // The absolute value turns the wave into hops of up to 13 px; a calm crowd merely sways by 2
    // px.
    const lift = cheering ? 13 * Math.abs(Math.sin(now / 110 + phase)) : 2 * Math.sin(now / 500 + phase);
    rect(ctx, x - 3, y - lift, 7, 7, '#e8b98f88');
    rect(ctx, x - 6, y - lift + 8, 13, 11, color);
  }
}

/** Siatka wybrzusza się wokół piłki. */
export function paintGoal(ctx: Ctx, kick?: Kick): void {
  function knot(column: number, row: number): number[] {
    const at = onField({ x: column / 12 - 1, y: row / 10 });
    if (!kick?.bulge) return [at.x, at.y];
    const ball = onField(kick.target);
    // The push fades with distance from the ball: 0.6 of bulge close by, about 0.22 at 100 px. It
    // scales the offset from the ball, so knots move outwards.
    const push = 0.6 * kick.bulge * Math.exp(-((distance(at, ball) / 100) ** 2));
    return [at.x + (at.x - ball.x) * push, at.y + (at.y - ball.y) * push];
  }
  for (let column = 0; column <= 24; column++)
    line(ctx, times(11, (row) => knot(column, row)).flat(), '#ffffff55', 0.8);
  for (let row = 0; row <= 10; row++)
    line(ctx, times(25, (column) => knot(column, row)).flat(), '#ffffff55', 0.8);
  const [left, right, bar] = [W / 2 - GOAL.half, W / 2 + GOAL.half, GOAL.line - GOAL.height];
  // The frame goes on last, over the ends of the net.
  line(ctx, [left, GOAL.line, left, bar, right, bar, right, GOAL.line], '#fff', 13);
}
