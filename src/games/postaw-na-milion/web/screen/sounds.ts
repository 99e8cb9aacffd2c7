/*
 * Turns the difference between two consecutive game states into sound. soundChanges tells apart a
 * new phase or round, a player joining the lobby and a player becoming ready; for the first of
 * these enterPhase switches the background loops and plays the opening effect. One pending timer
 * and one stop function for the final sound are shared at module level, so that a new phase can
 * cancel what the last one left behind.
 */
import { createShowAudio, type Tone } from '../../../../ui/web/show-audio.ts';
import type { PnmPublicState } from '../../common/views.ts';

const FILES = {
  question: '/uploads/sfx/question_open.mp3',
  correct: '/uploads/sfx/correct_answer.mp3',
  wrong: '/familiada/sounds/bad.mp3',
  cats: '/uploads/sfx/stats_show.mp3',
  win: '/uploads/sfx/podjum.mp3',
};

const HINGE: Tone = { wave: 'square', hertz: 160, endHertz: 60, seconds: 0.35, level: 0.18 };

/**
 * The chime notes start 0.12 s apart, at 0, 0.12, 0.24 and 0.36 s. Using satisfies checks the
 * tones but keeps the literal keys, which synth needs for its parameter type.
 */
const EFFECTS = {
  chime: [520, 610, 700, 790].map(
    (hertz, step): Tone => ({ wave: 'triangle', hertz, at: step * 0.12, seconds: 0.09, level: 0.18 }),
  ),
  thud: [
    { hertz: 110, endHertz: 55, seconds: 0.6, level: 0.6 },
    { wave: 'triangle', hertz: 220, endHertz: 110, seconds: 0.35, level: 0.25 },
  ],
  blip: [{ wave: 'triangle', hertz: 880, endHertz: 1320, seconds: 0.12, level: 0.14 }],
  flap: [HINGE, { wave: 'noise', hertz: 1200, endHertz: 300, seconds: 0.3, level: 0.2 }],
  fall: [
    { ...HINGE, level: 0.22 },
    { wave: 'noise', hertz: 2400, endHertz: 200, at: 0.05, seconds: 1.1, level: 0.45 },
    { hertz: 600, endHertz: 90, at: 0.05, seconds: 1, level: 0.2 },
  ],
  tick: [{ wave: 'square', hertz: 1200, seconds: 0.05, level: 0.12 }],
} satisfies Record<string, Tone[]>;

const audio = createShowAudio();
const loops = {
  lobby: audio.loop('/uploads/sfx/intro_loop.mp3', 0.4),
  music: audio.loop('/milionerzy/sounds/tlo.mp3', 0.3),
  clock: audio.loop('/uploads/sfx/clock_loop.mp3', 0.45, { rewinds: true }),
  board: audio.loop('/uploads/sfx/leaderboard.mp3', 0.35),
};
type Levels = Partial<Record<keyof typeof loops, number>>;

/** Sama fanfara, bez marsza, który idzie po niej na podium quizu. */
const FANFARE_MS = 4400;

let delayed: ReturnType<typeof setTimeout> | undefined;
let hushFinal = () => {};

export const { setVolume } = audio;
export const play = (file: keyof typeof FILES, level?: number) => audio.play(FILES[file], level);
export const synth = (effect: keyof typeof EFFECTS): void => audio.synth(EFFECTS[effect]);

/**
 * A loop that is missing from levels, or listed with 0, is switched off, so a caller names just
 * the loops that should be heard.
 */
function onlyLoops(levels: Levels) {
  for (const [name, loop] of Object.entries(loops)) {
    const level = levels[name as keyof Levels];
    if (level) loop.on(level);
    else loop.off();
  }
}

const LOOPS: Record<PnmPublicState['phase'], Levels> = {
  idle: {},
  lobby: { lobby: 0.4 },
  category: { music: 0.3 },
  question: { music: 0.12, clock: 0.45 },
  locked: { music: 0.18 },
  reveal: { music: 0.12 },
  final: {},
};

function enterPhase({ phase, ranking }: PnmPublicState) {
  // Without this a chime scheduled by a question that closes within 700 ms would still sound in
  // the next phase, and the board loop could start after the final has been left.
  clearTimeout(delayed);
  hushFinal();
  onlyLoops(LOOPS[phase]);
  if (phase === 'category') play('cats', 0.6);
  if (phase === 'locked') synth('thud');
  if (phase === 'question') {
    play('question');
    // setTimeout hands its extra argument on, so this ends up as synth('chime').
    delayed = setTimeout(synth, 700, 'chime');
  }
  if (phase === 'final') {
    // The first ranking entry decides. Money of 0 and an empty or missing ranking both count as no
    // win, which plays the wrong sound and schedules no board loop.
    const won = Boolean(ranking?.[0]?.money);
    hushFinal = play(won ? 'win' : 'wrong');
    if (!won) return;
    delayed = setTimeout(() => {
      hushFinal();
      onlyLoops({ board: 0.35 });
    }, FANFARE_MS);
  }
}

const playing = ({ players }: PnmPublicState) => players.filter(({ inRound }) => inRound);
const readyCount = (state: PnmPublicState) => playing(state).filter(({ ready }) => ready).length;

/**
 * Needs at least two players in the round, so a lone player becoming ready gets the blip and not
 * the thud.
 */
export const allAnswered = (state: PnmPublicState): boolean =>
  playing(state).length > 1 && readyCount(state) === playing(state).length;

export function soundChanges(before: PnmPublicState | undefined, state: PnmPublicState): void {
  // The first state received has no predecessor and so counts as entering its phase. Past this
  // test before is defined and has the same phase and round.
  if (before?.phase !== state.phase || before.round !== state.round) enterPhase(state);
  else if (state.phase === 'lobby' && state.players.length > before.players.length) audio.join(0.7);
  else if (state.phase === 'question' && readyCount(state) > readyCount(before))
    synth(allAnswered(state) ? 'thud' : 'blip');
}
