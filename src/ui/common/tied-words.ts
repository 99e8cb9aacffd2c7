/** Jednoliterowe słowo nie zostaje na końcu wiersza. */
export const tiedWords = (text = ''): string =>
  text.replace(/(^|\s)((?:[aiouwz] )+)/gi, (_, before, letters) => before + letters.replace(/ /g, '\u00a0'));
