import type { QuizQuestion, QuizThanksScreen } from './quiz-file.ts';

/** Stan quizu, z którego rysują się telewizor, telefony i panele. */

export type SceneType =
  | 'IDLE'
  | 'INTRO'
  | 'WAITING'
  | 'GAME'
  | 'GAME_STATS'
  | 'LEADERBOARD'
  | 'PODIUM'
  | 'THANKS'
  /** Tych dwóch serwer nie przechowuje: wysyła je tym, których dotyczą. */
  | 'LOGIN'
  | 'TEAM_SELECTION';

/** Pytanie stoi na ekranie: otwarte albo już z wynikami. */
export const isQuestionScene = (type: SceneType | undefined): boolean =>
  type === 'GAME' || type === 'GAME_STATS';

/** Telewizor pokazuje teraz włączone kody: na ekranie wejścia, na początku i w przerwie. */
export const takesCodes = ({
  type,
  showPlayersWithQR,
  showZarazZaczynamy,
}: Pick<UpdateStatePayload, 'type' | 'showPlayersWithQR' | 'showZarazZaczynamy'>): boolean =>
  showZarazZaczynamy
    ? type === 'IDLE' && showPlayersWithQR
    : showPlayersWithQR || type === 'IDLE' || type === 'INTRO';

export const showsResults = ({ showStats, showCorrect }: Partial<UpdateStatePayload>): boolean =>
  Boolean(showStats || showCorrect);

export const ANSWER_LETTERS = ['A', 'B', 'C', 'D', 'E'] as const;
export type AnswerLetter = (typeof ANSWER_LETTERS)[number];
export type AnswerStats = Partial<Record<AnswerLetter, number>>;

export type TeamLetter = 'A' | 'B';

export interface QuizTeam {
  name: string;
  /** Z ułamkami: punkty słabszej drużyny są mnożone. */
  score: number;
  playerCount?: number;
}
export type QuizTeams = Record<TeamLetter, QuizTeam>;

export interface LeaderboardEntry {
  nick: string;
  score: number;
  /** Wszystkie punktowane odpowiedzi, także głosy w sondach. */
  correctCount: number;
  /** Pytania z dobrą odpowiedzią: QUIZ i MUSIC. */
  totalQuestions: number;
  /** Ile z `totalQuestions` gracz trafił. */
  rightOfTotal?: number;
}

export interface PodiumTeamEntry {
  name: string;
  score: number;
}

export interface SpeedrunEntry {
  socketId: string;
  responseTime: number;
}

export interface LetterGame {
  questionId: string;
  letterCount: number;
  /** Litery każdego gracza pod numerem jego połączenia. */
  playerLetters: Record<string, string[]>;
  gameStarted: boolean;
}

export interface QuizPlayoff {
  active: boolean;
  word: string;
  question: string;
  options: [string, string];
  stats: { A: number; B: number };
  voted: string[];
  submitters: PlayoffSubmitter[];
}

export interface PlayoffSubmitter {
  socketId: string;
  nick: string;
  points: number;
}

export interface OpenCloudEntry {
  word: string;
  count: number;
}

export interface EstimationBucket {
  value: number;
  count: number;
}

/** Zapisana prezentacja jako ruchome tło quizu na telewizorze. */
export interface QuizBgViz {
  enabled: boolean;
  name: string;
  /** 0 do 100; 100 to tło nieprzyciemnione. */
  visibility: number;
}

/**
 * Wiadomość `update_state`. Inne pokoje dopisują tu swoje pola przez `declare module`.
 * Strona może dostać tylko część pól: po pełnym resecie przychodzą trzy.
 */
export interface UpdateStatePayload {
  /** Czyj to stan; brak znaczy „quizu”. Panele dostają też stan gry, która czeka pod drugą. */
  scene?: 'quiz' | 'party';
  type: SceneType;
  quizTitle: string;
  /** Zmienia się z każdym wczytaniem quizu i z każdym resetem: dawne odpowiedzi nic już nie znaczą. */
  loadStamp: number;
  questions: QuizQuestion[];
  /** Numery pytań, które już padły, w tej kolejności. Reset ich nie zeruje. */
  askedQuestions?: readonly number[];
  activeQuestionIndex: number;
  activeQuestion: QuizQuestion | null;
  showStats: boolean;
  showCorrect: boolean;
  stats: AnswerStats;
  /** Sekundy, które jeszcze zostały, a nie cały czas pytania. */
  timeLeft: number;
  duration: number;
  /** Zegar serwera; inne urządzenie ma inny. */
  questionStartTime: number | null;
  winners: (LeaderboardEntry | PodiumTeamEntry)[];
  podiumStep: number;
  leaderboard: LeaderboardEntry[];
  quizOptions: { disableTimePoints: boolean };
  teamBattleMode: boolean;
  teams: QuizTeams;
  speedrunQueue: SpeedrunEntry[];
  playoff: QuizPlayoff | null;
  letterGame: LetterGame | null;
  thanksScreen: QuizThanksScreen | null;
  sendImagesToPhones: boolean;
  /** Tylko dla telefonów: pytanie ma dobrą odpowiedź, a sala jeszcze jej nie zna. */
  answerIsSecret?: true;

  openCloud: OpenCloudEntry[] | null;
  estimationCorrectValue: number | null;
  estimationStats: EstimationBucket[] | null;

  playersCount: number;
  /** Ktoś ma punkty, choćby jego telefonu teraz nie było. */
  hasPoints?: boolean;
  /** Gra w pytaniu (statki, zdjęcia) już się rozstrzygnęła. */
  questionDecided?: true;
  /** Ilu graczy odpowiedziało na pytanie, które trwa. */
  answeredCount: number;
  /** Ci, na których odpowiedź pytanie jeszcze czeka. */
  silentCount?: number;
  /** Nicki dostają panele; telewizor tylko wtedy, gdy pokazuje, kto dołączył. */
  playerNicks?: string[];
  eliminatedMap: Record<string, boolean>;

  showQROnPhones: boolean;
  showPlayersWithQR: boolean;
  showZarazZaczynamy: boolean;
  hasWifi: boolean;
  showTunnelQR: boolean;
  showLocalGameQR: boolean;
  showAdminQR: boolean;
  tunnelUrl: string | null;
  shortUrl: string | null;
  sessionCode: string | null;
  renderDolaczUrl: string | null;
  localGameUrl: string;
  adminUrl: string;

  quizBgViz: QuizBgViz;
}
