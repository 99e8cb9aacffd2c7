/*
 * Describes the music events exchanged by pages and the server, as types only. Events that several
 * games share are built from the game prefixes, then merged with the individually named ones into
 * the common PageToServer and ServerToPage interfaces. A prefix added to the game types therefore
 * gains its shared events without an edit here.
 */
import type { ListGameInfo, MusicGameInfo } from './games.ts';
import type { EndReport, KolvatorPlayPayload, MusicTilePlayPayload, StopRequest } from './play.ts';
import type { OrvessaConfig, SamplerPhoneView } from './tiles.ts';
import type { TrackListConfig } from './tracks.ts';

export interface SamplerStatePayload {
  active: boolean;
  config?: SamplerPhoneView;
  /** Bez tego pola pulpit zostawia przygaszone kafelki, jakie miał. */
  usedIds?: string[];
}

/**
 * In playingTileId, null says that nothing is playing, while a missing field says nothing about
 * it.
 */
export interface OrvessaStatePayload {
  active: boolean;
  config?: OrvessaConfig;
  usedIds?: string[];
  playingTileId?: string | null;
}

export interface ListStatePayload {
  active: boolean;
  config?: TrackListConfig;
  activeBankIndex?: number;
  usedIds?: string[];
  /** Telefon, który spał, nie słyszał, co w tym czasie ruszyło albo ucichło. */
  playingTrackId?: string | null;
}

export interface AudioMonitorState {
  isPlaying: boolean;
  hasLast: boolean;
}

/**
 * A tile is addressed together with its bank, so both values have to travel with it.
 */
export interface TilePlace {
  tileId: string;
  bankIndex: number;
}

interface Progress {
  trackId: string;
  progress: number;
}

/**
 * The prefixes come from the game descriptions, so these unions follow them. Kolvator is excluded
 * below because its play event carries a different payload.
 */
type AnyGame = MusicGameInfo['prefix'];
type ListGame = ListGameInfo['prefix'];
type FragmentGame = Exclude<ListGame, 'kolvator'>;
type TileOrFragment = Exclude<AnyGame, 'kolvator'>;

/** To samo zdarzenie w kilku grach. */
type Each<Game extends string, Event extends string, Payload> = Record<
  `${Game}_${Event}`,
  (payload: Payload) => void
>;

/**
 * Pages may send a bank as a bare number or inside an object, so a receiver has to accept both.
 * The join_phone events carry no payload and for that reason bypass Each.
 */
type FromPages = Each<AnyGame, 'join_screen', { audioHost: boolean }> &
  Record<`${AnyGame}_join_phone`, () => void> &
  Each<AnyGame, 'ended', EndReport> &
  Each<TileOrFragment, 'progress', Progress> &
  Each<ListGame, 'play' | 'stop', string> &
  Each<ListGame | 'ovra_sampler', 'set_bank', number | { index: number }> &
  Each<ListGame | 'ovra_sampler', 'bank_delta', number | { delta: number }>;

/**
 * The same name can mean something else in this direction: set_bank from the server always has an
 * index and a name. Each<'kolvator' | 'ovra_sampler_kolvator', 'play', …> yields kolvator_play and
 * ovra_sampler_kolvator_play with one payload type.
 */
type FromServer = Each<TileOrFragment, 'play', MusicTilePlayPayload> &
  Each<AnyGame | 'ovra_sampler_kolvator', 'stop', StopRequest> &
  Each<TileOrFragment, 'volume_sync', number> &
  Each<'kolvator' | 'ovra_sampler_kolvator', 'play', KolvatorPlayPayload> &
  Each<ListGame, 'state', ListStatePayload> &
  Each<ListGame, 'set_bank', { index: number; name: string }> &
  Each<ListGame, 'ended', EndReport> &
  Each<FragmentGame, 'used', { trackId: string }> &
  Each<FragmentGame, 'progress', Progress>;

/**
 * Extends the interfaces of the existing module, so the path must lead to the file that declares
 * them. An event listed here under a name that is also inherited must have a compatible type.
 */
declare module '../../core/common/events.ts' {
  interface PageToServer extends FromPages {
    /**
     * Accepts a full place or a bare string, so a handler must tell them apart before reading the
     * bank.
     */
    ovra_sampler_toggle: (tile: TilePlace | string) => void;
    ovra_sampler_kolvator_toggle: (trackId: string) => void;
    ovra_sampler_kolvator_ended: (report: EndReport) => void;
    orvessa_toggle: (tile: { tileId: string } | string) => void;
    join_audio_monitor: () => void;
    audio_monitor_stop: () => void;
    audio_monitor_play_last: () => void;
  }
  interface ServerToPage extends FromServer {
    ovra_sampler_state: (state: SamplerStatePayload) => void;
    /**
     * Both fields become null together, so checking tileId is enough to know that the bank is
     * missing too.
     */
    ovra_sampler_playing: (tile: TilePlace | { tileId: null; bankIndex: null }) => void;
    ovra_sampler_used: (tile: TilePlace) => void;
    ovra_sampler_progress: (tile: TilePlace & { progress: number }) => void;
    ovra_sampler_kolvator_playing: (trackId: string | null) => void;
    /** Do pulpitów i edytorów: bez `trackId` nic nie gra. */
    kolvator_playing: (track: { trackId?: string; displayName?: string }) => void;
    ovra_sampler_set_bank: (bank: { index: number }) => void;
    ovra_sampler_bank_delta: (step: { delta: number }) => void;
    orvessa_state: (state: OrvessaStatePayload) => void;
    orvessa_playing: (tile: { tileId: string | null }) => void;
    orvessa_used: (tile: { tileId: string }) => void;
    orvessa_progress: (tile: { tileId: string; progress: number }) => void;
    audio_monitor_state: (state: AudioMonitorState) => void;
    music_games_updated: (games: { count: number }) => void;
    /** Do pulpitów gry: dotknięty dźwięk nie zagrał. */
    music_play_failed: () => void;
  }
}
