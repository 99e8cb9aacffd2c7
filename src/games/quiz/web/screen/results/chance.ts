/**
 * Draws random numbers between two bounds and random list elements.
 */
export const between = (from: number, to: number): number => from + Math.random() * (to - from);

/**
 * The list must not be empty.
 */
export const pick = <T>(list: readonly T[]): T => list[Math.floor(Math.random() * list.length)] as T;
