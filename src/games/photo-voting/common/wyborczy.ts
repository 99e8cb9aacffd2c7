import { clamp } from '../../../core/common/numbers.ts';
import { placeOf } from '../../../core/common/places.ts';
import { withComma } from '../../../core/common/polish.ts';
import { listOf, readNumber, readRecord, textOf } from '../../../core/common/read.ts';

/** Wyborczy: sala ocenia zdjęcia po kolei, od 1 do 10 gwiazdek. */

export const DEMO_VOTE_PAGE = '/wyborczy-demo/vote.html';
export const RATINGS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10];

export type WyborczyPhase = 'idle' | 'voting' | 'dogrywka' | 'podium' | 'podium_full' | 'stats';

export interface WyborczyPhoto {
  url: string;
  label: string;
}

export interface WyborczySession {
  phase: WyborczyPhase;
  photos: WyborczyPhoto[];
  currentIndex: number;
  /** Oceny każdego zdjęcia, pod znakiem tego, kto je dał. */
  votes: Map<string, number>[];
  /** Zdjęcia, które jeszcze czekają na dogrywkę. */
  dogrywkaIndices: number[];
  /** Miejsca ogłoszone już na telewizorze, zapisane przez `revealKey`. */
  revealed: string[];
}

export interface WyborczyPhotoResult extends WyborczyPhoto {
  index: number;
  avg: number;
  count: number;
}

export interface RankedPhoto extends WyborczyPhotoResult {
  place: number;
}

/** Bez sesji przychodzą tylko pola obowiązkowe; ostatnie trzy ma tylko stan quizu. */
export interface WyborczyState {
  phase: WyborczyPhase;
  photos: WyborczyPhoto[];
  currentIndex: number;
  voteSummary: WyborczyPhotoResult[];
  ranking: RankedPhoto[];
  total?: number;
  photo?: WyborczyPhoto | null;
  currentVotes?: number;
  currentAvg?: number;
  voterCount?: number;
  revealed?: string[];
  alreadyVoted?: boolean;
  photoTimeLeft?: number;
  photoDuration?: number;
  tiedIndices?: number[];
}

export interface RatingVote {
  stars?: number;
  rating?: number;
  photoIndex?: number;
  /** Adres zdjęcia: pod tym samym numerem następne głosowanie ma inne. */
  photo?: string | undefined;
  /** Z `ratingRound`. */
  about?: string;
}

export interface VoteUpdate {
  photoIndex: number;
  count: number;
  avg: number;
}

export interface PlaceReveal extends Partial<Omit<WyborczyPhotoResult, 'index'>> {
  place: number;
  confetti: boolean;
}

export const takesRatings = (phase: WyborczyPhase | undefined): boolean =>
  phase === 'voting' || phase === 'dogrywka';
/** Miejsce na podium i to samo na liście wszystkich ogłasza się osobno. */
export const revealKey = (place: number, confetti: boolean): string => `${confetti ? 'top' : 'all'}-${place}`;
export const hasResults = (phase: WyborczyPhase): boolean => phase !== 'idle' && !takesRatings(phase);

/** Ocena, która minęła się z następnym zdjęciem, liczy się jeszcze swojemu; w dogrywce nie, bo byłaby drugą. */
export const canStillRate = ({ phase, currentIndex }: WyborczySession, photoIndex: number): boolean =>
  takesRatings(phase) && (photoIndex === currentIndex || (phase === 'voting' && photoIndex < currentIndex));

/** W dogrywce to samo zdjęcie ocenia się drugi raz. */
export const ratingRound = (question: { id?: string } | null | undefined, phase: WyborczyPhase): string =>
  `${question?.id} ${phase}`;

export function newSession(sent: unknown): WyborczySession {
  const photos = listOf(sent).map((photo) => {
    const { url, label } = readRecord(photo) ?? {};
    return { url: textOf(url), label: textOf(label) };
  });
  return {
    phase: 'idle',
    photos,
    currentIndex: -1,
    votes: photos.map(() => new Map()),
    dogrywkaIndices: [],
    revealed: [],
  };
}

/** Jedna ocena, która nie jest liczbą, zepsułaby średnią i całą kolejność. */
export function readRating(sent: unknown): number | undefined {
  const rating = readNumber(sent);
  return rating === undefined ? undefined : clamp(Math.trunc(rating), 1, 10);
}

export const calcAvg = (ratings: readonly number[]): number =>
  ratings.length
    ? Math.round((100 * ratings.reduce((sum, rating) => sum + rating, 0)) / ratings.length) / 100
    : 0;

export function buildWyborczyState(session: WyborczySession | null, voterCount = 0): WyborczyState {
  if (!session) return { phase: 'idle', photos: [], currentIndex: -1, ranking: [], voteSummary: [] };
  const { phase, photos, currentIndex, votes, revealed } = session;
  const voteSummary = photos.map((photo, index) => {
    const ratings = [...(votes[index]?.values() ?? [])];
    return { index, ...photo, avg: calcAvg(ratings), count: ratings.length };
  });
  const ranking = voteSummary
    .filter(({ count }) => count > 0)
    .sort((a, b) => b.avg - a.avg || b.count - a.count)
    .map((result, position) => ({ ...result, place: position + 1 }));
  const current = voteSummary[currentIndex];
  return {
    phase,
    photos,
    currentIndex,
    total: photos.length,
    photo: photos[currentIndex] ?? null,
    currentVotes: current?.count ?? 0,
    currentAvg: current?.avg ?? 0,
    voteSummary,
    ranking,
    voterCount,
    revealed,
  };
}

export function getWyborczyTies(ranking: readonly RankedPhoto[]): number[] {
  const podium = ranking.slice(0, 3);
  return podium
    .filter((one) => podium.some((other) => other !== one && other.avg === one.avg))
    .map(({ index }) => index);
}

/** Telefon rysuje tylko bieżące zdjęcie, a wyniki ma ogłosić telewizor. */
export const wyborczyOnPhones = ({
  phase,
  currentIndex,
  total,
  photo,
  photoTimeLeft,
  photoDuration,
}: WyborczyState): WyborczyState => ({
  ...buildWyborczyState(null),
  phase,
  currentIndex,
  total,
  photo,
  photoTimeLeft,
  photoDuration,
});

export const afterVote = (state: WyborczyState, { photoIndex, count, avg }: VoteUpdate): WyborczyState =>
  photoIndex === state.currentIndex ? { ...state, currentVotes: count, currentAvg: avg } : state;

export const photoNumber = ({ currentIndex, total }: WyborczyState): string =>
  `${currentIndex + 1} / ${total}`;

/** Kto ocenił i wyszedł, nie jest już głosującym, a jego głos został. */
export const votesOfVoters = ({ currentVotes = 0, voterCount = 0 }: WyborczyState): string =>
  `${currentVotes} / ${Math.max(voterCount, currentVotes)}`;

/** Sala widzi same średnie, więc równe mają na telewizorze wspólne miejsce, choć odsłania się je po kolei. */
export const sharedPlace = (ranking: readonly RankedPhoto[], place: number): number => {
  const photo = ranking[place - 1];
  return photo ? placeOf(photo, ranking, ({ avg }) => avg) : place;
};

export const average = (avg: number): string => withComma(avg, 2);
export const starLine = (rating: number): string => '★'.repeat(rating) + '☆'.repeat(10 - rating);
export const medal = (place: number): string | undefined => ['🥇', '🥈', '🥉'][place - 1];
export const placeTitle = (place: number): string => `${medal(place) ?? ''} MIEJSCE ${place}`.trim();

declare module '../../quiz/common/state.ts' {
  interface UpdateStatePayload {
    wyborczyState?: WyborczyState | null;
  }
}

declare module '../../../core/common/events.ts' {
  interface PageToServer {
    /** `showsFirst`: od razu pierwsze zdjęcie. */
    wyborczy_admin_start: (list: { photos: WyborczyPhoto[]; showsFirst?: boolean }) => void;
    wyborczy_admin_next: () => void;
    wyborczy_admin_prev: () => void;
    wyborczy_admin_podium: () => void;
    wyborczy_admin_stats: () => void;
    wyborczy_admin_reset: () => void;
    wyborczy_podium_full: () => void;
    wyborczy_podium_reveal: (reveal: { place: number; confetti: boolean }) => void;
    wyborczy_dogrywka_start: () => void;
    wyborczy_dogrywka_next: () => void;
    wyborczy_join_voters: () => void;
    wyborczy_vote: (vote: RatingVote) => void;
    wyborczy_get_state: () => void;
  }
  interface ServerToPage {
    wyborczy_state: (state: WyborczyState) => void;
    wyborczy_timer: (clock: { timeLeft: number; duration: number }) => void;
    wyborczy_all_voted: () => void;
    /** `stars`: ocena, która się liczy, czyli pierwsza. */
    wyborczy_vote_ok: (vote: { photoIndex: number; stars: number }) => void;
    wyborczy_vote_update: (update: VoteUpdate) => void;
    wyborczy_podium_reveal: (reveal: PlaceReveal) => void;
    wyborczy_bg_music: (music: { url: string }) => void;
    wyborczy_question_media_stop: () => void;
  }
}
