import './sea.css';
import { html, nothing, type TemplateResult } from 'lit';
import { countedShips } from '../../../../core/common/polish.ts';
import {
  cellKey,
  cellName,
  countBySize,
  getShipsFleetSummary,
  isSunk,
  LETTERS,
  largestFirst,
  type ShipPlacement,
  type ShipsShotMap,
  shipCells,
} from '../../../../ui/common/ships-board.ts';

/** `look`: `hit`, `miss`, `ship` (odsłonięty), `aimed`, `in-line`, `last`; kilka po spacji. */
export interface SeaCell {
  look?: string;
  mark?: string | number;
  /** Pole, które da się dotknąć, jest przyciskiem. */
  tap?(): void;
}

export interface Sea {
  size: number;
  labels?: boolean;
  cell(row: number, col: number): SeaCell;
  /** Kadłuby pod polami: statki zatopione albo odsłonięte. */
  hulls?: readonly ShipPlacement[];
  /** Podświetlone podpisy. */
  aim?: { row?: number | null; col?: number | null };
}

/** Kwadratowa plansza na całą szerokość rodzica; znaki na polach rosną z jego `font-size`. */
export function seaBoard({ size, labels = true, cell, hulls = [], aim }: Sea): TemplateResult {
  const lines = Array.from({ length: size }, (_, line) => line);
  const label = (text: unknown, lit: boolean) => html`<b class=${lit ? 'lit' : ''}>${text}</b>`;
  return html`
    <div class="sea ${labels ? 'labelled' : ''}" style="--n: ${size}">
      ${
        labels
          ? html`
            <div class="sea-letters">${lines.map((col) => label(LETTERS[col], col === aim?.col))}</div>
            <div class="sea-numbers">${lines.map((row) => label(row + 1, row === aim?.row))}</div>`
          : nothing
      }
      <div class="sea-water">
        ${hulls.map((ship) => hull(ship, size))}
        ${lines.map((row) => lines.map((col) => square(row, col, cell(row, col))))}
      </div>
    </div>`;
}

function square(row: number, col: number, { look = '', mark, tap }: SeaCell) {
  const key = cellKey(row, col);
  return tap
    ? html`<button type="button" class="sea-cell ${look}" data-cell=${key} aria-label=${cellName(row, col)} @click=${tap}>${mark}</button>`
    : html`<div class="sea-cell ${look}" data-cell=${key}><span>${mark}</span></div>`;
}

function hull({ row, col, size, vertical }: ShipPlacement, boardSize: number) {
  const part = (cells: number) => `${(cells / boardSize) * 100}%`;
  const [width, height] = vertical ? [1, size] : [size, 1];
  return html`<i class="sea-hull ${vertical ? 'upright' : ''}"
    style="left: ${part(col)}; top: ${part(row)}; width: ${part(width)}; height: ${part(height)}"></i>`;
}

/** Wygląd ostrzelanego pola; nic, gdy nikt w nie nie strzelał. */
export function shotCell(
  shot: { hit: boolean } | null | undefined,
  shipSize: number | null | undefined,
  missMark: string,
): SeaCell | undefined {
  if (!shot) return undefined;
  return shot.hit ? { look: 'hit', mark: shipSize || '🔥' } : { look: 'miss', mark: missMark };
}

export const sunkShips = (ships: readonly ShipPlacement[], shots: ShipsShotMap): ShipPlacement[] =>
  ships.filter((ship) => isSunk(ship, shots));

export function fleetTitle(ships: readonly ShipPlacement[], shots: ShipsShotMap): TemplateResult {
  const summary = getShipsFleetSummary(ships, shots);
  return summary.sunkShips
    ? html`⚓ <em>${summary.sunkShips}</em>/${summary.shipsCount} zatopionych`
    : html`⚓ ${countedShips(summary.shipsCount)}`;
}

/** Każdy statek jako rząd masztów, od najdłuższego. */
export const fleetRows = (ships: readonly ShipPlacement[], shots: ShipsShotMap): TemplateResult => html`
  <ul class="fleet-rows">
    ${largestFirst(ships).map(
      (ship) => html`
        <li class=${isSunk(ship, shots) ? 'sunk' : ''}>
          ${shipCells(ship).map((key) => html`<i class=${shots[key]?.hit ? 'hit' : ''}></i>`)}
        </li>`,
    )}
  </ul>`;

/** Flota obok planszy, z liczbą statków każdej długości. */
export function fleetLegend(ships: readonly ShipPlacement[], shots: ShipsShotMap): TemplateResult {
  const sizes = countBySize(ships).map(({ size, count }) => `${count}×${size}▬`);
  return html`
    <section class="fleet">
      <h2>${fleetTitle(ships, shots)}</h2>
      <p class="muted">${sizes.join('  ')}</p>
      ${fleetRows(ships, shots)}
    </section>`;
}

export function buildShipsFleetHtml(ships: readonly ShipPlacement[], shots: ShipsShotMap): TemplateResult {
  if (ships.length === 0) {
    return html`<section class="fleet"><h2>⚓ Flota</h2><p>Brak statków w tym pytaniu.</p></section>`;
  }
  const { sizeLabel, hitMasts, totalMasts } = getShipsFleetSummary(ships, shots);
  return html`
    <section class="fleet">
      <h2>${fleetTitle(ships, shots)}</h2>
      <p class="muted">${sizeLabel}</p>
      ${fleetRows(ships, shots)}
      <p class="fleet-hits">Trafienia: ${hitMasts}/${totalMasts}</p>
    </section>`;
}
