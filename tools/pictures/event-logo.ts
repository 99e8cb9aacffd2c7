/** Znak wieczoru, dopóki gospodarz nie wgra własnego: obrączki w wieńcu, bez tła. */

const leaf = (degrees: number, lean: number, size: number) =>
  `<path d="M0 0C-26-30-22-76 0-112C22-76 26-30 0 0Z" fill="url(#gold)"
    transform="rotate(${degrees}) translate(0 410) rotate(${lean}) scale(${size})"/>`;

/**
 * Eleven pairs of leaves climb the left side from 10 to 140 degrees, counted clockwise from the
 * bottom, shrinking from 1 to 0.65.
 */
const leaves = Array.from({ length: 11 }, (_, i) => {
  const degrees = 10 + i * 13;
  const size = 1 - i * 0.035;
  // A lean of -90 would lie along the stem, so -56 points inward and -122 outward.
  return leaf(degrees, -56, size) + leaf(degrees + 4, -122, size);
}).join('');

/**
 * Left half only; the logo mirrors it. It starts at x = 30, past the centre, so the two stems
 * cross at the bottom.
 */
const branch = `<path d="M30 432Q-10 418-50 407A410 410 0 0 1-240-332" fill="none" stroke="#e9b44c"
  stroke-width="7" stroke-linecap="round"/>${leaves}${leaf(143, -84, 0.66)}`;

const ring = 'r="138" cy="50" fill="none" stroke="url(#gold)" stroke-width="28"';
const star = (x: number, y: number, size: number) =>
  `<path d="M0-30Q3-3 30 0Q3 3 0 30Q-3 3-30 0Q-3-3 0-30Z" fill="#fff7e8" transform="translate(${x} ${y}) scale(${size})"/>`;

/**
 * The rings cross at y ≈ -60 and y ≈ 160. Repainting the left one clipped to the upper crossing
 * puts it on top there and underneath at the lower one, so they look linked.
 */
export const eventLogo = `<svg xmlns="http://www.w3.org/2000/svg" width="1024" height="1024" viewBox="-512 -512 1024 1024">
  <defs>
    <linearGradient id="gold" x1="0" y1="0" x2="1" y2="1">
      <stop stop-color="#fff3c4"/><stop offset="0.45" stop-color="#ffc53d"/><stop offset="1" stop-color="#c9862b"/>
    </linearGradient>
    <clipPath id="over"><rect x="-70" y="-110" width="140" height="130"/></clipPath>
  </defs>
  ${branch}<g transform="scale(-1 1)">${branch}</g>
  <circle cx="-84" ${ring}/><circle cx="84" ${ring}/><circle cx="-84" ${ring} clip-path="url(#over)"/>
  <path d="M0-150C-110-225-78-305-30-298Q-8-295 0-268Q8-295 30-298C78-305 110-225 0-150Z" fill="url(#gold)"/>
  ${star(0, -400, 1.5)}${star(-150, -190, 0.8)}${star(150, -190, 0.8)}${star(0, 275, 0.9)}
</svg>`;
