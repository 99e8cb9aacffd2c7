import { textOf } from '../../../core/common/read.ts';
import { type PresentationSlide, vizPresetOf } from '../../common/presentation.ts';

/** Ikona, nazwa na liście slajdów i nazwa na liście wyboru. */
export const PRESETS = new Map<string, readonly [icon: string, short: string, long: string]>([
  ['deruzede', ['✨', 'Deruzede (aurora)', 'Deruzede (aurora / poświata)']],
  ['fluid-bg', ['🌊', 'Fluid-bg', 'Fluid-bg (płynne tło)']],
  ['equalizer', ['🎵', 'Equalizer', 'Equalizer (klasyczny)']],
  ['equalizer-mirror', ['🪞', 'Equalizer (mirror)', 'Equalizer (odbicie lustrzane)']],
  ['spectrum', ['🎚', 'Spektrum', 'Spektrum (wąskie pasma)']],
  ['led', ['🔢', 'LED Bars', 'LED Bars (klasyczny miernik)']],
  ['reflex', ['💧', 'Reflex', 'Reflex (odbicie w wodzie)']],
  ['lumi', ['✨', 'Lumi Bars', 'Luminous Bars (świetliste)']],
  ['radial', ['🌀', 'Radialny', 'Radialny (obrotowy)']],
  ['prism', ['🔮', 'Prism Radial', 'Prism Radial (pryzmat)']],
  ['graph', ['📈', 'Area Graph', 'Area Graph (wypełniona fala)']],
  ['dual', ['🎧', 'Dual Stereo', 'Dual Stereo (L+R oddzielnie)']],
  ['milkdrop', ['🌈', 'Milkdrop (500+ presetów)', 'Milkdrop (500+ presetów)']],
]);

const MARKS = {
  vizOverlayClock: '🕐',
  vizOverlayCountdown: '⏱',
  vizOverlayDbmeter: 'dB',
  vizOverlayLogo: '🖼',
  vizOverlayLogoBouncer: '🎵',
};

function describeVisualisation(slide: PresentationSlide): [string, string] {
  const [icon, label] = PRESETS.get(vizPresetOf(slide)) ?? ['🎵', 'Wizualizacja audio'];
  const marks = Object.entries(MARKS).flatMap(([key, mark]) =>
    slide[key as keyof typeof MARKS] ? [mark] : [],
  );
  return [icon, marks.length ? `${label} + ${marks.join(' ')}` : label];
}

export function describeSlide(slide: PresentationSlide): [thumbnail: string, description: string] {
  const group = slide.groupId ? `[${slide.groupId}] ` : '';
  const [text, src] = [textOf(slide.text), textOf(slide.src)];
  switch (slide.type) {
    case 'text':
      return ['TXT', `${group}${text.slice(0, 40)}${text.length > 40 ? '…' : ''}`];
    case 'image':
      return ['', group + (slide.caption || src || 'Zdjęcie')];
    case 'video':
      return ['VID', group + (src || 'Film')];
    case 'visualization':
      return describeVisualisation(slide);
    case 'clock':
      return ['🕐', `Zegar cyfrowy${slide.showSeconds === true ? ' (z sekundami)' : ''}`];
    case 'dbmeter':
      return ['📊', 'Decybelomierz'];
    case 'countdown':
      return ['⏱', `Odliczanie ${slide.minutes || 3} min`];
    case 'logo-bouncer':
      return ['🎵', `Logo Bouncer – ${src.split('/').at(-1) || 'domyślne logo'}`];
    default:
      return ['', ''];
  }
}
