import { listOf, recordsOf, textOf, type UnknownRecord } from '../../core/common/read.ts';
import type { QuizValidation } from '../../games/quiz/common/quiz-check.ts';
import { type AiMarks, answerText, questionText } from './questions.ts';

type Finding = false | readonly [keyof QuizValidation, string];
type Rule = (question: UnknownRecord, answers: string[]) => Finding[];

const isBlank = (value: unknown) => textOf(value).trim() === '';
const decimal = (value: unknown) => Number.parseFloat(String(value));
const filled = (answers: string[]) => answers.filter(Boolean).length;
const hasPicture = ({ media, image }: UnknownRecord) => Boolean(media || image);
const error = (when: boolean, message: string): Finding => when && ['errors', message];
const warning = (when: boolean, message: string): Finding => when && ['warnings', message];

const choice: Rule = ({ correct }, answers) => [
  error(filled(answers) < 2, 'Dodaj co najmniej 2 odpowiedzi.'),
  error(
    [correct ?? -1].flat().every((marked) => marked === -1),
    'Zaznacz prawidłową odpowiedź.',
  ),
];

const vote: Rule = (_question, answers) => [
  error(filled(answers) < 2, 'Ankieta wymaga dwóch odpowiedzi (A/B).'),
  error(!answers[0], 'Odpowiedź A jest pusta.'),
  error(!answers[1], 'Odpowiedź B jest pusta.'),
];

const RULES: Record<string, Rule> = {
  QUIZ: (question, answers) => [
    ...choice(question, answers),
    warning(!hasPicture(question), 'Brak obrazka (opcjonalnie).'),
  ],
  MUSIC: (question, answers) => [
    ...choice(question, answers),
    error(isBlank(question.audio), 'Brak pliku muzycznego (audio).'),
  ],
  VOTE: vote,
  VOTE_IMG: (question, answers) => [
    ...vote(question, answers),
    warning(
      !hasPicture(question) && listOf(question.answerImages).every(isBlank),
      'Brak zdjęcia przy ankiecie.',
    ),
  ],
  HOT_OR_NOT: ({ imageA, imageB }) => [
    error(isBlank(imageA), 'Brak obrazka A.'),
    error(isBlank(imageB), 'Brak obrazka B.'),
  ],
  ESTIMATION(question) {
    const [min, max, value] = [decimal(question.min), decimal(question.max), decimal(question.correctValue)];
    const isOutside = !Number.isNaN(min + max) && (value < min || value > max);
    return [
      error(min >= max, 'Min musi być mniejsze od Max.'),
      warning(isOutside, 'Poprawna wartość powinna być w zakresie Min–Max.'),
    ];
  },
  SHIPS: ({ ships }) => [error(listOf(ships).length === 0, 'Na mapę nie naniesiono żadnego statku.')],
  FAST_LIST: ({ fastListItems }) => [
    error(
      recordsOf(fastListItems).every(({ question }) => isBlank(question)),
      'Szybka lista: dodaj co najmniej jedno pytanie.',
    ),
  ],
  FAMILIADA: (_question, answers) => [
    error(filled(answers) < 1, 'Familiada wymaga co najmniej 1 odpowiedzi.'),
  ],
  WYBORCZY: ({ photos }) => [error(listOf(photos).length < 2, 'Wyborczy: dodaj co najmniej 2 zdjęcia.')],
  HNC({ photos }) {
    const { length } = listOf(photos);
    return [
      error(![4, 8, 16].includes(length), `Champion wymaga dokładnie 4, 8 albo 16 zdjęć (jest: ${length}).`),
    ];
  },
};

export function validateStudioQuestions(questions: readonly UnknownRecord[]): QuizValidation {
  const result: QuizValidation = { errors: [], warnings: [] };
  for (const [index, question] of questions.entries()) {
    const type = textOf(question.type);
    const answers = listOf(question.answers).map((answer) => answerText(answer).trim());
    const ofType = Object.hasOwn(RULES, type) ? RULES[type]?.(question, answers) : undefined;
    for (const finding of [
      error(isBlank(questionText(question)), 'Brak treści pytania.'),
      ...(ofType ?? []),
    ]) {
      if (finding) result[finding[0]].push({ index, title: `Pytanie ${index + 1}`, message: finding[1] });
    }
  }
  return result;
}

/** Które teksty zmienił Test AI. */
export function reviewMarks(sent: UnknownRecord, reviewed: UnknownRecord): AiMarks | null {
  const before = listOf(sent.answers).map(answerText);
  const answers = listOf(reviewed.answers).map(
    (answer, place) => answerText(answer) !== (before[place] ?? ''),
  );
  const marks = {
    ...(questionText(sent) !== questionText(reviewed) && { question: true }),
    ...(textOf(sent.answer) !== textOf(reviewed.answer) && { answer: true }),
    ...(answers.includes(true) && { answers }),
  };
  return Object.keys(marks).length > 0 ? marks : null;
}
