/*
 * Turns the page address into start-up switches, read once at load. An absent or unknown first
 * leaves the starter undefined.
 */
import type { Flags } from '../../common/kit/cabinet.ts';

const query = new URLSearchParams(location.search);
const STARTERS = new Map<string | null, 0 | 1>([
  ['blue', 0],
  ['red', 1],
]);

export const flags: Flags & { sound: boolean } = {
  two: query.get('players') === '2',
  first: STARTERS.get(query.get('first')),
  tour: query.get('tour') === '1',
  demo: query.get('demo') === '1',
  sound: query.get('sound') === '1',
};
