/*
 * Runs a match of quick-draw duels, each passing through ready, wait, fire and result. `update`
 * turns both sides' presses into a list of shooters, advances the clock and hands the list to the
 * current phase. `wait` punishes early presses, `fire` compares reactions, and both settle the
 * duel through `decide`. `showResult` then replaces the duel with a new one or enters the final
 * phase.
 */
import { between, type Chance, pick } from '../../../../core/common/chance.ts';
import { enter, H, type Phased, type Point, W } from '../kit/field.ts';
import { endMatch, type RetroGameApi, type RetroGameOptions, setScores } from '../kit/game.ts';
import { type Pair, rivalOf, SIDES, type Side, TEAM_COLORS } from '../kit/sides.ts';

export const WIN_AT = 5;
const MAX_DUELS = 15;
/** Od tego pojedynku automat podpuszcza; w nim też o tym ostrzega. */
export const FIRST_BAITED = 3;
const BAITS = ['OGÓREK!', 'OGON!', 'OGRÓD!', 'OGRYZEK!', 'OGRZEWANIE!', 'OGŁOSZENIE!'];
const HIT_SOUND_AFTER = 0.09;

export const FEET: Pair<Point> = [
  { x: 0.2 * W, y: 0.8 * H },
  { x: 0.8 * W, y: 0.8 * H },
];

interface Bot {
  reaction: number;
  /** Po ilu sekundach ciszy puszczą mu nerwy i po ilu od podpuchy; zwykle nigdy. */
  jumpsAt?: number;
  bitesAfter?: number;
}

export interface Duel extends Phased<'ready' | 'wait' | 'fire' | 'result' | 'final'> {
  number: number;
  /**
   * Seconds spent in the wait phase before the signal to fire.
   */
  waitFor: number;
  bait?: { word: string; at: number; shown: boolean };
  reason?: 'shot' | 'false' | 'tie' | 'both' | 'sleep';
  winner?: Side;
  reactions: Pair<number | undefined>;
  bots: Pair<Bot>;
}

export interface Pojedynek {
  hits: Pair<number>;
  duel: Duel;
  /**
   * The computer's fire state on the previous frame, kept so that a steady signal counts as one
   * press.
   */
  computerHeld: boolean;
}

const mkBot = (chance: Chance): Bot => ({
  reaction: between(0.2, 0.4, chance),
  jumpsAt: chance() < 0.04 ? between(0.6, 1.6, chance) : undefined,
  bitesAfter: chance() < 0.12 ? between(0.2, 0.35, chance) : undefined,
});

function newDuel(number: number, chance: Chance): Duel {
  const waitFor = between(1.6, 4.8, chance);
  // The decoy comes before the signal. With `waitFor` at 1.6 it falls between 0.9 and 1 second;
  // with 4.8 it can come as late as 3.9.
  const bait =
    number >= FIRST_BAITED && chance() < 0.4
      ? { word: pick(BAITS, chance), at: between(0.9, Math.max(1, waitFor - 0.9), chance), shown: false }
      : undefined;
  return {
    number,
    phase: 'ready',
    time: 0,
    waitFor,
    bait,
    reactions: [undefined, undefined],
    bots: [mkBot(chance), mkBot(chance)],
  };
}

/**
 * The result stays true after a threshold has passed, so it behaves like a held button. The
 * reaction time is measured in the fire phase, the two slips in the wait phase, which relies on
 * `enter` restarting `time`.
 */
function botFire({ phase, time, bait, bots }: Duel, side: Side): boolean {
  const { reaction, jumpsAt, bitesAfter } = bots[side];
  if (phase !== 'wait') return phase === 'fire' && time >= reaction;
  if (jumpsAt !== undefined && time >= jumpsAt) return true;
  return bitesAfter !== undefined && bait !== undefined && time >= bait.at + bitesAfter;
}

const SOUNDS = { shot: 'shoot', false: 'lose', tie: 'draw', both: 'draw', sleep: 'wall' } as const;

function decide({ duel, hits }: Pojedynek, reason: keyof typeof SOUNDS, api: RetroGameApi, winner?: Side) {
  Object.assign(duel, { reason, winner });
  enter(duel, 'result');
  api.sfx.play(SOUNDS[reason]);
  // Ties, double false starts and sleeping through the signal have no winner. They leave the hits
  // alone but still use up one of the fifteen duels.
  if (winner === undefined) return;
  hits[winner]++;
  setScores(api, hits);
  api.fx.shake(reason === 'shot' ? 0.35 : 0.15);
  const { x, y } = FEET[rivalOf(winner)];
  if (reason === 'shot') api.fx.burst({ x, y: y - 250 }, TEAM_COLORS[rivalOf(winner)], 36, 520, 9);
}

function wait(game: Pojedynek, [first, second]: readonly Side[], api: RetroGameApi) {
  const { duel } = game;
  if (duel.bait && !duel.bait.shown && duel.time >= duel.bait.at) {
    duel.bait.shown = true;
    api.sfx.play('blip');
  }
  // `shooters` holds only sides that pressed on this frame, so a second entry means a simultaneous
  // false start. Presses are checked before `waitFor`, hence one on the very frame the wait runs
  // out is still too early.
  if (second !== undefined) decide(game, 'both', api);
  else if (first !== undefined) decide(game, 'false', api, rivalOf(first));
  else if (duel.time >= duel.waitFor) {
    enter(duel, 'fire');
    api.sfx.play('go');
  }
}

function fire(game: Pojedynek, shooters: readonly Side[], api: RetroGameApi) {
  const { duel } = game;
  // Reactions are stored before the outcome is decided, so a tie records the same time for both
  // sides. Two presses tie when they arrive in the same frame.
  for (const side of shooters) duel.reactions[side] = duel.time;
  if (shooters.length === 2) decide(game, 'tie', api);
  else if (shooters.length === 1) decide(game, 'shot', api, shooters[0]);
  else if (duel.time > 3) decide(game, 'sleep', api);
}

function showResult(game: Pojedynek, dt: number, { sfx, chance }: RetroGameApi) {
  const { duel, hits } = game;
  // True only on the frame that crosses the delay. With `dt` 0.016 and `time` 0.096, the previous
  // time was 0.080, so the sound plays; one frame later it was 0.096 and the test fails.
  if (duel.reason === 'shot' && duel.time >= HIT_SOUND_AFTER && duel.time - dt < HIT_SOUND_AFTER)
    sfx.play('hit');
  if (duel.time <= (duel.reason === 'false' ? 3.8 : 2.4)) return;
  // Reaching the duel limit can leave the hits level, which is why the final phase has a draw
  // sound.
  if (Math.max(...hits) < WIN_AT && duel.number < MAX_DUELS) {
    game.duel = newDuel(duel.number + 1, chance);
    return;
  }
  enter(duel, 'final');
  sfx.play(hits[0] === hits[1] ? 'draw' : 'win');
}

const CAPTIONS: Partial<Record<Duel['phase'], string>> = {
  wait: 'Czekaj na „OGNIA!” — za wcześnie = punkt dla rywala',
  fire: 'TERAZ X! Kto pierwszy, ten trafia',
};

export const pojedynek: RetroGameOptions<Pojedynek> = {
  id: 'pojedynek',
  keys: { blue: { fire: [' ', 'q', 'f', 'a'] }, red: { fire: ['Enter', 'x', 'l', 'p'] }, padYieldsTo: [] },
  reset(api) {
    api.versus = true;
    return { hits: [0, 0], duel: newDuel(1, api.chance), computerHeld: false };
  },

  update(game, dt, { rising, secondPad }, api) {
    const { duel } = game;
    const computer = botFire(duel, 1);
    // People supply fresh presses already, while the computer's come from comparing with the last
    // frame. `computerHeld` must be updated after this line, or the computer would never fire.
    const presses = [rising[0].fire, api.two || secondPad ? rising[1].fire : computer && !game.computerHeld];
    const shooters = SIDES.filter((side) => presses[side]);
    game.computerHeld = computer;
    duel.time += dt;

    if (duel.phase === 'ready' && duel.time > (duel.number === FIRST_BAITED ? 3 : 1.6)) {
      enter(duel, 'wait');
      api.sfx.play('tick');
    } else if (duel.phase === 'wait') wait(game, shooters, api);
    else if (duel.phase === 'fire') fire(game, shooters, api);
    else if (duel.phase === 'result') showResult(game, dt, api);
    else if (duel.phase === 'final' && duel.time > 3) endMatch(api, game.hits);
  },

  bot: ({ duel }) => ({
    p1: { fire: botFire(duel, 0) },
    p2: { fire: botFire(duel, 1) },
    caption: CAPTIONS[duel.phase] ?? `Tylko X · do ${WIN_AT} trafień`,
  }),

  idleHud: ({ two }) =>
    `Pojedynek rewolwerowców · ${two ? 'dwie drużyny' : 'ty kontra komputer'} · tylko X · naciśnij X`,
  hud: () => `Tylko X — dopiero po „OGNIA!” · falstart = punkt dla rywala · do ${WIN_AT} trafień`,
};
