import type { PageToServer } from '../../../../core/common/events.ts';
import type { PhoneQrCodesPayload } from '../../../../core/common/joining.ts';
import { textOf } from '../../../../core/common/read.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import type { Payload, Tap, TapOptions } from '../../../../ui/web/tap.ts';
import { points } from '../../common/figures.ts';
import type { QuizQuestion } from '../../common/quiz-file.ts';
import type { LeaderboardEntry, TeamLetter, UpdateStatePayload } from '../../common/state.ts';
import type { GivenAnswer } from './answer-marks.ts';

export type QuizState = Partial<UpdateStatePayload>;

/** To, co telefon wie sam. Resztę mówi stan z serwera. */
export interface PhonePageState {
  currentGameState: QuizState;
  /** Pusty: gość jeszcze nie dołączył. */
  playerNick: string;
  /** Punkty na ekranie; bez wartości, gdy zdradziłyby wynik trwającego pytania. */
  playerScore: number | undefined;
  /** Punkty, o których serwer mówi zaraz po odpowiedzi. */
  newScore: number;
  playerTeam: TeamLetter | undefined;
  playerEliminated: boolean;
  quizTitle: string;
  /** Serwer zna gracza na tym połączeniu; pierwszy stan po powrocie jeszcze go nie zna. */
  known: boolean;
  joining: boolean;
  /** Strona ruszyła z zapamiętanym nickiem i czeka, aż serwer go przyjmie. */
  returning: boolean;
  /** Bez połączenia; `tab`: gość gra teraz w innej karcie tej przeglądarki. */
  lost: 'link' | 'tab' | undefined;

  /** Nieobecny gracz, o którego strona pyta, czy to ten gość. */
  namesake: string;
  /** Pod polem na imię. */
  warning: string;
  /** Okienko, które trzeba zamknąć, zanim się gra dalej. */
  notice: string;

  /** Odpowiedź na to pytanie i litery, od których ma się zaczynać. */
  answer: GivenAnswer | undefined;
  letters: readonly string[];
  draft: Draft;
  /** Sekundy do końca; bez wartości, gdy pytanie nie ma zegara. */
  timeLeft: number | undefined;

  phoneCodes: PhoneQrCodesPayload | undefined;
  ranking: readonly RankingRow[] | undefined;
  podium: { revealed: readonly number[]; waiting: boolean };
}

export const startingState = (): PhonePageState => ({
  currentGameState: {},
  playerNick: '',
  playerScore: undefined,
  newScore: 0,
  playerTeam: undefined,
  playerEliminated: false,
  quizTitle: 'Tramvela Quiz',
  known: false,
  joining: false,
  returning: false,
  lost: undefined,
  namesake: '',
  warning: '',
  notice: '',
  answer: undefined,
  letters: [],
  draft: { question: '', texts: [] },
  timeLeft: undefined,
  phoneCodes: undefined,
  ranking: undefined,
  podium: { revealed: [], waiting: true },
});

/** Niewysłany tekst z pól: przetrwa każde przerysowanie tego samego pytania. */
export interface Draft {
  question: string;
  texts: string[];
}

/** `rise`: o ile miejsc w górę od poprzedniego rankingu. */
export interface RankingRow extends LeaderboardEntry {
  rise: number;
}

export interface Phone extends PhonePageState {
  readonly connection: Connection;
  redraw(): void;
  /** Mała wiadomość gry wyprzedza pełny stan; skoro przyszła, nie trzeba też o niego dopytywać. */
  amend(fields: QuizState): void;
  join(name: string): void;
  answerNamesake(isMe: boolean): void;
  selectTeam(team: TeamLetter): void;
  /** Dotknięcie, które idzie dopiero, gdy serwer zna gracza. `question` nazywa to, o co pyta stan. */
  createTap<T, E extends keyof PageToServer>(
    event: E,
    message: (value: T) => Payload<E>,
    question: (state: QuizState) => string,
    options?: Pick<TapOptions, 'late' | 'name' | 'answered'>,
  ): Tap<T>;
  sendAnswer(answer: GivenAnswer): void;
  /** Odpowiedź na bieżące pytanie czeka na połączenie. */
  answerWaits(): boolean;
  readonly playoffVote: Tap<0 | 1>;
  retry(): void;
}

/**
 * Jeden ekran. Inne gry dopisują swoje do listy w `views.ts`; rysuje pierwszy, który pasuje do stanu.
 * `id` zostaje w HTML, więc style ekranu wiszą na nim, a nie na znacznikach strony.
 */
export interface PhoneView {
  id: string;
  /** Raz, przy wczytaniu strony: własne zdarzenia ekranu. */
  start?(me: Phone): void;
  fits(state: QuizState, me: Phone): boolean;
  draw(state: QuizState, me: Phone): unknown;
  /** Następny mecz albo zdjęcie w tym samym pytaniu to też nowy ekran. */
  turn?(state: QuizState): unknown;
}

export const questionKey = ({ activeQuestion, activeQuestionIndex }: QuizState): string =>
  activeQuestion?.id || `q_${activeQuestionIndex || 0}`;

export const ownPoints = ({ playerScore }: PhonePageState): string =>
  playerScore === undefined ? '' : points(playerScore);

/** To samo pytanie w quizie wczytanym od nowa zaczyna się z pustymi polami. */
export const questionRun = (state: QuizState): string => `${state.loadStamp} ${questionKey(state)}`;

/** Odpowiedzi Party Quizu przychodzą jako zapisy z punktami i nie są dla telefonów. */
export const answerTexts = ({ answers }: QuizQuestion): string[] =>
  (Array.isArray(answers) ? answers : []).map((answer: unknown) => textOf(answer));

/** Czy odpowiedź jeszcze się liczy. Pokazanej dobrej odpowiedzi nie da się już zgadnąć. */
export const isOpen = ({ type, showCorrect }: QuizState, me: PhonePageState): boolean =>
  type === 'GAME' && !showCorrect && !me.answer && !me.playerEliminated && me.timeLeft !== 0;
