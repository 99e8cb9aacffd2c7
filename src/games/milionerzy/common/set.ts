/*
 * Turns an unknown value or JSON text into a checked question set ready to play. The entries are
 * first sorted into a plain set or a pool, then each is cleaned and the faulty ones are dropped. A
 * plain set must still have twelve questions, while a pool must cover each level before the
 * supplied draw picks the game's questions. Drawing marks ids in a set owned by the caller, which
 * is how questions are kept from repeating between games.
 */
import { type Chance, pick } from '../../../core/common/chance.ts';
import { parseJson } from '../../../core/common/json.ts';
import {
  listOf,
  readInteger,
  readNumber,
  readRecord,
  textOf,
  type UnknownRecord,
} from '../../../core/common/read.ts';
import { missingLevels } from '../../../ui/common/level-set.ts';
import { LEVELS, TOP_LEVEL } from './ladder.ts';

export const ANSWER_INDICES = [0, 1, 2, 3];
export const letterOf = (index: number): string => 'ABCD'.charAt(index);
/**
 * Gives undefined for whatever doesn't read as 0 to 3. Since 0 is a valid result, callers must
 * compare with undefined.
 */
export const readAnswerIndex = (value: unknown) =>
  ANSWER_INDICES.find((index) => index === readInteger(value));

export interface MilionerzyQuestion {
  id: string;
  type: 'MILIONERZY';
  level: number;
  question: string;
  answers: string[];
  correct: number;
  time: number;
  explanation: string;
  media: string;
}

export interface MilionerzySet {
  title: string;
  ladder: 'pl-12';
  currencyLabel: string;
  mode?: 'pool';
  description?: string;
  pool?: MilionerzyQuestion[];
  /** Dwunastka do gry, od najłatwiejszego. */
  questions: MilionerzyQuestion[];
}

/**
 * Passed in from outside, so reading a set doesn't need to know which questions earlier games have
 * used.
 */
export type Draw = (pool: readonly MilionerzyQuestion[]) => MilionerzyQuestion[];

export function normalizeMilionerzyQuestion(
  entry: unknown,
  index: number,
  keepLevel: boolean,
): MilionerzyQuestion | undefined {
  const raw = readRecord(entry);
  if (!raw) return undefined;
  const question = textOf(raw.question).trim();
  // Blank answers go before the count, so 'a', 'b', 'c' and a space make three and the question is
  // rejected.
  const answers = listOf(raw.answers)
    .map((answer) => textOf(answer).trim())
    .filter(Boolean);
  const correct = readAnswerIndex(raw.correct);
  // A pool question must state a known level itself. In a plain set the position decides, so the
  // third entry gets level 3 whatever it says.
  const level = keepLevel ? LEVELS.find((known) => known === readInteger(raw.level)) : index + 1;
  if (!question || answers.length !== 4 || correct === undefined || level === undefined) return undefined;
  return {
    id: textOf(raw.id) || `m_${String(index + 1).padStart(3, '0')}`,
    type: 'MILIONERZY',
    level,
    question,
    answers,
    correct,
    time: readNumber(raw.time) ?? 0,
    explanation: textOf(raw.explanation).trim(),
    media: textOf(raw.media) || textOf(raw.image),
  };
}

/** Pytania pliku i to, czy są pulą, w której każde ma własny poziom. */
export function questionListOf(file: UnknownRecord): { entries: readonly unknown[]; isPool: boolean } {
  // A filled `pool` wins over `questions`. Without one, thirteen or more entries also mean a pool,
  // as they can't be a single game.
  const pool = listOf(file.pool);
  const entries = pool.length ? pool : listOf(file.questions);
  return { entries, isPool: file.mode === 'pool' || pool.length > 0 || entries.length > TOP_LEVEL };
}

/** Rzuca błędem ze zdaniem dla gospodarza. */
export function normalizeMilionerzySet(raw: unknown, draw: Draw): MilionerzySet {
  const parsed: unknown = typeof raw === 'string' ? parseJson(raw) : raw;
  // `typeof null` is also 'object', hence the separate check.
  if (typeof parsed !== 'object' || parsed === null) throw new Error('Nieprawidłowy format zestawu');
  const file = readRecord(parsed) ?? {};
  const { entries, isPool } = questionListOf(file);
  const questions = entries.flatMap(
    (entry, index) => normalizeMilionerzyQuestion(entry, index, isPool) ?? [],
  );
  const heading = {
    title: textOf(file.title).trim() || 'Milionerzy',
    ladder: 'pl-12',
    currencyLabel: textOf(file.currencyLabel).trim() || 'zł',
  } as const;

  if (!isPool) {
    // Levels come from positions in the file, so a dropped entry would leave a gap. Demanding the
    // full twelve rules that out.
    if (questions.length === TOP_LEVEL) return { ...heading, questions };
    throw new Error(`Zestaw musi mieć dokładnie 12 pytań (jest ${questions.length})`);
  }
  // Only the first gap is reported. Each level needs at least one question, or the draw would have
  // nothing to pick from there.
  const [missing] = missingLevels(questions, TOP_LEVEL);
  if (missing) throw new Error(`Pula nie ma żadnego pytania na poziom ${missing}`);
  const description = textOf(file.description).trim();
  return { ...heading, mode: 'pool', description, pool: questions, questions: draw(questions) };
}

/** W pliku leży cała pula, nigdy wylosowana dwunastka. */
export const storedForm = ({ pool, ...set }: MilionerzySet): MilionerzySet => ({
  ...set,
  questions: pool ?? set.questions,
});

/** Pytanie wraca dopiero wtedy, gdy padły już wszystkie z jego poziomu. */
export function milionerzyDrawFromPool(
  pool: readonly MilionerzyQuestion[],
  usedIds: Set<string>,
  chance?: Chance,
): MilionerzyQuestion[] {
  return LEVELS.map((level) => {
    const ofLevel = pool.filter((question) => question.level === level);
    // Clears the ids of this level alone; other levels continue their own rounds. With questions A
    // and B used in two games, the third finds both used, frees them and picks again.
    if (ofLevel.every(({ id }) => usedIds.has(id))) for (const { id } of ofLevel) usedIds.delete(id);
    const drawn = pick(
      ofLevel.filter(({ id }) => !usedIds.has(id)),
      chance,
    );
    // Changes the caller's set, and that is what carries the memory over to the next draw.
    usedIds.add(drawn.id);
    return { ...drawn };
  });
}
