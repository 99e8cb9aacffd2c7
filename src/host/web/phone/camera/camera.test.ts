/*
 * Drives the phone page and the TV page in a real browser against a test server and checks what
 * the TV ends up showing. Each test gets its own server and host socket, while the browser is
 * shared. The phone's camera is replaced by a canvas in a colour the test picks, and that colour
 * is read back from the TV. Failures are staged by removing or overriding RTCPeerConnection, by
 * closing routed sockets and by moving the phone's clock.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../../test/browser.ts';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../../../test/server.ts';

let server: TestServer;
let browser: Browser;
let host: TestSocket;

beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());
beforeEach(async () => {
  // Bez internetu: adresu STUN nie ma, a kamera ma działać.
  server = await startTestServer({ env: { TRAMVELA_STUN_SERVER: '' } });
  host = await server.host();
  host.emit('screen_switch', { mode: 'stream' });
  // Waiting for the switch to be heard means that a test starts with the mode already changed.
  await next(host, 'screen_switch');
});
afterEach(async () => {
  // The shared browser stays open, so the pages of one test are closed here and cannot carry over
  // into the next.
  await Promise.all(browser.contexts().map((device) => device.close()));
  await server.close();
});

const poll = <T>(read: () => T) => expect.poll(read);

/** Kamera widzi jeden kolor, wybrany przez test: po nim poznać, czy obraz na telewizorze żyje. */
const PAINTED = () => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 160, height: 90 });
  const pen = canvas.getContext('2d') as CanvasRenderingContext2D;
  // Painting goes on even when the colour stays the same, because captureStream delivers a new
  // frame when the canvas is drawn on.
  setInterval(() => {
    // The script runs before the page has a body, hence the optional access and the black default.
    pen.fillStyle = document.body?.dataset.paint ?? 'black';
    pen.fillRect(0, 0, 160, 90);
  }, 100);
  navigator.mediaDevices.getUserMedia = async () => {
    const stream = canvas.captureStream();
    // Keeps the latest stream within reach of isFilming and of tests that end its tracks.
    Object.assign(window, { filmed: stream });
    return stream;
  };
};

/**
 * With the property gone, startCameraWebrtc fails its check for it and goes straight to pictures.
 */
const NO_WEBRTC = () => {
  Reflect.deleteProperty(window, 'RTCPeerConnection');
};

/** Sieć, która rozdziela urządzenia: każda próba kończy się odmową, a strona je liczy. */
const NO_WAY_THROUGH = () => {
  window.RTCPeerConnection = class extends RTCPeerConnection {
    /**
     * The link code reads its state from here, so whichever event arrives, it sees a failure.
     */
    override get connectionState() {
      return 'failed' as const;
    }
    override async setRemoteDescription() {
      // Handlers run synchronously, so pictures and the retry timer are set before the counter
      // grows. A test that sees the new count can move the clock at once.
      this.dispatchEvent(new Event('connectionstatechange'));
      const { dataset } = document.body;
      dataset.refused = String(Number(dataset.refused ?? 0) + 1);
    }
  };
};

async function openPhone(prepare?: (phone: Page) => Promise<unknown>): Promise<Page> {
  // Starts on a blank page so that routes, the clock and init scripts are in place before the
  // application loads.
  const phone = await visit(browser, 'phone', 'about:blank', { deviceScaleFactor: 1 });
  await prepare?.(phone);
  await phone.addInitScript(PAINTED);
  await phone.goto(`${server.url}/admin-pwa.html`);
  await phone.locator('.pill.live').waitFor();
  return phone;
}

async function openTv(): Promise<Page> {
  const tv = await visit(browser, 'tv', `${server.url}/screen-controller.html`, {
    viewport: { width: 480, height: 270 },
  });
  // Widok pojawia się, gdy serwer już zna ten telewizor.
  await tv.locator('.view:not([hidden])').waitFor();
  return tv;
}

const tapCamera = (phone: Page) => phone.locator('#tab-tv').getByRole('button', { name: 'Kamera' }).tap();
/**
 * A stream is active while at least one track is live, so false means that the camera was released
 * or not yet given.
 */
const isFilming = (phone: Page) => phone.evaluate(() => Reflect.get(window, 'filmed')?.active === true);

/** Co widać na telewizorze, np. `VIDEO red`. */
const onTv = (tv: Page) =>
  tv.evaluate(() => {
    const shown = document.querySelector<HTMLVideoElement | HTMLImageElement>(
      '#view-camera:not([hidden]) :is(video, img[src]):not([hidden])',
    );
    if (!shown) return 'nic';
    const pen = document.createElement('canvas').getContext('2d') as CanvasRenderingContext2D;
    // The whole frame is squeezed into one pixel, which is enough because the picture is a single
    // flat colour.
    pen.drawImage(shown, 0, 0, 1, 1);
    const [red = 0, , blue = 0] = pen.getImageData(0, 0, 1, 1).data;
    // The threshold at half the range leaves room for the shifts that video and JPEG compression
    // cause.
    return `${shown.tagName} ${red > 127 ? 'red' : blue > 127 ? 'blue' : 'black'}`;
  });

async function expectLive(phone: Page, tv: Page, way: 'VIDEO' | 'IMG') {
  // Two colours in turn prove that frames keep coming: a picture frozen on red would fail at blue.
  for (const colour of ['red', 'blue']) {
    await phone.evaluate((paint) => Object.assign(document.body.dataset, { paint }), colour);
    await poll(() => onTv(tv)).toBe(`${way} ${colour}`);
  }
}

test('film z telefonu widać na telewizorze, aż ktoś przełączy go na co innego', async () => {
  const [tv, phone] = await Promise.all([openTv(), openPhone()]);
  await tv.evaluate(() => {
    const film = document.querySelector('#camera-video') as HTMLVideoElement;
    // Checks at the moment the video is revealed, which catches a brief empty frame that polling
    // could miss.
    const look = () => !film.hidden && !film.videoWidth && document.body.append('pusty film');
    new MutationObserver(look).observe(film, { attributeFilter: ['hidden'] });
  });
  await tapCamera(phone);
  await expectLive(phone, tv, 'VIDEO');
  expect(await tv.getByText('pusty film').count(), 'czarny ekran, zanim film ruszy').toBe(0);

  // Odwrotnie sala czytałaby przez chwilę, że telewizor czeka na kamerę.
  const heard: string[] = [];
  // The state is awaited first, so the listeners below are added once the join has been answered.
  await next(host.emit('screen_join'), 'screen_state');
  host
    .on('screen_switch', ({ mode }) => heard.push(mode))
    .on('camera_webrtc', ({ type }) => heard.push(type));
  await phone.locator('#tab-tv').getByRole('button', { name: 'Zdjęcia gości' }).tap();
  // Candidates are left out because their number and timing vary; what counts is that the switch
  // comes before the goodbye.
  await poll(() => heard.filter((what) => what !== 'ice').slice(0, 2)).toEqual(['guest-photos', 'bye']);
  await phone.locator('.pill').getByText('Zdjęcia gości').waitFor();

  await tapCamera(phone);
  await expectLive(phone, tv, 'VIDEO');
  // This time the change comes from another device, and the phone has to release its camera all
  // the same.
  host.emit('screen_switch', { mode: 'stream' });
  await poll(() => isFilming(phone)).toBe(false);
  await tv.waitForFunction(() => !document.querySelector<HTMLVideoElement>('#camera-video')?.srcObject);
});

test('po odświeżeniu telewizora film wraca sam', async () => {
  // The clock is installed so that the phone's waits before a restart can be shortened.
  const [tv, phone] = await Promise.all([openTv(), openPhone((page) => page.clock.install())]);
  await tapCamera(phone);
  await expectLive(phone, tv, 'VIDEO');
  await tv.reload();
  // Dopiero wtedy ma kto odebrać nową ofertę.
  await tv.locator('.view:not([hidden])').waitFor();
  await poll(async () => {
    // At 400 ms a push, the 4000 ms wait after a disconnect takes about ten pushes.
    await phone.clock.fastForward(400);
    return tv.locator('#camera-video').isVisible();
  }).toBe(true);
  await expectLive(phone, tv, 'VIDEO');
});

test('oferta, która zginęła razem z zasięgiem, idzie jeszcze raz po powrocie', async () => {
  let lost = false;
  const losesOffer = (phone: Page) =>
    phone.routeWebSocket(/socket\.io/, (line) => {
      const far = line.connectToServer();
      // Once a handler is set, Playwright no longer forwards the page's messages by itself, so
      // each one is passed on by hand.
      line.onMessage((message) => {
        // Just the first message carrying an offer is swallowed, together with its connection;
        // later ones go through.
        if (lost || !String(message).includes('"offer"')) return far.send(message);
        lost = true;
        void line.close();
      });
    });
  const [tv, phone] = await Promise.all([openTv(), openPhone(losesOffer)]);
  await tapCamera(phone);
  await expectLive(phone, tv, 'VIDEO');
  // Without this check the test could pass although no offer had been dropped.
  expect(lost).toBe(true);
});

test('bez filmu idą obrazy', async () => {
  const [tv, phone] = await Promise.all([openTv(), openPhone((page) => page.addInitScript(NO_WEBRTC))]);
  await tapCamera(phone);
  await expectLive(phone, tv, 'IMG');
});

test('film, który nie przechodzi, telefon próbuje jeszcze cztery razy, a potem zostaje przy obrazach', async () => {
  const phone = await openPhone(async (page) => {
    await page.clock.install();
    await page.addInitScript(NO_WAY_THROUGH);
  });
  const tried: string[] = [];
  host.on('camera_webrtc', ({ type }) => {
    if (type !== 'ice') tried.push(type);
    // The host plays the TV here: its answer leads the phone to setRemoteDescription, where the
    // override refuses.
    if (type === 'offer') host.emit('camera_webrtc_tv', { type: 'answer', sdp: { type: 'answer', sdp: '' } });
  });
  host.emit('screen_join');
  await next(host, 'screen_state');
  await tapCamera(phone);
  // The first attempt and four restarts give five refusals. Each jump of 1500 ms equals the retry
  // delay and sets off the next step; after the fifth, four restarts already lie within 60 s, so
  // the phone gives up.
  for (let refused = 1; refused <= 5; refused++) {
    await phone.locator(`[data-refused="${refused}"]`).waitFor();
    // Z zegarem, który pędzi także w drodze, telefon uznałby, że serwer zamilkł.
    await phone.clock.fastForward(1500);
  }
  // The leading bye comes from stopping before a start, which showOnTv does even with no camera
  // running; the closing one marks giving up.
  await poll(() => tried).toEqual(['bye', 'offer', 'offer', 'offer', 'offer', 'offer', 'bye']);
  // The TV joins after the last attempt and still has to receive the pictures.
  await expectLive(phone, await openTv(), 'IMG');
});

test('z dwóch telefonów nadaje ten, który zaczął ostatni', async () => {
  const [tv, first, second] = await Promise.all([openTv(), openPhone(), openPhone()]);
  await tapCamera(first);
  await expectLive(first, tv, 'VIDEO');
  await tapCamera(second);
  // The first phone must let go of its camera, not merely disappear from the TV.
  await poll(() => Promise.all([first, second].map(isFilming))).toEqual([false, true]);
  // Panel gry w pierwszym telefonie żegna się z kamerą, której ten już nie ma.
  await first.evaluate(() => Reflect.get(window, 'pwaCameraStudio')(false));
  // That call sends a bye from a phone with no stream, and the second phone's film has to survive
  // it.
  await expectLive(second, tv, 'VIDEO');
});

test('telefon, który zasnął z kamerą, po przebudzeniu nie zabiera telewizora quizowi', async () => {
  let asleep = false;
  let drop = async () => {};
  const phone = await openPhone((page) =>
    page.routeWebSocket(/socket\.io/, (line) => {
      // Reconnection attempts are closed at once while the flag is set, so the phone stays out of
      // reach until the test clears it.
      if (asleep) return void line.close();
      line.connectToServer();
      // Reassigned for each new line, so drop closes the latest one.
      drop = () => line.close();
    }),
  );
  // Listening begins before the tap, so the switch cannot slip by unheard.
  const shown = next(host, 'screen_switch');
  await tapCamera(phone);
  expect((await shown).mode).toBe('camera');
  asleep = true;
  await drop();
  const switched: string[] = [];
  host.on('screen_switch', ({ mode }) => switched.push(mode));
  host.emit('screen_switch', { mode: 'quiz' });

  // Blokada zabrała kamerę, a nową telefon dostaje dopiero, gdy wie już o quizie.
  await phone.evaluate(() => {
    const { mediaDevices } = navigator;
    const film = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async () => {
      document.body.dataset.camera = 'prosi';
      // Stores the resolve function as window.unlock, which lets the test decide when the camera
      // is granted.
      await new Promise((unlock) => Object.assign(window, { unlock }));
      document.body.dataset.camera = 'ma';
      return film();
    };
    // Calling stop ends a track without firing its ended event, so the visibilitychange below is
    // what makes the phone notice and recover.
    for (const track of Reflect.get(window, 'filmed').getTracks()) track.stop();
    document.dispatchEvent(new Event('visibilitychange'));
  });
  // The order is the point: the phone is already asking for the camera when it reconnects and
  // learns of the quiz, and only then gets a stream. It has to give that stream back, since the TV
  // has left the camera.
  await phone.locator('[data-camera="prosi"]').waitFor();
  asleep = false;
  await phone.locator('.pill').getByText('Quiz').waitFor();
  await phone.evaluate('unlock()');
  await phone.locator('[data-camera="ma"]').waitFor();
  await poll(() => isFilming(phone)).toBe(false);
  // Holds the host's own switch alone, so the phone did not send one for the camera.
  expect(switched).toEqual(['quiz']);
});

test('telefon, który zasnął z kamerą, po przebudzeniu nie zabiera telewizora kamerze drugiego', async () => {
  let asleep = false;
  let drop = async () => {};
  const [tv, sleeper, second] = await Promise.all([
    openTv(),
    openPhone((page) =>
      page.routeWebSocket(/socket\.io/, (line) => {
        if (asleep) return void line.close();
        line.connectToServer();
        drop = () => line.close();
      }),
    ),
    openPhone(),
  ]);
  await tapCamera(sleeper);
  await expectLive(sleeper, tv, 'VIDEO');
  asleep = true;
  await drop();
  await tapCamera(second);
  await expectLive(second, tv, 'VIDEO');

  await sleeper.evaluate(() => {
    for (const track of Reflect.get(window, 'filmed').getTracks()) track.stop();
    document.dispatchEvent(new Event('visibilitychange'));
  });
  // Still offline, the sleeper last heard that the TV was on camera, so it takes its own camera
  // back. The mode remains camera after it reconnects, so the mode check alone would not make it
  // let go.
  await poll(() => isFilming(sleeper)).toBe(true);
  asleep = false;
  await poll(() => isFilming(sleeper)).toBe(false);
  await expectLive(second, tv, 'VIDEO');
});

test('bez zgody na kamerę telefon mówi, czemu, a telewizor zostaje na swoim', async () => {
  const phone = await openPhone();
  await phone.evaluate(() => {
    // Refuses each of the fallback requests in turn, so the last error is the one that reaches the
    // alert.
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new Error('Permission denied'));
  });
  const said: string[] = [];
  const switched: string[] = [];
  // push returns the new length, which is at least 1, so accept runs too; an open dialog would
  // block the page.
  phone.on('dialog', (dialog) => said.push(dialog.message()) && dialog.accept());
  host.on('screen_switch', ({ mode }) => switched.push(mode));
  await tapCamera(phone);
  await poll(() => said).toEqual(['Błąd kamery: Permission denied']);
  // This switch serves as an end mark: an earlier one to the camera would stand before quiz in the
  // list.
  await phone.locator('#tab-tv').getByRole('button', { name: 'Quiz', exact: true }).tap();
  await poll(() => switched).toEqual(['quiz']);
});
