import { findGoldenIndexByQuestion, MAX_GOLDEN } from '../../../core/common/golden-list.ts';
import { textOf, type UnknownRecord } from '../../../core/common/read.ts';
import { normalizePartyQuizGoldenQuestion, type PartyGoldenQuestion } from './side-lists.ts';

/** Kartę i wpis porównuje się w postaci, w jakiej trzyma je serwer; inaczej gwiazdka gasłaby po odświeżeniu. */
export function partyQuizQuestionKey(question: unknown): string {
  const entry = normalizePartyQuizGoldenQuestion(question);
  return entry ? JSON.stringify({ ...entry, id: undefined }) : '';
}

export function placeInGolden(list: readonly PartyGoldenQuestion[], question: UnknownRecord): number {
  const key = partyQuizQuestionKey(question);
  return list.findIndex((entry) => partyQuizQuestionKey(entry) === key);
}

/** Lista po kliknięciu gwiazdki; odmowę rzuca jako zdanie dla człowieka. */
export function withStarToggled(
  list: readonly PartyGoldenQuestion[],
  question: UnknownRecord,
): PartyGoldenQuestion[] {
  if (textOf(question.question).trim() === '') throw new Error('Uzupełnij treść pytania');
  const entry = normalizePartyQuizGoldenQuestion(question);
  if (!entry) throw new Error('Do złotej listy trafiają tylko pytania z odpowiedziami i szybkie listy');
  const starred = placeInGolden(list, question);
  if (starred >= 0) return list.filter((_, place) => place !== starred);
  // Serwer trzyma jedno pytanie o danej treści, więc poprawione zajmuje miejsce starego.
  const older = findGoldenIndexByQuestion(list, entry);
  if (older >= 0) return list.map((each, place) => (place === older ? entry : each));
  if (list.length >= MAX_GOLDEN) throw new Error('Złota lista może mieć max 20 pytań');
  return [...list, entry];
}
