import type { LobbyPlayer } from '../../../core/common/lobby.ts';
import { placeOf } from '../../../core/common/places.ts';
import { BUNDLE, BUNDLES, placed } from './bets.ts';
import {
  isAsking,
  type PnmGameState,
  type PnmPhase,
  type PnmPlayer,
  type PnmRankingEntry,
  type PnmRoundResult,
  type PnmStatus,
  type PnmTotals,
  playersInRound,
  ranking,
  showBets,
  totals,
} from './game.ts';
import { GAME_TITLE, type PnmLoadedSet, ROUNDS } from './set.ts';

export interface ShownQuestion {
  text: string;
  category: string;
  answers: string[];
  /** Dopiero po otwarciu zapadni. */
  correct: number | null;
}

interface SharedState {
  active: boolean;
  phase: PnmPhase;
  round: number;
  rounds: number;
  bundle: number;
  title: string;
  seconds: number;
  deadline: number;
  now: number;
  offer: { category: string }[] | null;
}

interface Table extends LobbyPlayer {
  status: PnmStatus;
  bundles: number;
  ready: boolean;
  result: PnmRoundResult | null;
}

export interface ShownPlayer extends Table {
  host: boolean;
  online: boolean;
  /** Bieżące pytanie go liczy: jest gotowy albo gra na niego czeka. */
  inRound: boolean;
  placed: number;
  bets: number[] | null;
}

export interface PnmPublicState extends SharedState {
  startBundles: number;
  setFile: string;
  setCount: number;
  categories: boolean;
  question: (ShownQuestion & { explanation: string }) | null;
  totals: PnmTotals | null;
  players: ShownPlayer[];
  ranking: PnmRankingEntry[] | null;
}

/** Panel bez praw gospodarza dostaje stan bez tych pól. */
export interface PnmAdminState extends PnmPublicState {
  admin?: true;
  /** Telewizor odszedł od gry, więc czas stoi. */
  clockWaits?: boolean;
  adminCorrect?: number;
  offerQuestions?: string[];
}

export interface PnmPersonalState extends SharedState, Table {
  bets: number[];
  question: ShownQuestion | null;
  rank: number;
  players: number;
  money: number;
}

export interface Scene {
  game: PnmGameState;
  /** 0, gdy zegar nie idzie. */
  deadline: number;
  clockWaits: boolean;
  set: PnmLoadedSet | undefined;
  now: number;
  tablets: { isOnline(id: string): boolean; isAwaited(id: string): boolean };
}

const sharedState = ({ game, deadline, set, now }: Scene): SharedState => ({
  active: game.active,
  phase: game.phase,
  round: game.round,
  rounds: ROUNDS,
  bundle: BUNDLE,
  title: set?.title ?? GAME_TITLE,
  seconds: game.seconds,
  deadline,
  now,
  offer: game.offer?.map(({ category }) => ({ category })) ?? null,
});

function shownQuestion({ cur, phase }: PnmGameState): ShownQuestion | null {
  if (!cur || !isAsking(phase)) return null;
  const { text, category, answers } = cur;
  return { text, category, answers, correct: phase === 'reveal' ? cur.correct : null };
}

const table = ({ id, name, status, bundles, ready, result }: PnmPlayer): Table => ({
  id,
  name,
  status,
  bundles,
  ready,
  result,
});

function wholePlayers({ game, tablets }: Scene): ShownPlayer[] {
  const playing = playersInRound(game, tablets.isAwaited);
  return game.players.map((player) => ({
    ...table(player),
    host: player.host,
    online: player.host || tablets.isOnline(player.id),
    inRound: playing.includes(player),
    placed: placed(player.bets),
    bets: [...player.bets],
  }));
}

export function publicState(scene: Scene): PnmPublicState {
  const { game, set } = scene;
  const question = shownQuestion(game);
  const revealed = game.phase === 'reveal';
  const betsShown = question !== null && showBets(game);
  return {
    ...sharedState(scene),
    startBundles: BUNDLES,
    setFile: set?.file ?? '',
    setCount: set?.questions.length ?? 0,
    categories: game.categories,
    question: question && { ...question, explanation: revealed ? (game.cur?.explanation ?? '') : '' },
    totals: betsShown ? totals(game) : null,
    players: wholePlayers(scene).map((player) => ({
      ...player,
      ...(!betsShown && { bets: null }),
      ...(!revealed && { result: null }),
    })),
    ranking: game.phase === 'final' ? ranking(game) : null,
  };
}

export function adminState(scene: Scene): PnmAdminState {
  const { game, set, clockWaits } = scene;
  return {
    ...publicState(scene),
    admin: true,
    clockWaits,
    totals: totals(game),
    players: wholePlayers(scene),
    ...(game.cur && { adminCorrect: game.cur.correct }),
    ...(game.offer && {
      offerQuestions: game.offer.map(({ index }) => set?.questions[index]?.question ?? ''),
    }),
  };
}

function rankOf(game: PnmGameState, { id }: PnmPlayer): number {
  const ranked = ranking(game);
  const mine = ranked.find((entry) => entry.id === id);
  return mine ? placeOf(mine, ranked, ({ money }) => money) : 0;
}

export function personalState(scene: Scene, player: PnmPlayer): PnmPersonalState {
  const { game } = scene;
  return {
    ...sharedState(scene),
    ...table(player),
    bets: [...player.bets],
    question: shownQuestion(game),
    rank: game.phase === 'final' ? rankOf(game, player) : 0,
    players: game.players.length,
    money: player.bundles * BUNDLE,
  };
}
