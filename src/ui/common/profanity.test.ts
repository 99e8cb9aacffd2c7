/*
 * Checks the profanity filter from both sides: ordinary names and answers must pass, disguised
 * words must be caught. It also pins how words are removed or starred, and the milder test used
 * while someone is still typing.
 */
import { expect, it } from 'vitest';
import { ProfanityFilter, staysProfane } from './profanity.ts';

/**
 * The functions can be taken off the object because none of them uses this.
 */
const { containsProfanity, removeProfanityWords, censorText } = ProfanityFilter;

/**
 * Many entries contain a shorter banned-looking run once spaces and accents are gone, so they
 * guard against new list entries that match too much.
 */
const HARMLESS = `
  Lola, Lolek, Olga, Anna, Katarzyna, Małgorzata, Łukasz, prezes Łukasz, Kuba, Kasper M, Emil F, Kamil Filipek, Dominik,
  Filip Izdebski, August Furman, Ewa Sukacz, Nikodem, Hubert, Zuzanna, Gwatemala, Główna wygrana, głównie, odporność,
  gimnazjum, na zielono, na ziemi, kanapa, analiza, kanał, raper, terapeuta, Karol Dickens, Hitchcock, koktajl, Moby Dick,
  pedagog, pedał roweru, torpeda, Giorgia, Seksmisja, popcorn, prawdziwki, dowcipki, smartwatch, tomaty, matołek,
  oksymoron, okruchy, dopełnisz, je banany, moje Bieszczady, barszcz, Chojnice, Pussycat Dolls, krwawa Mary, kura, ciocia,
  dwudziestotysięcznik, Murzynek Bambo, kwa, Ola, ok
`
  .split(',')
  .map((text) => text.trim());

it('przepuszcza imiona i zwykłe odpowiedzi', () => {
  expect(HARMLESS.filter(containsProfanity)).toEqual([]);
});

it('nie daje się nabrać na przebrane słowa', () => {
  const disguised = [
    'KURWA',
    'k u r w a',
    'k.u.r.w.a',
    'Kurw4 mać',
    'kúrwa',
    'chuj',
    'gówno',
    'wPiErDoL 5hit',
    'what  the FUCK?!',
    'LOL!!!',
    'l o l',
  ];
  // Comparing the filtered list with an empty one makes a failure show the texts that slipped
  // through.
  expect(disguised.filter((text) => !containsProfanity(text))).toEqual([]);
  // A three-letter entry must equal the whole text, so lollipop passes although it contains lol.
  expect(['lollipop', '', null, undefined, 7, {}].filter(containsProfanity)).toEqual([]);
});

it('usuwa i gwiazdkuje tylko złe słowa', () => {
  expect(removeProfanityWords('Team  kurwa, Kraków!')).toBe('Team , Kraków!');
  // Stars cover a whole run of non-space characters except its first and last, so a comma or
  // bracket at the edge survives.
  expect(censorText('ta  kurwa, i (dupa) już')).toBe('ta  k****, i (****) już');
  expect(removeProfanityWords(null)).toBeNull();
  expect(censorText('')).toBe('');
});

it('trzy litery przy pisaniu mogą być początkiem imienia', () => {
  expect(staysProfane('Lol')).toBe(false);
  expect(staysProfane('Lol kurwa')).toBe(true);
});
