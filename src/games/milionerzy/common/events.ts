/*
 * Describes the messages exchanged between the game's pages and the server. It merges them into
 * the two event interfaces of the core module, so the socket types there also know the events of
 * the armchair game, the tablet game and the couple's game. Payload types come from the game
 * modules, which ties each message to the rules that build or read it.
 */
import '../../../core/common/lobby.ts';
import type { MilionerzyAccessPayload } from '../../../core/common/tablet-access.ts';
import type { CouplePick, OnoLifeline, Person, Role } from './couple.ts';
import type { OnoLobbyInfo, OnoPersonalState, OnoPublicState } from './couple-view.ts';
import type { WrongMode } from './ladder.ts';
import type { Lifeline } from './lifelines.ts';
import type { MilmPersonalState, MilmPublicState } from './multi-view.ts';
import type { MilionerzyPublicState } from './solo-view.ts';

/**
 * Kept as an array so that the roles exist at run time; the type below is derived from it and
 * cannot drift apart.
 */
export const MILIONERZY_ROLES = ['admin', 'screen', 'player', 'guest'] as const;
export type MilionerzyRole = (typeof MILIONERZY_ROLES)[number];

export interface LoadedSet {
  title: string;
  count: number;
  poolSize: number;
}

/**
 * Every field is optional, so a message can name just what it changes.
 */
export interface BackgroundChange {
  enabled?: boolean;
  presetIndex?: number;
  opacity?: number;
  presetDelta?: number;
}

/**
 * Merging works only if this path leads to the same module that declares the interfaces; the names
 * below are added to what is already there.
 */
declare module '../../../core/common/events.ts' {
  // Each event is written as a function whose parameter is the payload.
  interface PageToServer {
    register_milionerzy: (page: { role: MilionerzyRole }) => void;
    milionerzy_set_mode: () => void;
    milionerzy_request_state: () => void;
    milionerzy_request_access: () => void;
    milionerzy_request_qr_player: () => void;
    milionerzy_get_files: () => void;
    /**
     * `data` is unknown because it comes from a page, so its shape has to be checked before use.
     */
    milionerzy_load: (set: { filename?: string; data?: unknown; playerName?: string }) => void;
    milionerzy_start: (game: { playerName?: string }) => void;
    milionerzy_show_question: () => void;
    milionerzy_show_answers: () => void;
    /** `about` nazywa grę i pytanie, których dotyczy dotknięcie. */
    milionerzy_answer: (pick: { index: number; player?: boolean; about?: string; token?: string }) => void;
    milionerzy_confirm: () => void;
    milionerzy_reveal: () => void;
    milionerzy_next: () => void;
    /**
     * Here `about` has the same type as in the answer, and both fields may be absent.
     */
    milionerzy_walk_away: (tablet: { token?: string; about?: string }) => void;
    milionerzy_reset: () => void;
    milionerzy_lifeline: (lifeline: { type: Lifeline }) => void;
    milionerzy_set_wrong_mode: (rule: { mode: WrongMode }) => void;
    milionerzy_set_camera: (camera: { on: boolean }) => void;
    milionerzy_set_bg_viz: (change: BackgroundChange) => void;

    /**
     * The token is required, while `level` may be missing, so the receiver has to handle both
     * cases.
     */
    milm_answer: (pick: { index: number; token: string; level?: number }) => void;
    milm_walk: (tablet: { token: string; level?: number }) => void;
    milm_lifeline: (lifeline: { type: Lifeline; token: string; level?: number }) => void;
    milm_get: () => void;
    milm_settings: (settings: { answerSeconds: number }) => void;
    /** `endsSolo`: kończy też grę na fotelu, która inaczej trwa dalej. */
    milm_open: (panel?: { endsSolo: boolean }) => void;
    milm_start: () => void;
    milm_show_question: () => void;
    milm_show_answers: () => void;
    milm_lock_all: () => void;
    milm_reveal: () => void;
    milm_next: () => void;
    milm_end: () => void;
    milm_kick: (player: { id: string }) => void;
    milm_reset: () => void;

    /**
     * The token is optional because a tablet can introduce itself before it has received one in
     * `ono_you`.
     */
    ono_hello: (tablet: { token?: string }) => void;
    ono_join: (spouse: { role: Role; name: string }) => void;
    /**
     * `question` has the type of the question in the couple's state, so an answer can say which
     * question it was meant for.
     */
    ono_answer: (answer: { pick: CouplePick; token: string; question?: string | null }) => void;
    ono_get: () => void;
    ono_open: () => void;
    ono_start: () => void;
    /**
     * A null `pick` stands for no answer, just as in the game state.
     */
    ono_set_answer: (answer: { role: Role; pick: CouplePick | null }) => void;
    ono_reveal: () => void;
    ono_next: () => void;
    ono_end: () => void;
    ono_reset: () => void;
    ono_kick: (spouse: { role: Role }) => void;
    /**
     * `off` is not a lifeline but a command: `showLifeline` clears the current one on it.
     */
    ono_lifeline: (lifeline: { type: OnoLifeline['type'] | 'off' }) => void;
    /**
     * The same three values that `runNoiseStep` understands.
     */
    ono_aud: (contest: { step: Person | 'stop' }) => void;
  }
  interface ServerToPage {
    milionerzy_access: (access: MilionerzyAccessPayload) => void;
    milionerzy_state: (state: MilionerzyPublicState) => void;
    /**
     * Shares its name with a page's event but travels the other way.
     */
    milionerzy_request_state: () => void;
    milionerzy_files_list: (names: string[]) => void;
    milionerzy_load_ok: (set: LoadedSet) => void;
    milionerzy_load_error: (text: string) => void;
    milionerzy_qr_player: (code: { url: string; qrCode?: string }) => void;

    milm_state: (state: MilmPublicState) => void;
    /**
     * The personal counterpart of `milm_state`: it holds one player's own answer and hints.
     */
    milm_me: (state: MilmPersonalState) => void;

    ono_state: (state: OnoPublicState) => void;
    ono_me: (state: OnoPersonalState) => void;
    ono_lobby: (lobby: OnoLobbyInfo) => void;
    ono_you: (ticket: { role: Role; token: string }) => void;
    ono_error: (text: string) => void;
    ono_kicked: () => void;
  }
}
