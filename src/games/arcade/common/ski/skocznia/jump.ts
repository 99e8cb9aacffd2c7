import { between, type Chance } from '../../../../../core/common/chance.ts';
import type { Moving, Point } from '../../kit/field.ts';
import { tenths } from '../slope.ts';
import { inrunAt } from './hill.ts';

export interface Style {
  notes: number[];
  /** Które noty odpadają. */
  low: number;
  high: number;
  sum: number;
}

/** Jeden skok; wszystkie kąty w stopniach. */
export interface Jump extends Moving {
  phase: 'gate' | 'inrun' | 'flight' | 'landed' | 'fell';
  t: number;
  /** Metry najazdu i prędkość wzdłuż śniegu. */
  s: number;
  v: number;
  /** Kąt nart nad poziomem i tempo jego zmiany. */
  beta: number;
  omega: number;
  /** Dodatni wieje pod narty. */
  wind: number;
  gust: number;
  rnd: Chance;
  pressS: number | null;
  takeQ: number;
  flightT: number;
  /** Zsumowana odchyłka kąta natarcia i czas, przez który ją liczono. */
  alphaErr: number;
  alphaN: number;
  alpha?: number;
  /** Na jakiej wysokości wciśnięto telemark. */
  teleArmH: number | null;
  landing: 'telemark' | 'two' | null;
  distance: number;
  fellReason: string;
  style: Style | null;
  distPoints?: number;
  points: number;
  trail: Point[];
}

function seeded(seed: number): Chance {
  let state = seed;
  return () => {
    state = (state * 1103515245 + 12345) & 0x7fffffff;
    return state / 2147483647;
  };
}

export function create({ wind, seed, chance }: { wind?: number; seed?: number; chance?: Chance } = {}): Jump {
  const rnd = seed === undefined ? (chance ?? Math.random) : seeded(seed);
  const { x, y } = inrunAt(0);
  return {
    phase: 'gate',
    t: 0,
    s: 0,
    v: 0,
    x,
    y,
    vx: 0,
    vy: 0,
    beta: 0,
    omega: 0,
    wind: wind ?? tenths(between(-1.3, 2.2, rnd)),
    gust: 0,
    rnd,
    pressS: null,
    takeQ: 0,
    flightT: 0,
    alphaErr: 0,
    alphaN: 0,
    teleArmH: null,
    landing: null,
    distance: 0,
    fellReason: '',
    style: null,
    points: 0,
    trail: [],
  };
}

export function start(jump: Jump): void {
  if (jump.phase === 'gate') jump.phase = 'inrun';
}

export const isDown = ({ phase }: Jump): boolean => phase === 'landed' || phase === 'fell';
