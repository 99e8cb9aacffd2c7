/*
 * Defines the state of the whole shooter and the helpers shared by ships, foes and the boss. A
 * single Strzal object is changed in place: the other modules push into its arrays, or replace
 * them with filtered copies, so a reference to an array shouldn't be kept between steps. Timers
 * are in seconds. aimAt and enemyShot work as a pair, the first giving the angle that the second
 * turns into a velocity.
 */
import { bearing, distance, heading, leastBy, type Moving, type Point } from '../../kit/field.ts';
import type { Stage } from '../../kit/game.ts';
import type { Side } from '../../kit/sides.ts';

/**
 * Seconds of ordinary enemies before the boss may come.
 */
export const STAGE_LEN = 50;

export interface StrzalShip extends Point {
  /**
   * Also the index of the pad that steers this ship.
   */
  i: Side;
  startY: number;
  score: number;
  /** 0 to koniec, dopóki drugi pilot nie przejdzie etapu. */
  lives: number;
  /**
   * From 1 to MAX_POWER; a lost life takes one level, but not below 1.
   */
  power: number;
  shield: number;
  /**
   * Seconds during which collide skips the ship altogether.
   */
  inv: number;
  alive: boolean;
  respawn: number;
  cool: number;
  /**
   * Lowered by one cooldown per volley from power 4 up, not by passing time.
   */
  missileT: number;
  tilt: number;
}

export interface StrzalShot extends Moving {
  dmg: number;
  /**
   * A reference to the ship itself, so points reach the pilot even if the ship was lost while the
   * shot was in flight.
   */
  who: StrzalShip;
  missile: boolean;
  t: number;
}

export interface StrzalItem extends Point {
  kind: 'P' | 'S' | '1';
  t: number;
}

export interface StrzalEnemyShot extends Moving {
  kind: 'orb' | 'big';
  r: number;
}

/** Wspólny licznik dronów jednej formacji. */
export interface Formation {
  left: number;
}

export type FoeKind =
  | { kind: 'drone'; y0: number; amp: number; freq: number; form: Formation }
  | { kind: 'diver'; dash: boolean }
  | { kind: 'gunner'; stopX: number; stay: number; fireT: number }
  | { kind: 'rock'; vr: number; shape: Point[] };

export interface FoeBody extends Moving {
  hp: number;
  maxHp: number;
  r: number;
  pts: number;
  /**
   * Age in seconds; drones in a formation start below 0 to delay their wave.
   */
  t: number;
  hitT: number;
}

export type StrzalFoe = FoeBody & FoeKind;

export interface StrzalBoss extends Point {
  phase: 'enter' | 'fight';
  hp: number;
  maxHp: number;
  t: number;
  hitT: number;
  fireT: number;
  ringT: number;
  droneT: number;
}

export interface Strzal {
  ships: StrzalShip[];
  shots: StrzalShot[];
  items: StrzalItem[];
  foes: StrzalFoe[];
  eshots: StrzalEnemyShot[];
  /**
   * Stays set while the wreck is exploding, which holds back new enemies until the next stage
   * begins.
   */
  boss?: StrzalBoss;
  /** Ile jeszcze rozpada się statek matka. */
  bossDead: number;
  stage: number;
  stageT: number;
  spawnT: number;
  /**
   * Grows once all ships are out of lives; past 2.2 s the game ends.
   */
  overT: number;
}

export const isOut = ({ lives }: StrzalShip): boolean => lives === 0;
/**
 * The weak spot lies 120 pixels left of the centre, on the side facing the players.
 */
export const coreOf = ({ x, y }: StrzalBoss): Point => ({ x: x - 120, y });

/** Statek matka, gdy da się go zranić. */
export const fightingBoss = ({ boss, bossDead }: Strzal): StrzalBoss | undefined =>
  boss?.phase === 'fight' && bossDead === 0 ? boss : undefined;

export function aimAt({ ships }: Strzal, from: Point): number {
  const nearest = leastBy(
    ships.filter(({ alive }) => alive),
    (ship) => distance(ship, from),
  );
  // With no living ship the angle is straight left, so callers get a usable direction in any case.
  return nearest ? bearing(from, nearest) : Math.PI;
}

export function enemyShot(
  game: Strzal,
  { x, y }: Point,
  angle: number,
  speed: number,
  kind: 'orb' | 'big' = 'orb',
): void {
  game.eshots.push({ x, y, ...heading(angle, speed), kind, r: kind === 'big' ? 11 : 7 });
}

export function dropItem({ items }: Strzal, { x, y }: Point, kind: StrzalItem['kind']): void {
  items.push({ x, y, kind, t: 0 });
}

const BOOMS = {
  small: { pale: [22, 300, 4], hot: [14, 220, 5], ring: [380, 0.22], shake: 0.12, sound: 'explode' },
  big: { pale: [60, 520, 6], hot: [40, 380, 7], ring: [520, 0.35], shake: 0.6, sound: 'crash' },
} as const;

export function boom(at: Point, size: keyof typeof BOOMS, { fx, sfx }: Stage): void {
  const { pale, hot, ring, shake, sound } = BOOMS[size];
  fx.burst(at, '#fde68a', pale[0], pale[1], pale[2]);
  fx.burst(at, '#f97316', hot[0], hot[1], hot[2]);
  fx.ring(at, '#ffffff', ring[0], ring[1]);
  fx.shake(shake);
  sfx.play(sound);
}
