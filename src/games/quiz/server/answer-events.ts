/*
 * Takes each answer a phone sends and hands it to the game on screen, either as a playoff vote or
 * as a reply to the open question. The returned value says whether the answer stands, so a
 * repeated one can yield true without being scored again. Score messages leave first, then the new
 * state, and only after that may the question close.
 */
import { readList, readNumber, readText, type UnknownRecord } from '../../../core/common/read.ts';
import type { EventFamily } from '../../../core/server/hub.ts';
import { type GivenAnswer, haveAllParticipatingPlayersAnswered, takeAnswer } from '../common/answers.ts';
import { isOut } from '../common/game.ts';
import { votePlayoff } from '../common/playoff.ts';
import type { Engine } from './engine.ts';

/** Tyle przyjmuje pole na telefonie; dłuższe słowo ze skryptu zasłoniłoby sali całą chmurę. */
const LONGEST_TEXT = 80;

export const answerEvents =
  ({ broadcastState, onScreen, ...engine }: Engine): EventFamily =>
  ({ on, id }) => {
    on('send_answer', (payload) => {
      const { game, endQuestionAndShowStats } = onScreen();
      const player = game.players.get(id);
      if (!player) return false;
      if (isOut(game, player)) return;
      const { playoff, activeQuestion } = game.state;
      const { about } = payload as UnknownRecord;
      // An answer without about counts as current. During a playoff about has to equal the playoff
      // word, not the question id, so a late reply to the question is not taken for a vote.
      const isNow = about === undefined || about === (playoff ? playoff.word : activeQuestion?.id);
      if (isNow && playoff) {
        if (votePlayoff(game, id, (payload as UnknownRecord).index)) broadcastState();
        return playoff.voted.includes(id);
      }
      const taken = isNow && takeAnswer(game, player, readAnswer(payload as UnknownRecord), Date.now());
      // Strona odświeżona zaraz po dotknięciu wysyła odpowiedź jeszcze raz.
      if (!taken) return typeof about === 'string' && player.answers.has(about);
      if (taken.stats) engine.sendStats();
      if (taken.teams) engine.sendTeamScores();
      if (taken.player) engine.sendPlayerScore(player);
      broadcastState();
      if (haveAllParticipatingPlayersAnswered(game, engine.awaitedPlayers())) endQuestionAndShowStats();
      return true;
    });
  };

function readAnswer({ index, value, text }: UnknownRecord): GivenAnswer {
  // At most ten words of a list are kept. An unreadable one becomes an empty string, so the others
  // keep their positions.
  const words = readList(text)?.slice(0, 10);
  return {
    index: Number.isInteger(index) ? (index as number) : undefined,
    value: readNumber(value),
    text: words ? words.map((word) => readText(word, LONGEST_TEXT) ?? '') : readText(text, LONGEST_TEXT),
  };
}
