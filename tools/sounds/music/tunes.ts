import { notes } from '../band.ts';
import { mastered, type Titled } from './built-in.ts';
import { dances } from './dances.ts';
import { evergreens, type Melody, singAlongs } from './melodies.ts';
import { perform } from './players.ts';

/** C, D, F, G i B na zmianę, żeby lista nie brzmiała jak jeden długi utwór. */
const KEYS = [0, 2, 5, 7, -2];

/** Melodia ma leżeć ponad akordami, w oktawie od a4 do a5. */
function octavesUp(tune: string, key: number): number {
  const pitches = notes(tune).flatMap((note) => note.pitches.map(Math.log2));
  const middle = pitches.reduce((sum, pitch) => sum + pitch, 0) / pitches.length;
  return Math.round(Math.log2(622) - middle - key / 12);
}

function recorded([title, dance, tempo, chords, tune, times]: Melody, place: number): Titled {
  const key = KEYS[place % KEYS.length] ?? 0;
  const octaves = octavesUp(tune, key);
  return mastered('melodia', title, () =>
    perform({ ...dances[dance], tempo, chords, tune, times, key, octaves, ending: 'chord' }),
  );
}

export const singAlongTunes = singAlongs.map(recorded);
export const evergreenTunes = evergreens.map(recorded);
