/*
 * Scatters stars at random and wraps coordinates around the field.
 */
import { between } from '../../../../core/common/chance.ts';
import { H, type Point, times, W } from '../../common/kit/field.ts';

export interface Star extends Point {
  /** Od 0,15 (daleko) do 1 (blisko). */
  depth: number;
}

export const scatterStars = (count: number): Star[] =>
  times(count, () => ({ x: between(0, W), y: between(0, H), depth: between(0.15, 1) }));

/**
 * The second remainder handles negatives: -5 with size 100 becomes 95.
 */
export const wrapped = (value: number, size: number): number => ((value % size) + size) % size;
