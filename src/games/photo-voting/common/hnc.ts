/*
 * Models a knockout photo tournament as plain functions over a Tournament object, along with the
 * shapes and socket events that carry it between server and pages. newTournament builds every
 * round up front with the later ones empty; advance then copies the winner of the current match
 * into the next round and moves the currentRound and currentMatch cursor. Live votes are merged in
 * by buildHncState, and hncOnPhones trims its result for phones. Advancing changes the tournament
 * in place, so callers keep one object and read it again afterwards.
 */
import { type Chance, shuffled } from '../../../core/common/chance.ts';
import { listOf, readRecord, textOf } from '../../../core/common/read.ts';

/** Mistrzostwa zdjęć: drabinka, w której o każdym meczu decyduje sala. */

export type HncSide = 'A' | 'B';
/**
 * A match goes from ready to voting and then to match_result, or through tiebreak first when the
 * votes are equal. After that advance picks ready, round_complete or champion.
 */
export type HncPhase =
  'setup' | 'ready' | 'voting' | 'tiebreak' | 'match_result' | 'round_complete' | 'champion';

export interface HncPhoto {
  id: string;
  url: string;
  desc: string;
}

/**
 * A missing photo in a later round is a place still waiting for its winner, or a pair that will
 * never be filled because the round before had an odd number of matches.
 */
export interface HncMatch {
  photoA: HncPhoto | null;
  photoB: HncPhoto | null;
  winner: HncPhoto | null;
  votesA: number;
  votesB: number;
}

export interface Tournament {
  phase: HncPhase;
  questionText: string;
  /**
   * Indexed by round, then by match. Match m of one round feeds match floor(m / 2) of the next.
   */
  bracket: HncMatch[][];
  currentRound: number;
  currentMatch: number;
}

export interface HncState extends Tournament {
  totalRounds: number;
  matchName: string;
  completedRoundName: string | null;
  matchesInRound: number;
  /** Z głosami tej chwili; drabinka ma je dopiero po meczu. */
  match: HncMatch | null;
  timeLeft: number;
  voterCount: number;
  votedCount: number;
}

export interface HncSetupPayload {
  photos: { url: string; desc: string }[];
  time: number;
  questionText: string;
}

export interface HncCoinResult {
  side: HncSide;
  winner: HncPhoto;
}

const LAST_ROUNDS = ['FINAŁ', 'PÓŁFINAŁ', 'ĆWIERĆFINAŁ'];

/** `left`: ile rund zostaje po tej. */
export const fractionName = (left: number, tail = ' FINAŁU'): string =>
  LAST_ROUNDS[left] ?? `1/${2 ** left}${tail}`;
/**
 * Only the round with three more after it gets its own name; fractionName would call it 1/8
 * FINAŁU. With four left the result is 1/16 FINAŁU.
 */
export const roundName = (left: number): string => (left === 3 ? 'ELIMINACJE' : fractionName(left));

/**
 * Text without a leading number, and zero, fall back to 15 seconds; smaller values are raised to
 * 5, so '3' gives 5.
 */
export const matchSeconds = (time: unknown): number => Math.max(5, Number.parseInt(textOf(time), 10) || 15);

export const readHncPhotos = (photos: unknown, now: number): HncPhoto[] =>
  listOf(photos).map((photo, position) => {
    const { url, desc } = readRecord(photo) ?? {};
    // The position keeps ids apart within one list and the time between lists, which hncMatchKey
    // relies on to tell tournaments apart.
    return { id: `hnc_${position}_${now}`, url: textOf(url), desc: textOf(desc) };
  });

/**
 * A function rather than a constant, because tournaments are changed in place and must not share
 * one bracket array.
 */
export const noTournament = (): Tournament => ({
  phase: 'setup',
  questionText: '',
  bracket: [],
  currentRound: 0,
  currentMatch: 0,
});

const newMatch = (photoA: HncPhoto | null = null, photoB: HncPhoto | null = null): HncMatch => ({
  photoA,
  photoB,
  winner: null,
  votesA: 0,
  votesB: 0,
});

export function newTournament(
  photos: readonly HncPhoto[],
  questionText: string,
  chance?: Chance,
): Tournament {
  const order = shuffled(photos, chance);
  let matches = Math.ceil(order.length / 2);
  // With an odd number of photos the last index runs past the end, and the undefined turns into
  // null through the default parameter.
  const bracket = [
    Array.from({ length: matches }, (_, place) => newMatch(order[2 * place], order[2 * place + 1])),
  ];
  // Six photos give rounds of 3, 2 and 1 matches.
  while (matches > 1) {
    matches = Math.ceil(matches / 2);
    bracket.push(Array.from({ length: matches }, () => newMatch()));
  }
  // Bez zdjęć nie ma czego rozstrzygać, a panel nie puści dalej, dopóki turniej trwa.
  const tournament: Tournament = {
    ...noTournament(),
    phase: matches ? 'ready' : 'champion',
    questionText,
    bracket,
  };
  // Matters here for a single photo, which becomes champion without a match.
  passUnopposed(tournament);
  return tournament;
}

export const matchOf = (
  { bracket, currentRound, currentMatch }: Tournament,
  ahead = 0,
): HncMatch | undefined => bracket[currentRound]?.[currentMatch + ahead];

export const championOf = ({ bracket }: Tournament): HncPhoto | undefined =>
  bracket[bracket.length - 1]?.[0]?.winner ?? undefined;

export const mayShuffle = (tournament: Tournament): boolean =>
  tournament.phase === 'ready' &&
  tournament.currentRound === 0 &&
  tournament.currentMatch === 0 &&
  !matchOf(tournament)?.winner;

/** Przy 6 zdjęciach ktoś zostaje bez pary i przechodzi dalej bez meczu. */
function passUnopposed(tournament: Tournament) {
  const match = matchOf(tournament);
  if (!match?.photoA || match.photoB) return;
  match.winner = match.photoA;
  // Advance calls back here, but the chain is short: a photo without a pair stands in the last
  // match of its round, so the cursor lands on the next round's first match, which has two photos.
  advance(tournament);
}

/** `false`, gdy mecz nie ma jeszcze zwycięzcy. */
export function advance(tournament: Tournament): boolean {
  const { bracket, currentRound, currentMatch } = tournament;
  const winner = matchOf(tournament)?.winner;
  if (!winner) return false;
  const following = bracket[currentRound + 1]?.[Math.floor(currentMatch / 2)];
  // The final has just been won. The cursor stays on it, so the state still shows that match.
  if (!following) {
    tournament.phase = 'champion';
    return true;
  }
  // Even matches fill side A and odd ones side B: the winner of match 3 becomes photoB of match 1.
  following[currentMatch % 2 ? 'photoB' : 'photoA'] = winner;
  // At the end of a round the cursor already points at the next one, although the phase is still
  // round_complete.
  if (matchOf(tournament, 1)) Object.assign(tournament, { phase: 'ready', currentMatch: currentMatch + 1 });
  else
    Object.assign(tournament, { phase: 'round_complete', currentRound: currentRound + 1, currentMatch: 0 });
  passUnopposed(tournament);
  return true;
}

export interface LiveVote {
  votesA: number;
  votesB: number;
  timeLeft: number;
  voterCount: number;
  votedCount: number;
}

export function buildHncState(tournament: Tournament, { votesA, votesB, ...counts }: LiveVote): HncState {
  const { bracket, currentRound, phase } = tournament;
  const match = matchOf(tournament);
  // Rounds after the current one. With three rounds and the cursor on the second, left is 1, so
  // the match is a PÓŁFINAŁ and the round just completed, left + 1, a ĆWIERĆFINAŁ.
  const left = bracket.length - 1 - currentRound;
  return {
    ...tournament,
    ...counts,
    totalRounds: bracket.length,
    matchName: match ? roundName(left) : '',
    completedRoundName: phase === 'round_complete' ? roundName(left + 1) : null,
    matchesInRound: bracket[currentRound]?.length ?? 0,
    match: match ? { ...match, votesA, votesB } : null,
  };
}

/** Telefon nie rysuje drabinki ani liczników, więc przez cały mecz ma ten sam, mały stan. */
export const hncOnPhones = (state: HncState): HncState => ({
  ...state,
  bracket: state.phase === 'champion' ? state.bracket.slice(-1) : [],
  match:
    state.match && state.phase !== 'match_result' ? { ...state.match, votesA: 0, votesB: 0 } : state.match,
  timeLeft: 0,
  voterCount: 0,
  votedCount: 0,
});

/** Pierwszy mecz następnego turnieju ma ten sam numer, ale inne zdjęcia. */
export const hncMatchKey = ({
  currentRound,
  currentMatch,
  match,
}: Pick<HncState, 'currentRound' | 'currentMatch' | 'match'>): string =>
  `${currentRound}-${currentMatch} ${match?.photoA?.id}`;

export const matchNumber = ({ currentMatch, matchesInRound }: HncState): string =>
  `${currentMatch + 1}/${matchesInRound}`;

/**
 * Two votes against one give 67. Without votes the bar stays at 50 instead of dividing by zero.
 */
export const shareOfA = ({ votesA, votesB }: HncMatch): number =>
  votesA + votesB ? Math.round((100 * votesA) / (votesA + votesB)) : 50;

/** Mecz, który stoi teraz na ekranach; między meczami nie ma żadnego. */
export const shownMatch = ({ phase, match }: HncState): HncMatch | null =>
  phase === 'voting' || phase === 'tiebreak' || phase === 'match_result' ? match : null;

declare module '../../quiz/common/state.ts' {
  interface UpdateStatePayload {
    hncState?: HncState | null;
  }
}

declare module '../../../core/common/events.ts' {
  interface PageToServer {
    hnc_join_phone: () => void;
    hnc_join_screen: () => void;
    hnc_join_admin: () => void;
    hnc_setup: (setup: HncSetupPayload) => void;
    hnc_shuffle: () => void;
    hnc_start_match: () => void;
    /** `about`: z `hncMatchKey`. Spóźniony głos nie jest głosem w następnym meczu, choćby grało w nim to samo zdjęcie. */
    hnc_vote: (vote: { side: HncSide; about?: string }) => void;
    hnc_force_end: () => void;
    hnc_coin_flip: () => void;
    hnc_advance: () => void;
    hnc_next_round: () => void;
    hnc_reset: () => void;
  }
  interface ServerToPage {
    hnc_state: (state: HncState) => void;
    hnc_preload: (addresses: string[]) => void;
    hnc_coin_result: (result: HncCoinResult) => void;
    /**
     * Sent after a counted vote, and again to a phone that rejoins during voting having already
     * voted.
     */
    hnc_vote_ok: (vote: { side: HncSide }) => void;
  }
}
