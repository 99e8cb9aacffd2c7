import { type Chance, pick, shuffled } from '../../../core/common/chance.ts';
import { trapdoorsFor } from './bets.ts';
import { type PlayQuestion, type PnmLoadedSet, roundOfLevel } from './set.ts';

export interface PnmOfferEntry {
  category: string;
  /** Miejsce pytania w zestawie. */
  index: number;
}

export interface PnmCurrentQuestion {
  text: string;
  category: string;
  answers: string[];
  correct: number;
  explanation: string;
}

interface Progress {
  round: number;
  used: ReadonlySet<number>;
  categories: boolean;
}

const levelOf = (level: number, { maxLevel }: PnmLoadedSet) =>
  level ? roundOfLevel(level, maxLevel) : Number.POSITIVE_INFINITY;

function pool(set: PnmLoadedSet, { round, used }: Progress): PnmOfferEntry[] {
  const unasked = set.questions
    .map(({ category, level }, index) => ({
      category,
      index,
      distance: Math.abs(levelOf(level, set) - round),
    }))
    .filter(({ index }) => !used.has(index));
  const near = (most: number) => unasked.filter(({ distance }) => distance <= most);
  return [near(0), near(1)].find((found) => found.length > 0) ?? unasked;
}

/** Dwie kategorie do wyboru, jedno pytanie bez wyboru albo nic, gdy pytania się skończyły. */
export function makeOffer(set: PnmLoadedSet, progress: Progress, chance: Chance): PnmOfferEntry[] {
  const entries = pool(set, progress);
  const byCategory = new Map(shuffled(entries, chance).map((entry) => [entry.category, entry]));
  byCategory.delete('');
  if (progress.categories && byCategory.size >= 2)
    return shuffled([...byCategory.values()], chance).slice(0, 2);
  return set.maxLevel > 0 && entries.length > 0 ? [pick(entries, chance)] : entries.slice(0, 1);
}

/** Losowe złe odpowiedzi odpadają raz dla wszystkich; zakłady i widoki liczą już w tej liście. */
export function cutDoors(source: PlayQuestion, round: number, chance: Chance): PnmCurrentQuestion {
  const { question, category, answers, correct, explanation } = source;
  const wrong = [...answers.keys()].filter((index) => index !== correct);
  const kept = [correct, ...shuffled(wrong, chance).slice(0, trapdoorsFor(round) - 1)].sort();
  return {
    text: question,
    category,
    answers: answers.filter((_, index) => kept.includes(index)),
    correct: kept.indexOf(correct),
    explanation,
  };
}
