/*
 * Turns a solo game into the cells and hulls that `seaBoard` draws. For each cell a fired shot
 * comes first, then the aimed cell, then the aiming lines, so a shot is never covered by the aim.
 */
import type { TemplateResult } from 'lit';
import { type Cell, cellKey } from '../../../../ui/common/ships-board.ts';
import type { ShipsSoloGame, SoloAim } from '../../common/solo.ts';
import { type SeaCell, seaBoard, shotCell, sunkShips } from '../sea/sea.ts';

type Board = Pick<ShipsSoloGame, 'boardSize' | 'ships' | 'shots'>;

/** Z celem to plansza telewizora, z podpisami; bez niego mała plansza pada. */
export function soloBoard(
  { boardSize, ships, shots }: Board,
  last: Partial<Cell> | undefined,
  aim?: SoloAim,
): TemplateResult {
  // The row counts only in the 'row' and 'pad' phases; in 'col' it is null and only the column is
  // lit.
  const aimRow = aim?.phase === 'row' || aim?.phase === 'pad' ? aim.aimRow : null;
  function cell(row: number, col: number): SeaCell {
    const fired = shots[cellKey(row, col)];
    const shot = shotCell(fired, fired?.shipSize, '✕');
    if (shot) return row === last?.row && col === last.col ? { ...shot, look: `${shot.look} last` } : shot;
    if (row === aimRow && col === aim?.aimCol) return { look: 'aimed', mark: '🎯' };
    // In 'pad' the row is lit but the column is not, apart from the aimed cell itself.
    return row === aimRow || (col === aim?.aimCol && aim.phase !== 'pad') ? { look: 'in-line' } : {};
  }
  const hulls = sunkShips(ships, shots);
  return seaBoard({
    size: boardSize,
    labels: Boolean(aim),
    cell,
    hulls,
    aim: { row: aimRow, col: aim?.aimCol },
  });
}
