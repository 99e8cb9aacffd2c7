import { notes } from '../band.ts';
import { mastered, type Titled } from './built-in.ts';
import { dances } from './dances.ts';
import { evergreens, type Melody, singAlongs } from './melodies.ts';
import { perform } from './players.ts';

/** Melodia zapisana nisko idzie oktawę w górę, ponad akordy. */
function aboveChords(tune: string): string {
  const lowest = Math.min(...notes(tune).flatMap(({ pitches }) => pitches));
  const highest = Math.max(...notes(tune).flatMap(({ pitches }) => pitches));
  if (lowest > 300 || highest > 600) return tune;
  return tune.replace(/([a-g][#b]?)(\d)/g, (_, name: string, octave: string) => name + (Number(octave) + 1));
}

function recorded([title, dance, tempo, chords, tune, times]: Melody): Titled {
  return mastered('melodia', title, () =>
    perform({ ...dances[dance], tempo, chords, tune: aboveChords(tune), times }),
  );
}

export const singAlongTunes = singAlongs.map(recorded);
export const evergreenTunes = evergreens.map(recorded);
