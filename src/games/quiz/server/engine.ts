import type { Attendance } from '../../../core/server/attendance.ts';
import type { Core, GameSocket } from '../../../core/server/core.ts';
import type { Music } from '../../../music/server/music.ts';
import type { QuizGame, QuizPlayer } from '../common/game.ts';
import type { QuizExtension } from './extension.ts';
import type { QuestionFlow } from './question-flow.ts';
import type { SmallMessages } from './small-messages.ts';
import type { StateMessage } from './state-message.ts';

/** Pokój socket.io paneli quizu. */
export const QUIZ_PANELS = 'quiz_panels';

/** Jedna z dwóch gier na ekranie quizu. */
export interface Scene extends QuestionFlow {
  readonly game: QuizGame;
}

/** Quiz w pamięci i wszystko, co umie go zmienić albo wysłać. */
export interface Engine extends Scene, StateMessage, SmallMessages {
  readonly core: Core;
  readonly music: Pick<Music, 'silence' | 'stopAllMusic'>;
  readonly extensions: readonly QuizExtension[];
  readonly party: Scene;
  readonly attendance: Attendance<QuizPlayer>;
  /** Na tych graczy czeka pytanie quizu albo Party, także gdy jest osobną grą. */
  awaitedPlayers(): QuizPlayer[];
  /** Gra, którą widzi sala i na którą odpowiadają telefony. */
  onScreen(): Scene;
  /** Panel quizu prowadzi quiz, choćby na ekranie stało Party; pozostali to, co na nim stoi. */
  steeredBy(host: GameSocket): Scene;
}
