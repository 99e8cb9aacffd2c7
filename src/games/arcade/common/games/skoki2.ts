/*
 * Runs a ski-jumping contest as a chain of phases: ready, jump, landed, result, then ready for the
 * next jumper or final. The flight itself is computed by the skocznia physics; the code here picks
 * the pad, changes phases, plays sounds and collects results. A finished Jump goes into results,
 * from which totals and the winner are worked out. The demo uses the same path with a bot, altered
 * time and popups.
 */
import { between, type Chance } from '../../../../core/common/chance.ts';
import { countDown, enter, type Moving, move, type Phased, times } from '../kit/field.ts';
import { drawStarter, type RetroGameApi, type RetroGameOptions, setScores } from '../kit/game.ts';
import { rivalOf, type Side } from '../kit/sides.ts';
import { landingSound, skiSound } from '../ski/ski-sound.ts';
import { heightAbove, INRUN_LEN } from '../ski/skocznia/hill.ts';
import { create, isDown, type Jump, start } from '../ski/skocznia/jump.ts';
import { bot, type JumpInput, PRESS_ZONE, step, stepFrame } from '../ski/skocznia/physics.ts';
import { tenths } from '../ski/slope.ts';

export const JUMPS_EACH = 2;
export const POPUP_SECONDS = 0.9;
/** Wcześniejsze wciśnięcie przeskoczyłoby wynik, zanim sala go przeczyta. */
export const RESULT_SECONDS = 0.8;

export interface Player {
  name: string;
  suit: string;
  helmet: string;
}

const SOLO: Player = { name: 'Ty', suit: '#f59e0b', helmet: '#7c2d12' };
const RIVALS: readonly [Player, Player] = [
  { name: 'Niebieski', suit: '#3b82f6', helmet: '#1e3a8a' },
  { name: 'Czerwony', suit: '#ef4444', helmet: '#7f1d1d' },
];

export const playerOf = (two: boolean, side: Side): Player => (two ? RIVALS[side] : SOLO);

export interface Contest extends Phased<'ready' | 'jump' | 'landed' | 'result' | 'final'> {
  /**
   * Sides in jumping order, indexed by turn; when side 1 starts it is [1, 0, 1, 0].
   */
  order: Side[];
  turn: number;
  /** Kto skacze; po ostatnim skoku ten, kto skakał. */
  player: Side;
  jump: Jump;
  /**
   * Indexed by side. Holds the Jump objects themselves, and the newest one is still being stepped
   * during landed and result.
   */
  results: [Jump[], Jump[]];
  spray: (Moving & { life: number })[];
  /** Tylko w pokazie. */
  demo?: { popup: string; life: number };
}

export const totalOf = ({ results }: Contest, side: Side): number =>
  tenths(results[side].reduce((sum, { points }) => sum + points, 0));

export function finalTitle(game: Contest, two: boolean): string {
  if (!two) return 'Konkurs zakończony';
  // A positive lead belongs to side 0: 241.5 against 239 gives 2.5, so RIVALS[0] wins.
  const lead = totalOf(game, 0) - totalOf(game, 1);
  return lead === 0 ? 'Remis' : `Wygrywa: ${RIVALS[lead > 0 ? 0 : 1].name}`;
}

export const toEdge = ({ s }: Jump): number => INRUN_LEN - s;

/**
 * Ends as soon as teleArmH is set, which also ends the slow motion in demoSlow.
 */
export const isTelemarkMoment = (jump: Jump): boolean =>
  jump.phase === 'flight' && jump.teleArmH === null && jump.flightT > 1 && heightAbove(jump) < 5;

/** Pokaz przewija nudny najazd, a zwalnia tam, gdzie trzeba wcisnąć. */
export function demoSlow(jump: Jump): number {
  if (jump.phase !== 'inrun') return isTelemarkMoment(jump) ? 0.35 : 1;
  if (toEdge(jump) > PRESS_ZONE) return 1.8;
  // Slow only until the press is recorded in pressS; after that the rest of the inrun plays at
  // normal speed.
  return toEdge(jump) < 7 && jump.pressS === null ? 0.3 : 1;
}

function popUp({ demo }: Contest, popup: string) {
  // Does nothing in a real game, because only demoReset creates demo.
  if (demo) Object.assign(demo, { popup, life: POPUP_SECONDS });
}

function land(game: Contest, api: RetroGameApi) {
  const { jump } = game;
  const fell = jump.phase === 'fell';
  game.spray = times(fell ? 60 : 34, () => ({
    x: jump.x,
    y: jump.y,
    vx: between(0.2, 1.4, api.chance) * Math.max(6, 0.6 * jump.v),
    vy: between(1, 5, api.chance),
    life: between(0.6, 1.2, api.chance),
  }));
  api.fx.shake(fell ? 0.6 : 0.2);
  landingSound(api.sfx, fell, jump.distance);
  // Must come before setScores, or the totals would lack this jump.
  game.results[game.player].push(jump);
  setScores(api, [totalOf(game, 0), totalOf(game, 1)]);
  enter(game, 'landed');
}

function jumpOn(game: Contest, dt: number, input: JumpInput, api: RetroGameApi) {
  const { jump } = game;
  const events = stepFrame(jump, dt, input);
  skiSound(api.sfx, jump.phase, jump.phase === 'flight' ? Math.hypot(jump.vx, jump.vy) : jump.v);
  if (events.includes('press')) popUp(game, 'X  TERAZ!');
  if (events.includes('takeoff')) api.sfx.play('jump');
  if (events.includes('telemark')) {
    api.sfx.play('blip');
    popUp(game, 'X  TELEMARK!');
  }
  // land moves the phase on to landed, so a jump is recorded once.
  if (isDown(jump)) land(game, api);
}

function ageSpray(game: Contest, dt: number) {
  for (const flake of game.spray) {
    move(flake, dt);
    // Height grows upwards here, so flakes start with a positive vy and gravity takes from it.
    flake.vy -= 9 * dt;
    flake.life -= dt;
  }
  game.spray = game.spray.filter(({ life }) => life > 0);
}

/** Kto zaczyna i skąd wieje, ustala się raz na całe życie strony. */
export function createSkoki2(): RetroGameOptions<Contest> {
  let starter: Side | undefined;
  let windBase: number | undefined;

  function newJump(chance: Chance): Jump {
    // The base is drawn once and kept; each jump varies around it, so wind lies between about -1.4
    // and 2.4.
    windBase ??= between(-0.6, 1.6, chance);
    return create({ wind: tenths(windBase + between(-0.8, 0.8, chance)), chance });
  }

  function resetGame(api: RetroGameApi): Contest {
    starter ??= drawStarter(api);
    // A rematch keeps the same starter. A solo game uses side 0 whatever was drawn.
    const first = api.two ? starter : 0;
    const series = api.two ? [first, rivalOf(first)] : [first];
    setScores(api, [0, 0]);
    api.versus = api.two;
    api.endSound = api.two ? undefined : 'win';
    const order = times(JUMPS_EACH, () => series).flat();
    const jump = newJump(api.chance);
    return { phase: 'ready', time: 0, order, turn: 0, player: first, jump, results: [[], []], spray: [] };
  }

  function nextTurn(game: Contest, { chance }: RetroGameApi) {
    // Past the end of order this is undefined: a solo [0, 0] ends when turn reaches 2. Returning
    // then leaves player and jump as they were for the final screen.
    const player = game.order[++game.turn];
    if (player === undefined) return enter(game, 'final');
    game.player = player;
    game.jump = newJump(chance);
    enter(game, 'ready');
  }

  function advance(game: Contest, dt: number, input: JumpInput, api: RetroGameApi) {
    // phase and time are read once, so a phase entered below is not acted on until the next frame.
    const { phase, jump, time } = game;
    const pressedAfter = (seconds: number) => input.fireRise && time >= seconds;
    if (phase === 'ready' && pressedAfter(0.35)) {
      start(jump);
      enter(game, 'jump');
      api.sfx.play('select');
      popUp(game, 'X  START!');
    } else if (phase === 'jump') {
      jumpOn(game, dt, input, api);
    } else if (phase === 'landed') {
      step(jump, dt);
      skiSound(api.sfx, 'outrun', jump.v);
      if (time > 1.4) enter(game, 'result');
    } else if (phase === 'result') {
      step(jump, dt);
      skiSound(api.sfx, 'silent');
      // resetGame returns no demo key, so Object.assign replaces the contest but keeps the demo
      // running. The demo therefore starts over after a jump instead of going on to the next turn.
      if (game.demo && time > 2.6) Object.assign(game, resetGame(api));
      else if (pressedAfter(RESULT_SECONDS) || time > 9) nextTurn(game, api);
    } else if (phase === 'final' && (pressedAfter(1.2) || time > 7)) {
      api.end();
    }
  }

  return {
    id: 'skoki2',
    reset: resetGame,
    demoReset(game) {
      game.demo = { popup: '', life: 0 };
    },

    update(game, realDt, { held, rising, secondPad }, api) {
      const dt = game.demo ? realDt * demoSlow(game.jump) : realDt;
      // Przy jednym padzie obaj skaczą na nim po kolei.
      const side = secondPad ? game.player : 0;
      // Ages in real time; with the slowed dt, a 0.9 second popup would last 3 seconds at a factor
      // of 0.3.
      if (game.demo) game.demo.life = countDown(game.demo.life, realDt);
      game.time += dt;
      advance(game, dt, { ...held[side], fireRise: rising[side].fire }, api);
      ageSpray(game, dt);
    },

    bot({ phase, time, jump, player }) {
      const { fireRise, up, down }: JumpInput =
        phase === 'ready' ? { fireRise: time > 1.5 } : bot(jump, 0.97);
      // Presses go to the pad slot of the side whose turn it is.
      return { [player === 0 ? 'p1' : 'p2']: { fire: fireRise, up, down } };
    },

    idleHud: ({ two }) =>
      `Skocznia K120 · ${two ? '2 graczy na zmianę' : '1 gracz'} · X: zjazd, wybicie, telemark · ↑ ↓ kąt w locie`,
    hud: (_, { two }) =>
      `X: wybicie na progu i telemark przed lądowaniem · ↑ ↓ kąt nart w locie${two ? ' · gracz 2 może mieć własny pad' : ''}`,
  };
}
