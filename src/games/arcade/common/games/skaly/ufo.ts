/*
 * Runs the single UFO from spawn to removal. stepUfo counts the spawn delay, then steers, moves
 * and fires the one held in game.ufo, and last checks it against rocks and the exit. Bullet hits
 * come in through shootUfoDown, ship crashes and bombs through destroyUfo, and both clear
 * game.ufo, without which endWave cannot close the wave.
 */
import { between, pick } from '../../../../../core/common/chance.ts';
import { bearing, H, heading, leastBy, move, TAU, W } from '../../kit/field.ts';
import type { RetroGameApi } from '../../kit/game.ts';
import { TEAM_COLORS } from '../../kit/sides.ts';
import { breakRock, newestRock } from './rocks.ts';
import { addScore, gap, R, type Ship, type Skaly, TIMED, type Ufo } from './world.ts';

const PINK = '#f472b6';

export const ufoPoints = ({ small }: Ufo): number => (small ? 1000 : 200);
const bestScore = ({ ships }: Skaly) => Math.max(...ships.map(({ score }) => score));

function spawnUfo(game: Skaly, { chance }: RetroGameApi) {
  const small = bestScore(game) > 8000 || (game.wave >= 2 && chance() < 0.45);
  const way = chance() < 0.5 ? 1 : -1;
  game.ufo = {
    x: way > 0 ? -30 : W + 30,
    y: between(110, 790, chance),
    vx: way * (small ? 210 : 150),
    vy: 0,
    small,
    r: small ? 18 : 30,
    fireT: 1,
    turnT: between(0.8, 1.8, chance),
    life: 0,
  };
  // Set at spawn and counted down during the flight too. Wave 5 multiplies by about 0.70, so the
  // delay is roughly 9.7 to 16.7 seconds.
  game.ufoT = between(14, 24, chance) * 0.93 ** game.wave;
}

export function destroyUfo(game: Skaly, ufo: Ufo, { fx }: RetroGameApi, sparks = 30): void {
  fx.burst(ufo, PINK, sparks, 300, 5);
  game.ufo = undefined;
}

export function shootUfoDown(game: Skaly, ufo: Ufo, ship: Ship, api: RetroGameApi): void {
  // A combo of 2.7 would count as 2, so a small UFO would pay 2000.
  const points = ufoPoints(ufo) * Math.floor(ship.combo);
  addScore(ship, points, api);
  api.fx.pop(ufo, `+${points}`, api.two ? TEAM_COLORS[ship.i] : PINK);
  api.fx.shake(0.3);
  api.sfx.play('explode');
  game.items.push({
    x: ufo.x,
    y: ufo.y,
    vx: 0,
    vy: 0,
    kind: pick([...TIMED, 'bomb'] as const, api.chance),
    t: 0,
  });
  destroyUfo(game, ufo, api, 46);
}

function ufoFires(game: Skaly, ufo: Ufo, { chance, sfx }: RetroGameApi) {
  const target = leastBy(
    game.ships.filter(({ alive }) => alive),
    (ship) => gap(ship, ufo),
  );
  // fireT stays at or below zero here, so the UFO fires as soon as a ship is alive again.
  if (!target) return;
  // Aim error in radians shrinks with the best score: 0.5 at 0, 0.25 at 10,000 and 0.05 from
  // 18,000 on.
  const error = Math.max(0.05, 0.5 - bestScore(game) / 40_000);
  const angle = ufo.small ? bearing(ufo, target) + between(-error, error, chance) : chance() * TAU;
  game.ufoShots.push({ x: ufo.x, y: ufo.y, ...heading(angle, 460) });
  ufo.fireT = ufo.small ? 0.85 : 1.15;
  sfx.play('shoot');
}

export function stepUfo(game: Skaly, dt: number, api: RetroGameApi): void {
  game.ufoT -= dt;
  // An expired delay waits while no rocks remain, so no new UFO holds up the end of a wave.
  if (!game.ufo && game.ufoT <= 0 && game.rocks.length > 0) spawnUfo(game, api);
  const { ufo } = game;
  if (!ufo) {
    api.sfx.loop('ufo', 'square', 0);
    return;
  }
  ufo.life += dt;
  ufo.turnT -= dt;
  ufo.fireT -= dt;
  if (ufo.turnT <= 0) {
    ufo.vy = pick([-1, 0, 1], api.chance) * 0.6 * Math.abs(ufo.vx);
    ufo.turnT = between(0.7, 1.6, api.chance);
  }
  move(ufo, dt);
  // Only y wraps. x may run 60 units past either side, more than the 30 of the spawn point, so a
  // new UFO is not removed at once.
  ufo.y = (ufo.y + H) % H;
  api.sfx.loop('ufo', 'square', 0.07, (ufo.small ? 1100 : 600) + 120 * Math.sin(14 * ufo.life));
  if (ufo.fireT <= 0) ufoFires(game, ufo, api);

  const rock = newestRock(game, (each) => gap(each, ufo) < ufo.r + 0.8 * R[each.size]);
  if (rock) {
    breakRock(game, rock, api);
    destroyUfo(game, ufo, api);
  } else if (ufo.x < -60 || ufo.x > W + 60) game.ufo = undefined;
}
