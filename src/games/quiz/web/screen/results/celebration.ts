import { between, pick } from '../../../../../core/common/chance.ts';
import './celebration.css';
import type { Shower } from './shower.ts';

const BURSTS: Record<number, { pieces: number; smallest: number; largest: number }> = {
  3: { pieces: 50, smallest: 8, largest: 15 },
  2: { pieces: 100, smallest: 10, largest: 18 },
  1: { pieces: 200, smallest: 12, largest: 25 },
};
const BURST_MS = 5500;
const BURST_COLOURS = [
  '#ffc53d',
  '#ff4658',
  '#3d7bff',
  '#27c07a',
  '#a86bff',
  '#fff7e8',
  '#ff8c3c',
  '#5ad8ff',
];

const SHOWER_COLOURS = [
  '#ffc53d',
  '#ff8c3c',
  '#ffe66d',
  '#fff7e8',
  '#ff4658',
  '#27c07a',
  '#3d7bff',
  '#ff8fc8',
];

/** Warstwa nad scenami; stoi przed nimi w dokumencie, więc rysowanie scen jej nie rusza. */
function layer<T extends HTMLElement>(tag: string, id: string): T {
  const known = document.getElementById(id);
  if (known) return known as T;
  const created = Object.assign(document.createElement(tag), { id });
  document.body.prepend(created);
  return created as T;
}

let burstEnds: ReturnType<typeof setTimeout> | undefined;

/** Deszcz papierków, tym większy, im wyższe miejsce. */
export function showConfetti(place: number): void {
  clearTimeout(burstEnds);
  const container = layer('div', 'confetti-container');
  const burst = BURSTS[place];
  container.replaceChildren(...(burst ? Array.from({ length: burst.pieces }, () => piece(burst)) : []));
  burstEnds = setTimeout(() => container.replaceChildren(), BURST_MS);
}

function piece({ smallest, largest }: { smallest: number; largest: number }): HTMLElement {
  const element = document.createElement('i');
  const side = `${between(smallest, largest)}px`;
  Object.assign(element.style, {
    left: `${Math.random() * 100}%`,
    width: side,
    height: side,
    background: pick(BURST_COLOURS),
    animationDelay: `${Math.random() * 0.5}s`,
  });
  // Równy rząd papierków zasłaniałby po kolei nicki i punkty.
  element.style.setProperty('--fall', `${between(-12, 12)}vw, ${between(120, 220)}vh`);
  return element;
}

let _podiumConfettiAnim: Worker | undefined;

export function stopCanvasConfetti(): void {
  _podiumConfettiAnim?.terminate();
  document.getElementById('podium-confetti-canvas')?.remove();
}

/** Wirujące konfetti zwycięzcy na całym ekranie; nowe zastępuje to, które jeszcze leci. */
export function startPodiumCanvasConfetti(look: Partial<Omit<Shower, 'canvas'>> = {}): void {
  stopCanvasConfetti();
  const element = layer<HTMLCanvasElement>('canvas', 'podium-confetti-canvas');
  Object.assign(element, { width: innerWidth, height: innerHeight });
  const canvas = element.transferControlToOffscreen();
  const shower: Shower = { canvas, colours: SHOWER_COLOURS, count: 240, ms: 9000, ...look };
  _podiumConfettiAnim = new Worker(new URL('./shower.ts', import.meta.url), { type: 'module' });
  // Puste płótno na cały ekran kosztowałoby przy każdej następnej klatce.
  _podiumConfettiAnim.onmessage = () => element.remove();
  _podiumConfettiAnim.postMessage(shower, [canvas]);
}

const COUNT_MS = 1300;

/** Punkty rosną od zera do wyniku, najpierw szybko, pod koniec wolno. */
export function podiumCountUp(el: Element | null): void {
  const text = [...(el?.childNodes ?? [])].find(
    (node): node is Text => node instanceof Text && /\d/.test(node.data),
  );
  const [, number = '', rest = ''] = text?.data.match(/(-?\d+)(.*)/s) ?? [];
  const target = Number(number);
  if (!text || !(target > 0)) return;
  const started = performance.now();
  let written = text.data;
  const count = (now: number) => {
    // Nowy stan wpisał tu świeży wynik, więc on zostaje.
    if (text.data !== written) return;
    const k = Math.min(1, Math.max(0, now - started) / COUNT_MS);
    written = `${Math.round(target * (1 - (1 - k) ** 3))}${rest}`;
    text.data = written;
    if (k < 1) requestAnimationFrame(count);
  };
  count(started);
}
