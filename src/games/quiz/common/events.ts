/*
 * Adds the quiz's messages to the shared event maps and defines the payloads they carry. Guests'
 * phones register, may join a team and send answers, while the `admin_` requests load a quiz, move
 * it from question to question and switch settings. The server answers with `update_state` for the
 * game as a whole and with narrower events for scores, teams, music and errors. Payload types
 * shared with the game state come from `state.ts`, so a change there reaches both directions.
 */
import '../../../core/common/seats.ts';
import type { PhoneQrCodesPayload } from '../../../core/common/joining.ts';
import type { QuizQuestion } from './quiz-file.ts';
import type { AnswerStats, QuizBgViz, QuizTeams, TeamLetter, UpdateStatePayload } from './state.ts';

/**
 * Odpowiedź z telefonu. `team` to tylko zdanie telefonu: serwer zna drużynę sam. `about`: numer pytania albo słowo
 * dogrywki, bo odpowiedź spóźniona do następnego pytania byłaby odpowiedzią na nie.
 */
export type SendAnswerPayload = ({ index: number } | { value: number } | { text: string | string[] }) & {
  team?: string | null;
  about?: string;
};

export interface SeatRequest {
  nick: string;
  /** Z karty, na którą nikt jeszcze nie spojrzał. */
  unseen: boolean;
}

export interface PlayerScore {
  score: number;
  correctCount: number;
}

/**
 * Plain names without scores; `QuizTeams` is the shape that carries both.
 */
export interface TeamNames {
  teamA: string;
  teamB: string;
}

declare module '../../../core/common/events.ts' {
  interface PageToServer {
    player_device: (tag: string) => void;
    /** Sam nick zajmuje też miejsce nieobecnego, a zapis każe najpierw zapytać gościa, czy to on. */
    register_player: (nick: string | SeatRequest) => void;
    player_join_team: (team: TeamLetter) => void;
    send_answer: (answer: SendAnswerPayload) => void;
    request_state: () => void;
    request_qr_codes_on_phones: () => void;

    /**
     * The argument may be missing altogether, so a handler has to allow for `panel` being
     * undefined.
     */
    admin_login: (panel?: { isComputer?: boolean }) => void;
    admin_load_quiz: (fileName: string) => void;
    /**
     * A handler must tell the two forms apart: a bare number, or an object that can also carry
     * `letterCount`.
     */
    admin_start_question: (question: number | { index: number; letterCount?: number }) => void;
    admin_start_letter_game: (letterCount: number) => void;
    admin_show_stats: () => void;
    admin_show_correct: () => void;
    admin_repeat_music: () => void;
    admin_show_leaderboard: () => void;
    admin_show_podium: () => void;
    admin_podium_step: (step: number) => void;
    admin_show_thanks: () => void;
    admin_idle: () => void;
    admin_intro: () => void;
    /** Przełączniki: bez treści na odwrót, niż jest. */
    admin_toggle_zaraz: (on?: boolean) => void;
    admin_play_intro_music: (music?: IntroMusic) => void;
    admin_stop_music: () => void;
    admin_set_master_volume: (percent: number) => void;
    admin_toggle_send_images_to_phones: (on?: boolean) => void;
    admin_start_playoff: (word: string) => void;
    admin_end_playoff: () => void;
    admin_set_teams: (names: TeamNames) => void;
    admin_toggle_show_players_with_qr: (on?: boolean) => void;
    admin_toggle_show_qr_on_phones: (on?: boolean) => void;
    admin_reset_game: () => void;
    admin_end_game_session: () => void;
    admin_end_game: () => void;
    /**
     * Carries just the fields that change, so the receiver has to merge it into the current
     * settings instead of replacing them.
     */
    quiz_set_bg_viz: (change: Partial<QuizBgViz>) => void;
  }
  interface ServerToPage {
    /**
     * Partial as well: a field left out of the message is not the same as a field set to null,
     * which `activeQuestion` uses for no question.
     */
    update_state: (state: Partial<UpdateStatePayload>) => void;
    users_count: (count: number) => void;
    player_score_update: (score: PlayerScore) => void;
    team_selected: (team: TeamLetter) => void;
    stats_update: (stats: AnswerStats) => void;
    update_team_scores: (teams: QuizTeams) => void;
    game_reset: () => void;
    team_mode_reset: (names: TeamNames) => void;

    files_list: (names: string[]) => void;
    admin_from_computer_confirmed: () => void;
    quiz_loaded: (quiz: LoadedQuiz) => void;
    quiz_error: (message: string) => void;
    team_mode_activated: (names: TeamNames) => void;
    /**
     * Wraps its text in an object, unlike `quiz_error`, which sends the bare string; the two
     * handlers are not interchangeable.
     */
    team_mode_error: (error: { message: string }) => void;
    show_qr_on_phones_enabled: (codes: PhoneQrCodesPayload) => void;
    show_qr_on_phones_disabled: () => void;

    /**
     * Shares its name with a page request but not its payload: the page sends nothing, and the
     * server sends the address to play.
     */
    admin_repeat_music: (url: string) => void;
    /**
     * Here the music is required, while in the page request of the same name it may be left out.
     */
    admin_play_intro_music: (music: IntroMusic) => void;
    admin_stop_music: () => void;
  }
}

/**
 * A narrower shape than `EditorFileContent`: no thanks screen, no leftover fields and no file
 * mark.
 */
export interface LoadedQuiz {
  filename: string;
  questions: QuizQuestion[];
  options: { disableTimePoints?: boolean };
}

/** Głośność 0 do 100; bez adresu telewizor gra własny motyw. */
export interface IntroMusic {
  volume: number;
  url?: string;
}
