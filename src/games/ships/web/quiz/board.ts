/*
 * Draws the question's board and the table of hits for the television, phones and the host's
 * panel. The caller decides through the options what is uncovered, how hits are marked and whether
 * cells react to taps; nothing here sends or stores anything. Each cell is worked out from the
 * shots and the ships that this screen has received.
 */
import './board.css';
import { html, type TemplateResult } from 'lit';
import { cellKey, shipAt } from '../../../../ui/common/ships-board.ts';
import { mostShotsFirst, type SentShipsGame } from '../../common/ships-game.ts';
import { type SeaCell, seaBoard, shotCell, sunkShips } from '../sea/sea.ts';

interface BoardOptions {
  /** Prowadzący odsłonił flotę. */
  revealed: boolean | undefined;
  /** Znak trafionego masztu; zwykle długość statku. */
  hitMark?(size: number): string;
  /**
   * Leaving it out makes the whole board inert, as on the television or after the phone has fired.
   */
  tap?(row: number, col: number): void;
  /** Pole, w które strzelił ten telefon. */
  own?: string;
}

/** Plansza pytania, ta sama na telewizorze, telefonie i panelu. */
export function questionBoard(
  game: SentShipsGame,
  { revealed, hitMark, tap, own }: BoardOptions,
): TemplateResult {
  const { boardSize, ships, shots } = game;
  function cell(row: number, col: number): SeaCell {
    const key = cellKey(row, col);
    const size = shipAt(ships, key)?.size;
    // The size is undefined when no ship in the received list covers the cell, which is normal
    // while the fleet is veiled.
    const shot = shotCell(shots[key], size, '○');
    // Czy trafił, telefon dowie się za chwilę od serwera.
    if (!shot && key === own) return { look: 'aimed' };
    if (!shot) return revealed && size ? { look: 'ship', mark: size } : { tap: tap && (() => tap(row, col)) };
    // The custom mark needs both a hit and a known ship size; otherwise the mark from shotCell
    // stays.
    const mark = shots[key]?.hit && size && hitMark ? hitMark(size) : shot.mark;
    return { mark, look: `${shot.look} ${key === own ? 'last' : ''}` };
  }
  // Until the reveal, hulls are drawn just for the ships picked by sunkShips, so the outlines do
  // not give the others away.
  return seaBoard({ size: boardSize, cell, hulls: revealed ? ships : sunkShips(ships, shots) });
}

export const sizeInFlames = (size: number): string => `${size}🔥`;

interface TableWords {
  hits: string;
  empty: string;
}

/**
 * Rows keep the order of mostShotsFirst, and the total is hits plus misses. ownId highlights the
 * reader's row; without it no row stands out.
 */
export function hitTable(game: SentShipsGame, { hits, empty }: TableWords, ownId?: string): TemplateResult {
  const rows = mostShotsFirst(game).map(
    ([id, player]) => html`
      <tr class=${id === ownId ? 'own' : ''}>
        <th title=${player.nick}>${player.nick}</th>
        <td class="ok">${player.hits}</td><td>${player.misses}</td><td>${player.hits + player.misses}</td>
      </tr>`,
  );
  return html`
    <section class="hit-table">
      <h2>📊 Statystyki trafień</h2>
      <table>
        <thead><tr><th>Gracz</th><td>${hits}</td><td>Pudła</td><td>Razem</td></tr></thead>
        <tbody>${rows.length ? rows : html`<tr><td colspan="4" class="muted">${empty}</td></tr>`}</tbody>
      </table>
    </section>`;
}
