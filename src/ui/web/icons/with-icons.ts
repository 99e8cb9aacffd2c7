import './icons.css';
import { html, type TemplateResult } from 'lit';
import { DRAWINGS } from './drawings.ts';

const SIGNS = new RegExp(`(${Object.keys(DRAWINGS).join('|')})\ufe0f?`, 'u');

/** Sam znak zostaje w tekście strony, tylko go nie widać. */
const icon = (sign: string) =>
  html`<span class="drawn-icon"><svg viewBox="0 0 64 64" aria-hidden="true">${DRAWINGS[sign]}</svg>${sign}</span>`;

/** Napis telewizora z naszymi rysunkami w miejscu emoji: systemowe giną na ciemnym tle i na każdym laptopie są inne. */
export const withIcons = (caption: string): (string | TemplateResult)[] =>
  caption.split(SIGNS).map((piece, place) => (place % 2 ? icon(piece) : piece));
