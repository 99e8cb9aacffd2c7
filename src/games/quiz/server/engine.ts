import type { Core } from '../../../core/server/core.ts';
import type { QuizGame } from '../common/game.ts';
import type { QuizExtension } from './extension.ts';
import type { QuizNews } from './news.ts';
import type { QuestionFlow } from './question-flow.ts';
import type { StateMessage } from './state-message.ts';

/** Gra w pamięci i wszystko, co umie ją zmienić albo wysłać. */
export interface Engine extends StateMessage, QuizNews, QuestionFlow {
  readonly core: Core;
  readonly game: QuizGame;
  readonly extensions: readonly QuizExtension[];
}
