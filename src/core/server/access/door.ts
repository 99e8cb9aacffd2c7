import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import type { Server as SafeServer } from 'node:https';
import type { Socket } from 'node:net';
import type { GameIo } from '../core.ts';
import { guestAddress, ownAddress } from './guest-address.ts';
import { createTurns, type Turns } from './turns.ts';
import { boundWaiting } from './waiting.ts';

/**
 * Telefon otwiera kilka łączy, a po przerwie w Wi-Fi ma jeszcze martwe; za jednym routerem bywa cała sala.
 * Starszy Mac daje programowi 10 240 plików, razem z łączami.
 */
export const LINES = { anAddress: 2500, inAll: 8000 };
/** Przeglądarka czeka na odpowiedź, zanim poprosi znowu tym samym łączem. */
const MOST_UNANSWERED = 5;
const LONGEST_PATH = 4000;

/** To, co dzieje się już po oddaniu wątku: powitanie HTTPS i dalszy ciąg żądania. */
const LATER_MS = { greeting: 10, request: 2 };

interface Guest {
  turns: Turns;
  lines: number;
}

/**
 * Stoi przed wszystkim, co przychodzi z sieci, na obu portach. Jeden telefon ze skryptem nie zajmie gry reszcie
 * sali: jego adres dostaje wątek na zmianę z innymi, a to, czego żadna przeglądarka nie robi, kończy łącze.
 */
export function openDoor(http: Server, https: SafeServer | null, io: GameIo): void {
  const watch = boundWaiting(io);
  const guests = new Map<string, Guest>();
  const lines = new Map<Socket, Guest>();
  /** Łącza, którymi jeszcze o nic nie poproszono; ustępują pierwsze, od najstarszego. */
  const silent = new Set<Socket>();

  /** Laptop prowadzi imprezę, więc jego adres nie czeka na swoją kolej. */
  function guestAt(address: string): Guest | undefined {
    if (!address) return undefined;
    const known = guests.get(address) ?? { turns: createTurns(), lines: 0 };
    guests.set(address, known);
    return known;
  }

  function forget(line: Socket) {
    const guest = lines.get(line);
    if (guest) guest.lines--;
    lines.delete(line);
    silent.delete(line);
  }

  function letIn(line: Socket, guest: Guest) {
    lines.set(line, guest);
    silent.add(line);
    guest.lines++;
    line.once('close', () => forget(line));
    const isGreedy = guest.lines > LINES.anAddress;
    if (!isGreedy && lines.size <= LINES.inAll) return;
    for (const oldest of silent) {
      if (isGreedy && lines.get(oldest) !== guest) continue;
      forget(oldest);
      oldest.destroy();
      return;
    }
  }

  for (const server of [http, https]) {
    if (!server) continue;
    standBefore(server, 'connection', (enter, line: Socket) => {
      const guest = guestAt(ownAddress(line.remoteAddress));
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
        enter();
      });
    });

    /** Żądania, które czekają, aż to łącze dostanie poprzednią odpowiedź. */
    const unanswered = new WeakMap<Socket, (() => void)[]>();
    standBefore(server, 'request', (serve, req: IncomingMessage, res: ServerResponse) => {
      const { socket } = req;
      if (socket.destroyed) return;
      const address = guestAddress(socket.remoteAddress, req.headers);
      const guest = guestAt(address);
      silent.delete(bareLine(socket));
      guest?.turns.owe(LATER_MS.request);
      const earlier = unanswered.get(socket);
      const waiting = earlier ?? [];
      function answer() {
        res.once('close', () => {
          const next = waiting.shift();
          if (!next) unanswered.delete(socket);
          else if (!socket.destroyed) next();
        });
        if (guest) watch(res, address);
        if ((req.url ?? '').length > LONGEST_PATH) res.writeHead(414).end();
        else serve();
      }
      if (!earlier) {
        unanswered.set(socket, waiting);
        // Łącza z tunelu nie czekały na swoją kolej, gdy ktoś z nich czytał, a te z sali już tak.
        if (guest && !ownAddress(socket.remoteAddress)) guest.turns.take(() => socket.destroyed || answer());
        else answer();
      } else if (waiting.push(answer) > MOST_UNANSWERED) socket.destroy();
    });
    standBefore(server, 'upgrade', (serve, { url = '' }: IncomingMessage, line: Socket) => {
      silent.delete(bareLine(line));
      if (url.startsWith('/socket.io/') && !unanswered.has(line)) serve();
      else line.destroy();
    });
  }
  https?.on('secureConnection', (line) => {
    const guest = guestAt(ownAddress(line.remoteAddress));
    if (guest) takeTurns(line, guest.turns);
  });
  // W jednym kawałku mieszczą się dwie setki próśb, a odpowiedź na niejedną trwa milisekundę.
  io.on('connection', (socket) => {
    const guest = guestAt(guestAddress(socket.conn.remoteAddress, socket.handshake.headers));
    if (guest) socket.use((_event, next) => guest.turns.take(next));
  });
}

/** Łącze HTTPS stoi na zwykłym, które wpuściły drzwi. */
const bareLine = (line: Socket): Socket => (line as { _parent?: Socket })._parent ?? line;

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
