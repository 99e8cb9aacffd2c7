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
    const on = connection.on as (event: string, handler: Handlers[string]) => void;
    for (const [event, handler] of Object.entries(handlers)) on(event, handler);
    on('koniec', () => void connection.socket.disconnect());
  };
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
  for (const [event, payload] of [...events, ['koniec'] as const]) guest.emit(event, payload);
  await new Promise((done) => guest.once('disconnect', done));
  return refused;
}

test('polecenia gospodarza nie dochodzą do pokoju, a zdarzenia gości tak', async () => {
  const hostOnly = ['retro_tournament_games', 'hnc_join_admin', 'party_show_final', 'kolvator_volume_set'];
  const open = ['retro_tournament_ready', 'hnc_vote', 'set_game_mode', 'camera_webrtc_tv'];
  const heard: string[] = [];
  const refused = await guestSends(
    [...hostOnly, ...open].map((event) => [event]),
    Object.fromEntries(open.map((event) => [event, () => void heard.push(event)])),
  );
  expect({ refused, heard }).toEqual({ refused: hostOnly, heard: open });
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
  expect(register.mock.calls).toEqual([[{ role: 'guest', name: 'Jaś' }], [{ role: 'screen' }]]);
  expect(refused).toEqual(['register_familiada']);
});

test('polecenie gospodarza zgłoszone przez `on` to błąd, który widać od pierwszego połączenia', async () => {
  await guestSends([], {}, ({ on }) => on('screen_switch', vi.fn()));
  expect(vi.mocked(console.error).mock.calls).toEqual([
    [expect.any(String), expect.objectContaining({ message: expect.stringContaining('onHost') })],
  ]);
});

test('odmowy jednego połączenia to jeden krótki wiersz logu, bez klucza', async () => {
  await guestSends([[`admin_\n${'x'.repeat(50_000)}`], ['screen_switch']], {});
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
    po_chwili: () => Promise.reject(new Error('po chwili')),
    dalej: later,
  });
  expect(console.error).toHaveBeenCalledTimes(2);
  expect(later).toHaveBeenCalledOnce();
});

test('polecenie zgłoszone jako gospodarza nie dochodzi od gościa, choć bramka je przepuszcza', async () => {
  const happened: string[] = [];
  await guestSends([['request_state'], ['request_qr']], {}, ({ onHost }) => {
    onHost('request_state', () => void happened.push('stan'));
    onHost(
      'request_qr',
      () => void happened.push('kod'),
      () => happened.push('odmowa'),
    );
  });
  expect(happened).toEqual(['odmowa']);
});

test('dotknięcie powtórzone po zerwaniu liczy się raz, a gość dostaje tę samą odpowiedź', async () => {
  const taps: unknown[] = [];
  await guestSends([], {}, ({ on }) => {
    (on as (event: string, handler: (payload: unknown) => unknown) => void)('strzał', (tap) => {
      taps.push(tap);
      if (tap === 'błąd') throw new Error('zepsuty');
      return tap === 'w porę';
    });
  });
  guest.auth = { opened: 'strona' };
  const ask = (payload: string, number?: number) => {
    guest.disconnect().connect();
    return number === undefined
      ? guest.emitWithAck('strzał', payload)
      : guest.emitWithAck('strzał', payload, number);
  };
  expect([await ask('w porę', 1), await ask('po czasie', 1), await ask('po czasie', 2)]).toEqual([
    true,
    true,
    false,
  ]);
  expect([await ask('błąd', 3), await ask('w porę')]).toEqual([false, true]);
  expect(taps).toEqual(['w porę', 'po czasie', 'błąd', 'w porę']);
});
