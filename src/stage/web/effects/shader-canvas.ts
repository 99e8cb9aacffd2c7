/*
 * Runs one fragment shader over a whole canvas, frame by frame. The scene supplies the shader
 * body, its uniforms, the speed and the frame rate; each frame reads the current scene, rebuilds
 * the program only if the source text differs, advances the clock and draws. The clock lives
 * outside the scene, so swapping scenes keeps the motion continuous. Without WebGL2 the loop is
 * stopped and the CSS background of the scene is all that shows.
 */
import { fitCanvas, frameLoop } from '../../../ui/web/frame-loop.ts';

export interface Scene {
  /** Ciało shadera: ma zdefiniować `vec3 paint(vec2 uv)`, ze środkiem w zerze i wysokością 1. */
  source: string;
  /**
   * Names must match the uniforms declared in the source. A value is a number or a list of up to
   * three, matching the uniform1fv to uniform3fv calls that upload it.
   */
  uniforms: Record<string, number | readonly number[]>;
  speed: number;
  fps: number;
  /** Więcej wierszy ten obraz nie potrzebuje. */
  tallest: number;
  /** Tło CSS w tych samych barwach, dla komputera bez WebGL. */
  still: string;
}

export interface ShaderCanvas {
  readonly canvas: HTMLCanvasElement;
  show(scene: Scene): void;
  stop(): void;
}

/**
 * A single triangle with corners (-1, -1), (3, -1) and (-1, 3) covers the whole viewport, so no
 * vertex buffer is needed.
 */
const CORNERS = `#version 300 es
void main() { gl_Position = vec4(gl_VertexID == 1 ? 3. : -1., gl_VertexID == 2 ? 3. : -1., 0., 1.); }`;

const fragment = (source: string) => `#version 300 es
precision highp float;
precision highp int;
uniform vec2 size;
uniform float time;
out vec4 pixel;
const float TAU = 6.2831853;

// Na liczbach całkowitych, bo skrót z sinusa po kilku godzinach rozpada się w pasy.
vec3 hash(vec2 cell) {
  uvec2 n = uvec2(ivec2(floor(cell)) + 32768);
  uint h = n.x * 1597334677u ^ n.y * 3812015801u;
  h = (h ^ h >> 15) * 2246822519u;
  h ^= h >> 13;
  return vec3(uvec3(h, h * 16807u, h * 48271u) >> 8) / 16777216.;
}
mat2 turn(float angle) { float c = cos(angle), s = sin(angle); return mat2(c, s, -s, c); }
${source}
void main() { pixel = vec4(paint((gl_FragCoord.xy - .5 * size) / size.y), 1.); }`;

/** Czas zawraca, zanim urośnie na tyle, że karta graficzna zgubi ułamki. */
const TURN_BACK = 2000;

/**
 * Expects the six-digit form with a leading hash sign; '#ff0080' becomes 1, 0 and about 0.5.
 */
export const rgb = (hex: string): number[] =>
  [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255);

function compile(gl: WebGL2RenderingContext, source: string): WebGLProgram {
  const program = gl.createProgram();
  for (const [kind, text] of [
    [gl.VERTEX_SHADER, CORNERS],
    [gl.FRAGMENT_SHADER, fragment(source)],
  ] as const) {
    const shader = gl.createShader(kind);
    if (!shader) continue;
    gl.shaderSource(shader, text);
    gl.compileShader(shader);
    gl.attachShader(program, shader);
    if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS))
      console.warn('Shader tła:', gl.getShaderInfoLog(shader));
    // Deleting only marks the shader: it stays alive while attached to the program, and goes away
    // together with it.
    gl.deleteShader(shader);
  }
  gl.linkProgram(program);
  return program;
}

/** Płótno wypełnione jednym shaderem. Scenę wolno zmieniać w biegu: ruch idzie dalej bez skoku. */
export function createShaderCanvas(first: Scene): ShaderCanvas {
  const canvas = document.createElement('canvas');
  canvas.style.cssText = 'position: absolute; inset: 0; width: 100%; height: 100%';
  const gl = canvas.getContext('webgl2', { antialias: false, depth: false });
  let scene = first;
  let built: { source: string; program: WebGLProgram } | undefined;
  let clock = 20;

  // Po restarcie sterownika przeglądarka odda kontekst tylko temu, kto o to poprosił.
  const awaitRestore = (event: Event) => {
    event.preventDefault();
    // Programs do not survive a lost context, so forgetting this one makes the first frame after
    // the restore compile again.
    built = undefined;
  };
  canvas.addEventListener('webglcontextlost', awaitRestore);

  const loop = frameLoop(
    () => scene.fps,
    (seconds) => {
      if (!gl || gl.isContextLost() || !fitCanvas(canvas, scene.tallest, loop.sharpness)) return;
      if (built?.source !== scene.source) {
        gl.deleteProgram(built?.program ?? null);
        built = { source: scene.source, program: compile(gl, scene.source) };
        gl.useProgram(built.program);
      }
      // The clock runs round 0..4000 and time is folded into a triangle wave, so the motion
      // reverses instead of jumping: clock 1900 gives time 1900, and clock 2100 gives 1900 again.
      clock = (clock + seconds * scene.speed) % (2 * TURN_BACK);
      const time = TURN_BACK - Math.abs(clock - TURN_BACK);
      // Placed after the scene's own uniforms, time and size win over entries with the same names.
      const uniforms = { ...scene.uniforms, time, size: [canvas.width, canvas.height] };
      for (const [name, value] of Object.entries(uniforms)) {
        const values = [value].flat();
        // A uniform the shader does not use has a null location, and WebGL silently ignores the
        // upload.
        gl[`uniform${values.length as 1 | 2 | 3}fv`](gl.getUniformLocation(built.program, name), values);
      }
      gl.viewport(0, 0, canvas.width, canvas.height);
      gl.drawArrays(gl.TRIANGLES, 0, 3);
    },
  );
  if (!gl) loop.stop();

  function show(next: Scene) {
    scene = next;
    // Set on each change of scene, also without WebGL, where it is the only visible part.
    canvas.style.background = scene.still;
  }
  show(first);

  return {
    canvas,
    show,
    stop() {
      loop.stop();
      canvas.removeEventListener('webglcontextlost', awaitRestore);
      // Strona ma tylko szesnaście kontekstów.
      gl?.getExtension('WEBGL_lose_context')?.loseContext();
      canvas.remove();
    },
  };
}
