import { expect, test, vi } from 'vitest';
import type { ServerToPage } from '../src/core/common/events.ts';
import { BLINK_MS } from '../src/core/server/attendance.ts';
import { PATIENCE } from './patience.ts';
import { caughtUp, startQuizParty, watchTimers } from './quiz-party.ts';
import type { TestServer, TestSocket } from './server.ts';

type Latest = { [Event in keyof ServerToPage]?: Parameters<ServerToPage[Event]>[0] };

interface Hall {
  server: TestServer;
  host: TestSocket;
  /** Ostatnia wiadomość każdego rodzaju, którą dostał prowadzący. */
  last: Latest;
}

/** Gra, w której runda kończy się sama, gdy odpowie ostatni, na kogo czeka. */
interface Game {
  name: string;
  /** Gość siada do gry, a po przerwie do niej wraca. */
  arrive(hall: Hall, name: string): Promise<TestSocket>;
  /** Zabiera gościowi możność odpowiedzi, zanim ruszy runda. */
  bench(hall: Hall, others: TestSocket[], guest: TestSocket): Promise<unknown>;
  open(hall: Hall): Promise<unknown>;
  answer(guest: TestSocket, hall: Hall): unknown;
  isOver(last: Latest): boolean | undefined;
}

const soon = (look: () => unknown) => expect.poll(look, PATIENCE);

const photos = ['a', 'b', 'c', 'd'].map((name) => ({ url: `/uploads/${name}.jpg`, desc: name, label: name }));
const ships = [{ row: 0, col: 0, size: 3, vertical: false }];
const QUESTIONS = [
  { type: 'QUIZ', question: 'Tak czy nie?', answers: ['Tak', 'Nie'], correct: 0 },
  { id: 'morze', type: 'SHIPS', question: 'Ognia!', boardSize: 6, ships },
  { type: 'HNC', question: 'Mistrz', time: 200, photos },
  { type: 'WYBORCZY', question: 'Oceń', time: 200, photos },
];

/** Pytanie quizu; kto nie wybrał drużyny, ten w grze drużynowej nie odpowiada. */
const question = (
  name: string,
  index: number,
  game: Pick<Game, 'answer' | 'isOver'> & Partial<Game>,
): Game => ({
  name,
  async arrive({ server }, nick) {
    const phone = await server.guest();
    await caughtUp(phone.emit('player_device', nick).emit('register_player', nick));
    return phone;
  },
  async bench({ host }, others) {
    await caughtUp(host.emit('admin_set_teams', { teamA: 'Lampy', teamB: 'Tort' }));
    for (const phone of others) await caughtUp(phone.emit('player_join_team', 'A'));
  },
  async open({ host, last }) {
    host.emit('admin_start_question', index);
    await soon(() => last.update_state?.activeQuestionIndex).toBe(index);
  },
  ...game,
});

const GAMES: Game[] = [
  question('pytanie quizu', 0, {
    answer: (phone) => phone.emit('send_answer', { index: 0 }),
    isOver: ({ update_state: game }) => game?.type === 'GAME_STATS',
  }),
  question('statki', 1, {
    answer: (phone) => phone.emit('ships_shot', { questionId: 'morze', row: 5, col: 5 }),
    isOver: ({ update_state: game }) => game?.showStats,
  }),
  question('mistrzostwa zdjęć', 2, {
    async open({ host, last }) {
      host.emit('admin_start_question', 2).emit('hnc_start_match');
      await soon(() => last.hnc_state?.phase).toBe('voting');
    },
    answer: (phone) => phone.emit('hnc_vote', { side: 'A' }),
    isOver: ({ hnc_state: game }) => game?.phase === 'match_result',
  }),
  question('ocena zdjęć', 3, {
    async open({ host, last }) {
      host.emit('admin_start_question', 3).emit('wyborczy_admin_next');
      await soon(() => last.wyborczy_state?.phase).toBe('voting');
    },
    answer: (phone) => phone.emit('wyborczy_vote', { stars: 7 }),
    isOver: (last) => 'wyborczy_all_voted' in last,
  }),
];

/** Bez pytania o stan zmiana sprzed chwili czekałaby na następne. */
const stateOf = (host: TestSocket) => caughtUp(host.emit('request_state'));

async function openHall(game: Game) {
  const { server, host, play } = await startQuizParty();
  const last: Latest = {};
  host.onAny((event, payload) => Object.assign(last, { [event]: payload }));
  await play('pytania', { disableTimePoints: true, questions: QUESTIONS });
  const hall = { server, host, last };
  const guests = { ala: await game.arrive(hall, 'Ala'), bob: await game.arrive(hall, 'Bob') };
  const celina = await game.arrive(hall, 'Celina');
  return {
    hall,
    guests,
    celina,
    async answer(...phones: TestSocket[]) {
      for (const phone of phones) {
        game.answer(phone, hall);
        await caughtUp(phone);
      }
      await stateOf(host);
    },
    isOver: () => game.isOver(last) ?? false,
  };
}

/** Gość traci sieć, a serwer już to zauważył. */
async function leaves(guest: TestSocket, timers: ReturnType<typeof watchTimers>) {
  guest.disconnect();
  await vi.waitFor(() => expect(timers.running(BLINK_MS)).not.toEqual([]), PATIENCE);
}

test.each(GAMES)('$name: runda czeka na telefon, który zniknął na chwilę', async (game) => {
  const { hall, guests, celina, answer, isOver } = await openHall(game);
  const timers = watchTimers();
  await game.open(hall);
  await leaves(celina, timers);
  await answer(guests.ala, guests.bob);
  expect(isOver()).toBe(false);
  await answer(await game.arrive(hall, 'Celina'));
  await soon(isOver).toBe(true);
});

test.each(GAMES)('$name: kto poszedł do domu, nikogo nie wstrzymuje', async (game) => {
  const { hall, guests, celina, answer, isOver } = await openHall(game);
  const timers = watchTimers();
  await game.open(hall);
  await answer(guests.ala, guests.bob);
  await leaves(celina, timers);
  await stateOf(hall.host);
  expect(isOver()).toBe(false);
  timers.fire(BLINK_MS);
  await soon(isOver).toBe(true);
});

test.each(GAMES)('$name: kto nie może odpowiedzieć, nikogo nie wstrzymuje', async (game) => {
  const { hall, guests, celina, answer, isOver } = await openHall(game);
  const others = Object.values(guests);
  await game.bench(hall, others, celina);
  await game.open(hall);
  await answer(...others);
  await soon(isOver).toBe(true);
});
