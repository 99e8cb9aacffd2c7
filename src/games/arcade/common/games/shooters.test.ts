/*
 * Checks scoring, damage and loss rules of several shooting games. The tests put objects straight
 * into the game state, then step frames or call a rule function directly, and compare the totals.
 * State is often read again through `state()`, because a game may replace its lists while it runs.
 */
import { expect, test } from 'vitest';
import { arcadeOf, padHolding } from '../../../../../test/arcade.ts';
import { type Board, buildLevel, cegly } from './cegly.ts';
import { type NajezdzcyCannon, najezdzcy } from './najezdzcy.ts';
import { breakRock, makeRock } from './skaly/rocks.ts';
import { skaly } from './skaly/skaly.ts';
import { addScore, type Ship } from './skaly/world.ts';
import { hitBoss } from './strzal/boss.ts';
import { hitFoe, launchDrones } from './strzal/foes.ts';
import { killShip } from './strzal/ships.ts';
import { strzal } from './strzal/strzal.ts';
import { coreOf, fightingBoss, type StrzalBoss, type StrzalShip } from './strzal/world.ts';

test('cegły: mury kolejnych poziomów', () => {
  // Each wall is reduced to two numbers: all its bricks, and those that need more than one hit.
  const walls = [0, 1, 2, 3]
    .map(buildLevel)
    .map((wall) => [wall.length, wall.filter(({ hp }) => hp > 1).length]);
  expect(walls).toEqual([
    [72, 0],
    [60, 12],
    [36, 6],
    [72, 12],
  ]);
});

// Five balls grow by two, to seven, but six gain none, so the limit is checked before adding and
// may be overshot by one. The 50 points come either way.
test.each([
  [5, 7],
  [6, 6],
])('cegły: bonus przy %i piłkach daje ich %i', (before, after) => {
  const { state, frame } = arcadeOf(cegly, { tour: true });
  const board = state()[0] as Board;
  board.serving = false;
  board.balls = Array.from({ length: before }, () => ({ x: 0.5, y: 0.6, vx: 0, vy: -0.6 }));
  board.drops = [{ x: 0.5, y: 0.87, kind: 'M' }];
  frame();
  expect([board.balls.length, board.score]).toEqual([after, 50]);
});

test('asteroidy: seria podnosi mnożnik, a lód pęka na trzy', () => {
  const { state, api } = arcadeOf(skaly, { tour: true });
  const ship = state().ships[0] as Ship;
  state().rocks = [];
  const gains = Array.from({ length: 10 }, () => {
    const before = ship.score;
    breakRock(state(), makeRock({ x: 0, y: 0 }, 3, 1, api.chance, 'ice'), api, ship);
    return ship.score - before;
  });
  // No frames pass between the breaks, so the streak doesn't run out. The multiplier grows by half
  // and is rounded down: 1, 1.5, 2, 2.5 give 20, 20, 40, 40, until it stops at 5.
  expect(gains).toEqual([20, 20, 40, 40, 60, 60, 80, 80, 100, 100]);
  // Ten large ice rocks leave three pieces each.
  expect(state().rocks).toHaveLength(30);
});

test('asteroidy: pocisk trafia przez brzeg nieba, a metal pęka za trzecim razem', () => {
  const { state, api, frame } = arcadeOf(skaly, { tour: true });
  const who = state().ships[0] as Ship;
  // The rock sits at x 10 and the bullets at 1580, so they meet only if distance is measured
  // across the edge. Zero velocity keeps the rock there for all three hits.
  state().rocks = [{ ...makeRock({ x: 10, y: 100 }, 3, 1, api.chance, 'metal'), vx: 0, vy: 0 }];
  const scores = [1, 2, 3].map(() => {
    state().bullets = [{ x: 1580, y: 100, vx: 0, vy: 0, who }];
    frame();
    return api.score;
  });
  expect(scores).toEqual([0, 0, 60]);
});

test('asteroidy: jedna nagroda to najwyżej jedno życie i żadnego dla tych, którzy odpadli', () => {
  const { state, api } = arcadeOf(skaly, { two: true, tour: true });
  const [blue, red] = state().ships as [Ship, Ship];
  Object.assign(red, { alive: false, lives: 0 });
  // One award this large must still give blue a single life, and red, who is out, none.
  for (const ship of [blue, red]) addScore(ship, 25_000, api);
  expect([blue.lives, red.lives]).toEqual([4, 0]);
});

test('rakiety: moc zostawia tylko cała formacja, i statek, który ją miał', () => {
  const { state, api } = arcadeOf(strzal, { tour: true });
  const game = state();
  const who = game.ships[0] as StrzalShip;
  launchDrones(
    game,
    [100, 200, 300].map((y) => ({ x: 900, y, t: 0 })),
    0,
    0,
    1,
  );
  // The loop runs over a copy, so it still visits all three drones if hits take them out of the
  // list. Only the last kill may leave an item.
  const drops = [...game.foes].map((foe) => {
    hitFoe(game, foe, { ...foe, dmg: 1, who, missile: false }, api);
    return game.items.length;
  });
  expect(drops).toEqual([0, 0, 1]);
  // The shield takes the first blow without losing a life. The second costs a life and one level
  // of power, and leaves another item.
  Object.assign(who, { power: 3, shield: 5 });
  killShip(game, who, api);
  expect([who.lives, who.shield]).toEqual([3, 0]);
  killShip(game, who, api);
  expect([who.lives, who.power, game.items.length]).toEqual([2, 2, 2]);
});

test('rakiety: statek matka pada po 105 trafieniach w rdzeń, a nowy etap wskrzesza partnera', () => {
  const { state, api, until } = arcadeOf(strzal, { two: true, tour: true });
  const game = state();
  const [who, partner] = game.ships as [StrzalShip, StrzalShip];
  who.inv = 999;
  Object.assign(partner, { alive: false, lives: 0 });
  until(() => fightingBoss(game) !== undefined, 58);
  const shot = { ...coreOf(game.boss as StrzalBoss), vx: 0, vy: 0, dmg: 1, who, missile: false, t: 0 };
  let hits = 0;
  // Counts the accepted hits until the boss refuses one. The score is then 105 * 20 + 5000 = 7100.
  while (hitBoss(game, shot, api)) hits++;
  expect([hits, who.score]).toEqual([105, 105 * 20 + 5000]);
  until(() => partner.alive, 3);
  expect([game.stage, partner.lives]).toEqual([2, 1]);
});

test('najeźdźcy: trzymany ogień strzela co 0,57 s, a trafienie zatrzymuje grę samotnemu graczowi', () => {
  const { state, controls, run, heard, frame } = arcadeOf(najezdzcy, { tour: true });
  const ship = state().ships[0] as NajezdzcyCannon;
  // At the left edge the shots pass clear of the shields and the fleet, so nothing but the firing
  // rhythm is measured.
  ship.x = 0.04;
  controls.pads = [padHolding('fire')];
  run(2);
  // A held button waits for `cool` to fall from 0.32 below -0.25, about 0.57 seconds. Shots near
  // 0, 0.57, 1.14 and 1.71 make four in two seconds.
  expect(heard.filter((name) => name === 'shoot')).toHaveLength(4);

  // Two bombs reach the cannon together, but the first takes it out of play, so only one life
  // goes. The third is still high up and must vanish when the cannon returns.
  state().bombs = [0.9, 0.9, 0.3].map((y) => ({ x: ship.x, y }));
  frame();
  // A deep copy is needed because marching changes the invaders in place.
  const fleet = structuredClone(state().aliens);
  // Slightly longer than the 1.4-second knock-out, so the cannon is back at its home position.
  run(1.42);
  expect([ship.lives, ship.x, state().aliens]).toEqual([2, 0.5, fleet]);
  // Looks only at the old column, since a new bomb may already have been dropped elsewhere.
  expect(state().bombs.filter(({ x }) => x === 0.04)).toEqual([]);
});
