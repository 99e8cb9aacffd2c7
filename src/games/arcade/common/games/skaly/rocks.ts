/*
 * Creates rocks, wears them down and breaks them into smaller ones. `spawnWave` fills the field
 * with the largest size, and `hitRock` takes away hit points until `breakRock` takes over. That
 * removes the rock, pays the ship if there is one, throws debris and adds pieces one size smaller.
 * Size 1 leaves no pieces, which is how a wave can be cleared.
 */
import { between, type Chance, pick } from '../../../../../core/common/chance.ts';
import { distance, H, heading, type Moving, type Point, remove, TAU, times, W } from '../../kit/field.ts';
import type { RetroGameApi } from '../../kit/game.ts';
import { TEAM_COLORS } from '../../kit/sides.ts';
import {
  addScore,
  KINDS,
  type Power,
  PTS,
  R,
  type Rock,
  type RockKind,
  type RockSize,
  type Ship,
  type Skaly,
  TIMED,
} from './world.ts';

/**
 * One roll is spent across the kinds by subtracting each share in turn, and what remains is stone.
 * Metal is skipped for the smallest rocks without subtracting, so its share goes to stone while
 * ice keeps its own.
 */
function pickKind(size: RockSize, chance: Chance): RockKind {
  let roll = chance();
  for (const kind of ['crystal', 'metal', 'ice'] as const) {
    if (kind === 'metal' && size === 1) continue;
    roll -= KINDS[kind].chance;
    if (roll < 0) return kind;
  }
  return 'stone';
}

export function makeRock(
  { x, y }: Point,
  size: RockSize,
  pace: number,
  chance: Chance,
  kind = pickKind(size, chance),
): Rock {
  const within = (from: number, to: number) => between(from, to, chance) * R[size];
  const corners = 10 + Math.floor(4 * chance());
  // Smaller rocks fly faster: the size factor is 1 for size 3, about 1.37 for size 2 and 1.64 for
  // size 1.
  return {
    x,
    y,
    ...heading(chance() * TAU, between(40, 95, chance) * (4 - size) ** 0.45 * pace),
    size,
    kind,
    hp: KINDS[kind].hp,
    hitT: 0,
    rot: chance() * TAU,
    vr: between(-1.1, 1.1, chance),
    outline: times(corners, (corner) => ({
      x: Math.cos((corner / corners) * TAU) * within(0.74, 1.08),
      y: Math.sin((corner / corners) * TAU) * within(0.74, 1.08),
    })),
    craters: times(size + 1, () => ({
      x: within(-0.45, 0.45),
      y: within(-0.45, 0.45),
      r: within(0.1, 0.22),
    })),
  };
}

export function spawnWave(game: Skaly, { chance, two, fx }: RetroGameApi): void {
  function clearSpot(triesLeft = 60): Point {
    const spot = { x: chance() * W, y: chance() * H };
    const crowded = game.ships.some((ship) => distance(ship, spot) < 360);
    // After 60 tries the last spot is accepted even if a ship is near, so a crowded field can't
    // cause endless recursion.
    return crowded && triesLeft > 1 ? clearSpot(triesLeft - 1) : spot;
  }
  // The first wave has three rocks, or four for two players, and the count stops at twelve.
  const count = Math.min(12, 3 + game.wave + Number(two));
  game.rocks = times(count, () => makeRock(clearSpot(), 3, 1 + 0.07 * game.wave, chance));
  game.beats = 0;
  fx.banner(`FALA ${game.wave + 1}`, 2.2);
}

function reward(game: Skaly, rock: Rock, ship: Ship, api: RetroGameApi) {
  const { chance, two } = api;
  // Each break within 1.6 seconds of the last adds half a step, up to 5. Rounding down below means
  // every second break raises the multiplier.
  ship.combo = ship.comboT > 0 ? Math.min(5, ship.combo + 0.5) : 1;
  ship.comboT = 1.6;
  const factor = Math.floor(ship.combo);
  const points = PTS[rock.size] * KINDS[rock.kind].mult * factor;
  addScore(ship, points, api);
  const alone = factor > 1 ? '#facc15' : '#ffffff';
  api.fx.pop(rock, factor > 1 ? `+${points} ×${factor}` : `+${points}`, two ? TEAM_COLORS[ship.i] : alone);

  // Crystal is sure to drop an item; other rocks do so with a 7% chance per size step, so 21% for
  // the largest.
  if (rock.kind !== 'crystal' && chance() >= 0.07 * rock.size) return;
  // Listing `TIMED` twice gives its powers double the weight of the bomb. An extra life joins the
  // pool in only 12% of drops.
  const pool: Power[] = [...TIMED, 'bomb', ...TIMED];
  if (chance() < 0.12) pool.push('life');
  game.items.push({
    x: rock.x,
    y: rock.y,
    vx: 0.3 * rock.vx,
    vy: 0.3 * rock.vy,
    kind: pick(pool, chance),
    t: 0,
  });
}

function shatter(rock: Rock, { fx, sfx }: RetroGameApi) {
  const { x, y, size } = rock;
  const { edge, fill } = KINDS[rock.kind];
  fx.burst(rock, edge, 10 + 6 * size, 160 + 50 * size, 4);
  for (let chunk = 0; chunk < 5 + 2 * size; chunk++) {
    const { vx, vy } = heading(between(0, TAU), between(60, 240));
    const look = { color: edge, fill: fill[1], size: between(4, 9 + 2 * size), life: between(0.6, 1.2) };
    fx.debris.push({ x, y, vx: vx + rock.vx, vy: vy + rock.vy, angle: chunk, spin: between(-6, 6), ...look });
  }
  fx.shake(0.07 * size);
  sfx.play(size === 3 ? 'explode' : 'hit');
}

/** Bez `ship` nikt nie dostaje punktów ani bonusu. */
export function breakRock(game: Skaly, rock: Rock, api: RetroGameApi, ship?: Ship, bullet?: Moving): void {
  remove(game.rocks, rock);
  if (ship) reward(game, rock, ship, api);
  shatter(rock, api);
  if (rock.size === 1) return;
  // Pieces keep their parent's kind, except that crystal turns to stone and so doesn't pass on its
  // certain drop.
  const kind = rock.kind === 'crystal' ? 'stone' : rock.kind;
  for (let made = 0; made < (kind === 'ice' ? 3 : 2); made++) {
    const piece = makeRock(rock, rock.size === 3 ? 2 : 1, 1.15 + 0.06 * game.wave, api.chance, kind);
    // A piece adds half the parent's velocity and 4% of the bullet's to its own random heading, so
    // fragments drift the way the shot was going.
    piece.vx += 0.5 * rock.vx + 0.04 * (bullet?.vx ?? 0);
    piece.vy += 0.5 * rock.vy + 0.04 * (bullet?.vy ?? 0);
    game.rocks.push(piece);
  }
}

export function hitRock(game: Skaly, rock: Rock, bullet: Skaly['bullets'][number], api: RetroGameApi): void {
  // The last hit point leads to the break; earlier hits only flash and spark, without points.
  if (--rock.hp === 0) {
    breakRock(game, rock, api, bullet.who, bullet);
    return;
  }
  rock.hitT = 0.1;
  api.fx.burst(bullet, KINDS[rock.kind].edge, 6, 140, 3);
  api.sfx.play('wall');
}

/** Pierwsza jest skała najmłodsza. */
export const newestRock = ({ rocks }: Skaly, fits: (rock: Rock) => boolean): Rock | undefined =>
  [...rocks].reverse().find(fits);
