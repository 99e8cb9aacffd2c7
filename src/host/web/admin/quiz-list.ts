import { withoutJson } from '../../../core/common/json.ts';
import type { GameState, Panel } from './panel.ts';

/** Plik, z którego jest ten quiz; serwer nazywa go wielkimi literami. */
export const fileOf = ({ files }: Panel, { quizTitle }: GameState): string | undefined =>
  files?.find((file) => withoutJson(file).toUpperCase() === quizTitle);

export const nameOf = (panel: Panel, state: GameState): string =>
  withoutJson(fileOf(panel, state) ?? state.quizTitle ?? '');

/** Pytanie, które trwa, a między pytaniami ostatnio zadane; -1: żadne. */
export const placeIn = ({ activeQuestionIndex = -1, askedQuestions = [] }: GameState): number =>
  activeQuestionIndex >= 0 ? activeQuestionIndex : (askedQuestions.at(-1) ?? -1);

/** Zagrane pytania znikają z listy, zostaje tylko to, przy którym stoi gra. */
export const listedQuestions = (state: GameState): number[] =>
  [...(state.questions ?? []).keys()].filter(
    (index) => !state.askedQuestions?.includes(index) || index === placeIn(state),
  );

export const isLastQuestion = (state: GameState): boolean =>
  placeIn(state) >= (state.questions?.length ?? 0) - 1;
