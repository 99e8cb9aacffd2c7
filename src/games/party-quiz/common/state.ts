/*
 * Models a two-team quiz game as plain data and derives points and screen views from it without
 * changing its arguments. newPartyState spreads newPartyRound, so the per-question fields lie flat
 * beside the scores, and a fresh round assigned over the state resets just those.
 * buildPartyStatePayload takes the state together with the running question and adds a detailed
 * round view only when the question's type matches. The payload shares nested objects such as
 * teams and errors with the state, so it is a view to send and not an independent snapshot.
 */
import {
  keptShips,
  readBoardSize,
  type ShipPlacement,
  type ShipsShotMap,
} from '../../../ui/common/ships-board.ts';
import type { FamiliadaAnswer } from '../../familiada/common/bank.ts';
import {
  boardAnswers,
  DEFAULT_POINTS,
  fastItems,
  type PartyQuestion,
  type PartyQuizSession,
  type PartyWelcome,
} from './party-file.ts';

export type PartyTeam = 'blue' | 'red';
export type PerTeam<T> = Record<PartyTeam, T>;

export const PARTY_NAMES: Readonly<PerTeam<string>> = { blue: 'Niebiescy', red: 'Czerwoni' };
export const TEAM_MARKS: Readonly<PerTeam<string>> = { blue: '🔵', red: '🔴' };
/**
 * Accepts only the two exact strings; 'Blue', null or a missing value gives undefined, so callers
 * can reject input with one test.
 */
export const readTeam = (sent: unknown): PartyTeam | undefined =>
  sent === 'blue' || sent === 'red' ? sent : undefined;
export const otherTeam = (team: PartyTeam): PartyTeam => (team === 'blue' ? 'red' : 'blue');

export interface PartyScreenPrefs {
  hideTeamScoresOnTv: boolean;
  bgVizEnabled: boolean;
  bgVizPresetIndex: number;
  bgVizOpacity: number;
  fastBgName: string;
  fastBgDim: number;
}

export interface PartyAward {
  kind: 'standard_points' | 'fam_pot' | 'letter_hit' | 'fast_list_hit';
  team: PartyTeam;
  points: number;
  fastListItemIndex?: number;
}

export interface PartyShipsRound {
  boardSize: number;
  ships: ShipPlacement[];
  shots: ShipsShotMap<{ shipSize: number; team: PartyTeam }>;
  currentTeam: PartyTeam;
  hits: PerTeam<number>;
  pointsPerHit: number;
  showAll: boolean;
}

/**
 * Kept apart from PartyShipsRound because buildPartyStatePayload strips both fields: the aim lives
 * in the state but never enters the payload.
 */
export interface PartyAim {
  aimRow: number | null;
  aimCol: number | null;
}

/** To, co każde pytanie zaczyna od nowa. */
export interface PartyRound {
  questionAwarded: boolean;
  /** Punkty, które obie drużyny mają dotąd za to pytanie. */
  questionPoints: number;
  /** Znika przy każdej zmianie pytania, więc zawsze należy do tego, które trwa. */
  revertibleAward: PartyAward | null;
  selectedAnswerIndex: number | null;
  currentLetter: string | null;
  /**
   * The revealed array starts empty and may have gaps; familiadaRound counts a place as uncovered
   * only when it holds exactly true.
   */
  familiada: { revealed: boolean[]; errors: PerTeam<number> };
  estimationAnswer: { value: number } | null;
  ships: PartyShipsRound & PartyAim;
  buttonUsedThisRound: boolean;
  buttonPressedBy: PartyTeam | null;
  /**
   * May point outside the list; fastListRound clamps it for display and leaves this value alone.
   */
  fastListIndex: number;
  fastListShowAnswer: boolean;
  openAwarded: PerTeam<boolean>;
}

export interface PartyState extends PartyRound {
  activeFile: string | null;
  quiz: PartyQuizSession | null;
  /** Miejsce pytania na liście quizu; -1, gdy żadne nie trwa. */
  currentIndex: number;
  currentSideListId: string | null;
  currentSideListIndex: number | null;
  askedIndices: number[];
  finalScreenVisible: boolean;
  teamLeaderboardVisible: boolean;
  teams: PerTeam<{ name: string; score: number }>;
  swapped: boolean;
  teamScoresFlashUntil: number;
  /**
   * The newest letter stands last, and currentLetter is taken from that end.
   */
  letterRecent: string[];
  /** Rośnie z każdym wczytaniem pliku, także tego samego. */
  loadSerial: number;
  /** Rośnie z każdym odblokowaniem przycisków. */
  buzzerSerial: number;
  prefs: PartyScreenPrefs;
}

export interface PartyFamiliadaRound {
  question: string;
  answers: (FamiliadaAnswer & { revealed: boolean })[];
  errors: PerTeam<number>;
  pot: number;
}

export interface PartyFastListRound {
  /**
   * Also 0 for an empty list, so total has to be checked to tell the first item from no item.
   */
  itemIndex: number;
  total: number;
  showAnswer: boolean;
  prompt: string;
  answer: string;
}

export interface PartyStatePayload extends PartyScreenPrefs {
  active: boolean;
  activeFile: string | null;
  currentIndex: number;
  currentSideListId: string | null;
  currentSideListIndex: number | null;
  /**
   * Derived, not stored: repeats currentSideListIndex while the list id is 'golden' and is null
   * for other lists.
   */
  currentGoldenIndex: number | null;
  questionAwarded: boolean;
  questionPoints: number;
  teams: PartyState['teams'];
  swapped: boolean;
  selectedAnswerIndex: number | null;
  currentLetter: string | null;
  estimationAnswer: { value: number } | null;
  familiadaRound: PartyFamiliadaRound | null;
  shipsRound: PartyShipsRound | null;
  fastListRound: PartyFastListRound | null;
  questionCount: number;
  welcome: PartyWelcome | null;
  defaultPoints: number;
  askedIndices: number[];
  finalScreenVisible: boolean;
  teamLeaderboardVisible: boolean;
  activePartyQuestionType: string | null;
  buttonUsedThisRound: boolean;
  buttonPressedBy: PartyTeam | null;
  teamScoresFlashUntil: number;
  /** Telewizor bywa pięć sekund przed laptopem. */
  serverNow?: number;
  revertAward: PartyAward | null;
  openAwarded: PerTeam<boolean>;
  loadSerial: number;
  buzzerSerial: number;
  /** Trwające pytanie z listy bocznej; sama lista mogła się od jego startu zmienić albo zniknąć. */
  sideQuestion: PartyQuestion | null;
}

export const FAST_LIST_POINTS = 5;
/**
 * Zero, negative numbers, NaN and numeric strings all become undefined, which lets callers supply
 * their fallback with ??.
 */
const positive = (value: unknown) => (typeof value === 'number' && value > 0 ? value : undefined);
const sum = (answers: readonly FamiliadaAnswer[]) => answers.reduce((total, { points }) => total + points, 0);

/** `listDefault`: punkty listy, z której pytanie pochodzi. */
export function partyGetQuestionPoints(question: PartyQuestion, listDefault = DEFAULT_POINTS): number {
  // A fast list ignores the question's own points: one with points set to 20 is still worth 5.
  if (question.type === 'FAST_LIST') return FAST_LIST_POINTS;
  // Counts the whole board, covered or not: answers of 40, 25 and 10 make 75, whereas the pot in
  // familiadaRound holds just the revealed part.
  if (question.type === 'FAMILIADA') return sum(boardAnswers(question));
  if (question.type === 'SHIPS') return positive(question.pointsPerHit) ?? 5;
  // Points of 0 do not make a question free; they fall back to the list's default. An undefined
  // listDefault becomes DEFAULT_POINTS through the parameter default, so callers may pass a
  // missing setting straight in.
  return positive(question.points) ?? listDefault;
}

/**
 * Creates new arrays and counters on each call, so changing one round cannot leak into the next.
 * Called without a question, as newPartyState does, it still yields a full round with an 8-wide
 * board.
 */
export function newPartyRound(question?: PartyQuestion): PartyRound {
  // Sizes that are missing, not numeric or below 4 are replaced before readBoardSize is asked: 3
  // gives 8, while 10 is passed on to it.
  const boardSize =
    typeof question?.boardSize === 'number' && question.boardSize >= 4
      ? readBoardSize(question.boardSize)
      : 8;
  // Ships are rebuilt field by field, so the round owns its ship objects, extra keys from the file
  // are dropped and a missing vertical becomes false.
  return {
    questionAwarded: false,
    questionPoints: 0,
    revertibleAward: null,
    selectedAnswerIndex: null,
    currentLetter: null,
    familiada: { revealed: [], errors: { blue: 0, red: 0 } },
    estimationAnswer: null,
    ships: {
      boardSize,
      ships: keptShips(question?.ships, boardSize).map(({ row, col, size, vertical }) => ({
        row,
        col,
        size,
        vertical: Boolean(vertical),
      })),
      shots: {},
      currentTeam: 'blue',
      hits: { blue: 0, red: 0 },
      pointsPerHit: positive(question?.pointsPerHit) ?? 5,
      showAll: false,
      aimRow: null,
      aimCol: null,
    },
    buttonUsedThisRound: false,
    buttonPressedBy: null,
    fastListIndex: 0,
    fastListShowAnswer: false,
    openAwarded: { blue: false, red: false },
  };
}

/**
 * With currentIndex at -1 no question can be found in a list, so a new game has nothing running
 * until an index is set. The prefs object is stored as given, not copied.
 */
export const newPartyState = (prefs: PartyScreenPrefs): PartyState => ({
  ...newPartyRound(),
  activeFile: null,
  quiz: null,
  currentIndex: -1,
  currentSideListId: null,
  currentSideListIndex: null,
  askedIndices: [],
  finalScreenVisible: false,
  teamLeaderboardVisible: false,
  teams: { blue: { name: PARTY_NAMES.blue, score: 0 }, red: { name: PARTY_NAMES.red, score: 0 } },
  swapped: false,
  teamScoresFlashUntil: 0,
  letterRecent: [],
  loadSerial: 0,
  buzzerSerial: 0,
  prefs,
});

/**
 * Reveals are matched to answers by place, so boardAnswers has to keep the same order for as long
 * as the question runs. With answers of 40, 25 and 10 and revealed [true, false, true], the pot is
 * 50.
 */
export function familiadaRound({ familiada }: PartyRound, question: PartyQuestion): PartyFamiliadaRound {
  const answers = boardAnswers(question).map((answer, place) => ({
    ...answer,
    revealed: familiada.revealed[place] === true,
  }));
  return {
    question: question.question ?? '',
    answers,
    errors: familiada.errors,
    pot: sum(answers.filter(({ revealed }) => revealed)),
  };
}

export function fastListRound(
  { fastListIndex, fastListShowAnswer }: PartyRound,
  question: PartyQuestion,
): PartyFastListRound {
  const items = fastItems(question);
  // Clamps to a real item: of 3 items, index 5 shows the last one, 2. For an empty list the upper
  // bound is -1 and Math.max lifts it to 0; the lookup then finds nothing and both texts stay
  // empty.
  const itemIndex = Math.max(0, Math.min(fastListIndex, items.length - 1));
  const { question: prompt = '', answer = '' } = items[itemIndex] ?? {};
  return { itemIndex, total: items.length, showAnswer: fastListShowAnswer, prompt, answer };
}

/**
 * The question must be the one running, or null: its type alone decides which round view is
 * filled, and it is also sent as sideQuestion when a side list is active. The result has no
 * serverNow; the caller adds it.
 */
export function buildPartyStatePayload(
  state: PartyState,
  active: boolean,
  question: PartyQuestion | null,
): PartyStatePayload {
  // Pulls the two aim fields out so that the remaining object fits PartyShipsRound and does not
  // carry the cursor along.
  const { aimRow: _row, aimCol: _col, ...shipsRound } = state.ships;
  return {
    active,
    activeFile: state.activeFile,
    currentIndex: state.currentIndex,
    currentSideListId: state.currentSideListId,
    currentSideListIndex: state.currentSideListIndex,
    currentGoldenIndex: state.currentSideListId === 'golden' ? state.currentSideListIndex : null,
    questionAwarded: state.questionAwarded,
    questionPoints: state.questionPoints,
    teams: state.teams,
    swapped: state.swapped,
    selectedAnswerIndex: state.selectedAnswerIndex,
    currentLetter: state.currentLetter,
    estimationAnswer: state.estimationAnswer,
    familiadaRound: question?.type === 'FAMILIADA' ? familiadaRound(state, question) : null,
    shipsRound: question?.type === 'SHIPS' ? shipsRound : null,
    fastListRound: question?.type === 'FAST_LIST' ? fastListRound(state, question) : null,
    questionCount: state.quiz?.questions.length ?? 0,
    welcome: state.quiz?.meta.welcome ?? null,
    defaultPoints: state.quiz?.meta.defaultPoints ?? DEFAULT_POINTS,
    askedIndices: state.askedIndices,
    finalScreenVisible: state.finalScreenVisible,
    teamLeaderboardVisible: state.teamLeaderboardVisible,
    activePartyQuestionType: question?.type ?? null,
    buttonUsedThisRound: state.buttonUsedThisRound,
    buttonPressedBy: state.buttonPressedBy,
    teamScoresFlashUntil: state.teamScoresFlashUntil,
    ...state.prefs,
    revertAward: state.revertibleAward,
    openAwarded: state.openAwarded,
    loadSerial: state.loadSerial,
    buzzerSerial: state.buzzerSerial,
    sideQuestion: state.currentSideListId === null ? null : question,
  };
}

/** Od lewej do prawej. */
export const partySides = ({ swapped }: { swapped: boolean }): [PartyTeam, PartyTeam] =>
  swapped ? ['red', 'blue'] : ['blue', 'red'];
