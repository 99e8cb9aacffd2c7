/** Sceny, w których główną rolę gra rzecz: zupa, tort, owoc, pałac, samolot. */
import { catFace } from './guests.ts';
import { at, color, dot, glow, HEIGHT, hall, line, picture, scatter, shadow, shape, WIDTH } from './stage.ts';

/**
 * The strands stand 60 apart, and each next one starts 8 higher and is a little more opaque (0.28,
 * 0.34, 0.40), so they don't look like copies. `x` should match the centre of the bowl below.
 */
const steam = (x: number) =>
  [-60, 0, 60]
    .map((dx, i) =>
      line(
        `M${x + dx} ${470 - i * 8} q-34 -50 0 -96 q34 -46 0 -92`,
        '#fff7e8',
        15,
        `opacity="${0.28 + i * 0.06}"`,
      ),
    )
    .join('');

/**
 * Point 0,0 is the middle of the rim. `inside` is painted last, so additions float on the soup,
 * but nothing clips them: their coordinates have to fit the ellipse 222 by 52 around 0,6.
 */
function bowl(soup: string, inside: string): string {
  return `${shadow(0, 160, 330, 50)}
    <ellipse cy="150" rx="270" ry="38" fill="url(#steel)"/><ellipse cy="142" rx="230" ry="28" fill="#fffaf0"/>
    ${shape('M-250 0 C-240 130 -130 160 0 160 C130 160 240 130 250 0Z', 'url(#paper)')}
    ${line('M-236 46 Q0 116 236 46', color.blue, 9, 'opacity="0.7"')}
    <ellipse rx="250" ry="66" fill="#fffdf8"/><ellipse cy="6" rx="222" ry="52" fill="${soup}"/>
    <ellipse cx="-60" cy="-12" rx="110" ry="16" fill="#fff" opacity="0.2"/>${inside}`;
}

const carrot = (x: number, y: number) =>
  `<ellipse cx="${x}" cy="${y}" rx="22" ry="11" fill="#ff7f2e"/><ellipse cx="${x}" cy="${y}" rx="9" ry="4" fill="#ffc07a"/>`;
const parsley = (x: number, y: number) =>
  dot(x, y, 9, color.green) + dot(x + 12, y - 4, 8, '#58d99b') + dot(x + 8, y + 7, 7, '#15895d');
/**
 * `t` mirrors the previous control point, so a strand that rises in its first half dips in the
 * second. Odd strands lie at 20 and even ones at 4, which makes them look tangled.
 */
const noodles = [-140, -90, -20, 50]
  .map((x, i) => line(`M${x} ${i % 2 ? 20 : 4} q34 -26 66 0 t66 0`, '#fff0b0', 8))
  .join('');
const dumpling = (x: number, y: number) =>
  shape(
    `M${x - 34} ${y + 10} C${x - 30} ${y - 30} ${x + 30} ${y - 30} ${x + 34} ${y + 10} Q${x} ${y + 26} ${x - 34} ${y + 10}Z`,
    '#ffe6d6',
  ) + line(`M${x - 20} ${y - 2} q20 -16 40 0`, '#e8b9a4', 4);

/**
 * The tablecloth starts at 640, the same height as `floor`, so it hides the hall's boards and
 * reads as a table. If one moves, the other has to follow.
 */
export const soups = hall(
  `${shape(`M0 640 H${WIDTH} V${HEIGHT} H0Z`, 'url(#paper)')}
  ${shape(`M0 640 H${WIDTH} V664 H0Z`, '#fff', 'opacity="0.7"')}
  ${Array.from({ length: 9 }, (_, i) => shape(`M${i * 200 - 40} ${HEIGHT} q40 -120 100 -210 q20 100 -20 210z`, '#c9b3c4', 'opacity="0.28"')).join('')}
  ${glow('warm', 430, 430, 420, 330, 0.55)}${glow('rose', 1170, 430, 420, 330, 0.5)}
  ${steam(430)}${steam(1170)}
  ${at(430, 590, 1.15, bowl('url(#broth)', `${noodles}${carrot(-110, 22)}${carrot(60, -14)}${carrot(120, 22)}${parsley(-40, -16)}${parsley(10, 32)}${parsley(150, 0)}`))}
  ${at(1170, 590, 1.15, bowl('url(#beet)', `${dumpling(-100, 4)}${dumpling(0, 20)}${dumpling(90, -4)}${parsley(-30, -22)}${parsley(150, 14)}`))}
  ${at(800, 800, 1, `${line('M-46 60 V-130', '#9d96c2', 16)}<ellipse cx="-46" cy="-160" rx="32" ry="46" fill="url(#steel)"/>${line('M46 60 V-130', '#9d96c2', 16)}<ellipse cx="46" cy="-160" rx="32" ry="46" fill="url(#steel)"/>`)}`,
  { floor: 640 },
);

function windows(x: number, y: number, columns: number, rows: number, step = 21): string {
  let lit = '';
  for (let row = 0; row < rows; row++)
    for (let column = 0; column < columns; column++) {
      // A fixed pattern instead of chance: in row 0 the columns 0, 4 and 8 are dark and those
      // between them lit. The product of row and column disturbs the rhythm in further rows, so
      // dark windows don't form plain stripes.
      const on = (row * 7 + column * 5 + ((row * column) % 3)) % 4 !== 0;
      lit += `<rect x="${x + column * step}" y="${y + row * 27}" width="9" height="16" rx="2" fill="${on ? '#ffd780' : '#5a4a86'}"/>`;
    }
  return lit;
}

/**
 * `x` is the middle, and the foot is always at 860. The ground strip painted later starts at 820
 * and hides it, so walls of different heights share one base line.
 */
const block = (x: number, top: number, width: number, fill = 'url(#wood)') =>
  `<rect x="${x - width / 2}" y="${top}" width="${width}" height="${860 - top}" fill="${fill}"/>`;

/**
 * Counts are rounded down so that windows stay within the wall. A tower 150 wide with its top at
 * 520 gets floor(136 / 21) = 6 columns and floor(310 / 27) = 11 rows.
 */
const tower = (x: number, top: number, width: number) =>
  `${block(x, top, width, 'url(#plum)')}${windows(x - width / 2 + 14, top + 24, Math.floor((width - 14) / 21), Math.floor((830 - top) / 27))}`;

/**
 * `top` is the foot of the spire, not its tip: the spire rises 54 above it and the shaft goes 60
 * below.
 */
const turret = (x: number, top: number) =>
  `<rect x="${x - 15}" y="${top}" width="30" height="60" fill="url(#wood)"/>${shape(`M${x - 19} ${top} L${x} ${top - 54} L${x + 19} ${top}Z`, '#ffd9a0')}`;

/**
 * The order goes from far to near. The crescent is a bright disc partly covered by a sky-coloured
 * one. The central building is stacked from its narrow top to its wide bottom, so each lower block
 * covers the foot of the one above; the 13 rows of windows at 384 therefore disappear behind the
 * block at 580. The ground comes after the walls, and its lights after it.
 */
export const palace = picture(`
  ${scatter(70, (a, b, c) => dot(a * WIDTH, b * 560, 1.5 + c * 3, '#fff7e8', `opacity="${0.3 + c * 0.6}"`))}
  ${glow('cool', 800, 800, 1100, 520, 0.5)}${glow('warm', 800, 560, 520, 620, 0.6)}
  ${dot(1330, 170, 66, '#ffeec4')}${dot(1302, 152, 60, '#36245f')}
  ${tower(130, 520, 150)}${tower(300, 430, 130)}${tower(1250, 470, 140)}${tower(1440, 390, 150)}${tower(1560, 560, 110)}
  ${shape('M792 190 L800 24 L808 190Z', '#ffe3b0')}${dot(800, 92, 7, color.red)}
  ${shape('M758 262 L776 186 H824 L842 262Z', 'url(#wood)')}
  ${block(800, 258, 108)}${dot(800, 304, 33, '#fff3d4')}${line('M800 304 V284 M800 304 L814 311', color.ink, 6)}
  ${turret(712, 372)}${turret(888, 372)}${block(800, 356, 200)}${windows(716, 384, 9, 13)}
  ${turret(642, 596)}${turret(958, 596)}${block(800, 580, 340)}${windows(644, 606, 15, 6, 22)}
  ${turret(482, 714)}${turret(1118, 714)}${block(800, 700, 660)}${windows(488, 722, 30, 4, 21)}
  <rect y="820" width="${WIDTH}" height="80" fill="#20143d"/>
  ${scatter(26, (a, b, _c, i) => `${glow(i % 3 ? 'warm' : 'rose', a * WIDTH, 836 + b * 50, 40, 14, 0.9)}`)}`);

const tier = (y: number, width: number, height: number, icing: string) => {
  // Six scallops, each a sixth of the width, bring the path exactly to the right edge. Control
  // points 84 and 52 lower make the icing hang 42 and 26 in turn, because the curve goes half as
  // far as its control point.
  const drops = Array.from({ length: 6 }, (_, i) => {
    const step = width / 6;
    return `q${step / 2} ${i % 2 ? 52 : 84} ${step} 0`;
  }).join(' ');
  return `<rect x="${-width / 2}" y="${y}" width="${width}" height="${height}" rx="18" fill="url(#paper)"/>
    <rect x="${width / 2 - 50}" y="${y}" width="50" height="${height}" rx="18" fill="#b79ac0" opacity="0.3"/>
    ${shape(`M${-width / 2} ${y + 22} ${drops} V${y + 14} q0 -14 -14 -14 H${-width / 2 + 14} q-14 0 -14 14z`, icing)}`;
};

/**
 * The plate lies at 0 and the tiers grow upwards, into negative heights. Neighbouring tiers
 * overlap by 4: the middle one ends at -280 + 134 = -146 while the lower one starts at -150.
 * Changing a height means moving the tiers above it, and the candles too.
 */
const cake = `${shadow(0, 8, 330, 40)}<ellipse rx="270" ry="26" fill="url(#steel)"/>
  ${tier(-150, 430, 146, 'url(#red)')}${tier(-280, 310, 134, 'url(#gold)')}${tier(-394, 200, 118, 'url(#red)')}
  ${[-66, 0, 66].map((x) => `${line(`M${x} -402 V-462`, color.paper, 14)}${glow('warm', x, -488, 60, 60, 0.9)}${shape(`M${x} -516 q20 28 0 46 q-20 -18 0 -46z`, color.gold)}`).join('')}
  ${[-150, -50, 50, 150].map((x) => dot(x, -42, 14, color.gold)).join('')}${[-90, 0, 90].map((x) => dot(x, -178, 12, color.red)).join('')}`;

/**
 * The foot stands on 0, so a turn given to `at` tips the glass around its base rather than its
 * middle.
 */
const glass = `${shape('M-52 -230 H52 C60 -130 40 -96 8 -88 V-14 H44 V0 H-44 V-14 H-8 V-88 C-40 -96 -60 -130 -52 -230Z', '#dcd6ff', 'opacity="0.55"')}
  ${shape('M-51 -186 H51 C50 -130 34 -106 0 -104 C-34 -106 -50 -130 -51 -186Z', color.gold)}
  ${line('M-34 -214 V-150', '#fff', 9, 'opacity="0.8"')}${dot(8, -150, 6, '#fff3cc')}${dot(-10, -128, 5, '#fff3cc')}${dot(22, -170, 4, '#fff3cc')}`;

/**
 * The order puts the cat together: tail, body, paw, and the face over them. The paw ends beside
 * the glass, which leans 11 degrees to the right, away from it. Cake and glass both stand at 706,
 * just inside the bright edge of the table, so they touch its top.
 */
export const trouble = hall(
  `${shape(`M0 700 H1400 L1440 740 V${HEIGHT} H0Z`, 'url(#paper)')}${shape('M0 700 H1400 L1418 718 H0Z', '#fff')}
  ${glow('warm', 480, 480, 520, 420, 0.5)}${at(430, 706, 1.08, cake)}
  ${line('M760 700 C700 640 680 560 730 520', '#e0742e', 42)}
  ${shape('M770 706 C760 560 830 470 950 470 C1070 470 1130 560 1124 706Z', 'url(#ginger)')}
  ${line('M1070 590 Q1170 560 1236 562', '#f0944a', 54)}${dot(1244, 562, 32, '#fff0d6')}
  ${line('M1256 544 l10 8 M1262 562 h12', '#c98550', 5)}
  ${at(950, 430, 0.82, catFace('url(#ginger)'))}
  ${at(1372, 706, 1.1, glass, 11)}
  ${line('M1452 470 q28 22 28 52 M1488 440 q44 36 44 84', color.gold, 10)}`,
  { floor: 640 },
);

/**
 * Opacity belongs to the group, so the ellipse and circles fade as one silhouette. Set on each of
 * them, it would show darker patches where they overlap.
 */
const cloud = (x: number, y: number, scale: number, fade: number) =>
  at(
    x,
    y,
    scale,
    `<g fill="#8d78c9" opacity="${fade}"><ellipse rx="210" ry="56"/><circle cx="-70" cy="-44" r="72"/><circle cx="46" cy="-60" r="92"/><circle cx="130" cy="-18" r="56"/></g>`,
  );

/**
 * The nose points right, so the turn of -9 in `flight` lifts it. The grey wing is painted before
 * the fuselage and the red one after it, which puts one on the far side and one on the near side.
 * The last window ends at -250 + 11 × 43 + 23 = 246, before the cockpit glass at 312.
 */
const plane = `
  ${shape('M-360 -30 L-470 -190 L-400 -190 L-250 -50Z', 'url(#red)')}
  ${shape('M-20 -40 L-130 -190 L-70 -190 L120 -44Z', 'url(#steel)')}
  ${shape('M-430 -8 C-380 -70 -200 -84 60 -84 C260 -84 380 -52 420 0 C380 50 240 70 60 70 C-160 70 -330 60 -430 -8Z', 'url(#paper)')}
  ${shape('M-430 -8 C-330 60 -160 70 60 70 C240 70 380 50 420 0 C300 40 -200 44 -430 -8Z', '#9d86bd', 'opacity="0.5"')}
  ${shape('M312 -54 C360 -42 392 -26 408 -12 L330 -14Z', '#39407f')}
  ${Array.from({ length: 12 }, (_, i) => `<rect x="${-250 + i * 43}" y="-42" width="23" height="31" rx="10" fill="#ffcf66"/>`).join('')}
  ${shape('M-20 22 L-220 210 L-140 210 L140 30Z', 'url(#red)')}${shape('M-380 0 L-470 60 L-420 62 L-300 10Z', 'url(#red)')}
  <rect x="-70" y="96" width="120" height="50" rx="25" fill="url(#steel)"/>`;

/**
 * `picture` instead of `hall` leaves out the floor and lamps. The large clouds come after the
 * plane, so they stay in front if it is moved lower.
 */
export const flight = picture(`
  ${scatter(90, (a, b, c) => dot(a * WIDTH, b * HEIGHT, 1.5 + c * 3, '#fff7e8', `opacity="${0.3 + c * 0.6}"`))}
  ${glow('warm', 1180, 230, 420, 420, 0.65)}${dot(1180, 230, 128, '#ffeec4')}${dot(1140, 196, 22, '#f2d79b')}${dot(1216, 262, 32, '#f2d79b')}${dot(1200, 164, 13, '#f2d79b')}
  ${cloud(260, 300, 0.8, 0.35)}${cloud(1420, 520, 0.9, 0.4)}
  ${line('M90 640 Q260 620 420 560', '#fff7e8', 12, 'opacity="0.3" stroke-dasharray="36 30"')}
  ${at(800, 480, 1.16, plane, -9)}
  ${cloud(220, 840, 1.5, 0.6)}${cloud(760, 900, 1.6, 0.75)}${cloud(1350, 860, 1.6, 0.6)}`);

const pedestal = (x: number, fill: string) => `${shadow(x, 806, 210, 30)}
  <rect x="${x - 140}" y="650" width="280" height="150" rx="14" fill="${fill}"/><ellipse cx="${x}" cy="652" rx="150" ry="26" fill="#fff7e8"/>
  ${glow('warm', x, 470, 230, 250, 0.55)}`;

const seeds = (points: [number, number][], fill: string) =>
  points.map(([x, y]) => `<ellipse cx="${x}" cy="${y}" rx="6" ry="10" fill="${fill}"/>`).join('');
/**
 * Strawberry and raspberry share these leaves, so both fruits have to keep their top near the same
 * height around 0.
 */
const leaves = shape(
  'M0 -96 C-40 -150 -90 -130 -96 -100 C-60 -104 -40 -86 -30 -70 L0 -84 L30 -70 C40 -86 60 -104 96 -100 C90 -130 40 -150 0 -96Z',
  'url(#green)',
);
const strawberry = `${shape('M0 130 C-80 90 -130 0 -110 -60 C-90 -112 90 -112 110 -60 C130 0 80 90 0 130Z', 'url(#red)')}
  ${seeds(
    [
      [-60, -30],
      [-10, -40],
      [44, -30],
      [-40, 16],
      [16, 10],
      [66, 16],
      [-14, 60],
      [30, 62],
      [4, 100],
    ],
    '#ffe08a',
  )}${leaves}`;
/**
 * The second shape repeats the first one's outer curve and returns closer to it, leaving a shaded
 * strip along the edge. A change to that curve has to be made in both.
 */
const banana = `${shape('M-120 -70 C-100 60 10 128 130 92 C140 84 140 70 126 64 C40 62 -50 10 -72 -96 C-84 -112 -118 -100 -120 -70Z', 'url(#gold)')}
  ${shape('M-120 -70 C-100 60 10 128 130 92 C60 92 -60 60 -104 -80Z', '#b8651c', 'opacity="0.3"')}
  ${shape('M-116 -84 L-112 -134 L-84 -136 L-74 -98Z', '#8a5a2c')}${dot(132, 78, 13, '#5d3529')}`;
/**
 * Rows go from top to bottom, so lower beads overlap upper ones. The zero defaults are for types:
 * the literal is inferred as `number[][]`, not as pairs, while `seeds` takes real pairs and needs
 * none.
 */
const raspberry = `${[
  [-60, -40],
  [0, -50],
  [60, -40],
  [-76, 8],
  [-26, 0],
  [28, 0],
  [78, 8],
  [-52, 50],
  [0, 48],
  [52, 50],
  [-26, 92],
  [28, 92],
  [0, 124],
]
  .map(([x = 0, y = 0]) => dot(x, y, 37, 'url(#beet)') + dot(x - 10, y - 12, 8, '#ff9fc0', 'opacity="0.8"'))
  .join('')}${leaves}`;
/**
 * The stems come first and start inside the circles, so the fruit hides their ends. Both stems and
 * the leaf meet at 40,-150.
 */
const cherries = `${line('M-56 30 Q-30 -90 40 -150 M62 40 Q70 -70 40 -150', '#15895d', 11)}
  ${shape('M40 -150 C90 -190 150 -160 160 -120 C110 -110 70 -120 40 -150Z', 'url(#green)')}
  ${dot(-60, 68, 66, 'url(#red)')}${dot(66, 78, 66, 'url(#beet)')}${dot(-84, 44, 14, '#fff', 'opacity="0.6"')}${dot(42, 54, 14, '#fff', 'opacity="0.6"')}`;

/**
 * Each fruit takes the `x` of its pedestal, while height and scale are chosen together so that its
 * bottom meets the top at about 652: for the strawberry 510 + 130 × 1.08 ≈ 650. Changing the scale
 * alone would lift or sink it.
 */
export const fruit = hall(`
  ${pedestal(235, 'url(#blue)')}${pedestal(612, 'url(#red)')}${pedestal(988, 'url(#gold)')}${pedestal(1365, 'url(#green)')}
  ${at(235, 510, 1.08, strawberry)}${at(612, 530, 1.18, banana)}${at(988, 500, 1.05, raspberry)}${at(1365, 510, 1.02, cherries)}`);
