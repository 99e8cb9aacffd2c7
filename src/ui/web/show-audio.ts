/*
 * Plays a show's sound from two sources: audio elements for files, and a Web Audio graph for tones
 * computed on the spot. One master volume, held in the closure, multiplies each sound's own level.
 * Loops follow later changes to it, while effects and tones keep the volume they started with.
 * Effect elements join the page to play and leave it when they end, fail or finish fading.
 */
import { clamp01 } from '../../core/common/numbers.ts';
import { attempt } from './attempt.ts';
import { isHeard } from './on-tv.ts';

export interface Tone {
  hertz: number;
  /** Dokąd ton zjeżdża. */
  endHertz?: number;
  at?: number;
  seconds: number;
  level: number;
  /** `noise`: szum przez filtr, którego środek stoi na `hertz`. */
  wave?: OscillatorType | 'noise';
}

export interface Loop {
  /** Bez `level` zostaje poprzednia głośność. Pętla, która już gra, tylko ją zmienia. */
  on(level?: number): void;
  off(): void;
}

/** Dźwięk teleturnieju: efekty nakładają się na siebie, pętle i tony grają pod nimi. */
export interface ShowAudio {
  setVolume(volume: unknown): void;
  /** Oddaje to, czym się ten efekt ścisza: długa fanfara nie może grać pod następną sceną. */
  play(file: string, level?: number): () => void;
  /** Fanfara zapisów; kto dołącza, póki gra, mieści się w niej. */
  join(level: number): void;
  loop(file: string, level: number, options?: { rewinds: boolean }): Loop;
  synth(tones: readonly Tone[]): void;
}

/**
 * An exponential ramp can't reach zero, so this stands in for silence.
 */
const SILENT = 0.0001;
const FADE_MS = 500;
const FADE_STEPS = 10;

/** Brak pliku albo zgody przeglądarki to cisza, a nie koniec gry. */
const start = (audio: HTMLAudioElement) => void audio.play().catch(() => undefined);

function fadeOut(audio: HTMLAudioElement) {
  // A tenth of the starting volume goes every 50 ms: from 0.8, each step takes 0.08.
  const step = audio.volume / FADE_STEPS;
  const fade = setInterval(() => {
    audio.volume = clamp01(audio.volume - step);
    // Half a step of slack absorbs rounding error. At volume 0 the step is 0 too, so the first
    // tick ends the fade.
    if (audio.volume > step / 2) return;
    clearInterval(fade);
    audio.pause();
    audio.remove();
  }, FADE_MS / FADE_STEPS);
}

/**
 * `source` is what gets started and stopped; `pitched` carries the frequency and leads to the
 * output. An oscillator is both, while noise needs a filter behind it.
 */
function voice(context: AudioContext, wave: OscillatorType | 'noise') {
  if (wave !== 'noise') {
    const oscillator = new OscillatorNode(context, { type: wave });
    return { source: oscillator, pitched: oscillator, attack: 0.01 };
  }
  // One second of mono noise is enough, because the source loops it for longer tones.
  const buffer = context.createBuffer(1, context.sampleRate, context.sampleRate);
  buffer.copyToChannel(
    new Float32Array(buffer.length).map(() => Math.random() * 2 - 1),
    0,
  );
  const source = new AudioBufferSourceNode(context, { buffer, loop: true });
  const filter = new BiquadFilterNode(context, { type: 'bandpass' });
  source.connect(filter);
  return { source, pitched: filter, attack: 0.05 };
}

export function createShowAudio(): ShowAudio {
  const followers: (() => void)[] = [];
  let volume = 1;
  let context: AudioContext | undefined;
  let joining: HTMLAudioElement | undefined;

  function effect(file: string, level: number) {
    const audio = Object.assign(new Audio(file), { volume: clamp01(volume * level) });
    for (const end of ['ended', 'error']) audio.addEventListener(end, () => audio.remove());
    start(document.body.appendChild(audio));
    return audio;
  }

  function loop(file: string, firstLevel: number, options?: { rewinds: boolean }): Loop {
    const audio = Object.assign(new Audio(), { loop: true, preload: 'auto' });
    // W stronie, bo tam szuka dźwięków telewizor, gdy ucisza ramkę.
    document.body.append(audio);
    let ownLevel = firstLevel;
    const follow = () => {
      audio.volume = clamp01(volume * ownLevel);
    };
    followers.push(follow);
    return {
      on(level = ownLevel) {
        ownLevel = level;
        follow();
        // After a load error the loop stays silent and isn't tried again.
        if (audio.error || !audio.paused) return;
        // The address is set on first use, so an unused loop downloads nothing.
        if (!audio.src) audio.src = file;
        if (options?.rewinds) audio.currentTime = 0;
        start(audio);
      },
      off: () => audio.pause(),
    };
  }

  function sound({ hertz, endHertz, at = 0, seconds, level, wave = 'sine' }: Tone) {
    // One context, made at the first tone, serves all later ones.
    context ??= new AudioContext();
    if (context.state === 'suspended') void context.resume();
    const from = context.currentTime + at;
    const { source, pitched, attack } = voice(context, wave);
    const envelope = new GainNode(context, { gain: SILENT });
    pitched.frequency.setValueAtTime(hertz, from);
    if (endHertz) pitched.frequency.exponentialRampToValueAtTime(endHertz, from + seconds);
    envelope.gain.setValueAtTime(SILENT, from);
    // Level 0.5 at volume 0.4 peaks at 0.2, then decays until the tone's end.
    envelope.gain.linearRampToValueAtTime(level * volume, from + attack);
    envelope.gain.exponentialRampToValueAtTime(SILENT, from + seconds);
    pitched.connect(envelope).connect(context.destination);
    source.start(from);
    // The short tail lets the envelope finish before the source is cut.
    source.stop(from + seconds + 0.05);
  }

  return {
    setVolume(given) {
      // `Number.isFinite` doesn't convert, so even the string "0.5" gives full volume.
      volume = Number.isFinite(given) ? clamp01(Number(given)) : 1;
      for (const follow of followers) follow();
    },
    play(file, level = 0.9) {
      const audio = effect(file, level);
      return () => fadeOut(audio);
    },
    join(level) {
      // `play()` clears `paused` at once, so a second call right after the first starts nothing.
      // An ended or refused fanfare is paused again, and the next call starts a new one.
      const sounding = joining && !joining.paused && !joining.error;
      if (!sounding) joining = effect('/uploads/sfx/win_1.mp3', level);
    },
    loop,
    synth(tones) {
      if (volume > 0 && isHeard()) attempt(() => tones.forEach(sound));
    },
  };
}
