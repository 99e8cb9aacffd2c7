import type { FamiliadaAnswer } from './bank.ts';

export const POINTS_PRESETS: Readonly<Record<number, readonly number[]>> = {
  2: [60, 40],
  3: [50, 33, 17],
  4: [40, 30, 20, 10],
  5: [30, 25, 20, 15, 10],
  6: [25, 21, 18, 15, 12, 9],
  7: [22, 18, 15, 13, 12, 11, 9],
  8: [20, 17, 15, 13, 11, 10, 8, 6],
  9: [22, 18, 14, 12, 10, 9, 7, 5, 3],
  10: [20, 16, 13, 11, 10, 9, 8, 7, 5, 1],
};

const BASE = [25, 20, 17, 14, 12, 10, 8, 6, 5, 4, 3, 2];
const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

/** Sto punktów od najczęstszej odpowiedzi do najrzadszej; najwyżej dwanaście wartości. */
export function getAutoPoints(count: number): number[] {
  const preset = POINTS_PRESETS[count];
  if (preset) return [...preset];
  const weights = BASE.slice(0, count).map((value, place) => Math.max(1, value - Math.floor(place / 3)));
  const points = weights.map((weight) => Math.round((weight * 100) / sum(weights)));
  return points.map((value, place) => (place === 0 ? value + 100 - sum(points) : value));
}

/** Pusty wiersz nie jest odpowiedzią i punktów nie bierze, chyba że puste są wszystkie. */
export function withAutoPoints(texts: readonly string[], pastTheEnd = 0): FamiliadaAnswer[] {
  const isAnswer = texts.map((text) => text.trim() !== '');
  const count = isAnswer.filter(Boolean).length;
  const points = getAutoPoints(count || texts.length);
  return texts.map((text, place) => ({
    text,
    points: count > 0 && !isAnswer[place] ? 0 : (points.shift() ?? pastTheEnd),
  }));
}

/** To samo dla wierszy edytora, w których punkty są tekstem z pola. */
export const spreadPoints = <Row extends { text: string; points: string }>(rows: readonly Row[]): Row[] =>
  withAutoPoints(rows.map(({ text }) => text)).map(
    ({ points }, place) => ({ ...rows[place], points: String(points) }) as Row,
  );
