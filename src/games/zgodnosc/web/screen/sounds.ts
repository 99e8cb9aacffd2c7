/*
 * Chooses all sounds of the big screen from the states it is given. One-off effects come from
 * comparing the new state with the previous one; the two loops, music and ticking clock, are then
 * set from the newest state. Timers mark when the music is lowered and when a host's sound has the
 * floor. The previous state must therefore be replaced after the effects and before the loops are
 * updated.
 */
import { createShowAudio, type Tone } from '../../../../ui/web/show-audio.ts';
import { ROLES } from '../../common/answers.ts';
import type { ZgodnoscStatePayload } from '../../common/views.ts';

const MUSIC_LEVEL = 0.28;
/**
 * A factor applied to the music level: 0.28 × 0.35 is about 0.1. The level under the clock is
 * absolute and is not lowered further.
 */
const DUCKED = 0.35;
/** Tykanie też jest muzyką, w innej tonacji i tempie. */
const UNDER_CLOCK = 0.1;
const SWELL_AFTER_MS = 650;

/**
 * The swell is three rising tones, each 1.26 times the one before and 0.1 s later: 392, about 494
 * and about 622 Hz.
 */
const CUES = {
  lock: [
    { hertz: 110, endHertz: 55, seconds: 0.6, level: 0.6 },
    { hertz: 220, endHertz: 110, seconds: 0.35, level: 0.25, wave: 'triangle' },
  ],
  bet: [
    { hertz: 880, seconds: 0.08, level: 0.16, wave: 'triangle' },
    { hertz: 1320, at: 0.07, seconds: 0.1, level: 0.12, wave: 'triangle' },
  ],
  swell: [0, 1, 2].map((step) => ({ hertz: 392 * 1.26 ** step, at: step / 10, seconds: 0.5, level: 0.12 })),
} satisfies Record<string, Tone[]>;

const audio = createShowAudio();
const music = audio.loop('/zgodnosc/tlo.mp3', MUSIC_LEVEL);
const clock = audio.loop('/uploads/sfx/clock_loop.mp3', 0.45, { rewinds: true });
let last: ZgodnoscStatePayload | undefined;
let ducking: ReturnType<typeof setTimeout> | undefined;
let interrupted: ReturnType<typeof setTimeout> | undefined;
/**
 * Does nothing until the final tune has been started; from then on it holds the function that
 * stops it.
 */
let hushFinal = () => {};

export const { setVolume } = audio;

function followLoops() {
  if (!last) return;
  const { phase, betDeadline } = last;
  const ticks = phase === 'question' && betDeadline;
  if (ticks) clock.on();
  else clock.off();
  // While the clock ticks, its own level replaces the ducked one, so the two reductions are not
  // multiplied.
  const level = ticks ? UNDER_CLOCK : MUSIC_LEVEL * (ducking ? DUCKED : 1);
  if (last.music && phase !== 'idle' && phase !== 'final') music.on(level);
  else music.off();
}

/**
 * Only sets the flag and its timer. The lowering itself happens when followLoops runs at the end
 * of the same sounds call. A new call replaces the running timer.
 */
function duck(ms: number) {
  clearTimeout(ducking);
  ducking = setTimeout(() => {
    // Cleared first, because followLoops takes a set timer to mean that the music is still
    // lowered.
    ducking = undefined;
    // During a host's sound the loops are left alone; the timer in interrupt brings them back.
    if (!interrupted) followLoops();
  }, ms + 50);
}

function sceneSound({ phase, reveal }: ZgodnoscStatePayload) {
  // Stops the final tune when the scene changes, for instance when a new game begins.
  hushFinal();
  if (phase === 'lobby') audio.play('/uploads/sfx/win_2.mp3', 0.7);
  if (phase === 'final') hushFinal = audio.play('/uploads/sfx/podjum.mp3', 0.9);
  if (phase === 'question') {
    audio.play('/uploads/sfx/question_open.mp3', 0.85);
    duck(1800);
  }
  if (!reveal) return;
  if (reveal.match) audio.play('/uploads/sfx/correct_answer.mp3', 0.95);
  else audio.play('/familiada/sounds/bad.mp3', 0.8);
  duck(3200);
}

function answerCues({ answered, teams }: ZgodnoscStatePayload) {
  // Answers in the previous state count only if it was also in the question phase; those from a
  // reveal belong to an earlier question.
  const fresh = ROLES.filter(
    (role) => answered[role] && !(last?.phase === 'question' && last.answered[role]),
  );
  // Strona wczytana w środku pytania nie odgrywa odpowiedzi, które już padły.
  if (last) audio.synth(fresh.flatMap(() => CUES.lock));
  // Requiring a fresh answer keeps later states, such as one caused by a bet, from repeating the
  // swell.
  if (fresh.length > 0 && answered.groom && answered.bride)
    setTimeout(audio.synth, SWELL_AFTER_MS, CUES.swell);
  const hadBet = new Set(last?.teams.filter(({ betDone }) => betDone).map(({ id }) => id));
  // One cue is played even if several teams' bets arrive in the same state.
  if (teams.some(({ id, betDone }) => betDone && !hadBet.has(id))) audio.synth(CUES.bet);
}

export function sounds(state: ZgodnoscStatePayload, isNewScene: boolean): void {
  const waiting = state.phase === 'lobby' || state.phase === 'idle';
  if (isNewScene) sceneSound(state);
  if (state.phase === 'question') answerCues(state);
  // Plays only when the number of teams grows while waiting; a team leaving, or the first state
  // after loading, is silent.
  if (waiting && last && state.teams.length > last.teams.length) audio.join(0.6);
  last = state;
  followLoops();
}

/** Dźwięk prowadzącego gra w ciszy. */
export function interrupt(url: string, ms: number): void {
  clock.off();
  music.off();
  audio.play(url, 1);
  // If a second sound comes before the first has ended, its full time counts and the earlier timer
  // cannot bring the music back too soon.
  clearTimeout(interrupted);
  interrupted = setTimeout(() => {
    interrupted = undefined;
    followLoops();
  }, ms);
}
