/*
 * Starts and stops the music games that sound from the TV page, leaving the shown view alone. The
 * modes now playing and the state of the sampler overlay are kept here, so a TV page that joins
 * later is sent the same commands by `greet`. Messages from hosts and calls from other modules end
 * in the same functions, which change that state before they tell the TV.
 */
import { readRecord } from '../../common/read.ts';
import { MUSIC_AUDIO_MODES, type MusicAudioMode, withMusic } from '../../common/views.ts';
import type { Core, GameSocket } from '../core.ts';
import type { EventFamily } from '../hub.ts';

export interface MusicFrames {
  /** `true`, gdy to gra muzyczna: jej dźwięk rusza, a obraz na telewizorze zostaje. */
  load(mode: unknown): boolean;
  /** Gra jest wyłączona, także ta na wierzchu panelu. */
  gameEnded(mode: MusicAudioMode): void;
  hideGraphic(): void;
  isPlaying(): boolean;
  greet(socket: GameSocket): void;
  events: EventFamily;
}

/** Ukryte ramki telewizora, z których grają gry muzyczne. */
export function createMusicFrames({ io }: Core): MusicFrames {
  const tv = () => io.to('screen_controller');
  let playing: readonly MusicAudioMode[] = [];
  let musicAudioOverlay = false;

  const read = (wanted: unknown) => MUSIC_AUDIO_MODES.find((known) => known === wanted);

  function load(wanted: unknown): boolean {
    const mode = read(wanted);
    if (!mode) return false;
    playing = withMusic(playing, mode);
    tv().emit('music_audio_load', { mode });
    return true;
  }

  function overlay(on: boolean) {
    musicAudioOverlay = on;
    tv().emit('music_audio_overlay', { mode: 'sampler', on });
  }

  function unload(ended?: MusicAudioMode) {
    // Without a mode the filter keeps nothing, so all games stop and the message goes out with no
    // content; with a mode only that game leaves the list.
    playing = playing.filter((mode) => ended && mode !== ended);
    tv().emit('music_audio_unload', ended && { mode: ended });
  }

  const showGraphic = (graphicUrl: string) => io.emit('music_mode_screen', { graphicUrl });

  const events: EventFamily = ({ onHost }) => {
    onHost('music_audio_load', ({ mode }) => {
      load(mode);
    });
    onHost('music_audio_overlay', ({ on }) => overlay(Boolean(on)));
    onHost('music_audio_unload', (game) => unload(read(readRecord(game)?.mode)));
    onHost('music_mode_screen', ({ graphicUrl }) => {
      showGraphic(typeof graphicUrl === 'string' ? graphicUrl : '');
    });
  };

  function greet(socket: GameSocket) {
    for (const mode of playing) socket.emit('music_audio_load', { mode });
    if (musicAudioOverlay) socket.emit('music_audio_overlay', { mode: 'sampler', on: true });
  }

  return {
    load,
    gameEnded(mode) {
      unload(mode);
      // Ending the sampler also clears its overlay flag, otherwise `greet` would switch the
      // overlay on at the next TV page that joins.
      if (mode === 'sampler') overlay(false);
    },
    hideGraphic: () => showGraphic(''),
    isPlaying: () => playing.length > 0,
    greet,
    events,
  };
}
