import { goldenQuestionKey, MAX_GOLDEN } from '../../../core/common/golden-list.ts';
import { withoutJson } from '../../../core/common/json.ts';
import { listOf, readRecord, textOf, type UnknownRecord } from '../../../core/common/read.ts';
import { type FamiliadaAnswer, normalizeFamiliadaQuestion } from '../../familiada/common/bank.ts';
import { MAX_ROWS } from '../../familiada/common/round.ts';
import { PICK_TYPES } from '../../quiz/common/question-kinds.ts';
import {
  DEFAULT_POINTS,
  fastItems,
  PARTY_GOLDEN_FILE,
  type PartyFastListItem,
  type PartyQuestion,
} from './party-file.ts';

/** Dodatkowe pytania, po które prowadzący sięga bez zmiany pliku. Złota lista jest zawsze pierwsza. */
export interface PartySideList {
  id: string;
  label: string;
  type: 'golden' | 'quiz';
  file: string;
  hideFromMainList: boolean;
  defaultPoints: number;
  questions: PartyQuestion[];
}

interface GoldenBoard {
  type: 'FAMILIADA' | 'FAST_LIST';
  question: string;
  time: 0;
  speedrun: false;
  elimination: false;
  answers: FamiliadaAnswer[];
  fastListItems?: PartyFastListItem[];
  correct: -1;
  id?: string;
  bgMusic?: string;
}

export type PartyGoldenQuestion = GoldenBoard | (PartyQuestion & { question: string });

const trimmedItems = (question: UnknownRecord) =>
  fastItems(question)
    .map((item) => ({ question: item.question.trim(), answer: item.answer.trim() }))
    .filter((item) => item.question !== '');

export function normalizePartyQuizGoldenQuestion(stored: unknown): PartyGoldenQuestion | null {
  const source = readRecord(stored) ?? {};
  const { question, answers } = normalizeFamiliadaQuestion(source);
  if (question === '') return null;
  const type = textOf(source.type).toUpperCase();
  // Zostają, czym są: na tablicy z lampkami przepadłaby dobra odpowiedź, a ankieta A/B byłaby warta 0 punktów.
  if (PICK_TYPES.includes(type))
    return answers.length > 0 ? { ...(source as unknown as PartyQuestion), type, question } : null;
  const shared = { question, time: 0, speedrun: false, elimination: false } as const;
  if (type !== 'FAST_LIST') {
    return answers.length > 0
      ? { type: 'FAMILIADA', ...shared, answers: answers.slice(0, MAX_ROWS), correct: -1 }
      : null;
  }
  const fastListItems = trimmedItems(source);
  if (fastListItems.length === 0) return null;
  const [id, bgMusic] = [textOf(source.id), textOf(source.bgMusic)];
  return {
    type: 'FAST_LIST',
    ...shared,
    answers: [],
    fastListItems,
    correct: -1,
    ...(id && { id }),
    ...(bgMusic && { bgMusic }),
  };
}

export function normalizePartyQuizGoldenList(stored: unknown): PartyGoldenQuestion[] {
  const kept = new Map<string, PartyGoldenQuestion>();
  for (const entry of listOf(stored).map(normalizePartyQuizGoldenQuestion)) {
    if (entry && !kept.has(goldenQuestionKey(entry))) kept.set(goldenQuestionKey(entry), entry);
  }
  return [...kept.values()].slice(0, MAX_GOLDEN);
}

const folded = (text: string) => text.trim().toLowerCase().normalize('NFD').replace(/\p{M}/gu, '');

export function partySideListIdFromFilename(name: string, taken: readonly string[] = []): string {
  let id =
    folded(withoutJson(name))
      .replace(/[^a-z0-9]+/g, '-')
      .replace(/^-|-$/g, '') || 'side-list';
  while (taken.includes(id)) id += '-2';
  return id;
}

export const partyFastListItemKey = ({ question }: PartyFastListItem): string => folded(question);

type Named = { id?: unknown; question?: unknown };

export const areTwins = (one: Named, other: Named): boolean =>
  Boolean((one.id && one.id === other.id) || (one.question && one.question === other.question));

const isFastList = (question: unknown): question is UnknownRecord =>
  readRecord(question)?.type === 'FAST_LIST';

/** Pytania gospodarza z tym, co doszło do wbudowanych szybkich list; niczego z jego pliku nie ubywa. */
export function withShippedFastItems(own: readonly unknown[], shipped: readonly unknown[]): unknown[] {
  const shippedLists = shipped.filter(isFastList);
  if (!own.some(isFastList)) return [...own, ...shippedLists];
  return own.map((question) => {
    if (!isFastList(question)) return question;
    const onlyOne = shippedLists.length === 1 ? shippedLists[0] : undefined;
    const twin = shippedLists.find((list) => areTwins(question, list)) ?? onlyOne;
    const known = new Set(fastItems(question).map(partyFastListItemKey));
    const added = trimmedItems(twin ?? {}).filter(
      (item) => !known.has(partyFastListItemKey(item)) && known.add(partyFastListItemKey(item)),
    );
    return added.length > 0
      ? { ...question, fastListItems: [...listOf(question.fastListItems), ...added] }
      : question;
  });
}

/** Najdłuższa z bliźniaczych list, jeśli jest dłuższa niż ta, która trwa. */
export function longerFastItems(
  running: PartyQuestion,
  lists: readonly PartySideList[],
): PartyFastListItem[] | undefined {
  const own = fastItems(running);
  const longest = lists
    .flatMap(({ questions }) => questions)
    .filter((question) => question.type === 'FAST_LIST' && areTwins(running, question))
    .map(fastItems)
    .reduce((best, items) => (items.length > best.length ? items : best), own);
  return longest === own ? undefined : longest;
}

export const goldenSideList = (questions: readonly object[]): PartySideList => ({
  id: 'golden',
  label: 'Złota lista (Familiada)',
  type: 'golden',
  file: PARTY_GOLDEN_FILE,
  hideFromMainList: true,
  defaultPoints: DEFAULT_POINTS,
  questions: questions as PartyQuestion[],
});
