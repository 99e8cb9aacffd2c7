/** Jednoliterowe słowo nie zostaje na końcu wiersza, a żaden nie zaczyna się od myślnika. */
export const tiedWords = (text = ''): string =>
  text
    .replace(/(^|\s)((?:[aiouwz] )+)/gi, (_, before, letters) => before + letters.replace(/ /g, '\u00a0'))
    .replace(/ (?=[–—] )/g, '\u00a0');

/** Po długości najdłuższego słowa dobiera się pismo, które go nie złamie. */
export const longestWord = (text: string): number =>
  Math.max(...text.split(/[\s-]+/).map((word) => word.length));
