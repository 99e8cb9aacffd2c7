import { listOf, type UnknownRecord } from '../../../core/common/read.ts';

/** Uwaga do quizu, zanim opuści edytor. `index` -1: dotyczy całego quizu. */
export interface QuizValidationIssue {
  index: number;
  title: string;
  message: string;
}

export interface QuizValidation {
  errors: QuizValidationIssue[];
  warnings: QuizValidationIssue[];
}

type Kind = keyof QuizValidation;
type Finding = readonly [Kind, string];
export type Rule = (question: UnknownRecord, answers: readonly unknown[]) => (Finding | false)[];

const isBlank = (value: unknown) => value == null || String(value).trim() === '';
const filled = (answers: readonly unknown[]) => answers.filter((answer) => !isBlank(answer)).length;
const decimal = (value: unknown) => Number.parseFloat(String(value));
const hasPicture = ({ media, image }: UnknownRecord) => Boolean(media) || Boolean(image);

function choice(rows: number): Rule {
  return ({ correct }, answers) => [
    filled(answers) < 2 && ['errors', 'Dodaj co najmniej 2 odpowiedzi.'],
    ...answers
      .slice(0, rows)
      .map((answer, row): Finding | false =>
        isBlank(answer) ? ['warnings', `Odpowiedź ${'ABCDE'[row]} jest pusta.`] : false,
      ),
    (correct == null || correct === -1 || (Array.isArray(correct) && correct.length === 0)) && [
      'errors',
      'Zaznacz prawidłową odpowiedź.',
    ],
  ];
}

const vote: Rule = (_question, answers) => [
  filled(answers) < 2 && ['errors', 'Głosowanie wymaga dwóch odpowiedzi (np. Tak / Nie).'],
  answers.length > 0 && isBlank(answers[0]) && ['errors', 'Odpowiedź A jest pusta.'],
  answers.length > 1 && isBlank(answers[1]) && ['errors', 'Odpowiedź B jest pusta.'],
];

function estimation(question: UnknownRecord): ReturnType<Rule> {
  const [correct, min, max] = [question.correctValue, question.min, question.max].map(decimal) as [
    number,
    number,
    number,
  ];
  return [
    min >= max && ['errors', 'Zakres: wartość Min musi być mniejsza od Max.'],
    !Number.isNaN(min) &&
      !Number.isNaN(max) &&
      (correct < min || correct > max) && [
        'warnings',
        'Poprawna wartość powinna mieścić się w zakresie Min–Max.',
      ],
    !hasPicture(question) && ['warnings', 'Brak obrazka do oszacowania (opcjonalnie).'],
  ];
}

const music = choice(5);
const quiz = choice(4);

const RULES = new Map<unknown, Rule>(
  Object.entries<Rule>({
    QUIZ: (question, answers) => [
      ...quiz(question, answers),
      !hasPicture(question) && ['warnings', 'Brak obrazka (opcjonalnie).'],
    ],
    MUSIC: (question, answers) => [
      ...music(question, answers),
      isBlank(question.audio) && ['errors', 'Brak pliku muzycznego (audio).'],
    ],
    VOTE: vote,
    VOTE_IMG: (question, answers) => [
      ...vote(question, answers),
      !hasPicture(question) && ['warnings', 'Brak obrazka dla pytania (Foto głos).'],
    ],
    HOT_OR_NOT: ({ imageA, imageB }, answers) => [
      isBlank(imageA) && ['errors', 'Brak obrazka A.'],
      isBlank(imageB) && ['errors', 'Brak obrazka B.'],
      filled(answers) < 2 && ['warnings', 'Uzupełnij etykiety odpowiedzi A i B.'],
    ],
    ESTIMATION: estimation,
    SHIPS: ({ ships }) => [
      listOf(ships).length === 0 && [
        'errors',
        'Na mapę nie naniesiono żadnego statku. Dodaj co najmniej jeden statek na planszę.',
      ],
    ],
  }),
);

/** Gry na zdjęcia układa tylko edytor na serwerze. */
const PHOTO_RULES = new Map<unknown, Rule>(
  Object.entries<Rule>({
    WYBORCZY: ({ photos }) => [
      listOf(photos).length < 2 && ['errors', 'Wyborczy wymaga co najmniej 2 zdjęć.'],
    ],
    HNC: ({ photos }) => {
      const count = listOf(photos).length;
      return [
        ![4, 8, 16].includes(count) && ['errors', `HNC wymaga dokładnie 4, 8 lub 16 zdjęć (jest: ${count}).`],
      ];
    },
  }),
);

export interface CheckOptions {
  photoGames?: boolean;
  /** `false`: w tej grze nie ma zegara. */
  timed?: boolean;
  /** Rodzaje pytań spoza quizu. */
  ownRules?: ReadonlyMap<unknown, Rule>;
}

/** Żadna uwaga nie blokuje zapisu: błąd znaczy tylko, że pytanie nie zagra jak trzeba. */
export function validateQuizData(
  data: unknown,
  { photoGames = true, timed = true, ownRules }: CheckOptions = {},
): QuizValidation {
  const found: QuizValidation = { errors: [], warnings: [] };
  const questions = listOf((data as UnknownRecord | null | undefined)?.questions);
  if (questions.length === 0) {
    found.errors.push({ index: -1, title: 'Quiz', message: 'Brak pytań w quizie.' });
  }
  for (const [index, value] of questions.entries()) {
    const question = (value ?? {}) as UnknownRecord;
    const rule =
      ownRules?.get(question.type) ??
      RULES.get(question.type) ??
      (photoGames ? PHOTO_RULES.get(question.type) : undefined);
    const hasTime = Number.parseInt(String(question.time), 10) > 0;
    const findings: (Finding | false)[] = [
      isBlank(question.question) && ['errors', 'Brak treści pytania.'],
      timed && question.type !== 'SHIPS' && !hasTime && ['warnings', 'Czas powinien być większy od 0.'],
      ...(rule?.(question, listOf(question.answers)) ?? []),
    ];
    for (const finding of findings) {
      if (finding) found[finding[0]].push({ index, title: `Pytanie ${index + 1}`, message: finding[1] });
    }
  }
  return found;
}
