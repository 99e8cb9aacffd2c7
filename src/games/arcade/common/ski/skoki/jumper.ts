/*
 * Simulates one jump from the gate to the landing and scores it. update moves the wind on, then
 * hands the step to wait, slide or fly according to the phase; slide passes into flight through
 * takeoff, and landNow closes the jump from the gate or from the air. All state sits on the jumper
 * and is changed in place. autoInput derives held keys from that same state.
 */
import { between, type Chance } from '../../../../../core/common/chance.ts';
import { clamp } from '../../../../../core/common/numbers.ts';
import { countDown, type Moving, move } from '../../kit/field.ts';
import type { RetroPadState } from '../../kit/pads.ts';
import { G, offTheTable, tenths } from '../slope.ts';
import { hillY, INRUN_LEN, inrunAt, metersOf, pointsOf, TABLE_ANG, TABLE_START } from './hill.ts';

export const GATE_LIMIT = 15;
/** Poniżej tej wysokości X wybiera lądowanie. */
export const LANDING_HEIGHT = 8;

export interface SkokiJumper extends Moving {
  color: string;
  phase: 'gate' | 'inrun' | 'flight' | 'land';
  s: number;
  speed: number;
  /** Sylwetka w locie; najlepsza to 0,48. */
  lean: number;
  crouch: boolean;
  extend: number;
  wind: number;
  windBase: number;
  windT: number;
  dist: number;
  pts: number;
  crash: boolean;
  dsq: boolean;
  gateT: number;
  /** Gdzie na progu wciśnięto X; −1, dopóki nie wciśnięto. */
  jumpFrom: number;
  landKind: '' | 'tele' | 'two';
  /** Przez tyle sekund X znaczy jeszcze telemark. */
  teleArm: number;
}

export type Landing = Pick<SkokiJumper, 'dist' | 'pts' | 'crash' | 'dsq' | 'landKind'>;
type Held = Partial<RetroPadState>;

export const rollWind = (chance: Chance): number =>
  tenths(chance() < 0.72 ? between(1.2, 3.8, chance) : between(-0.4, -2.6, chance));

/**
 * The two sines move the wind at most 0.87 from its base, and with no randomness here the same
 * windT gives the same wind.
 */
export const liveWind = ({ windBase, windT }: SkokiJumper): number =>
  windBase + 0.65 * Math.sin(2.15 * windT) + 0.22 * Math.sin(5.4 * windT);

export const heightOf = ({ x, y }: SkokiJumper): number => y - hillY(x);

export function makeJumper(color: string, chance: Chance, wind = rollWind(chance)): SkokiJumper {
  const { x, y } = inrunAt(0);
  return {
    color,
    phase: 'gate',
    s: 0,
    x,
    y,
    vx: 0,
    vy: 0,
    speed: 0,
    lean: 0.22,
    crouch: true,
    extend: 0,
    wind,
    windBase: wind,
    windT: between(0, 12, chance),
    dist: 0,
    pts: 0,
    crash: false,
    dsq: false,
    gateT: 0,
    jumpFrom: -1,
    landKind: '',
    teleArm: 0,
  };
}

export function placeOnInrun(jumper: SkokiJumper, s: number): void {
  const { x, y } = inrunAt(s);
  Object.assign(jumper, { s, x, y });
}

/**
 * Speed is read before it is overwritten, and the jumper is put exactly on the edge, which removes
 * the overshoot of the last inrun step.
 */
export function takeoff(jumper: SkokiJumper, quality: number): void {
  const { vx, vy } = offTheTable(jumper.speed, 0.62 * clamp(quality, 0.2, 1), TABLE_ANG);
  placeOnInrun(jumper, INRUN_LEN);
  Object.assign(jumper, { vx, vy, speed: Math.hypot(vx, vy), lean: 0.46, extend: 1, phase: 'flight' });
}

function landNow(jumper: SkokiJumper, crash: boolean): Landing {
  const { dsq, landKind } = jumper;
  const dist = dsq ? 0 : metersOf(jumper.x);
  // At 110 m the base is 7 points: a telemark makes it 9, while a crash leaves round(3.15) = 3.
  const pts = crash ? Math.round(pointsOf(dist) * 0.45) : pointsOf(dist) + (landKind === 'tele' ? 2 : 0);
  Object.assign(jumper, { y: hillY(jumper.x), phase: 'land', dist, pts, crash });
  return { dist, pts, crash, dsq, landKind };
}

function wait(jumper: SkokiJumper, dt: number, fireRise: boolean): Landing | undefined {
  jumper.gateT += dt;
  // A press on the very step that reaches the limit still starts the jump, because
  // disqualification is tested only without one.
  if (fireRise) Object.assign(jumper, { phase: 'inrun', speed: 3.2 });
  else jumper.dsq = jumper.gateT >= GATE_LIMIT;
  return jumper.dsq ? landNow(jumper, true) : undefined;
}

function slide(jumper: SkokiJumper, dt: number, { down = true, fire }: Held) {
  const onTable = jumper.s >= TABLE_START;
  const pushing = onTable && fire;
  // Only the first push on the table is recorded. X held since before the table therefore counts
  // from its beginning, far too early for a good take-off.
  if (pushing && jumper.jumpFrom < 0) jumper.jumpFrom = jumper.s;
  jumper.extend = clamp(jumper.extend + (pushing ? 8 : -5) * dt, 0, 1);
  jumper.crouch = !pushing && down;
  const uprightDrag = jumper.extend > 0.4 ? 0.0034 : 0.0048;
  // Crouching lowers the drag only before the table; on it, the drag depends on how far the body
  // has extended.
  const drag = jumper.crouch && !onTable ? 0.0022 : uprightDrag;
  const pull = G * Math.sin(inrunAt(jumper.s).pitch) - drag * jumper.speed ** 2;
  // The lower bound keeps the jumper moving, so the edge is reached even from a slow start.
  jumper.speed = clamp(jumper.speed + pull * dt, 2.5, 26.8);
  placeOnInrun(jumper, jumper.s + jumper.speed * dt);
  if (jumper.s < INRUN_LEN) return;
  const early = INRUN_LEN - jumper.jumpFrom;
  // The best press is 1.05 m before the edge. One at 2.15 m gives 1.02 - 0.5 = 0.52, a very early
  // one stops at 0.28, and no press at all gets 0.32.
  takeoff(jumper, jumper.jumpFrom < 0 ? 0.32 : clamp(1.02 - Math.abs(early - 1.05) / 2.2, 0.28, 1));
}

function fly(jumper: SkokiJumper, dt: number, { up, down, fire }: Held): Landing | undefined {
  if (up || down) jumper.lean = clamp(jumper.lean + (up ? 1.6 : -1.6) * dt, 0.12, 0.85);
  // Holding down keeps the window full at 0.38 s. As 0.05 must remain, X still means telemark for
  // about a third of a second after release.
  jumper.teleArm = down ? 0.38 : countDown(jumper.teleArm, dt);
  // Held X is evaluated again on each step below the limit, so the landing kind can still change
  // before contact.
  if (fire && heightOf(jumper) < LANDING_HEIGHT) jumper.landKind = jumper.teleArm > 0.05 ? 'tele' : 'two';

  jumper.vy -= G * dt;
  const { vx, vy } = jumper;
  const speed = Math.hypot(vx, vy) || 1;
  // Full lift at a lean of 0.48; at 0.12 the error of 0.36 costs 0.504 and leaves about half.
  const pose = 1 - Math.min(1, Math.abs(jumper.lean - 0.48) * 1.4);
  const lift = (3.15 + 0.42 * clamp(jumper.wind, -3, 4)) * pose;
  const drag = 0.00048 * speed ** 2;
  const nudge = (up ? 3.2 : 0) - (down ? 3.8 : 0);
  // Lift acts at right angles to the velocity, so it turns the path, while drag acts straight
  // against it.
  jumper.vx += ((-lift * vy - drag * vx) / speed) * dt;
  jumper.vy += ((lift * vx - drag * vy) / speed + nudge) * dt;
  move(jumper, dt);
  jumper.speed = Math.hypot(jumper.vx, jumper.vy);

  // Just past the edge the jumper is still within 0.4 of the snow, so without the x > 3 test the
  // flight would end at once. Touching down with no landing chosen is a crash.
  if (jumper.x > 3 && heightOf(jumper) <= 0.4) return landNow(jumper, !jumper.landKind);
  return jumper.x > 168 ? landNow(jumper, true) : undefined;
}

/** Wynik oddaje tylko raz, w chwili lądowania. */
export function update(
  jumper: SkokiJumper,
  dt: number,
  held: Held = {},
  fireRise = false,
): Landing | undefined {
  if (jumper.phase === 'land') return undefined;
  jumper.windT += dt;
  jumper.wind = liveWind(jumper);
  if (jumper.phase === 'gate') return wait(jumper, dt, fireRise);
  // A fresh press counts as held X for this step even if the held state does not show it.
  const input = { ...held, fire: held.fire || fireRise };
  if (jumper.phase === 'flight') return fly(jumper, dt, input);
  slide(jumper, dt, input);
  return undefined;
}

export function autoInput(jumper: SkokiJumper): Held {
  const { phase, gateT, wind, lean } = jumper;
  if (phase === 'gate') return { down: true, fire: gateT > 5 || (gateT > 0.7 && wind >= 1.4 && wind <= 3.6) };
  // Starting 1.35 m out, the first step that sees this usually lands close to the ideal 1.05 m.
  if (phase === 'inrun') return { down: true, fire: jumper.s >= INRUN_LEN - 1.35 };
  if (phase === 'land') return {};
  // Down fills the telemark window before fly looks at X, so pressing both together gives a
  // telemark. Higher up, the gap between 0.44 and 0.56 stops the keys from flickering.
  return heightOf(jumper) < 5 ? { down: true, fire: true } : { up: lean < 0.44, down: lean > 0.56 };
}
