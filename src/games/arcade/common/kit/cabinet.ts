import type { Chance } from '../../../../core/common/chance.ts';
import { Effects } from './effects.ts';
import type { Mode, RetroGameApi, RetroGameOptions, RetroReport } from './game.ts';
import {
  anyPressed,
  padWhere,
  RELEASED,
  type RelayedPad,
  type RetroPadState,
  readPad,
  rising,
} from './pads.ts';
import { type Pair, type Side, sides } from './sides.ts';
import type { SoundName, Speaker } from './sounds.ts';

export interface Flags {
  two: boolean;
  first?: Side;
  /** Runda turnieju: rusza sama, tylko na pady, i nie zaczyna się drugi raz. */
  tour?: boolean;
  /** Pokaz: grają boty, w kółko. */
  demo?: boolean;
}

export interface Surroundings {
  chance: Chance;
  sfx: Speaker;
  best: number;
  keepBest(score: number): void;
  report(message: RetroReport): void;
}

export interface Controls {
  /** Trzymane klawisze; „Enter”, który zaczął grę, automat stąd zabiera. */
  raw: Set<string>;
  pads: readonly RelayedPad[];
}

export interface Cabinet<State> {
  readonly api: RetroGameApi;
  /** Przed pierwszą grą nie ma. */
  readonly state: State | undefined;
  readonly best: number;
  readonly showsCard: boolean;
  readonly hud: string;
  frame(now: number, controls: Controls): void;
}

/** Zacięta klatka spowalnia grę, zamiast nią szarpnąć. */
const LONGEST_STEP = 0.05;
const RESTART_MS = 4000;
const DEMO_RESTART_MS = 1600;
const SCORE_REPORT_MS = 250;
const DEMO_REPORT_MS = 500;

type Writable<T> = { -readonly [K in keyof T]: T[K] };

/** Automat: ekran tytułowy, gra, koniec, rekord dnia i meldunki dla turnieju. */
export function createCabinet<State>(
  game: RetroGameOptions<State>,
  flags: Flags,
  around: Surroundings,
): Cabinet<State> {
  const { id } = game;
  const { two, first, demo = false } = flags;
  const tour = demo || Boolean(flags.tour);
  const { chance, sfx, report } = around;
  let { best } = around;
  let state: State | undefined;
  let clock: number | undefined;
  let restartAt = 0;
  let waitRelease = false;
  let before: Pair<RetroPadState> = [RELEASED, RELEASED];
  let firstBefore = RELEASED;
  let scoreReportedAt = Number.NEGATIVE_INFINITY;
  let demoReport = { text: '', at: 0 };

  const api: Writable<RetroGameApi> = {
    two,
    first,
    chance,
    sfx,
    fx: new Effects(),
    mode: 'title',
    padLabel: '',
    score: 0,
    theirs: 0,
    lives: game.lives ?? 1,
    versus: false,
    add(points) {
      api.score += points;
    },
    end,
  };
  const isIn = (mode: Mode) => api.mode === mode;
  const scores = () => ({ id, score: api.score || 0, theirs: api.theirs || 0 });

  function start() {
    Object.assign(api, { score: 0, theirs: 0, lives: game.lives ?? 1, mode: 'play', fx: new Effects() });
    sfx.play('start');
    state = game.reset(api);
    if (demo) game.demoReset?.(state, api);
  }

  function defaultEndSound(): SoundName {
    if (!api.versus) return 'gameover';
    return api.score === api.theirs ? 'draw' : 'win';
  }

  function end() {
    if (!isIn('play')) return;
    const { score, theirs } = scores();
    const final = api.versus ? Math.max(score, theirs) : score;
    if (final > best && !demo) {
      best = final;
      around.keepBest(best);
    }
    api.mode = 'over';
    sfx.stopAll();
    sfx.play(api.endSound ?? defaultEndSound());
    restartAt = (clock ?? 0) + (demo ? DEMO_RESTART_MS : RESTART_MS);
    waitRelease = true;
    if (tour && !demo) report({ type: 'retro-game-over', ...scores() });
  }

  function botPads(now: number, dt: number): RetroPadState[] {
    const move = state !== undefined && isIn('play') ? game.bot?.(state, dt, api) : undefined;
    const p1 = padWhere((button) => move?.p1?.[button]);
    const p2 = padWhere((button) => move?.p2?.[button]);
    const caption = move?.caption ?? '';
    const text = JSON.stringify([p1, p2, caption]);
    if (text !== demoReport.text || now - demoReport.at > DEMO_REPORT_MS) {
      demoReport = { text, at: now };
      report({ type: 'retro-demo', id, p1, p2, caption });
    }
    return [p1, p2];
  }

  /** Kto w chwili końca trzymał ogień, nie zacznie niechcący następnej gry. */
  function startOnPress(now: number, raw: Set<string>, pads: RetroPadState[]) {
    const [held] = sides(raw, pads);
    const pressed = anyPressed(rising(held, firstBefore)) || raw.has('Enter');
    firstBefore = held;
    if (isIn('play')) return;
    if (raw.size === 0 && !pads.some(anyPressed)) waitRelease = false;
    if (!pressed || waitRelease || (isIn('over') && now < restartAt)) return;
    raw.delete('Enter');
    start();
  }

  function frame(now: number, controls: Controls) {
    const dt = Math.min(LONGEST_STEP, Math.max(0, now - (clock ?? now)) / 1000);
    clock = now;
    if ((tour && isIn('title')) || (demo && isIn('over') && now >= restartAt)) start();

    const raw = tour ? new Set<string>() : controls.raw;
    const pads = demo ? botPads(now, dt) : controls.pads.map((pad) => readPad(pad));
    api.padLabel = demo ? 'DEMO' : (controls.pads[0]?.id?.split('(')[0]?.trim() ?? '');
    if (!tour) startOnPress(now, raw, pads);

    const held = sides(raw, pads, two ? game.keys : undefined);
    const pressed: Pair<RetroPadState> = [rising(held[0], before[0]), rising(held[1], before[1])];
    before = held;
    api.fx.age(dt);
    if (state === undefined || !isIn('play')) return;
    game.update(state, dt, { held, rising: pressed, secondPad: pads.length > 1 }, api);

    if (tour && !demo && isIn('play') && now - scoreReportedAt > SCORE_REPORT_MS) {
      scoreReportedAt = now;
      report({ type: 'retro-score', ...scores() });
    }
  }

  return {
    api,
    frame,
    get state() {
      return state;
    },
    get best() {
      return best;
    },
    get showsCard() {
      return isIn('over') && !tour;
    },
    get hud() {
      if (this.showsCard) return '';
      return state !== undefined && isIn('play') ? game.hud(state, api) : game.idleHud(api);
    },
  };
}
