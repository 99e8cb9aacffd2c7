/** Zamienia różnicę między stanami na dźwięk: każdy krok pamięta, co widział ostatnio. */
import type { OnoPublicState } from '../../common/couple-view.ts';
import type { Lifeline } from '../../common/lifelines.ts';
import type { MilmPublicState } from '../../common/multi-view.ts';
import { isOver } from '../../common/solo.ts';
import type { MilionerzyPublicState } from '../../common/solo-view.ts';
import type { Audio2 } from './audio.ts';

/**
 * Gap between the `correct` effect and the winning fanfare on victory.
 */
const FANFARE_DELAY_MS = 1200;

export const createSoundSteps = (audio: Audio2, serverNow: () => number) => ({
  soundSolo: soloStep(audio, serverNow),
  soundMulti: multiStep(audio),
  soundOno: coupleStep(audio),
});

/** Chwile, które we wszystkich trzech grach brzmią tak samo. */
function cuesOf(audio: Audio2) {
  // The common background: no ticking and quiet music. Questions, verdicts and finished calls
  // return to it.
  const calm = () => {
    audio.clock(false);
    audio.music(true, 0.3);
  };
  // Loops are stopped before the effect is played, so it sounds without music or ticking under it.
  const ending = (effect: Parameters<Audio2['play']>[0]) => {
    audio.stopAll();
    audio.play(effect);
  };
  return {
    calm,
    ending,
    idle: () => audio.stopAll(),
    lobby() {
      // Zapisy mogą ruszyć w środku pytania na fotelu, gdy tyka jego zegar.
      audio.clock(false);
      audio.music(true, 0.35);
    },
    intro() {
      audio.clock(false);
      audio.music(true, 0.35);
      audio.join(0.8);
    },
    question() {
      calm();
      audio.play('question');
    },
    verdict(right: boolean) {
      calm();
      audio.play(right ? 'correct' : 'wrong');
    },
    final: () => ending('win'),
  };
}

/**
 * The memory starts at `idle`, so a first state in that phase is silent, while a page opened in
 * the middle of a question plays that phase's cue.
 */
function soloStep(audio: Audio2, serverNow: () => number) {
  const cues = cuesOf(audio);
  let heard = { phase: 'idle', lifelines: [] as Lifeline[], calling: false };

  // Method names are the phase names, because the step looks the cue up by `phase`. A new phase
  // needs a method here or among the shared cues.
  const phaseCues = ({ lastResult, prize }: MilionerzyPublicState) => ({
    ...cues,
    answering() {
      audio.synth('answers');
      audio.music(true, 0.3);
    },
    confirm() {
      audio.synth('lock');
      audio.music(true, 0.12);
      audio.clock(true, 0.45);
    },
    reveal: () => cues.verdict(lastResult === 'correct'),
    // Without a wrong answer the prize decides: above zero sounds like a win, zero like walking
    // away.
    gameover() {
      if (lastResult === 'wrong') cues.ending('wrong');
      else cues.ending(prize > 0 ? 'win' : 'walk');
    },
    victory() {
      cues.ending('correct');
      setTimeout(() => audio.play('win'), FANFARE_DELAY_MS);
    },
    walkaway: () => cues.ending('walk'),
  });

  function lifelineCue(type: Lifeline) {
    if (type === 'phone') audio.synth('phone');
    else audio.play(type === 'fiftyFifty' ? 'fifty' : 'audience');
  }

  // Order matters: the phase cue sets the music first, then a starting call lowers it to 0.1 and
  // starts the clock. The other way round, entering `answering` would raise the music over the
  // call. `heard` is replaced last, so the comparisons above still see the previous state.
  return (state: MilionerzyPublicState) => {
    const { phase, lifelinesUsed } = state;
    const quiet = phase === 'idle' || isOver(phase);
    // Recomputed from time, so the same state can give a different answer later: with a deadline
    // of 30 000 it is true at 29 999 and false at 30 000.
    const calling = !quiet && state.phoneUntil > serverNow();
    if (phase !== heard.phase) phaseCues(state)[phase]();
    // Only lifelines missing from the previous list sound, so repeated states don't replay them.
    lifelinesUsed.filter((type) => !heard.lifelines.includes(type)).forEach(lifelineCue);
    if (calling && !heard.calling) {
      audio.music(true, 0.1);
      audio.clock(true, 0.55);
    }
    // In `confirm` the clock belongs to the phase and must not be stopped here. In idle and
    // finished phases `calm` would bring back music that their cues have just stopped.
    if (!calling && heard.calling && !quiet && phase !== 'confirm') cues.calm();
    heard = { phase, lifelines: lifelinesUsed, calling };
  };
}

function multiStep(audio: Audio2) {
  const cues = cuesOf(audio);
  let heard = { phase: 'idle', level: 0, players: 0 };

  const phaseCues = ({ answered, activeCount, players }: MilmPublicState) => ({
    ...cues,
    answers: () => audio.synth('answers'),
    // When everyone still active has answered, the brighter `answers` cue replaces `lock`; zero
    // answers out of zero players does not count.
    locked() {
      audio.clock(false);
      audio.synth(answered > 0 && answered === activeCount ? 'answers' : 'lock');
      audio.music(true, 0.15);
    },
    // One player with a correct or millionaire result is enough for the whole room to hear the
    // right-answer sound.
    reveal: () =>
      cues.verdict(players.some(({ result }) => result === 'correct' || result === 'millionaire')),
  });

  return (state: MilmPublicState) => {
    const { phase, level, players } = state;
    // Two questions can follow each other without another phase in between, so a new level also
    // triggers the question cue.
    if (phase !== heard.phase || (phase === 'question' && level !== heard.level)) phaseCues(state)[phase]();
    // Compares the number of players, so someone leaving, or a swap that keeps the count, makes no
    // sound.
    if (phase === 'lobby' && players.length > heard.players) audio.join(0.7);
    heard = { phase, level, players: players.length };
  };
}

function coupleStep(audio: Audio2) {
  const cues = cuesOf(audio);
  let heard = { phase: 'idle', number: 0, lifeline: '', step: '' };

  // `heard` still holds the previous lifeline here. When `mil` ends during a question the
  // background is restored; in another phase that phase's cue has already set the sound. Only
  // `mil` goes on to start the ticking.
  function lifelineCue(type: string, asking: boolean) {
    if (heard.lifeline === 'mil' && asking) cues.calm();
    if (type === 'shot') audio.play('fifty');
    if (type === 'aud') audio.play('audience');
    if (type !== 'mil') return;
    audio.synth('phone');
    audio.music(true, 0.1);
    audio.clock(true, 0.5);
  }

  return ({ phase, number, lifeline, reveal }: OnoPublicState) => {
    const phaseCues = { ...cues, reveal: () => cues.verdict(Boolean(reveal?.match)) };
    if (phase !== heard.phase || (phase === 'question' && number !== heard.number)) phaseCues[phase]();
    const type = lifeline?.type ?? '';
    if (type !== heard.lifeline) lifelineCue(type, phase === 'question');
    // The start time is part of the value, so the same step started again counts as new and is
    // announced once more.
    const step =
      lifeline?.type === 'aud' && lifeline.aud.step ? `${lifeline.aud.step}${lifeline.aud.startedAt}` : '';
    if (step && step !== heard.step) {
      // Miernik ma słyszeć salę, a nie nasze głośniki.
      audio.music(false);
      audio.synth('answers');
    }
    heard = { phase, number, lifeline: type, step };
  };
}
