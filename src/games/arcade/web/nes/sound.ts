/**
 * Carries stereo samples from the emulator to the speakers through a ring buffer. push fills the
 * ring, the audio callback drains it in blocks, and both share read and count. set controls the
 * volume and opens the audio output at the first audible level; until then push drops what it
 * gets.
 */
export const SAMPLE_RATE = 48_000;
const SAMPLE_CAP = 8192;
const BLOCK = 2048;

export interface NesSound {
  readonly muted: boolean;
  set(level: { volume: unknown; muted: unknown }): void;
  push(left: number, right: number): void;
}

/** Próbki emulatora czekają w pierścieniu; gdy jest ich za dużo, przepadają najstarsze. */
export function createSound(): NesSound {
  const lefts = new Float32Array(SAMPLE_CAP);
  const rights = new Float32Array(SAMPLE_CAP);
  let read = 0;
  let count = 0;
  let loudness = 0;
  let muted = true;
  let output: GainNode | undefined;

  function skip() {
    read = (read + 1) % SAMPLE_CAP;
    count--;
  }

  function open(): GainNode {
    const audio = new AudioContext({ sampleRate: SAMPLE_RATE });
    // Nowszy AudioWorklet działa tylko po HTTPS.
    const processor = audio.createScriptProcessor(BLOCK, 0, 2);
    processor.onaudioprocess = ({ outputBuffer }) => {
      const left = outputBuffer.getChannelData(0).fill(0);
      const right = outputBuffer.getChannelData(1).fill(0);
      // When the ring runs dry early, the rest of the block stays at the zeros filled in above,
      // which is silence.
      for (let at = 0; at < BLOCK && count > 0; at++, skip()) {
        left[at] = lefts[read] ?? 0;
        right[at] = rights[read] ?? 0;
      }
    };
    // Zwykła przeglądarka puszcza dźwięk dopiero po pierwszym klawiszu.
    addEventListener('keydown', () => void audio.resume());
    const gain = audio.createGain();
    processor.connect(gain).connect(audio.destination);
    return gain;
  }

  return {
    get muted() {
      return muted;
    },
    set(level) {
      muted = Boolean(level.muted);
      // Values that are not numbers and negative ones both end up as 0.
      loudness = muted ? 0 : Math.max(0, Number(level.volume) || 0);
      if (loudness > 0) output ??= open();
      if (output) output.gain.value = loudness;
    },
    push(left, right) {
      if (loudness === 0) return;
      if (count === SAMPLE_CAP) skip();
      // With read at 8190 and count 3, the slot is 8193 % 8192 = 1.
      const write = (read + count++) % SAMPLE_CAP;
      lefts[write] = left;
      rights[write] = right;
    },
  };
}
