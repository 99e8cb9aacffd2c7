import { ONE_LINE, questionLines } from '../../../common/question-lines.ts';

/** Z tych liczb strona dobiera pismo tak duże, jak pozwala miejsce. */
export interface TitleShape {
  lines: string[];
  /** Rzędy na ekranie: długi wiersz łamie się sam. */
  rows: number;
  perRow: number;
}

const SHORT = 22;
const MOST_ROWS = 4;
/** Wiersz łamie się na spacji, a nie dokładnie w połowie. */
const SLACK = 4;

export function titleShape(text: string): TitleShape {
  const split = questionLines(text);
  const longest = Math.max(1, ...split.map((line) => line.length));
  if (longest > ONE_LINE) {
    // Trzy tak długie wiersze byłyby nieczytelne; podział autora jednak zostaje.
    const lines = text.includes('<br>') ? split : [text];
    const perRow = Math.max(ONE_LINE, Math.ceil(text.length / MOST_ROWS));
    const rows = lines.reduce((sum, line) => sum + (Math.ceil(line.length / perRow) || 1), 0);
    return { lines, rows, perRow: perRow + SLACK };
  }
  if (split.length > 1 || longest <= SHORT) return { lines: split, rows: split.length || 1, perRow: longest };
  const word = Math.max(...text.split(' ').map((each) => each.length));
  return { lines: split, rows: 2, perRow: Math.max(word, Math.ceil(longest / 2) + SLACK) };
}
