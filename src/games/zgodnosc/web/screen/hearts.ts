/*
 * Supplies the decorative hearts and specks for the big screen. The random positions and timings
 * are written into inline styles, so they are fixed at the moment a template is created. That is
 * why the burst is a function that makes a new set on each call, while the dust is one ready value
 * shared by all redraws.
 */
import { html, type TemplateResult } from 'lit';
import { between } from '../../../../core/common/chance.ts';

/**
 * The jagged edge shared by both halves. Each half reaches the point 50,19, follows these same
 * points down and closes at 50,88, so the halves meet without a gap until they are moved apart.
 */
const CRACK = 'L44 34 55 47 45 62Z';

/** Dwie połówki, żeby serce mogło pęknąć. */
export const heart = (look: string): TemplateResult => html`
  <svg class="heart ${look}" viewBox="0 0 100 92" aria-hidden="true">
    <linearGradient id="gold" gradientUnits="userSpaceOnUse" x1="20" y1="0" x2="70" y2="92">
      <stop stop-color="#fff0b8" /><stop offset=".5" stop-color="#ffc53d" /><stop offset="1" stop-color="#e08a1e" />
    </linearGradient>
    <path d="M50 88C20 66 4 48 4 29 4 14 15 4 28 4c10 0 18 6 22 15${CRACK}" />
    <path d="M50 88c30-22 46-40 46-59C96 14 85 4 72 4c-10 0-18 6-22 15${CRACK}" />
  </svg>`;

/**
 * Picks a direction and a distance and turns them into x and y offsets. With angle 0 and distance
 * 20 this gives 20vh and -8vh; the constant -8 shifts the whole ring upwards.
 */
function flyingHeart() {
  const angle = between(0, 2 * Math.PI);
  const distance = between(12, 34);
  const way = `--x: ${Math.cos(angle) * distance}vh; --y: ${Math.sin(angle) * distance - 8}vh`;
  return html`<i style="${way}; --turn: ${between(-40, 40)}deg; animation-delay: ${between(0.45, 0.75)}s">♥</i>`;
}

/**
 * Every call draws new random values, so a caller that redraws often must hold on to one result,
 * as round.ts does with guard.
 */
export const burst = (): TemplateResult =>
  html`<div class="burst">${Array.from({ length: 18 }, flyingHeart)}</div>`;

const speck = () =>
  html`<i style="left: ${between(0, 100)}%; top: ${between(60, 105)}%; animation-delay: ${between(0, 9)}s; animation-duration: ${between(7, 13)}s"></i>`;

/**
 * Built once when the module loads. Were it a function, each redraw would give the specks new
 * places and timings.
 */
export const dust = html`<div class="dust">${Array.from({ length: 26 }, speck)}</div>`;
