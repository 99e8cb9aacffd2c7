/*
 * Runs a penalty shootout in which two sides swap between shooting and keeping. Each update takes
 * a pad or a bot for each side, sorts the pair by role, moves the keeper and then advances the
 * kick from intro through aim, windup and flight to its result. The target is fixed at launch, but
 * the outcome is judged only when the ball arrives, against the hand as it is then. After that a
 * new kick is built for the other side, or the final phase ends the match. Bots answer with pad
 * states, so they go through the same input path as players.
 */
import { between, type Chance, pick } from '../../../../core/common/chance.ts';
import { clamp } from '../../../../core/common/numbers.ts';
import { countDown, enter, H, type Phased, type Point, W } from '../kit/field.ts';
import { drawStarter, endMatch, type RetroGameApi, type RetroGameOptions, setScores } from '../kit/game.ts';
import { ARROWS, WASD } from '../kit/keyboard.ts';
import { hold, RELEASED, type RetroPadState, rising } from '../kit/pads.ts';
import { type Pair, rivalOf, type Side, STEERING_KEYS, TEAM_COLORS } from '../kit/sides.ts';

export const REG = 5;
/**
 * Extra kicks per side once the regular five are level; still level after ten each, the match is a
 * draw.
 */
const EXTRA = 5;
export const AIM_LIMIT = 6;
export const WINDUP = 0.32;
const DIVE_T = 0.45;
const REACH = 0.27;

/** Bramka na polu gry. W jej jednostkach słupki to x = ±1, trawa y = 0, poprzeczka y = 1. */
export const GOAL = { line: 0.55 * H, half: 0.23 * W, height: 0.34 * 0.46 * W };
export const onField = ({ x, y }: Point): Point => ({
  x: W / 2 + x * GOAL.half,
  y: GOAL.line - y * GOAL.height,
});

export type Outcome = 'goal' | 'save' | 'post' | 'wide' | 'over';

export interface Keeper {
  committed: boolean;
  /** −1 i 1 to rzut w róg, 0 wyskok; brak, gdy stoi. */
  way?: number;
  /**
   * Grows only once way is set, so it measures the dive and not the phase.
   */
  time: number;
}

export interface Kick extends Phased<'intro' | 'aim' | 'windup' | 'fly' | 'result' | 'final'> {
  shooter: Side;
  /** Który to strzał tej drużyny, od 1. */
  number: number;
  power: number;
  powerRising: boolean;
  corner: number;
  high: boolean;
  target: Point;
  flight: number;
  keeper: Keeper;
  outcome?: Outcome;
  bulge: number;
  /**
   * Both plans are rolled when the kick is created, so a bot does not change its mind from frame
   * to frame.
   */
  shooterBot: { corner: number; high: boolean; power: number; patience: number };
  keeperBot: { guesses: boolean; guess: number; delay: number; wrongFooted: boolean };
}

export interface Karne {
  /** Prawda to gol. */
  kicks: Pair<boolean[]>;
  kick: Kick;
  /** Pady strzelca i bramkarza z poprzedniej klatki. */
  before: Pair<RetroPadState>;
}

export const goalsOf = ([blue, red]: Pair<boolean[]>): Pair<number> => [
  blue.filter(Boolean).length,
  red.filter(Boolean).length,
];

function newKick(shooter: Side, number: number, chance: Chance): Kick {
  // One roll chooses the side: 0.2 gives −1, 0.6 gives 1, and anything from 0.84 up, such as 0.9,
  // gives the middle.
  const roll = chance();
  return {
    shooter,
    number,
    phase: 'intro',
    time: 0,
    power: 0,
    powerRising: true,
    corner: 0,
    high: false,
    target: { x: 0, y: 0 },
    flight: 1,
    keeper: { committed: false, time: 0 },
    bulge: 0,
    shooterBot: {
      corner: roll < 0.84 ? Math.sign(roll - 0.42) : 0,
      high: chance() < 0.3,
      power: between(0.58, 0.86, chance),
      patience: between(0.9, 2.2, chance),
    },
    keeperBot: {
      guesses: chance() < 0.3,
      guess: pick([-1, 1], chance),
      delay: between(0.24, 0.42, chance),
      wrongFooted: chance() < 0.2,
    },
  };
}

/**
 * Share of the full reach, quick at first and then slowing: halfway through DIVE_T it is already 1
 * − 0.5² = 0.75, and after 0.45 s it stays at 1.
 */
export const stretchOf = ({ time }: Keeper): number => 1 - (1 - clamp(time / DIVE_T, 0, 1)) ** 2;

export function keeperHand(keeper: Keeper): Point {
  const stretch = stretchOf(keeper);
  if (keeper.way === undefined) return { x: 0, y: 0.35 };
  if (keeper.way === 0) return { x: 0, y: 0.5 + 0.42 * stretch };
  return { x: 0.8 * keeper.way * stretch, y: 0.35 + 0.22 * stretch };
}

/**
 * Misses and the frame are tested before the hand, so a keeper stretched to the edge cannot save a
 * ball that is going wide. The hand covers less than 0.27 sideways and 0.45 up or down.
 */
export function judge({ x, y }: Point, hand: Point): Outcome {
  if (Math.abs(x) > 1) return 'wide';
  if (y > 0.98) return 'over';
  if (Math.abs(x) > 0.93 || y > 0.93) return 'post';
  return Math.abs(x - hand.x) < REACH && Math.abs(y - hand.y) < 0.45 ? 'save' : 'goal';
}

/**
 * In the regular kicks a side has won when its lead exceeds what the other can still score: 3 : 0
 * after three each gives 3 > 0 + 2. Later, both sides must have taken the same number of kicks
 * before a lead counts.
 */
export function decided(kicks: Pair<boolean[]>): boolean {
  const [blue, red] = goalsOf(kicks);
  const [a, b] = [kicks[0].length, kicks[1].length];
  if (a <= REG && b <= REG) return blue > red + (REG - b) || red > blue + (REG - a);
  return a === b && (blue !== red || a >= REG + EXTRA);
}

function launch(kick: Kick, { chance, sfx }: RetroGameApi) {
  const { corner, high, power } = kick;
  const stray = () => between(-1, 1, chance);
  // Up to 0.75 power the spread stays at 0.05; at full power it is 0.275. With the overhit a
  // corner shot then centres on x = 0.86 and can land past 1, which is wide. The lower bound on y
  // keeps a stray low ball off the grass.
  const spread = 0.05 + 0.9 * Math.max(0, power - 0.75);
  const overhit = power > 0.96 ? 0.12 : 0;
  kick.target = {
    x: corner === 0 ? stray() * (0.1 + 0.6 * spread) : (0.74 + overhit) * corner + stray() * spread,
    y: Math.max(0.08, (high ? 0.74 : 0.22) + stray() * 0.7 * spread + overhit),
  };
  kick.flight = 0.75 - 0.4 * power;
  enter(kick, 'fly');
  sfx.play('shoot');
}

function aim(kick: Kick, dt: number, held: RetroPadState, shoots: boolean, { sfx, chance }: RetroGameApi) {
  kick.power = clamp(kick.power + (kick.powerRising ? dt : -dt) / 0.8, 0, 1);
  // The clamp yields exactly 0 or 1 at the ends, so plain equality is enough to turn the meter
  // round. One sweep takes 0.8 s.
  if (kick.power === 0 || kick.power === 1) kick.powerRising = kick.power === 0;
  // A press in the first quarter second is ignored. Past AIM_LIMIT the kick goes off by itself at
  // the current power, low and to a random side.
  if (shoots && kick.time > 0.25)
    Object.assign(kick, { corner: held.left ? -1 : Number(held.right), high: held.up });
  else if (kick.time > AIM_LIMIT) kick.corner = pick([-1, 0, 1], chance);
  else return;
  enter(kick, 'windup');
  sfx.play('step');
}

function keep({ keeper, phase }: Kick, dt: number, pressed: RetroPadState, { sfx }: RetroGameApi) {
  // A keeper commits once per kick and cannot correct the dive. Left wins over right, and up alone
  // gives way 0.
  const mayMove = !keeper.committed && (phase === 'aim' || phase === 'windup' || phase === 'fly');
  if (mayMove && (pressed.left || pressed.right || pressed.up)) {
    Object.assign(keeper, { committed: true, way: pressed.left ? -1 : Number(pressed.right) });
    sfx.play('jump');
  }
  // Zero is a real way, the jump, so a truthiness test here would freeze its timer.
  if (keeper.way !== undefined) keeper.time += dt;
}

function arrive({ kick, kicks }: Karne, api: RetroGameApi) {
  const { sfx, fx } = api;
  const outcome = judge(kick.target, keeperHand(kick.keeper));
  const spot = onField(kick.target);
  kick.outcome = outcome;
  // The kick is recorded before the scores are set, and afterResult relies on both when it checks
  // for the end.
  kicks[kick.shooter].push(outcome === 'goal');
  setScores(api, goalsOf(kicks));
  enter(kick, 'result');
  if (outcome === 'goal') {
    kick.bulge = 1;
    sfx.play('cheer');
    sfx.play('pickup');
    fx.flash(0.5);
    for (const color of [TEAM_COLORS[kick.shooter], '#ffc53d']) fx.burst(spot, color, 36, 700, 9);
  } else if (outcome === 'save' || outcome === 'post') {
    sfx.play(outcome === 'save' ? 'hit' : 'wall');
    fx.shake(outcome === 'save' ? 0.35 : 0.25);
    fx.ring(spot, '#ffffff');
  } else sfx.play('lose');
}

function afterResult(game: Karne, { sfx, chance, score, theirs }: RetroGameApi) {
  if (decided(game.kicks)) {
    enter(game.kick, 'final');
    return sfx.play(score === theirs ? 'draw' : 'win');
  }
  const shooter = rivalOf(game.kick.shooter);
  // The fresh kick also brings a standing keeper and new bot plans; its number is one more than
  // the kicks this side has taken.
  game.kick = newKick(shooter, game.kicks[shooter].length + 1, chance);
}

function shooterBot({ phase, time, power, powerRising, shooterBot: plan }: Kick): RetroPadState {
  if (phase !== 'aim') return RELEASED;
  // Waits out its patience, then fires while the meter climbs past the planned power. The meter
  // repeats every 1.6 s, so a chance comes well before AIM_LIMIT.
  const fire = time > plan.patience && powerRising && power >= plan.power;
  return { left: plan.corner < 0, right: plan.corner > 0, up: plan.high, down: false, fire };
}

function keeperBot({ phase, time, keeper, target, high, keeperBot: plan }: Kick): RetroPadState {
  const dive = (way: number) => hold(way < 0 ? 'left' : 'right');
  if (keeper.committed) return RELEASED;
  // A guessing bot dives during the windup, before the target exists. The others wait for the
  // flight plus their delay and read the target, though one in five then goes the wrong way.
  if (plan.guesses) return phase === 'windup' ? dive(plan.guess) : RELEASED;
  if (phase !== 'fly' || time < plan.delay) return RELEASED;
  // For a central ball the bot jumps if it is high and stays standing if it is low.
  if (Math.abs(target.x) < 0.25) return hold(high ? 'up' : undefined);
  return dive(plan.wrongFooted ? -target.x : target.x);
}

const botPad = (kick: Kick, side: Side) => (side === kick.shooter ? shooterBot(kick) : keeperBot(kick));

const KEEPING = 'Bramkarz: ← / → rzut, ↑ wyskok — za wcześnie = zdradzasz róg';
const CAPTIONS: Partial<Record<Kick['phase'], string>> = {
  aim: 'Strzelec: trzymaj kierunek i X, gdy siła w zielonym',
  windup: KEEPING,
  fly: KEEPING,
};

export const karne: RetroGameOptions<Karne> = {
  id: 'karne',
  keys: {
    ...STEERING_KEYS,
    blue: { ...WASD, fire: [' ', 'f', 'q'] },
    red: { ...ARROWS, fire: ['Enter', 'x', 'l'] },
  },
  reset(api) {
    api.versus = true;
    return { kicks: [[], []], kick: newKick(drawStarter(api), 1, api.chance), before: [RELEASED, RELEASED] };
  },

  update(game, dt, { held, secondPad }, api) {
    const { kick, before } = game;
    const pads: Pair<RetroPadState> = [held[0], api.two || secondPad ? held[1] : botPad(kick, 1)];
    const [shooter, keeper] = [pads[kick.shooter], pads[rivalOf(kick.shooter)]];
    // W każdej fazie, żeby klawisz trzymany przy zmianie ról nie rzucił nowym bramkarzem.
    game.before = [shooter, keeper];
    kick.time += dt;
    kick.bulge = countDown(kick.bulge, 1.6 * dt);
    // Runs ahead of the phase step, so arrive judges the hand as moved in this frame.
    keep(kick, dt, rising(keeper, before[1]), api);

    const { phase, time } = kick;
    if (phase === 'intro' && time > 1.3) {
      enter(kick, 'aim');
      api.sfx.play('blip');
    } else if (phase === 'aim') aim(kick, dt, shooter, rising(shooter, before[0]).fire, api);
    else if (phase === 'windup' && time > WINDUP) launch(kick, api);
    else if (phase === 'fly' && time >= kick.flight) arrive(game, api);
    else if (phase === 'result' && time > 2) afterResult(game, api);
    else if (phase === 'final' && time > 3.2) endMatch(api, goalsOf(game.kicks));
  },

  bot: ({ kick }) => ({
    p1: botPad(kick, 0),
    p2: botPad(kick, 1),
    caption: CAPTIONS[kick.phase] ?? 'Gol = 1 pkt · 5 strzałów na drużynę, na zmianę',
  }),

  idleHud: ({ two }) =>
    `Rzuty karne · ${two ? '2 drużyny, na zmianę strzał i obrona' : 'ty kontra komputer'} · naciśnij X`,
  hud: () => 'Strzał: trzymaj ← / → (↑ górą) + X w zielonym · Obrona: ← / → rzut, ↑ wyskok',
};
