/*
 * Paints the actors of a penalty kick from one Kick snapshot: the keeper, the shooter and the
 * ball. Nothing is remembered between frames: each pose is worked out again from phase and time,
 * and the idle keeper also uses now. Field positions go through onField, GOAL and SPOT, which
 * keeps the figures aligned with the pitch, while bodies are drawn around a local zero that posed
 * moves into place.
 */
import { GOAL, type Kick, keeperHand, onField, stretchOf, WINDUP } from '../../../common/games/karne.ts';
import { ahead, mix, type Point, TAU, times } from '../../../common/kit/field.ts';
import { rivalOf, TEAM_COLORS } from '../../../common/kit/sides.ts';
import { write } from '../../kit/lettering.ts';
import { box, type Ctx, circle, disc, fill, INK, line, posed, shape, stroke } from '../../kit/paint.ts';
import { SPOT } from './stadium.ts';

const SKIN = '#f1c49b';
const HAIR = '#3b2314';
const SHORTS = '#111827';
const DARK = ['#0c4a6e', '#7f1d1d'];

function shadow(ctx: Ctx, x: number, y: number, width: number) {
  circle(ctx, x, y, width, 0.24 * width);
  fill(ctx, '#00000044');
}

export function paintKeeper(ctx: Ctx, { keeper, shooter }: Kick, now: number): void {
  const color = TEAM_COLORS[rivalOf(shooter)];
  const { way } = keeper;
  const stretch = stretchOf(keeper);
  const { x } = onField({ x: 0.92 * keeperHand(keeper).x, y: 0 });
  // An undefined way means no dive yet, so the keeper only bobs by 3 px. A jump straight up (way
  // 0) rises 50 px at full stretch, a sideways one only 15.
  const lift = way === undefined ? 3 * Math.sin(now / 140) : (way === 0 ? 50 : 15) * stretch;
  const hand = way === undefined ? { x: 66, y: -6 } : { x: 30, y: -104 };
  // Tułów zostaje za rękami, żeby to rękawice były tam, gdzie sięgają.
  const body = {
    x: x - (way ?? 0) * 55 * stretch,
    y: GOAL.line - 78 - lift,
    angle: 1.2 * (way ?? 0) * stretch,
  };
  shadow(ctx, body.x, GOAL.line + 8, 56);
  posed(ctx, body, () => {
    for (const side of [-1, 1]) {
      line(ctx, [12 * side, 20, 27 * side, 50, 25 * side, 78], SHORTS, 18);
      line(ctx, [22 * side, -42, hand.x * side, hand.y], color, 16);
      disc(ctx, hand.x * side, hand.y, 15, '#facc15');
    }
    box(ctx, -28, -54, 56, 80, 14, color);
    disc(ctx, 0, -78, 20, HAIR);
    disc(ctx, 0, -72, 18, SKIN);
    for (const side of [-1, 1]) disc(ctx, 7 * side, -74, 2.5, INK);
  });
}

export function paintShooter(ctx: Ctx, { phase, time, shooter, number }: Kick): void {
  const waiting = phase === 'intro' || phase === 'aim';
  // Run-up progress: 0 while waiting, 0 to 1 during windup, then held at 1 so the shooter stays
  // beside the spot after the kick.
  const run = phase === 'windup' ? Math.min(1, time / WINDUP) : Number(!waiting);
  // The sign picks the foot: a positive stride lifts the left one through Math.max below, a
  // negative one lifts the right through Math.min, so they never leave the ground together.
  const stride = phase === 'windup' ? 22 * Math.sin(time * 40) : 0;
  const kicked = !waiting && phase !== 'windup';
  const at = { x: SPOT.x - mix(210, 105, run), y: SPOT.y - mix(30, 70, run) };
  shadow(ctx, at.x, at.y + 112, 62);
  posed(ctx, at, () => {
    line(ctx, [-16, 20, -22, 100 - Math.max(0, stride)], SKIN, 22);
    line(ctx, kicked ? [16, 20, 56, 46, 92, 26] : [16, 20, 24, 100 + Math.min(0, stride)], SKIN, 22);
    disc(ctx, -22, 104 - Math.max(0, stride), 15, SHORTS);
    disc(ctx, kicked ? 94 : 24, kicked ? 24 : 104 + Math.min(0, stride), 15, SHORTS);
    box(ctx, -36, 4, 72, 42, 10, SHORTS);
    for (const side of [-1, 1]) {
      line(ctx, [46 * side, -52, (kicked ? 84 : 58) * side, kicked ? -40 : -2], SKIN, 16);
      line(ctx, [30 * side, -74, 46 * side, -52], TEAM_COLORS[shooter], 24);
    }
    box(ctx, -38, -88, 76, 102, 18, TEAM_COLORS[shooter]);
    disc(ctx, 0, -104, 22, SKIN);
    disc(ctx, 0, -113, 25, HAIR);
    write(ctx, String(Math.min(9, number)), 0, -38, { size: 64, color: DARK[shooter] });
  });
}

/** Dokąd piłka leci po wszystkim, `time` sekund po bramkarzu. */
function rebound({ outcome, target, time }: Kick): Point {
  const { x, y } = onField(target);
  // A shot at dead centre has sign 0, and the fallback to 1 still gives the ball a side to bounce
  // to.
  const side = Math.sign(target.x) || 1;
  // Drop from the height of the target, stopped at the floor: after 0.5 s the ball is 125 px lower
  // unless the floor comes first.
  const falling = (floor: number) => Math.min(floor, y + 500 * time ** 2);
  if (outcome === 'goal') return { x, y: falling(GOAL.line - 14) };
  if (outcome === 'save') return { x: x + side * 330 * time, y: falling(GOAL.line + 70) };
  if (outcome === 'post') return { x: x - side * 220 * time, y: falling(GOAL.line + 160) };
  return { x: x + 320 * target.x * time, y: y - (outcome === 'over' ? 300 : 60) * time };
}

export function paintBall(ctx: Ctx, kick: Kick): void {
  const { phase, time, flight, target, high } = kick;
  if (phase === 'final' || (phase === 'result' && time > 1.6)) return;
  // Flight progress: 0 before the kick, 0 to 1 in the air, 1 once the result is known.
  const part = phase === 'fly' ? Math.min(1, time / flight) : Number(phase === 'result');
  const goal = onField(target);
  // The sine is zero at both ends of the flight, so the ball leaves from the spot and meets the
  // target point where rebound takes over.
  const arc = Math.sin(part * Math.PI) * (high ? 110 : 40);
  const at =
    phase === 'result' ? rebound(kick) : { x: mix(SPOT.x, goal.x, part), y: mix(SPOT.y, goal.y, part) - arc };
  const scale = 1 - part / 2;
  // The shadow follows the ground without the arc, which is what makes the ball look airborne.
  if (phase !== 'result') shadow(ctx, at.x, mix(SPOT.y + 26, GOAL.line, part), 32 * scale);
  posed(ctx, { ...at, scale, angle: 9 * part }, () => {
    const centre = { x: 0, y: 0 };
    disc(ctx, 0, 0, 30, '#fff');
    stroke(ctx, SHORTS, 2.5);
    const corners = times(5, (corner) => ahead(centre, (corner * TAU) / 5, 12));
    shape(
      ctx,
      corners.flatMap(({ x, y }) => [x, y]),
      SHORTS,
    );
    // Doubling a corner, which lies 12 px from the centre, carries the seam out to 24 px, inside
    // the 30 px ball.
    for (const { x, y } of corners) {
      line(ctx, [x, y, 2 * x, 2 * y], SHORTS, 2);
      disc(ctx, 2.1 * x, 2.1 * y, 5.5, SHORTS);
    }
  });
}
