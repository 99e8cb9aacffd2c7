/** Wspólna scena rysunków: sala nocą, girlanda lamp, światło z góry i kolory z programu. */

export const WIDTH = 1600;
export const HEIGHT = 900;

/**
 * These are flat colours. Several names also exist as gradients, so `color.gold` paints one tone
 * while `url(#gold)` shades from light to dark.
 */
export const color = {
  paper: '#fff7e8',
  gold: '#ffc53d',
  blue: '#3d7bff',
  red: '#ff4658',
  green: '#27c07a',
  violet: '#a86bff',
  ink: '#1d1730',
  night: '#120d22',
};

/** Przejście z góry na dół: góra łapie światło lamp, dół zostaje w cieniu. */
const shades: Record<string, [string, string]> = {
  paper: ['#fffaf0', '#e3d3c8'],
  gold: ['#ffd976', '#f09a2b'],
  blue: ['#6c9dff', '#2b55cf'],
  red: ['#ff7a80', '#d42a4c'],
  green: ['#58d99b', '#15895d'],
  violet: ['#c599ff', '#7541c9'],
  plum: ['#5b4392', '#33235f'],
  deep: ['#3b2a6b', '#1d1438'],
  suit: ['#4a5aa0', '#252c5c'],
  wood: ['#c98550', '#7d4630'],
  skin: ['#ffd2ae', '#ee9f7b'],
  tan: ['#d99a6c', '#a9653f'],
  ginger: ['#ffb25a', '#e0742e'],
  cream: ['#fff0d6', '#f0cfa2'],
  brown: ['#9a6244', '#5d3529'],
  beet: ['#e8356b', '#8e1245'],
  broth: ['#ffd35c', '#eb9a2a'],
  steel: ['#e6e4f4', '#9d96c2'],
};

/**
 * Each key becomes the gradient's id, which drawings use as `url(#name)`. The gradient is measured
 * against the box of the shape it fills, so the same shade spans a small dot and a wide table from
 * edge to edge.
 */
const gradients = Object.entries(shades)
  .map(
    ([name, [top, bottom]]) =>
      `<linearGradient id="${name}" x1="0.2" y1="0" x2="0.5" y2="1">
        <stop offset="0" stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient>`,
  )
  .join('');

/**
 * `glow` builds its reference from these keys, so its `tone` has to be one of them. The last stop
 * is fully transparent, which lets a glow end without a visible rim.
 */
const glows = Object.entries({
  warm: '#ffb650',
  rose: '#ff5a78',
  cool: '#6d7dff',
  lilac: '#9a5cff',
  dark: '#080412',
})
  .map(
    ([name, tone]) =>
      `<radialGradient id="glow-${name}">
        <stop offset="0" stop-color="${tone}" stop-opacity="1"/>
        <stop offset="0.45" stop-color="${tone}" stop-opacity="0.42"/>
        <stop offset="1" stop-color="${tone}" stop-opacity="0"/></radialGradient>`,
  )
  .join('');

export const glow = (tone: string, x: number, y: number, rx: number, ry = rx, strength = 0.5) =>
  `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="url(#glow-${tone})" opacity="${strength}"/>`;

export const shadow = (x: number, y: number, rx: number, ry = rx * 0.16) => glow('dark', x, y, rx, ry, 0.85);

/**
 * SVG applies the list from right to left: scale, then turn, then move. So `x` and `y` stay in
 * scene units, and `what` turns around its own 0,0, which is why movable things are drawn around
 * that point.
 */
export const at = (x: number, y: number, scale: number, what: string, turn = 0) =>
  `<g transform="translate(${x} ${y}) rotate(${turn}) scale(${scale})">${what}</g>`;

export const flip = (what: string) => `<g transform="scale(-1 1)">${what}</g>`;

export const line = (path: string, stroke: string, width: number, more = '') =>
  `<path d="${path}" fill="none" stroke="${stroke}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round" ${more}/>`;

export const shape = (path: string, fill: string, more = '') => `<path d="${path}" fill="${fill}" ${more}/>`;

export const dot = (x: number, y: number, r: number, fill: string, more = '') =>
  `<circle cx="${x}" cy="${y}" r="${r}" fill="${fill}" ${more}/>`;

/** Girlanda zwisa między hakami; każda żarówka ma swoją poświatę. */
export function lamps(width = WIDTH, drop = 62, spans = 4): string {
  const span = width / spans;
  let drawn = '';
  for (let i = 0; i < spans; i++) {
    const from = i * span;
    // A quadratic curve reaches halfway to its control point, hence `drop * 2`: with a drop of 62
    // the cable hangs from 14 down to 76 in the middle.
    drawn += line(`M${from} 14 Q${from + span / 2} ${14 + drop * 2} ${from + span} 14`, '#6d56a8', 4);
    // Half steps give t = 0.1, 0.3, 0.5, 0.7 and 0.9, so five bulbs hang on each span and none
    // sits on a hook.
    for (let k = 0.5; k < 5; k++) {
      const t = k / 5;
      const x = from + span * t;
      // This is the height of the cable's own curve at `t`, so bulbs stay on it when `drop`
      // changes. At t = 0.5 it gives 14 + 62 = 76.
      const y = 14 + drop * 4 * t * (1 - t);
      drawn += glow('warm', x, y + 20, 66, 66, 0.62);
      drawn += `<rect x="${x - 7}" y="${y - 2}" width="14" height="13" rx="3" fill="#6d56a8"/>`;
      drawn += dot(x, y + 22, 14, '#ffe9b0') + dot(x - 4, y + 17, 5, '#fffdf5');
    }
  }
  return drawn;
}

/** Los, który za każdym razem wypada tak samo. */
export function scatter(count: number, draw: (a: number, b: number, c: number, i: number) => string): string {
  // The seed starts afresh in each call, so two calls begin with the same numbers. Each item takes
  // exactly three of them, so raising `count` adds items without moving the earlier ones; a fourth
  // draw per item would shift everything after the first.
  let seed = 11;
  const next = () => {
    seed = (seed * 48271) % 2147483647;
    return seed / 2147483647;
  };
  return Array.from({ length: count }, (_, i) => draw(next(), next(), next(), i)).join('');
}

const confettiColors = [color.gold, color.red, color.blue, color.green, color.violet, color.paper];
export const confetti = (count: number, width = WIDTH, height = HEIGHT) =>
  scatter(count, (a, b, c, i) => {
    const paint = confettiColors[i % confettiColors.length];
    // The turn is around the piece's own corner; a bare `rotate` would swing it around the corner
    // of the whole picture.
    return `<rect x="${a * width}" y="${b * height}" width="${10 + c * 12}" height="${8 + a * 8}" rx="3"
      fill="${paint}" opacity="${0.55 + b * 0.4}" transform="rotate(${c * 180} ${a * width} ${b * height})"/>`;
  });

export function picture(what: string, width = WIDTH, height = HEIGHT): string {
  // The gradients are defined here, so fragments using `url(#…)` get their colours once wrapped by
  // this function. `what` comes after the background and covers it.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">
    <defs>${gradients}${glows}
      <linearGradient id="hall" x1="0" y1="0" x2="0" y2="1">
        <stop offset="0" stop-color="#3c2869"/><stop offset="0.6" stop-color="#2a1b50"/><stop offset="1" stop-color="#1c1238"/>
      </linearGradient></defs>
    <rect width="${width}" height="${height}" fill="url(#hall)"/>${what}</svg>`;
}

/** Sala z podłogą: światło pada z góry na środek i kładzie się na deskach. */
export function hall(what: string, { floor = 690, tone = 'warm' } = {}): string {
  // Board lines start 150 apart at the back and end 290 apart at the front, which gives the
  // perspective. The sixth (i = 5) is vertical at 800; the first runs from 50 to -650, beyond the
  // picture's edge.
  const boards = Array.from({ length: 11 }, (_, i) => {
    const x = WIDTH / 2 + (i - 5) * 150;
    return line(`M${x} ${floor} L${WIDTH / 2 + (i - 5) * 290} ${HEIGHT}`, '#2b1a4d', 4, 'opacity="0.6"');
  }).join('');
  // Later elements cover earlier ones: floor, beam of light, lamps, and the scene's own things on
  // top. `floor` is the height where the wall ends.
  return picture(`
    ${glow('lilac', 250, 240, 620, 480, 0.35)}${glow('rose', 1420, 200, 560, 460, 0.3)}
    <rect y="${floor}" width="${WIDTH}" height="${HEIGHT - floor}" fill="#4a3076"/>${boards}
    <rect y="${floor}" width="${WIDTH}" height="8" fill="#6b4c9e"/>
    ${shape(`M620 0 L980 0 L1440 ${HEIGHT} L160 ${HEIGHT}Z`, '#ffd99a', 'opacity="0.07"')}
    ${glow(tone, 800, floor + 90, 760, 190, 0.5)}${glow(tone, 800, 330, 640, 420, 0.3)}
    ${lamps()}${what}`);
}
