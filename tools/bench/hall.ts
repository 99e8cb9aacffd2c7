import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { io, type Socket } from 'socket.io-client';
import { heard, start } from './processes.ts';
import type { Load } from './servers.ts';

export type Hall = Awaited<ReturnType<typeof openHall>>;

/** Serwer w osobnym procesie, z pustym folderem danych, i panel gospodarza z wczytanym quizem. */
export async function openHall(
  role: 'program' | 'bare' = 'program',
  options: object = {},
  nodeOptions: string[] = [],
) {
  const dataDir = mkdtempSync(join(tmpdir(), 'tramvela-bench-'));
  process.once('exit', () => rmSync(dataDir, { recursive: true, force: true }));
  mkdirSync(join(dataDir, 'quizzes'));
  writeFileSync(join(dataDir, 'quizzes', 'sala.json'), JSON.stringify({ questions: longQuiz() }));
  const server = start(role, { dataDir, ...options }, nodeOptions);
  const { port } = await heard<{ port: number }>(server);
  const url = `http://127.0.0.1:${port}`;
  const sockets = new Set<Socket>();

  async function enter(event: string, payload: unknown, welcome: string, extraHeaders = {}) {
    const socket = io(url, { transports: ['websocket'], forceNew: true, extraHeaders });
    sockets.add(socket.once('disconnect', () => sockets.delete(socket)));
    await next(socket.emit(event, payload), welcome);
    return socket;
  }
  const openPanel = () => enter('admin_login', {}, 'update_state');
  const host = await openPanel();
  host.emit('admin_load_quiz', 'sala.json');

  return {
    url,
    dataDir,
    guestUrl: `http://gosc.test:${port}`,
    host,
    openPanel,
    play(questions: readonly unknown[]) {
      writeFileSync(join(dataDir, 'quizzes', 'gra.json'), JSON.stringify({ questions }));
      host.emit('admin_load_quiz', 'gra.json');
    },
    join: (nick: string) => enter('register_player', nick, 'player_score_update', { Host: 'gosc.test' }),
    load(): Promise<Load> {
      const answer = heard<Load>(server);
      server.send('load');
      return answer;
    },
    close() {
      for (const socket of sockets) socket.disconnect();
      server.kill();
    },
  };
}

export function next<T>(
  socket: Socket,
  event: string,
  fits: (payload: T) => boolean = () => true,
): Promise<T> {
  return new Promise((done, failed) => {
    const late = setTimeout(() => failed(new Error(`Nie przyszło zdarzenie ${event}`)), 30_000);
    socket.on(event, function listen(payload) {
      if (!fits(payload)) return;
      socket.off(event, listen);
      clearTimeout(late);
      done(payload);
    });
  });
}

const NAMES = ['Ania', 'Tomek', 'Ciocia Basia', 'Świadek', 'Grzegorz', 'Żaneta', 'Wujek Staszek', 'Kuba'];
export const nick = (number: number): string => `${NAMES[number % NAMES.length]} ${number}`;

export const QUESTIONS = 30;
const PICTURES = ['kot', 'pies', 'palac', 'owoce', 'serca', 'taniec', 'zupy'];

function longQuiz() {
  return Array.from({ length: QUESTIONS }, (_, number) => ({
    id: `pytanie-${number}`,
    type: number % 3 === 2 ? 'VOTE' : 'QUIZ',
    question: `Pytanie numer ${number + 1}: który z tych lampionów wisiał nad parkietem najdłużej tego wieczoru?`,
    time: 30,
    answers: ['Ten przy samym wejściu', 'Ten nad stołem z tortem', 'Ten przy zespole', 'Żaden z nich'],
    media: `/uploads/quiz-${PICTURES[number % PICTURES.length]}.webp`,
    image: `/uploads/quiz-${PICTURES[number % PICTURES.length]}.webp`,
    imageSmall: `/uploads/quiz-${PICTURES[number % PICTURES.length]}-thumb.webp`,
    correct: number % 4,
  }));
}
