import '../../../core/common/events.ts';
import '../../../core/common/views.ts';
import '../../../venue/common/tv-shell-events.ts';
import type { Players } from './catalog.ts';

export interface RetroAudioPayload {
  /** Poziom automatu pomnożony już przez głośność gier. */
  volume: number;
  muted: boolean;
  level: number;
}

export interface RetroTournamentPayload {
  active: boolean;
}

declare module '../../../core/common/views.ts' {
  interface ScreenSwitchPayload {
    retroGameId?: string;
    play?: boolean;
    players?: Players;
    retroTournament?: RetroTournamentPayload;
  }
  interface ScreenStatePayload {
    retroGameId?: string;
    retroPlaying?: boolean;
    retroPlayers?: Players;
    retroAudio?: RetroAudioPayload;
    retroTournament?: RetroTournamentPayload;
  }
}

declare module '../../../core/common/events.ts' {
  interface PageToServer {
    retro_select_game: (choice: { gameId: string; players: Players }) => void;
    retro_load_rom: (file: { base64: string; players: Players }) => void;
    retro_audio: (level: { volume: number; muted: boolean }) => void;
  }
  interface ServerToPage {
    retro_game: (choice: { gameId: string; players: Players }) => void;
    retro_audio: (audio: RetroAudioPayload) => void;
    retro_tournament: (tournament: RetroTournamentPayload) => void;
  }
}
