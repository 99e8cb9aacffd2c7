/**
 * Holds the prize ladder and the sums derived from it. Levels count from 1, while array positions
 * count from 0.
 */
export const MILIONERZY_LADDER_PL12: readonly number[] = [
  500, 1000, 2000, 5000, 10_000, 20_000, 40_000, 75_000, 125_000, 250_000, 500_000, 1_000_000,
];
/**
 * Levels, not array positions: 2 guarantees 1000 and 7 guarantees 40 000.
 */
export const MILIONERZY_CHECKPOINTS: readonly number[] = [2, 7];
/**
 * Has to equal the ladder's length, because prizes are capped with it.
 */
export const TOP_LEVEL = 12;
export const LEVELS = MILIONERZY_LADDER_PL12.map((_, index) => index + 1);

export const MILIONERZY_WRONG_MODES = ['end', 'stay', 'safe'] as const;
export type WrongMode = (typeof MILIONERZY_WRONG_MODES)[number];
export const readWrongMode = (value: unknown) => MILIONERZY_WRONG_MODES.find((mode) => mode === value);

/**
 * Levels above 12 get the top prize; level 0 falls outside the array and gives 0.
 */
export const milionerzyPrizeForLevel = (level: number): number =>
  MILIONERZY_LADDER_PL12[Math.min(level, TOP_LEVEL) - 1] ?? 0;

/** Szczebel gwarantowany, na który spada się po złej odpowiedzi na poziomie `level`; 0 to podłoga. */
export const safeRung = (level: number): number =>
  Math.max(0, ...MILIONERZY_CHECKPOINTS.filter((checkpoint) => checkpoint < level));

/**
 * A mistake at level 7 leaves 1000, because a checkpoint counts only once passed; at level 8 it
 * leaves 40 000.
 */
export const milionerzyFallPrize = (level: number): number => milionerzyPrizeForLevel(safeRung(level));
/**
 * Play resumes just above the guaranteed rung: from level 5 one returns to 3.
 */
export const milionerzySafeLevelAfterWrong = (level: number): number => safeRung(level) + 1;
/**
 * Pays for the last level passed: 5000 at level 5, nothing at level 1.
 */
export const milionerzyWalkAwayPrize = (level: number): number => milionerzyPrizeForLevel(level - 1);
