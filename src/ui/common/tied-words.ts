/** Jednoliterowe słowo nie zostaje na końcu wiersza, a żaden nie zaczyna się od myślnika. */
export const tiedWords = (text = ''): string =>
  text
    .replace(/(^|\s)((?:[aiouwz] )+)/gi, (_, before, letters) => before + letters.replace(/ /g, '\u00a0'))
    .replace(/ (?=[–—] )/g, '\u00a0');
