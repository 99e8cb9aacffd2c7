import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, vi } from 'vitest';
import type { SendAnswerPayload } from '../src/games/quiz/common/events.ts';
import type { UpdateStatePayload } from '../src/games/quiz/common/state.ts';
import { PATIENCE } from './patience.ts';
import { next, startTestServer, type TestServer, type TestSocket } from './server.ts';

type State = Partial<UpdateStatePayload>;

/** Serwer z otwartym panelem gospodarza; zamyka się razem z testem. */
export async function startQuizParty({ quietMs = 20 } = {}) {
  const server = await startTestServer({ env: { TRAMVELA_BROADCAST_DEBOUNCE_MS: `${quietMs}` } });
  onTestFinished(() => server.close());
  const host = await server.host();
  /** Ostatni stan, który dostał panel. */
  let seen: State | undefined;
  host.on('update_state', (state) => {
    seen = state;
  });
  host.emit('admin_login', { isComputer: true });
  await next(host, 'admin_from_computer_confirmed');

  function play(name: string, quiz: unknown) {
    writeFileSync(join(server.dataDir, 'quizzes', `${name}.json`), JSON.stringify(quiz));
    host.emit('admin_load_quiz', `${name}.json`);
    return next(host, 'quiz_loaded');
  }

  async function hostSees(fits: (state: State) => boolean) {
    return (seen && fits(seen) ? seen : await next(host, 'update_state', fits)) as UpdateStatePayload;
  }

  function open(index: number) {
    host.emit('admin_start_question', index);
    return hostSees((state) => state.activeQuestionIndex === index && state.type === 'GAME');
  }

  return { server, host, play, hostSees, open, phone: (nick: string) => phone(server, nick) };
}

/** Po tym serwer obsłużył wszystko, co strona wysłała, a ona ma wszystko, co wysłał jej. */
export async function caughtUp(socket: TestSocket): Promise<void> {
  socket.emit('kolvator_volume_request');
  await next(socket, 'kolvator_volume_sync');
}

/** Zegary serwera, które test odpala sam, zamiast czekać minutę. */
export function watchTimers() {
  const armed = vi.spyOn(globalThis, 'setTimeout');
  const cancelled = vi.spyOn(globalThis, 'clearTimeout');
  onTestFinished(() => void vi.restoreAllMocks());
  const running = (ms: number) =>
    armed.mock.calls
      .map(([run, delay], place) => ({ run, delay, timer: armed.mock.results[place]?.value }))
      .filter(({ delay, timer }) => delay === ms && !cancelled.mock.calls.some(([one]) => one === timer));
  return {
    running,
    fire(ms: number) {
      expect(running(ms)).not.toEqual([]);
      for (const { run, timer } of running(ms)) {
        clearTimeout(timer);
        run();
      }
    },
  };
}

export interface Phone {
  socket: TestSocket;
  /** To, co telefon pokazuje jako swój wynik. */
  score(): Promise<number>;
  answer(given: SendAnswerPayload): void;
  /** Telefon traci sieć, a serwer już to zauważył. */
  leaves(): Promise<void>;
  /** Telefon zasypia i wraca z nowym połączeniem. */
  sleeps(): Promise<void>;
  /** Strona otwarta od nowa, zanim serwer zauważył, że stara zniknęła. */
  reloads(): Promise<void>;
}

async function phone(server: TestServer, nick: string): Promise<Phone> {
  let shown = -1;
  async function sitDown() {
    const socket = await server.guest();
    socket.on('player_score_update', ({ score }) => {
      shown = score;
    });
    socket.emit('player_device', `telefon-${nick.toLowerCase()}`);
    socket.emit('register_player', nick);
    await next(socket, 'player_score_update');
    return socket;
  }
  const one: Phone = {
    socket: await sitDown(),
    score: () => caughtUp(one.socket).then(() => shown),
    answer: (given) => one.socket.emit('send_answer', given),
    async leaves() {
      const id = one.socket.id ?? '';
      const watcher = await server.guest();
      one.socket.disconnect();
      await vi.waitFor(async () => {
        watcher.emit('request_state');
        expect(Object.keys((await next(watcher, 'update_state')).eliminatedMap ?? {})).not.toContain(id);
      }, PATIENCE);
      watcher.disconnect();
    },
    async sleeps() {
      await one.leaves();
      one.socket = await sitDown();
    },
    async reloads() {
      const closed = new Promise((done) => one.socket.once('disconnect', done));
      const fresh = await sitDown();
      // Po takim powodzie stara karta nie łączy się sama, więc dwie karty nie wyrzucają się bez końca.
      expect(await closed).toBe('io server disconnect');
      one.socket = fresh;
    },
  };
  return one;
}

export const scores = (phones: readonly Phone[]) => Promise.all(phones.map((one) => one.score()));
