/*
 * Describes the messages the party quiz exchanges between its pages and the server. Declaration
 * merging adds them to the shared event maps, so sending and listening are type-checked without
 * the core knowing this game. Apart from one list of sound names everything here is types and
 * vanishes at run time. Each message carries at most one argument, and several values travel
 * together in one object.
 */
import type { SaveBasis, StoredFile } from '../../../core/common/file-marks.ts';
import '../../../core/common/golden-list.ts';
import type { Cell } from '../../../ui/common/ships-board.ts';
import type { PartyQuizSession } from './party-file.ts';
import type { PartyGoldenQuestion, PartySideList } from './side-lists.ts';
import type {
  PartyAim,
  PartyFamiliadaRound,
  PartyFastListRound,
  PartyStatePayload,
  PartyTeam,
} from './state.ts';

/**
 * The common part of messages about one team, combined with further fields below.
 */
type ForTeam = { team: PartyTeam };
/** `give`: przyznać albo cofnąć; bez tego na odwrót, niż jest, a drugi prowadzący cofnąłby punkty pierwszemu. */
export type AwardTo = ForTeam & { give?: boolean };

/**
 * The list exists at run time, and the type below is derived from it, so a new sound is added in
 * this one place. `as const` keeps the exact names; without it the type would widen to string.
 */
export const PARTY_QUIZ_SOUNDS = ['correct_answer', 'wrong_answer', 'question_open', 'stats_show'] as const;
export type PartyQuizSound = (typeof PARTY_QUIZ_SOUNDS)[number];
/**
 * Only a type, unlike the list above, so code cannot loop over these names.
 */
export type PartyFamSound = 'correct' | 'bad' | 'win_round' | 'jingle' | 'outro';

/**
 * The base of both editor replies, saving and deleting, which add their own fields.
 */
export interface PartyEditorStatus {
  success: boolean;
  message: string;
}

/**
 * Merges into the interface of that module, so the path must keep pointing at the file that
 * declares it. All the fields are optional, so other games can leave them out; null is a value of
 * its own, different from a missing field.
 */
declare module '../../quiz/common/state.ts' {
  interface UpdateStatePayload {
    partyQuizSelected?: number | null;
    partyLetter?: string | null;
    partyEstimationAnswer?: number | null;
    partyFastList?: PartyFastListRound | null;
    partyTeamLeaderboardActive?: boolean;
    partyLeaderboardLogoUrl?: string | null;
    partyTeamsSidesSwapped?: boolean;
  }
}

declare module '../../../core/common/events.ts' {
  interface PageToServer {
    party_load_quiz: (name: string) => void;
    party_get_played_file: () => void;
    party_run_question: (index: number) => void;
    /**
     * A side question needs the list id as well, since its index counts only within that list.
     */
    party_run_side_question: (where: { listId: string; index: number }) => void;
    party_run_golden_question: (index: number) => void;
    /**
     * The type also allows null, which means no tile is chosen.
     */
    party_quiz_select_answer: (tile: { index: number | null }) => void;
    party_pass_question: () => void;
    party_end_question: () => void;
    party_show_team_results: () => void;
    party_hide_team_results: () => void;
    party_show_final: () => void;
    party_hide_final: () => void;
    party_intro_music_auto_stopped: () => void;

    party_award_points: (to: AwardTo) => void;
    /**
     * `delta` is a change, not the new score.
     */
    party_adjust_score: (change: ForTeam & { delta: number }) => void;
    party_set_team_name: (change: ForTeam & { name: string }) => void;
    /** Bez treści: na odwrót. */
    party_swap_teams: (sides?: { swapped: boolean }) => void;
    /** `newGame`: znikają też znaczniki zagranych pytań i ekran końcowy. */
    party_reset_scores: (how?: { newGame: boolean }) => void;

    party_fast_list_next: () => void;
    party_fast_list_goto: (item: { index: number }) => void;
    party_fast_list_show_answer: () => void;
    /**
     * `itemIndex` may be left out, so the receiver has to settle on an item itself.
     */
    party_award_fast_list: (to: AwardTo & { itemIndex?: number }) => void;
    party_next_letter: () => void;
    party_award_letter: (to: AwardTo) => void;
    party_estimation_submit: (given: { value: number }) => void;

    party_familiada_reveal: (row: { index: number }) => void;
    party_familiada_select: (row: { index: number }) => void;
    /**
     * `center` belongs to neither team, which is why this does not use `ForTeam`.
     */
    party_familiada_error: (error: { team: PartyTeam | 'center'; count?: number }) => void;
    /**
     * Both the object and its `team` may be missing, so the receiver must handle a call without
     * arguments as well as an empty object.
     */
    party_familiada_reset_errors: (of?: Partial<ForTeam>) => void;
    party_familiada_award_pot: (to: AwardTo) => void;
    party_fam_jingle: () => void;

    /**
     * Only the changed part of the aim may be sent, while `party_ships_aim_update` carries a
     * complete one back.
     */
    party_ships_aim: (aim: Partial<PartyAim>) => void;
    party_ships_shot: (cell: Cell) => void;
    party_ships_show: (fleet: { show: boolean }) => void;
    party_ships_switch_team: (to?: Partial<ForTeam>) => void;
    party_ships_end: () => void;

    party_request_qr_buttons: () => void;
    /** `about`: `buzzerSerial`, przy którym naciśnięto. Spóźnione o rundę przepada. */
    party_button_press: (by: ForTeam & { about?: number }) => void;
    /**
     * Easily confused with `party_buttons_reset`: this one goes to the server, the other comes
     * from it.
     */
    party_reset_buttons: () => void;
    party_set_hide_team_scores: (scores: { hide: boolean }) => void;
    /**
     * Each field is optional, so one setting can be sent without repeating the rest.
     */
    party_set_bg_viz: (viz: {
      enabled?: boolean;
      presetIndex?: number;
      opacity?: number;
      presetDelta?: number;
    }) => void;
    party_set_fast_bg: (background: { name?: string; dim?: number }) => void;

    party_editor_get_files: (which?: { mainOnly: boolean }) => void;
    party_editor_load_file: (name: string) => void;
    /**
     * `content` is typed only as an object, so the compiler does not check the shape of the quiz
     * being saved.
     */
    party_editor_save_file: (file: {
      filename: string;
      previousFilename?: string;
      content: object;
      basis?: SaveBasis;
    }) => void;
    party_editor_get_related_files: (name: string) => void;
    party_editor_delete_file: (file: { filename: string; deleteRelated: boolean }) => void;
  }

  interface ServerToPage {
    party_state: (state: PartyStatePayload) => void;
    /** Plik taki, jaki gra: na dysku mógł się już zmienić. */
    party_played_file: (file: { filename: string; quiz: PartyQuizSession }) => void;
    /**
     * The same payload as `party_golden_updated` under another name, so a page that wants both has
     * to listen to both.
     */
    party_golden_list: (list: readonly PartyGoldenQuestion[]) => void;
    party_golden_updated: (list: readonly PartyGoldenQuestion[]) => void;
    party_side_lists: (lists: readonly PartySideList[]) => void;
    party_run_error: (error: { message: string }) => void;
    party_load_error: (error: { filename: string; message: string }) => void;
    /**
     * The same name exists in the other direction; the two maps are separate, so they do not
     * clash.
     */
    party_intro_music_auto_stopped: () => void;
    /**
     * Sends only the question and answers of the round along with its index, not the whole round
     * state.
     */
    party_familiada_round: (
      round: { index: number } & Pick<PartyFamiliadaRound, 'question' | 'answers'>,
    ) => void;
    party_quiz_sound: (name: PartyQuizSound) => void;
    party_fam_sound: (name: PartyFamSound) => void;
    party_fam_center_x_flash: () => void;
    party_ships_aim_update: (aim: PartyAim) => void;
    party_ships_sound: (shot: ForTeam & { type: 'hit' | 'miss' }) => void;
    /**
     * The address is always there but the code image may be missing, so the page has to manage
     * with `url` alone.
     */
    party_qr_buttons: (code: { qrCode?: string; url: string }) => void;
    party_button_flash: (by: ForTeam) => void;
    party_buttons_reset: () => void;

    party_editor_files_list: (names: string[]) => void;
    /** `rest`: pola pliku, których serwer nie zna; edytor oddaje je przy zapisie. */
    party_editor_file_content: (
      file: PartyQuizSession & { filename: string; rest?: object; stored?: StoredFile },
    ) => void;
    /**
     * `filename` and `stored` are optional, so check them before use, even alongside `success`.
     */
    party_editor_save_status: (
      status: PartyEditorStatus & { filename?: string; stored?: StoredFile },
    ) => void;
    party_editor_related_files: (related: {
      files: string[];
      safeFiles: string[];
      sharedFiles: string[];
    }) => void;
    /**
     * `trashed` is either true or absent, never false.
     */
    party_editor_delete_status: (status: PartyEditorStatus & { trashed?: true }) => void;
  }
}
