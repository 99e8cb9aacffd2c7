/*
 * Runs the real TV shell in a browser against stub room pages and a scripted connection. Each stub
 * writes to a shared diary when it starts and when it gives up the stage, so a test sends server
 * events with tell and then compares the loaded frames and the diary with what it expects. The
 * server and the bundled shell are shared by the tests, while openTv gives each one a fresh page
 * with an empty diary.
 */
import type { Browser, Page } from 'playwright-core';
import { build, type Rollup } from 'vite';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../test/browser.ts';
import { startTestServer, type TestServer } from '../../../../test/server.ts';
import type { MusicPage, TvPage } from '../../common/tv-pages.ts';

/** Telewizor z pokojami, których strony tylko mówią, kiedy zaczęły i kiedy oddały scenę. */
const PAGES: TvPage[] = [
  { mode: 'quiz', address: '/pokoj/quiz?tvShell=1', kind: 'game', box: true },
  { mode: 'familiada', address: '/pokoj/familiada', kind: 'game' },
  { mode: 'retro', address: '/pokoj/retro', kind: 'game', arcade: true },
  { mode: 'prezentacja', address: '/pokoj/prezentacja?stara=1', kind: 'show', restarts: true },
  { mode: 'dmx-show', address: '/pokoj/dmx-show', kind: 'show' },
  { mode: 'guest-photos', address: '/pokoj/guest-photos', kind: 'feed' },
];
const MUSIC: MusicPage[] = (['sampler', 'spiewaj', 'bitwa', 'kolvator'] as const).map((mode) => ({
  mode,
  address: `/pokoj/${mode}`,
}));

/**
 * Stands in for every room. It writes '+name' on load, '-name' when its release function is
 * called, and key messages as 'down W'. The data-drawn attribute tells the shell that the page has
 * painted; with parent.slow set it is missing, so the page counts as not drawn yet.
 */
const ROOM = `<!doctype html><audio></audio><script>
  const name = location.pathname.split('/').pop();
  parent.diary.push('+' + name);
  document.documentElement.toggleAttribute('data-drawn', !parent.slow);
  releaseTramvelaStage = () => parent.diary.push('-' + name);
  addEventListener('message', ({ data }) => data.type === 'retro-input' && data.kind !== 'pads' && parent.diary.push(data.kind + ' ' + data.key));
</script>`;

declare global {
  interface Window {
    diary: string[];
    /** Następne strony jeszcze się nie narysowały. */
    slow?: boolean;
    /**
     * Plays the server: calls the listeners the shell registered for the event. An event nobody
     * listens to throws here, because heard has no entry for it.
     */
    tell(event: string, payload?: unknown): void;
  }
}

let server: TestServer;
let browser: Browser;
let shell: string;

beforeAll(async () => {
  // The bundle is built in memory while the server and browser start, and is awaited only after
  // them.
  const bundle = build({
    configFile: false,
    logLevel: 'silent',
    build: { write: false, lib: { entry: 'src/venue/web/tv-shell/shell.ts', formats: ['es'] } },
  }) as Promise<Rollup.RollupOutput[]>;
  [server, browser] = await Promise.all([startTestServer(), openBrowser()]);
  shell = (await bundle)[0]?.output[0].code ?? '';
});
// Closing the contexts ends each test's pages, although the browser itself lives on for the next
// test.
afterEach(() => Promise.all(browser.contexts().map((device) => device.close())));
afterAll(() => Promise.all([server.close(), browser.close()]));

async function openTv(): Promise<Page> {
  // The first visit goes to a plain image on the same server, so the routes below are in place
  // before the real screen page asks for anything.
  const tv = await visit(browser, 'tv', `${server.url}/favicon.svg`, {
    viewport: { width: 640, height: 360 },
  });
  await tv.route('**/pokoj/*', (route) => route.fulfill({ contentType: 'text/html', body: ROOM }));
  // The pattern above matches this address too. Playwright tries the route registered last first,
  // so shell.js gets the bundle and not a room page.
  await tv.route('**/pokoj/shell.js', (route) =>
    route.fulfill({ contentType: 'text/javascript', body: shell }),
  );
  await tv.route('**/api/party-hits/*', (route) =>
    route.fulfill({ json: { showMiniQr: true, voteQr: 'data:image/gif;base64,R0lGODlhAQABAAAAACw=' } }),
  );
  // Prawdziwa strona, a zamiast połączenia z serwerem test, który mówi, co przyszło.
  await tv.route('**/assets/screen-controller-*.js', (route) =>
    route.fulfill({
      contentType: 'text/javascript',
      body: `
        import { openTvShell } from '/pokoj/shell.js';
        const heard = {};
        window.diary = [];
        window.tell = (event, payload) => heard[event].forEach((listen) => listen(payload));
        openTvShell({
          send: () => true,
          on: (event, listen) => (heard[event] ??= []).push(listen),
          onConnect: (listen) => listen(),
          onLost: (listen) => (heard.lost = [listen]),
        }, ${JSON.stringify({ pages: PAGES, music: MUSIC })});
        document.title = 'gotowy';`,
    }),
  );
  await tv.goto(`${server.url}/screen-controller.html`);
  await tv.waitForFunction(() => document.title === 'gotowy');
  return tv;
}

const tell = (tv: Page, event: string, payload?: unknown) =>
  tv.evaluate(([name, content]) => window.tell(name as string, content), [event, payload]);

/** Strony, które są teraz wczytane. */
const running = (tv: Page) =>
  tv.evaluate(() =>
    [...document.querySelectorAll('iframe')]
      .filter((frame) => frame.contentDocument?.querySelector('script'))
      .map(({ id }) => id.replace('iframe-', '')),
  );

/**
 * Entries are in the order the pages wrote them, so comparing the whole list also checks the order
 * of leaving and starting.
 */
const diary = (tv: Page) => tv.evaluate(() => window.diary);

/** Dziennik tylko rośnie, więc spóźniony, zbędny wpis zepsuje następny krok. */
const settled = (tv: Page, step: string, pages: string[], happened: string[]) =>
  expect.poll(async () => [await running(tv), await diary(tv)], { message: step }).toEqual([pages, happened]);

test('gra czeka pod kamerą, a pokaz oddaje mikrofon, gdy tylko znika', async () => {
  const tv = await openTv();
  // Each step gives the mode sent, the frames loaded afterwards in page order, and the new diary
  // entries. Only a show writes '-name' when it leaves: a game is blanked without a release call,
  // which is why retro and quiz vanish with no entry. The quiz survives the camera because a game
  // may be returned to, while retro, an arcade page, does not. The photos, once loaded, stay to
  // the end.
  const steps: [string, string[], string[]][] = [
    ['party', ['quiz'], ['+quiz']],
    ['camera', ['quiz'], []],
    ['quiz', ['quiz'], []],
    ['kolvator', ['quiz'], []],
    ['familiada', ['familiada'], ['+familiada']],
    ['guest-photos', ['familiada', 'guest-photos'], ['+guest-photos']],
    ['prezentacja', ['prezentacja', 'guest-photos'], ['+prezentacja']],
    ['prezentacja', ['prezentacja', 'guest-photos'], ['-prezentacja', '+prezentacja']],
    ['dmx-show', ['dmx-show', 'guest-photos'], ['+dmx-show', '-prezentacja']],
    ['dmx-show', ['dmx-show', 'guest-photos'], []],
    ['retro', ['retro', 'guest-photos'], ['+retro', '-dmx-show']],
    ['camera', ['guest-photos'], []],
    ['quiz', ['quiz', 'guest-photos'], ['+quiz']],
    ['welcome', ['guest-photos'], []],
  ];
  const story: string[] = [];
  for (const [mode, pages, happened] of steps) {
    await tell(tv, 'screen_switch', { mode });
    story.push(...happened);
    await settled(tv, mode, pages, story);
    // Widok, którego sala jeszcze nie widzi, znika przed następnym, a nie po nim.
    await tv.locator('.view:not([hidden]) iframe:not(.ready)').waitFor({ state: 'detached' });
  }
  // Zegar strony pilnuje kolejności: to jest później niż 120 ms, które pokaz czeka na własne miejsce.
  await tv.evaluate(() => {
    // The first switch loads the show, the second blanks it and schedules a new load, and the
    // camera must cancel that load. A load that slipped through would be visible after 400 ms.
    for (const mode of ['prezentacja', 'prezentacja', 'camera']) window.tell('screen_switch', { mode });
    return new Promise((done) => setTimeout(done, 400));
  });
  await expect.poll(() => running(tv)).toEqual(['guest-photos']);
  // Losing the connection blanks even the photo feed, which no switch of mode removes. This reason
  // does not make the shell call reconnect, which the scripted connection does not have.
  await tell(tv, 'lost', 'transport close');
  await expect.poll(() => running(tv)).toEqual([]);
});

test('sala ogląda poprzednią grę, już cichą, dopóki następna się nie narysuje', async () => {
  const tv = await openTv();
  await tell(tv, 'screen_switch', { mode: 'quiz' });
  await tv.locator('#iframe-quiz.ready').waitFor();
  await tv.evaluate(() => {
    // From here on, new pages start without data-drawn, so the next view stays undrawn until the
    // test sets the attribute by hand.
    window.slow = true;
    // Na zajętym komputerze minęłyby dwie sekundy, po których strona pokazuje się taka, jaka jest.
    performance.now = () => 0;
  });
  await tell(tv, 'screen_switch', { mode: 'familiada' });
  const seen = () =>
    tv.evaluate(() => {
      const shown = [...document.querySelectorAll('.view:not([hidden]) iframe.ready')];
      return (shown as HTMLIFrameElement[]).map((frame) => [
        frame.id,
        frame.contentDocument?.querySelector('audio')?.muted,
      ]);
    });
  await expect.poll(() => running(tv)).toEqual(['quiz', 'familiada']);
  expect(await seen()).toEqual([['iframe-quiz', true]]);
  // Gospodarz się rozmyślił: gra wraca taka, jaka była.
  await tell(tv, 'screen_switch', { mode: 'quiz' });
  // The quiz was held and never unloaded, so coming back adds no second '+quiz'. The familiada
  // page is dropped and has to load again in the next step, hence its second entry.
  await settled(tv, 'powrót', ['quiz'], ['+quiz', '+familiada']);
  expect(await seen()).toEqual([['iframe-quiz', false]]);

  await tell(tv, 'screen_switch', { mode: 'familiada' });
  await settled(tv, 'familiada', ['quiz', 'familiada'], ['+quiz', '+familiada', '+familiada']);
  await tv
    .frameLocator('#iframe-familiada')
    .locator(':root')
    .evaluate((page) => page.toggleAttribute('data-drawn'));
  await expect.poll(() => running(tv)).toEqual(['familiada']);
  expect(await seen()).toEqual([['iframe-familiada', false]]);

  // Kamera włączona, zanim następna gra się narysuje, nie zostawia pod sobą poprzedniej.
  for (const mode of ['quiz', 'camera']) await tell(tv, 'screen_switch', { mode });
  // When the camera comes on, quiz is still undrawn and familiada is held beneath it. The camera
  // has no frame to wait for, so familiada goes at once, while quiz stays as the game to return
  // to.
  await expect.poll(() => running(tv)).toEqual(['quiz']);
});

test('muzyka gra z ukrytych ramek i nie rusza obrazu', async () => {
  const tv = await openTv();
  await tell(tv, 'screen_switch', { mode: 'quiz' });
  const story = ['+quiz'];
  await settled(tv, 'quiz', ['quiz'], story);
  // The overlay keeps the sampler loaded even after spiewaj takes over the list, and switching it
  // off is what finally ends it. A repeated load changes nothing, and kasyno has no page here, so
  // it is ignored. Bitwa replaces spiewaj, yet kolvator joins bitwa. The last unload has no
  // payload and ends all music.
  const steps: [string, unknown, string[], string[]][] = [
    ['music_audio_load', { mode: 'sampler' }, ['sampler'], ['+sampler']],
    ['music_audio_overlay', { on: true }, ['sampler'], []],
    ['music_audio_load', { mode: 'spiewaj' }, ['sampler', 'spiewaj'], ['+spiewaj']],
    ['music_audio_load', { mode: 'spiewaj' }, ['sampler', 'spiewaj'], []],
    ['music_audio_load', { mode: 'kasyno' }, ['sampler', 'spiewaj'], []],
    ['music_audio_overlay', { on: false }, ['spiewaj'], ['-sampler']],
    ['music_audio_load', { mode: 'bitwa' }, ['bitwa'], ['-spiewaj', '+bitwa']],
    ['music_audio_load', { mode: 'kolvator' }, ['bitwa', 'kolvator'], ['+kolvator']],
    ['music_audio_unload', { mode: 'bitwa' }, ['kolvator'], ['-bitwa']],
    ['music_audio_unload', undefined, [], ['-kolvator']],
  ];
  for (const [event, payload, playing, happened] of steps) {
    await tell(tv, event, payload);
    story.push(...happened);
    await settled(tv, `${event} ${JSON.stringify(payload)}`, ['quiz', ...playing], story);
  }
  expect(await tv.locator('#view-quiz').isVisible()).toBe(true);

  // Szybkie przełączanie: stara strona musi najpierw zniknąć.
  await tv.evaluate(() => {
    // All five events arrive within one task. The reloads fall inside the 120 ms wait, so the
    // timer is cancelled and set again, and the last load must still win.
    for (const event of ['load', 'unload', 'load', 'unload', 'load'])
      window.tell(`music_audio_${event}`, { mode: 'bitwa' });
  });
  await expect.poll(() => running(tv)).toEqual(['quiz', 'bitwa']);
});

test('klawisze trafiają do automatu, a kod głosowania tylko nad obrazy do oglądania', async () => {
  const tv = await openTv();
  await tell(tv, 'screen_switch', { mode: 'retro' });
  await tv.locator('#iframe-retro.ready').waitFor();
  await tv.evaluate(() => {
    // The 'q' leaves no trace in the diary, while the capital 'W' passes.
    for (const [type, key] of [
      ['keydown', 'ArrowUp'],
      ['keyup', 'ArrowUp'],
      ['keydown', 'q'],
      ['keydown', 'W'],
    ]) {
      dispatchEvent(new KeyboardEvent(type as string, { key }));
    }
  });
  await expect.poll(() => diary(tv)).toEqual(['+retro', 'down ArrowUp', 'up ArrowUp', 'down W']);

  const corner = tv.getByAltText('QR przebój');
  expect(await corner.isVisible()).toBe(false);
  await tell(tv, 'screen_switch', { mode: 'guest-photos' });
  await corner.waitFor();
  // The corner code was visible because the stubbed state allows it; the event alone must hide it,
  // with no change of mode.
  await tell(tv, 'party_hits_state', { showMiniQr: false });
  expect(await corner.isVisible()).toBe(false);
});

test('pod utworem z gry muzycznej milknie muzyka gry, a jej efekty słychać', async () => {
  const tv = await openTv();
  await tell(tv, 'screen_switch', { mode: 'quiz' });
  await tell(tv, 'music_audio_load', { mode: 'kolvator' });
  const playerOf = (mode: string) => tv.frameLocator(`#iframe-${mode}.ready`).locator('audio');
  // Reuses one audio element for different files, as a room would. Pause, new src and play follow
  // in a single run, so a listener that reacts to the queued events finds the element already
  // playing again.
  const play = (mode: string, name: string) =>
    playerOf(mode).evaluate(async (audio: HTMLAudioElement, src) => {
      audio.pause();
      audio.src = src;
      await audio.play();
    }, `/uploads/sfx/${name}.mp3`);
  const isSilent = () => playerOf('quiz').evaluate((audio: HTMLAudioElement) => audio.muted);
  // Whether a file counts as music depends on its length: over ten seconds is music, shorter is an
  // effect. So win_3 over podjum leaves the quiz audible, while intro_loop mutes it. When the quiz
  // itself switches to the short win_2 it is heard again, and podjum silences it once more.
  await play('quiz', 'podjum');
  await play('kolvator', 'win_3');
  expect(await isSilent()).toBe(false);
  await play('kolvator', 'intro_loop');
  await expect.poll(isSilent).toBe(true);
  await play('quiz', 'win_2');
  await expect.poll(isSilent).toBe(false);
  await play('quiz', 'podjum');
  await expect.poll(isSilent).toBe(true);

  // Film jest krótki, ale też ma własny dźwięk.
  const film = playerOf('quiz').evaluate(async (audio, src) => {
    const video = Object.assign(document.createElement('video'), { src, loop: true });
    audio.after(video);
    await video.play();
    // The timeout gives queued media events a turn, since the muting happens in their listeners
    // and not in play() itself.
    return new Promise((done) => setTimeout(() => done(video.muted)));
  }, '/uploads/sfx/win_2.mp3');
  expect(await film).toBe(true);

  // Przy zmianie utworu muzyka pod spodem nie odzywa się nawet na chwilę.
  const ticks = await playerOf('quiz').evaluateHandle((audio: HTMLAudioElement) => {
    const heard: boolean[] = [];
    // Any unmute and remute would fire volumechange and leave an entry, so an empty list proves
    // the quiz stayed muted through the whole change of song.
    audio.onvolumechange = () => heard.push(audio.muted);
    return heard;
  });
  await play('kolvator', 'seabattle');
  expect(await ticks.jsonValue()).toEqual([]);

  await tell(tv, 'music_audio_unload', { mode: 'kolvator' });
  expect(await isSilent()).toBe(false);
});
