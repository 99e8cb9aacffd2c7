/*
 * Handles the players' ships and all that belongs to them: flight, guns, homing missiles, damage
 * and pickups. stepShip reads the pad and pushes into game.shots; flyShots moves those shots and
 * passes hits to the foe or boss code. collide tests a ship against enemies and calls killShip,
 * and driftItems hands out what was dropped. The game loop runs them in that order. The alive, inv
 * and shield fields of a ship decide whether a touch costs a life.
 */
import { between } from '../../../../../core/common/chance.ts';
import { clamp } from '../../../../../core/common/numbers.ts';
import {
  bearing,
  countDown,
  distance,
  H,
  heading,
  leastBy,
  move,
  remove,
  turnBetween,
  W,
} from '../../kit/field.ts';
import type { Stage } from '../../kit/game.ts';
import { across, downward, type RetroPadState } from '../../kit/pads.ts';
import { hitBoss } from './boss.ts';
import { hitFoe, isLight } from './foes.ts';
import {
  boom,
  coreOf,
  dropItem,
  fightingBoss,
  isOut,
  type Strzal,
  type StrzalItem,
  type StrzalShip,
  type StrzalShot,
} from './world.ts';

/**
 * The last pair of guns opens at this level; a further P pays 1000 points instead.
 */
export const MAX_POWER = 5;
const COOLDOWN = 0.11;
const MINT = '#a7f3d0';

/** Lufy: przesunięcie w pionie, kąt i moc, od której strzelają. */
const GUNS = [
  { offset: -9, angle: 0, from: 2 },
  { offset: 9, angle: 0, from: 2 },
  { offset: -6, angle: -0.14, from: 3 },
  { offset: 6, angle: 0.14, from: 3 },
  { offset: -4, angle: -0.3, from: 5 },
  { offset: 4, angle: 0.3, from: 5 },
];

function fireShip({ shots }: Strzal, ship: StrzalShip, { sfx, chance }: Stage) {
  const { x, y, power } = ship;
  // No entry in GUNS starts at power 1, so that level gets one central barrel. Power 2 fires two
  // shots, 3 and 4 fire four, and 5 fires six.
  const guns = power === 1 ? [{ offset: 0, angle: 0 }] : GUNS.filter(({ from }) => power >= from);
  for (const { offset, angle } of guns) {
    shots.push({
      x: x + 40,
      y: y + offset,
      ...heading(angle, 1500),
      dmg: 1,
      who: ship,
      missile: false,
      t: 0,
    });
  }
  ship.cool = COOLDOWN;
  if (ship.i === 0 || chance() < 0.5) sfx.play('shoot');
  if (power < 4) return;
  // Counted in volleys, not in time: the wait moves on only while the ship fires. 0.55 against
  // 0.11 a volley means a pair of missiles about every fifth volley.
  ship.missileT -= COOLDOWN;
  if (ship.missileT > 0) return;
  ship.missileT = 0.55;
  for (const way of [-1, 1])
    shots.push({ x, y: y + 18 * way, vx: 300, vy: 160 * way, dmg: 3, who: ship, missile: true, t: 0 });
}

export function stepShip(game: Strzal, ship: StrzalShip, dt: number, pad: RetroPadState, stage: Stage): void {
  if (isOut(ship)) return;
  if (!ship.alive) {
    ship.respawn -= dt;
    // The ship returns at its starting height with 2.5 s in which collide ignores it.
    if (ship.respawn <= 0) Object.assign(ship, { alive: true, x: 160, y: ship.startY, inv: 2.5 });
    return;
  }
  // Flying diagonally at full pace on both axes would be 1.41 times as fast; 0.75 brings it to
  // about 1.06.
  const pace = across(pad) && downward(pad) ? 0.75 : 1;
  ship.x = clamp(ship.x + across(pad) * pace * 560 * dt, 50, 0.72 * W);
  ship.y = clamp(ship.y + downward(pad) * pace * 560 * dt, 50, H - 50);
  ship.tilt += (downward(pad) * pace - ship.tilt) * Math.min(1, 10 * dt);
  ship.inv = countDown(ship.inv, dt);
  ship.shield = countDown(ship.shield, dt);
  ship.cool -= dt;
  if (pad.fire && ship.cool <= 0) fireShip(game, ship, stage);
}

function steerMissile(game: Strzal, missile: StrzalShot, dt: number, { fx }: Stage) {
  const { x, y, vx, vy } = missile;
  // Math.random serves this decoration, so the trail draws nothing from the game's own chance
  // sequence.
  if (Math.random() < 30 * dt)
    fx.sparks.push({ x, y, vx: -0.1 * vx, vy: -0.1 * vy, size: 4, life: 0.3, color: '#94a3b8' });
  missile.t += dt;
  const boss = fightingBoss(game);
  const inFront = game.foes.filter((foe) => foe.x > x);
  // Height difference counts in full and distance ahead at 0.3. A foe 100 ahead and 20 off scores
  // 50 and beats one 40 ahead and 45 off, which scores 57.
  const target = boss ? coreOf(boss) : leastBy(inFront, (foe) => Math.abs(foe.y - y) + 0.3 * (foe.x - x));
  // For the first 0.15 s a missile flies straight, which lets the pair spread before homing.
  if (!target || missile.t <= 0.15) return;
  const course = Math.atan2(vy, vx);
  // Turns at most 5 radians a second, so a missile follows a curve and can miss.
  const turn = clamp(turnBetween(course, bearing(missile, target)), -5 * dt, 5 * dt);
  Object.assign(missile, heading(course + turn, Math.min(1100, Math.hypot(vx, vy) + 1600 * dt)));
}

export function flyShots(game: Strzal, dt: number, stage: Stage): void {
  // Returning false spends the shot. Foes are tested before the boss, so one flying in front of
  // the hull takes the hit for it.
  game.shots = game.shots.filter((shot) => {
    if (shot.missile) steerMissile(game, shot, dt, stage);
    move(shot, dt);
    const { x, y } = shot;
    // Only steerMissile advances t, so the 3 second limit applies to missiles, which could
    // otherwise keep circling.
    if (x > W + 40 || y < -40 || y > H + 40 || shot.t > 3) return false;
    const foe = game.foes.find((each) => distance(each, shot) < each.r + 6);
    if (!foe) return !hitBoss(game, shot, stage);
    stage.fx.sparks.push({ x, y, vx: -80, vy: between(-60, 60), size: 6, life: 0.15, color: '#ffffff' });
    hitFoe(game, foe, shot, stage);
    return false;
  });
}

export function killShip(game: Strzal, ship: StrzalShip, stage: Stage): void {
  // A shield absorbs one hit whatever time it has left, and the 1.2 s of inv keeps the same enemy
  // from striking again on the next frame.
  if (ship.shield > 0) {
    Object.assign(ship, { shield: 0, inv: 1.2 });
    stage.sfx.play('wall');
    stage.fx.burst(ship, MINT, 20, 260);
    return;
  }
  // Has to read power before the assignment below lowers it. A ship at power 3 comes back with 2
  // and can win the third level back by catching this item.
  if (ship.power > 1) dropItem(game, { x: ship.x + 60, y: ship.y }, 'P');
  Object.assign(ship, {
    alive: false,
    lives: ship.lives - 1,
    respawn: 1.6,
    power: Math.max(1, ship.power - 1),
  });
  boom(ship, 'big', stage);
  stage.fx.flash(0.35);
}

export function collide(game: Strzal, ship: StrzalShip, stage: Stage): void {
  if (!ship.alive || ship.inv > 0) return;
  const { boss } = game;
  const shot = game.eshots.find((each) => distance(each, ship) < each.r + 9);
  // The touch radius is smaller than the foe looks to player shots: 31.6 pixels for a drone of
  // radius 22, against 28 for a shot hitting it.
  const foe = game.foes.find((each) => distance(each, ship) < 0.8 * each.r + 14);
  const rammed =
    boss && game.bossDead === 0 && Math.abs(ship.x - boss.x) < 180 && Math.abs(ship.y - boss.y) < 80;
  // Several touches in one frame still cost one hit. An enemy shot is used up first, and then a
  // light foe touching the ship at the same time stays in play.
  if (shot) remove(game.eshots, shot);
  else if (foe && isLight(foe)) {
    remove(game.foes, foe);
    boom(foe, 'small', stage);
  }
  if (shot || foe || rammed) killShip(game, ship, stage);
}

/** Daje napis na ekran. */
function take(ship: StrzalShip, kind: StrzalItem['kind']): string {
  if (kind === 'S') {
    ship.shield = 12;
    return 'OSŁONA';
  }
  if (kind === '1') {
    ship.lives++;
    return '+1 ŻYCIE';
  }
  if (ship.power < MAX_POWER) return `MOC ${++ship.power}`;
  ship.score += 1000;
  return '+1000';
}

export function driftItems(game: Strzal, dt: number, { fx, sfx }: Stage): void {
  game.items = game.items.filter((item) => {
    item.t += dt;
    item.x -= 140 * dt;
    item.y += 40 * Math.sin(3 * item.t) * dt;
    // When both ships are in reach, the first in the list takes the item.
    const taker = game.ships.find((ship) => ship.alive && distance(ship, item) < 50);
    if (!taker) return item.x >= -40;
    fx.banner(take(taker, item.kind), 0.9);
    fx.burst(item, MINT, 16, 200);
    sfx.play('powerup');
    return false;
  });
}
