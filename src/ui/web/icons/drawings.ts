/** Znaki z napisów telewizora w barwach naszych ilustracji, na polu 64 × 64. */
import { type SVGTemplateResult, svg } from 'lit';

/**
 * Colours shared between drawings; a shade outside this palette is written straight into the
 * drawing that needs it.
 */
const GOLD = '#ffc53d';
const AMBER = '#d98f1c';
const PAPER = '#fff7e8';
const INK = '#1d1730';
const LILAC = '#b9addb';
const RED = '#ff4658';
const PINK = '#ff6fa8';
const BLUE = '#3d7bff';
const SKY = '#8fd3ff';
const SKIN = '#ffd2ad';

/**
 * A filled outline. A second subpath running the opposite way cuts a hole, which is how the set
 * square under 📐 gets its inner triangle.
 */
const shape = (path: string, fill: string) => svg`<path d=${path} fill=${fill} />`;
/**
 * `fill="none"` is needed because SVG fills paths with black by default, even open ones. The width
 * is in units of the 64 × 64 field, so it scales with the icon.
 */
const line = (path: string, stroke: string, width: number) =>
  svg`<path d=${path} fill="none" stroke=${stroke} stroke-width=${width} />`;
const dot = (x: number, y: number, radius: number, fill: string) =>
  svg`<circle cx=${x} cy=${y} r=${radius} fill=${fill} />`;
/**
 * `round` is the corner radius: 0 leaves sharp corners, and half the width gives a pill, as in the
 * microphone's 22 wide box with radius 11.
 */
const box = (x: number, y: number, width: number, height: number, round: number, fill: string) =>
  svg`<rect x=${x} y=${y} width=${width} height=${height} rx=${round} fill=${fill} />`;

/**
 * Only the first point is absolute, the rest are steps from it. The star spans about 22 to 42
 * across and 11 to 30 down, which fits the cup; any other place needs a `transform`.
 */
const STAR = 'm32 11 3 6.2 6.8 1-4.9 4.7 1.2 6.7-6.1-3.2-6.1 3.2 1.2-6.7-4.9-4.7 6.8-1z';
/**
 * Symmetrical about x = 32. Both heart signs use it and differ in colour and in the line drawn on
 * top.
 */
const HEART = 'M32 58C12 44 3 33 3 22 3 6 25 2 32 18 39 2 61 6 61 22c0 11-9 22-29 36z';

/**
 * The ribbons come first so that the disc hides their lower ends. A metal disc of radius 16 over a
 * rim of radius 20 leaves a ring 4 wide. Moving the star down by 21 puts its tip at 32 and its
 * feet near 51, inside the metal, which reaches from 26 to 58.
 */
const medal = (metal: string, rim: string) => [
  shape('M12 2h14l12 24H24z', BLUE),
  shape('M52 2H38L26 26h14z', RED),
  dot(32, 42, 20, rim),
  dot(32, 42, 16, metal),
  svg`<path d=${STAR} fill=${rim} transform="translate(0 21)" />`,
];

/**
 * Goes after the disc of hair, which has a larger radius and stays visible around the skin; placed
 * earlier, the face would be covered. Several drawings spread the same templates, which is fine
 * because a lit template is only a description and can be rendered in many places.
 */
const face = [
  dot(32, 28, 14, SKIN),
  dot(27, 29, 1.8, INK),
  dot(37, 29, 1.8, INK),
  line('M28 35q4 3 8 0', INK, 1.8),
];
/**
 * Reaches from y = 44 to 63, just below the face, which ends at 42. The colour is a parameter
 * because clothes differ, and 👤 passes `currentColor` to take the colour of the text.
 */
const shoulders = (fill: string) => shape('M10 63c0-13 8-19 22-19s22 6 22 19z', fill);

/**
 * Within an array, later shapes cover earlier ones. The keys also build the search pattern in
 * `with-icons.ts`, joined without escaping, so a key must not contain characters special to
 * regular expressions. The pattern accepts an optional U+FE0F after the key but does not capture
 * it, so a key written without it matches both forms of the sign and still finds its drawing here.
 */
export const DRAWINGS: Readonly<Record<string, readonly SVGTemplateResult[]>> = {
  '🏆': [
    line('M16 12H6c0 13 5 18 14 20M48 12h10c0 13-5 18-14 20', AMBER, 5),
    box(28, 38, 8, 14, 0, AMBER),
    shape('M14 4h36v16c0 14-8 22-18 22s-18-8-18-22z', GOLD),
    box(17, 51, 30, 10, 3, GOLD),
    shape(STAR, PAPER),
  ],
  '👑': [
    shape('M11 48 5 19l15 11 12-19 12 19 15-11-6 29z', GOLD),
    box(11, 50, 42, 8, 2, AMBER),
    dot(5, 18, 4.5, GOLD),
    dot(32, 10, 4.5, GOLD),
    dot(59, 18, 4.5, GOLD),
    dot(32, 38, 4.5, RED),
  ],
  '🥇': medal(GOLD, '#b87410'),
  '🥈': medal('#e6e9f5', '#7f86a3'),
  '🥉': medal('#e0965a', '#8c5226'),
  '⚓': [
    line(
      'M32 18v40M20 26h24M8 38c2 13 12 20 24 20s22-7 24-20M4 45l4-8 9 4M60 45l-4-8-9 4M32 4a7 7 0 1 0 .1 0',
      SKY,
      5.5,
    ),
  ],
  '💥': [
    shape('m32 1 7 17 17-10-7 18 15 7-17 6 9 18-18-9-7 16-6-17-18 9 9-17L0 31l17-6L8 8l17 10z', '#ff6a3d'),
    shape('m32 15 4 10 9-5-4 10 9 3-10 3 5 10-10-5-4 9-3-10-10 5 5-9-9-4 10-3-5-9 9 5z', GOLD),
    dot(32, 33, 5, PAPER),
  ],
  '📸': [
    box(20, 9, 24, 14, 4, LILAC),
    box(2, 17, 60, 40, 8, PAPER),
    dot(32, 37, 15, GOLD),
    dot(32, 37, 10.5, INK),
    dot(28, 33, 3, PAPER),
    dot(53, 25, 3, RED),
  ],
  '📱': [box(14, 2, 36, 60, 7, PAPER), box(18, 8, 28, 44, 3, BLUE), dot(32, 57, 2.5, INK)],
  '🔤': [
    box(1, 32, 29, 29, 6, RED),
    box(34, 32, 29, 29, 6, GOLD),
    box(17.5, 0, 29, 29, 6, BLUE),
    line('m25 22 7-16 7 16m-11-5h8M11 39v15h6a4 4 0 0 0 0-8h-5 4a3.5 3.5 0 0 0 0-7z', PAPER, 3.4),
    line('M54 41a7.5 7.5 0 1 0 0 11', INK, 3.4),
  ],
  '💬': [
    box(2, 8, 60, 40, 14, PAPER),
    shape('M16 44v16l18-16z', PAPER),
    dot(18, 28, 4.5, BLUE),
    dot(32, 28, 4.5, RED),
    dot(46, 28, 4.5, AMBER),
  ],
  '📐': [
    shape('M6 3v55h55zm13 31 12 12H19z', GOLD),
    line('M8 20h4M8 30h4M8 40h4M22 56v-4M32 56v-4M42 56v-4', INK, 2),
  ],
  '🎤': [
    box(21, 2, 22, 38, 11, GOLD),
    line('M13 30c0 24 38 24 38 0M32 49v11m-11 0h22', PAPER, 4.5),
    line('M27 14h10M27 22h10', AMBER, 3),
  ],
  '⚡': [shape('M38 1 10 37h18l-4 26 30-38H35z', GOLD)],
  '🤵': [
    shoulders(BLUE),
    shape('m24 44 8 19 8-19z', PAPER),
    dot(32, 22, 16, '#8c5226'),
    ...face,
    shape('M17 25c0-18 30-18 30 0-9-1-17-3-21-7-2 4-5 6-9 7z', '#8c5226'),
    shape('m25 45 14 7v-7l-14 7z', RED),
  ],
  '👰': [
    shape('M32 3C12 3 10 30 3 60h58C54 30 52 3 32 3z', '#e6dcff'),
    shoulders(PINK),
    dot(32, 25, 17, '#b9592a'),
    ...face,
    shape('M17 27c0-20 30-20 30 0-7-2-12-5-15-9-3 4-8 7-15 9z', '#b9592a'),
    line('M22 11q10-6 20 0', GOLD, 4),
  ],
  '👵': [
    shoulders('#a86bff'),
    dot(32, 8, 7, PAPER),
    dot(32, 25, 17, '#d5d9ea'),
    ...face,
    line('M26.5 24.5a4.5 4.5 0 1 0 .1 0M37.5 24.5a4.5 4.5 0 1 0 .1 0', INK, 1.5),
  ],
  '👤': [dot(32, 22, 15, 'currentColor'), shoulders('currentColor')],
  '💞': [shape(HEART, PINK), line('M12 22q0-7 7-8', PAPER, 3.5)],
  '🙈': [shape(HEART, LILAC), line('m32 17-6 11 11 8-7 9 2 12', INK, 4)],
  '🥂': [
    shape('m14 5 15 4-4 21c-2 13-20 8-16-4zM50 5 35 9l4 21c2 13 20 8 16-4z', GOLD),
    line('m15 38-5 19m-7-2 14 4M49 38l5 19m7-2-14 4', PAPER, 3.5),
  ],
  '🔒': [line('M19 30V19a13 13 0 0 1 26 0v11', PAPER, 7), box(9, 28, 46, 33, 7, GOLD), dot(32, 44, 5, INK)],
  '🔔': [
    dot(32, 54, 8, AMBER),
    shape('M32 3C18 5 14 16 14 28c0 12-4 16-9 23h54c-5-7-9-11-9-23C50 16 46 5 32 3z', GOLD),
  ],
  '🎯': [dot(32, 32, 30, RED), dot(32, 32, 22, PAPER), dot(32, 32, 14, RED), dot(32, 32, 6, PAPER)],
  '💧': [
    shape('M32 2c9 14 21 26 21 39a21 21 0 0 1-42 0C11 28 23 16 32 2z', SKY),
    line('M20 42q1 9 10 11', PAPER, 4),
  ],
  '🏁': [
    box(10, 6, 48, 33, 0, PAPER),
    shape(
      'M10 6h12v11H10zm24 0h12v11H34zM22 17h12v11H22zm24 0h12v11H46zM10 28h12v11H10zm24 0h12v11H34z',
      '#5a4a9a',
    ),
    line('M8 5v55', GOLD, 5),
  ],
  '🎲': [box(4, 4, 56, 56, 13, PAPER), dot(19, 19, 6, INK), dot(32, 32, 6, RED), dot(45, 45, 6, INK)],
  '📊': [box(4, 28, 16, 32, 3, BLUE), box(24, 6, 16, 54, 3, GOLD), box(44, 38, 16, 22, 3, RED)],
};
