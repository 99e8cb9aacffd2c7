import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import type { ServerToPage } from '../src/core/common/events.ts';
import type { ScreenMode } from '../src/core/common/views.ts';
import { PATIENCE } from './patience.ts';
import { writePnmSet } from './pnm.ts';
import { startTestServer, type TestServer, type TestSocket } from './server.ts';

type Latest = { [Event in keyof ServerToPage]?: Parameters<ServerToPage[Event]>[0] };

interface Hall {
  server: TestServer;
  host: TestSocket;
  /** Ostatnia wiadomość każdego rodzaju, którą dostał prowadzący. */
  last: Latest;
}

interface InterruptedGame {
  mode: ScreenMode;
  /** Zostawia grę w środku pytania, z zegarem w ruchu. */
  play(hall: Hall): Promise<unknown>;
  /** Punkty, pieniądze i odpowiedzi. */
  kept(last: Latest): unknown;
  /** Ile milisekund zostało na zegarze, gdy telewizor pokazuje grę. */
  left(last: Latest): number | undefined;
  /** Następne polecenie i to, po czym widać, że poprowadziło grę dalej. */
  goOn(host: TestSocket): void;
  wentOn(last: Latest): boolean | undefined;
}

const soon = <Value>(look: () => Value) => expect.poll(look, { ...PATIENCE, interval: 5 });

const GAMES: InterruptedGame[] = [
  {
    mode: 'quiz',
    async play({ server, host, last }) {
      const phone = (await server.guest()).emit('register_player', 'Ala');
      (await server.guest()).emit('register_player', 'Bob');
      await soon(() => last.users_count).toBe(2);
      host.emit('admin_load_quiz', 'Wielki quiz imprezowy.json').emit('admin_start_question', 1);
      await soon(() => last.update_state?.activeQuestionIndex).toBe(1);
      phone.emit('send_answer', { index: 0 });
      await soon(() => last.update_state?.stats?.A).toBe(1);
    },
    kept: ({ update_state: game }) => [game?.type, game?.activeQuestionIndex, game?.stats],
    left: ({ update_state: game }) =>
      game?.questionStartTime ? game.questionStartTime + 1000 * (game.duration ?? 0) - Date.now() : undefined,
    goOn: (host) => host.emit('admin_show_stats'),
    wentOn: ({ update_state: game }) => game?.showStats,
  },
  {
    mode: 'pnm',
    async play({ server, host, last }) {
      host.emit('pnm_settings', { categories: false }).emit('pnm_open');
      await soon(() => last.pnm_state?.phase).toBe('lobby');
      const tablet = (await server.guest()).emit('pnm_join', { name: 'Ala' });
      await soon(() => last.pnm_state?.players.length).toBe(1);
      host.emit('pnm_start');
      await soon(() => last.pnm_state?.phase).toBe('question');
      tablet.emit('pnm_bet', { bets: [0, 12, 0, 0], token: '' });
      await soon(() => last.pnm_state?.players[0]?.placed).toBe(12);
    },
    kept: ({ pnm_state: game }) => [game?.phase, game?.players.map(({ bundles, bets }) => [bundles, bets])],
    left: ({ pnm_state: game }) => game && game.deadline - game.now,
    goOn: (host) => host.emit('pnm_lock'),
    wentOn: ({ pnm_state: game }) => game?.phase === 'locked',
  },
  {
    mode: 'dekady',
    async play({ server, host, last }) {
      const tracks = ['A', '80', 'B', '90'].map((id) => ({ id, displayName: id, audio: '/uploads/x.mp3' }));
      const games = [{ id: 'g', name: 'Próba', tracks }];
      writeFileSync(join(server.dataDir, 'music-games.json'), JSON.stringify({ legacyImport: 2, games }));
      host.emit('dek_load', { gameId: 'g' });
      for (const name of ['Stolik 1', 'Stolik 2']) {
        const tablet = (await server.guest()).emit('dek_hello', { token: name });
        tablet.emit('dek_join', { name, token: '' });
        await soon(() => last.dek_state?.teams.some((team) => team.name === name)).toBe(true);
        tablet.on('dek_me', ({ phase }) => {
          if (phase === 'question' && name === 'Stolik 1')
            tablet.emit('dek_answer', { label: 'Lata 80', token: '' });
        });
      }
      // Telewizor, na którym fragment kończy się od razu.
      const tv = await server.host();
      tv.on('dek_audio', (sound) => tv.emit('dek_audio_ended', sound)).emit('dek_register', {
        role: 'screen',
      });
      host.emit('dek_question');
      await soon(() => last.dek_state?.teams[0]?.answered).toBe(true);
      await soon(() => last.dek_state?.deadline).toBeGreaterThan(0);
    },
    kept: ({ dek_state: game }) => [game?.phase, game?.round, game?.teams],
    left: ({ dek_state: game }) => game && game.deadline - game.now,
    goOn: (host) => host.emit('dek_reveal'),
    wentOn: ({ dek_state: game }) => game?.teams[0]?.score === 11,
  },
  {
    mode: 'zgodnosc',
    async play({ server, host, last }) {
      const tablet = (await server.guest()).emit('zg_hello', { token: 'stolik' });
      tablet.emit('zg_team_join', { name: 'Ciocie', token: '' });
      await soon(() => last.zg_state?.teams.length).toBe(1);
      host.emit('zg_ask').emit('zg_set_answer', { role: 'groom', value: 'me' });
      host.emit('zg_set_answer', { role: 'bride', value: 'me' });
      await soon(() => last.zg_state?.betDeadline).toBeGreaterThan(0);
    },
    kept: ({ zg_state: game }) => [game?.phase, game?.live, game?.teams.map(({ score }) => score)],
    left: ({ zg_state: game }) => game && game.betDeadline - game.now,
    goOn: (host) => host.emit('zg_reveal'),
    wentOn: ({ zg_state: game }) => game?.phase === 'reveal',
  },
  {
    mode: 'milionerzy',
    async play({ host, last }) {
      host.on('milionerzy_request_state', () => host.emit('milionerzy_request_state'));
      host.emit('register_milionerzy', { role: 'admin' });
      host.emit('milionerzy_load', { filename: 'milionerzy-demo.json' });
      host.emit('milionerzy_start', { playerName: 'Ala' }).emit('milionerzy_show_question');
      host.emit('milionerzy_show_answers').emit('milionerzy_lifeline', { type: 'phone' });
      await soon(() => last.milionerzy_state?.phoneHint).toBeTruthy();
    },
    kept: ({ milionerzy_state: game }) => [game?.phase, game?.phoneHint],
    left: ({ milionerzy_state: game }) => game && game.phoneUntil - game.now,
    goOn: (host) => host.emit('milionerzy_answer', { index: 0 }),
    wentOn: ({ milionerzy_state: game }) => game?.phase === 'confirm',
  },
];

const INTERRUPTIONS: [name: string, leave: (host: TestSocket) => unknown][] = [
  ['zdjęcia gości', (host) => host.emit('screen_switch', { mode: 'guest-photos' })],
  ['zły kafelek', (host) => host.emit('screen_switch', { mode: 'kolo', keep: true })],
  ['pytanie Party z drugiego panelu', (host) => host.emit('party_run_golden_question', 0)],
  ['automat z drugiego panelu', (host) => host.emit('retro_select_game', { gameId: 'waz', players: 1 })],
];
/** Krócej, niż połączenia czekają na znak życia. */
const AWAY_MS = 1000;

afterEach(() => vi.restoreAllMocks());

async function openHall(): Promise<Hall> {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  writePnmSet(server.dataDir);
  const host = await server.host();
  const last: Latest = {};
  host.onAny((event, payload) => Object.assign(last, { [event]: payload }));
  for (const register of ['pnm_register', 'dek_register', 'zg_register'] as const)
    host.emit(register, { role: 'admin' });
  return { server, host, last };
}

test.each(GAMES)('$mode: telewizor może odejść w każdej chwili', async (game) => {
  const hall = await openHall();
  const { host, last } = hall;
  let now = Date.now();
  // Czas mija tylko w przerwach, więc grze ma go zostać dokładnie tyle, ile miała.
  vi.spyOn(Date, 'now').mockImplementation(() => now);
  async function show(mode: ScreenMode) {
    for (const event of Object.keys(last) as (keyof Latest)[]) delete last[event];
    host.emit('screen_switch', { mode, keep: true });
    await soon(() => last.screen_switch?.mode).toBe(mode);
  }
  await show(game.mode);
  await game.play(hall);
  const state = () => [game.kept(last), game.left(last)];
  const [kept, left = 0] = state() as [unknown, number | undefined];
  expect(left).toBeGreaterThan(0);

  for (const [name, leave] of INTERRUPTIONS) {
    leave(await hall.server.host());
    await soon(() => last.screen_switch?.mode).not.toBe(game.mode);
    now += AWAY_MS;
    await show(game.mode);
    await soon(() => game.left(last) ?? 0).toBeGreaterThan(0);
    expect(state(), name).toEqual([kept, left]);
  }

  await show('camera');
  now += AWAY_MS;
  await show(game.mode);
  await soon(state).toEqual([kept, left - AWAY_MS]);

  game.goOn(host);
  await soon(() => game.wentOn(last)).toBe(true);
});
