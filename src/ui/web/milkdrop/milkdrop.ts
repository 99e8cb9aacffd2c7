import { clamp } from '../../../core/common/numbers.ts';
import { attempt } from '../attempt.ts';
import { frameLoop, isFrameDue } from '../frame-loop.ts';
import type { AudioFrame, MilkdropLibrary } from './library.ts';

const MOST_PIXELS = 1920 * 1080;

// Biblioteka czyta 1024 próbki; krótsza cisza byłaby dla niej pełnym wychyleniem.
const FLAT = new Uint8Array(1024).fill(128);
const SILENCE: AudioFrame = { timeByteArray: FLAT, timeByteArrayL: FLAT, timeByteArrayR: FLAT };

export interface MilkdropOptions {
  fps: number;
  blendSeconds: number;
  /** O ile decybeli podbić mikrofon. */
  gainDb: number;
  /** Stały krok czasu na klatkę; bez niego obraz idzie według zegara. */
  stepSeconds?: number;
  /** Przy każdej klatce ekranu, przed rysowaniem; `false` pomija rysowanie. */
  onFrame?(now: number): boolean;
}

export interface Milkdrop {
  readonly canvas: HTMLCanvasElement;
  showPreset(name: string): void;
  /** Bez strumienia obraz rusza się sam, w ciszy. Strumień zamyka ten, kto go otworzył. */
  listenTo(stream: MediaStream | undefined): void;
  /** Przeglądarka mogła uśpić dźwięk do pierwszego kliknięcia. */
  resume(): void;
  /** Basy w tej chwili; 1 to ich średni poziom. */
  bassLevels(): { bass: number; bass_att: number };
  stop(): void;
}

export class NoWebGl2Error extends Error {
  constructor() {
    super('WebGL2 wymagany');
  }
}

export function measureSize(width: number, height: number, deviceRatio: number) {
  const ratio = clamp(deviceRatio || 1, 1, 2);
  const scale = ratio * Math.min(1, Math.sqrt(MOST_PIXELS / (width * height * ratio * ratio)));
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}

/** Rysuje na własnym płótnie, które wypełnia `holder`. Rusza od razu, więc nie ma tu na co czekać. */
export function startMilkdrop(
  library: MilkdropLibrary,
  holder: HTMLElement,
  options: MilkdropOptions,
): Milkdrop {
  const measure = () =>
    measureSize(
      holder.clientWidth || innerWidth || 1,
      holder.clientHeight || innerHeight || 1,
      devicePixelRatio,
    );
  const canvas = Object.assign(document.createElement('canvas'), measure());
  canvas.style.cssText = 'display: block; width: 100%; height: 100%';
  const gl = openWebGl(canvas);
  const context = new AudioContext();
  const visualiser = library.createVisualizer(context, canvas, {
    ...measure(),
    pixelRatio: 1,
    textureRatio: 1,
  });
  const gain = new GainNode(context, { gain: 10 ** (options.gainDb / 20) });
  visualiser.connectAudio(gain);
  holder.append(canvas);

  let source: MediaStreamAudioSourceNode | undefined;
  let drawnAt = 0;
  let frame = requestAnimationFrame(draw);
  function draw(now: number) {
    frame = requestAnimationFrame(draw);
    if (options.onFrame?.(now) === false || !isFrameDue(now - drawnAt, options.fps)) return;
    drawnAt = now;
    // Zepsuty motyw gubi klatkę, a nie cały pokaz.
    attempt(() =>
      visualiser.render({ elapsedTime: options.stepSeconds, audioLevels: source ? undefined : SILENCE }),
    );
  }

  // Na słabej karcie lepiej rysować mniej ostro, niż się zacinać.
  let sharpness = 1;
  const pace = frameLoop(
    () => options.fps,
    () => {
      if (pace.sharpness === sharpness) return;
      sharpness = pace.sharpness;
      resize();
    },
  );

  function resize() {
    const full = measure();
    const size = { width: Math.ceil(full.width * sharpness), height: Math.ceil(full.height * sharpness) };
    if (size.width === canvas.width && size.height === canvas.height) return;
    Object.assign(canvas, size);
    attempt(() => visualiser.setRendererSize(size.width, size.height));
  }
  const watcher = new ResizeObserver(resize);
  watcher.observe(holder);
  addEventListener('resize', resize);

  function resume() {
    if (context.state === 'suspended') void context.resume();
  }

  return {
    canvas,
    showPreset(name) {
      const preset = library.presets.get(name);
      if (preset) visualiser.loadPreset(preset, options.blendSeconds);
    },
    listenTo(stream) {
      source?.disconnect();
      source = stream && context.createMediaStreamSource(stream);
      source?.connect(gain);
      resume();
    },
    resume,
    bassLevels() {
      const { audioLevels, frameNum } = visualiser.renderer;
      visualiser.audio.sampleAudio();
      // Przez pierwsze 50 klatek biblioteka trzyma basy przy jedynce.
      audioLevels.updateAudioLevels(30, Math.max(50, frameNum));
      return { bass: audioLevels.bass, bass_att: audioLevels.bass_att };
    },
    stop() {
      if (context.state === 'closed') return;
      cancelAnimationFrame(frame);
      pace.stop();
      watcher.disconnect();
      removeEventListener('resize', resize);
      attempt(() => visualiser.disconnectAudio(gain));
      context.close().catch(() => undefined);
      // Strona ma szesnaście kontekstów, a potem przeglądarka odbiera najstarszy, choćby czynny.
      gl.getExtension('WEBGL_lose_context')?.loseContext();
      canvas.remove();
    },
  };
}

/** Pierwsze pytanie o kontekst ustala jego cechy, więc są tu te, o które poprosiłaby biblioteka. */
function openWebGl(canvas: HTMLCanvasElement): WebGL2RenderingContext {
  const gl = canvas.getContext('webgl2', {
    powerPreference: 'high-performance',
    alpha: false,
    antialias: false,
    depth: false,
    stencil: false,
    premultipliedAlpha: false,
  });
  if (!gl) throw new NoWebGl2Error();
  return gl;
}
