import { isHeard } from '../../../../ui/web/on-tv.ts';

/** Efekty gier w statki powstają na miejscu: brzmią w chwili strzału, bez czekania na plik. */

let context: AudioContext | undefined;

function wake(): AudioContext {
  context ??= new AudioContext();
  // Po blokadzie ekranu albo rozmowie iPhone zostawia stan „interrupted” i czeka na kolejne dotknięcie.
  if (context.state !== 'running') void context.resume();
  return context;
}

/** Gra toczy się dalej także na urządzeniu, które nie umie zagrać. */
const sound =
  (make: (audio: AudioContext, volume: number) => void) =>
  (volume = 1) => {
    try {
      if (volume > 0 && isHeard()) make(wake(), volume);
    } catch (error) {
      console.warn('Dźwięk nie zagrał:', error);
    }
  };

export function wakeSoundOnTouch(): void {
  const wakeOnly = sound(() => undefined);
  for (const event of ['click', 'touchend']) addEventListener(event, () => wakeOnly());
}

/** Wartość na początku, wartość na końcu i sekundy między nimi. */
type Slide = [from: number, to: number, seconds: number];

function slide(param: AudioParam, at: number, [from, to, seconds]: Slide) {
  param.setValueAtTime(from, at).exponentialRampToValueAtTime(to, at + seconds);
}

function play(source: AudioScheduledSourceNode, through: AudioNode, at: number, seconds: number): AudioParam {
  const gain = source.context.createGain();
  through.connect(gain).connect(source.context.destination);
  source.start(at);
  source.stop(at + seconds);
  return gain.gain;
}

const glide = (type: OscillatorType, pitch: Slide, gain: number, fade: number, seconds: number) =>
  sound((audio, volume) => {
    const tone = new OscillatorNode(audio, { type });
    slide(tone.frequency, audio.currentTime, pitch);
    slide(play(tone, tone, audio.currentTime, seconds), audio.currentTime, [gain * volume, 0.001, fade]);
  });

interface Noise {
  seconds: number;
  gain: number;
  /** Im większa potęga, tym szybciej szum gaśnie. */
  decay: number;
  filter: BiquadFilterOptions;
  sweep?: Slide;
  ripple?: number;
}

const noise = ({ seconds, gain, decay, filter, sweep, ripple }: Noise) =>
  sound((audio, volume) => {
    const buffer = audio.createBuffer(1, Math.round(audio.sampleRate * seconds), audio.sampleRate);
    const samples = buffer.getChannelData(0);
    for (let i = 0; i < samples.length; i++) {
      const envelope = (1 - i / samples.length) ** decay * (ripple ? Math.sin(ripple * i) : 1);
      samples[i] = (Math.random() * 2 - 1) * envelope;
    }
    const source = new AudioBufferSourceNode(audio, { buffer });
    const colour = new BiquadFilterNode(audio, filter);
    source.connect(colour);
    if (sweep) slide(colour.frequency, audio.currentTime, sweep);
    slide(play(source, colour, audio.currentTime, seconds), audio.currentTime, [
      gain * volume,
      0.001,
      seconds,
    ]);
  });

/** Czasy w sekundach od początku każdej nuty. */
type Note = Record<'step' | 'gain' | 'attack' | 'hold' | 'fade' | 'seconds', number>;

const tune = (type: OscillatorType, pitches: number[], { step, gain, attack, hold, fade, seconds }: Note) =>
  sound((audio, volume) => {
    for (const [index, frequency] of pitches.entries()) {
      const at = audio.currentTime + index * step;
      const tone = new OscillatorNode(audio, { type, frequency });
      const level = play(tone, tone, at, seconds);
      level.setValueAtTime(0, at).linearRampToValueAtTime(gain * volume, at + attack);
      slide(level, at + hold, [gain * volume, 0.001, fade - hold]);
    }
  });

export const playPadFire = glide('sawtooth', [100, 35, 0.28], 0.22, 0.32, 0.35);
export const playPadHit = noise({
  seconds: 0.5,
  gain: 0.6,
  decay: 0.6,
  filter: { type: 'lowpass', frequency: 280 },
});
export const playPadMiss = glide('sine', [380, 140, 0.4], 0.13, 0.45, 0.5);

export const playSonar = glide('sine', [900, 400, 0.35], 0.18, 0.4, 0.4);
export const playAimLock = tune('sine', [500, 750], {
  step: 0.1,
  gain: 0.2,
  attack: 0.03,
  hold: 0.03,
  fade: 0.18,
  seconds: 0.2,
});
export const playWhoosh = noise({
  seconds: 0.4,
  gain: 0.6,
  decay: 1.5,
  filter: { type: 'bandpass', Q: 0.5 },
  sweep: [2000, 200, 0.35],
});
export const playExplosion = noise({
  seconds: 1.2,
  gain: 0.9,
  decay: 0.5,
  filter: { type: 'lowpass', frequency: 350 },
});
export const playSplash = noise({
  seconds: 0.7,
  gain: 0.35,
  decay: 1.2,
  ripple: 0.02,
  filter: { type: 'highpass', frequency: 800 },
});
export const playVictory = tune('triangle', [523, 659, 784, 1047], {
  step: 0.22,
  gain: 0.3,
  attack: 0.05,
  hold: 0.15,
  fade: 0.45,
  seconds: 0.5,
});
