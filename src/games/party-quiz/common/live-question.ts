import { withComma } from '../../../core/common/polish.ts';
import { DEFAULT_POINTS, type PartyQuestion } from './party-file.ts';
import type { PartySideList } from './side-lists.ts';
import { type PartyAward, type PartyStatePayload, type PartyTeam, partyGetQuestionPoints } from './state.ts';

/** Pytanie z telewizora tak, jak widzi je panel prowadzącego. */
export interface LiveQuestion {
  q: PartyQuestion;
  type: string;
  /** Miejsce na własnej liście. */
  idx: number;
  sideList?: PartySideList;
  points: number;
  awarded: boolean;
}

export const kindOf = ({ type }: PartyQuestion): string => type || 'QUIZ';

export const titleOf = ({ question }: PartyQuestion): string =>
  String(question ?? '').trim() || '(bez treści)';

/** Inne dla każdego pytania, które może stanąć na telewizorze. */
export const positionOf = (party: PartyStatePayload): string =>
  [party.activeFile, party.currentIndex, party.currentSideListId, party.currentSideListIndex].join('|');

export const getQuestionPoints = (
  question: PartyQuestion,
  party: PartyStatePayload,
  list?: PartySideList,
): number =>
  partyGetQuestionPoints(
    question,
    (list?.type === 'quiz' ? list.defaultPoints : party.defaultPoints) ?? DEFAULT_POINTS,
  );

/** Plik listy usunięto w trakcie jej pytania, a pytanie trzeba jeszcze dograć. */
const goneList = (id: string, { defaultPoints }: PartyStatePayload): PartySideList => ({
  id,
  label: id,
  type: 'quiz',
  file: '',
  hideFromMainList: true,
  defaultPoints,
  questions: [],
});

export function getLivePartyQuestionMeta(
  party: PartyStatePayload,
  questions: readonly PartyQuestion[],
  sideLists: readonly PartySideList[],
): LiveQuestion | undefined {
  const listId = party.currentSideListId;
  const sideList =
    listId === null ? undefined : (sideLists.find(({ id }) => id === listId) ?? goneList(listId, party));
  const idx = party.currentSideListIndex ?? party.currentIndex;
  const q = sideList ? party.sideQuestion : questions[idx];
  if (!q || !party.active) return undefined;
  const points = getQuestionPoints(q, party, sideList);
  return { q, type: kindOf(q), idx, sideList, points, awarded: party.questionAwarded };
}

/** Statki i szybka lista liczą punkty na bieżąco, więc nie ma o co pytać. */
export const partyNeedsAwardGate = (live: LiveQuestion | undefined): live is LiveQuestion =>
  live !== undefined && !live.awarded && live.type !== 'SHIPS' && live.type !== 'FAST_LIST';

/** Przyznanie, które drugie stuknięcie cofnie. Następna pozycja szybkiej listy zaczyna już od nowa. */
export const undoableAward = ({ revertAward, fastListRound }: PartyStatePayload): PartyAward | null =>
  revertAward?.fastListItemIndex === fastListRound?.itemIndex ? revertAward : null;

/** Drugie przyznanie odebrałoby drużynie punkty, które za to pytanie już ma. */
export const holdsPoints = ({ type }: LiveQuestion, party: PartyStatePayload, team: PartyTeam): boolean =>
  type === 'OPEN' ? party.openAwarded[team] : undoableAward(party)?.team === team;

/** Jak blisko dobrej odpowiedzi jest podana liczba; bliskość tylko wtedy, gdy pytanie ma zakres. */
export function proximity(
  { correctValue, min, max }: PartyQuestion,
  value: number,
): { apart: string; percent?: number } {
  const distance = Math.abs(value - Number(correctValue));
  const apart = withComma(distance, Number.isInteger(distance) ? 0 : 2);
  const range = Number(max) - Number(min);
  if (!(range > 0 && Number.isFinite(range))) return { apart };
  return { apart, percent: Math.round(Math.max(0, 100 - (distance / range) * 100)) };
}
