import { clamp } from '../../core/common/numbers.ts';

/**
 * Odliczanie zgodne z serwerem, choć zegar tego urządzenia chodzi inaczej. Serwer podaje całe sekundy,
 * które zostały; każda wiadomość zawęża chwilę końca, a liczba na ekranie nigdy nie skacze w górę.
 */
export interface Countdown {
  /** `key` mówi, co się odlicza; nowe odliczanie zaczyna się od nowa. */
  sync(key: string, timeLeft: number): void;
  /** Sekundy do końca, z ułamkiem. */
  left(): number;
}

export function createCountdown(now: () => number = () => performance.now()): Countdown {
  let current: string | undefined;
  let endsAt = 0;
  return {
    sync(key, timeLeft) {
      const latest = now() + timeLeft * 1000;
      endsAt = key === current ? clamp(endsAt, latest - 1000, latest) : latest;
      current = key;
    },
    left: () => Math.max(0, (endsAt - now()) / 1000),
  };
}
