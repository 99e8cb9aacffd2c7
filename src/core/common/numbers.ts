export const clamp = (value: number, least: number, most: number): number =>
  Math.min(most, Math.max(least, value));

/** Wpis listy zamkniętej w koło; `place` może wyjść poza nią w obie strony. */
export const aroundList = <T>(list: readonly T[], place: number): T | undefined =>
  list[((place % list.length) + list.length) % list.length];

export const clamp01 = (value: number): number => clamp(value, 0, 1);
