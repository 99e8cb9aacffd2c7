/*
 * Synthesises the cabinet's sounds with Web Audio. The audio graph is built at the first sound
 * wanted while the volume is up, then reused, with voices feeding one master gain. One-off tones
 * schedule their whole envelope in advance and end by themselves, while loops stay in a map by id
 * and are retuned by repeated calls. Set changes volume and mute, and drops the loops when sound
 * goes off.
 */
import { clamp } from '../../../../core/common/numbers.ts';
import { attempt } from '../../../../ui/web/attempt.ts';
import {
  type Note,
  type RetroToneOptions,
  SOUNDS,
  type SoundName,
  type TuneOptions,
  tuneTones,
  type Wave,
} from '../../common/kit/sounds.ts';
import { flags } from './flags.ts';
import { onMessage } from './messages.ts';

interface Graph {
  audio: AudioContext;
  master: GainNode;
  noise: AudioBuffer;
}

interface Voice {
  source: AudioScheduledSourceNode;
  pitch: AudioParam;
  gain: GainNode;
}

/**
 * Stands in for silence, because an exponential ramp cannot reach zero.
 */
const QUIET = 0.0001;
const OFF = 0.001;

// Strona milczy, dopóki ramka wyżej nie poda głośności.
let volume = flags.sound ? 0.5 : 0;
let muted = !flags.sound;
let graph: Graph | undefined;
const loops = new Map<string, Voice & { glide: number }>();

const isOn = () => !muted && volume > OFF;
/**
 * Tops out at 0.35 to leave headroom for voices sounding together; volume 0.5 gives 0.175.
 */
const masterLevel = () => (isOn() ? Math.min(1, volume) * 0.35 : 0);

function makeGraph(): Graph {
  const audio = new AudioContext();
  const master = new GainNode(audio, { gain: masterLevel() });
  master
    .connect(new BiquadFilterNode(audio, { type: 'lowpass', frequency: 7000 }))
    .connect(audio.destination);
  // One second of mono noise, looped by the noise voices.
  const noise = audio.createBuffer(1, audio.sampleRate, audio.sampleRate);
  noise.copyToChannel(
    Float32Array.from({ length: noise.length }, () => Math.random() * 2 - 1),
    0,
  );
  return { audio, master, noise };
}

function openGraph(): Graph | undefined {
  // Gives nothing while sound is off, even if a graph exists, so callers must check the result.
  if (!isOn()) return undefined;
  graph ??= attempt(makeGraph);
  // Browsers keep audio suspended until the user acts, so resuming is tried at each sound.
  if (graph?.audio.state === 'suspended') void graph.audio.resume();
  return graph;
}

/**
 * Pitch is the oscillator's frequency or, for noise, that of its filter, so callers can sweep both
 * alike. The source is not started, and its gain is 0 until the caller schedules it.
 */
function voice({ audio, master, noise }: Graph, wave: Wave, filter: BiquadFilterOptions): Voice {
  const gain = new GainNode(audio, { gain: 0 });
  gain.connect(master);
  if (wave !== 'noise') {
    const source = new OscillatorNode(audio, { type: wave });
    source.connect(gain);
    return { source, pitch: source.frequency, gain };
  }
  const source = new AudioBufferSourceNode(audio, { buffer: noise, loop: true });
  const band = new BiquadFilterNode(audio, filter);
  source.connect(band).connect(gain);
  return { source, pitch: band.frequency, gain };
}

function tone(options: RetroToneOptions): void {
  const open = openGraph();
  if (!open) return;
  const {
    type = 'square',
    f1,
    dur = 0.1,
    vol = 0.5,
    hold = 0.5,
    delay = 0,
    filter = 'bandpass',
    q = 0.8,
  } = options;
  const isNoise = type === 'noise';
  const { source, pitch, gain } = voice(open, type, { type: filter, Q: q });
  const start = open.audio.currentTime + delay;
  // With the defaults the tone rises for 0.01 s, holds 0.5 until 0.05 s and dies away by 0.1 s.
  // Short tones rise within a fifth of their length.
  gain.gain
    .setValueAtTime(QUIET, start)
    .linearRampToValueAtTime(vol, start + Math.min(0.01, 0.2 * dur))
    .setValueAtTime(vol, start + hold * dur)
    .exponentialRampToValueAtTime(QUIET, start + dur);
  pitch.setValueAtTime(options.f ?? (isNoise ? 1000 : 440), start);
  // The floor keeps the target above zero, which an exponential ramp requires.
  if (f1 !== undefined) pitch.exponentialRampToValueAtTime(Math.max(isNoise ? 30 : 20, f1), start + dur);
  source.start(start);
  source.stop(start + dur + 0.02);
}

function stop(id: string): void {
  const running = loops.get(id);
  if (!running || !graph) return;
  // Forgotten at once, so the same id can start a new voice while the old one fades.
  loops.delete(id);
  running.gain.gain.setTargetAtTime(0, graph.audio.currentTime, 0.04);
  // Five time constants of the fade, by which under 1% of the level is left, so there is no click.
  running.source.stop(graph.audio.currentTime + 0.2);
}

function stopAll(): void {
  for (const id of [...loops.keys()]) stop(id);
}

/**
 * Meant to be called again with new values. The wave is fixed when the voice starts, and a later
 * level of 0 silences the loop but leaves it running until stop.
 */
function loop(id: string, kind: Wave, level: number, frequency?: number): void {
  const open = openGraph();
  if (!open) return;
  let running = loops.get(id);
  if (!running) {
    // A silent loop is not worth starting.
    if (level <= OFF) return;
    running = { ...voice(open, kind, { type: 'bandpass', Q: 0.7 }), glide: kind === 'noise' ? 0.05 : 0.03 };
    running.source.start();
    loops.set(id, running);
  }
  const now = open.audio.currentTime;
  running.gain.gain.setTargetAtTime(clamp(level, 0, 1) * 0.4, now, 0.05);
  // A missing or zero frequency leaves the pitch where it was.
  if (frequency) running.pitch.setTargetAtTime(frequency, now, running.glide);
}

function set(level: unknown, silenced: boolean): void {
  // Anything that is not a number counts as silence.
  volume = Number(level) || 0;
  muted = silenced;
  openGraph();
  // Uses the stored graph, not openGraph's result, which is undefined when sound has just been
  // turned off and the master still has to fade.
  graph?.master.gain.setTargetAtTime(masterLevel(), graph.audio.currentTime, 0.02);
  if (!isOn()) stopAll();
}

/** Dźwięki jak z ośmiobitowca, robione na żywo, bez plików. */
export const RetroSfx = {
  /** Dźwięk nigdy nie zatrzymuje gry. */
  play: (name: SoundName, argument?: number): void => attempt(() => SOUNDS[name](argument).forEach(tone)),
  tune: (notes: readonly Note[], options?: TuneOptions): void => tuneTones(notes, options).forEach(tone),
  tone,
  loop,
  stop,
  stopAll,
  set,
  get on(): boolean {
    return isOn();
  },
};

// Głośność przychodzi raz, zaraz po wczytaniu strony, więc słuchamy od pierwszej chwili.
if (!flags.demo) onMessage('retro-audio', (level) => set(level.volume, Boolean(level.muted)));
