import '../../../core/common/golden-list.ts';
import '../../../core/common/volumes.ts';
import type { FamiliadaAnswer, FamiliadaBank, FamiliadaQuestion } from './bank.ts';
import type { Round, Team } from './round.ts';

export interface TeamNames {
  team1: string;
  team2: string;
}

export interface FamiliadaScoresPayload extends TeamNames {
  t1: number;
  t2: number;
  roundAwarded: boolean;
}

export interface FamiliadaStatePayload extends FamiliadaScoresPayload {
  questionActive: boolean;
  buttonUsedThisRound: boolean;
  currentQuestionIndex: number | null;
  currentGoldenIndex: number | null;
  /** Rośnie z każdym odblokowaniem przycisków. */
  buzzerSerial: number;
  colorSidesSwapped: boolean;
}

export type FinalScores = TeamNames & { t1: number; t2: number };

export type BoardChange =
  | { type: 'NEW_ROUND'; data: unknown; buzzerSerial?: number }
  /** `answer` dostaje tablica bez praw gospodarza, bo wcześniej tej odpowiedzi nie znała. */
  | { type: 'REVEAL'; index: number; answer?: FamiliadaAnswer }
  | { type: 'ERROR'; team: number; count: number }
  | { type: 'TEAM_NAMES' }
  | { type: 'FULL_RESET' };

export type FamiliadaBoardUpdate = (BoardChange & TeamNames) | { type: 'SHOW_FINAL'; scores: FinalScores };

export interface OpenQuestion {
  golden: boolean;
  index: number;
}

/** Co już jest na tablicy, dla strony, która właśnie wróciła. */
export type BoardPicture =
  | (OpenQuestion & {
      shows: 'round';
      round: Round;
      /** Punkty przyznane i dżingiel zagrany: panel nie ma tu już nic do zrobienia. */
      settled: boolean;
    })
  | { shows: 'final'; scores: FinalScores }
  | { shows: 'title' };

/** To samo rysuje każdy pilot. */
export interface FamiliadaPanelPayload {
  open?: OpenQuestion & { round: Round };
  /** Na tablicy stoi ekran końcowy. */
  isOver: boolean;
  /** Drużyna, która ma punkty z tego pytania. */
  awarded?: Team;
  /** Treści zamkniętych pytań z listy głównej: na tych samych miejscach innego banku stoją inne. */
  asked: readonly string[];
}

export const SOUND_NAMES = ['intro', 'correct', 'bad', 'win_round', 'jingle', 'outro'] as const;
export type SoundName = (typeof SOUND_NAMES)[number];

declare module '../../../core/common/events.ts' {
  interface PageToServer {
    /** `asked`: pytania, które pilot zna jako zadane; po awarii programu tylko on je pamięta. */
    register_familiada: (who: { role: 'admin' | 'screen' | 'buttons'; asked?: readonly string[] }) => void;
    familiada_set_mode: () => void;
    familiada_set_team_names: (names: TeamNames) => void;
    familiada_request_team_names: () => void;
    familiada_request_state: () => void;
    familiada_request_qr_admin: () => void;
    /** Bez treści: na odwrót. */
    familiada_toggle_color_sides: (sides?: { swapped: boolean }) => void;
    familiada_get_files: () => void;
    familiada_load_file: (name: string) => void;
    select_question: (position: number) => void;
    select_golden_question: (position: number) => void;
    familiada_reset_buttons: () => void;
    /** Treść pytania, które pilot zamknął, z punktami albo bez. */
    familiada_close_question: (text: string) => void;
    /** `about`: `buzzerSerial`, przy którym naciśnięto. Spóźnione o rundę przepada. */
    familiada_button_press: (press: { team: Team; about?: number }) => void;
    reveal_answer: (row: number) => void;
    send_error: (error: { team: 0 | Team; count: number }) => void;
    /** `give`: przyznać albo cofnąć; bez tego na odwrót, niż jest. */
    add_points: (award: { team: Team; points: number; playSound: boolean; give?: boolean }) => void;
    show_final: () => void;
    familiada_end_game: () => void;
    reset_game: () => void;
    familiada_screen_reset: () => void;
    play_sound: (name: SoundName) => void;
    stop_sound: (name: SoundName) => void;
    familiada_intro_state: (playing: boolean) => void;
    familiada_stop_all: () => void;
    familiada_stop_music: () => void;
    familiada_volume: (volume: number) => void;
  }

  interface ServerToPage {
    update_scores: (scores: FamiliadaScoresPayload) => void;
    board_update: (update: FamiliadaBoardUpdate) => void;
    familiada_round: (picture: BoardPicture) => void;
    familiada_panel: (game: FamiliadaPanelPayload) => void;
    familiada_team_names: (names: TeamNames) => void;
    familiada_state: (state: FamiliadaStatePayload) => void;
    familiada_color_sides_swap: (sides: { swapped: boolean }) => void;
    familiada_button_flash: (press: { team: Team }) => void;
    familiada_show_start_screen: () => void;
    familiada_show_idle_title: () => void;
    familiada_end_game: () => void;
    familiada_stop_all: () => void;
    familiada_request_intro_state: () => void;
    familiada_intro_state: (playing: boolean) => void;
    play_sound_event: (name: string) => void;
    stop_sound_event: (name: string) => void;
    init_admin: (bank: FamiliadaBank) => void;
    familiada_data_updated: (bank: FamiliadaBank) => void;
    familiada_golden_list: (list: readonly FamiliadaQuestion[]) => void;
    familiada_golden_updated: (list: readonly FamiliadaQuestion[]) => void;
    familiada_files_list: (names: string[]) => void;
    familiada_load_ok: (loaded: { count: number }) => void;
    familiada_load_error: (text: string) => void;
    familiada_qr_buttons: (code: { qrCode?: string; url: string }) => void;
  }
}
