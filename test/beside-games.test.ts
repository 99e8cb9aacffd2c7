import type { Browser, BrowserContext, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { ScreenMode } from '../src/core/common/views.ts';
import { guestPages, sitemap } from '../src/sitemap.ts';
import { DEVICES, openBrowser } from './browser.ts';
import { sendJson } from './http.ts';
import { PRANKED_GAMES } from './pranked-games.ts';
import { type Message, sendAll, startListedServer } from './prankster.ts';
import { comesBack, GAMES, openHall, openTv, type RunningGame, show, soon } from './running-games.ts';
import { next } from './server.ts';

/** Strony, które otwiera gospodarz, każda raz; oba przyciski stoją też na jego tablecie. Poradniki z nikim nie rozmawiają. */
const PAGES = Object.values(
  Object.fromEntries(
    Object.entries(sitemap)
      .filter(([address]) => !(address in guestPages) || address.endsWith('/buttons.html'))
      .filter(([, file]) => !/\/(guides|demos)\//.test(file))
      .map(([address, file]) => [file, address]),
  ),
);
const AT_ONCE = 6;
/** Szeroki jak laptop, żeby panele otworzyły to samo, ale prawie bez malowania: to ono kosztuje najwięcej. */
const SLIT = { viewport: { width: DEVICES.laptop.viewport.width, height: 40 } };

/** Polecenia, które same wprowadzają swoją grę na telewizor; jak potem wraca poprzednia, mówi `interrupted-games`. */
const TAKES_TV =
  /^(screen_switch|party_run_.*|retro_select_game|retro_load_rom|retro_tournament_(start|again))$/;

/** Polecenia samej gry, po których ma się w niej coś zmienić. */
const OWN: Partial<Record<ScreenMode, RegExp>> = {
  quiz: /^(admin|ships|hnc|wyborczy|editor)_/,
  party: /^party_/,
  familiada: /^(familiada_|select_|reveal_answer|send_error|add_points|show_final|reset_game|play_sound)/,
  milionerzy: /^(milionerzy|milm|ono)_/,
  pnm: /^pnm_/,
  dekady: /^dek_/,
  zgodnosc: /^zg_/,
  statki: /^ships_solo_/,
  kolo: /^kolo_/,
  retro: /^(retro|tournament)_/,
};

const TOURNAMENT: RunningGame = {
  name: 'turniej',
  mode: 'retro',
  screen: [['screen_join']],
  async play({ host, last }) {
    host.emit('retro_tournament_start', { autoplay: false }).emit('retro_tournament_pick', { id: 'klocki' });
    await soon(() => last.retro_tournament?.roundId).toBe('klocki');
    host.on('screen_switch', ({ retroTournament }) =>
      Object.assign(last, { retro_tournament: retroTournament }),
    );
  },
  kept: ({ retro_tournament: game }) => [game?.active, game?.phase, game?.roundId],
  left: ({ retro_tournament: game }) => game && game.until - game.serverNow,
  goOn: (host) => host.emit('retro_tournament_finish'),
  wentOn: () => true,
};

/** Zapisy w edytorach, także tej gry, którą sala ogląda. */
const SAVES: [path: string, body: object, method?: string][] = [
  ['/api/kolo/banks', { banks: [{ id: 'nowy', title: 'Nowy', fields: [{ n: '1', text: 'Tort' }] }] }, 'PUT'],
  ['/api/familiada/save', { filename: 'nowy', data: [] }],
  ['/api/familiada/golden', []],
  ['/api/statki-solo/config', { ships: [] }],
];

/** To, co panele i goście naprawdę wysyłają, żeby przygotować i zacząć swoje gry. */
const PREPARATIONS = PRANKED_GAMES.flatMap(({ start, reveal = [] }) => [
  ...start.flatMap((step): Message[] => {
    if (Array.isArray(step)) return [step];
    return 'guest' in step ? [step.guest] : [];
  }),
  ...reveal,
]);

let browser: Browser;
let joinPanels: Message[];
let commands: Message[];
/** Co wysyłają otwierane strony, każda wiadomość raz. */
const opening = new Map<string, Message>();

/** Zdarzenia z ramki socket.io albo z treści zapasowego zapytania HTTP. */
function note(sent: string | Buffer | null) {
  for (const packet of String(sent ?? '').split('\x1e')) {
    const [, event] = /^42\d*(\[.*\])$/.exec(packet) ?? [];
    if (event) opening.set(event, JSON.parse(event));
  }
}

/** Jedna karta na wiele stron: nowy proces przeglądarki przy każdej kosztowałby więcej niż ona sama. */
async function openTab(laptop: BrowserContext) {
  const tab = await laptop.newPage();
  tab.on('websocket', (socket) => socket.on('framesent', ({ payload }) => note(payload)));
  tab.on('request', (request) => request.url().includes('/socket.io/') && note(request.postData()));
  return tab;
}

async function open(tab: Page, address: string) {
  await tab.goto(address, { waitUntil: 'domcontentloaded' });
  // Panel odsłania się po dwóch odpowiedziach serwera, więc wysłał już i to, co wysyła po pierwszej.
  await tab.waitForFunction(
    () =>
      window.tramvelaConnection?.connected !== false &&
      !document.documentElement.classList.contains('joining'),
    undefined,
    { polling: 50 },
  );
}

beforeAll(async () => {
  browser = await openBrowser();
  const listed = await startListedServer({});
  await listed.server.close();
  joinPanels = [['admin_login'], ...listed.joinsAs('admin')];
  commands = [...PREPARATIONS, ...listed.hostEvents.map((event): Message => [event])];
});
afterAll(() => browser.close());

test('strona, którą otwiera gospodarz, nie zabiera sali powitania ani nie rusza pytania pod nim', async () => {
  const hall = await openHall();
  const [quiz] = GAMES as [RunningGame];
  await openTv(hall, quiz);
  await show(hall, 'quiz');
  await quiz.play(hall);
  hall.host.emit('screen_switch', { mode: 'welcome' });
  await soon(() => hall.last.screen_switch?.mode).toBe('welcome');
  const waiting = quiz.kept(hall.last);
  const switched: ScreenMode[] = [];
  hall.host.on('screen_switch', ({ mode }) => switched.push(mode));
  const laptop = await browser.newContext(SLIT);
  // Panel quizu wraca tam, gdzie był: tu w środek rozgrywki.
  await laptop.addInitScript(() => localStorage.setItem('adminActiveSection', 'rozgrywka'));
  const left = [...PAGES];
  await Promise.all(
    Array.from({ length: AT_ONCE }, async () => {
      const tab = await openTab(laptop);
      for (let page = left.pop(); page; page = left.pop()) await open(tab, hall.server.url + page);
    }),
  );
  expect(switched).toEqual([]);
  expect(quiz.kept(hall.last)).toEqual(waiting);
  const events = [...opening.values()].map(([event]) => event);
  expect(events).toEqual(expect.arrayContaining(['admin_login', 'familiada_set_mode', 'set_game_mode']));
});

test.each([...GAMES, TOURNAMENT].map((game) => ({ ...game, name: game.name ?? game.mode })))(
  '$name: obok cudzych paneli i otwieranych stron sala ma swój obraz, zegar i punkty',
  async (game) => {
    const hall = await openHall();
    vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
    await openTv(hall, game);
    await show(hall, game.mode);
    await game.play(hall);
    await show(hall, game.mode);
    const before = await comesBack(hall, game);
    const switched: ScreenMode[] = [];
    hall.host.on('screen_switch', ({ mode }) => switched.push(mode));

    const other = await hall.server.host();
    // Bez zgłoszenia część poleceń nic nie robi, a `admin_…` prowadzą to, co na telewizorze.
    await sendAll(other, joinPanels);
    const others = commands.filter(([event]) => !OWN[game.mode]?.test(event) && !TAKES_TV.test(event));
    for (const message of [...opening.values(), ...others]) {
      const [event] = message;
      await sendAll(other, [message]);
      expect([event, switched, await comesBack(hall, game)]).toEqual([event, [], before]);
    }

    for (const [path, body, method] of SAVES) {
      expect((await sendJson(hall.server.url + path, body, method)).status).toBe(200);
      expect([path, switched, await comesBack(hall, game)]).toEqual([path, [], before]);
    }

    hall.host.emit('admin_join');
    expect((await next(hall.host, 'screen_state')).mode).toBe(game.mode);
    game.goOn(hall.host);
    await soon(() => game.wentOn(hall.last)).toBe(true);
    vi.useRealTimers();
  },
);
