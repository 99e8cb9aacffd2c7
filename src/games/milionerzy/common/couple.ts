/** ON / ONA: Para Młoda wspina się, ilekroć oboje wskażą tę samą osobę. Reguły zmieniają grę w miejscu. */
import { type Chance, pick } from '../../../core/common/chance.ts';
import { listOf, readRecord, textOf } from '../../../core/common/read.ts';
import { TOP_LEVEL } from './ladder.ts';

export const ROLES = ['groom', 'bride'] as const;
export type Role = (typeof ROLES)[number];
export type ByRole<T> = Record<Role, T>;
/**
 * Returns undefined for anything that is not a known role, which lets callers check unknown input
 * in one step.
 */
export const readRole = (value: unknown) => ROLES.find((role) => role === value);
export const byRole = <T>(of: (role: Role) => T): ByRole<T> => ({ groom: of('groom'), bride: of('bride') });

export const ROLE_NAME: ByRole<string> = { groom: 'Pan młody', bride: 'Pani młoda' };
export const ROLE_ICON: ByRole<string> = { groom: '🤵', bride: '👰' };
export const PARTNER: ByRole<string> = { groom: 'Ona', bride: 'On' };
export const roleLabel = (role: Role) => `${ROLE_ICON[role]} ${ROLE_NAME[role]}`;

/**
 * Relative to whoever answers; `who` turns it into a person, and only then can two answers be
 * compared.
 */
export type CouplePick = 'me' | 'partner';
export const readPick = (value: unknown) => (value === 'me' || value === 'partner' ? value : undefined);

export const PERSONS = ['A', 'B'] as const;
export type Person = (typeof PERSONS)[number];
export const ROLE_OF: Record<Person, Role> = { A: 'groom', B: 'bride' };

export const ADVICE_SECONDS = 30;
export const AUD_SECONDS = 6;
const SHOT_SECONDS = 20;

const MIL_ADVICE = [
  'Synku, zawsze słuchaj żony — a potem i tak zrób po swojemu.',
  'Córeczko, bierz to, co się nie zgadza z mężem. Ty masz rację.',
  'Na moje oko to oczywiste… ale nie powiem, bo potem będzie na mnie.',
  'Ja bym zaznaczyła tę odpowiedź, którą zaznaczyłby mój zięć. Albo nie.',
  'Za moich czasów takich pytań się nie zadawało!',
  'Odpowiedź jest prosta: oboje jesteście cudowni. Następne pytanie!',
  'Zaufajcie sercu… i trochę mnie.',
  'Mamy zawsze wiedzą najlepiej — to A. Albo B. Na pewno któreś z dwóch.',
];

export interface NoiseContest {
  /**
   * Null when nobody's turn is running.
   */
  step: Person | null;
  startedAt: number;
  until: number;
  done: Person[];
}

export type OnoLifeline =
  | { type: 'shot'; until: number }
  | { type: 'mil'; until: number; advice: string }
  | { type: 'aud'; aud: NoiseContest };

export interface OnoReveal extends ByRole<Person | null> {
  match: boolean;
}

export interface OnoHistoryEntry extends OnoReveal {
  q: string;
}

export interface OnOnaQuestions {
  title: string;
  questions: string[];
}

export type OnoPhase = 'idle' | 'lobby' | 'question' | 'reveal' | 'final';

export interface OnoGameState {
  active: boolean;
  phase: OnoPhase;
  title: string;
  pool: string[];
  /** Numer bieżącego pytania; 0 przed pierwszym. */
  asked: number;
  /**
   * Doubles as the rung reached on the prize ladder.
   */
  matches: number;
  answers: ByRole<CouplePick | null>;
  history: OnoHistoryEntry[];
  lifeline: OnoLifeline | null;
}

export function readQuestionList(file: unknown): OnOnaQuestions {
  const list = readRecord(file);
  // An entry may be an object with `question` or the text itself. Entries left empty after
  // trimming are dropped, so they do not count towards the pool.
  const questions = listOf(list?.questions).map((entry) =>
    textOf(readRecord(entry)?.question ?? entry).trim(),
  );
  return { title: textOf(list?.title) || 'ON / ONA', questions: questions.filter(Boolean) };
}

/** Bez pytań gra jest wyłączona. */
export const newGame = (list?: OnOnaQuestions): OnoGameState => ({
  active: list !== undefined,
  phase: list ? 'lobby' : 'idle',
  title: list?.title ?? 'ON / ONA',
  pool: list?.questions ?? [],
  asked: 0,
  matches: 0,
  answers: byRole(() => null),
  history: [],
  lifeline: null,
});

export const hasQuestion = (phase: OnoPhase) => phase === 'question' || phase === 'reveal';
/**
 * `asked` counts from 1 and the pool from 0. Before the first question the index is -1, which
 * gives null.
 */
export const questionOf = (game: OnoGameState): string | null => game.pool[game.asked - 1] ?? null;

export function who(role: Role, picked: CouplePick | null): Person | null {
  if (!picked) return null;
  // A is the groom, B the bride. For the bride picking "partner" both comparisons are false, hence
  // equal, and the result is A; for her "me" it is B.
  return (role === 'groom') === (picked === 'me') ? 'A' : 'B';
}

export function compare(answers: OnoGameState['answers']): OnoReveal {
  const named = byRole((role) => who(role, answers[role]));
  // Two missing answers are both null, so the first condition is needed to keep them from counting
  // as agreement.
  return { ...named, match: named.groom !== null && named.groom === named.bride };
}

/**
 * Clears the answers and the lifeline before deciding whether the game goes on, so the final phase
 * starts without them too.
 */
export function nextQuestion(game: OnoGameState): void {
  game.answers = byRole(() => null);
  game.lifeline = null;
  // The game ends at the top rung or when the pool runs out. With 5 questions, the call after the
  // fifth leads to the final and leaves `asked` at 5.
  const over = game.matches >= TOP_LEVEL || game.asked >= game.pool.length;
  game.phase = over ? 'final' : 'question';
  if (!over) game.asked++;
}

export function reveal(game: OnoGameState): void {
  // The phase guard makes a second call harmless: without it one agreement could be counted twice
  // and the history would get a duplicate.
  if (game.phase !== 'question') return;
  const named = compare(game.answers);
  if (named.match) game.matches++;
  // Stored with the question's text, so the entry does not depend on the pool or on `asked` later.
  game.history.push({ q: questionOf(game) ?? '', ...named });
  game.lifeline = null;
  game.phase = 'reveal';
}

/**
 * One lifeline is shown at a time, since each replaces the previous one. An unknown `type` changes
 * nothing, and `off` clears the field.
 */
export function showLifeline(game: OnoGameState, type: unknown, now: number, chance: Chance): void {
  if (type === 'off') game.lifeline = null;
  if (type === 'shot') game.lifeline = { type, until: now + SHOT_SECONDS * 1000 };
  if (type === 'mil')
    game.lifeline = { type, until: now + ADVICE_SECONDS * 1000, advice: pick(MIL_ADVICE, chance) };
  if (type === 'aud') game.lifeline = { type, aud: { step: null, startedAt: 0, until: 0, done: [] } };
}

/**
 * Returns a new contest instead of changing the given one, so the caller has to store the result.
 * An unknown step gives the same object back.
 */
export function runNoiseStep(contest: NoiseContest, step: unknown, now: number): NoiseContest {
  // Stopping ends the turn but keeps `done`, so the person still counts as having had it.
  if (step === 'stop') return { ...contest, step: null };
  if (step !== 'A' && step !== 'B') return contest;
  // A repeated turn moves the person to the end without a duplicate: ['A', 'B'] followed by A
  // becomes ['B', 'A'].
  const done: Person[] = [...contest.done.filter((earlier) => earlier !== step), step];
  return { step, startedAt: now, until: now + AUD_SECONDS * 1000, done };
}
