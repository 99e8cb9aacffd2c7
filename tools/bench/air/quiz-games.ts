/*
 * Builds scenarios for games that run as questions inside the quiz. `inQuiz` keeps the page and
 * joining of the ordinary quiz, but loads only questions of one type and replaces the round. The
 * round starts the question, waits until it is on all phones, sends what the page would ask for at
 * that point and then hands over to the game's own `play`.
 */
import { readFileSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';
import type { HncState } from '../../../src/games/photo-voting/common/hnc.ts';
import type { QuizFile } from '../../../src/games/quiz/common/quiz-file.ts';
import type { UpdateStatePayload } from '../../../src/games/quiz/common/state.ts';
import { quiz } from './quiz.ts';
import { type Guest, reachesAll, type Scenario, spread } from './scenario.ts';

const PLAYING_MS = 12_000;
const LOOKING_MS = 4000;

/**
 * Pytanie wbudowanego quizu, grane na stronie quizu; runda obejmuje też jego otwarcie.
 * `reads`: zdarzenia ekranu, który telefon doczytuje dopiero przy tym pytaniu.
 */
function inQuiz(
  type: string,
  reads: string[],
  play: (guests: readonly Guest[], command: (event: string) => void, questionId: string) => Promise<unknown>,
): Scenario {
  return {
    ...quiz,
    open(hall) {
      const { questions }: QuizFile = JSON.parse(
        readFileSync('public/quizzes/Zdjęcia i statki.json', 'utf8'),
      );
      // The hall must get the filtered questions before the quiz is opened, because the round
      // starts question 0 and expects it to be of this type.
      hall.play(questions.filter((question) => question.type === type));
      return quiz.open(hall);
    },
    async round({ host }, guests) {
      let questionId = '';
      host.emit('admin_start_question', 0);
      // The test also stores the question's id as a side effect. It is filled in by the time
      // `play` runs, since a matching state has then reached all guests.
      const lastPhone = await reachesAll(guests, 'update_state', ({ activeQuestion }: UpdateStatePayload) => {
        questionId = activeQuestion?.id ?? '';
        return activeQuestion?.type === type;
      });
      for (const { socket } of guests) {
        for (const event of reads) socket.emit('page_reads', event);
        // Games with nothing extra to read skip this request, so they are not charged for a state
        // they would not fetch.
        if (reads.length) socket.emit('request_state');
      }
      await play(guests, (event) => host.emit(event), questionId);
      await wait(LOOKING_MS);
      return lastPhone;
    },
  };
}

/**
 * Shots walk over an 8×8 board: guest 10 hits row 2, column 1, and guest 64 starts again at row 0,
 * column 0.
 */
export const statki = inQuiz('SHIPS', ['ships_game_update'], (guests, _, questionId) =>
  spread(guests, PLAYING_MS, ({ socket, number }) =>
    socket.emit('ships_shot', { questionId, row: number % 8, col: Math.floor(number / 8) % 8 }),
  ),
);

export const mistrzostwa = inQuiz('HNC', [], async (guests, command) => {
  command('hnc_start_match');
  // Votes wait until the voting phase has reached all phones.
  await reachesAll(guests, 'hnc_state', ({ phase }: HncState) => phase === 'voting');
  // Guests 0, 3, 6 and so on vote B, the others A, so about a third choose B.
  await spread(guests, PLAYING_MS, ({ socket, number }) =>
    socket.emit('hnc_vote', { side: number % 3 ? 'A' : 'B' }),
  );
});

export const wyborczy = inQuiz('WYBORCZY', ['wyborczy_state', 'wyborczy_timer'], async (guests, command) => {
  for (const { socket } of guests) socket.emit('wyborczy_join_voters');
  await wait(1000);
  command('wyborczy_admin_next');
  await reachesAll(guests, 'wyborczy_state');
  // Ratings run from 1 to 10 and repeat every ten guests.
  await spread(guests, PLAYING_MS, ({ socket, number }) =>
    socket.emit('wyborczy_vote', { rating: 1 + (number % 10) }),
  );
});
