/*
 * Works out how much louder or quieter a sound should play so that its peak lands near a common
 * target. A request for a gain looks first in the in-memory map, then measures the file by
 * fetching and decoding it, and finally saves the result for later page loads. Whatever can't be
 * measured plays at gain 1. The functions are also put on window for scripts that don't import
 * them.
 */
import { isDesktopWindow } from '../../core/common/desktop-token.ts';
import { clamp } from '../../core/common/numbers.ts';
import { clampDigitalOutputLinear, DIGITAL_OUTPUT_LINEAR_CAP } from '../../core/common/output-cap.ts';
import { readRecord } from '../../core/common/read.ts';
import { memory } from './memory.ts';

export { clampDigitalOutputLinear, DIGITAL_OUTPUT_LINEAR_CAP };

const TARGET_PEAK = 0.8;
const MIN_GAIN = 0.3;
const MAX_GAIN = 2.5;
const CACHE_KEY = 'tramvela_audio_normalize';

type Gains = Record<string, number>;

let gains: Gains | undefined;

const storedGains = () => (readRecord(memory.readJson(CACHE_KEY)) ?? {}) as Gains;

function store(next: Gains) {
  gains = next;
  memory.writeJson(CACHE_KEY, next);
}

/**
 * Makes a path and its full address share one entry: "/pol.wav" and origin + "/pol.wav" are the
 * same key.
 */
const fullAddress = (url: string) => (url.startsWith('/') ? location.origin + url : url);

/** Własne dźwięki programu mają już swoją głośność: morze ma być cichsze od efektów. */
const isLevelled = (address: string) => isOwnFile(address) && address.includes('/uploads/sfx/');

/**
 * Storage is read once, on the first lookup; after that the map in memory answers. A stored value
 * that isn't a number counts as not measured.
 */
function cachedGain(address: string): number | undefined {
  if (isLevelled(address)) return 1;
  gains ??= storedGains();
  const gain = gains[address];
  return typeof gain === 'number' ? gain : undefined;
}

/** W oknach programu dekodowanie dźwięku zamyka stronę. */
const canDecode = () => !isDesktopWindow(navigator.userAgent);

const isOwnFile = (address: string) =>
  [location.origin, 'http://127.0.0.1', 'http://localhost'].some((origin) => address.startsWith(origin));

export function analyzePeak(sound: AudioBuffer): number {
  let peak = 0;
  for (let channel = 0; channel < sound.numberOfChannels; channel++) {
    for (const sample of sound.getChannelData(channel)) peak = Math.max(peak, Math.abs(sample));
  }
  return peak;
}

export function computeGain(peak?: number): number {
  // Silence or a missing peak keeps gain 1, which also avoids dividing by zero.
  if (!peak || peak < 0.0001) return 1;
  // A peak of 0.5 gives 1.6; a peak of 0.1 would give 8 and is held at 2.5.
  return clamp(TARGET_PEAK / peak, MIN_GAIN, MAX_GAIN);
}

async function measure(address: string): Promise<number> {
  const reply = await fetch(address);
  // Keeps an error page from reaching the decoder; the caller turns the exception into gain 1.
  if (!reply.ok) throw new Error(`HTTP ${reply.status}`);
  // Kontekst bez wyjścia dźwięku nie czeka na pierwsze dotknięcie strony.
  const decoder = new OfflineAudioContext(1, 1, 44_100);
  return computeGain(analyzePeak(await decoder.decodeAudioData(await reply.arrayBuffer())));
}

/** Wyrównuje efekty i muzykę z plików serwera; każdy plik mierzy raz na przeglądarkę. */
export const AudioNormalize = {
  analyzePeak,
  computeGain,

  async getNormalizedGainForUrl(url: unknown): Promise<number> {
    if (typeof url !== 'string' || !url) return 1;
    const address = fullAddress(url);
    const cached = cachedGain(address);
    if (cached !== undefined) return cached;
    if (!isOwnFile(address) || !canDecode()) return 1;
    try {
      const gain = await measure(address);
      // Obok grają inne ramki telewizora i dopisują do tej samej pamięci.
      store({ ...storedGains(), ...gains, [address]: gain });
      return gain;
    } catch {
      // The failure isn't stored, so the next call for this address tries to measure again.
      return 1;
    }
  },

  // Answers at once and never starts a measurement; an unknown or non-text address gives 1.
  getCachedGain: (url: unknown): number => (typeof url === 'string' && cachedGain(fullAddress(url))) || 1,

  clearCache: (): void => store({}),
};

declare global {
  interface Window {
    AudioNormalize?: typeof AudioNormalize;
    clampDigitalOutputLinear?: typeof clampDigitalOutputLinear;
    DIGITAL_OUTPUT_LINEAR_CAP?: number;
  }
}

Object.assign(window, { AudioNormalize, clampDigitalOutputLinear, DIGITAL_OUTPUT_LINEAR_CAP });
