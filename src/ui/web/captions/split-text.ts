export type Pieces = 'chars' | 'words';

const graphemes = (word: string): string[] =>
  'Segmenter' in Intl ? [...new Intl.Segmenter().segment(word)].map(({ segment }) => segment) : [...word];

function piece(name: 'word' | 'char', counter: string, place: number): HTMLElement {
  const element = Object.assign(document.createElement('span'), { className: name });
  element.style.setProperty(counter, String(place));
  return element;
}

/**
 * Wpisuje tekst jako słowa (`.word`, numer w `--w`), a w nich znaki (`.char`, `--i`); oddaje liczbę
 * najdrobniejszych kawałków. Twarda spacja nie dzieli słów.
 */
export function splitText(element: HTMLElement, text: string, by: Pieces): number {
  let words = 0;
  let chars = 0;
  function char(sign: string) {
    const made = piece('char', '--i', chars++);
    made.textContent = sign;
    made.dataset.char = sign;
    return made;
  }
  function word(part: string) {
    const made = piece('word', '--w', words++);
    made.append(...(by === 'chars' ? graphemes(part).map(char) : [part]));
    return made;
  }
  const parts = text.split(/([ \t\r\n]+)/);
  element.textContent = '';
  element.append(...parts.map((part, place) => (place % 2 === 1 || part === '' ? part : word(part))));
  return Math.max(words, chars);
}
