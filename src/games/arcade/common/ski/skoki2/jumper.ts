import { between, type Chance } from '../../../../../core/common/chance.ts';
import type { Moving } from '../../kit/field.ts';
import { tenths } from '../slope.ts';
import { inrunAt } from './hill.ts';

export const GATE_LIMIT = 15;
/** Od tej sekundy światło na belce powinno migać. */
export const GATE_BLINK = 10;
export const ALPHA_OPT = 30;

export type LandKind = '' | 'two' | 'tele' | 'wide' | 'fall' | 'dsq';

export interface Jumper extends Moving {
  color: string;
  chance: Chance;
  phase: 'gate' | 'inrun' | 'flight' | 'slide' | 'judges';
  s: number;
  speed: number;
  crouch: boolean;
  windBase: number;
  windT: number;
  windPh: number;
  wind: number;
  gateT: number;
  /** Ile metrów przed krawędzią wciśnięto X; −1, dopóki nie wciśnięto. */
  jumpPressAt: number;
  takeoffQ: number;
  /** Kąt nart w stopniach. */
  alpha: number;
  air: number;
  /** Odchyłka kąta, zanim zaczęło się lądowanie: suma, czas i średnia. */
  devSum: number;
  devT: number;
  avgDev: number;
  landing: boolean;
  /** Pierwszy klawisz telemarku i chwila lotu, w której padł. */
  tmFirst: '' | 'L' | 'R';
  tmA: number;
  twoFoot: boolean;
  landKind: LandKind;
  teleQ: number;
  fell: boolean;
  dsq: boolean;
  dist: number;
  distPts: number;
  marks?: number[];
  style: number;
  pts: number;
  slideT: number;
  landPen: number;
  /** Z jaką prędkością skoczek uderzył w zeskok. */
  vn: number;
}

export function rollWind(chance: Chance): number {
  const band = chance();
  if (band < 0.68) return tenths(between(1, 4.2, chance));
  return tenths(band < 0.88 ? between(-0.2, 1, chance) : between(-0.5, -2.8, chance));
}

export const liveWind = ({ windBase, windT, windPh }: Jumper): number =>
  windBase + 0.55 * Math.sin(1.9 * windT + windPh) + 0.2 * Math.sin(4.7 * windT);

export function make(color: string, chance: Chance, wind = rollWind(chance)): Jumper {
  const { x, y } = inrunAt(0);
  return {
    color,
    chance,
    phase: 'gate',
    s: 0,
    x,
    y,
    vx: 0,
    vy: 0,
    speed: 0,
    crouch: true,
    windBase: wind,
    windT: between(0, 10, chance),
    windPh: between(0, 6, chance),
    wind,
    gateT: 0,
    jumpPressAt: -1,
    takeoffQ: 0,
    alpha: ALPHA_OPT,
    air: 0,
    devSum: 0,
    devT: 0,
    avgDev: 0,
    landing: false,
    tmFirst: '',
    tmA: 0,
    twoFoot: false,
    landKind: '',
    teleQ: 0,
    fell: false,
    dsq: false,
    dist: 0,
    distPts: 0,
    style: 0,
    pts: 0,
    slideT: 0,
    landPen: 0,
    vn: 0,
  };
}
