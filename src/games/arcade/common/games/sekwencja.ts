/*
 * Plays a memory game in which a growing run of arrows is shown and then repeated by one or two
 * teams. The game moves through intro, show, go, input and judge, then starts another round or
 * enters the final phase. During input each team has its own state, so one can fail or finish
 * while the other carries on. Lives and points change together once no team is still entering.
 * `update` reads the phase once per frame, so a phase entered now is handled from the next frame.
 */
import { between, type Chance, pick } from '../../../../core/common/chance.ts';
import { countDown, enter, type Phased, times } from '../kit/field.ts';
import { type RetroGameApi, type RetroGameOptions, setScores } from '../kit/game.ts';
import { type Direction, hold, type RetroPadState } from '../kit/pads.ts';
import { playing, type Side, STEERING_KEYS } from '../kit/sides.ts';

export const DIRS: readonly Direction[] = ['up', 'right', 'down', 'left'];
const FREQ = { up: 392, right: 330, down: 262, left: 196 };
const START_LEN = 3;
const MAX_LEN = 20;
const STEP_LIMIT = 3;
const FIRST_LIMIT = 4.5;

export interface Team {
  i: Side;
  lives: number;
  pts: number;
  /** Ile strzałek tej rundy już powtórzyła. */
  pos: number;
  state: 'wait' | 'input' | 'ok' | 'wrong' | 'late';
  /**
   * Seconds since the team's last press, or since its input began.
   */
  idle: number;
  flash: number;
  /**
   * `wait` is the pause before the next key and `holding` the time left on the current one.
   */
  bot: { wait: number; holding: number; key?: Direction };
}

export interface Sekwencja extends Phased<'intro' | 'show' | 'go' | 'input' | 'judge' | 'final'> {
  seq: Direction[];
  round: number;
  /** Ile strzałek automat już pokazał. */
  shown: number;
  lit?: Direction;
  litLeft: number;
  /** Najdłuższy ciąg naprawdę powtórzony. */
  longest: number;
  teams: Team[];
}

export const startingLives = (two: boolean): number => (two ? 2 : 3);
/**
 * The first arrow gets the longer limit. At `pos` 2 with `idle` 1.2, 3 - 1.2 leaves 1.8 seconds; a
 * negative result means the team is late.
 */
export const timeLeft = ({ pos, idle }: Team): number => (pos === 0 ? FIRST_LIMIT : STEP_LIMIT) - idle;
export const isEntering = ({ state }: Team): boolean => state === 'input';

/**
 * Covers only what a round resets, so lives, points and flash survive the assignment in
 * `newRound`.
 */
const freshRound = (chance: Chance) =>
  ({ pos: 0, state: 'wait', idle: 0, bot: { wait: between(0.5, 0.9, chance), holding: 0 } }) as const;

function newRound(game: Sekwencja, chance: Chance) {
  game.round++;
  game.shown = 0;
  // Earlier arrows stay and new ones are added at the end: three in the first round, then one each
  // time, so round four has six.
  game.seq.push(...times(game.seq.length ? 1 : START_LEN, () => pick(DIRS, chance)));
  enter(game, 'intro');
  for (const team of game.teams) Object.assign(team, freshRound(chance));
}

function light(game: Sekwencja, arrow: Direction, seconds: number, { sfx }: RetroGameApi) {
  game.lit = arrow;
  game.litLeft = seconds;
  sfx.tone({ f: FREQ[arrow], dur: seconds, vol: 0.32, hold: 0.8 });
}

function show(game: Sekwencja, api: RetroGameApi) {
  // Longer runs play faster. Three arrows give factor 1 and a step of 0.68 seconds, eight give
  // 0.75 and 0.51, and from twelve on it stays at 0.55.
  const factor = Math.max(0.55, 1 - 0.05 * (game.seq.length - START_LEN));
  // The step comes from elapsed time, not a frame count. An index past the last arrow finds
  // nothing, and that ends the show.
  const index = Math.floor(game.time / (0.68 * factor));
  const arrow = game.seq[index];
  if (!arrow) {
    enter(game, 'go');
    api.sfx.play('go');
  } else if (index >= game.shown) {
    // Marks this arrow as shown, so later frames with the same index don't light it again. It
    // glows for 0.5 of its 0.68 step, and the gap separates two equal arrows in a row.
    game.shown = index + 1;
    light(game, arrow, 0.5 * factor, api);
  }
}

function fail(team: Team, how: 'wrong' | 'late', { sfx, fx }: RetroGameApi) {
  team.state = how;
  sfx.play('lose');
  fx.shake(0.3);
}

function press(game: Sekwencja, team: Team, arrow: Direction, api: RetroGameApi) {
  team.idle = 0;
  team.flash = 0.18;
  if (arrow !== game.seq[team.pos]) return fail(team, 'wrong', api);
  // Dwie drużyny słyszą zawsze to samo, żeby jedna nie podpowiadała drugiej.
  if (api.two) api.sfx.tone({ type: 'triangle', f: 880, f1: 660, dur: 0.06, vol: 0.25 });
  else light(game, arrow, 0.22, api);
  // `pos` moves only after a correct arrow, and reaching the full length completes the round for
  // this team.
  if (++team.pos < game.seq.length) return;
  team.state = 'ok';
  game.longest = game.seq.length;
  api.sfx.play('pickup');
  api.fx.burst({ x: team.i === 0 ? 260 : 1340, y: 420 }, '#4ade80', 40, 560, 8);
}

function takeInput(game: Sekwencja, dt: number, pressed: readonly RetroPadState[], api: RetroGameApi) {
  const { teams } = game;
  for (const team of teams.filter(isEntering)) {
    team.idle += dt;
    // The state is checked again for each arrow because `press` can finish or fail the team
    // midway. Arrows pressed on the same frame count in `DIRS` order, so up and right together are
    // read as up first.
    for (const arrow of DIRS) if (pressed[team.i]?.[arrow] && isEntering(team)) press(game, team, arrow, api);
    // Checked after the presses, which reset `idle`, so a correct arrow on the last frame still
    // counts.
    if (isEntering(team) && timeLeft(team) < 0) fail(team, 'late', api);
  }
  // A team that is done waits here for the other. Entering `judge` below makes the scoring run
  // once per round.
  if (teams.some(isEntering)) return;
  for (const team of teams) {
    if (team.state === 'ok') team.pts++;
    else team.lives--;
  }
  setScores(
    api,
    teams.map(({ pts }) => pts),
  );
  enter(game, 'judge');
}

function botPad({ seq }: Sekwencja, team: Team, dt: number, chance: Chance): RetroPadState {
  const { bot } = team;
  if (!isEntering(team)) return hold();
  // The key is held for a moment, then released for the pause, so that repeated arrows register as
  // separate presses.
  if (bot.holding > 0) {
    bot.holding -= dt;
    return hold(bot.key);
  }
  bot.wait -= dt;
  if (bot.wait > 0) return hold();
  const right = seq[team.pos];
  // Mistakes begin at five arrows, with a 6% chance per key.
  const errs = seq.length > 4 && chance() < 0.06;
  const key = errs
    ? pick(
        DIRS.filter((arrow) => arrow !== right),
        chance,
      )
    : right;
  team.bot = { key, holding: 0.08, wait: between(0.3, 0.55, chance) };
  return hold(key);
}

const WATCH = 'Patrz i słuchaj — zapamiętaj kolejność strzałek';
const CAPTIONS: Partial<Record<Sekwencja['phase'], string>> = {
  intro: WATCH,
  show: WATCH,
  input: 'Teraz powtórz strzałkami · obie drużyny naraz',
};

export const sekwencja: RetroGameOptions<Sekwencja> = {
  id: 'sekwencja',
  keys: STEERING_KEYS,
  reset(api) {
    const { two, chance } = api;
    api.versus = two;
    const teams = playing(two).map((i) => ({
      i,
      lives: startingLives(two),
      pts: 0,
      flash: 0,
      ...freshRound(chance),
    }));
    const game: Sekwencja = {
      phase: 'intro',
      time: 0,
      seq: [],
      round: 0,
      shown: 0,
      litLeft: 0,
      longest: 0,
      teams,
    };
    // Starts from round 0 and an empty run, so this call makes it round 1 with three arrows.
    newRound(game, chance);
    return game;
  },

  update(game, dt, { rising }, api) {
    game.time += dt;
    game.litLeft = countDown(game.litLeft, dt);
    if (game.litLeft === 0) game.lit = undefined;
    const { phase, time, teams } = game;
    for (const team of teams) team.flash = countDown(team.flash, dt);
    const verdict = api.two && api.score === api.theirs ? 'draw' : 'win';

    if (phase === 'intro' && time > 1.3) enter(game, 'show');
    else if (phase === 'show') show(game, api);
    else if (phase === 'go' && time > 0.6) {
      enter(game, 'input');
      for (const team of teams) team.state = 'input';
    } else if (phase === 'input') takeInput(game, dt, rising, api);
    else if (phase === 'judge' && time > 1.9) {
      // One team without lives ends the match for both, and so does completing the judging of a
      // twenty-arrow run.
      if (teams.every(({ lives }) => lives > 0) && game.seq.length < MAX_LEN)
        return newRound(game, api.chance);
      enter(game, 'final');
      api.sfx.play(verdict);
    } else if (phase === 'final' && time > 3) {
      api.endSound = api.two ? verdict : 'gameover';
      api.end();
    }
  },

  bot(game, dt, { chance }) {
    const [p1, p2] = game.teams.map((team) => botPad(game, team, dt, chance));
    return { p1, p2, caption: CAPTIONS[game.phase] ?? 'Ciąg rośnie co rundę · pomyłka = utrata życia' };
  },

  idleHud: ({ two }) =>
    `Powtórz sekwencję · ${two ? 'dwie drużyny naraz' : '1 gracz, 3 życia'} · strzałki · naciśnij X`,
  hud: () => 'Zapamiętaj ciąg strzałek, potem powtórz · pomyłka albo 3 s bez ruchu = minus życie',
};
