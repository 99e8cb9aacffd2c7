import { between } from '../../../../../core/common/chance.ts';
import { clamp } from '../../../../../core/common/numbers.ts';
import {
  bearing,
  countDown,
  distance,
  isOutside,
  leastBy,
  move,
  remove,
  turnBetween,
} from '../../kit/field.ts';
import { type RetroGameApi, type RetroGameOptions, setScores } from '../../kit/game.ts';
import type { RetroPadState } from '../../kit/pads.ts';
import { playing, SHOOTER_KEYS } from '../../kit/sides.ts';
import { hitRock, newestRock, spawnWave } from './rocks.ts';
import { collide, newShip, stepShip, takePower } from './ships.ts';
import { shootUfoDown, stepUfo } from './ufo.ts';
import { addScore, drift, gap, isOut, R, type Rock, type Ship, type Skaly } from './world.ts';

function flyBullets(game: Skaly, dt: number, api: RetroGameApi) {
  game.bullets = game.bullets.filter((bullet) => {
    move(bullet, dt);
    if (isOutside(bullet, 10)) return false;
    const rock = newestRock(game, (each) => gap(each, bullet) < 0.92 * R[each.size]);
    if (rock) hitRock(game, rock, bullet, api);
    else if (game.ufo && gap(game.ufo, bullet) < game.ufo.r + 4)
      shootUfoDown(game, game.ufo, bullet.who, api);
    else return true;
    return false;
  });
}

function driftItems(game: Skaly, dt: number, api: RetroGameApi) {
  for (const item of [...game.items]) {
    item.t += dt;
    drift(item, dt);
    const taker = game.ships.find((ship) => ship.alive && gap(ship, item) < 46);
    if (taker || item.t > 14) remove(game.items, item);
    if (taker) takePower(game, taker, item.kind, api);
  }
}

/** Im mniej skał, tym szybciej bije. */
function heartbeat(game: Skaly, dt: number, { sfx }: RetroGameApi) {
  if (game.rocks.length === 0 || !game.ships.some(({ alive }) => alive)) return;
  game.beatT -= dt;
  if (game.beatT > 0) return;
  sfx.tone({ type: 'triangle', f: game.beats++ % 2 ? 62 : 55, dur: 0.12, vol: 0.7 });
  game.beatT = clamp(0.25 + 0.035 * game.rocks.reduce((sum, { size }) => sum + size, 0), 0.22, 1);
}

function endWave(game: Skaly, dt: number, api: RetroGameApi) {
  if (game.clearT !== undefined) {
    game.clearT -= dt;
    if (game.clearT > 0) return;
    game.clearT = undefined;
    game.wave++;
    spawnWave(game, api);
  } else if (game.rocks.length === 0 && !game.ufo) {
    const bonus = 500 * (game.wave + 1);
    game.clearT = 1.8;
    api.fx.banner(`CZYSTO! +${bonus}`, 1.6);
    api.sfx.play('win');
    for (const ship of game.ships) if (!isOut(ship)) addScore(ship, bonus, api);
  }
}

function demoShip({ rocks }: Skaly, ship: Ship, dt: number): Partial<RetroPadState> {
  const clearance = (rock: Rock) => distance(ship, rock) - R[rock.size];
  const target = leastBy(rocks, clearance);
  if (!target || !ship.alive) return {};
  const error = turnBetween(ship.a, bearing(ship, target));
  return {
    left: error < -0.07,
    right: error > 0.07,
    up: Math.abs(error) < 0.5 && clearance(target) > 380 && Math.hypot(ship.vx, ship.vy) < 120,
    fire: ship.tap(dt, Math.abs(error) < 0.22 ? 'fire' : undefined).fire,
  };
}

export const skaly: RetroGameOptions<Skaly> = {
  id: 'skaly',
  lives: 3,
  keys: SHOOTER_KEYS,
  reset(api) {
    api.versus = api.two;
    const game: Skaly = {
      ships: playing(api.two).map((i) => newShip(i, api.two)),
      rocks: [],
      bullets: [],
      items: [],
      ufoShots: [],
      wave: 0,
      ufoT: between(16, 24, api.chance),
      allOutT: 0,
      beatT: 0,
      beats: 0,
    };
    spawnWave(game, api);
    return game;
  },

  update(game, elapsed, { held, rising }, api) {
    const dt = Math.min(elapsed, 0.033);
    const { ships } = game;
    for (const ship of ships) stepShip(game, ship, dt, held[ship.i], rising[ship.i].down, api);
    api.sfx.loop('thrust', 'noise', ships.some(({ thrust }) => thrust) ? 0.3 : 0, 240);
    if (ships.every(isOut)) game.allOutT += dt;
    if (game.allOutT > 2.2) return api.end();

    for (const rock of game.rocks) {
      drift(rock, dt);
      rock.rot += rock.vr * dt;
      rock.hitT = countDown(rock.hitT, dt);
    }
    flyBullets(game, dt, api);
    driftItems(game, dt, api);
    stepUfo(game, dt, api);
    for (const shot of game.ufoShots) move(shot, dt);
    game.ufoShots = game.ufoShots.filter((shot) => !isOutside(shot, 10));
    for (const ship of ships) collide(game, ship, api);
    heartbeat(game, dt, api);
    endWave(game, dt, api);
    setScores(
      api,
      ships.map(({ score }) => score),
    );
    api.lives = ships[0]?.lives ?? 0;
  },

  bot(game, dt) {
    const [p1, p2] = game.ships.map((ship) => demoShip(game, ship, dt));
    return { p1, p2 };
  },

  idleHud: ({ two }) =>
    two
      ? 'Asteroidy · 2 graczy naraz: niebiescy kontra czerwoni · dwa pady albo WASD+spacja i strzałki+Enter'
      : 'Asteroidy · ← → obrót · ↑ ciąg · X strzał · ↓ skok w nadprzestrzeń',
  hud: () =>
    '← → obrót · ↑ ciąg · X strzał (trzymaj) · ↓ nadprzestrzeń · łap bonusy z kryształów · seria trafień = mnożnik',
};
