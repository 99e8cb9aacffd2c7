/*
 * Stores daily best scores under a per-game key, reading a missing record as 0.
 */
import { keepBestOfDay, readBestOfDay } from '../../../../ui/web/best-of-day.ts';

const keyOf = (id: string) => `retro-best-${id}`;

export const readBest = (id: string): number => readBestOfDay(keyOf(id)) ?? 0;

export const keepBest = (id: string, score: number): void => keepBestOfDay(keyOf(id), score);
