/*
 * Moves the players' ships through a frame: steering, firing, hyperspace, respawn, hits and
 * power-ups, all by changing the Ship and the shared Skaly state in place. The game update runs
 * stepShip before collide, so a ship has already moved and its protection has already counted down
 * when hits are tested. A dead ship stays in the list and waits there for its respawn.
 */
import { between } from '../../../../../core/common/chance.ts';
import { ahead, countDown, H, heading, remove, W } from '../../kit/field.ts';
import type { RetroGameApi } from '../../kit/game.ts';
import { across, type RetroPadState, tapper } from '../../kit/pads.ts';
import { type Side, TEAM_COLORS } from '../../kit/sides.ts';
import { breakRock, newestRock } from './rocks.ts';
import { destroyUfo, ufoPoints } from './ufo.ts';
import {
  addScore,
  announce,
  drift,
  gap,
  POWER,
  type Power,
  R,
  type Ship,
  type Skaly,
  TIMED,
} from './world.ts';

const TOP_SPEED = 620;
const MOST_BULLETS = 18;
const BOMB_REACH = 520;

/**
 * Holds the fields a respawn puts back, so timed powers are lost with a life while score, lives
 * and nextLife from newShip survive. With two players side 0 starts at 0.38 W and side 1 at 0.62
 * W.
 */
const spawnShip = (i: Side, two: boolean) => ({
  x: two ? (0.38 + 0.24 * i) * W : W / 2,
  y: H / 2,
  vx: 0,
  vy: 0,
  a: -Math.PI / 2,
  inv: 2.6,
  alive: true,
  cool: 0,
  thrust: false,
  triple: 0,
  rapid: 0,
  shield: 0,
});

export const newShip = (i: Side, two: boolean): Ship => ({
  i,
  lives: 3,
  score: 0,
  nextLife: 10_000,
  combo: 1,
  comboT: 0,
  hyperCool: 0,
  respawnT: 0,
  tap: tapper(0.16),
  ...spawnShip(i, two),
});

function fly(ship: Ship, dt: number, pad: RetroPadState, { fx }: RetroGameApi) {
  ship.a += across(pad) * 4.4 * dt;
  ship.thrust = pad.up;
  if (ship.thrust) {
    ship.vx += Math.cos(ship.a) * 560 * dt;
    ship.vy += Math.sin(ship.a) * 560 * dt;
  }
  if (ship.thrust && Math.random() < 48 * dt) {
    const { vx, vy } = heading(ship.a + between(-0.3, 0.3), -260);
    const color = Math.random() < 0.5 ? '#fb923c' : '#fde68a';
    fx.sparks.push({
      ...ahead(ship, ship.a, -18),
      vx: vx + ship.vx,
      vy: vy + ship.vy,
      life: 0.28,
      color,
      size: 5,
    });
  }
  // Below TOP_SPEED, or at rest where the division gives Infinity, min leaves 1 and only drag
  // acts, keeping 55% of the speed per second. At 1240 the first factor is 0.5, which brings the
  // ship back to 620 before drag.
  const slowing = Math.min(1, TOP_SPEED / Math.hypot(ship.vx, ship.vy)) * 0.55 ** dt;
  ship.vx *= slowing;
  ship.vy *= slowing;
  drift(ship, dt);
}

function fire({ bullets }: Skaly, ship: Ship, { sfx }: RetroGameApi) {
  // The limit counts this ship's own bullets and is tested before the volley, so a triple shot
  // fired at 17 bullets ends with 20.
  if (ship.cool > 0 || bullets.filter(({ who }) => who === ship).length >= MOST_BULLETS) return;
  for (const spread of ship.triple > 0 ? [-0.16, 0, 0.16] : [0]) {
    const { vx, vy } = heading(ship.a + spread, 1000);
    bullets.push({ ...ahead(ship, ship.a, 30), vx: vx + ship.vx / 2, vy: vy + ship.vy / 2, who: ship });
  }
  ship.cool = ship.rapid > 0 ? 0.07 : 0.15;
  sfx.play('laser');
}

function hyperspace(ship: Ship, { fx, sfx, chance }: RetroGameApi) {
  fx.burst(ship, '#a78bfa', 18, 220);
  Object.assign(ship, { x: between(80, W - 80, chance), y: between(80, H - 80, chance), vx: 0, vy: 0 });
  fx.burst(ship, '#a78bfa', 18, 220);
  ship.hyperCool = 1.6;
  // max keeps a longer protection, such as what is left of the 2.6 seconds after a spawn.
  ship.inv = Math.max(ship.inv, 0.35);
  sfx.play('jump');
}

export function stepShip(
  game: Skaly,
  ship: Ship,
  dt: number,
  pad: RetroPadState,
  jumps: boolean,
  api: RetroGameApi,
): void {
  ship.comboT = countDown(ship.comboT, dt);
  // Relies on countDown stopping at exactly zero.
  if (ship.comboT === 0) ship.combo = 1;
  ship.hyperCool -= dt;
  if (!ship.alive) {
    ship.respawnT -= dt;
    if (ship.lives > 0 && ship.respawnT <= 0) Object.assign(ship, spawnShip(ship.i, api.two));
    return;
  }
  fly(ship, dt, pad, api);
  for (const timer of ['inv', ...TIMED] as const) ship[timer] = countDown(ship[timer], dt);
  ship.cool -= dt;
  if (pad.fire) fire(game, ship, api);
  if (jumps && ship.hyperCool <= 0) hyperspace(ship, api);
}

function killShip(ship: Ship, { fx, sfx }: RetroGameApi) {
  // A shield is spent instead of a life, and the 1.2 seconds of protection keep the ship from
  // being hit again on the next frame.
  if (ship.shield > 0) {
    Object.assign(ship, { shield: 0, inv: 1.2 });
    fx.burst(ship, POWER.shield.color, 26);
    fx.shake(0.25);
    return sfx.play('wall');
  }
  Object.assign(ship, {
    alive: false,
    thrust: false,
    lives: ship.lives - 1,
    respawnT: 2,
    combo: 1,
    comboT: 0,
  });
  const { x, y } = ship;
  const color = TEAM_COLORS[ship.i];
  fx.burst(ship, color, 50, 340);
  for (const angle of [0, 2, 4]) {
    const flight = { vx: 0.3 * ship.vx + between(-90, 90), vy: 0.3 * ship.vy + between(-90, 90) };
    fx.debris.push({ x, y, ...flight, angle, spin: between(-4, 4), size: 44, life: 2, color });
  }
  fx.shake(0.6);
  fx.flash(0.4);
  sfx.play('crash');
}

export function collide(game: Skaly, ship: Ship, api: RetroGameApi): void {
  if (!ship.alive || ship.inv > 0) return;
  const rock = newestRock(game, (each) => gap(each, ship) < 0.8 * R[each.size] + 13);
  if (rock) {
    breakRock(game, rock, api, ship);
    killShip(ship, api);
  }
  // Alive is asked again because the rock above may have just killed the ship, and a dead ship
  // must not lose a second life.
  if (ship.alive && game.ufo && gap(game.ufo, ship) < game.ufo.r + 12) {
    destroyUfo(game, game.ufo, api);
    killShip(ship, api);
  }
  const shot = game.ufoShots.find((each) => gap(each, ship) < 15);
  if (ship.alive && shot) {
    remove(game.ufoShots, shot);
    killShip(ship, api);
  }
}

function bomb(game: Skaly, ship: Ship, api: RetroGameApi) {
  api.fx.flash(0.7);
  api.fx.shake(0.7);
  api.fx.ring(ship, POWER.bomb.color, 1400, 0.5);
  api.sfx.play('crash');
  // filter makes a separate list first, so whatever breakRock does to game.rocks cannot disturb
  // this loop.
  for (const rock of game.rocks.filter((each) => gap(each, ship) < BOMB_REACH))
    breakRock(game, rock, api, ship);
  if (game.ufo && gap(game.ufo, ship) < BOMB_REACH) {
    addScore(ship, ufoPoints(game.ufo), api);
    destroyUfo(game, game.ufo, api, 40);
  }
  game.ufoShots = [];
}

export function takePower(game: Skaly, ship: Ship, kind: Power, api: RetroGameApi): void {
  announce(ship, POWER[kind].name, 1.2, api);
  api.fx.burst(ship, POWER[kind].color, 20, 220);
  // Kinds other than bomb and life double as timer fields on the ship. A second pickup sets the
  // timer anew, to 15 seconds for shield or 12 for the others, rather than adding to it.
  if (kind === 'bomb') bomb(game, ship, api);
  else if (kind === 'life') ship.lives++;
  else ship[kind] = kind === 'shield' ? 15 : 12;
}
