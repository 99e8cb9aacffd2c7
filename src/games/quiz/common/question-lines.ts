/**
 * Splits a question into one, two or three rows by its length. `questionLines` picks the branch,
 * `halves` and `thirds` choose the break positions, and `cut` slices there.
 */
export const ONE_LINE = 60;
const TWO_LINES = 100;

/** Dzieli długie pytanie na równe wiersze. Własny podział autora („<br>”) ma pierwszeństwo. */
export function questionLines(text: string): string[] {
  if (text.includes('<br>')) return text.split('<br>');
  if (text.length <= ONE_LINE) return text ? [text] : [];
  return text.length <= TWO_LINES ? halves(text) : thirds(text);
}

function halves(text: string): string[] {
  const middle = Math.floor(text.length / 2);
  const left = text.lastIndexOf(' ', middle);
  const right = text.indexOf(' ', middle);
  // Takes the space nearer the middle, the right one on a tie; with no space at all `at` is -1 and
  // the text stays whole.
  const at = right < 0 || (left >= 0 && middle - left < right - middle) ? left : right;
  return at > 0 ? cut(text, [at]) : [text];
}

function thirds(text: string): string[] {
  const third = Math.floor(text.length / 3);
  const twoThirds = Math.floor((text.length * 2) / 3);
  const before = text.lastIndexOf(' ', third);
  const first = before > 0 ? before : third;
  // The second break must lie past the first; failing that, it falls at two thirds, even inside a
  // word: 80 of 120 characters.
  const second = [text.lastIndexOf(' ', twoThirds), text.indexOf(' ', twoThirds)].find((at) => at > first);
  return cut(text, [first, second ?? twoThirds]);
}

/** Spacja w miejscu podziału znika, litera zostaje. */
const cut = (text: string, places: number[]): string[] =>
  [0, ...places].map((start, line) =>
    text.slice(line > 0 && text[start] === ' ' ? start + 1 : start, places[line]),
  );
