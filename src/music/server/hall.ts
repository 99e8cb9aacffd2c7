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

/**
 * Kto może brzmieć w sali. Gra jedna gra naraz, a obok niej muzyka do tańca; utwór gra jeden, czyjkolwiek jest,
 * a kafelki brzmią na nim. Monitor widzi i ucisza wszystkie.
 */
export interface Hall {
  add(mode: MusicAudioMode, game: Sounding): void;
  stopOtherMusicGames(starting: MusicAudioMode): void;
  isAnyOn(): boolean;
  /** Woła gra, która właśnie puściła utwór; `silence` utnie go, gdy ruszy następny skądinąd. */
  songStarted(silence: () => void): void;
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
  let endSong: (() => void) | undefined;

  const state = (): AudioMonitorState => ({
    isPlaying: [...games.values()].some((game) => game.isPlaying()),
    hasLast: audioMonitorLast !== undefined,
  });
  const emitAudioMonitorState = () => void io.to(MONITOR).emit('audio_monitor_state', state());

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
    songStarted(silence) {
      if (endSong !== silence) endSong?.();
      endSong = silence;
    },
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
