/*
 * Adds this game's messages to the shared socket event maps by module augmentation, so pages and
 * server are checked against one set of payload types. Tablets send a token with their messages,
 * the host's panel sends commands, and the server replies with whole state snapshots plus separate
 * sound and error messages. The types vanish at run time, so handlers still have to check the
 * values they receive.
 */
import type { MilionerzyAccessPayload } from '../../../core/common/tablet-access.ts';
import type { TeamEntry } from '../../../core/common/teams.ts';
import type { DekadyAudioPayload, DekadyGamesList, DekadyMePayload, PanelState } from './views.ts';

declare module '../../../core/common/events.ts' {
  interface PageToServer {
    dek_hello: (hello: { token: string }) => void;
    dek_join: (team: TeamEntry & { token: string }) => void;
    /** `round`: którego pytania dotyczy; bez niego bieżącego. */
    dek_answer: (answer: { label: string; token: string; round?: number }) => void;
    dek_register: (page: { role: 'admin' | 'screen' }) => void;
    /**
     * `round` lets the server ignore a report about a fragment from an earlier question.
     */
    dek_audio_ended: (sound: Pick<DekadyAudioPayload, 'kind' | 'round'>) => void;
    dek_games_get: () => void;
    dek_request_access: () => void;

    dek_load: (game: { gameId: string }) => void;
    dek_settings: (settings: { after?: number; auto?: boolean; fastBonus?: boolean }) => void;
    dek_add_team: (team: { name: string }) => void;
    dek_remove_team: (team: { teamId: string }) => void;
    dek_clear_teams: () => void;
    dek_question: () => void;
    dek_reveal: () => void;
    /**
     * With `finish` set to true the game jumps past the last pair instead of moving one step.
     */
    dek_next: (step: { finish?: boolean }) => void;
    dek_goto: (pair: { index: number }) => void;
    dek_stop_audio: () => void;
    dek_score: (change: { teamId: string; delta: number }) => void;
    dek_reset_scores: () => void;
  }
  interface ServerToPage {
    dek_access: (access: MilionerzyAccessPayload) => void;
    dek_state: (state: PanelState) => void;
    /** Nasz tablet dostaje w `teams` tylko własną drużynę. */
    dek_me: (view: DekadyMePayload) => void;
    dek_token: (ticket: { token: string }) => void;
    dek_games: (list: DekadyGamesList) => void;
    dek_audio: (sound: DekadyAudioPayload) => void;
    dek_audio_stop: (how: { fade: boolean }) => void;
    dek_error: (text: string) => void;
  }
}
