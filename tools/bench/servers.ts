import { createServer } from 'node:http';
import { createRequire } from 'node:module';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { afterQuiet, atMostEvery } from '../../src/core/server/broadcast.ts';
import { SMALL_MESSAGE_GAP_MS } from '../../src/games/quiz/server/small-messages.ts';
import { HOST_GAP_MS } from '../../src/games/quiz/server/state-message.ts';

const load = createRequire(join(process.cwd(), 'build', 'server', 'main.js'));

/** Tyle i tak czeka sam pomiar. */
const RESOLUTION_MS = 5;

export interface Load {
  stallMs: number;
  heapMb: number;
  /** Najwięcej, ile cały proces zajął od startu. */
  peakMb: number;
}

function heapAfterCleaning(): number {
  globalThis.gc?.();
  return process.memoryUsage().heapUsed / 2 ** 20;
}

/**
 * Mówi, jak długo najdłużej stała pętla zdarzeń i ile pamięci zostaje po sprzątaniu.
 * `toolsMb` zajął Node i Vite, który czyta ten plik: wliczone, zbliżałyby oba serwery do siebie.
 */
function answerAboutLoad(toolsMb: number) {
  const delay = monitorEventLoopDelay({ resolution: RESOLUTION_MS });
  delay.enable();
  process.on('message', (message) => {
    if (message !== 'load') return;
    const stallMs = delay.max / 1e6 - RESOLUTION_MS;
    const heapMb = heapAfterCleaning() - toolsMb;
    // Sprzątanie na życzenie też zatrzymuje pętlę, ale nie przez gości. Następne pytanie czeka na odpowiedź,
    // więc jego rozesłanie trafia już do nowego pomiaru.
    setTimeout(() => {
      delay.reset();
      setTimeout(
        () => process.send?.({ stallMs, heapMb, peakMb: process.resourceUsage().maxRSS / 1024 }),
        3 * RESOLUTION_MS,
      );
    }, 3 * RESOLUTION_MS);
  });
}

/** Zbudowany program, ten sam, który stoi na imprezie. */
export function programServer() {
  process.once('message', async ({ dataDir }: { dataDir: string }) => {
    const toolsMb = heapAfterCleaning();
    const { createGameServer } = load('./game-server.js') as typeof import('../../src/game-server.ts');
    const server = createGameServer({
      env: { TRAMVELA_APP_PATH: process.cwd(), TRAMVELA_DATA_DIR: dataDir, TMPDIR: dataDir },
      port: 0,
      httpsPort: 0,
    });
    await server.doListen();
    answerAboutLoad(toolsMb);
    process.send?.(await server.listening());
  });
}

interface FullState {
  playerNicks: string[];
  eliminatedMap: Record<string, boolean>;
}

/** Ten sam ruch bez gry: treść wiadomości jest stała, zmienia się tylko numer pytania. */
export function bareServer() {
  process.once('message', ({ state }: { state: FullState }) => {
    const toolsMb = heapAfterCleaning();
    const { Server } = load('socket.io') as typeof import('socket.io');
    const { playerNicks: _, ...phoneState } = state;
    // Przy dołączaniu stan rośnie z każdym gościem, więc średnio ma ich połowę.
    const half = Object.entries(state.eliminatedMap).filter((_, place) => place % 2 === 0);
    const greeting = { ...phoneState, eliminatedMap: Object.fromEntries(half) };
    const http = createServer();
    const io = new Server(http);
    let scene = { type: 'INTRO', activeQuestionIndex: -1 };
    const small = atMostEvery(SMALL_MESSAGE_GAP_MS, () => {
      io.emit('stats_update', { A: 1, B: 2, C: 3, D: 4, E: 5 });
      io.emit('update_team_scores', { A: { name: '', score: 0 }, B: { name: '', score: 0 } });
    });
    const count = atMostEvery(SMALL_MESSAGE_GAP_MS, () => io.emit('users_count', io.engine.clientsCount));
    const panels = atMostEvery(HOST_GAP_MS, () =>
      io.to('admin_room').emit('update_state', { ...state, ...scene }),
    );
    const toPhones = () => io.except('admin_room').emit('update_state', { ...phoneState, ...scene });
    const result = afterQuiet(250, () => {
      scene = { ...scene, type: 'GAME_STATS' };
      toPhones();
    });
    io.on('connection', (socket) => {
      const greet = () => socket.emit('update_state', { ...greeting, ...scene });
      greet();
      socket.on('admin_login', () => socket.join('admin_room'));
      socket.on('admin_start_question', (activeQuestionIndex: number) => {
        scene = { type: 'GAME', activeQuestionIndex };
        panels.request();
        toPhones();
      });
      socket.on('register_player', () => {
        count.request();
        socket.emit('player_score_update', { score: 0, correctCount: 0 });
        greet();
      });
      socket.on('send_answer', () => {
        small.request();
        socket.emit('player_score_update', { score: 100, correctCount: 1 });
        panels.request();
        result.request();
      });
    });
    http.listen(0, () => {
      answerAboutLoad(toolsMb);
      process.send?.({ port: (http.address() as AddressInfo).port });
    });
  });
}
