import type { Chance } from '../../../core/common/chance.ts';
import { inRound } from '../../../core/common/in-round.ts';
import type { LobbyPlayer } from '../../../core/common/lobby.ts';
import { BUNDLE, BUNDLES, placed } from './bets.ts';
import { cutDoors, makeOffer, type PnmCurrentQuestion, type PnmOfferEntry } from './offer.ts';
import { type PnmLoadedSet, ROUNDS } from './set.ts';

/** Czasy do wyboru; 0 to gra bez zegara. */
export const SECONDS = [30, 45, 60, 90, 120, 0];

export type PnmPhase = 'idle' | 'lobby' | 'category' | 'question' | 'locked' | 'reveal' | 'final';
export type PnmStatus = 'waiting' | 'playing' | 'out' | 'finished' | 'stopped';

export interface PnmRoundResult {
  kept: number;
  lost: number;
  unplaced: number;
}

export interface PnmHistoryEntry {
  round: number;
  kept: number;
  lost: number;
}

export interface PnmPlayer extends LobbyPlayer {
  /** Drużyna bez tabletu: pliki rozkłada za nią prowadzący. */
  host: boolean;
  status: PnmStatus;
  bundles: number;
  bets: number[];
  ready: boolean;
  result: PnmRoundResult | null;
  history: PnmHistoryEntry[];
}

export interface PnmSettings {
  seconds: number;
  categories: boolean;
}

export interface PnmGameState extends PnmSettings {
  active: boolean;
  phase: PnmPhase;
  round: number;
  /** W kolejności zapisów. */
  players: PnmPlayer[];
  used: Set<number>;
  offer: PnmOfferEntry[] | null;
  cur: PnmCurrentQuestion | null;
}

export interface PnmRankingEntry extends LobbyPlayer {
  money: number;
}

export interface PnmTotals {
  bundles: number[];
  people: number[];
}

/** Wszystko spoza stanu, czego trzeba do zadania pytania. */
export interface Dealer {
  set: PnmLoadedSet;
  chance: Chance;
}

export const isAsking = (phase: PnmPhase): boolean => ['question', 'locked', 'reveal'].includes(phase);
export const isUnderWay = (phase: PnmPhase): boolean => phase === 'category' || isAsking(phase);
const playing = ({ players }: PnmGameState) => players.filter(({ status }) => status === 'playing');

export const freshGame = (phase: 'idle' | 'lobby', { seconds, categories }: PnmSettings): PnmGameState => ({
  active: phase === 'lobby',
  phase,
  round: 0,
  seconds,
  categories,
  players: [],
  used: new Set(),
  offer: null,
  cur: null,
});

export const newPlayer = ({ id, name }: LobbyPlayer, host = false): PnmPlayer => ({
  id,
  name,
  host,
  status: 'waiting',
  bundles: BUNDLES,
  bets: [],
  ready: false,
  result: null,
  history: [],
});

function clearTables({ players }: PnmGameState, doors: number) {
  for (const player of players) {
    player.bets = new Array(doors).fill(0);
    player.ready = false;
    player.result = null;
  }
}

export function useQuestion(game: PnmGameState, index: number, { set, chance }: Dealer): void {
  const source = set.questions[index];
  if (!source) return;
  game.used.add(index);
  game.cur = cutDoors(source, game.round, chance);
  clearTables(game, game.cur.answers.length);
  game.offer = null;
  game.phase = 'question';
}

function startRound(game: PnmGameState, dealer: Dealer) {
  game.round++;
  game.cur = null;
  const offer = makeOffer(dealer.set, game, dealer.chance);
  const [first, second] = offer;
  if (!first) finish(game, 'stopped');
  else if (!second) useQuestion(game, first.index, dealer);
  else {
    game.offer = offer;
    game.phase = 'category';
    clearTables(game, 0);
  }
}

export function start(game: PnmGameState, dealer: Dealer): void {
  for (const player of game.players) player.status = 'playing';
  startRound(game, dealer);
}

/** Drużyna prowadzącego nie ma przycisku „Gotowe”: jest gotowa, gdy rozłożyła wszystko. */
export function takeBets(player: PnmPlayer, bets: number[]): void {
  player.bets = bets;
  player.ready = player.host && placed(bets) === player.bundles;
}

/** Kto zniknął w połowie rozkładania, ten straciłby resztę, więc zakłady zamknie wtedy zegar albo prowadzący. */
const isHalfway = ({ bets, bundles }: PnmPlayer) => placed(bets) > 0 && placed(bets) < bundles;

/** Gracze, których liczy bieżące pytanie. Za drużynę bez tabletu gra prowadzący, a on jest zawsze. */
export const playersInRound = (
  game: PnmGameState,
  isAwaited: (id: string) => boolean,
): readonly PnmPlayer[] =>
  inRound(
    playing(game),
    (player) => player.ready || isHalfway(player),
    ({ host, id }) => host || isAwaited(id),
  );

export function everyoneIsReady(game: PnmGameState, isAwaited: (id: string) => boolean): boolean {
  const inPlay = playersInRound(game, isAwaited);
  return inPlay.length > 0 && inPlay.every(({ ready }) => ready);
}

export function lock(game: PnmGameState): void {
  game.phase = 'locked';
}

export function reopenBets(game: PnmGameState): void {
  for (const player of game.players) player.ready = false;
  game.phase = 'question';
}

export function reveal(game: PnmGameState): void {
  if (!game.cur) return;
  for (const player of playing(game)) {
    const kept = player.bets[game.cur.correct] ?? 0;
    const lost = player.bundles - kept;
    player.result = { kept, lost, unplaced: player.bundles - placed(player.bets) };
    player.history.push({ round: game.round, kept, lost });
    player.bundles = kept;
    if (kept === 0) player.status = 'out';
  }
  game.phase = 'reveal';
}

export function next(game: PnmGameState, dealer: Dealer): void {
  if (game.round >= ROUNDS || playing(game).length === 0) finish(game);
  else startRound(game, dealer);
}

export function finish(
  game: PnmGameState,
  status: PnmStatus = game.round === ROUNDS && game.phase === 'reveal' ? 'finished' : 'stopped',
): void {
  for (const player of playing(game)) player.status = status;
  game.phase = 'final';
  game.offer = null;
}

export const ranking = ({ players }: PnmGameState): PnmRankingEntry[] =>
  players
    .filter(({ status }) => status !== 'waiting')
    .sort(
      (one, other) =>
        other.bundles - one.bundles ||
        other.history.length - one.history.length ||
        one.name.localeCompare(other.name, 'pl'),
    )
    .map(({ id, name, bundles }) => ({ id, name, money: bundles * BUNDLE }));

export function totals({ cur, players, phase }: PnmGameState): PnmTotals | null {
  if (!cur) return null;
  // Wynik mają też ci, którzy właśnie odpadli: ich pieniądze jeszcze leżą na zapadniach.
  const counted = players.filter(
    ({ status, result }) => status === 'playing' || (phase === 'reveal' && result),
  );
  const onDoors = cur.answers.map((_, door) => counted.map(({ bets }) => bets[door] ?? 0));
  return { bundles: onDoors.map(placed), people: onDoors.map((bets) => bets.filter(Boolean).length) };
}

export const showBets = ({ phase, players }: PnmGameState): boolean =>
  phase === 'locked' || phase === 'reveal' || players.length === 1;
