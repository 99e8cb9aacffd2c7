/*
 * Rates a connection from reply times and lost replies, giving 0 to 5 stars with a matching title
 * and advice. A finished series goes through summarizePing in one step. For live readings
 * createSignalTracker keeps a short window, smooths the median and moves the stars gradually. Both
 * share the same filtering, median and star thresholds.
 */
import { clamp } from '../../core/common/numbers.ts';

/** Jak dobrze urządzenie słyszy komputer z programem: czasy odpowiedzi zamienione w gwiazdki i radę. */

export interface PingVerdict {
  level: 'ok' | 'notice' | 'warn';
  title: string;
  message: string;
}

export interface PingSummary extends PingVerdict {
  stars: number;
  medianMs: number | null;
  minMs: number | null;
  maxMs: number | null;
  /**
   * Standard deviation of the answers in summarizePing; the tracker does not compute it and
   * reports 0.
   */
  jitterMs: number;
  lost: number;
  attempted: number;
  /** Od najszybszej odpowiedzi. */
  samples: number[];
}

export interface SignalTracker {
  /** Czas odpowiedzi w ms albo `null`, gdy nie przyszła. */
  push(ms: number | null): PingSummary;
  reset(): void;
}

/**
 * The index is the number of stars, so the order matters and there must be an entry for each value
 * from 0 to 5.
 */
const VERDICTS: readonly PingVerdict[] = [
  {
    level: 'warn',
    title: 'Brak połączenia',
    message: 'Telefon nie doszedł do Quizu. Ta sama sieć Wi‑Fi, wyłączona izolacja klientów w routerze.',
  },
  {
    level: 'warn',
    title: 'Bardzo słaby zasięg',
    message: 'Połączenie ledwo działa. Zmień miejsce na sali albo kanał w routerze (1 / 6 / 11).',
  },
  {
    level: 'warn',
    title: 'Słaby zasięg',
    message: 'Telefony mogą się zacinać. Podejdź bliżej routera albo zmień kanał Wi‑Fi.',
  },
  {
    level: 'notice',
    title: 'Średni zasięg',
    message: 'Działa, ale sieć jest już obciążona. Podejdź bliżej routera albo zmień kanał 1 / 6 / 11.',
  },
  {
    level: 'ok',
    title: 'Dobry zasięg',
    message: 'Połączenie z komputerem jest w porządku. Możesz grać.',
  },
  {
    level: 'ok',
    title: 'Świetny zasięg',
    message:
      'Przy routerze / w dobrym miejscu. Tani domowy sprzęt tak właśnie wygląda — quiz z telefonów powinien iść płynnie.',
  },
];

/**
 * NaN becomes 0 here, so the result can index VERDICTS.
 */
export const wholeStars = (stars: number): number => clamp(Math.round(stars) || 0, 0, 5);

export const starCopy = (stars: number): PingVerdict => VERDICTS[wholeStars(stars)] as PingVerdict;

/**
 * Loss is a fraction, not a percentage. The checks run from worst to best, so heavy loss caps a
 * fast connection: 20 ms with 0.3 lost gives 2 stars.
 */
export function starsFromMedian(median: number | null, lossRate: number): number {
  const loss = Number.isNaN(lossRate) ? 0 : lossRate;
  // No time is known yet: half or more lost means no connection, less leaves one star.
  if (median === null) return loss >= 0.5 ? 0 : 1;
  if (loss >= 0.5 || median >= 450) return 1;
  if (loss >= 0.3 || median >= 300) return 2;
  if (median >= 200) return 3;
  return median >= 110 ? 4 : 5;
}

/**
 * Filtering makes a new array, so the sort leaves the caller's order alone. Callers rely on the
 * ascending result for the median, minimum and maximum.
 */
const answered = (times: readonly (number | null)[]): number[] =>
  times
    .filter((ms): ms is number => typeof ms === 'number' && Number.isFinite(ms) && ms >= 0)
    .sort((a, b) => a - b);

function medianOf(sorted: readonly number[]): number | null {
  const upper = sorted[Math.floor(sorted.length / 2)];
  if (upper === undefined) return null;
  if (sorted.length % 2 === 1) return upper;
  // An even count averages the middle pair: 20, 30, 40, 1000 gives (30 + 40) / 2 = 35.
  return Math.round(((sorted[sorted.length / 2 - 1] as number) + upper) / 2);
}

const rounded = (ms: number | null | undefined) => (typeof ms === 'number' ? Math.round(ms) : null);

/**
 * Sample standard deviation, dividing by n − 1, which is why fewer than two times return 0 early.
 */
function spread(times: readonly number[]): number {
  if (times.length < 2) return 0;
  const mean = times.reduce((sum, ms) => sum + ms, 0) / times.length;
  const squares = times.reduce((sum, ms) => sum + (ms - mean) ** 2, 0);
  return Math.round(Math.sqrt(squares / (times.length - 1)));
}

export function summarizePing(times: readonly number[], lostCount = 0, attemptedCount = 0): PingSummary {
  const samples = answered(times);
  // A lostCount of 0 counts as not given, and the loss is then worked out from the attempts: 4
  // attempts with 3 valid answers give 1.
  const lost = lostCount || Math.max(0, attemptedCount - samples.length);
  const attempted = attemptedCount || samples.length + lost;
  const medianMs = rounded(medianOf(samples));
  // With no attempts the loss is taken as 1, so an empty series gets 0 stars instead of dividing
  // by zero.
  const stars = starsFromMedian(medianMs, attempted ? lost / attempted : 1);
  return {
    ...starCopy(stars),
    stars,
    medianMs,
    minMs: rounded(samples[0]),
    maxMs: rounded(samples[samples.length - 1]),
    jitterMs: spread(samples),
    lost,
    attempted,
    samples: samples.map(Math.round),
  };
}

const WINDOW = 10;
/** Tyle zgodnych odczytów z rzędu przesuwa gwiazdki o jedną: nie skaczą przy każdym potknięciu sieci. */
const AGREEING = 2;

/**
 * The state lives in this closure, so each tracker follows one connection independently.
 */
export function createSignalTracker(): SignalTracker {
  let readings: (number | null)[] = [];
  let smoothed: number | null = null;
  let shown: number | undefined;
  let pending: number | undefined;
  let agreed = 0;

  // Moves the shown stars towards the raw rating. The first rating is taken at once, and a rating
  // equal to the shown one cancels any pending change.
  function follow(raw: number) {
    if (shown === undefined || raw === shown) {
      shown = raw;
      pending = undefined;
      agreed = 0;
      return;
    }
    // A different rating restarts the count at 1, so only consecutive equal ratings add up.
    agreed = raw === pending ? agreed + 1 : 1;
    pending = raw;
    if (agreed < AGREEING) return;
    shown += Math.sign(raw - shown);
    // The count restarts after each step while pending stays, so going from 5 to 3 takes four
    // readings of 3.
    agreed = 0;
  }

  return {
    push(ms) {
      readings = [...readings, ms].slice(-WINDOW);
      const samples = answered(readings);
      const lost = readings.length - samples.length;
      // From five answers on, the slowest is left out so that one late reply does not shift the
      // median; with fewer, too little would remain.
      const typical = medianOf(samples.length >= 5 ? samples.slice(0, -1) : samples);
      // The new median weighs 30%: 20 followed by 135 gives 0.7 × 20 + 0.3 × 135 = 54.5. Without
      // any answer in the window the old value stays.
      if (typical !== null) smoothed = smoothed === null ? typical : 0.7 * smoothed + 0.3 * typical;
      follow(starsFromMedian(smoothed, lost / readings.length));
      const stars = shown ?? 0;
      // The stars come from the smoothed time, while medianMs is the current window's median, so
      // the two can briefly disagree.
      return {
        ...starCopy(stars),
        stars,
        medianMs: rounded(typical),
        minMs: rounded(samples[0]),
        maxMs: rounded(samples[samples.length - 1]),
        jitterMs: 0,
        lost,
        attempted: readings.length,
        samples: samples.map(Math.round),
      };
    },
    // Clears the smoothed time as well as the window, so the next reading sets the stars directly.
    reset() {
      readings = [];
      smoothed = null;
      shown = undefined;
      pending = undefined;
      agreed = 0;
    },
  };
}
