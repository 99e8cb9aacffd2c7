/*
 * Checks the messages `validateQuizData` gives for single questions and for whole quizzes.
 * `findings` wraps one question in a quiz and flattens both result lists into strings, so a table
 * row can state severity, wording and order together. The later tests cover the photo option, a
 * quiz with no questions and numbering.
 */
import { expect, test } from 'vitest';
import { validateQuizData } from './quiz-check.ts';

const image = '/uploads/a.webp';
/**
 * `fill` repeats one shared object, which is enough here because the rules tested depend on the
 * count and the address.
 */
const photos = (count: number) => Array(count).fill({ url: image });

/** Uwagi do jednego pytania; ostrzeżenia z „~” na początku. */
function findings(question: object, options = {}) {
  // The defaults satisfy the text and time checks, so a row reports only its own problem; being
  // spread last, the row can also override them, as `time: -5` does.
  const { errors, warnings } = validateQuizData(
    { questions: [{ question: 'Kto?', time: 30, ...question }] },
    options,
  );
  return [...errors.map(({ message }) => message), ...warnings.map(({ message }) => `~${message}`)];
}

const NO_PICTURE = '~Brak obrazka (opcjonalnie).';
const RANGE = 'Zakres: wartość Min musi być mniejsza od Max.';
const OUTSIDE = '~Poprawna wartość powinna mieścić się w zakresie Min–Max.';

// Order matters, as the comparison is exact: errors come before warnings, and within each list the
// text and time checks precede the rules of the kind. The `constructor` row shows that an
// inherited object name does not count as a kind, so just the general checks run.
test.each<[object, string[]]>([
  [
    { type: 'QUIZ', answers: ['a', 'b', '', ' '], correct: 1 },
    ['~Odpowiedź C jest pusta.', '~Odpowiedź D jest pusta.', NO_PICTURE],
  ],
  [{ type: 'QUIZ', answers: ['a', 'b', 'c', 'd'], correct: [], image }, ['Zaznacz prawidłową odpowiedź.']],
  [
    { type: 'MUSIC', answers: ['a'], correct: 0 },
    ['Dodaj co najmniej 2 odpowiedzi.', 'Brak pliku muzycznego (audio).'],
  ],
  [
    { type: 'VOTE', answers: ['', 'Nie'] },
    ['Głosowanie wymaga dwóch odpowiedzi (np. Tak / Nie).', 'Odpowiedź A jest pusta.'],
  ],
  [{ type: 'VOTE_IMG', answers: ['Tak', 'Nie'] }, ['~Brak obrazka dla pytania (Foto głos).']],
  [
    { type: 'HOT_OR_NOT', answers: ['A'], imageA: ' ', imageB: image },
    ['Brak obrazka A.', '~Uzupełnij etykiety odpowiedzi A i B.'],
  ],
  [{ type: 'ESTIMATION', correctValue: 50, min: 50, max: 50, image }, [RANGE]],
  [{ type: 'ESTIMATION', correctValue: 30, min: 10, max: 20, image }, [OUTSIDE]],
  [{ type: 'LETTER', time: -5 }, ['~Czas powinien być większy od 0.']],
  [
    { type: 'SHIPS', time: 0 },
    ['Na mapę nie naniesiono żadnego statku. Dodaj co najmniej jeden statek na planszę.'],
  ],
  [{ type: 'WYBORCZY', photos: photos(1) }, ['Wyborczy wymaga co najmniej 2 zdjęć.']],
  [{ type: 'HNC', photos: photos(6) }, ['HNC wymaga dokładnie 4, 8 lub 16 zdjęć (jest: 6).']],
  [{ type: 'HNC', photos: photos(8) }, []],
  [
    { type: 'constructor', question: ' ', time: undefined },
    ['Brak treści pytania.', '~Czas powinien być większy od 0.'],
  ],
])('%o', (question, expected) => {
  expect(findings(question)).toEqual(expected);
});

test('bez serwera nikt nie żąda zdjęć, których nie da się tam dodać', () => {
  // With `photoGames` off the rule of a photo kind is skipped, so the missing photos go
  // unreported.
  expect(findings({ type: 'HNC' }, { photoGames: false })).toEqual([]);
});

test('quiz bez pytań ma jedną uwagę, a pytania liczą się od 1', () => {
  const empty = { index: -1, title: 'Quiz', message: 'Brak pytań w quizie.' };
  // Missing data, a missing list and an empty list must all end in the same single error.
  for (const data of [undefined, {}, { questions: [] }]) {
    expect(validateQuizData(data)).toEqual({ errors: [empty], warnings: [] });
  }
  // The first question passes, so the first error belongs to the second one: index 1, shown as
  // number 2.
  const [second] = validateQuizData({ questions: [{ question: 'a', time: 3 }, { time: 3 }] }).errors;
  expect(second).toMatchObject({ index: 1, title: 'Pytanie 2' });
});
