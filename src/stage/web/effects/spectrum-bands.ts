const LOWEST_HZ = 32;
const OCTAVES = 9;
/** Muzyka słabnie ku wysokim tonom; bez wyrównania prawa połowa ekranu stałaby pusta. */
const TILT_DB_PER_OCTAVE = 3.5;
const RANGE_DB = 50;
/** Głośne pasmo podnosi sąsiadów: z daleka widać wzgórza, nie pojedyncze igły. */
const SPILL_PER_OCTAVE = 0.06;
/** Ciszej niż to zostaje nisko, żeby szum pustej sali nie tańczył. */
const QUIETEST_CEILING_DB = -48;

export interface Bands {
  /** 0..1, od basów. */
  levels: number[];
  peaks: number[];
}

/** Głośność pasma w dB; pasmo węższe od prążka bierze wartość spomiędzy sąsiadów. */
function bandDb(spectrum: Float32Array, from: number, to: number): number {
  const at = (bin: number) => Math.max(-160, spectrum[bin] ?? -160);
  const middle = (from + to) / 2;
  const below = Math.floor(middle);
  let loudest = at(below) + (at(below + 1) - at(below)) * (middle - below);
  for (let bin = Math.ceil(from); bin <= to; bin++) loudest = Math.max(loudest, at(bin));
  return loudest;
}

function spill(levels: readonly number[], perOctave: number): number[] {
  let carried = 0;
  return levels.map((level) => {
    carried = Math.max(level, carried * SPILL_PER_OCTAVE ** (1 / perOctave));
    return carried;
  });
}

/** Pasma jednego kanału. Skala idzie za głośnością sali, więc obraz żyje i przy obiedzie, i na parkiecie. */
export function createBandReader(analyser: AnalyserNode): (perOctave: number, seconds: number) => Bands {
  const spectrum = new Float32Array(analyser.frequencyBinCount);
  const bin = (octave: number) => (LOWEST_HZ * 2 ** octave * analyser.fftSize) / analyser.context.sampleRate;
  let ceiling = QUIETEST_CEILING_DB;
  let peaks: number[] = [];

  return (perOctave, seconds) => {
    analyser.getFloatFrequencyData(spectrum);
    const decibels = Array.from({ length: OCTAVES * perOctave }, (_, band) => {
      const octave = band / perOctave;
      return bandDb(spectrum, bin(octave), bin(octave + 1 / perOctave)) + (octave - 4) * TILT_DB_PER_OCTAVE;
    });
    ceiling = Math.max(QUIETEST_CEILING_DB, ceiling - 3 * seconds, ...decibels);
    const own = decibels.map((db) => Math.max(0, 1 - (ceiling - db) / RANGE_DB) ** 1.5);
    const levels = spill(spill(own, perOctave).reverse(), perOctave).reverse();
    peaks = levels.map((level, band) => Math.max(level, (peaks[band] ?? 0) - 0.3 * seconds));
    return { levels, peaks };
  };
}
