import { listOf, readList, readRecord, textOf, type UnknownRecord } from '../../core/common/read.ts';
import { answerText, type Question, questionKey, withoutMarks } from './questions.ts';

/** To, co gospodarz wstawił sam, przeżywa odpowiedź modelu. */

const ASSETS = [
  'ships',
  'boardSize',
  'photos',
  'audio',
  'media',
  'mediaSmall',
  'image',
  'imageSmall',
  'imageA',
  'imageB',
  'imageSmallA',
  'imageSmallB',
  'answerImages',
  'bgMusic',
];
const REVIEWED = [
  ...ASSETS,
  'pointsPerHit',
  'correct',
  'points',
  'fastListItems',
  'min',
  'max',
  'correctValue',
];
const ALWAYS_OWN = ['ships', 'photos', 'answerImages'];

const isEmpty = (value: unknown) =>
  value === undefined || value === null || value === '' || readList(value)?.length === 0;

export function laidOver(own: UnknownRecord, given: UnknownRecord, kept: readonly string[]) {
  const merged: Record<string, unknown> = { ...own, ...given };
  for (const field of kept) if (isEmpty(given[field]) && !isEmpty(own[field])) merged[field] = own[field];
  return merged;
}

/** Po czym poznać poprawione pytanie, o ile tylko jedno w zestawie to ma. */
const SIGNS = [
  ({ id }: UnknownRecord) => textOf(id),
  questionKey,
  ({ answers }: UnknownRecord) => listOf(answers).map(answerText).join('\n').toLowerCase(),
];

/** Model potrafi zmienić kolejność: miejsce łączy dopiero to, czego nie połączył klucz, jedyny taki na liście. */
function partnersOf<T>(list: readonly T[], others: readonly T[], keyOf: (entry: T) => string) {
  const keys = list.map(keyOf);
  const isSole = (key: string) => key !== '' && keys.indexOf(key) === keys.lastIndexOf(key);
  const known = keys.map((key) => others.find((other) => isSole(key) && keyOf(other) === key));
  return known.map((other, place) => other ?? (known.includes(others[place]) ? undefined : others[place]));
}

/** Gdy model pominął pytanie albo oddał tylko poprawione, miejsce nic nie mówi, a nierozpoznane nic nie zmienia. */
export function reviewedInPlace(open: readonly UnknownRecord[], given: readonly UnknownRecord[]) {
  if (given.length === open.length) {
    const partners = partnersOf(open, given, ({ id }) => textOf(id));
    return open.map((own, place) => partners[place] ?? own);
  }
  const reviewed = [...open];
  for (const question of given) {
    const same = SIGNS.map((signOf) => open.filter((own) => signOf(own) && signOf(own) === signOf(question)));
    const own = same.find(({ length }) => length === 1)?.[0];
    if (own) reviewed[open.indexOf(own)] = question;
  }
  return reviewed;
}

export const preserveManualMedia = (open: readonly UnknownRecord[], given: readonly UnknownRecord[]) =>
  open.map((own, place): UnknownRecord => {
    const merged = laidOver(own, given[place] ?? own, REVIEWED);
    for (const field of ALWAYS_OWN) if (readList(own[field])) merged[field] = own[field];
    if (!readList(merged.fastListItems) && readList(own.fastListItems))
      merged.fastListItems = own.fastListItems;
    if (own.type) merged.type = own.type;
    return merged;
  });

/** Punkty ankiety zostają także wtedy, gdy odpowiedzi wróciły jako same teksty. */
export function withPoints(own: Question, reviewed: UnknownRecord): UnknownRecord {
  const given = listOf(reviewed.answers);
  const keyOf = (answer: unknown) => answerText(answer).trim().toLowerCase();
  const scored = partnersOf(given, listOf(own.answers), keyOf).map(readRecord);
  const answers = given.map((answer, row) =>
    scored[row] ? { ...scored[row], ...readRecord(answer), text: answerText(answer) } : answer,
  );
  return { ...reviewed, answers };
}

/** Po „usuń pytanie 1” pozycje się przesuwają, więc para to najpierw ten sam numer, potem ta sama treść. */
function twinsOf(open: readonly UnknownRecord[], given: readonly UnknownRecord[]) {
  const free = new Set(open);
  const twins = new Map<UnknownRecord, UnknownRecord>();
  function pair(twinOf: (question: UnknownRecord, place: number) => UnknownRecord | undefined) {
    for (const [place, question] of given.entries()) {
      const twin = twins.has(question) ? undefined : twinOf(question, place);
      if (twin && free.delete(twin)) twins.set(question, twin);
    }
  }
  const sharing = (keyOf: (question: UnknownRecord) => string) => (question: UnknownRecord) =>
    keyOf(question) ? [...free].find((own) => keyOf(own) === keyOf(question)) : undefined;

  pair(sharing(({ id }) => textOf(id)));
  pair(sharing(questionKey));
  if (open.length === given.length) pair((_, place) => open[place]);
  return twins;
}

export function preserveOpenAssets(open: readonly UnknownRecord[], given: readonly UnknownRecord[]) {
  const twins = twinsOf(open, given);
  return given.map((question): UnknownRecord => {
    const twin = twins.get(question);
    return twin ? withPoints(twin, laidOver(twin, question, ASSETS)) : question;
  });
}

/** Karta zostaje tym samym obiektem, więc trafi do niej i dalsze pisanie, i plik, który się jeszcze wgrywa. */
export function refilled(card: Question, content: UnknownRecord): Question {
  for (const field of Object.keys(card)) delete card[field];
  return Object.assign(card, content);
}

/**
 * Wołane przy wysłaniu polecenia. Model myśli długo, a to, co gospodarz w tym czasie zmieni, doda
 * albo usunie, jest nowsze niż jego odpowiedź.
 */
export function watchEdits(asked: readonly Question[]) {
  const cardOf = new Map<UnknownRecord, Question>(asked.map((card) => [structuredClone(card), card]));
  const content = (question: UnknownRecord) => JSON.stringify(withoutMarks(question));
  const sentAs = new Map(asked.map((card) => [card, content(card)]));

  return function withEditsKept(now: readonly Question[], given: readonly Question[]): Question[] {
    const edited = new Set(now.filter((card) => card._imgBusy || sentAs.get(card) !== content(card)));
    const twins = twinsOf([...cardOf.keys()], given);
    const answered = given.flatMap((question) => {
      const twin = twins.get(question);
      const card = twin && cardOf.get(twin);
      if (!card) return [question];
      if (!now.includes(card)) return [];
      return [edited.delete(card) ? card : refilled(card, question)];
    });
    return [...answered, ...edited];
  };
}
