/*
 * Draws the world of the jump: landscape, hill with inrun and stands, jumper, trail and snow
 * spray. `follow` works out the next camera from the previous one and the jump; the caller keeps
 * it and passes it to `drawScene`, which builds a side view that turns metres into screen points.
 * World y grows upwards, so taking away from y moves a point down the screen. Layers are painted
 * from back to front, and their order decides what covers what.
 */
import type { Contest, Player } from '../../../common/games/skoki2.ts';
import { H, mix, type Point, times, W } from '../../../common/kit/field.ts';
import {
  HILL,
  HS,
  HS_X,
  hillAt,
  INRUN,
  inrunAt,
  K,
  K_X,
  TABLE_H,
  xAtArc,
} from '../../../common/ski/skocznia/hill.ts';
import { isDown, type Jump } from '../../../common/ski/skocznia/jump.ts';
import { DEG } from '../../../common/ski/slope.ts';
import { write } from '../../kit/lettering.ts';
import { blend, type Ctx, disc, faded, INK, line, rect, shape, stroke } from '../../kit/paint.ts';
import { type SideView, shadeHudLine, sideView, standing } from '../side-view.ts';
import { drawLandscape } from './landscape.ts';

export interface Camera extends Point {
  /**
   * Screen units per metre: `W / 70` fits 70 m across the field.
   */
  scale: number;
}

/** W prawdziwej skali z końca sali byłby kropką. */
const FIGURE_SIZE = 1.7;
/** Tło przesuwa się w stałej skali; inaczej jechałoby przy każdym zbliżeniu. */
const LANDSCAPE_SCALE = W / 90;
const CROWD = ['#ef4444', '#f59e0b', '#22c55e', '#3b82f6', '#a855f7'];
/** Skoczek kończy wybieg tuż przed końcem profilu, a kamera patrzy jeszcze dalej. */
const HORIZON = 500;
/**
 * Every fourth point of the profile is kept to shorten the path. One more point at `HORIZON`
 * carries the snow on beyond the last of them.
 */
const SLOPE = [
  { x: -2, y: -TABLE_H },
  ...HILL.filter(({ x, th }, index) => index % 4 === 0 && (x === 0 || th > 0)),
  { x: HORIZON, y: hillAt(HORIZON).y },
];
const TRACK = INRUN.filter((_, index) => index % 4 === 0);
/**
 * Marks stand every 10 m from 50 to 150, except at K, which gets its own larger mark below.
 */
const MARKS = [
  ...times(11, (index) => 50 + 10 * index)
    .filter((metres) => metres !== K)
    .map((metres) => ({ x: xAtArc(metres), label: String(metres), main: false })),
  { x: K_X, label: `K ${K}`, main: true },
  { x: HS_X, label: `HS ${HS}`, main: true },
];

function target(jump: Jump): Camera {
  const { x, y } = jump;
  // In flight the camera looks further ahead the faster the jumper goes: at 25 m/s it aims 22 + 10
  // = 32 m in front, and it shows a wider stretch than on the inrun.
  if (jump.phase === 'flight') return { x: x + 22 + 0.4 * jump.vx, y: y - 10, scale: W / 95 };
  return isDown(jump) ? { x: x + 12, y: y - 2, scale: W / 90 } : { x: x + 14, y: y - 4, scale: W / 70 };
}

export function follow(camera: Camera | undefined, jump: Jump, dt: number): Camera {
  const goal = target(jump);
  if (!camera) return goal;
  // The camera covers a share of the remaining distance each frame, about 5% at 60 frames per
  // second. The limit of 1 stops a long frame from overshooting. Zoom below runs at half this
  // rate, so it changes more gently.
  const part = Math.min(1, 3.2 * dt);
  const scale = mix(camera.scale, goal.scale, Math.min(1, 1.6 * dt));
  return { x: mix(camera.x, goal.x, part), y: mix(camera.y, goal.y, part), scale };
}

function drawInrun(ctx: Ctx, { flat, sx, sy, scale }: SideView) {
  const gate = inrunAt(0);
  // The embankment lies 1 m under the track, and its polygon goes down to -400 to reach below the
  // visible part.
  const ground = [{ x: gate.x - 60, y: gate.y - 1 }, ...TRACK.map(({ x, y }) => ({ x, y: y - 1 }))];
  shape(ctx, flat([...ground, { x: 0, y: -400 }, { x: gate.x - 60, y: -400 }]), '#b4c6de');
  // One pillar for every 24 points, none among the last 20. Their height grows along the track:
  // 16.8 m at the first, 19.2 m at index 48.
  for (const [index, { x, y }] of INRUN.slice(0, -20).entries()) {
    if (index % 24 === 0)
      rect(ctx, sx(x - 0.2), sy(y - 1.2), 0.4 * scale, (16.8 + 0.05 * index) * scale, '#7c8aa1');
  }
  line(ctx, flat(TRACK.map(({ x, y }) => ({ x, y: y - 0.5 }))), '#4a3020', 1.1 * scale);
  line(ctx, flat(TRACK), '#ffffff', 0.22 * scale);
  rect(ctx, sx(gate.x - 1.6), sy(gate.y + 1.6), 1.2 * scale, 1.6 * scale, '#facc15');
}

function drawStands(ctx: Ctx, { sx, sy, scale }: SideView) {
  // Sections beyond the right edge of the screen are not drawn.
  for (let x = 150; x <= 234 && sx(x) < W; x += 6) {
    const { y } = hillAt(x);
    // The colour depends on the section's place on the hill, not on the screen, so it stays put as
    // the camera moves. At 150 the quotient is 25, so the first section is blue.
    const blue = Math.floor(x / 6) % 2 === 1;
    for (const [seat, color] of CROWD.entries()) {
      const [left, head] = [sx(x + 0.4 + 1.2 * seat), y + (seat % 2 ? 3.4 : 2.8)];
      line(ctx, [left, sy(head - 0.8), left, sy(y + 0.6)], '#31405f', 0.9 * scale);
      disc(ctx, left, sy(head), 0.45 * scale, color);
    }
    // Painted after the crowd, so the board covers the lower ends of the bodies.
    rect(ctx, sx(x), sy(y + 1.2), 5.6 * scale, scale, blue ? '#1d4ed8' : '#facc15');
    write(ctx, 'TRAMVELA', sx(x + 2.8), sy(y + 0.7), { size: 0.85 * scale, color: blue ? '#fff' : INK });
  }
}

function drawHill(ctx: Ctx, view: SideView) {
  const { flat, sx, sy, scale } = view;
  // Once the take-off edge has left the screen on the left, the whole inrun lies outside the view
  // and is skipped.
  if (sx(0) > 0) drawInrun(ctx, view);
  const snow = blend(ctx, sy(0), sy(-80), '#ffffff', '#eef5fe');
  shape(ctx, flat([...SLOPE, { x: HORIZON, y: -360 }, { x: -2, y: -360 }]), snow);
  line(ctx, flat(SLOPE), '#5b9be6', 4);
  for (const { x, label, main } of MARKS) {
    const { y } = hillAt(x);
    const color = main ? '#dc2626' : '#2563eb';
    line(ctx, [sx(x), sy(y), sx(x), sy(y - 1.6)], color, main ? 7 : 4);
    // „HS 134” leży tuż przy 130 i 140, więc główne podpisy schodzą niżej.
    write(ctx, label, sx(x), sy(y - (main ? 5 : 3)), { size: (main ? 2 : 1.6) * scale, color });
  }
  drawStands(ctx, view);
}

/**
 * Points are given along and above the skis, with the origin at the feet. `arm` is the exception:
 * it is an offset from the shoulder.
 */
const POSES = {
  crouch: { hip: [-0.1, 0.7], shoulder: [0.55, 0.95], head: [0.85, 1], arm: [-0.6, -0.35] },
  flight: { hip: [0.05, 0.45], shoulder: [0.75, 0.75], head: [1.05, 0.85], arm: [-0.85, -0.1] },
  upright: { hip: [-0.05, 0.95], shoulder: [0.15, 1.65], head: [0.25, 1.95], arm: [0.5, 0.45] },
} as const;

/**
 * `teleArmH` is tested first, so the jumper straightens up while still in the air once it is set.
 */
function poseOf(jump: Jump) {
  if (jump.teleArmH !== null || jump.phase === 'landed') return POSES.upright;
  if (jump.phase === 'fell') return { ...POSES.upright, arm: POSES.crouch.arm };
  return jump.phase === 'flight' ? POSES.flight : POSES.crouch;
}

function drawJumper(ctx: Ctx, view: SideView, jump: Jump, { suit, helmet }: Player) {
  const pose = poseOf(jump);
  const { hip, shoulder, head, arm } = pose;
  // At the gate the body takes its tilt from the slope of the inrun; after that the jump supplies
  // it. Both are degrees until `DEG` converts them.
  const beta = jump.phase === 'gate' ? -inrunAt(0).a : jump.beta;
  // A fallen jumper rocks by up to 0.9 radians each way, once in about 0.7 s.
  const rocking = jump.phase === 'fell' ? 0.9 * Math.sin(9 * jump.t) : 0;
  standing(ctx, view, jump, beta * DEG + rocking, FIGURE_SIZE, () => {
    // The comparison works by identity, as `poseOf` hands back the very object from `POSES`; a
    // copy would draw one ski in flight. The spread is multiplied by the distance from the feet,
    // which opens the two skis into a V.
    for (const spread of pose === POSES.flight ? [-0.16, 0.16] : [0]) {
      line(ctx, [-1.08, -1.08 * spread, 1.32, 1.32 * spread, 1.45, 1.32 * spread + 0.1], INK, 0.13);
    }
    line(ctx, [0, 0.12, ...hip, ...shoulder], INK, 0.46);
    // Strokes the body's path again, narrower, which leaves a dark rim of 0.05 on each side. It
    // must follow directly, before another path is begun.
    stroke(ctx, suit, 0.36);
    line(ctx, [...shoulder, shoulder[0] + arm[0], shoulder[1] + arm[1]], helmet, 0.17);
    disc(ctx, head[0], head[1], 0.3, helmet);
    disc(ctx, head[0] + 0.15, head[1] - 0.06, 0.15, '#f3dfc8');
  });
}

export function drawScene(
  ctx: Ctx,
  camera: Camera,
  jump: Jump,
  player: Player,
  spray: Contest['spray'],
): void {
  // The camera's point is placed at 42% of the width, leaving more of the view for what lies
  // ahead.
  const view = sideView(camera, camera.scale, { x: 0.42 * W, y: 0.5 * H });
  drawLandscape(ctx, { x: camera.x * LANDSCAPE_SCALE, y: camera.y * LANDSCAPE_SCALE });
  drawHill(ctx, view);
  if (jump.phase === 'flight') line(ctx, view.flat(jump.trail), '#ffffff59', 5);
  drawJumper(ctx, view, jump, player);
  for (const { x, y, life } of spray) {
    // Flakes are fully opaque until their `life` falls below 1, then fade with it.
    faded(ctx, Math.min(1, life), () => disc(ctx, view.sx(x), view.sy(y), 0.24 * view.scale, '#fff'));
  }
  shadeHudLine(ctx);
}
