import '../../../../ui/web/editor/ships-board.css';
import { render } from 'lit';
import { keptShips, readBoardSize, type ShipsPack } from '../../../../ui/common/ships-board.ts';
import { type Board, shipsBoard } from '../../../../ui/web/editor/ships-board.ts';

export interface SetupOptions extends Partial<ShipsPack> {
  id: string;
  title?: string;
  /** Po każdej zmianie układu i raz na początku. */
  onChange?(pack: ShipsPack): void;
}

/** Edytor z karty pytania, ale z własną pamięcią: dla paneli, które nie mają kart. */
function mount(host: HTMLElement, options: SetupOptions): { get(): ShipsPack } {
  const { id, title = 'Statki', onChange } = options;
  const boardSize = readBoardSize(options.boardSize);
  let board: Board = { key: id, boardSize, ships: keptShips(options.ships, boardSize) };
  const get = () => ({ boardSize: board.boardSize, ships: board.ships.map((ship) => ({ ...ship })) });

  function change(patch: Partial<Board>) {
    board = { ...board, ...patch };
    render(shipsBoard(board, change, { title, largestCell: 28 }), host);
    if (patch.ships) onChange?.(get());
  }

  change({ ships: board.ships });
  return { get };
}

export const QuizShipsEditor = { mount };
