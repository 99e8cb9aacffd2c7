/*
 * Imitates the phone page of the quiz: joining, the requests it makes during silence, and one
 * question from start to correct answer. `join` leaves listeners on the socket that keep working
 * throughout `round`, so the cost of a round includes the states fetched after a quiet spell. The
 * games in `quiz-games.ts` reuse the page and the joining.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { PHONE_PAGE } from '../../../src/games/quiz/common/phone-state.ts';
import { isQuestionScene, type UpdateStatePayload } from '../../../src/games/quiz/common/state.ts';
import { next, nick } from '../hall.ts';
import { reachesAll, type Scenario, spread } from './scenario.ts';

/** Po tylu milisekundach ciszy w pytaniu strona sama prosi o stan. */
const QUIET_MS = 3000;
/** Te wiadomości też przerywają ciszę. */
const GAME_NEWS = ['ships_game_update', 'hnc_state', 'wyborczy_state', 'wyborczy_timer'];
const ANSWERING_MS = 12_000;
const LOOKING_MS = 4000;

export const quiz: Scenario = {
  page: PHONE_PAGE,

  // `void` drops the socket returned by `emit`, as `open` promises no value.
  open: ({ host }) => void host.emit('screen_switch', { mode: 'quiz' }),

  join({ socket, number }) {
    let quiet: NodeJS.Timeout | undefined;
    let inQuestion = false;
    // Each message restarts the countdown. Outside a question the timer is just cleared. `unref`
    // keeps a pending one from holding the process open.
    function heard() {
      clearTimeout(quiet);
      if (inQuestion) quiet = setTimeout(() => socket.emit('request_state'), QUIET_MS).unref();
    }
    socket.on('update_state', ({ type }: UpdateStatePayload) => {
      inQuestion = isQuestionScene(type);
      heard();
    });
    for (const event of GAME_NEWS) socket.on(event, heard);
    socket.emit('request_state');
    socket.emit('register_player', nick(number));
    socket.emit('request_state');
    return next(socket, 'player_score_update');
  },

  async round({ host }, guests) {
    const scene = (fits: (state: UpdateStatePayload) => boolean) => reachesAll(guests, 'update_state', fits);
    host.emit('admin_start_question', 0);
    const lastPhone = await scene(({ type }) => type === 'GAME');
    // Listening for the statistics starts together with the answers, so an end that comes before
    // the last answer is not missed.
    await Promise.all([
      spread(guests, ANSWERING_MS, ({ socket, number }) =>
        socket.emit('send_answer', { index: number % 4, team: null, about: 'pytanie-0' }, 1, () => {}),
      ),
      scene(({ type }) => type === 'GAME_STATS'),
    ]);
    await wait(LOOKING_MS);
    host.emit('admin_show_correct');
    await scene(({ showCorrect }) => showCorrect);
    await wait(LOOKING_MS);
    return lastPhone;
  },
};
