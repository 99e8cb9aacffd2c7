import { deviceOf } from '../../../core/server/access/device.ts';
import type { GameIo, GameSocket } from '../../../core/server/core.ts';
import { createTabletTokens } from '../../../core/server/tablets/tablet-tokens.ts';
import type { QuizPlayer } from '../../quiz/common/game.ts';
import { PHONE_PAGE } from '../../quiz/common/phone-state.ts';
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

/** Na czyje głosy czeka głosowanie: stron, które się zgłosiły, i graczy, gdy głosują też telefony quizu. */
export function createVoters(io: GameIo, quiz: Quiz, stopWaiting: () => void) {
  const pages = createTabletTokens(stopWaiting);
  const joined = new Set<string>();
  return {
    join(socket: GameSocket) {
      // Telefon quizu głosuje jako gracz, a zanim poda nick, wcale.
      if (socket.data.page === PHONE_PAGE) return;
      const voter = voterOf(io, quiz, socket.id);
      pages.bind(socket, voter);
      joined.add(voter);
    },
    leave: pages.unbind,
    clear: () => joined.clear(),
    awaited(withPlayers: boolean): string[] {
      for (const voter of joined) if (!pages.isAwaited(voter)) joined.delete(voter);
      const players = withPlayers ? quiz.awaitedPlayers().map(markOf) : [];
      return [...new Set([...players, ...joined])];
    },
  };
}
