/*
 * Plays one question of the tablet game with a full set of players while the remaining guests just
 * stay connected. `open` puts the game on the TV and opens the lobby, `join` lets the first guests
 * in as players, and `round` leads them from the question to the reveal. Guests are told apart by
 * number alone, so `join` and `round` must use the same limit.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { MAX_PLAYERS } from '../../../src/core/common/lobby.ts';
import { TABLET_PAGE } from '../../../src/games/milionerzy/common/join-code.ts';
import type { MilmPersonalState } from '../../../src/games/milionerzy/common/multi-view.ts';
import { next, nick } from '../hall.ts';
import { reachesAll, type Scenario, spread } from './scenario.ts';

const ANSWERING_MS = 10_000;
const LOOKING_MS = 3000;

/** Komplet graczy na tabletach; reszta sali tylko siedzi na `/gra`. */
export const milionerzy: Scenario = {
  page: TABLET_PAGE,

  async open({ host }) {
    host.emit('screen_switch', { mode: 'milionerzy' }).emit('register_milionerzy', { role: 'admin' });
    host.emit('milionerzy_load', { filename: 'milionerzy-demo.json' }).emit('milm_open');
    await next(host, 'milm_state');
  },

  join({ socket, number }) {
    socket.emit('milm_hello', {}).emit('ono_hello', {});
    if (number < MAX_PLAYERS) socket.emit('milm_join', { name: nick(number) });
    socket.emit('register_milionerzy', { role: 'player' });
    // Players and onlookers both count as joined once the game state reaches them.
    return next(socket, 'milionerzy_state');
  },

  async round({ host }, guests) {
    const players = guests.filter(({ number }) => number < MAX_PLAYERS);
    // Waits for the players only.
    const phase = (wanted: string) =>
      reachesAll<MilmPersonalState>(players, 'milm_me', (mine) => mine.phase === wanted);
    host.emit('milm_start').emit('milm_show_question').emit('milm_show_answers');
    const lastPhone = await phase('answers');
    // Answers come evenly over 10 seconds, and `number % 4` spreads them across the four options.
    await spread(players, ANSWERING_MS, ({ socket, number }) =>
      socket.emit('milm_answer', { index: number % 4 }),
    );
    host.emit('milm_reveal');
    await phase('reveal');
    await wait(LOOKING_MS);
    return lastPhone;
  },
};
