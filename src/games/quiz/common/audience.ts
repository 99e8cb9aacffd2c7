import type { QuizAnswer, QuizGame } from './game.ts';
import type { EstimationBucket, OpenCloudEntry } from './state.ts';

/** Co goście odpowiedzieli na trwające pytanie. */
function answersOf({ state, players }: QuizGame): QuizAnswer[] {
  const id = state.activeQuestion?.id;
  return id === undefined ? [] : [...players.values()].flatMap((player) => player.answers.get(id) ?? []);
}

/** Więcej nie zmieści się na telewizorze, a zmyśleni gracze mogą wpisać ich tysiące. */
const MOST_WORDS = 200;

const wordKey = (word: string) => word.trim().toLowerCase();

/** Słowa z sali, najczęstsze najpierw; wielkość liter nie dzieli słowa na dwa. */
export function openCloud(game: QuizGame): OpenCloudEntry[] {
  const cloud = new Map<string, OpenCloudEntry>();
  for (const word of answersOf(game).flat()) {
    if (typeof word !== 'string' || !word.trim()) continue;
    const entry = cloud.get(wordKey(word));
    if (entry) entry.count++;
    else cloud.set(wordKey(word), { word: word.trim(), count: 1 });
  }
  return [...cloud.values()].sort((one, other) => other.count - one.count).slice(0, MOST_WORDS);
}

export function estimationStats(game: QuizGame): EstimationBucket[] {
  const buckets = new Map<number, EstimationBucket>();
  for (const answer of answersOf(game)) {
    if (typeof answer !== 'number') continue;
    const value = Math.round(answer);
    const bucket = buckets.get(value);
    if (bucket) bucket.count++;
    else buckets.set(value, { value, count: 1 });
  }
  return [...buckets.values()].sort((one, other) => one.value - other.value);
}

/** Czy gracz wpisał to słowo, być może inną wielkością liter. */
export const wrote = (answer: QuizAnswer | undefined, word: string): boolean =>
  [answer].flat().some((one) => typeof one === 'string' && wordKey(one) === wordKey(word));
