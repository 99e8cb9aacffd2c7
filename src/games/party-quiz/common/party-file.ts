import { withoutJson } from '../../../core/common/json.ts';
import { listOf, readList, readRecord, textOf } from '../../../core/common/read.ts';
import { type FamiliadaAnswer, shownQuestion } from '../../familiada/common/bank.ts';
import type { QuizQuestion, QuizThanksScreen } from '../../quiz/common/quiz-file.ts';

export const PARTY_GOLDEN_FILE = 'party-quiz-golden.json';
export const isPartyGoldenFile = (name: string): boolean => name.toLowerCase() === PARTY_GOLDEN_FILE;

export interface PartyFastListItem {
  question: string;
  answer: string;
}

/** Pytanie FAMILIADA ma w `answers` zapisy z punktami; czyta je `boardAnswers`. */
export interface PartyQuestion extends QuizQuestion {
  points?: number;
  pointsPerHit?: number;
  fastListItems?: PartyFastListItem[];
}

export interface PartyWelcome {
  title?: string;
  subtitle?: string;
  logoUrl?: string;
  introMusicUrl?: string;
  backgroundUrl?: string;
}

export interface PartyMeta {
  gameMode?: string;
  defaultPoints?: number;
  thanksScreen?: QuizThanksScreen | null;
  welcome?: PartyWelcome | null;
  partySideList?: true;
  sideListLabel?: string;
  partyMainList?: true;
}

/** Plik wczytany do pamięci. */
export interface PartyQuizSession {
  questions: PartyQuestion[];
  options: { disableTimePoints?: boolean };
  meta: PartyMeta;
}

export const DEFAULT_POINTS = 10;
export const noPartyFile = (): PartyQuizSession => ({ questions: [], options: {}, meta: {} });

/** Tylko plik, którego nie dało się przeczytać, nie ma nawet ustawień domyślnych. */
export const isReadable = ({ meta }: Pick<PartyQuizSession, 'meta'>): boolean => meta.gameMode !== undefined;

export const boardAnswers = (question: PartyQuestion): FamiliadaAnswer[] => shownQuestion(question).answers;

export const fastItems = (question: { fastListItems?: unknown }): PartyFastListItem[] =>
  listOf(question.fastListItems).map((item) => ({
    question: textOf(readRecord(item)?.question),
    answer: textOf(readRecord(item)?.answer),
  }));

export function readPartyFile(name: string, stored: unknown, now: number): PartyQuizSession {
  const file = readRecord(stored) ?? {};
  const list = readList(stored) ?? readList(file.questions);
  if (!list) return noPartyFile();
  const label = typeof file.sideListLabel === 'string' ? file.sideListLabel.trim() : '';
  return {
    questions: list
      .filter((entry): entry is PartyQuestion => readRecord(entry) !== undefined)
      .map((question, place) => ({ ...question, id: question.id || `pq_${now}_${place}` })),
    options: { disableTimePoints: file.disableTimePoints !== false },
    meta: {
      gameMode: textOf(file.gameMode) || 'party',
      defaultPoints: typeof file.defaultPoints === 'number' ? file.defaultPoints : DEFAULT_POINTS,
      thanksScreen: (readRecord(file.thanksScreen) as QuizThanksScreen | undefined) ?? null,
      welcome: readRecord(file.welcome) ?? null,
      ...((file.partySideList === true || isPartySideListFilename(name)) && { partySideList: true }),
      ...(label !== '' && { sideListLabel: label }),
      ...(file.partyMainList === true && { partyMainList: true }),
    },
  };
}

export const PARTY_SIDE_LIST_PREFIX = 'SL - ';

export const isPartySideListFilename = (name: string): boolean =>
  name.trim().toLowerCase().startsWith(PARTY_SIDE_LIST_PREFIX.toLowerCase());

/** Nazwa, którą przyjmie każdy system; pusta, gdy nic z niej nie zostało. */
export function cleanPartyFilename(typed: unknown): string {
  const name = textOf(typed)
    .replace(/[/\\:*?"<>|]/g, '')
    .replace(/\s+/g, ' ')
    .trim();
  return name === '' || /\.json$/i.test(name) ? name : `${name}.json`;
}

export function ensurePartySideListFilename(typed: string): string {
  const name = cleanPartyFilename(typed);
  return name === '' || isPartySideListFilename(name)
    ? name
    : `${PARTY_SIDE_LIST_PREFIX}${withoutJson(name)}.json`;
}

export function stripPartySideListFilename(typed: string): string {
  const name = cleanPartyFilename(typed);
  return isPartySideListFilename(name) ? cleanPartyFilename(name.slice(PARTY_SIDE_LIST_PREFIX.length)) : name;
}

export const sideListLabelOf = (name: string): string => withoutJson(stripPartySideListFilename(name)).trim();
