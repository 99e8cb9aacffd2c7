/*
 * Runs the mother ship fight from its entrance to the start of the next stage. spawnBoss fills
 * game.boss, stepBoss moves it and triggers its attacks frame by frame, and hitBoss tests player
 * shots against it. When hp runs out, destroy leaves the boss in place and sets game.bossDead;
 * stepBoss counts that down and nextStage then clears the boss. While game.boss is set,
 * sendEnemies in strzal.ts brings in nothing new.
 */
import { between } from '../../../../../core/common/chance.ts';
import { countDown, distance, H, TAU } from '../../kit/field.ts';
import type { Stage } from '../../kit/game.ts';
import { launchDrones } from './foes.ts';
import {
  aimAt,
  boom,
  coreOf,
  dropItem,
  enemyShot,
  fightingBoss,
  isOut,
  type Strzal,
  type StrzalBoss,
  type StrzalShot,
} from './world.ts';

const STATION_X = 1340;

export function spawnBoss(game: Strzal, { fx, sfx }: Stage): void {
  // Gives 210 hp on stage 1 and 280 on stage 2.
  const hp = 140 + 70 * game.stage;
  game.boss = {
    x: 1860,
    y: H / 2,
    phase: 'enter',
    hp,
    maxHp: hp,
    t: 0,
    hitT: 0,
    fireT: 1.5,
    ringT: 4,
    droneT: 6,
  };
  fx.banner('UWAGA — STATEK MATKA', 2.4);
  sfx.play('powerup');
}

function attack(game: Strzal, boss: StrzalBoss, dt: number, rage: number, { sfx, chance }: Stage) {
  const { x, y } = boss;
  const core = coreOf(boss);
  for (const timer of ['fireT', 'ringT', 'droneT'] as const) boss[timer] -= dt;
  if (boss.fireT <= 0) {
    // The fan grows with damage: 3 shots at full health on stage 1, 4 at half health. Subtracting
    // (count - 1) / 2 centres it on the aim line, so 3 shots leave at -0.13, 0 and 0.13 radians
    // from it.
    const count = 3 + Math.round(2 * rage) + (game.stage > 1 ? 2 : 0);
    for (let k = 0; k < count; k++) {
      enemyShot(
        game,
        { x: x - 170, y },
        aimAt(game, core) + 0.13 * (k - (count - 1) / 2),
        420 + 30 * game.stage,
      );
    }
    boss.fireT = Math.max(0.6, 1.3 - 0.5 * rage);
    sfx.play('laser');
  }
  if (boss.ringT <= 0) {
    const count = 14 + 2 * game.stage;
    // A random part of one gap turns the whole ring, so the openings between shots don't sit at
    // the same angles each time.
    const offset = chance();
    for (let k = 0; k < count; k++) enemyShot(game, core, (TAU * (k + offset)) / count, 260, 'big');
    boss.ringT = Math.max(2.4, 4.5 - 2 * rage);
    sfx.play('ufo');
  }
  if (boss.droneT <= 0) {
    launchDrones(
      game,
      [-120, 0, 120].map((below) => ({ x: x + 60, y: y + below, t: 0 })),
      -380,
      80,
      3,
    );
    boss.droneT = 7;
  }
}

function nextStage(game: Strzal, { fx }: Stage) {
  Object.assign(game, { boss: undefined, stage: game.stage + 1, stageT: 0, spawnT: 2 });
  // Must come after the assignment above, because it shows the stage number already raised.
  fx.banner(`ETAP ${game.stage}`, 2.4);
  // With no pilot left the game over clock keeps running, so nobody is revived. Otherwise a pilot
  // who ran out gets one life and stepShip brings the ship back after half a second.
  if (game.ships.every(isOut)) return;
  for (const ship of game.ships.filter(isOut)) Object.assign(ship, { lives: 1, respawn: 0.5 });
}

export function stepBoss(game: Strzal, boss: StrzalBoss, dt: number, stage: Stage): void {
  boss.t += dt;
  boss.hitT = countDown(boss.hitT, dt);
  if (boss.phase === 'enter') {
    // Covers a share of the remaining distance, capped at 1 so a long frame can't overshoot. The
    // approach slows as it nears the station, hence the 8 pixel margin that starts the fight.
    boss.x += (STATION_X - boss.x) * Math.min(1, 1.2 * dt);
    if (boss.x - STATION_X < 8) boss.phase = 'fight';
    return;
  }
  // 0 at full health, rising towards 1 as hp runs out; it speeds up the swaying and shortens the
  // pauses between attacks.
  const rage = 1 - boss.hp / boss.maxHp;
  boss.y = H / 2 + 270 * Math.sin(boss.t * (0.7 + 0.6 * rage));
  boss.x = STATION_X + 90 * Math.sin(0.45 * boss.t);
  attack(game, boss, dt, rage, stage);
  if (game.bossDead === 0) return;
  if (stage.chance() < 14 * dt)
    boom({ x: boss.x + between(-180, 180), y: boss.y + between(-120, 120) }, 'small', stage);
  game.bossDead = countDown(game.bossDead, dt);
  if (game.bossDead === 0) nextStage(game, stage);
}

function destroy(game: Strzal, boss: StrzalBoss, { who }: StrzalShot, stage: Stage) {
  const { x, y } = coreOf(boss);
  const points = 5000 * game.stage;
  // A non-zero value makes fightingBoss return undefined, so further shots in the same frame can't
  // destroy the boss and pay the points again.
  game.bossDead = 2.4;
  game.eshots = [];
  who.score += points;
  boom({ x, y }, 'big', stage);
  stage.fx.banner(`STATEK MATKA ZNISZCZONY! +${points}`, 2.4);
  stage.fx.flash(0.6);
  stage.sfx.play('win');
  dropItem(game, { x, y: y - 60 }, 'P');
  dropItem(game, { x, y: y + 60 }, stage.chance() < 0.5 ? '1' : 'S');
}

/** Czy pocisk trafił. */
export function hitBoss(game: Strzal, shot: StrzalShot, stage: Stage): boolean {
  const boss = fightingBoss(game);
  if (!boss) return false;
  const [dx, dy] = [shot.x - boss.x, shot.y - boss.y];
  // The hull is 90 pixels half-height up to 40 right of centre and widens behind that: at dx 140
  // it reaches 90 + 60 = 150.
  if (dx <= -220 || dx >= 210 || Math.abs(dy) >= 90 + 0.6 * Math.max(0, dx - 40)) return false;
  const onCore = distance(shot, coreOf(boss)) < 50;
  // A plain shot takes 2 hp on the core and 0.6 elsewhere; a missile takes 6 and 1.8.
  boss.hp -= shot.dmg * (onCore ? 2 : 0.6);
  boss.hitT = 0.06;
  shot.who.score += onCore ? 20 : 5;
  stage.fx.sparks.push({
    x: shot.x,
    y: shot.y,
    vx: -120,
    vy: between(-80, 80),
    size: 6,
    life: 0.2,
    color: onCore ? '#fde047' : '#c084fc',
  });
  if (onCore && stage.chance() < 0.3) stage.sfx.play('hit');
  if (boss.hp <= 0) destroy(game, boss, shot, stage);
  return true;
}
