/*
 * Defines the ships game, whose content is a board size and a list of ships instead of answers.
 * Both checks demand at least one ship.
 */
import { listOf } from '../../../../core/common/read.ts';
import { isValidShip } from '../../../../ui/common/ships-board.ts';
import type { Kind } from './kind.ts';
import { error } from './parts.ts';

export const ships: Kind = {
  name: 'Statki',
  colour: '#1d4d8f',
  legend: 'gra w statki, strzały po kolei, trafienie = 100 pkt',
  editor: { button: '⚓ Statki' },
  asksFor: 'game',
  clock: { seconds: 30, startsAtOnce: true, endsByTimer: false },
  card: {
    time: 0,
    rows: 0,
    boxes: false,
    // Ships that do not pass isValidShip for the current board size are dropped here, so a card
    // can show ships and still be written with an empty list.
    write: ({ boardSize, ships }) => ({
      boardSize,
      ships: ships.filter((ship) => isValidShip(ship, boardSize)),
    }),
  },
  check: ({ ships }) => [
    error(
      listOf(ships).length === 0,
      'Na mapę nie naniesiono żadnego statku. Dodaj co najmniej jeden statek na planszę.',
    ),
  ],
  studio: {
    label: '⚓ Statki',
    partyLabel: '⚓ Statki',
    blank: () => ({ boardSize: 8, ships: [], pointsPerHit: 5, time: 0 }),
    check: ({ ships }) => [error(listOf(ships).length === 0, 'Na mapę nie naniesiono żadnego statku.')],
  },
};
