/*
 * Adds the messages of this game to the shared event interfaces, so that senders and listeners are
 * checked against the same types; nothing here runs. Messages from a tablet carry its token, while
 * those that steer the game do not.
 */
import type { Couple, Role } from './answers.ts';
import type { Bet } from './game.ts';
import type { ZgodnoscBankPayload, ZgodnoscQuestion } from './questions.ts';
import type { TabletView, ZgodnoscStatePayload } from './views.ts';

/**
 * The token stands for the tablet itself and not for a connection. `zg_token` uses the same shape
 * in the other direction.
 */
interface FromTablet {
  token: string;
}

/**
 * The path must lead to the module that declares these interfaces: only then are the entries
 * merged into them.
 */
declare module '../../../core/common/events.ts' {
  interface PageToServer {
    zg_hello: (hello: FromTablet) => void;
    zg_join: (choice: FromTablet & { role: Role }) => void;
    zg_leave: (tablet: FromTablet) => void;
    zg_team_join: (team: FromTablet & { name: string }) => void;
    /** `key`: którego pytania dotyczy; bez niego bieżącego. */
    zg_bet: (bet: FromTablet & { value: Bet; key?: string }) => void;
    /**
     * The value travels raw, as text or a number, in the forms that `normalise` reads.
     */
    zg_answer: (answer: FromTablet & { value: string | number; key?: string }) => void;
    /**
     * Here `role` is the kind of page, not a person of the couple.
     */
    zg_register: (page: { role: 'admin' | 'screen' }) => void;

    zg_names: (names: Couple<string>) => void;
    zg_open: () => void;
    /**
     * Both the question and its `id` may be left out, so a listener has to accept a call without a
     * choice.
     */
    zg_ask: (question?: { id?: string }) => void;
    zg_reveal: () => void;
    zg_next: () => void;
    zg_final: () => void;
    zg_reset: () => void;
    zg_kick: (tablet: { role: Role }) => void;
    zg_set_answer: (answer: { role: Role; value?: string | number }) => void;
    /**
     * Each setting is optional, so one can be changed without sending the others. `configure`
     * accepts only a `betWait` listed in `BET_WAIT`.
     */
    zg_settings: (settings: { auto?: boolean; betWait?: number; music?: boolean }) => void;
    /**
     * `delta` is the change in points, not the new total.
     */
    zg_team_score: (change: { teamId: string; delta: number }) => void;
    zg_team_remove: (team: { teamId: string }) => void;
    /** `seen`: cała kolejka, od której liczy się ta zmiana. */
    zg_select: (queue: { ids: string[]; seen?: string[] }) => void;
    zg_sfx: (sound: { kind: 'hard' }) => void;
    /** `replaces`: ginie przy tym pytanie zmienione na innym urządzeniu. */
    zg_bank_save: (bank: { questions: ZgodnoscQuestion[]; replaces?: boolean }) => void;
    zg_bank_default: () => void;
  }
  interface ServerToPage {
    zg_state: (state: ZgodnoscStatePayload) => void;
    /** Nasz tablet dostaje tylko tyle; inne połączenie całe `ZgodnoscMePayload`. */
    zg_me: (view: TabletView) => void;
    zg_bank: (bank: ZgodnoscBankPayload) => void;
    zg_token: (ticket: FromTablet) => void;
    zg_error: (text: string) => void;
    zg_kicked: () => void;
    zg_sfx: (sound: { url: string; kind: string; label: string }) => void;
  }
}
