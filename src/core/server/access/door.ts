import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import type { Server as SafeServer } from 'node:https';
import type { Socket } from 'node:net';
import type { GameIo } from '../core.ts';
import { ownAddress } from './guest-address.ts';
import { createTurns, type Turns } from './turns.ts';

/** Telefon otwiera kilka łączy, a po przerwie w Wi-Fi ma jeszcze martwe; za jednym routerem bywa cała sala. */
export const LINES = { anAddress: 2500 };
/** Przeglądarka czeka na odpowiedź, zanim poprosi znowu tym samym łączem. */
const MOST_UNANSWERED = 5;
const LONGEST_PATH = 4000;

/** To, co dzieje się już po oddaniu wątku: powitanie HTTPS i dalszy ciąg żądania. */
const LATER_MS = { greeting: 10, request: 2 };

interface Guest {
  turns: Turns;
  lines: Set<Socket>;
  /** Łącza, którymi jeszcze o nic nie poproszono; ustępują pierwsze. */
  silent: Set<Socket>;
}

/**
 * Stoi przed wszystkim, co przychodzi z sieci, na obu portach. Jeden telefon ze skryptem nie zajmie gry reszcie
 * sali: jego adres dostaje wątek na zmianę z innymi, a to, czego żadna przeglądarka nie robi, kończy łącze.
 */
export function openDoor(http: Server, https: SafeServer | null, io: GameIo): void {
  const guests = new Map<string, Guest>();
  /** Laptop i tunel dzielą adres, więc ich nie ma: laptop prowadzi imprezę. */
  function guestOf({ remoteAddress }: Pick<Socket, 'remoteAddress'>): Guest | undefined {
    const address = ownAddress(remoteAddress);
    if (!address) return undefined;
    const known = guests.get(address) ?? { turns: createTurns(), lines: new Set(), silent: new Set() };
    guests.set(address, known);
    return known;
  }

  function letIn(line: Socket, { lines, silent }: Guest) {
    lines.add(line);
    silent.add(line);
    line.once('close', () => {
      lines.delete(line);
      silent.delete(line);
    });
    const [oldest = line] = silent;
    if (lines.size > LINES.anAddress) oldest.destroy();
  }

  for (const server of [http, https]) {
    if (!server) continue;
    standBefore(server, 'connection', (enter, line: Socket) => {
      const guest = guestOf(line);
      if (!guest) return enter();
      letIn(line, guest);
      if (server === http) {
        enter();
        takeTurns(line, guest.turns);
        return;
      }
      line.on('error', () => line.destroy());
      guest.turns.take(() => {
        if (line.destroyed) return;
        guest.turns.owe(LATER_MS.greeting);
        guest.silent.delete(line);
        enter();
      });
    });

    /** Żądania, które czekają, aż to łącze dostanie poprzednią odpowiedź. */
    const unanswered = new WeakMap<Socket, (() => void)[]>();
    standBefore(server, 'request', (serve, req: IncomingMessage, res: ServerResponse) => {
      const { socket } = req;
      if (socket.destroyed) return;
      const guest = guestOf(socket);
      guest?.silent.delete(socket);
      guest?.turns.owe(LATER_MS.request);
      const earlier = unanswered.get(socket);
      const waiting = earlier ?? [];
      function answer() {
        res.once('close', () => {
          const next = waiting.shift();
          if (!next) unanswered.delete(socket);
          else if (!socket.destroyed) next();
        });
        if ((req.url ?? '').length > LONGEST_PATH) res.writeHead(414).end();
        else serve();
      }
      if (!earlier) {
        unanswered.set(socket, waiting);
        answer();
      } else if (waiting.push(answer) > MOST_UNANSWERED) socket.destroy();
    });
    standBefore(server, 'upgrade', (serve, { url = '' }: IncomingMessage, line: Socket) => {
      guestOf(line)?.silent.delete(line);
      if (url.startsWith('/socket.io/') && !unanswered.has(line)) serve();
      else line.destroy();
    });
  }
  https?.on('secureConnection', (line) => {
    const guest = guestOf(line);
    if (guest) takeTurns(line, guest.turns);
  });
  // W jednym kawałku mieszczą się dwie setki próśb, a odpowiedź na niejedną trwa milisekundę.
  io.on('connection', (socket) => {
    const guest = guestOf(socket.conn);
    if (guest) socket.use((_event, next) => guest.turns.take(next));
  });
}

/** Dotychczasowi słuchacze zdarzenia dostają je dopiero wtedy, gdy ich zawoła `guard`. */
function standBefore<Given extends unknown[]>(
  server: Server | SafeServer,
  event: string,
  guard: (pass: () => void, ...given: Given) => void,
): void {
  const behind = server.listeners(event);
  server.removeAllListeners(event);
  server.on(event, (...given) => {
    const pass = () => {
      for (const listener of behind) Reflect.apply(listener, server, given);
    };
    guard(pass, ...(given as Given));
  });
}

/** Kawałek, w którym zmieści się niewiele żądań albo wiadomości naraz. */
const PIECE_BYTES = 8192;

/** Co przyszło łączem, czeka na swoją kolej, a do tego czasu nikt z niego dalej nie czyta. */
function takeTurns(line: Socket, turns: Turns): void {
  // Bez tego Node czyta żądania poza strumieniem łącza.
  const noop = () => {};
  line.on('data', noop).off('data', noop);
  const push = line.push.bind(line);
  const take = (piece: Buffer | null) => turns.take(() => line.destroyed || push(piece));
  line.push = (data: Buffer | null) => {
    if (!data) take(data);
    else for (let at = 0; at < data.length; at += PIECE_BYTES) take(data.subarray(at, at + PIECE_BYTES));
    return false;
  };
}
