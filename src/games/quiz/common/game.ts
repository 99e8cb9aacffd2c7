import { type QuizProgress, quizProgress } from './progress.ts';
import type { AnswerStats, QuizTeams, TeamLetter, UpdateStatePayload } from './state.ts';

/** Numer wybranej odpowiedzi, oszacowanie, słowo albo dwa słowa na litery. */
export type QuizAnswer = number | string | string[];

export interface QuizPlayer {
  /** Bieżące połączenie; zmienia się, gdy telefon wraca. */
  socketId: string;
  nick: string;
  score: number;
  /** Odpowiedzi pod numerami pytań; brak wpisu znaczy, że gracz nie odpowiedział. */
  answers: Map<string, QuizAnswer>;
  correctAnswersCount: number;
  team: TeamLetter | null;
  eliminated: boolean;
  /** Pytania, których punktów nie wolno już ani dodać, ani zabrać drugi raz. */
  settled: Set<string>;
}

/** Pola, które silnik przechowuje; resztę wiadomości liczy przy wysyłaniu. */
type StoredField =
  | 'type'
  | 'quizTitle'
  | 'loadStamp'
  | 'questions'
  | 'askedQuestions'
  | 'activeQuestionIndex'
  | 'activeQuestion'
  | 'showStats'
  | 'showCorrect'
  | 'stats'
  | 'timeLeft'
  | 'duration'
  | 'winners'
  | 'podiumStep'
  | 'leaderboard'
  | 'questionStartTime'
  | 'quizOptions'
  | 'teamBattleMode'
  | 'showQROnPhones'
  | 'showPlayersWithQR'
  | 'showZarazZaczynamy'
  | 'sendImagesToPhones'
  | 'teams'
  | 'speedrunQueue'
  | 'playoff'
  | 'letterGame'
  | 'thanksScreen';
export type QuizGameState = Pick<UpdateStatePayload, StoredField>;

export interface PendingDisconnect {
  player: QuizPlayer;
  disconnectTime: number;
}

/** Cała gra w pamięci serwera. Reguły dostają ją i zmieniają na miejscu. */
export interface QuizGame {
  /** Quiz i Party mają wspólne miejsca gości i telewizor, a każde własne pytania i własną scenę. */
  readonly scene: 'quiz' | 'party';
  readonly state: QuizGameState;
  /** Gracze z otwartym połączeniem, w kolejności dołączania. */
  readonly players: Map<string, QuizPlayer>;
  /** Ci, którzy zniknęli przed chwilą, pod numerem dawnego połączenia. */
  readonly pendingDisconnects: Map<string, PendingDisconnect>;
  /** Ci, którzy wyszli z punktami, pod nickiem: zostają w rankingu. */
  readonly disconnectedPlayersWithScore: Map<string, QuizPlayer>;
  /** Kiedy ostatnio zniknął jakiś gracz albo panel. */
  lastLeftAt: number;
  /** Od kiedy sala nie widzi gry; jej czas wtedy stoi. */
  unseenSince: number | null;
  /** Oszacowania liczą się raz na otwarcie pytania: potem widać już dobrą wartość. */
  estimationScored: boolean;
  /** Sala widziała już dobrą odpowiedź, choćby zasłonił ją potem ranking. */
  correctWasShown: boolean;
  /** Rozdane miejsca speedrunu: kto odpowiedział tuż po czasie, nie jest znów pierwszy. */
  speedrunPlaces: number;
}

export const noTeams = (): QuizTeams => ({ A: { name: '', score: 0 }, B: { name: '', score: 0 } });
export const noVotes = (): AnswerStats => ({ A: 0, B: 0, C: 0, D: 0, E: 0 });

const noQuestion = () => ({
  activeQuestionIndex: -1,
  activeQuestion: null,
  showStats: false,
  showCorrect: false,
  stats: {},
  timeLeft: 0,
  questionStartTime: null,
  speedrunQueue: [],
  playoff: null,
  letterGame: null,
});

export function newGame(now: number): QuizGame {
  return {
    scene: 'quiz',
    state: {
      type: 'IDLE',
      quizTitle: 'Tramvela Quiz',
      loadStamp: now,
      questions: [],
      askedQuestions: [],
      ...noQuestion(),
      duration: 30,
      winners: [],
      podiumStep: 0,
      leaderboard: [],
      quizOptions: { disableTimePoints: false },
      teamBattleMode: false,
      showQROnPhones: false,
      showPlayersWithQR: false,
      showZarazZaczynamy: false,
      sendImagesToPhones: true,
      teams: noTeams(),
      thanksScreen: null,
    },
    players: new Map(),
    pendingDisconnects: new Map(),
    disconnectedPlayersWithScore: new Map(),
    lastLeftAt: 0,
    unseenSince: null,
    estimationScored: false,
    correctWasShown: false,
    speedrunPlaces: 0,
  };
}

/** Party na tych samych miejscach; gra się w nie bez odliczania. */
export function partyBeside(quiz: QuizGame): QuizGame {
  const party = newGame(0);
  party.state.quizOptions.disableTimePoints = true;
  const { players, pendingDisconnects, disconnectedPlayersWithScore } = quiz;
  return { ...party, scene: 'party', players, pendingDisconnects, disconnectedPlayersWithScore };
}

export const newPlayer = (socketId: string, nick: string): QuizPlayer => ({
  socketId,
  nick,
  score: 0,
  answers: new Map(),
  correctAnswersCount: 0,
  team: null,
  eliminated: false,
  settled: new Set(),
});

/** Nowy quiz: nick i drużyna zostają, reszta od zera. */
export function startFromZero(player: QuizPlayer): void {
  player.score = 0;
  player.answers.clear();
  player.correctAnswersCount = 0;
  player.eliminated = false;
  player.settled.clear();
}

/** Na nikogo z tych, których teraz nie ma, nic już nie czeka. */
export function forgetAbsent({ pendingDisconnects, disconnectedPlayersWithScore }: QuizGame): void {
  for (const absent of [pendingDisconnects, disconnectedPlayersWithScore]) absent.clear();
}

/** Zmienia kilka pól naraz; `Object.assign` przyjąłby też pole, którego nie ma. */
export const change = ({ state }: QuizGame, fields: Partial<QuizGameState>): void => {
  Object.assign(state, fields);
};

/** Kto odpadł w quizie, w Party i tak odpowiada. */
export const isOut = ({ scene }: Pick<UpdateStatePayload, 'scene'>, { eliminated }: QuizPlayer): boolean =>
  scene === 'quiz' && eliminated;

/** Gospodarz ustawia to w panelu quizu dla obu gier. */
export const sharedSettings = ({ state }: QuizGame) => {
  const { loadStamp, teamBattleMode, teams, showQROnPhones, sendImagesToPhones, thanksScreen } = state;
  return { loadStamp, teamBattleMode, teams, showQROnPhones, sendImagesToPhones, thanksScreen };
};

/** Nigdy poniżej zera: laptop, który złapał internet, potrafi cofnąć zegar w środku pytania. */
export const secondsSinceStart = (
  { state: { questionStartTime }, unseenSince }: QuizGame,
  now: number,
): number =>
  questionStartTime === null ? 0 : Math.max(0, Math.floor(((unseenSince ?? now) - questionStartTime) / 1000));

/** Ci, którzy są albo zniknęli przed chwilą. */
export const playersAround = ({ players, pendingDisconnects }: QuizGame): QuizPlayer[] => [
  ...players.values(),
  ...[...pendingDisconnects.values()].map(({ player }) => player),
];

/** Wszyscy, których miejsce czeka: za odpowiedź daną w porę dostają punkty także wtedy, gdy ich nie ma. */
export const seatedPlayers = (game: QuizGame): QuizPlayer[] => [
  ...playersAround(game),
  ...game.disconnectedPlayersWithScore.values(),
];

/** Bez drużyny telefon pokazuje jej wybór, a nie pytanie. */
export const canAnswer = ({ state: { teamBattleMode } }: QuizGame, { team }: QuizPlayer): boolean =>
  !teamBattleMode || team !== null;

export const hasPoints = (game: QuizGame): boolean => seatedPlayers(game).some(({ score }) => score > 0);

/** Telefony, które poszły za telewizorem do zdjęć albo innej gry, wrócą tu razem z nim. */
export const progressOf = (game: QuizGame): QuizProgress =>
  quizProgress({
    ...game.state,
    playersCount: game.players.size + game.pendingDisconnects.size,
    hasPoints: hasPoints(game),
  });

/** Żadne pytanie nie trwa i nic po nim nie zostaje. */
export function clearQuestion(game: QuizGame): void {
  change(game, noQuestion());
  game.estimationScored = false;
  game.correctWasShown = false;
  game.speedrunPlaces = 0;
}

/** Zapamiętane odpowiedzi telefonów przestają się liczyć; dwa wczytania w tej samej chwili też się różnią. */
export function stampLoad({ state }: QuizGame, now: number): void {
  state.loadStamp = Math.max(now, state.loadStamp + 1);
}
