import { clamp } from '../../../core/common/numbers.ts';
import { onWindows } from '../../../ui/web/frame-loop.ts';
import { createShaderCanvas, rgb, type Scene } from './shader-canvas.ts';

export interface AuroraOptions {
  zIndex: number;
  curtains: number;
  /** Odcień u dołu i u góry kurtyny, w stopniach. */
  hue: readonly [number, number];
  thickness: number;
  brightness: number;
  speed: number;
  blur: number;
  tilt: number;
  fps: number;
  saturate: number;
  floor: string;
  dither: boolean;
}

export interface Aurora {
  set(options: Partial<AuroraOptions>): void;
  stop(): void;
}

const DEFAULTS: AuroraOptions = {
  zIndex: 0,
  curtains: 16,
  hue: [85, 165],
  thickness: 0.6,
  brightness: 1,
  speed: 1,
  blur: 1.5,
  tilt: 22,
  fps: 30,
  saturate: 1,
  floor: '#030503',
  dither: true,
};

const SOURCE = `
uniform float curtains, thickness, brightness, blur, tilt, saturation, dither;
uniform vec2 hue;
uniform vec3 ground;

float streak(float x, float row) {
  return mix(hash(vec2(x, row)).x, hash(vec2(x + 1., row)).x, smoothstep(0., 1., fract(x)));
}
vec3 tint(float share) {
  vec3 pure = clamp(abs(mod(mix(hue.x, hue.y, share) / 60. + vec3(0., 4., 2.), 6.) - 3.) - 1., 0., 1.);
  return mix(vec3(1.), pow(pure, vec3(1.7)), .94);
}

// Kurtyna ma ostry, falujący dół i promienie, które gasną ku górze. Oddaje światło i jego miejsce w paśmie barw.
vec2 curtain(vec2 p, float i) {
  vec3 own = hash(vec2(i, 7.));
  float t = time * (.07 + .06 * own.z) + own.y * 40.;
  float along = smoothstep(min(.62, curtains * .02 - .2), 1., sin(p.x * (1.1 + own.z) + own.x * 50. + t * (own.y > .5 ? .8 : -.8)));
  float breath = along * (.55 + .45 * sin(t * .9 + i));
  if (breath < .002) return vec2(0.);

  float x = p.x + .11 * sin(p.x * 4.3 + t * 1.7 + p.y * 1.2) + .03 * sin(p.x * 11. - t * 2.3);
  float hem = fract(i * .618 + .3) * 1.05 - .62 + .13 * sin(x * 2.4 + t) + .045 * sin(x * 6.1 - t * 1.6 + i);
  float above = p.y - hem;
  float fine = streak(x * 70. + t * 5. + p.y * 3., i) - .5;
  float rays = streak(x * 17. - t * 2.5, i + 90.) + fine * .75 / (1. + blur * .45);
  float reach = thickness * (.11 + .16 * own.x) * (.6 + .8 * max(rays, 0.));
  float edge = .008 + blur * .011;
  float light = smoothstep(-edge, edge, above) * exp(-max(above, 0.) / reach) * (.55 + .7 * rays);
  light += .07 * exp(-abs(above) / (.05 + thickness * .1));
  return light * breath * vec2(1., clamp(own.z * 1.2 + above / reach * .22 - .05, 0., 1.));
}

vec3 stars(vec2 uv) {
  vec3 own = hash(uv * 34.);
  float away = length(fract(uv * 34.) - .2 - .6 * own.xy) / 34.;
  float twinkle = .6 + .4 * sin(time * (.4 + own.x) + own.y * 60.);
  return vec3(smoothstep(.86, 1., own.z) * twinkle * .55 * exp(-away * away * 4e5));
}

vec3 paint(vec2 uv) {
  vec2 p = turn(tilt) * uv;
  vec2 sum = vec2(0.);
  for (float i = 0.; i < curtains; i++) sum += curtain(p, i);
  // Potęga zostawia ciemne niebo między kurtynami, a tam, gdzie się nakładają, światło bieleje.
  float energy = pow(sum.x * pow(16. / curtains, .55), 1.45) * brightness * 1.55;
  vec3 light = 1. - exp(-energy * tint(sum.y / max(sum.x, 1e-5)) - energy * energy * .045);
  light = pow(light, vec3(.88));
  light = max(mix(vec3(dot(light, vec3(.3, .59, .11))), light, saturation), 0.);
  light *= 1. - .35 * dot(uv, uv);
  float noise = hash(gl_FragCoord.xy + floor(fract(time * 7.) * 500.)).x - .5;
  return ground + (light + stars(uv) * exp(-sum.x * 3.)) * (1. - ground) + dither * noise / 160.;
}`;

function sceneOf(options: AuroraOptions): Scene {
  const { hue, thickness, brightness, blur, tilt, speed, floor } = options;
  const [mostCurtains, mostFps] = onWindows() ? [16, 24] : [48, 60];
  return {
    source: SOURCE,
    uniforms: {
      curtains: clamp(Math.round(options.curtains), 4, mostCurtains),
      hue,
      thickness,
      brightness,
      blur,
      tilt: (tilt * Math.PI) / 180,
      saturation: options.saturate,
      dither: Number(options.dither),
      ground: rgb(floor),
    },
    speed,
    fps: Math.min(mostFps, options.fps),
    tallest: 720,
    still: `linear-gradient(${tilt}deg, ${floor} 8%, hsl(${hue[0]} 70% 26%) 42%, hsl(${hue[1]} 70% 16%) 62%, ${floor})`,
  };
}

/** Zorza wypełnia `container`, który musi mieć własne `position`. */
export function createAurora(container: HTMLElement, first: Partial<AuroraOptions> = {}): Aurora {
  let options = { ...DEFAULTS, ...first };
  const picture = createShaderCanvas(sceneOf(options));
  picture.canvas.style.zIndex = String(options.zIndex);
  container.append(picture.canvas);
  return {
    set(changed) {
      options = { ...options, ...changed };
      picture.show(sceneOf(options));
    },
    stop: picture.stop,
  };
}
