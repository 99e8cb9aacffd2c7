import { deviceOf } from '../../../core/server/access/device.ts';
import type { GameIo } from '../../../core/server/core.ts';
import { isHallAway } from '../../quiz/common/answers.ts';
import type { QuizPlayer } from '../../quiz/common/game.ts';
import type { QuizQuestion } from '../../quiz/common/quiz-file.ts';
import type { Quiz } from '../../quiz/server/quiz.ts';

const markOf = ({ nick }: QuizPlayer) => `gracz ${nick}`;

/** Czyj głos idzie tym połączeniem. Telefon, który spał, wraca jako nowe, ale z tym samym nickiem albo znakiem. */
export function voterOf(io: GameIo, quiz: Quiz, id: string): string {
  const player = quiz.game.players.get(id);
  if (player) return markOf(player);
  const socket = io.sockets.sockets.get(id);
  return (socket && deviceOf(socket)) || id;
}

/** Telewizor odszedł od pytania quizu albo Party, a telefony za nim: jego zegar poczeka na głosy. */
export const isUnseen = ({ game, party }: Quiz, asked: QuizQuestion | undefined): boolean =>
  [game, party.game].some(({ unseenSince, state }) => unseenSince !== null && state.activeQuestion === asked);

/** Komplet głosów coś znaczy dopiero wtedy, gdy telefony wróciły za telewizorem. */
export const isHallHere = (
  quiz: Quiz,
  asked: QuizQuestion | undefined,
  hasVoted: (voter: string) => boolean,
): boolean =>
  !asked ||
  (!isUnseen(quiz, asked) && !isHallAway(quiz.onScreen().game, (player) => hasVoted(markOf(player))));
