import { clamp } from '../../../../../core/common/numbers.ts';
import { move } from '../../kit/field.ts';
import { DEG, G, offTheTable } from '../slope.ts';
import { heightAbove, hillAt, INRUN_LEN, inrunAt, TABLE_ANGLE } from './hill.ts';
import { touchdown } from './judges.ts';
import { isDown, type Jump } from './jump.ts';

export const ALPHA_BEST = 37;
/** Na jednostkę masy. */
export const AERO = {
  kl: 0.0136,
  kd0: 0.0035,
  kd1: 0.012,
  kd2: 0.0005,
  stall: 39,
  inrunDrag: 0.004,
  mu: 0.025,
};
/** Wcześniejsze wciśnięcie nie zużywa wybicia. */
export const PRESS_ZONE = 14;
const BEST_PRESS = 1.2;
const TRAIL_POINTS = 71;

export interface JumpInput {
  fireRise?: boolean;
  up?: boolean;
  down?: boolean;
}

export type JumpEvent = 'press' | 'takeoff' | 'telemark' | 'land' | 'fall';

function liftCoef(alpha: number): number {
  if (alpha <= 0) return Math.max(-0.4, alpha / 30);
  if (alpha > AERO.stall) return Math.max(0.25, 1 - (alpha - AERO.stall) / 20);
  return (Math.sin(2 * alpha * DEG) / Math.sin(2 * AERO.stall * DEG)) ** 1.8;
}

const dragCoef = (alpha: number): number =>
  AERO.kd0 +
  AERO.kd1 * Math.sin(clamp(alpha, -20, 90) * DEG) ** 2 +
  AERO.kd2 * Math.max(0, alpha - AERO.stall);

function takeoff(jump: Jump) {
  Object.assign(jump, offTheTable(jump.v, 0.4 + 4.2 * jump.takeQ, TABLE_ANGLE));
  jump.beta = 3.5 + 12 * jump.takeQ;
  jump.phase = 'flight';
}

function slideInrun(jump: Jump, dt: number, { fireRise }: JumpInput, events: JumpEvent[]) {
  const angle = inrunAt(jump.s).a * DEG;
  const pull = G * Math.sin(angle) - AERO.mu * G * Math.cos(angle) - AERO.inrunDrag * jump.v ** 2;
  jump.v = Math.max(0, jump.v + pull * dt);
  jump.s += jump.v * dt;
  const toEdge = INRUN_LEN - jump.s;
  if (fireRise && jump.pressS === null && toEdge < PRESS_ZONE) {
    jump.pressS = jump.s;
    jump.takeQ = clamp(1 - Math.abs(toEdge - BEST_PRESS) / 3.6, 0, 1);
    events.push('press');
  }
  const { x, y, a } = inrunAt(jump.s);
  Object.assign(jump, { x, y, beta: -a });
  if (toEdge > 0) return;
  takeoff(jump);
  events.push('takeoff');
}

function pressInFlight(jump: Jump, events: JumpEvent[]) {
  if (jump.pressS === null && jump.flightT < 0.25) {
    // Spóźnione wybicie jeszcze coś daje.
    jump.takeQ = clamp(0.55 - 2 * jump.flightT, 0, 0.55);
    jump.vy += 2 * jump.takeQ;
    jump.pressS = INRUN_LEN;
    events.push('press');
  } else if (jump.flightT > 1 && jump.teleArmH === null) {
    jump.teleArmH = heightAbove(jump);
    events.push('telemark');
  }
}

/** Czubki same opadają, a kąt ucieka od najlepszego; dopiero po telemarku skoczek układa narty sam. */
function pitchPull(jump: Jump, alpha: number, { up, down }: JumpInput): number {
  if (jump.teleArmH !== null) return 9 * (8 - hillAt(jump.x).th - jump.beta) - 5 * jump.omega;
  const steering = 130 * (Number(Boolean(up)) - Number(Boolean(down)));
  return -18 + 0.9 * (alpha - ALPHA_BEST) + (jump.rnd() - 0.5) * 70 + steering - 2.6 * jump.omega;
}

function fly(jump: Jump, dt: number, input: JumpInput, events: JumpEvent[]) {
  jump.flightT += dt;
  if (input.fireRise) pressInFlight(jump, events);
  jump.gust += ((jump.rnd() - 0.5) * 2.4 - 0.8 * jump.gust) * dt;
  const wind = jump.wind + jump.gust;
  const airX = jump.vx + 0.5 * wind;
  const airY = jump.vy - 0.15 * wind;
  const alpha = jump.beta - Math.atan2(airY, airX) / DEG;
  jump.omega += pitchPull(jump, alpha, input) * dt;
  jump.beta = clamp(jump.beta + jump.omega * dt, -60, 75);

  const airspeed = Math.hypot(airX, airY);
  const lift = AERO.kl * liftCoef(alpha) * airspeed;
  const drag = dragCoef(alpha) * airspeed;
  jump.vx += (-drag * airX - lift * airY) * dt;
  jump.vy += (-drag * airY + lift * airX - G) * dt;
  move(jump, dt);

  if (jump.flightT > 0.3) {
    jump.alphaErr += Math.abs(alpha - ALPHA_BEST) * dt;
    jump.alphaN += dt;
  }
  jump.alpha = alpha;
  if (jump.trail.push({ x: jump.x, y: jump.y }) > TRAIL_POINTS) jump.trail.shift();
  if (heightAbove(jump) > 0) return;
  touchdown(jump);
  events.push(jump.phase === 'fell' ? 'fall' : 'land');
}

function slideOut(jump: Jump, dt: number) {
  const { th } = hillAt(jump.x);
  const standing = th < 2 ? 4.5 : 0.6;
  const braking = jump.phase === 'fell' ? 6 : standing;
  jump.v = Math.max(0, jump.v + (G * Math.sin(th * DEG) - braking) * dt);
  jump.x += jump.v * Math.cos(th * DEG) * dt;
  jump.y = hillAt(jump.x).y;
  if (jump.phase === 'landed') jump.beta += (-th - jump.beta) * Math.min(1, 8 * dt);
}

export function step(jump: Jump, dt: number, input: JumpInput = {}, events: JumpEvent[] = []): void {
  jump.t += dt;
  if (jump.phase === 'inrun') slideInrun(jump, dt, input, events);
  else if (jump.phase === 'flight') fly(jump, dt, input, events);
  else if (isDown(jump)) slideOut(jump, dt);
}

/** Klatka w czterech krokach, bo w jednej skoczek pokonuje pół metra progu. */
export function stepFrame(jump: Jump, dt: number, input: JumpInput): JumpEvent[] {
  const events: JumpEvent[] = [];
  step(jump, dt / 4, input, events);
  const held = { ...input, fireRise: false };
  for (let rest = 0; rest < 3; rest++) step(jump, dt / 4, held, events);
  return events;
}

export function bot(jump: Jump, skill = 0.85): JumpInput {
  if (jump.phase === 'inrun') {
    return { fireRise: jump.pressS === null && INRUN_LEN - jump.s < BEST_PRESS + (1 - skill) * 3 };
  }
  if (jump.phase !== 'flight') return {};
  const target = ALPHA_BEST + (1 - skill) * 8;
  const error = target - (jump.alpha ?? target - 10) - 0.08 * jump.omega;
  const nearSnow = jump.flightT > 1.2 && jump.x > 55 && heightAbove(jump) < 1.6 + skill;
  return { up: error > 1, down: error < -1, fireRise: jump.teleArmH === null && nearSnow };
}
