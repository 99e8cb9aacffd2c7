/*
 * Opens the hub on a live server with one guest connected and checks what reaches the rooms, what
 * is refused and what lands in the log. Each test hands its events and handlers to a shared
 * helper, which sends them in order and closes with one more event that makes the server hang up.
 * The disconnect tells the test that all earlier events have been taken in, so it can compare
 * calls without waiting.
 */
import { createServer } from 'node:http';
import { Server } from 'socket.io';
import { io as connect, type Socket } from 'socket.io-client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { listenLocally } from '../../../test/http.ts';
import { createOperatorRights } from './access/operator.ts';
import { createPairingLog } from './access/pairing-log.ts';
import type { GameIo } from './core.ts';
import { type EventFamily, openHub } from './hub.ts';

let io: GameIo;
let guest: Socket;

beforeEach(() => {
  // Keeps the output quiet and records it too, because several tests compare the exact calls.
  for (const level of ['log', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
});
afterEach(async () => {
  guest.disconnect();
  await io.close();
  vi.restoreAllMocks();
});

type Handlers = Record<string, (payload: unknown) => void | Promise<void>>;

/** Wysyła zdarzenia z telefonu gościa do pokoju z takimi obsługami; zwraca nazwy tych, którym odmówiono. */
async function guestSends(
  events: readonly (readonly [string, unknown?])[],
  handlers: Handlers,
  more: EventFamily = () => {},
) {
  const http = createServer();
  io = new Server(http);
  const room: EventFamily = (connection) => {
    // The cast lets tests register made-up event names that the typed contract does not know.
    const on = connection.on as (event: string, handler: Handlers[string]) => void;
    for (const [event, handler] of Object.entries(handlers)) on(event, handler);
    on('koniec', () => void connection.socket.disconnect());
  };
  // No key matches here, so the old key sent by the guest does not make it the host.
  const rights = createOperatorRights({ getAdminKey: () => '', adminKeyMatches: () => false });
  openHub(io, rights, createPairingLog({ TRAMVELA_DATA_DIR: 'dane' }), [room, more]);
  const port = await listenLocally(http);

  guest = connect(`http://127.0.0.1:${port}`, {
    transports: ['websocket'],
    extraHeaders: { Host: 'gosc.test' },
    auth: { adminKey: 'stary-klucz' },
  });
  const refused: string[] = [];
  guest.on('admin_auth_required', ({ event }) => refused.push(event));
  // Events without a payload still reach their handlers with an empty object, which the hub puts
  // in.
  for (const [event, payload] of [...events, ['koniec'] as const]) guest.emit(event, payload);
  await new Promise((done) => guest.once('disconnect', done));
  return refused;
}

test('polecenia gospodarza nie dochodzą do pokoju, a zdarzenia gości tak', async () => {
  const heard: string[] = [];
  const refused = await guestSends(
    [['party_show_final'], ['hnc_vote']],
    { hnc_vote: () => void heard.push('głos') },
    ({ onHost }) => onHost('party_show_final', () => void heard.push('finał')),
  );
  expect({ refused, heard }).toEqual({ refused: ['party_show_final'], heard: ['głos'] });
});

test('gość, który podaje się za prowadzącego, zgłasza się jako gość', async () => {
  const register = vi.fn();
  const refused = await guestSends(
    [
      ['register_familiada', { role: 'admin', name: 'Jaś' }],
      ['register_familiada', { role: 'screen' }],
    ],
    { register_familiada: register },
  );
  // The claimed admin role arrives as guest with the name kept, and counts as one refusal; the
  // screen role passes unchanged.
  expect(register.mock.calls).toEqual([[{ role: 'guest', name: 'Jaś' }], [{ role: 'screen' }]]);
  expect(refused).toEqual(['register_familiada']);
});

test('polecenie gospodarza zgłoszone przez `on` to błąd, który widać od pierwszego połączenia', async () => {
  await guestSends([], {}, ({ on, onHost }) => {
    onHost('screen_switch', vi.fn());
    // The name is already on the list of host commands, so on throws. The hub catches that and
    // logs it, and the connection lives on to receive the closing event.
    on('screen_switch', vi.fn());
  });
  expect(vi.mocked(console.error).mock.calls).toEqual([
    [expect.any(String), expect.objectContaining({ message: expect.stringContaining('onHost') })],
  ]);
});

test('odmowy jednego połączenia to jeden krótki wiersz logu, bez klucza', async () => {
  // A line break and 50,000 letters would flood the log. The expected row holds 60 characters of
  // the name: admin_, a space in place of the break, and 53 letters. The second refused event adds
  // no row.
  const long = `admin_\n${'x'.repeat(50_000)}`;
  await guestSends([[long], ['screen_switch']], {}, ({ onHost }) => {
    for (const event of [long, 'screen_switch']) onHost(event as 'screen_switch', vi.fn());
  });
  expect(vi.mocked(console.log).mock.calls).toEqual([
    [
      expect.stringMatching(
        /^🔒 \S+ odrzucono admin_ x{53} \| klucz: jest \(11 zn\., nie pasuje\) \| host: gosc\.test /,
      ),
    ],
  ]);
});

test('błąd obsługi, także spóźniony, trafia do logu, a następne zdarzenia idą dalej', async () => {
  const later = vi.fn();
  await guestSends([['od_razu'], ['po_chwili'], ['dalej']], {
    od_razu: () => {
      throw new Error('od razu');
    },
    // A rejected promise escapes the try block that catches the throw above, so the hub has to
    // attach its own catch; both ways must end in one logged error each.
    po_chwili: () => Promise.reject(new Error('po chwili')),
    dalej: later,
  });
  expect(console.error).toHaveBeenCalledTimes(2);
  expect(later).toHaveBeenCalledOnce();
});
