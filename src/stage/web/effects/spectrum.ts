/*
 * Taps an audio node and animates its spectrum on two stacked canvases. The signal is brought to
 * two channels and feeds three analysers, one for the whole and one for each side. A frame copies
 * the smoothing to the analysers, clears the main canvas, draws the chosen look there and then
 * paints a shrunken, blurred copy of it on the canvas below, so the glow has to come last. Options
 * are read afresh in each frame, which is how a change takes effect without a restart.
 */
import { fitCanvas, frameLoop } from '../../../ui/web/frame-loop.ts';
import { createBandReader } from './spectrum-bands.ts';
import { drawPlot, drawWheel } from './spectrum-drawing.ts';
import { bandsPerOctave, paletteOf, type SpectrumOptions } from './spectrum-options.ts';

export interface Spectrum {
  setOptions(options: SpectrumOptions): void;
  destroy(): void;
}

function addCanvas(container: HTMLElement): CanvasRenderingContext2D {
  const canvas = container.appendChild(document.createElement('canvas'));
  canvas.style.cssText = 'position: absolute; inset: 0; width: 100%; height: 100%';
  return canvas.getContext('2d') as CanvasRenderingContext2D;
}

/** Analizator widma tego, co płynie z `input`. Niczego nie odtwarza. */
export function createSpectrum(container: HTMLElement, input: AudioNode, first: SpectrumOptions): Spectrum {
  const { context } = input;
  // Mikrofon mono ma grać na obu kanałach.
  const stereo = input.connect(new GainNode(context, { channelCount: 2, channelCountMode: 'explicit' }));
  const sides = stereo.connect(new ChannelSplitterNode(context, { numberOfOutputs: 2 }));
  const analyser = () => new AnalyserNode(context, { fftSize: 8192 });
  const [both, left, right] = [analyser(), analyser(), analyser()] as const;
  stereo.connect(both);
  sides.connect(left, 0);
  sides.connect(right, 1);
  // Each reader keeps its own ceiling and peaks between frames, so the channels scale
  // independently and a reader must not be recreated per frame.
  const read = { both: createBandReader(both), left: createBandReader(left), right: createBandReader(right) };

  // Poświata to ten sam obraz w miniaturze, rozciągnięty pod spodem: prawie nic nie kosztuje.
  const glow = addCanvas(container);
  Object.assign(glow.canvas, { width: 192, height: 108 });
  const pen = addCanvas(container);
  let options = first;
  let angle = 0;

  // Baseline and reach are fractions of the canvas height, and the sign of reach gives the
  // direction: positive grows upwards, negative downwards.
  function drawChannel(channel: keyof typeof read, seconds: number, baseline: number, reach: number) {
    const { width, height } = pen.canvas;
    const gradient = channel === 'right' && options.splitGradient ? options.gradientRight : options.gradient;
    const bands = read[channel](bandsPerOctave(options.mode), seconds);
    // Canvas y points down while plots grow towards positive y, so a positive reach needs the
    // vertical flip. The 4% offset centres a plot 92% wide.
    pen.setTransform(1, 0, 0, -Math.sign(reach), width * 0.04, height * baseline);
    drawPlot(pen, {
      ...bands,
      width: width * 0.92,
      height: height * Math.abs(reach),
      palette: paletteOf(gradient),
      options,
    });
    pen.resetTransform();
  }

  function drawReflection(waterline: number) {
    const { width, height } = pen.canvas;
    pen.save();
    // Opacity is doubled and capped at 1, so a reflexAlpha of 0.5 already gives full strength
    // before the fade below.
    pen.globalAlpha = Math.min(1, options.reflexAlpha * 2);
    // The flip sends y to 2.015 * waterline - y, so the foot of the bars lands at 1.015 *
    // waterline and a thin gap remains between picture and reflection.
    pen.setTransform(1, 0, 0, -1, 0, waterline * 2.015);
    pen.drawImage(pen.canvas, 0, 0, width, waterline, 0, 0, width, waterline);
    pen.restore();
    const depth = pen.createLinearGradient(0, waterline, 0, height);
    depth.addColorStop(0, '#0000');
    depth.addColorStop(0.85, '#000');
    pen.save();
    // This mode erases by the alpha of the fill: nothing at the waterline, everything from 85% of
    // the way to the bottom edge.
    Object.assign(pen, { globalCompositeOperation: 'destination-out', fillStyle: depth });
    pen.fillRect(0, waterline, width, height);
    pen.restore();
  }

  function drawLook(seconds: number) {
    const { width, height } = pen.canvas;
    if (options.radial) {
      // Revolutions per minute become radians: at 2 rpm, one second adds 2π / 30, or 12 degrees.
      // The remainder keeps the angle within one turn.
      angle = (angle + (seconds * options.spinSpeed * Math.PI) / 30) % (2 * Math.PI);
      pen.translate(width / 2, height / 2);
      pen.rotate(angle);
      const bands = read.both(bandsPerOctave(options.mode), seconds);
      drawWheel(
        pen,
        bands,
        Math.min(width, height) * 0.45,
        paletteOf(options.gradient),
        options.radialInvert,
      );
      pen.resetTransform();
    } else if (options.channelLayout === 'dual-vertical') {
      // The baselines lie just above and below the middle, leaving a gap of 1% of the height; left
      // grows up and right grows down.
      drawChannel('left', seconds, 0.495, 0.44);
      drawChannel('right', seconds, 0.505, -0.44);
    } else {
      const baseline = options.reflexRatio ? 1.1 - options.reflexRatio : 0.94;
      // Subtracting 0.06 from the baseline keeps the top of a full bar 6% below the upper edge,
      // wherever the baseline lies.
      drawChannel('both', seconds, baseline, baseline - 0.06);
      if (options.reflexRatio) drawReflection(height * baseline);
    }
  }

  function drawGlow() {
    const { width, height } = glow.canvas;
    // The previous frame left a blur and reduced alpha on this context. They must be reset first,
    // so that the opaque black really covers the old picture.
    Object.assign(glow, { filter: 'none', globalAlpha: 1, fillStyle: '#000' });
    glow.fillRect(0, 0, width, height);
    if (options.showBgColor) {
      Object.assign(glow, { globalAlpha: options.bgAlpha, fillStyle: paletteOf(options.gradient).ground });
      glow.fillRect(0, 0, width, height);
    }
    Object.assign(glow, { filter: 'blur(7px)', globalAlpha: 0.8 });
    glow.drawImage(pen.canvas, 0, 0, width, height);
  }

  const loop = frameLoop(
    () => 60,
    (seconds) => {
      if (!fitCanvas(pen.canvas, 1080, loop.sharpness)) return;
      for (const node of [both, left, right]) node.smoothingTimeConstant = options.smoothing;
      pen.clearRect(0, 0, pen.canvas.width, pen.canvas.height);
      drawLook(seconds);
      drawGlow();
    },
  );

  return {
    setOptions(changed) {
      options = changed;
    },
    destroy() {
      loop.stop();
      // Cuts only this one connection, leaving whatever else the caller has attached to the input.
      input.disconnect(stereo);
      pen.canvas.remove();
      glow.canvas.remove();
    },
  };
}
