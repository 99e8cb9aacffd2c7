import { counted } from '../../../core/common/polish.ts';
import { readRecord, textOf } from '../../../core/common/read.ts';
import { MAX_ROWS } from '../../familiada/common/round.ts';
import { type QuizValidation, type Rule, validateQuizData } from '../../quiz/common/quiz-check.ts';
import { fastItems } from './party-file.ts';

const fastList: Rule = (question) => {
  const asked = fastItems(question).filter((item) => item.question.trim() !== '');
  const unanswered = asked.filter(({ answer }) => answer.trim() === '').length;
  return [
    asked.length === 0 && ['errors', 'Szybka lista: dodaj co najmniej jedno pytanie.'],
    unanswered > 0 && [
      'warnings',
      `Brak odpowiedzi w ${counted(unanswered, 'pozycji', 'pozycjach', 'pozycjach')}. To OK na żywo (para odpowiada ustnie) — „Pokaż odp.” pokaże puste pole. Możesz zapisać mimo to.`,
    ],
  ];
};

const familiada: Rule = (_question, answers) => {
  const points = answers
    .map(readRecord)
    .filter((answer) => textOf(answer?.text).trim() !== '')
    .map((answer) => Number.parseInt(textOf(answer?.points), 10) || 0);
  if (points.length === 0)
    return [['errors', 'Familiada wymaga co najmniej 1 odpowiedzi z tekstem i punktami.']];
  const sum = points.reduce((total, value) => total + value);
  const negative = points.filter((value) => value < 0).length;
  const worthless = points.filter((value) => value === 0).length;
  return [
    points.length > MAX_ROWS && [
      'warnings',
      `Familiada ma ${points.length} odpowiedzi (maks. preset to 10).`,
    ],
    sum !== 100 && ['warnings', `Suma punktów = ${sum} (zwykle powinno być 100).`],
    negative > 0 && [
      'errors',
      `${counted(negative, 'odpowiedź ma', 'odpowiedzi mają', 'odpowiedzi ma')} ujemne punkty.`,
    ],
    worthless > 0 && [
      'warnings',
      `${counted(worthless, 'odpowiedź', 'odpowiedzi', 'odpowiedzi')} z 0 pkt (dozwolone — jak w klasycznej Familiadzie).`,
    ],
  ];
};

const ownRules = new Map([
  ['FAST_LIST', fastList],
  ['FAMILIADA', familiada],
]);

export const validatePartyQuiz = (data: unknown): QuizValidation =>
  validateQuizData(data, { timed: false, ownRules });
