/*
 * Turns a place in the list of analyser looks into complete spectrum options. Three layers are
 * merged, and the later ones win: the base, the look, then the slide's own gradient.
 */
import { aroundList } from '../../../core/common/numbers.ts';
import { textOf } from '../../../core/common/read.ts';
import { ANALYSER_LOOKS, type AnalyserLook } from '../../common/presentation.ts';
import { BASE_SPECTRUM, type SpectrumOptions } from '../effects/spectrum-options.ts';

/**
 * Holds only differences from the base, so the empty equalizer is the base itself.
 */
const LOOKS: Record<AnalyserLook, Partial<SpectrumOptions>> = {
  equalizer: {},
  'equalizer-mirror': { mirror: 2 },
  spectrum: { mode: 1, gradient: 'prism' },
  led: { ledBars: true, trueLeds: true, mode: 3, gradient: 'classic' },
  reflex: { reflexRatio: 0.5, reflexAlpha: 0.25, gradient: 'prism', showPeaks: true },
  lumi: { lumiBars: true, mode: 3, gradient: 'steelblue', alphaBars: true },
  radial: { radial: true, spinSpeed: 2, mode: 5, showBgColor: false },
  prism: { radial: true, radialInvert: true, mode: 8, gradient: 'prism', spinSpeed: 1 },
  graph: { mode: 10, fillAlpha: 0.5, lineWidth: 2 },
  dual: { channelLayout: 'dual-vertical', gradientRight: 'orangered', splitGradient: true },
};

/**
 * A given gradient colours both channels, so dual loses its orangered; an empty one leaves the
 * look's colours alone.
 */
export function lookOptions(position: number, vizGradient: unknown): SpectrumOptions {
  const look = aroundList(ANALYSER_LOOKS, position) ?? 'equalizer';
  const gradient = textOf(vizGradient);
  return { ...BASE_SPECTRUM, ...LOOKS[look], ...(gradient && { gradient, gradientRight: gradient }) };
}
