/** Widoki telewizora i tryby gry, wspólne dla serwera, telewizora i paneli. */

export type ScreenMode =
  | 'welcome'
  | 'quiz'
  | 'familiada'
  | 'milionerzy'
  | 'party'
  | 'statki'
  | 'prezentacja'
  | 'desktop-share'
  | 'booth-live'
  | 'guest-photos'
  | 'party-hits'
  | 'dmx-show'
  | 'camera'
  | 'stream'
  | 'retro'
  | 'kolo'
  | 'pnm'
  | 'dekady'
  | 'zgodnosc';

/** Spis pisany według widoków, żeby kompilator nazwał brakujący, jako lista w tej samej kolejności. */
export const listed = <M extends ScreenMode, T extends object>(byMode: Readonly<Record<M, T>>) =>
  (Object.entries(byMode) as [M, T][]).map(([mode, entry]) => ({ mode, ...entry }));

/** Obraz na żywo: prowadzący pokazuje nim z bliska salę i grę, która toczy się dalej. */
const LIVE: readonly ScreenMode[] = ['camera', 'desktop-share', 'stream'];

/** Widok, przy którym jest sala, gdy telewizor po `before` pokaże `shown`. */
export const stageAfter = <Before>(shown: ScreenMode, before: Before): ScreenMode | Before =>
  LIVE.includes(shown) ? before : shown;

export const GAME_MODES = ['quiz', 'party', 'familiada', 'milionerzy'] as const;
export type GameMode = (typeof GAME_MODES)[number];

/** Gry muzyczne: telewizor odtwarza je w ukrytej ramce, a obraz zostaje. */
export const MUSIC_AUDIO_MODES = ['sampler', 'spiewaj', 'bitwa', 'orvessa', 'kolvator'] as const;
export type MusicAudioMode = (typeof MUSIC_AUDIO_MODES)[number];

/** Muzyka do tańca gra obok zabaw, a zabawy ustępują sobie miejsca. */
export const withMusic = (playing: readonly MusicAudioMode[], next: MusicAudioMode): MusicAudioMode[] => [
  ...playing.filter((mode) => (mode === 'kolvator') !== (next === 'kolvator')),
  next,
];

/** Pokoje dopisują tu swoje pola; brak pola znaczy „nie dotyczy”. */
export interface ScreenSwitchPayload {
  mode: ScreenMode;
}

/** Stan dla ekranu albo panelu, który właśnie dołącza; pokoje dopisują swoje pola. */
export interface ScreenStatePayload {
  mode: ScreenMode;
}

/** Gra, która do tego widoku już nie wróci, i pytanie, czy ją zakończyć. */
export interface TvStake {
  mode: ScreenMode;
  question: string;
}

/** Strona, którą `/gra` ma pokazać gościom. */
export interface GuestAppInfo {
  mode: ScreenMode;
  url: string;
  name: string;
  ended: boolean;
}

export interface GuestPartyState {
  ended: boolean;
  tablets: number;
}

declare module './events.ts' {
  interface PageToServer {
    /** `keep`: gra, która trwa, wraca taka, jaka była, a nowa zaczyna od ekranu startowego. */
    screen_switch: (to: { mode: ScreenMode; resume?: boolean; keep?: boolean }) => void;
    set_game_mode: (mode: GameMode) => void;
    screen_join: () => void;
    admin_join: () => void;
    music_audio_load: (game: { mode: MusicAudioMode }) => void;
    music_audio_overlay: (overlay: { on: boolean }) => void;
    /** Bez `mode` milkną wszystkie. */
    music_audio_unload: (game?: { mode: MusicAudioMode }) => void;
    music_mode_screen: (screen: { graphicUrl: string }) => void;
    guest_hub_join: () => void;
    guest_party_end: (party: { on: boolean }) => void;
    guest_party_get: () => void;
  }
  interface ServerToPage {
    screen_switch: (to: ScreenSwitchPayload) => void;
    screen_state: (state: ScreenStatePayload) => void;
    /** Tylko dla gospodarza: co jest na telewizorze. Kto tylko tego słucha, nie liczy się jako otwarty panel. */
    tv_shows: (mode: ScreenMode) => void;
    /** Tylko dla gospodarza; `null`, gdy telewizor może odejść od wszystkiego. */
    tv_stake: (stake: TvStake | null) => void;
    /** Też dla gospodarza: czy na telewizorze jest teraz miejsce na kody wejścia do gry. */
    tv_takes_codes: (takes: boolean) => void;
    music_audio_load: (game: { mode: MusicAudioMode }) => void;
    music_audio_overlay: (overlay: { mode: 'sampler'; on: boolean }) => void;
    music_audio_unload: (game?: { mode: MusicAudioMode } | null) => void;
    music_mode_screen: (screen: { graphicUrl: string }) => void;
    guest_app: (app: GuestAppInfo) => void;
    guest_party_state: (state: GuestPartyState) => void;
  }
}
