import { isQuestionScene } from '../../quiz/common/state.ts';
import type { Quiz } from '../../quiz/server/quiz.ts';

/** Polecenie pytania, które zasłonił ranking, sprowadza je z powrotem; osobny panel nie zasłania innego pytania. */
export function bringBack({ game: { state }, broadcastStateImmediate }: Quiz, questionType: string): void {
  if (state.activeQuestion?.type !== questionType || isQuestionScene(state.type)) return;
  state.type = 'GAME';
  broadcastStateImmediate();
}
