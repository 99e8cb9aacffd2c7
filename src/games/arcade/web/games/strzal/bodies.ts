/*
 * Paints ships, shots, pickups, foes and the boss of a space shooter from the game state handed
 * in, without changing that state. Bodies are outlined around their own zero point and set in
 * place by posed, while both kinds of shot use field coordinates directly. The paint helpers leave
 * their path current, so several fill and stroke calls here depend on the shape laid just before
 * them.
 */
import { between } from '../../../../../core/common/chance.ts';
import {
  aimAt,
  type Strzal,
  type StrzalBoss,
  type StrzalEnemyShot,
  type StrzalFoe,
  type StrzalItem,
  type StrzalShip,
  type StrzalShot,
} from '../../../common/games/strzal/world.ts';
import { TEAM_COLORS } from '../../../common/kit/sides.ts';
import { write } from '../../kit/lettering.ts';
import {
  blinks,
  box,
  type Ctx,
  circle,
  disc,
  faded,
  fill,
  glow,
  line,
  posed,
  rect,
  shape,
  stroke,
} from '../../kit/paint.ts';

const ITEMS = { P: ['P', '#f97316'], S: ['S', '#34d399'], 1: ['1UP', '#f472b6'] } as const;
const FLAME = '#fb923c';

/** Górna połowa obrysu i jej odbicie. */
const mirrored = (half: readonly (readonly [number, number])[]) =>
  [...half, ...half.map(([x, y]) => [x, -y]).reverse()].flat();

const BOSS_HULL = mirrored([
  [-200, 0],
  [-120, -70],
  [40, -90],
  [170, -160],
  [200, -150],
  [150, -40],
  [210, 0],
]);
/**
 * Neither end lies on the axis, so the mirrored halves join into one piece running under the hull,
 * from y = -34 to 34.
 */
const SHIP_FINS = mirrored([
  [14, -6],
  [-18, -34],
  [-32, -34],
  [-20, -6],
]);
const SHIP_HULL = mirrored([
  [46, 0],
  [14, -12],
  [-26, -10],
]);
const DRONE = [26, 0, 8, 8, 0, 26, -8, 8, -26, 0, -8, -8, 0, -26, 8, -8];

/**
 * Nose points to +x. The outer flame gets a new length per frame, ending between -52 and -70, so
 * it flickers past the fixed inner flame ending at -46.
 */
export function drawShip(
  ctx: Ctx,
  ship: Pick<StrzalShip, 'x' | 'y' | 'i' | 'tilt' | 'shield'>,
  now: number,
): void {
  glow(ctx, ship.x, ship.y, 80, TEAM_COLORS[ship.i], 62);
  posed(ctx, { ...ship, angle: 0.12 * ship.tilt }, () => {
    shape(ctx, [-26, -8, -26 - between(26, 44), 0, -26, 8], FLAME);
    shape(ctx, [-26, -4, -46, 0, -26, 4], '#fef08a');
    shape(ctx, SHIP_FINS, TEAM_COLORS[ship.i]);
    shape(ctx, SHIP_HULL, '#e2e8f0');
    circle(ctx, 14, -1, 12, 5);
    fill(ctx, '#0ea5e9');
    // This leaves the paint callback, not posed, so the saved canvas state is still restored.
    if (ship.shield === 0) return;
    circle(ctx, 6, 0, 58, 44);
    // Saving and restoring the canvas state does not touch the path, so the ellipse laid before
    // faded is still there to stroke.
    faded(ctx, 0.65 + 0.3 * Math.sin(now / 90), () => stroke(ctx, '#34d399', 4));
  });
}

export function drawShot(ctx: Ctx, { x, y, vx, vy, missile, who }: StrzalShot): void {
  const [body, halo] = who.i === 0 ? ['#bae6fd', '#38bdf8'] : ['#fde68a', '#facc15'];
  // Unit vector of flight, so streak lengths do not depend on speed: (300, 400) becomes (0.6,
  // 0.8). The shot must be moving, as zero speed would give 0 / 0.
  const [dx, dy] = [vx, vy].map((speed) => speed / Math.hypot(vx, vy)) as [number, number];
  const streak = (from: number, to: number) => [x + dx * from, y + dy * from, x + dx * to, y + dy * to];
  if (missile) {
    line(ctx, streak(-22, -10), FLAME, 5);
    line(ctx, streak(-8, 10), '#cbd5e1', 8);
  } else {
    line(ctx, streak(-14, 14), `${halo}55`, 13);
    // Same path again, narrower, on top of the translucent halo.
    stroke(ctx, body, 6);
  }
}

export function drawEnemyShot(ctx: Ctx, { x, y, r, kind }: StrzalEnemyShot): void {
  const [body, halo, centre] =
    kind === 'big' ? ['#e9d5ff', '#c084fc', '#9333ea'] : ['#fecdd3', '#fb7185', '#e11d48'];
  glow(ctx, x, y, 3.6 * r, halo);
  disc(ctx, x, y, r + 2, body);
  disc(ctx, x, y, r / 2 + 1, centre);
}

export function drawItem(ctx: Ctx, { x, y, kind, t }: StrzalItem): void {
  const [label, color] = ITEMS[kind];
  glow(ctx, x, y, 62, color);
  posed(ctx, { x, y, angle: 0.2 * Math.sin(4 * t) }, () => {
    box(ctx, -26, -22, 52, 44, 10, color);
    // The max of 44 squeezes the longer 1UP label to fit the 52-wide box.
    write(ctx, label, 0, 0, { size: 34, color: '#fff', max: 44 });
  });
}

export function drawFoe(ctx: Ctx, game: Strzal, foe: StrzalFoe, now: number): void {
  // A foe just hit turns white until hitT runs down to zero.
  const tint = (color: string) => (foe.hitT > 0 ? '#fff' : color);
  posed(ctx, foe, () => {
    if (foe.kind === 'drone') {
      glow(ctx, 0, 0, 46, '#e879f9');
      ctx.rotate(now / 200);
      shape(ctx, DRONE, tint('#e879f9'));
      disc(ctx, 0, 0, 10, '#4a044e');
      disc(ctx, 0, 0, 4, '#fbcfe8');
    } else if (foe.kind === 'diver') {
      glow(ctx, 0, 0, 50, '#ef4444');
      // The diver's outline has its nose at +x, so turning by the velocity angle makes it face
      // where it flies.
      ctx.rotate(Math.atan2(foe.vy, foe.vx));
      if (foe.dash) shape(ctx, [-12, -9, -between(40, 62), 0, -12, 9], FLAME);
      shape(ctx, [30, 0, -22, 22, -10, 0, -22, -22], tint('#ef4444'));
      disc(ctx, 5, 0, 5, '#fde047');
    } else if (foe.kind === 'gunner') {
      const aim = aimAt(game, foe);
      glow(ctx, 0, 0, 86, '#22c55e');
      // Drawn before the body, which then covers the base of the barrel.
      line(ctx, [0, 0, 56 * Math.cos(aim), 56 * Math.sin(aim)], '#bbf7d0', 10);
      circle(ctx, 0, 0, 48, 26);
      fill(ctx, tint('#166534'));
      stroke(ctx, '#4ade80', 3);
      circle(ctx, 0, -12, 22, 17);
      fill(ctx, tint('#86efac'));
      for (const x of [-22, 0, 22])
        disc(ctx, x, 14, 4.5, blinks(now + (x ? 150 : 0), 150) ? '#fde047' : FLAME);
      rect(ctx, -40, -46, 80, 6, '#0b0716');
      rect(ctx, -40, -46, (80 * foe.hp) / foe.maxHp, 6, '#4ade80');
    } else {
      ctx.rotate(foe.vr * foe.t);
      shape(
        ctx,
        foe.shape.flatMap(({ x, y }) => [x, y]),
        tint('#57534e'),
      );
      stroke(ctx, '#a8a29e', 3);
      disc(ctx, -0.3 * foe.r, -0.2 * foe.r, 0.24 * foe.r, '#00000044');
      disc(ctx, 0.35 * foe.r, 0.3 * foe.r, 0.16 * foe.r, '#00000044');
    }
  });
}

export function drawBoss(ctx: Ctx, boss: StrzalBoss, now: number): void {
  // Runs from 0 unhurt to 1 at zero health. The clamp keeps it from passing 1, so the divisor
  // below stays between 120 and 50 and the core throbs faster with damage.
  const hurt = 1 - Math.max(0, boss.hp) / boss.maxHp;
  const pulse = 0.6 + 0.4 * Math.sin(now / (120 - 70 * hurt));
  const struck = boss.hitT > 0;
  posed(ctx, boss, () => {
    shape(ctx, BOSS_HULL, '#3b0764');
    if (struck) fill(ctx, '#e9d5ff55');
    stroke(ctx, '#c084fc44', 20);
    stroke(ctx, '#c084fc', 5);
    box(ctx, -60, -50, 160, 100, 14, struck ? '#fff' : '#7e22ce');
    // These are top edges of 18-high boxes, hence the uneven numbers: -60 to -42 mirrors 42 to 60.
    for (const y of [-110, -60, 42, 92]) box(ctx, 60, y, 90, 18, 6, '#1e0536');
    glow(ctx, -120, 0, 100, '#67e8f9');
    // Damage shifts the core from rgb(80, 200, 255) towards rgb(255, 50, 255).
    disc(ctx, -120, 0, 34 * (0.85 + 0.15 * pulse), `rgb(${80 + 175 * hurt},${200 - 150 * hurt},255)`);
    disc(ctx, -120, 0, 12, '#fff');
  });
}
