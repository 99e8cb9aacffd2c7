import type { Core } from '../../../core/server/core.ts';
import type { QuizGame } from '../common/game.ts';
import type { QuizExtension } from './extension.ts';
import type { QuestionFlow } from './question-flow.ts';
import type { SmallMessages } from './small-messages.ts';
import type { StateMessage } from './state-message.ts';

/** Gra w pamięci i wszystko, co umie ją zmienić albo wysłać. */
export interface Engine extends StateMessage, SmallMessages, QuestionFlow {
  readonly core: Core;
  readonly game: QuizGame;
  readonly extensions: readonly QuizExtension[];
}
