import { MUSIC_AUDIO_MODES, type MusicAudioMode } from '../../common/views.ts';
import type { Core, GameSocket } from '../core.ts';
import type { EventFamily } from '../hub.ts';

export interface MusicFrames {
  /** `true`, gdy to gra muzyczna: jej dźwięk rusza, a obraz na telewizorze zostaje. */
  load(mode: unknown): boolean;
  hideGraphic(): void;
  greet(socket: GameSocket): void;
  events: EventFamily;
}

/** Ukryte ramki telewizora, z których grają gry muzyczne. */
export function createMusicFrames({ io }: Core): MusicFrames {
  const tv = () => io.to('screen_controller');
  let musicAudioMode: MusicAudioMode | null = null;
  let musicAudioOverlay = false;

  function load(wanted: unknown): boolean {
    const mode = MUSIC_AUDIO_MODES.find((known) => known === wanted);
    if (!mode) return false;
    musicAudioMode = mode;
    tv().emit('music_audio_load', { mode });
    return true;
  }

  const showGraphic = (graphicUrl: string) => io.emit('music_mode_screen', { graphicUrl });

  const events: EventFamily = ({ onHost }) => {
    onHost('music_audio_load', ({ mode }) => {
      load(mode);
    });
    onHost('music_audio_overlay', (overlay) => {
      musicAudioOverlay = Boolean(overlay.on);
      tv().emit('music_audio_overlay', { mode: 'sampler', on: musicAudioOverlay });
    });
    onHost('music_audio_unload', () => {
      musicAudioMode = null;
      tv().emit('music_audio_unload');
    });
    onHost('music_mode_screen', ({ graphicUrl }) => {
      showGraphic(typeof graphicUrl === 'string' ? graphicUrl : '');
    });
  };

  function greet(socket: GameSocket) {
    if (musicAudioMode) socket.emit('music_audio_load', { mode: musicAudioMode });
    if (musicAudioOverlay) socket.emit('music_audio_overlay', { mode: 'sampler', on: true });
  }

  return { load, hideGraphic: () => showGraphic(''), greet, events };
}
