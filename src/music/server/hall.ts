import type { MusicAudioMode } from '../../core/common/views.ts';
import type { Core } from '../../core/server/core.ts';
import type { EventFamily } from '../../core/server/hub.ts';
import type { AudioMonitorState } from '../common/events.ts';

/** Gra muzyczna widziana z boku. */
export interface Sounding {
  isActive(): boolean;
  isPlaying(): boolean;
  switchOff(): void;
  /** Ucina to, co gra; gra zostaje włączona. */
  silence(): void;
}

/** To, co wspólne dla pięciu gier: gra jedna naraz, a monitor widzi i ucisza wszystkie. */
export interface Hall {
  add(mode: MusicAudioMode, game: Sounding): void;
  stopOtherMusicGames(starting: MusicAudioMode): void;
  isAnyOn(): boolean;
  /** Gdy prowadzący prosi o inną muzykę albo gra utwór do zgadywania. */
  endDance(): void;
  /** Jak zagrać jeszcze raz to, co właśnie ruszyło. */
  rememberLast(replay: () => void): void;
  emitAudioMonitorState(): void;
  events: EventFamily;
}

const MONITOR = 'audio_monitor';

export function createHall({ io }: Core): Hall {
  const games = new Map<MusicAudioMode, Sounding>();
  let audioMonitorLast: (() => void) | undefined;

  const state = (): AudioMonitorState => ({
    isPlaying: [...games.values()].some((game) => game.isPlaying()),
    hasLast: audioMonitorLast !== undefined,
  });
  const emitAudioMonitorState = () => void io.to(MONITOR).emit('audio_monitor_state', state());

  const endDance = () => games.get('kolvator')?.silence();

  function silenceAll() {
    for (const game of games.values()) game.silence();
    emitAudioMonitorState();
  }

  return {
    add: (mode, game) => games.set(mode, game),
    stopOtherMusicGames(starting) {
      for (const [mode, game] of games) {
        // Muzyka do tańca nie kończy się od tego, że rusza zabawa.
        if (mode !== starting && mode !== 'kolvator' && game.isActive()) game.switchOff();
      }
    },
    isAnyOn: () => [...games.values()].some((game) => game.isActive()),
    endDance,
    rememberLast(replay) {
      audioMonitorLast = replay;
    },
    emitAudioMonitorState,
    events({ on, onHost, socket }) {
      on('join_audio_monitor', () => {
        socket.join(MONITOR);
        socket.emit('audio_monitor_state', state());
      });
      onHost('audio_monitor_stop', silenceAll);
      onHost('admin_stop_music', silenceAll);
      onHost('admin_play_intro_music', endDance);
      onHost('admin_repeat_music', endDance);
      onHost('play_sound', (name) => void (name === 'intro' && endDance()));
      onHost('show_final', endDance);
      onHost('party_show_final', endDance);
      onHost('audio_monitor_play_last', () => audioMonitorLast?.());
    },
  };
}
