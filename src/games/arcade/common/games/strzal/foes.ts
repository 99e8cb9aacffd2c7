/*
 * Creates, moves and destroys the ordinary enemies of a stage. spawnFoes waits out game.spawnT,
 * then picks a kind with one roll whose odds shift as the stage grows older. stepFoes ages each
 * foe, runs the behaviour of its kind, applies the shared movement and discards those far outside
 * the field. hitFoe takes the damage of player shots, pays the score and leaves items. The boss
 * uses launchDrones too, so its drones follow the same reward rule.
 */
import { between, type Chance } from '../../../../../core/common/chance.ts';
import {
  ahead,
  countDown,
  H,
  heading,
  type Moving,
  move,
  type Point,
  remove,
  TAU,
  times,
  W,
} from '../../kit/field.ts';
import type { Stage } from '../../kit/game.ts';
import {
  aimAt,
  boom,
  dropItem,
  enemyShot,
  type FoeBody,
  type Strzal,
  type StrzalFoe,
  type StrzalShot,
} from './world.ts';

/**
 * Narrows the foe union to one kind, so a step function can reach that kind's own fields.
 */
type Foe<Kind> = StrzalFoe & { kind: Kind };

const body = (start: Moving, hp: number, r: number, pts: number): FoeBody => ({
  ...start,
  hp,
  maxHp: hp,
  r,
  pts,
  t: 0,
  hitT: 0,
});

/** Drony z jednym licznikiem: zestrzelone co do jednego zostawiają moc. */
export function launchDrones(
  game: Strzal,
  starts: (Point & { t: number })[],
  vx: number,
  amp: number,
  freq: number,
): void {
  // One object shared by reference among all drones of the launch. Drones that fly away or ram a
  // ship are removed without lowering it, so such a formation leaves no reward.
  const form = { left: starts.length };
  for (const { x, y, t } of starts) {
    game.foes.push({ ...body({ x, y, vx, vy: 0 }, 1, 22, 100), t, kind: 'drone', y0: y, amp, freq, form });
  }
}

function spawnFormation(game: Strzal, chance: Chance) {
  const y = between(140, 760, chance);
  // The later drones start further right and with negative age, the fifth at x 1940 and t -0.72.
  // They hold their height until t passes 0, which makes the wave run along the line.
  const starts = times(5, (k) => ({ x: 1660 + 70 * k, y, t: -0.18 * k }));
  launchDrones(game, starts, -(300 + 25 * game.stage), between(60, 150, chance), between(1.6, 2.6, chance));
}

function spawnDiver({ foes }: Strzal, chance: Chance) {
  foes.push({
    ...body({ x: 1640, y: between(100, 800, chance), vx: -260, vy: 0 }, 2, 24, 150),
    kind: 'diver',
    dash: false,
  });
}

function spawnGunner({ foes, stage }: Strzal, chance: Chance) {
  foes.push({
    ...body({ x: 1670, y: between(150, 750, chance), vx: 0, vy: 0 }, 6 + 2 * stage, 40, 400),
    kind: 'gunner',
    stopX: between(0.62, 0.82, chance) * W,
    stay: between(5, 7, chance),
    fireT: 1.2,
  });
}

function spawnRock({ foes }: Strzal, chance: Chance) {
  const size = between(46, 70, chance);
  const start = {
    x: W + size,
    y: between(100, 800, chance),
    vx: between(-190, -120, chance),
    vy: between(-40, 40, chance),
  };
  // Ten corners at equal angles, with radii from 0.75 to 1.05 of size, give an uneven outline.
  // Collisions use a plain circle of 0.85 size instead.
  const shape = times(10, (k) => ahead({ x: 0, y: 0 }, (k * TAU) / 10, size * between(0.75, 1.05, chance)));
  foes.push({ ...body(start, 10, 0.85 * size, 250), kind: 'rock', vr: between(-1, 1, chance), shape });
}

export function spawnFoes(game: Strzal, dt: number, chance: Chance): void {
  game.spawnT -= dt;
  if (game.spawnT > 0) return;
  // Climbs from 0 to 1 over the first 30 seconds of a stage and stays there.
  const heat = Math.min(1, game.stageT / 30);
  // The same roll serves the whole chain below. At heat 0 rocks take 0.62 to 0.92 and gunners the
  // last 0.08; at heat 1 rocks end at 0.82 and gunners get 0.18.
  const roll = chance();
  if (roll < 0.38) spawnFormation(game, chance);
  else if (roll < 0.62) {
    spawnDiver(game, chance);
    if (game.stage > 1 || heat > 0.5) spawnDiver(game, chance);
  } else if (roll < 0.82 + 0.1 * (1 - heat)) spawnRock(game, chance);
  else spawnGunner(game, chance);
  if (heat > 0.6 && chance() < 0.25 + 0.08 * game.stage) spawnGunner(game, chance);
  // On stage 1 the pause shrinks from 1.82 s at heat 0 to 1.42 s at heat 1; it doesn't go below
  // 0.8 s.
  game.spawnT = Math.max(0.8, 2 - 0.18 * game.stage - 0.4 * heat);
}

function stepDrone(game: Strzal, drone: Foe<'drone'>, dt: number, { chance }: Stage) {
  if (drone.t > 0) drone.y = drone.y0 + drone.amp * Math.sin(drone.freq * drone.t);
  // Scaling the odds by dt keeps the rate near 0.15 shots a second whatever the frame rate.
  if (game.stage >= 2 && drone.x < 1550 && chance() < 0.15 * dt)
    enemyShot(game, drone, aimAt(game, drone), 320);
}

function stepDiver(game: Strzal, diver: Foe<'diver'>, dt: number, { sfx }: Stage) {
  if (diver.dash) return;
  // Raising to the power dt brakes to 30% of the speed per second at any frame rate.
  diver.vx *= 0.3 ** dt;
  if (diver.t <= 0.9) return;
  // Aims once, at the nearest living ship of that moment. The dash flag then stops further
  // steering, so the diver can be dodged.
  Object.assign(diver, { dash: true }, heading(aimAt(game, diver), 560 + 40 * game.stage));
  sfx.play('ufo');
}

function stepGunner(game: Strzal, gunner: Foe<'gunner'>, dt: number, { sfx }: Stage) {
  const { stage, ships } = game;
  const approach = gunner.x > gunner.stopX ? -180 : 0;
  // The gunner flies in to stopX, hovers there, and leaves to the left once its age reaches stay.
  // That age includes the flight in.
  gunner.vx = gunner.t >= gunner.stay ? -260 : approach;
  gunner.vy = 60 * Math.sin(1.3 * gunner.t);
  gunner.fireT -= dt;
  // fireT goes on falling below 0 while the gunner is too far right or no ship is alive, so it
  // fires as soon as both conditions allow.
  if (gunner.fireT > 0 || gunner.x >= 1560 || !ships.some(({ alive }) => alive)) return;
  for (const spread of stage > 1 ? [-0.18, 0, 0.18] : [0])
    enemyShot(game, gunner, aimAt(game, gunner) + spread, 380 + 30 * stage);
  gunner.fireT = Math.max(0.8, 1.6 - 0.15 * stage);
  sfx.play('laser');
}

export function stepFoes(game: Strzal, dt: number, stage: Stage): void {
  for (const foe of game.foes) {
    foe.t += dt;
    foe.hitT = countDown(foe.hitT, dt);
    // What remains after the three named kinds is a rock. Its bounce sets the direction by edge
    // instead of flipping the sign, so a rock still beyond the edge on the next frame isn't turned
    // back outwards.
    if (foe.kind === 'drone') stepDrone(game, foe, dt, stage);
    else if (foe.kind === 'diver') stepDiver(game, foe, dt, stage);
    else if (foe.kind === 'gunner') stepGunner(game, foe, dt, stage);
    else if (foe.y < 60 || foe.y > H - 60) foe.vy = Math.abs(foe.vy) * (foe.y < 60 ? 1 : -1);
    move(foe, dt);
  }
  // Z prawej czekają dopiero nadlatujące drony, więc tam granica leży dalej.
  game.foes = game.foes.filter(({ x, y }) => x >= -120 && x <= W + 600 && y >= -150 && y <= H + 150);
}

/**
 * Light foes die when they ram a ship; gunners and rocks survive it.
 */
export const isLight = ({ kind }: StrzalFoe): boolean => kind === 'drone' || kind === 'diver';

export function hitFoe(game: Strzal, foe: StrzalFoe, { dmg, who }: StrzalShot, stage: Stage): void {
  const { chance, sfx } = stage;
  foe.hp -= dmg;
  foe.hitT = 0.08;
  if (foe.hp > 0) {
    if (chance() < 0.4) sfx.play('hit');
    return;
  }
  // Removed before anything is paid, so later shots in the same pass can't hit it again.
  remove(game.foes, foe);
  who.score += foe.pts;
  boom(foe, isLight(foe) ? 'small' : 'big', stage);
  if (foe.kind === 'gunner') dropItem(game, foe, chance() < 0.6 ? 'P' : 'S');
  if (foe.kind === 'rock' && chance() < 0.3) dropItem(game, foe, 'S');
  // The kind test comes first, so the counter falls for drones alone; in a formation of five the
  // fifth kill brings it to 0.
  if (foe.kind === 'drone' && --foe.form.left === 0) {
    dropItem(game, foe, 'P');
    sfx.play('pickup');
  }
}
