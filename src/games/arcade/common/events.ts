/*
 * Declares the arcade's share of the messages between page and server. The two module blocks merge
 * into interfaces owned by the core, so code that uses those interfaces sees the added fields and
 * events without importing arcade types itself. The bare imports at the top bring in the modules
 * that are extended.
 */
import '../../../core/common/events.ts';
import '../../../core/common/views.ts';
import '../../../venue/common/tv-shell-events.ts';
import type { SaveBasis } from '../../../core/common/file-marks.ts';
import type { ShipsPack } from '../../../ui/common/ships-board.ts';
import type { Players } from './catalog.ts';
import type { RetroTournamentPayload } from './tournament/record.ts';
import type { Team, Teams } from './tournament/teams.ts';

export interface RetroAudioPayload {
  /** Poziom automatu pomnożony już przez głośność gier. */
  volume: number;
  muted: boolean;
  level: number;
}

/**
 * The path must resolve to the module that owns these interfaces, since merging goes by module and
 * not by name alone. The added fields are optional, so screens unrelated to the arcade need not
 * supply them.
 */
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
    /**
     * The same event name exists in the other direction with a fuller payload: the page sends
     * `volume` and `muted`, while the server's message also carries `level`.
     */
    retro_audio: (level: { volume: number; muted: boolean }) => void;
    retro_tournament_start: (start: { autoplay: boolean }) => void;
    retro_tournament_again: (start: { autoplay?: boolean; interrupt?: boolean }) => void;
    retro_tournament_go: () => void;
    retro_tournament_next: () => void;
    retro_tournament_pick: (game: { id: string }) => void;
    retro_tournament_finish: () => void;
    /** Cała lista albo jedna gra, którą ktoś właśnie zaznaczył lub odznaczył. */
    retro_tournament_games: (choice: { ids?: string[]; id?: string; on?: boolean }) => void;
    retro_tournament_autoplay: (choice: { on: boolean }) => void;
    /**
     * Both teams' layouts travel together; only `basis` may be left out.
     */
    retro_tournament_ships: (layouts: Teams<ShipsPack> & { basis?: SaveBasis }) => void;
    /** Bez `retro_` w nazwie: bramka kazałaby telewizorowi bez klucza się sparować. */
    tournament_played_here: () => void;
    retro_tournament_ready: (press: { side: Team }) => void;
    retro_tournament_round_over: (raw: Teams<number>) => void;
  }
  // The tournament payload here is the same type as in the screen switch and screen state, so one
  // reader can handle all three.
  interface ServerToPage {
    retro_game: (choice: { gameId: string; players: Players }) => void;
    retro_audio: (audio: RetroAudioPayload) => void;
    retro_tournament: (tournament: RetroTournamentPayload) => void;
  }
}
