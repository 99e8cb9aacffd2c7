import { H, isOutside, move, W } from '../../kit/field.ts';
import { type RetroGameOptions, type Stage, setScores } from '../../kit/game.ts';
import type { RetroPadState } from '../../kit/pads.ts';
import { playing, SHOOTER_KEYS, type Side } from '../../kit/sides.ts';
import { spawnBoss, stepBoss } from './boss.ts';
import { spawnFoes, stepFoes } from './foes.ts';
import { collide, driftItems, flyShots, stepShip } from './ships.ts';
import { isOut, STAGE_LEN, type Strzal, type StrzalShip } from './world.ts';

/** Tyle statek matka czeka, aż pole się oczyści. */
const BOSS_PATIENCE = 4;

function newShip(i: Side, two: boolean): StrzalShip {
  const y = two ? 300 + 300 * i : H / 2;
  const timers = { shield: 0, inv: 2.5, respawn: 0, cool: 0, missileT: 0 };
  return { i, x: 220, y, startY: y, score: 0, lives: 3, power: 1, alive: true, tilt: 0, ...timers };
}

function sendEnemies(game: Strzal, dt: number, stage: Stage) {
  if (game.boss) return;
  if (game.stageT < STAGE_LEN) spawnFoes(game, dt, stage.chance);
  else if (game.foes.length === 0 || game.stageT > STAGE_LEN + BOSS_PATIENCE) spawnBoss(game, stage);
}

function wantedHeight({ boss, foes, eshots }: Strzal, { x, y, i }: StrzalShip, two: boolean): number {
  const danger = eshots.find((shot) => shot.x > x - 30 && shot.x < x + 260 && Math.abs(shot.y - y) < 70);
  if (danger) return danger.y > y ? y - 160 : y + 160;
  if (boss) return boss.y + (i === 0 ? -60 : 60);
  const inFront = foes.filter((foe) => foe.x > x + 40 && foe.x < W + 40).sort((a, b) => a.x - b.x);
  return (inFront[i] ?? inFront[0])?.y ?? (two ? 280 + 340 * i : H / 2);
}

function demoShip(game: Strzal, ship: StrzalShip, two: boolean): Partial<RetroPadState> {
  if (!ship.alive) return {};
  const dy = wantedHeight(game, ship, two) - ship.y;
  const dx = (two ? 300 + 80 * ship.i : 320) - ship.x;
  return { up: dy < -18, down: dy > 18, left: dx < -30, right: dx > 30, fire: true };
}

export const strzal: RetroGameOptions<Strzal> = {
  id: 'strzal',
  keys: SHOOTER_KEYS,
  reset(api) {
    api.versus = api.two;
    api.fx.banner('ETAP 1', 2);
    const ships = playing(api.two).map((i) => newShip(i, api.two));
    return {
      ships,
      shots: [],
      items: [],
      foes: [],
      eshots: [],
      bossDead: 0,
      stage: 1,
      stageT: 0,
      spawnT: 1.2,
      overT: 0,
    };
  },

  update(game, elapsed, { held }, api) {
    const dt = Math.min(elapsed, 0.033);
    const { ships } = game;
    game.stageT += dt;
    for (const ship of ships) stepShip(game, ship, dt, held[ship.i], api);
    sendEnemies(game, dt, api);
    stepFoes(game, dt, api);
    if (game.boss) stepBoss(game, game.boss, dt, api);
    flyShots(game, dt, api);
    for (const shot of game.eshots) move(shot, dt);
    game.eshots = game.eshots.filter((shot) => !isOutside(shot, 30));
    for (const ship of ships) collide(game, ship, api);
    driftItems(game, dt, api);
    setScores(
      api,
      ships.map(({ score }) => score),
    );
    if (ships.every(isOut)) game.overT += dt;
    if (game.overT > 2.2) api.end();
  },

  bot(game, _dt, { two }) {
    const [p1, p2] = game.ships.map((ship) => demoShip(game, ship, two));
    return { p1, p2 };
  },

  idleHud: ({ two }) =>
    two
      ? 'Rakiety · 2 graczy naraz: niebiescy kontra czerwoni · dwa pady albo WASD+spacja i strzałki+Enter'
      : 'Rakiety · strzałki lot · X ogień (trzymaj) · zbieraj P i S',
  hud: () => 'Trzymaj X — ogień ciągły · P = moc broni · S = osłona · zestrzel całą formację, a zostawi P',
};
