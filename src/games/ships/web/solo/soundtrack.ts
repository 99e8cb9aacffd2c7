/*
 * Plays the background music of the solo game on a single player and keeps its volume in step with
 * the server. The volume messages write the shared `level`, which the player also reads through a
 * callback.
 */
import { clamp01 } from '../../../../core/common/numbers.ts';
import { mediaAddress } from '../../../../ui/common/media-address.ts';
import { AudioNormalize, clampDigitalOutputLinear } from '../../../../ui/web/audio-levels.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { createPlayer } from '../../../../ui/web/sound-player.ts';
import type { ShipsSoloGame } from '../../common/solo.ts';

/** Podkład gry solo na telewizorze; idzie za wspólną głośnością gier. */
export function createSoundtrack(connection: Connection) {
  let level = 1;
  const player = createPlayer('soundtrack', () => level, 'Podkład statków:');

  // A message without a volume means full level. The level is multiplied by the cached gain of the
  // current file, so the loudness correction survives a volume change.
  function applyStatkiVolume(message?: { volume?: number }) {
    level = clamp01(message?.volume ?? 1);
    player.audio.volume = clampDigitalOutputLinear(level * AudioNormalize.getCachedGain(player.now?.file));
  }

  // The three messages set the same level: the latest one wins and they are not multiplied
  // together.
  connection.on('ships_solo_volume', applyStatkiVolume);
  connection.on('games_volume', applyStatkiVolume);
  connection.on('master_volume', applyStatkiVolume);
  connection.on('ships_solo_stop_music', player.stop);

  return {
    stopSoundtrack: player.stop,
    // Called for each state of a running game, so a file already playing only gets its loop
    // setting and does not start over. Without a file the music stops.
    startSoundtrack({ soundtrack, soundtrackLoop }: ShipsSoloGame) {
      const file = soundtrack && mediaAddress(soundtrack);
      if (!file) player.stop();
      else if (player.now?.file === file) player.audio.loop = soundtrackLoop;
      else player.play(file, soundtrackLoop);
    },
  };
}
