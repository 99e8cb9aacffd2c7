/** Goście przyjęcia: ludzie i zwierzęta, z których składają się sceny. Stopy stoją w punkcie 0, 0. */
import { at, color, dot, flip, line, shape } from './stage.ts';

/**
 * Numbers are in the dancer's own units, before any scaling by the scene. Paints may be plain
 * colours or `url(#…)` references, which work only if the surrounding SVG defines them.
 */
interface Look {
  skin?: string;
  /**
   * Also paints the moustache.
   */
  hair: string;
  /**
   * With `dress` it colours just the sleeves.
   */
  top: string;
  /** Spodnie albo, przy `dress`, rajstopy i buty. */
  legs: string;
  dress?: string;
  /** Dłonie względem barków: najpierw lewa. */
  hands: [[number, number], [number, number]];
  /**
   * Horizontal positions of the feet; they stay on the floor whatever the values.
   */
  feet?: [number, number];
  moustache?: boolean;
  bun?: boolean;
  tie?: string;
  /**
   * Degrees of turn around the floor point.
   */
  lean?: number;
}

/**
 * Builds the figure upwards from the floor, with the head centred at y = -390. The result is an
 * SVG fragment for a scene to place, not a complete picture.
 */
export function dancer(look: Look): string {
  const skin = look.skin ?? 'url(#skin)';
  const [left, right] = look.hands;
  const [footA, footB] = look.feet ?? [-38, 40];
  // The curve's control point is halfway to the hand, then 26 outward and 26 down, which bends the
  // elbow. For x = -44 and an offset of [-96, -120] the hand is at (-140, -410) and the control
  // point at (-118, -324).
  const arm = (x: number, [dx, dy]: [number, number]) => {
    const bend = dx < 0 ? -26 : 26;
    return (
      line(`M${x} -290 Q${x + dx / 2 + bend} ${-290 + dy / 2 + 26} ${x + dx} ${-290 + dy}`, look.top, 36) +
      dot(x + dx, -290 + dy, 21, skin)
    );
  };
  // The knee is pulled 90% of the way towards the foot. The sole lies on y = 0 and both shoes
  // point right, so facing left takes a `flip` of the whole figure.
  const leg = (hip: number, foot: number) =>
    line(`M${hip} -150 Q${hip + (foot - hip) * 0.9} -90 ${foot} -22`, look.legs, 36) +
    shape(`M${foot - 20} -26 h30 q30 4 34 26 h-64z`, color.ink);
  const hair = look.bun
    ? dot(0, -470, 30, look.hair) +
      shape('M-56 -392 C-66 -470 66 -470 56 -392 C40 -430 -20 -436 -56 -392Z', look.hair)
    : shape(
        'M-52 -396 C-64 -462 -10 -474 12 -462 C50 -464 62 -430 52 -396 C38 -424 -18 -428 -52 -396Z',
        look.hair,
      );
  // Either shape reaches below or near the hips at y = -150 and covers the leg tops. The skirt
  // falls to about -70 at the sides, leaving just the lower legs visible.
  const body = look.dress
    ? shape(
        'M-46 -310 Q0 -328 46 -310 L40 -210 Q126 -110 134 -70 Q60 -40 0 -50 Q-60 -40 -134 -70 Q-126 -110 -40 -210Z',
        look.dress,
      )
    : shape('M-58 -304 Q0 -330 58 -304 Q66 -200 52 -132 Q0 -118 -52 -132 Q-66 -200 -58 -304Z', look.top);
  // Order gives depth: the left arm goes behind the body, the right one in front, and hair comes
  // after the head it covers.
  const drawn = `
    ${leg(-20, footA)}${leg(20, footB)}
    ${arm(-44, left)}${body}${arm(44, right)}
    ${line('M0 -330 L0 -316', skin, 34)}
    ${look.tie ? shape('M-12 -306 h24 l-6 18 l14 66 l-20 18 l-20 -18 l14 -66z', look.tie) : ''}
    ${dot(0, -390, 54, skin)}${hair}
    ${line('M-32 -386 q10 -13 20 0 M12 -386 q10 -13 20 0', color.ink, 6)}
    ${dot(-36, -368, 10, '#ff7a70', 'opacity="0.5"')}${dot(36, -368, 10, '#ff7a70', 'opacity="0.5"')}
    ${shape('M-20 -362 q20 30 40 0z', '#8e1f3a')}
    ${look.moustache ? shape('M0 -370 q-16 -10 -32 8 q20 10 32 -2 q12 12 32 2 q-16 -18 -32 -8z', look.hair) : ''}`;
  // Leaning turns around the feet, so the dancer keeps the spot but hands and head shift: at 7
  // degrees the head moves by 390 × sin 7° ≈ 48. Poses that touch another figure need checking
  // after a change.
  return at(0, 0, 1, drawn, look.lean ?? 0);
}

/**
 * Faces right; scenes flip it to look left. The legs start at -40, above the belly's lower edge at
 * -30, and are painted first, so no gap shows.
 */
export function hen(feathers: string): string {
  const toes = (x: number) => line(`M${x} -40 V0 M${x - 16} 2 L${x} -8 L${x + 18} 2`, '#f29a2e', 8);
  return `
    ${toes(-14)}${toes(22)}
    ${shape('M-84 -118 C-150 -190 -150 -110 -130 -84 C-160 -100 -156 -50 -84 -60Z', feathers)}
    ${shape('M-100 -110 C-104 -50 -50 -30 0 -30 C66 -30 94 -74 90 -126 C92 -176 74 -206 50 -206 C18 -206 18 -158 -4 -138 C-34 -112 -76 -150 -100 -110Z', feathers)}
    ${shape('M-60 -104 C-50 -50 20 -56 34 -98 C4 -84 -30 -92 -60 -104Z', '#1d1730', 'opacity="0.16"')}
    ${dot(34, -212, 14, color.red)}${dot(54, -220, 16, color.red)}${dot(74, -206, 12, color.red)}
    ${shape('M84 -184 L122 -168 L86 -156Z', color.gold)}${shape('M78 -154 q16 10 6 30 q-18 -4 -14 -28z', color.red)}
    ${dot(62, -176, 9, '#fff')}${dot(64, -176, 5, color.ink)}`;
}

/**
 * The knot is centred on 0, 0 and has the same paint as the wings, so its faint outline is what
 * separates them.
 */
const bowTie = (paint: string) => `
  ${shape('M0 0 C-30 -44 -92 -52 -104 -36 C-114 -10 -114 20 -104 42 C-92 56 -30 44 0 0Z', paint)}
  ${shape('M0 0 C30 -44 92 -52 104 -36 C114 -10 114 20 104 42 C92 56 30 44 0 0Z', paint)}
  ${line('M-86 -14 L-36 0 L-86 20 M86 -14 L36 0 L86 20', color.ink, 6, 'opacity="0.25"')}
  <rect x="-22" y="-26" width="44" height="52" rx="14" fill="${paint}" stroke="#1d1730" stroke-opacity="0.3" stroke-width="5"/>`;

/** Głowa kota; środek pyszczka w punkcie 0, 0. */
export const catFace = (fur: string) => `
  ${shape('M-150 -90 L-176 -270 L-40 -180Z M150 -90 L176 -270 L40 -180Z', fur)}
  ${shape('M-138 -130 L-152 -226 L-78 -176Z M138 -130 L152 -226 L78 -176Z', '#ff9d94')}
  ${shape('M0 -196 C120 -196 196 -110 196 -20 C196 80 100 128 0 128 C-100 128 -196 80 -196 -20 C-196 -110 -120 -196 0 -196Z', fur)}
  ${line('M-30 -178 L-22 -120 M0 -184 V-112 M30 -178 L22 -120 M-178 0 L-128 8 M178 0 L128 8 M-168 44 L-126 38 M168 44 L126 38', '#9c4418', 16, 'opacity="0.55"')}
  ${shape('M0 10 C50 -4 92 30 80 72 C66 112 22 112 0 92 C-22 112 -66 112 -80 72 C-92 30 -50 -4 0 10Z', 'url(#cream)')}
  ${dot(-80, -34, 40, '#fffdf2')}${dot(80, -34, 40, '#fffdf2')}
  ${dot(-74, -32, 27, '#2f9b67')}${dot(86, -32, 27, '#2f9b67')}
  <ellipse cx="-72" cy="-32" rx="12" ry="24" fill="#1d1730"/><ellipse cx="88" cy="-32" rx="12" ry="24" fill="#1d1730"/>
  ${dot(-80, -46, 8, '#fff')}${dot(80, -46, 8, '#fff')}
  ${shape('M-20 18 h40 q4 6 -20 26 q-24 -20 -20 -26z', '#e2556b')}
  ${line('M0 44 V58 Q-14 82 -36 70 M0 58 Q14 82 36 70', color.ink, 7)}
  ${line('M-96 56 L-214 36 M-96 74 L-210 88 M96 56 L214 36 M96 74 L210 88', '#fff7e8', 5, 'opacity="0.8"')}`;

/**
 * Starts at y = 90, above both chins (128 for the cat, 140 for the dog), so it must be painted
 * before the face to leave no gap at the neck.
 */
const shoulders = (fur: string) => shape('M-250 440 C-250 190 -140 90 0 90 C140 90 250 190 250 440Z', fur);

/**
 * Unlike the dancers, this bust has no feet: 0, 0 is the muzzle and the body ends flat at y = 440,
 * which the frame has to cut off. The tail goes first, behind the shoulders.
 */
export const cat = `
  ${line('M220 400 C380 380 360 180 300 130', 'url(#ginger)', 54)}
  ${shoulders('url(#ginger)')}${shape('M-96 440 C-110 250 -60 150 0 150 C60 150 110 250 96 440Z', 'url(#cream)')}
  ${catFace('url(#ginger)')}${at(0, 158, 1, bowTie('url(#red)'))}`;

/**
 * The left ear; the dog mirrors it for the right one and paints both over the head, so they hang
 * across its edge at x = ±172.
 */
const ear = shape(
  'M-120 -170 C-220 -200 -268 -60 -236 70 C-220 116 -166 100 -156 40 C-150 -20 -130 -60 -110 -90Z',
  'url(#brown)',
);

/**
 * Shares the cat's origin and flat lower edge, so the two can swap places in a scene. The tongue
 * goes before the muzzle, which covers its upper end, and the nose goes after it.
 */
export const dog = `
  ${shoulders('url(#cream)')}${shape('M-250 440 C-250 250 -190 150 -130 118 C-150 240 -150 340 -130 440Z', 'url(#brown)')}
  ${shape('M0 -204 C120 -204 172 -120 172 -20 C172 90 100 140 0 140 C-100 140 -172 90 -172 -20 C-172 -120 -120 -204 0 -204Z', 'url(#cream)')}
  ${shape('M18 -202 C126 -200 172 -120 172 -20 C160 40 60 40 40 -20 C30 -80 26 -150 18 -202Z', 'url(#brown)')}
  ${ear}${flip(ear)}
  ${dot(-70, -44, 25, color.ink)}${dot(78, -44, 25, color.ink)}${dot(-62, -54, 9, '#fff')}${dot(86, -54, 9, '#fff')}
  ${line('M-104 -92 Q-74 -116 -46 -96 M50 -100 Q80 -120 108 -94', '#5d3529', 11)}
  ${shape('M-30 78 C-34 150 34 150 30 78Z', '#ff6f7f')}${line('M0 84 V116', '#c93a55', 5)}
  ${shape('M0 16 C70 10 108 40 92 74 C72 104 24 100 0 78 C-24 100 -72 104 -92 74 C-108 40 -70 10 0 16Z', '#fffaf0')}
  ${shape('M-42 6 C-42 -18 42 -18 42 6 C42 30 14 44 0 44 C-14 44 -42 30 -42 6Z', color.ink)}
  <ellipse cx="-12" cy="-2" rx="12" ry="6" fill="#fff" opacity="0.6"/>
  ${line('M0 44 V78', color.ink, 7)}${at(0, 190, 1, bowTie('url(#blue)'))}`;
