/*
 * Fills in missing loudness gains in a music game's list, either from values already known or by
 * measuring in the background. Both ways match tracks by their `audio` string and leave a valid
 * gain alone. Measured values go into the live list after each track, and into the stored file
 * once the whole list is done.
 */
import { isWebAddress } from '../../core/common/play-address.ts';
import { createQueue } from '../../core/server/in-turn.ts';
import type { Frame } from '../../core/server/room.ts';
import { isGain } from '../common/play.ts';
import { iterMusicGameTracks, readTrackList, type TrackListConfig } from '../common/tracks.ts';
import type { ConfigFolder } from './config-folder.ts';

type Gains = ReadonlyMap<string, number>;

/**
 * When one address occurs twice with different gains, the later one wins.
 */
const gainsOf = (list: TrackListConfig): Gains =>
  new Map(
    iterMusicGameTracks(list).flatMap(({ audio, normalizedGain }) =>
      isGain(normalizedGain) ? [[audio, normalizedGain]] : [],
    ),
  );

/** `true`, gdy któryś utwór dostał mnożnik. */
function fillGains(list: TrackListConfig, gains: Gains): boolean {
  const lacking = iterMusicGameTracks(list).filter(
    ({ audio, normalizedGain }) => !isGain(normalizedGain) && gains.has(audio),
  );
  for (const track of lacking) track.normalizedGain = gains.get(track.audio);
  return lacking.length > 0;
}

/** Pomiar listy trwa minuty, więc idzie w tle, po zapisie, a wyniki dopisuje do tego, co wtedy jest w pliku. */
export function createListGains(
  { audio, onClose }: Frame,
  folder: ConfigFolder,
  current: () => TrackListConfig,
) {
  const oneByOne = createQueue(1);
  const stored = (name: string) => readTrackList(folder.readIfSound(name));
  let closed = false;
  onClose(() => {
    closed = true;
    // This empty task gets its turn after the jobs queued before it, so closing waits for them;
    // `closed` makes each stop after the track it is measuring.
    return oneByOne(async () => {});
  });

  async function ensureMusicTrackNormalizedGain(reference: string): Promise<number> {
    if (isWebAddress(reference)) return audio.loudness.analyzeLoudnessForUrl(reference);
    const file = await audio.places.resolveLocalAudioFilePath(reference);
    return file ? audio.loudness.analyzeLoudnessForFilePath(file) : 1;
  }

  async function normalizeMusicGameConfigTracks(name: string) {
    const gains = new Map<string, number>();
    for (const { audio: reference, normalizedGain } of iterMusicGameTracks(stored(name))) {
      if (!reference || isGain(normalizedGain) || gains.has(reference)) continue;
      gains.set(reference, await ensureMusicTrackNormalizedGain(reference));
      // Przerwany pomiar daje 1, a tego nie wolno zapamiętać.
      if (closed) return;
      // `current()` is asked again for each track, as the live list may have been replaced during
      // the measurement.
      fillGains(current(), gains);
    }
    await folder.inTurn(async () => {
      // Read afresh inside the folder's queue, so edits saved meanwhile survive; a track whose
      // address has changed gets no gain measured for the old one.
      const list = stored(name);
      if (fillGains(list, gains)) await folder.amend(name, list);
    });
  }

  return {
    /** Edytor nie zna mnożników zmierzonych po tym, jak wczytał listę. */
    reuse(list: TrackListConfig, name: string) {
      // The file goes first, so its gain beats the live list's.
      for (const known of [stored(name), current()]) fillGains(list, gainsOf(known));
    },
    measureLater(name: string) {
      oneByOne(() => normalizeMusicGameConfigTracks(name)).catch((error: Error) =>
        console.warn(`⚠️ Nie zapisano głośności utworów listy ${name}:`, error.message),
      );
    },
  };
}
