/** Jednoliterowe słowo nie zostaje na końcu wiersza. */
export const tiedWords = (text = ''): string => text.replace(/(^|\s)([aiouwz]) /gi, '$1$2\u00a0');
