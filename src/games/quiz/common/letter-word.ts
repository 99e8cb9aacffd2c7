/** Słowo na literę. Telefon i serwer muszą oceniać je tak samo, więc pytają o to jedno miejsce. */

const PLAIN: Readonly<Record<string, string>> = {
  ą: 'a',
  ć: 'c',
  ę: 'e',
  ł: 'l',
  ń: 'n',
  ó: 'o',
  ś: 's',
  ź: 'z',
  ż: 'z',
};
const ALLOWED = /^[a-ząćęłńóśźż'-]+$/i;

export const TramvelaLetterWord = {
  fold: (word: string | null | undefined): string =>
    (word ?? '').replace(/[ąćęłńóśźż]/gi, (letter) => PLAIN[letter.toLowerCase()] ?? letter).toLowerCase(),

  startsWithLetter(word: string | null | undefined, asciiLetter: string | null | undefined): boolean {
    const letter = (asciiLetter ?? '').toLowerCase();
    return letter !== '' && TramvelaLetterWord.fold(word).startsWith(letter);
  },

  onlyPlEnLetters: (word: unknown): boolean => typeof word === 'string' && ALLOWED.test(word.trim()),
};
