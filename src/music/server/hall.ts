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
  /** Fragment do zgadywania nie gra razem z muzyką do tańca. */
  endDance(): void;
  /** Woła pokój, który zaczyna własny utwór: pod grą muzyczną telewizor by go wyciszył. */
  silence(): void;
  /** Cichną także ekrany pozostałych gier. */
  stopAllMusic(): void;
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

  function silence() {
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
    silence,
    stopAllMusic() {
      io.emit('admin_stop_music');
      silence();
    },
    rememberLast(replay) {
      audioMonitorLast = replay;
    },
    emitAudioMonitorState,
    events({ on, onHost, socket }) {
      on('join_audio_monitor', () => {
        socket.join(MONITOR);
        socket.emit('audio_monitor_state', state());
      });
      onHost('audio_monitor_stop', silence);
      onHost('audio_monitor_play_last', () => audioMonitorLast?.());
    },
  };
}
