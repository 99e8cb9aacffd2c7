/*
 * Draws the ships board and reports each edit through `change`, keeping no state of its own. The
 * caller must merge the partial change into the board and render again, or nothing visible
 * happens. The chosen length, direction, hovered cell and last message all travel in `aim`.
 * Choosing a length sets the aim, hovering adds a cell for the preview, and a click either adds a
 * ship or leaves a refusal message.
 */
import { html, nothing, type TemplateResult } from 'lit';
import type { Card, ShipAim } from '../../common/question-cards.ts';
import { BOARD_SIZES, canPlaceShip, isValidShip, SHIP_SIZES, shipCells } from '../../common/ships-board.ts';

export type Board = Pick<Card, 'key' | 'boardSize' | 'ships' | 'aim'>;

const EMPTY_AIM: ShipAim = { size: 0, vertical: true };
/**
 * Columns count from 0, so 0 is A and 9 is J.
 */
const letter = (col: number) => String.fromCharCode(65 + col);
const range = (size: number) => Array.from({ length: size }, (_, index) => index);

export interface BoardWording {
  board(size: number): string;
  ship(size: number): string;
  turn(vertical: boolean): string;
  aim(aim: ShipAim): string;
  refused: string;
  placed?(size: number): string;
}

const direction = (vertical: boolean) => (vertical ? 'PIONOWO' : 'POZIOMO');

const WORDING: BoardWording = {
  board: (size) => `${size}x${size}`,
  // Polish plural: 5 takes "Masztów", the other lengths "Maszty".
  ship: (size) => `${size} ${size === 5 ? 'Masztów' : 'Maszty'}`,
  turn: (vertical) => `Obrót: ${direction(vertical)}`,
  aim: ({ size, vertical }) =>
    size ? `Wybrano: ${size}-masztowiec (${direction(vertical)})` : 'Wybierz statek i kliknij na planszę',
  refused: 'Nie można umieścić statku w tym miejscu!',
  placed: (size) => `Dodano statek ${size}-masztowy`,
};

/** Układanie statków: rozmiar planszy, długość statku, kierunek i pole, od którego się zaczyna. */
export function shipsBoard(
  board: Board,
  change: (change: Partial<Board>) => void,
  { title = '⚓ Gra w Statki', largestCell = 30, wording = WORDING, tools = nothing as unknown } = {},
): TemplateResult {
  const { key, boardSize, aim = EMPTY_AIM } = board;
  // Ships that are not valid for the current board size are left out here, so they are not drawn,
  // do not block placement, and disappear from the data with the next ship placed.
  const ships = board.ships.filter((ship) => isValidShip(ship, boardSize));
  // Maps each occupied cell to the length of its ship, which is the number shown in the cell. Keys
  // must have the same `row_col` form as the lookup in the table, for example `2_5`.
  const lengths = new Map(ships.flatMap((ship) => shipCells(ship).map((cell) => [cell, ship.size])));
  const status = aim.status ?? wording.aim(aim);
  // Only the position comes from the hovered cell. Length and direction are read from the current
  // aim, so turning the ship changes the preview at once.
  const next = aim.over && aim.size ? { ...aim.over, size: aim.size, vertical: aim.vertical } : undefined;
  // With nothing to preview the set is empty and no cell is highlighted.
  const preview = new Set(next && shipCells(next));
  const fits = next !== undefined && canPlaceShip({ boardSize, ships }, next);

  // The old message is cleared first and `patch` is spread last, so a status given in the patch
  // survives, as the refusal does in `place`.
  const aimAt = (patch: Partial<ShipAim>) => change({ aim: { ...aim, status: undefined, ...patch } });

  function place(row: number, col: number) {
    if (!aim.size) return;
    const ship = { row, col, size: aim.size, vertical: aim.vertical };
    // Checked again on click, because a click can come without hovering, for example from the
    // keyboard.
    if (!canPlaceShip({ boardSize, ships }, ship)) {
      aimAt({ status: wording.refused });
      return;
    }
    // The length stays selected, so the next click can place another ship of the same size.
    // Wording without `placed` leaves the status undefined, and the line falls back to the
    // description of the aim.
    change({ ships: [...ships, ship], aim: { ...aim, status: wording.placed?.(aim.size) } });
  }

  // A new board size removes all ships, since their positions belonged to the old one. Cells
  // shrink only above 10 columns: with the default 30 px, a board of 15 gets 20 px cells and a
  // board of 8 stays at 30.
  return html`
    <fieldset class="ships" id="ships-editor-${key}">
      <legend>${title}</legend>
      <div class="ships-tools">
        <p>
          Rozmiar planszy:
          ${BOARD_SIZES.map(
            (size) => html`
              <button type="button" class="button ships-size-btn" aria-pressed=${size === boardSize}
                @click=${() => change({ boardSize: size, ships: [], aim: { ...aim, status: undefined } })}>
                ${wording.board(size)}
              </button>`,
          )}
        </p>
        <p>
          ${SHIP_SIZES.map(
            (size) => html`
              <button type="button" class="button ships-ship-btn" aria-pressed=${size === aim.size}
                @click=${() => aimAt({ size })}>
                ${wording.ship(size)}
              </button>`,
          )}
          <button type="button" class="button ships-rotate-btn" @click=${() => aimAt({ vertical: !aim.vertical })}>
            ${wording.turn(aim.vertical)}
          </button>
          ${tools}
        </p>
        <p class="ships-status" id="ships-status-${key}" role="status">${status}</p>
      </div>
      <table id="ships-board-${key}" style="--cell: ${Math.min((10 * largestCell) / boardSize, largestCell)}px" @pointerleave=${() => aim.over && change({ aim: { ...aim, over: undefined } })}>
        <tr><td></td>${range(boardSize).map((col) => html`<th>${letter(col)}</th>`)}</tr>
        ${range(boardSize).map(
          (row) => html`
            <tr>
              <th>${row + 1}</th>
              ${range(boardSize).map((col) => {
                const cell = `${row}_${col}`;
                const length = lengths.get(cell);
                return html`
                  <td>
                    <button type="button" class="cell ${length ? 'taken' : ''} ${preview.has(cell) ? (fits ? 'fits' : 'clash') : ''}"
                      aria-label="${letter(col)}${row + 1}"
                      @pointerenter=${() => aim.size && change({ aim: { ...aim, over: { row, col } } })}
                      @click=${() => place(row, col)}>${length}</button>
                  </td>`;
              })}
            </tr>`,
        )}
      </table>
    </fieldset>`;
}
