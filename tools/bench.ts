/**
 * Pełna sala na jednym laptopie: 500 telefonów odpowiada w ciągu sekundy, pytanie za pytaniem.
 * Obok to samo na gołym `socket.io`, które wysyła wiadomości tej samej wielkości, ale nic nie liczy.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { io, type Socket } from 'socket.io-client';
import { runPhones } from './bench/phones.ts';
import { bareServer, programServer } from './bench/servers.ts';

const PHONES = 500;
/** Każdy telefon ma własny procesor; tu muszą się podzielić. */
const PROCESSES = 5;
const ROUNDS = 12;
const QUIET_MS = 250;

interface Round {
  answeredAt: number;
  heldAt: number;
}
interface Load {
  stallMs: number;
  heapMb: number;
}

const roles: Record<string, () => unknown> = {
  phones: runPhones,
  program: programServer,
  bare: bareServer,
};

// Serwery i telefony to ten sam plik, uruchomiony z nazwą roli.
const role = roles[process.argv[1] ?? ''];
if (role) {
  process.once('disconnect', () => process.exit());
  role();
} else {
  await compare();
}

async function compare() {
  const dataDir = mkdtempSync(join(tmpdir(), 'tramvela-bench-'));
  mkdirSync(join(dataDir, 'quizzes'));
  writeFileSync(join(dataDir, 'quizzes', 'sala.json'), JSON.stringify({ questions: longQuiz() }));
  try {
    const program = await party('program', { dataDir });
    const bare = await party('bare', { state: program.state });
    const size = Math.round(JSON.stringify(program.state).length / 1024);
    console.log(`\n${PHONES} telefonów, ${ROUNDS} pytań, stan ${size} kB, dwa panele\n`);
    console.table(sideBySide(program.figures, bare.figures));
  } finally {
    rmSync(dataDir, { recursive: true, force: true });
  }
}

function sideBySide(program: Record<string, number>, bare: Record<string, number>) {
  return Object.fromEntries(
    Object.entries(program).map(([figure, value]) => {
      const other = bare[figure] ?? 0;
      const times = other ? Number((value / other).toFixed(2)) : '';
      return [figure, { 'Tramvela Quiz': value, 'goły socket.io': other, razy: times }];
    }),
  );
}

async function party(kind: 'program' | 'bare', options: object) {
  const server = start(kind, options, ['--expose-gc']);
  const { port } = await heard<{ port: number }>(server);
  const url = `http://127.0.0.1:${port}`;
  const panels = await Promise.all([openPanel(url), openPanel(url)]);
  const [host] = panels;
  let state = {};
  host.on('update_state', (next: object) => {
    state = next;
  });
  host.emit('admin_load_quiz', 'sala.json');

  const empty = await load(server);
  const begun = Date.now();
  const phones = Array.from({ length: PROCESSES }, (_, group) =>
    start('phones', { url, group, count: PHONES / PROCESSES }),
  );
  await Promise.all(phones.map((group) => heard(group)));
  const joined = Date.now() - begun;
  const joining = await load(server);

  const delays: number[] = [];
  const loads: Load[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const ended = phones.map((group) => heard<Round>(group));
    host.emit('admin_start_question', round);
    const groups = await Promise.all(ended);
    const lastAnswer = Math.max(...groups.map(({ answeredAt }) => answeredAt));
    delays.push(Math.max(...groups.map(({ heldAt }) => heldAt)) - lastAnswer - QUIET_MS);
    loads.push(await load(server));
  }
  const [warm, last] = [loads[2], loads.at(-1)];
  for (const panel of panels) panel.disconnect();
  for (const child of [...phones, server]) child.kill();
  return {
    state,
    figures: {
      'wszyscy dołączyli (ms)': joined,
      'pętla stała przy dołączaniu (ms)': Math.round(joining.stallMs),
      'stan u wszystkich: mediana (ms)': Math.round(delays.sort((a, b) => a - b)[ROUNDS / 2] ?? 0),
      'stan u wszystkich: najgorzej (ms)': Math.round(delays.at(-1) ?? 0),
      'pętla stała w pytaniach (ms)': Math.round(Math.max(...loads.map(({ stallMs }) => stallMs))),
      'pamięć bez gości (MB)': Math.round(empty.heapMb),
      'pamięć po 3 pytaniach (MB)': Math.round(warm?.heapMb ?? 0),
      'pamięć na koniec (MB)': Math.round(last?.heapMb ?? 0),
    },
  };
}

function start(kind: string, options: object, flags: string[] = []): ChildProcess {
  const child = spawn(process.execPath, [...flags, ...process.execArgv, kind], {
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  });
  child.send(options);
  return child;
}

function heard<T>(child: ChildProcess): Promise<T> {
  return new Promise((done, failed) => {
    const ended = () => failed(new Error(`Proces skończył się za wcześnie: ${child.spawnargs.at(-1)}`));
    child.once('exit', ended);
    child.once('message', (message) => {
      child.off('exit', ended);
      done(message as T);
    });
  });
}

function load(server: ChildProcess): Promise<Load> {
  const answer = heard<Load>(server);
  server.send('load');
  return answer;
}

function openPanel(url: string): Promise<Socket> {
  const socket = io(url, { transports: ['websocket'], forceNew: true });
  socket.emit('admin_login', {});
  return new Promise((done) => socket.once('connect', () => done(socket)));
}

function longQuiz() {
  return Array.from({ length: 30 }, (_, number) => ({
    id: `pytanie-${number}`,
    type: number % 3 === 2 ? 'VOTE' : 'QUIZ',
    question: `Pytanie numer ${number + 1}: który z tych lampionów wisiał nad parkietem najdłużej tego wieczoru?`,
    time: 30,
    answers: ['Ten przy samym wejściu', 'Ten nad stołem z tortem', 'Ten przy zespole', 'Żaden z nich'],
    media: `/uploads/lampion-${number}.jpg`,
    image: `/uploads/lampion-${number}.jpg`,
    imageSmall: `/uploads/lampion-${number}-small.jpg`,
    correct: number % 4,
  }));
}
