import { correctAnswers } from '../../common/correct-answers.ts';
import { ANSWER_LETTERS, isQuestionScene } from '../../common/state.ts';
import { answerTexts, type QuizState } from './phone.ts';

/** Wynik dla czytnika ekranu: sama ramka wokół dobrej odpowiedzi nic mu nie mówi. */
export function spokenLine({ type, activeQuestion, showCorrect }: QuizState): string {
  if (!activeQuestion || !showCorrect || !isQuestionScene(type)) return '';
  const texts = answerTexts(activeQuestion);
  const right = correctAnswers(activeQuestion).map((index) => `${ANSWER_LETTERS[index]}, ${texts[index]}`);
  return right.length ? `Dobra odpowiedź: ${right.join('; ')}` : '';
}
