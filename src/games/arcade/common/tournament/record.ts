import { listOf, textOf } from '../../../../core/common/read.ts';
import type { ShipsPack } from '../../../../ui/common/ships-board.ts';
import { tenths } from '../ski/slope.ts';
import { RETRO_TOURNAMENT_ROUNDS, ROUNDS, type Round, roundMeta } from './rounds.ts';
import { perTeam, type Teams } from './teams.ts';

export type Phase = 'idle' | 'preview' | 'howto' | 'countdown' | 'play' | 'round_score' | 'final' | 'invite';

/** Tyle punktów turnieju jest warta każda runda, jakkolwiek liczy sama gra. */
export const TOUR_ROUND_POOL = 100;

export interface RetroTournament {
  active: boolean;
  phase: Phase;
  roundIndex: number;
  scores: Teams<number>;
  /** Punkty turnieju za ostatnią rundę i wynik samej gry. */
  lastRound: Teams<number>;
  lastRaw: Teams<number>;
  roundIds: string[];
  ready: Teams<boolean>;
  shipsBlue: ShipsPack;
  shipsRed: ShipsPack;
  autoplay: boolean;
  /** Kiedy według serwera etap skończy się sam; 0, gdy na kogoś czeka. */
  until: number;
  /** Każde odliczanie, także tej samej rundy, to nowa próba. */
  attempt: number;
}

export interface RetroTournamentPayload extends RetroTournament {
  roundId: string;
  roundTitle: string;
  rounds: number;
  played: string[];
  /** Gry zaznaczone w panelu. */
  games: string[];
  /** Zaznaczone w panelu dla następnego turnieju. */
  autoplayNext: boolean;
  /** Znak pliku z flotami; panel oddaje go przy zapisie. */
  shipsMark: string;
  allGames: readonly { id: string; title: string }[];
  roundPool: number;
  /** Zegar serwera przy wysyłce: zegar telewizora bywa nastawiony byle jak. */
  serverNow: number;
}

export const noPoints = (): Teams<number> => perTeam(() => 0);
export const nobodyReady = (): Teams<boolean> => perTeam(() => false);

export const isRoundOn = (phase: Phase): boolean => phase === 'countdown' || phase === 'play';
export const isFinished = (phase: Phase): boolean => phase === 'final' || phase === 'invite';
/** Jest co stracić: rundy gra sam telewizor, więc przerwany turniej nie ma do czego wrócić. */
export const isTournamentOn = (record?: Pick<RetroTournament, 'active' | 'phase'>): boolean =>
  record?.active === true && !isFinished(record.phase);
export const takesReady = (phase: Phase): boolean => phase === 'howto' || isFinished(phase);
export const takesGo = (phase: Phase): boolean =>
  phase === 'howto' || phase === 'round_score' || isRoundOn(phase);

export const emptyRetroTournament = (games: readonly string[], ships: Teams<ShipsPack>): RetroTournament => ({
  active: false,
  phase: 'idle',
  roundIndex: 0,
  scores: noPoints(),
  lastRound: noPoints(),
  lastRaw: noPoints(),
  roundIds: [...games],
  ready: nobodyReady(),
  shipsBlue: ships.blue,
  shipsRed: ships.red,
  autoplay: false,
  until: 0,
  attempt: 0,
});

export const tourRoundAt = ({ roundIds }: RetroTournament, index: number): Round =>
  roundMeta(roundIds[index] ?? roundIds[0]);

export function retroTournamentPayload(
  record: RetroTournament,
  { games, ...panel }: Pick<RetroTournamentPayload, 'games' | 'autoplayNext' | 'shipsMark'>,
  serverNow: number,
): RetroTournamentPayload {
  const { phase, roundIndex, roundIds } = record;
  const { id, title } = tourRoundAt(record, roundIndex);
  const scored = phase === 'round_score' || isFinished(phase);
  return {
    ...record,
    roundId: id,
    roundTitle: title,
    rounds: roundIds.length,
    played: roundIds.slice(0, roundIndex + Number(scored)),
    games: [...games],
    ...panel,
    allGames: RETRO_TOURNAMENT_ROUNDS,
    roundPool: TOUR_ROUND_POOL,
    serverNow,
  };
}

/** Zawsze w kolejności tabeli i nigdy pusta. */
export function normalizeTourGames(ids: unknown): string[] {
  const all = ROUNDS.map(({ id }) => id);
  const chosen = all.filter((id) => listOf(ids).includes(id));
  return chosen.length > 0 ? chosen : all;
}

/** Jedna zmiana na liście, której drugi panel mógł jeszcze nie dostać. Ostatnia gra zostaje. */
export function withTourGame(games: readonly string[], id: unknown, on: boolean): string[] {
  const chosen = on ? [...games, id] : games.filter((game) => game !== id);
  return normalizeTourGames(chosen.length > 0 ? chosen : games);
}

/** Z dziesiątymi, bo na skoczni 245,7 wygrywa z 245,3. */
export function readRawScore(value: unknown): number {
  const score = tenths(Number.parseFloat(textOf(value)));
  return Number.isFinite(score) && score > 0 ? score : 0;
}

/** Wygrany bierze od 60 (o włos) do 100 (rywal bez punktu). */
export function tourRoundAward(blue: number, red: number): Teams<number> {
  if (blue === red) return perTeam(() => TOUR_ROUND_POOL / 2);
  const margin = Math.abs(blue - red) / Math.max(blue, red);
  const share = Math.round(TOUR_ROUND_POOL * (0.6 + 0.4 * margin));
  const rest = TOUR_ROUND_POOL - share;
  return blue > red ? { blue: share, red: rest } : { blue: rest, red: share };
}

/** Podane gry stają od miejsca `at` i znikają z dalszej kolejki. */
export const orderWith = (ids: readonly string[], at: number, ...first: string[]): string[] => [
  ...ids.slice(0, at),
  ...first,
  ...ids.slice(at).filter((id) => !first.includes(id)),
];
