/**
 * Turns spectrum bytes into one bass level, and a series of such levels into a logo scale that
 * jumps on a beat and sinks back.
 */
const SCALE_MIN = 1;
const SCALE_MAX = 1.38;
const SPL_MIN = 18;
const MIN_DELTA = 10;
const BEAT_HOLD_MS = 380;
const BEAT_DECAY = 0.965;
const SMOOTH_UP = 0.55;
const SMOOTH_DOWN = 0.28;

/** Basy 35–180 Hz z widma w bajtach, 0..255. */
export function readBassLevel(spectrum: Uint8Array, sampleRate: number): number {
  const binOf = (hz: number) => (hz * spectrum.length * 2) / sampleRate;
  // Bin 0 is skipped because it holds the constant offset. With 1024 bins at 48000 Hz this takes
  // bins 1 to 8.
  const bins = spectrum.subarray(Math.max(1, Math.floor(binOf(35))), Math.ceil(binOf(180)) + 1);
  if (bins.length === 0) return 0;
  return Math.max(0.65 * Math.max(...bins), bins.reduce((sum, bin) => sum + bin, 0) / bins.length);
}

/** Skala logo, klatka po klatce: podskakuje przy uderzeniu, ale nie od równego buczenia. */
export function createPulse(): (bass: number, now: number) => number {
  let scale = SCALE_MIN;
  let threshold = 28;
  let recentMinimum = 255;
  let beatAt = 0;
  return (bass, now) => {
    // The floor drops at once but climbs slowly, so a steady hum closes the gap that a beat needs.
    recentMinimum = bass < recentMinimum ? bass : 0.992 * recentMinimum + 0.008 * bass;
    threshold = Math.max(threshold * BEAT_DECAY, SPL_MIN);
    const beat = now - beatAt >= BEAT_HOLD_MS && bass > threshold && bass - recentMinimum >= MIN_DELTA;
    if (beat) {
      threshold = bass;
      beatAt = now;
    }
    const target = beat ? SCALE_MAX : SCALE_MIN;
    // The target is high for one frame only: from 1 the scale goes to 1.209, then about 1.15.
    scale += (target - scale) * (target > scale ? SMOOTH_UP : SMOOTH_DOWN);
    return scale;
  };
}
