export const clamp = (value: number, least: number, most: number): number =>
  Math.min(most, Math.max(least, value));

export const clamp01 = (value: number): number => clamp(value, 0, 1);
