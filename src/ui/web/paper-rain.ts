import './paper-rain.css';
import { html } from 'lit';

const COLOURS = ['#ffc53d', '#ffffff', '#ff7fb0', '#a86bff', '#2fd0c0'];

function piece(index: number) {
  const drift = (4 + (index % 22)) * (index % 2 ? 1 : -1);
  const fall = `animation-duration: ${4 + (index % 7)}s; animation-delay: -${index % 8}s; --drift: ${drift}vw`;
  return html`<i style="left: ${(37 * index) % 100}%; background: ${COLOURS[index % COLOURS.length]}; ${fall}"></i>`;
}

/** Konfetti finału: pada bez końca i bez skryptu, dopóki stoi w stronie. */
export const paperRain = html`<div class="paper-rain">${Array.from({ length: 42 }, (_, index) => piece(index))}</div>`;
