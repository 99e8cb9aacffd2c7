/*
 * Builds an X of round lamps as an SVG from a text pattern, once at load; each call only picks the
 * class and whether to add the housing.
 */
import { html, nothing, svg, type TemplateResult } from 'lit';

/** Górna połowa i środkowy wiersz; dół jest ich odbiciem. */
const UPPER = [
  '#####.......#####',
  '######.....######',
  '.#####.....#####.',
  '..####.....####..',
  '...##..#.#..##...',
  '.................',
  '.................',
  '......#####......',
  '.......###.......',
  '........#........',
];

/**
 * The middle row is left out of the mirrored half, so 10 rows become 19, not 20. The last lamp
 * centre is at 173 × 193, inside the view box.
 */
const LAMPS = [...UPPER, ...UPPER.slice(0, -1).reverse()].flatMap((line, row) =>
  [...line].flatMap((cell, column) =>
    cell === '#' ? [svg`<circle cx=${13 + 10 * column} cy=${13 + 10 * row} r="3.15"></circle>`] : [],
  ),
);

const HOUSING = svg`<rect x="1" y="1" width="184" height="204" rx="10" fill="#0b0d12" stroke="#1a1e28" stroke-width="2"></rect>`;

/** Krzyżyk z żarówek, w kolorze tekstu. */
export const familiadaLedXSvg = (className = 'x-pixel', { box = false } = {}): TemplateResult => html`
  <svg class="${className || 'x-pixel'} fam-led-x" viewBox="0 0 186 206" aria-hidden="true" focusable="false">
    ${box ? HOUSING : nothing}<g fill="currentColor">${LAMPS}</g>
  </svg>`;
