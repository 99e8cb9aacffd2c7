/** Sceny z gośćmi na parkiecie i ich portrety. */
import { catFace, dancer, hen } from './guests.ts';
import {
  at,
  color,
  confetti,
  dot,
  flip,
  glow,
  hall,
  lamps,
  line,
  picture,
  shadow,
  shape,
  WIDTH,
} from './stage.ts';

/**
 * Stands on y = 0 with height going negative, so it can be placed by its floor point. The seat
 * comes last and covers the tops of the legs; its surface is at -164, a number the hen standing on
 * a chair in the scene below depends on.
 */
const chair = `
  <rect x="-52" y="-150" width="14" height="150" rx="5" fill="#5d3529"/><rect x="40" y="-150" width="14" height="150" rx="5" fill="#5d3529"/>
  <rect x="-74" y="-330" width="18" height="330" rx="8" fill="url(#wood)"/><rect x="58" y="-330" width="18" height="330" rx="8" fill="url(#wood)"/>
  <rect x="-64" y="-318" width="130" height="34" rx="14" fill="url(#wood)"/><rect x="-64" y="-262" width="130" height="20" rx="8" fill="url(#wood)"/>
  <rect x="-64" y="-222" width="130" height="20" rx="8" fill="url(#wood)"/>
  <rect x="-88" y="-164" width="178" height="32" rx="14" fill="url(#red)"/><rect x="-84" y="-138" width="170" height="14" rx="6" fill="#5d3529"/>`;

/**
 * Hands are offsets from shoulders at (-44, -290) and (44, -290), and negative is up. The left
 * hand therefore lands at (-140, -410), above the shoulder and level with the head.
 */
const uncle = dancer({
  hair: '#6b4a3a',
  top: 'url(#paper)',
  legs: '#39407f',
  hands: [
    [-96, -120],
    [104, -96],
  ],
  feet: [-70, 66],
  moustache: true,
  tie: color.red,
  lean: -5,
});

/**
 * Later pieces cover earlier ones, so shadows go first; index 4 is the uncle's, hence the wider
 * one. The third hen stands on the right chair: 800 - 164 × 1.12 ≈ 616, so moving or rescaling
 * that chair means recomputing her y.
 */
export const legs = hall(`
  ${[250, 500, 1110, 1350, 800].map((x, i) => shadow(x, 806, i === 4 ? 190 : 140)).join('')}
  ${at(250, 800, 1.12, chair)}${at(1350, 800, 1.12, flip(chair))}
  ${at(800, 806, 1.18, uncle)}
  ${at(500, 816, 1.1, hen('url(#paper)'))}${at(1100, 816, 1.1, flip(hen('url(#ginger)')))}
  ${at(1352, 616, 0.94, flip(hen('url(#cream)')))}
  ${line('M610 300 q-22 -26 0 -52 M560 330 q-34 -40 0 -80 M1000 300 q22 -26 0 -52 M1050 330 q34 -40 0 -80', color.gold, 9)}`);

/**
 * The pair shares one floor point at 0, 0. Before leaning, his right hand falls at x = -92 + 44 +
 * 120 = 72, by her waist, and her left hand at 104 - 148 × 0.95 ≈ -37, on his shoulder; changing
 * the spacing breaks the hold. She is painted second, so she covers his hand. `man` colours jacket
 * and trousers, `woman` just the sleeves.
 */
const couple = (scale: number, man: string, woman: string, dress: string, hair: string) =>
  at(
    0,
    0,
    scale,
    `${shadow(0, 4, 300, 44)}
    ${at(
      -92,
      0,
      1,
      dancer({
        hair: '#35251f',
        top: man,
        legs: man,
        hands: [
          [-110, -74],
          [120, 34],
        ],
        feet: [-66, 30],
        tie: color.gold,
        lean: -4,
      }),
    )}
    ${at(
      104,
      0,
      0.95,
      dancer({
        skin: 'url(#skin)',
        hair,
        top: woman,
        legs: '#f0b08f',
        dress,
        hands: [
          [-104, 6],
          [112, -110],
        ],
        feet: [-30, 54],
        bun: true,
        lean: 7,
      }),
    )}`,
  );

/**
 * The side pairs are smaller, stand higher and are painted first, so they read as farther away and
 * the middle pair overlaps them. Size is set by the outer `at`; the pair's own scale stays 1.
 */
export const dance = hall(`
  ${at(240, 770, 0.82, couple(1, '#27725a', '#a86bff', 'url(#violet)', '#b5552c'))}
  ${at(1360, 770, 0.82, flip(couple(1, '#7c2f52', '#3d7bff', 'url(#blue)', '#e6b75a')))}
  ${at(800, 836, 1.24, couple(1, '#39478f', '#ff5d62', 'url(#red)', '#5a2f22'))}
  ${line('M560 850 Q800 905 1040 850', color.gold, 8, 'opacity="0.55" stroke-dasharray="2 26"')}`);

/** Portrety do pojedynku: na ekranie stoją obok siebie, więc są węższe od reszty. */
export function portrait(who: string, tone: string): string {
  // Twelve wedges turned by 30 degrees make the full circle. Each is 1100 long, while the farthest
  // corner of a 1400 × 900 picture is about 849 from (700, 480), so no ray ends inside the frame.
  const rays = Array.from(
    { length: 12 },
    (_, i) =>
      `<path d="M700 480 L620 -620 L780 -620Z" fill="#fff7e8" opacity="0.06" transform="rotate(${i * 30} 700 480)"/>`,
  ).join('');
  // The x of 700 here and in the rays is half of 1400, so a new width means moving them too. A
  // figure reaching down to 440, like the cat in guests.ts, ends at 500 + 440 × 1.2 = 1028, below
  // the 900 edge, so its flat bottom is not seen.
  return picture(
    `${rays}${glow(tone, 700, 460, 720, 600, 0.75)}${lamps(1400, 46, 4)}${at(700, 500, 1.2, who)}`,
    1400,
    900,
  );
}

/**
 * The glow lies outside the scaled group, so its radius has to be multiplied by hand: 150 × 1.2 =
 * 180 for the middle heart.
 */
const heart = (x: number, y: number, scale: number) =>
  `${glow('rose', x, y, 150 * scale, 150 * scale, 0.95)}
  ${at(x, y, scale, `${shape('M0 56 C-90 -6 -66 -66 -30 -62 C-10 -60 0 -44 0 -34 C0 -44 10 -60 30 -62 C66 -66 90 -6 0 56Z', 'url(#red)')}<ellipse cx="-28" cy="-36" rx="13" ry="9" fill="#fff" opacity="0.55" transform="rotate(-35 -28 -36)"/>`)}`;

/**
 * The body is painted first, then its shaded side, face, hat and hearts on top. The question marks
 * are real text, so whatever renders the SVG must know this font family or it will substitute
 * another.
 */
export const hearts = hall(`
  ${shadow(800, 812, 440, 60)}
  ${shape('M470 810 C500 640 520 470 590 350 C650 236 950 236 1010 350 C1080 470 1100 640 1130 810 Q1090 770 1050 812 Q1006 772 964 814 Q910 772 860 816 Q800 772 742 816 Q690 772 640 814 Q596 772 552 812 Q510 772 470 810Z', 'url(#paper)')}
  ${shape('M1010 350 C1080 470 1100 640 1130 810 Q1090 770 1050 812 Q1020 560 930 300 Q980 310 1010 350Z', '#a695c4', 'opacity="0.35"')}
  ${line('M640 420 Q600 600 606 730 M960 420 Q1000 600 990 730 M800 640 V740', '#bda9cf', 10, 'opacity="0.45"')}
  ${dot(728, 384, 27, color.ink)}${dot(872, 384, 27, color.ink)}${dot(737, 375, 9, '#fff')}${dot(881, 375, 9, '#fff')}
  ${line('M766 436 Q800 466 834 436', color.ink, 9)}
  ${shape('M800 70 L712 282 Q800 316 888 282Z', 'url(#blue)')}
  ${line('M764 162 Q806 178 842 170 M738 222 Q806 246 866 228', color.gold, 15)}${dot(800, 68, 27, color.gold)}
  ${heart(660, 590, 0.95)}${heart(800, 560, 1.2)}${heart(940, 590, 0.95)}
  ${[330, 1270].map((x) => `<text x="${x}" y="560" font-family="Bricolage Grotesque" font-weight="800" font-size="300" text-anchor="middle" fill="#ffc53d" opacity="0.9">?</text>`).join('')}`);

/**
 * Tiles fill horizontal chords of a circle of radius 132. In the middle row y = 0, the half-chord
 * is 132 and round(132 / 15) gives 9 tiles; in the top row y = -112, it is about 70 and gives 5.
 * Tile width is the step minus 4 and height is 24 in a row step of 28, which leaves the gaps.
 * Colours follow from the indexes, so the ball comes out the same on every run.
 */
const ball = `${line('M0 -300 V-130', '#6d56a8', 7)}${glow('lilac', 0, 0, 380, 380, 0.8)}${dot(0, 0, 132, 'url(#steel)')}
  ${Array.from({ length: 9 }, (_, row) => {
    const y = -112 + row * 28;
    const reach = Math.sqrt(132 ** 2 - y ** 2);
    const count = Math.max(3, Math.round(reach / 15));
    return Array.from({ length: count }, (_, i) => {
      const x = -reach + ((i + 0.5) * 2 * reach) / count;
      const paint = [color.gold, '#fff', color.violet, '#cfc6ef', color.red, '#8f7fc4', color.blue][
        (i * 3 + row * 5) % 7
      ];
      return `<rect x="${x - reach / count + 2}" y="${y - 12}" width="${(2 * reach) / count - 4}" height="24" rx="3" fill="${paint}" opacity="0.85"/>`;
    }).join('');
  }).join('')}`;

/**
 * Floor x, scale, clothes, hair, and whether it is a woman. Position in the list matters too:
 * `party` picks pose, skin, bun and moustache by index, so reordering rows changes more than
 * places.
 */
const crowd: [number, number, string, string, boolean][] = [
  [180, 1.0, color.violet, '#b5552c', true],
  [490, 1.1, color.blue, '#35251f', false],
  [800, 1.02, color.red, '#e6b75a', true],
  [1110, 1.1, color.green, '#6b4a3a', false],
  [1420, 1.0, color.gold, '#5a2f22', true],
];

/**
 * Light beams start at y = 260, inside the ball hung at 250, and the ball is painted over their
 * tips. Angles and beam colours pair up by index, so a fifth angle needs a fifth colour. Women get
 * the same paint for sleeves and dress.
 */
export const party = hall(`
  ${[-34, -14, 10, 32].map((turn, i) => `<path d="M800 260 L700 1100 L900 1100Z" fill="${[color.violet, color.gold, color.red, color.blue][i]}" opacity="0.13" transform="rotate(${turn} 800 260)"/>`).join('')}
  ${confetti(90, WIDTH, 620)}${at(800, 250, 0.95, ball)}
  ${crowd
    .map(
      ([x, scale, top, hair, woman], i) =>
        `${shadow(x, 876, 130)}${at(
          x,
          876,
          scale,
          dancer({
            hair,
            top,
            skin: i === 3 ? 'url(#tan)' : 'url(#skin)',
            legs: woman ? '#f0b08f' : '#2b2858',
            ...(woman ? { dress: top, bun: i !== 2 } : { tie: color.paper, moustache: i === 3 }),
            hands:
              i % 2
                ? [
                    [-60, -136],
                    [70, -112],
                  ]
                : [
                    [-74, -104],
                    [58, -140],
                  ],
            feet: i % 2 ? [-60, 44] : [-34, 62],
            lean: i % 2 ? 5 : -6,
          }),
        )}`,
    )
    .join('')}`);

const balloon = (x: number, y: number, fill: string, size = 1) =>
  `${line(`M${x} ${y + 110 * size} Q${x + 30} ${y + 260} ${800 + (x - 800) * 0.12} 640`, '#b9addb', 4, 'opacity="0.7"')}
  ${at(x, y, size, `${shape('M0 112 C-70 80 -96 20 -92 -26 C-86 -88 -40 -116 0 -116 C40 -116 86 -88 92 -26 C96 20 70 80 0 112Z M-14 124 L0 104 L14 124Z', fill)}<ellipse cx="-38" cy="-56" rx="17" ry="30" fill="#fff" opacity="0.45" transform="rotate(24 -38 -56)"/>`)}`;

/**
 * Strings converge to 12% of their balloon's distance from the centre: x = 500 ends at 764 and x =
 * 1100 at 836, exactly the edges of the gold ribbon. They stop at y = 640, behind the lid spanning
 * 600 to 664, so balloons must be painted before the box.
 */
export const gifts = hall(`
  ${balloon(500, 330, 'url(#blue)', 1.1)}${balloon(1100, 320, 'url(#green)', 1.1)}${balloon(650, 230, 'url(#red)', 1.15)}${balloon(950, 230, 'url(#violet)', 1.15)}${balloon(800, 310, 'url(#gold)', 1.3)}
  ${shadow(800, 824, 420, 50)}
  <rect x="590" y="640" width="420" height="180" rx="14" fill="url(#violet)"/><rect x="566" y="600" width="468" height="64" rx="14" fill="url(#violet)"/>
  <rect x="764" y="600" width="72" height="220" fill="url(#gold)"/>${shape('M800 604 C740 520 640 520 660 570 C680 604 760 604 800 604 C840 604 920 604 940 570 C960 520 860 520 800 604Z', 'url(#gold)')}
  <rect x="340" y="700" width="190" height="120" rx="12" fill="url(#red)"/><rect x="418" y="700" width="34" height="120" fill="#fff7e8"/>
  <rect x="1070" y="680" width="170" height="140" rx="12" fill="url(#blue)"/><rect x="1138" y="680" width="34" height="140" fill="#fff7e8"/>
  ${confetti(46, WIDTH, 560)}`);

/**
 * Three octaves of seven white keys and one closing key, 35 apart; the last ends at -385 + 21 × 35
 * + 33 = 383, inside the keyboard bed that ends at 398.
 */
const keys = Array.from({ length: 22 }, (_, i) => {
  const white = `<rect x="${-385 + i * 35}" y="-268" width="33" height="58" rx="5" fill="#fffaf0"/>`;
  // A black key sits on the left border of white key i. Counting from C, there is none to the left
  // of C (0) and F (3), which gives the usual groups of two and three.
  const black = [0, 3].includes(i % 7)
    ? ''
    : `<rect x="${-396 + i * 35}" y="-268" width="20" height="35" rx="4" fill="#1d1730"/>`;
  // Kept apart because a black key overlaps two white ones, and both have to be painted before it.
  return { white, black };
});
const note = (x: number, y: number, turn: number, fill: string) =>
  at(
    x,
    y,
    1.2,
    `<ellipse cx="-30" cy="40" rx="20" ry="14" fill="${fill}"/><ellipse cx="44" cy="26" rx="20" ry="14" fill="${fill}"/>${line('M-13 38 V-50 L61 -64 V24', fill, 9)}${line('M-13 -46 L61 -60', fill, 20)}`,
    turn,
  );

/**
 * The cat goes before the piano and its paws after. The piano's top edge is at 820 - 426 × 1.1 ≈
 * 351, while the chin reaches 318 + 128 × 0.92 ≈ 436, so the lower face hides behind it and the
 * paws, centred at 400, rest over the edge.
 */
export const pianist = hall(`
  ${shadow(800, 826, 560, 60)}${glow('warm', 800, 330, 420, 300, 0.5)}
  ${at(800, 318, 0.92, catFace('url(#ginger)'))}
  ${at(
    800,
    820,
    1.1,
    `
    <rect x="-420" y="-410" width="840" height="400" rx="18" fill="url(#suit)"/><rect x="-440" y="-426" width="880" height="34" rx="14" fill="#6674c4"/>
    <rect x="-380" y="-372" width="760" height="74" rx="10" fill="#1d2350" opacity="0.55"/>
    <rect x="-440" y="-212" width="880" height="40" rx="12" fill="#6674c4"/><rect x="-398" y="-284" width="796" height="74" rx="8" fill="#1d1730"/>
    ${keys.map(({ white }) => white).join('')}${keys.map(({ black }) => black).join('')}
    <rect x="-420" y="-172" width="50" height="172" rx="10" fill="url(#suit)"/><rect x="370" y="-172" width="50" height="172" rx="10" fill="url(#suit)"/>
    ${line('M-40 -26 V-8 M0 -26 V-8 M40 -26 V-8', color.gold, 16)}`,
  )}
  ${dot(640, 400, 36, '#fff0d6')}${dot(960, 400, 36, '#fff0d6')}
  ${note(330, 300, -12, color.gold)}${note(1270, 270, 10, color.red)}${note(200, 480, 8, color.green)}${note(1400, 470, -8, color.blue)}`);
