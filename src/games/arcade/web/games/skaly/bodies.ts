/*
 * Paints the moving bodies of the asteroid game, one function per kind of object. Each moves the
 * canvas to the object with posed and then draws around the origin, so the shapes here use local
 * coordinates; glows and bullets use field coordinates where they are drawn outside it. Blinking
 * is done by leaving an object out of some frames. Nothing here changes the game state.
 */
import { between } from '../../../../../core/common/chance.ts';
import {
  KINDS,
  POWER,
  R,
  type Rock,
  type Ship,
  type Skaly,
  type Ufo,
} from '../../../common/games/skaly/world.ts';
import { ahead, H, TAU, times, W } from '../../../common/kit/field.ts';
import { type Side, TEAM_COLORS } from '../../../common/kit/sides.ts';
import { write } from '../../kit/lettering.ts';
import {
  blend,
  blinks,
  type Ctx,
  circle,
  disc,
  faded,
  fill,
  glow,
  line,
  posed,
  shape,
  stroke,
} from '../../kit/paint.ts';

/**
 * The nose is at (32, 0), so angle 0 faces right.
 */
const HULL = [32, 0, -4, 10, -20, 20, -14, 0, -20, -20, -4, -10];
const HULL_SHADES = [
  ['#f0f9ff', '#38a3e0'],
  ['#fee2e2', '#dc2626'],
] as const;
const HEXAGON = times(6, (corner) => ahead({ x: 0, y: 0 }, (corner * TAU) / 6, 28)).flatMap(({ x, y }) => [
  x,
  y,
]);

function paintRockFace(ctx: Ctx, { size, kind, outline, craters, hp, hitT }: Rock) {
  const r = R[size];
  const {
    fill: [lit, rim],
    edge,
  } = KINDS[kind];
  const glassy = kind === 'crystal' || kind === 'ice';
  // The bright spot lies up and to the left in the rock's own frame, so it turns with the rock. A
  // hit whitens only this inner stop and leaves the rim colour.
  const shading = ctx.createRadialGradient(-0.35 * r, -0.35 * r, 0.1 * r, 0, 0, 1.1 * r);
  shading.addColorStop(0, hitT > 0 ? '#fff' : lit);
  shading.addColorStop(1, rim);
  shape(
    ctx,
    outline.flatMap(({ x, y }) => [x, y]),
    shading,
  );
  // Appending the alpha digits works only if edge is a six-digit hex colour.
  stroke(ctx, `${edge}cc`, 3);
  for (const crater of craters) {
    const { x, y } = crater;
    if (glassy) line(ctx, [x - crater.r, y, x, y - 1.4 * crater.r, x + crater.r, y], '#ffffff73', 2);
    else disc(ctx, x, y, crater.r, '#00000047');
  }
  // Metal shows one crack at 2 hp and both at 1. The second starts at (-0.1r, 0.1r), a corner of
  // the first, so they join.
  if (kind === 'metal' && hp < 3)
    line(ctx, [-0.7 * r, -0.2 * r, -0.1 * r, 0.1 * r, 0.2 * r, -0.15 * r, 0.7 * r, 0.25 * r], '#2b1d05', 4);
  if (kind === 'metal' && hp < 2)
    line(ctx, [-0.1 * r, 0.1 * r, 0, 0.4 * r, -0.25 * r, 0.7 * r], '#2b1d05', 4);
}

/** Przy brzegu skała wystaje także z przeciwnej strony. */
export function drawRock(ctx: Ctx, rock: Rock): void {
  const r = R[rock.size];
  // Keeps the positions whose circle reaches the field. With r = 40 and at = 10, both 10 and 10 +
  // size stay while 10 - size is dropped; a rock in a corner is drawn four times.
  const copies = (at: number, size: number) =>
    [at - size, at, at + size].filter((copy) => copy > -r && copy < size + r);
  for (const x of copies(rock.x, W)) {
    for (const y of copies(rock.y, H)) {
      if (rock.kind === 'crystal' || rock.kind === 'ice') glow(ctx, x, y, 1.6 * r, KINDS[rock.kind].fill[0]);
      posed(ctx, { x, y, angle: rock.rot }, () => paintRockFace(ctx, rock));
    }
  }
}

export function drawItem(ctx: Ctx, { x, y, kind, t }: Skaly['items'][number]): void {
  // The blink period uses the unit of the value passed with it: 0.12 for t here, 120 for now in
  // drawUfo.
  if (t > 11 && blinks(t, 0.12)) return;
  const { color, label } = POWER[kind];
  glow(ctx, x, y, 62, color);
  posed(ctx, { x, y, angle: 0.3 * Math.sin(3 * t) }, () => {
    shape(ctx, HEXAGON, '#02030ad9');
    stroke(ctx, color, 4);
    write(ctx, label, 0, 0, { size: 30, color });
  });
}

export function drawBullet(ctx: Ctx, { x, y, vx, vy, who }: Skaly['bullets'][number]): void {
  const own = who.i === 0 ? '#e0f2fe' : '#fecaca';
  glow(ctx, x, y, 22, who.rapid > 0 ? '#facc15' : TEAM_COLORS[who.i]);
  // The streak trails against the velocity and lengthens with speed: vx = 500 gives 8 units.
  line(ctx, [x, y, x - 0.016 * vx, y - 0.016 * vy], who.rapid > 0 ? '#fef08a' : own, 5);
}

export function drawUfo(ctx: Ctx, ufo: Ufo, now: number): void {
  posed(ctx, { ...ufo, scale: ufo.r / 30 }, () => {
    glow(ctx, 0, 0, 80, '#f472b6');
    disc(ctx, 0, -3, 16, '#bae6fd');
    circle(ctx, 0, 5, 36, 11);
    // The gradient runs from -6 to 16, exactly the height of the ellipse centred at 5 with
    // half-height 11.
    fill(ctx, blend(ctx, -6, 16, '#fbcfe8', '#9d174d'));
    for (const x of [-21, -7, 7, 21]) disc(ctx, x, 6, 3, blinks(now, 120) ? '#fde047' : '#22d3ee');
  });
}

/**
 * Draws around the origin, so the caller must set position, angle and scale first.
 */
export function paintHull(ctx: Ctx, side: Side): void {
  const [light, dark] = HULL_SHADES[side];
  shape(ctx, HULL, blend(ctx, -20, 20, dark, light, dark));
  stroke(ctx, TEAM_COLORS[side], 2.5);
  circle(ctx, 6, 0, 8, 4);
  fill(ctx, '#0f172a');
}

export function drawShip(ctx: Ctx, ship: Ship, now: number): void {
  if (!ship.alive || (ship.inv > 0 && blinks(now, 90))) return;
  glow(ctx, ship.x, ship.y, 64, ship.rapid > 0 ? '#facc15' : TEAM_COLORS[ship.i]);
  posed(ctx, { ...ship, angle: ship.a }, () => {
    // The flame's tip jumps between x = -40 and -56 on each frame. It is drawn before the hull,
    // which covers its root.
    if (ship.thrust) shape(ctx, [-15, -8, -14 - between(26, 42), 0, -15, 8], '#fdba74');
    paintHull(ctx, ship.i);
    if (ship.triple > 0) for (const y of [-16, 16]) line(ctx, [-6, y, 12, y], POWER.triple.color, 4);
    // Lays down the ring's path only. A shield takes precedence over inv, and with neither the
    // path stays unpainted.
    circle(ctx, 0, 0, ship.shield > 0 ? 40 : 38);
    if (ship.shield > 0)
      faded(ctx, 0.65 + 0.3 * Math.sin(now / 90), () => stroke(ctx, POWER.shield.color, 4));
    else if (ship.inv > 0) stroke(ctx, '#bae6fd88', 2);
  });
}
