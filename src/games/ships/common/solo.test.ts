/*
 * Plays solo games shot by shot and edits layouts, checking that prizes follow the hits and stay
 * with their ships. The layout test is one chain: every step starts from what the previous one
 * left.
 */
import { expect, test } from 'vitest';
import { fireSoloShot, newSoloGame } from './solo.ts';
import { removeShip, rewardsToSave, setRewardMode, setSize } from './solo-layout.ts';

const ship = (row: number, size: number) => ({ row, col: 0, size, vertical: false });

// The shots hit the five-master, miss, hit the two-master, then hit each once more. Per hit, the
// second slot is blank and the third gives "c"; per ship, the second ship found meets that blank
// and later hits give nothing.
test.each([
  ['per_hit', ['a', null, null, 'c', null]],
  ['per_ship', ['a', null, null, null, null]],
  ['buciki', ['🥃🥃🥃🥃🥃 5 flaszek!', null, '🥃🥃 2 flaszki!', '🥃🥃🥃🥃🥃 5 flaszek!', '🥃🥃 2 flaszki!']],
  ['buciki_2', ['🥃 1 flaszka!', null, '🥃 1 flaszka!', '🥃 1 flaszka!', '🥃 1 flaszka!']],
])('nagrody w trybie %s', (rewardMode, won) => {
  const game = newSoloGame({ ships: [ship(0, 2), ship(1, 5)], rewards: ['a', '', 'c'], rewardMode });
  const cells = [
    [1, 0],
    [7, 7],
    [0, 0],
    [1, 1],
    [0, 1],
  ] as const;
  expect(cells.map(([row, col]) => fireSoloShot(game, { row, col })?.reward)).toEqual(won);
});

test('nachodzące statki toną razem, a po końcu i w to samo pole strzelać się nie da', () => {
  // On a board of 6, row 6 is already outside, so that ship and the `null` are dropped; otherwise
  // two hits could not end the game.
  const game = newSoloGame({ boardSize: 6, ships: [ship(0, 2), ship(0, 2), ship(6, 2), null] });
  expect(fireSoloShot(game, { row: 0, col: 0 })?.gameEnded).toBe(false);
  expect(fireSoloShot(game, { row: 0, col: 0 })).toBeUndefined();
  expect(fireSoloShot(game, { row: 0, col: 1 })?.gameEnded).toBe(true);
  expect(fireSoloShot(game, { row: 3, col: 3 })).toBeUndefined();
});

test('statek znika z planszy razem ze swoimi nagrodami', () => {
  const middle = ship(1, 2);
  const layout = {
    boardSize: 8,
    ships: [ship(7, 2), middle, ship(2, 3)],
    rewards: [...'abcde', '', 'g'],
    rewardMode: 'per_hit',
  };
  // Slots split as a b, c d, then e, blank, g; the middle pair goes.
  removeShip(layout, middle);
  expect(rewardsToSave(layout)).toEqual(['a', 'b', 'e', '', 'g']);
  // The ship in row 7 no longer fits and takes "a" and "b" with it.
  setSize(layout, 6);
  setRewardMode(layout, 'buciki');
  setRewardMode(layout, 'per_hit');
  expect(rewardsToSave(layout)).toEqual(['e', '', 'g']);
  // One ship leaves one slot, so "g" is cut and does not return with `per_hit`.
  setRewardMode(layout, 'per_ship');
  setRewardMode(layout, 'per_hit');
  expect(rewardsToSave(layout)).toEqual(['e']);
});
