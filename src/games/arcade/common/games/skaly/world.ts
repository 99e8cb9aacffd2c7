/*
 * Holds the shared game state, the tables for rocks and powers, and the rules of a field that
 * wraps at its edges. Ships, rocks and items move with drift and are measured with gap, so
 * movement and collisions agree about the seam. Points for UFOs and cleared waves go through
 * addScore, which may also hand out a life.
 */
import { H, type Moving, move, type Point, W } from '../../kit/field.ts';
import type { RetroGameApi } from '../../kit/game.ts';
import type { Tapper } from '../../kit/pads.ts';
import { type Side, TEAM_NAMES } from '../../kit/sides.ts';

export const KINDS = {
  crystal: { hp: 1, mult: 2, chance: 0.06, fill: ['#f0abfc', '#7e22ce'], edge: '#fbe1ff' },
  metal: { hp: 3, mult: 3, chance: 0.12, fill: ['#e9c46a', '#7a5a14'], edge: '#ffe7a3' },
  ice: { hp: 1, mult: 1, chance: 0.16, fill: ['#bfeaff', '#2c7fa8'], edge: '#e6f8ff' },
  stone: { hp: 1, mult: 1, chance: 0.66, fill: ['#8b8f98', '#3b3f48'], edge: '#c9ced8' },
} as const;
export type RockKind = keyof typeof KINDS;

export type RockSize = 1 | 2 | 3;
export const R: Record<RockSize, number> = { 1: 22, 2: 40, 3: 68 };
export const PTS: Record<RockSize, number> = { 1: 100, 2: 50, 3: 20 };

export const POWER = {
  triple: { label: '3×', color: '#38bdf8', name: 'POTRÓJNY STRZAŁ' },
  rapid: { label: '»', color: '#facc15', name: 'SZYBKI OGIEŃ' },
  shield: { label: '◎', color: '#34d399', name: 'OSŁONA' },
  bomb: { label: '✹', color: '#fb7185', name: 'BOMBA!' },
  life: { label: '+1', color: '#f472b6', name: '+1 ŻYCIE' },
} as const;
export type Power = keyof typeof POWER;
/**
 * Each name is a key of POWER and also a field on Ship with the seconds left, so spawnShip has to
 * set it to 0.
 */
export const TIMED = ['triple', 'rapid', 'shield'] as const;

export interface Ship extends Moving, Record<(typeof TIMED)[number], number> {
  i: Side;
  lives: number;
  score: number;
  nextLife: number;
  combo: number;
  comboT: number;
  hyperCool: number;
  respawnT: number;
  a: number;
  inv: number;
  alive: boolean;
  cool: number;
  thrust: boolean;
  tap: Tapper;
}

export interface Rock extends Moving {
  size: RockSize;
  kind: RockKind;
  hp: number;
  hitT: number;
  rot: number;
  vr: number;
  outline: Point[];
  craters: (Point & { r: number })[];
}

export interface Ufo extends Moving {
  small: boolean;
  r: number;
  fireT: number;
  turnT: number;
  life: number;
}

export interface Skaly {
  ships: Ship[];
  rocks: Rock[];
  /**
   * who is compared by identity when a ship's bullets are counted, so it must stay the same object
   * as in ships.
   */
  bullets: (Moving & { who: Ship })[];
  items: (Moving & { kind: Power; t: number })[];
  ufo?: Ufo;
  ufoShots: Moving[];
  wave: number;
  ufoT: number;
  /** Przerwa po czystej fali; brak, gdy fala trwa. */
  clearT?: number;
  /**
   * Grows only while every ship is out; the game ends once it passes 2.2 seconds.
   */
  allOutT: number;
  beatT: number;
  beats: number;
}

/**
 * A dead ship with lives left is only waiting to respawn.
 */
export const isOut = ({ alive, lives }: Ship): boolean => !alive && lives === 0;

/** Niebo nie ma brzegów: co wyleci z jednej strony, wraca z drugiej. */
export function drift(body: Moving, dt: number): void {
  move(body, dt);
  // Adding W first matters because % keeps the sign of a negative number: x = -5 becomes W - 5.
  body.x = (body.x + W) % W;
  body.y = (body.y + H) % H;
}

export function gap(a: Point, b: Point): number {
  const [dx, dy] = [Math.abs(a.x - b.x), Math.abs(a.y - b.y)];
  // Takes the shorter way on each axis: x = 10 and x = W - 10 are 20 apart. A UFO at x = -30 and a
  // ship at W - 10 give W - dx = -20, and hypot drops the sign.
  return Math.hypot(Math.min(dx, W - dx), Math.min(dy, H - dy));
}

export function announce(ship: Ship, text: string, seconds: number, { two, fx, sfx }: RetroGameApi): void {
  fx.banner(two ? `${TEAM_NAMES[ship.i]}: ${text}` : text, seconds);
  sfx.play('powerup');
}

export function addScore(ship: Ship, points: number, api: RetroGameApi): void {
  ship.score += points;
  // Pociski rozbitego statku jeszcze lecą, ale do gry go nie przywrócą.
  if (ship.score < ship.nextLife || isOut(ship)) return;
  // One life at most per call: 9,900 plus 200 points gives one and moves the threshold to 20,000.
  ship.lives++;
  ship.nextLife += 10_000;
  announce(ship, POWER.life.name, 1.4, api);
}
