/** Wzory płynnego tła. Każdy to ciało `float pattern(vec2 p)`: 0 jest najciemniejszą barwą palety, 1 najjaśniejszą. */

const mist = `
  p = bend(p, 1.);
  float far = clouds(p * .55 + vec2(t * .12, 0.));
  float near = clouds(p * vec2(.7, 1.3) - vec2(t * .22, 4.));
  float beams = noise(vec2((p.x + p.y * .7) * 2.2, .5)) * smoothstep(-1.2, 1., p.y);
  return .6 + far * 1.05 + near * .65 + beams * .45 + p.y * .12;`;

const flow = `
  p = bend(turn(-.35) * p * vec2(.55, 1.), 1.5);
  float lane = p.y * 1.7 + .35 * sin(p.x * 2.4 - t * .8);
  float wave = fract(lane);
  float shine = .5 + .5 * sin(p.x * 2. + floor(lane) * 2.4 - t * 1.3);
  float ribbon = pow(wave, 2.2) * smoothstep(1., .965, wave);
  float threads = .035 * sin(lane * TAU * 7.) * ribbon;
  return .3 + noise(p * .7) * .4 + ribbon * (.3 + .55 * shine) + threads;`;

const cells = `
  p = bend(p, .6) * 1.7;
  float nearness = 0., first = 0., tone = 0.;
  for (int n = 0; n < 9; n++) {
    vec2 cell = floor(p) + vec2(n % 3 - 1, n / 3 - 1);
    float weight = exp(-9. * distance(p, nucleus(cell)));
    nearness += weight;
    first = max(first, weight);
    tone += weight * (.5 + .5 * sin(hash(cell).z * TAU + t));
  }
  float inside = smoothstep(.42, 1., first / nearness);
  return .16 + inside * (.3 + .32 * tone / nearness) + .3 * pow(first, .3);`;

const gyroid = `
  vec3 at = vec3(turn(.5) * bend(p, .55) * 5., t * .7);
  float wall = dot(sin(at), cos(at.yzx));
  vec3 slope = cos(at) * cos(at.yzx) - sin(at.zxy) * sin(at);
  float tube = sqrt(max(0., 1. - wall * wall * 1.7));
  float lit = dot(normalize(vec3(slope.xy * wall, tube + .05)), vec3(-.45, .6, .66));
  return mix(.08 + .16 * abs(wall), .42 + .42 * lit + .2 * pow(max(lit, 0.), 14.), smoothstep(0., .35, tube));`;

const smoke = `
  vec2 rising = p * vec2(.85, .45) - vec2(0., t * .22);
  vec2 curl = vec2(clouds(rising), clouds(rising + 5.2));
  vec2 twist = vec2(clouds(rising + curl * 1.6 + 1.7), clouds(rising + curl * 1.6 + 9.2));
  float body = clouds(rising * .7 + twist * (.6 + warp * .28));
  float wisp = exp(-abs(body) * 5.);
  float column = cos(p.x * 2.6 + twist.x * 3. + sin(p.y * 1.5 - t * .5)) * .5 + .5;
  return .12 + column * column * (.42 + .45 * wisp - p.y * .12) + wisp * .12 + twist.y * .15;`;

const crystal = `
  p = turn(.4) * p * vec2(1.3, 1.9) + warp * .05 * sin(t * .3 + vec2(0., 2.));
  vec2 own, centre;
  float first = 9.;
  for (int n = 0; n < 9; n++) {
    vec2 cell = floor(p) + vec2(n % 3 - 1, n / 3 - 1), at = nucleus(cell);
    if (distance(p, at) < first) { first = distance(p, at); own = cell; centre = at; }
  }
  float rim = 9.;
  vec2 facing;
  for (int n = 0; n < 9; n++) {
    if (n == 4) continue;
    vec2 at = nucleus(own + vec2(n % 3 - 1, n / 3 - 1)), way = normalize(at - centre);
    float gap = dot((at + centre) * .5 - p, way);
    if (gap < rim) { rim = gap; facing = way; }
  }
  float lit = dot(facing, turn(t * .5 + hash(own).z * 1.5) * vec2(1., 0.));
  return .46 + lit * .3 + rim * .4 + noise(p * .35) * .4 + .22 * exp(-max(rim, 0.) * 70.);`;

const bloom = `
  float glow = .33 + noise(bend(p, 1.) * .55) * .6;
  for (float layer = 0.; layer < 3.; layer++) {
    vec2 q = bend(p, .08) * (1.1 + layer * .8) + vec2(layer * 7.3, -t * (.1 + layer * .07));
    for (int n = 0; n < 9; n++) {
      vec2 cell = floor(q) + vec2(n % 3 - 1, n / 3 - 1);
      vec3 own = hash(cell + 31.);
      float radius = .17 + .2 * own.x, away = distance(q, nucleus(cell));
      float disc = smoothstep(radius, radius * (.55 + layer * .18), away);
      float halo = smoothstep(1., 0., away);
      glow += pow(.5 + .5 * sin(t * .9 + own.y * TAU), 2.) * (disc * .25 + halo * halo * .12);
    }
  }
  return glow;`;

const silk = `
  p = bend(turn(.7) * p * vec2(1., .4), 1.3);
  float fold = p.x * 6. + 1.6 * sin(p.x * 2.3 + p.y * 2. + t * .6);
  float crest = .5 + .5 * sin(fold + .7 * sin(fold));
  return .22 + crest * .48 + pow(crest, 9.) * .26 + noise(p * .8) * .3;`;

const marble = `
  vec2 q = bend(p, 1.);
  float stone = clouds(q * 1.1 + 3.);
  float seam = sin(q.x * 1.7 + q.y * 2.4 + stone * 5. + clouds(q * 4.) * .9);
  float vein = exp(-abs(seam) * 7.) + .45 * exp(-abs(sin(seam * 3. + stone * 9. + 1.)) * 12.);
  return .36 + stone * .4 + seam * .17 + vein * .55;`;

const drape = `
  float light = .12;
  for (float layer = 0.; layer < 3.; layer++) {
    float x = p.x + warp * .06 * noise(vec2(p.x, p.y * .6 + layer * 5.));
    float above = p.y + .75 - layer * .45 + noise(vec2(x * .7 + t * .1, layer * 9.)) * .8;
    float rays = .6 + noise(vec2(x * 5., layer + .5)) * .8 + noise(vec2(x * 17., layer + .5)) * .35;
    light += smoothstep(-.14, .08, above) * exp(-max(above, 0.) * 1.7) * rays * .72;
  }
  return light;`;

const contours = `
  p = bend(p, .7);
  float height = .5 + noise(p * .6) * .85 + noise(p * 1.4 + 4.) * .2;
  float level = height * 11. + t * .4;
  float line = smoothstep(fwidth(level) * 1.4 + .03, 0., abs(fract(level + .5) - .5));
  return .1 + (height - fract(level) / 11. * 2.2) * .85 + line * .32;`;

const eddies = `
  vec2 q = p;
  for (float n = 0.; n < 6.; n++) {
    vec2 eye = vec2(mod(n, 3.) - 1., floor(n / 3.) - .5) * vec2(1.3, 1.1) + .3 * sin(t * .25 + n * vec2(2.1, 3.7));
    float spin = (mod(n, 2.) * 2. - 1.) * (4.5 + warp * .9) * (.8 + .2 * sin(t * .4 + n));
    q = eye + turn(spin * exp(-dot(q - eye, q - eye) * 3.6)) * (q - eye);
  }
  float band = sin(q.y * 4.2 + q.x * 1.3 + t * .7);
  return .52 + band * .33 + sin(q.y * 15. + t) * .05 + noise(q * .6) * .35;`;

/** Numer bez własnego wzoru dostaje najbliższy niższy. */
const PATTERNS: readonly (readonly [number, string])[] = [
  [23, eddies],
  [22, contours],
  [17, drape],
  [15, marble],
  [14, silk],
  [13, bloom],
  [11, crystal],
  [10, smoke],
  [3, gyroid],
  [2, cells],
  [1, flow],
];

export const fluidSource = (field: number): string => `
uniform float zoom, warp, seed;
uniform vec3 color1, color2, color3, color4;
#define t (time + seed)

// Gradienty się obracają, więc wzór przelewa się w miejscu, zamiast przesuwać.
float corner(vec2 cell, vec2 p) {
  vec3 own = hash(cell);
  float angle = own.x * TAU + t * (own.y - .5) * 1.3;
  return dot(vec2(cos(angle), sin(angle)), p - cell);
}
float noise(vec2 p) {
  vec2 cell = floor(p), f = p - cell, w = f * f * f * (f * (f * 6. - 15.) + 10.);
  float low = mix(corner(cell, p), corner(cell + vec2(1., 0.), p), w.x);
  return mix(low, mix(corner(cell + vec2(0., 1.), p), corner(cell + 1., p), w.x), w.y);
}
float clouds(vec2 p) {
  return noise(p) * .75 + noise(turn(.6) * p * 2.1 + 3.) * .33 + noise(turn(1.3) * p * 4.3 + 8.) * .14;
}
vec2 bend(vec2 p, float force) {
  return p + force * warp * .2 * vec2(noise(p * .7 + 11.3), noise(p * .7 - 5.6));
}
vec2 nucleus(vec2 cell) {
  vec3 own = hash(cell);
  return cell + .5 + .34 * sin(own.xy * TAU + t * (.3 + .4 * own.z));
}

float pattern(vec2 p) {${PATTERNS.find(([id]) => id <= field)?.[1] ?? mist}
}

vec3 paint(vec2 uv) {
  float f = max(pattern(uv * 1.9 / zoom), 0.);
  vec3 color = mix(color1, color2, smoothstep(-.05, .35, f));
  color = mix(color, color3, smoothstep(.18, .68, f));
  color = mix(color, color4, smoothstep(.5, 1., f));
  color += color4 * .3 * smoothstep(.9, 1.4, f);
  return color + (hash(gl_FragCoord.xy).x - .5) / 200.;
}`;
