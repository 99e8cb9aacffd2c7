/** Dwieście telefonów gra, a jeden gość ze skryptem robi wszystko, żeby przestały: psota po psocie. */
import { Agent, request } from 'node:http';
import { connect } from 'node:net';
import { loadavg } from 'node:os';
import { text } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import { io, Manager } from 'socket.io-client';
import { promisedPng } from '../../test/png.ts';
import { openHall } from './hall.ts';
import { heard, inThinNetwork, start } from './processes.ts';

const PHONES = 200;
const PROCESSES = 2;
const QUESTIONS_A_PRANK = 2;
/** Dłużej żaden gość nie uwierzy, że gra jeszcze działa. */
const LONGEST_WAIT_MS = 20_000;
const AT_ONCE = 20;
/** Zapełniają pamięć powoli, a goście grają w tym czasie w swoim tempie. */
const SLOW_PRANKS = ['prośby bez czytania odpowiedzi', 'prośby bez odbierania przez HTTP'] as const;
const SLOW_QUESTIONS = 12;
const SLOW_GAME_MS = 5000;
/** Im więcej waży stan gry, tym prędzej zapełnia pamięć ten, kto go nie odbiera. */
const LONG_QUESTION = {
  type: 'QUIZ',
  question: 'Który to lampion? '.repeat(300),
  answers: ['Ten', 'Tamten'],
  correct: 0,
  time: 30,
};

/** Własny adres w sieci: telefony sali łączą się z innego. */
const FROM = { localAddress: '127.0.0.2' };
const AS_GUEST = { Host: 'gosc.test' };

const newToken = () => `psotnik${Math.random().toString(36).slice(2).padEnd(12, '0')}`;

function post(url: string, path: string, type: string, body: Iterable<string | Uint8Array>) {
  return new Promise<void>((done) => {
    const headers = { ...AS_GUEST, 'Content-Type': type, 'Transfer-Encoding': 'chunked' };
    const call = request(url + path, { ...FROM, method: 'POST', headers }, (reply) =>
      reply.resume().on('close', done),
    );
    call.on('error', () => done());
    void (async () => {
      for (const part of body) {
        if (call.destroyed) return;
        if (!call.write(part))
          await Promise.race([new Promise((free) => call.once('drain', free)), sleep(1000)]);
      }
      call.end();
    })();
  });
}

const get = (url: string, path: string) =>
  new Promise<void>((done) => {
    const call = request(url + path, { ...FROM, headers: AS_GUEST }, (reply) =>
      reply.resume().on('close', done),
    );
    call.on('error', () => done()).end();
  });

function photo(bytes: Uint8Array, parts = 1): Iterable<string | Uint8Array> {
  const field = (name: string) => `--granica\r\nContent-Disposition: form-data; name=${name}\r\n\r\n`;
  function* body() {
    yield `${field('"guestToken"')}${newToken()}\r\n${field('"photos"; filename="foto.jpg"')}`;
    for (let part = 0; part < parts; part++) yield bytes;
    yield '\r\n--granica--\r\n';
  }
  return body();
}
const upload = (url: string, bytes: Uint8Array, parts?: number) =>
  post(url, '/api/guest-photos/upload', 'multipart/form-data; boundary=granica', photo(bytes, parts));

/** Rysunek, który rośnie dziesięć razy z każdą warstwą. */
const ENDLESS_SVG = Buffer.from(
  `<svg xmlns="http://www.w3.org/2000/svg" width="900" height="900"><g id="a0"><circle r="9"/></g>${Array.from(
    { length: 12 },
    (_, layer) => `<g id="a${layer + 1}">${`<use href="#a${layer}" x="1"/>`.repeat(10)}</g>`,
  ).join('')}</svg>`,
);

function openLine(url: string, messages: readonly string[]) {
  return new Promise<void>((done) => {
    const manager = new Manager(url, {
      ...FROM,
      transports: ['websocket'],
      extraHeaders: AS_GUEST,
      reconnection: false,
    });
    const end = () => {
      manager._close();
      done();
    };
    manager.once('error', end);
    manager.once('close', end);
    manager.once('open', () => {
      for (const message of messages) manager.engine.send(message);
      setTimeout(end, 1000);
    });
  });
}

function enter(url: string, ...events: [string, unknown?][]) {
  return new Promise<void>((done) => {
    const socket = io(url, {
      ...FROM,
      transports: ['websocket'],
      forceNew: true,
      extraHeaders: AS_GUEST,
      reconnection: false,
    });
    const end = () => {
      socket.disconnect();
      done();
    };
    for (const event of ['connect_error', 'disconnect']) socket.once(event, end);
    socket.once('connect', () => {
      for (const [event, payload] of events) socket.emit(event, payload);
      setTimeout(end, 500);
    });
  });
}

/** Krótka ramka tekstowa z maską z samych zer. */
const frame = (text: string) => Buffer.from([0x81, 0x80 + text.length, 0, 0, 0, 0, ...Buffer.from(text)]);

const OPEN_WEBSOCKET = Buffer.from(
  `GET /socket.io/?EIO=4&transport=websocket HTTP/1.1\r\nHost: gosc.test\r\nConnection: Upgrade\r\n` +
    `Upgrade: websocket\r\nSec-WebSocket-Version: 13\r\nSec-WebSocket-Key: ${'A'.repeat(22)}==\r\n\r\n`,
);

function openRawLine(url: string) {
  const { port } = new URL(url);
  const line = connect({ port: Number(port), host: '127.0.0.1', ...FROM });
  line.on('error', () => line.destroy()).write(OPEN_WEBSOCKET);
  return line;
}

/** Całe łącze w jednym zapisie: psotnika nie kosztuje prawie nic. */
const dash = (url: string, messages: readonly string[]) =>
  new Promise<void>((done) => {
    const line = openRawLine(url).on('close', done);
    line.setTimeout(3000, () => line.destroy());
    line.write(Buffer.concat(messages.map(frame)));
    line.once('data', () => setTimeout(() => line.destroy(), 50));
  });

/** Wchodzi do gry i prosi o jej stan, a nie czyta ani jednej odpowiedzi. */
const listenNever = (url: string, joins: boolean) =>
  new Promise<void>((done) => {
    const line = openRawLine(url);
    line.write(frame('40'));
    const messages = Array(35).fill('42["request_state"]');
    if (joins) messages.unshift(`42["register_player","${newToken()}"]`);
    let asking: NodeJS.Timeout;
    line.on('data', (data) => {
      if (!data.includes('40{')) return;
      line.pause();
      // Powoli, żeby każde łącze z osobna było w porządku.
      asking = setInterval(() => line.write(Buffer.concat(['3', messages.shift() ?? '3'].map(frame))), 1000);
    });
    line.once('close', () => {
      clearInterval(asking);
      done();
    });
  });

const FEW_LINES = new Agent({ keepAlive: true, maxSockets: 100 });

/** To samo bez WebSocketu: sto łączy wystarcza za tysiące sesji. */
async function fetchNever(url: string, joins: boolean) {
  const call = (sid: string, body?: string) =>
    new Promise<string>((done) => {
      const options = { ...FROM, agent: FEW_LINES, method: body ? 'POST' : 'GET', headers: AS_GUEST };
      request(`${url}/socket.io/?EIO=4&transport=polling${sid}`, options, (reply) =>
        text(reply).then(done, () => done('')),
      )
        .on('error', () => done(''))
        .end(body);
    });
  const { sid } = JSON.parse((await call('')).slice(1) || '{}');
  if (!sid) return sleep(1000);
  await call(`&sid=${sid}`, '40');
  await call(`&sid=${sid}`);
  const messages = Array(35).fill('42["request_state"]');
  if (joins) messages.unshift(`42["register_player","${newToken()}"]`);
  while ((await call(`&sid=${sid}`, ['3', messages.shift() ?? '3'].join('\x1e'))) === 'ok') await sleep(1000);
}

const big = (bytes: number) => `0/x,${JSON.stringify({ a: 'a'.repeat(bytes) })}`;
const song = () => `s${String(1 + Math.floor(Math.random() * 100)).padStart(3, '0')}`;

const forever = (count: number, play: (number: number) => Promise<unknown>) =>
  Promise.all(
    Array.from({ length: count }, async (_, number) => {
      for (;;) await play(number);
    }),
  );

const PRANKS: Record<string, (url: string) => Promise<unknown>> = {
  'wiadomości po 2 MB': (url) => openLine(url, Array(20).fill(big(2_000_000))),
  'wiadomości po 90 kB': (url) => openLine(url, Array(20).fill(big(90_000))),
  'tysiące małych': (url) => openLine(url, Array(5000).fill('0/x,')),
  'łącze za łączem': (url) => dash(url, ['40', ...Array(190).fill('42["request_state"]')]),
  'prośby o stan gry': (url) => enter(url, ...Array<[string]>(190).fill(['request_state'])),
  'rysunki bez końca': (url) => upload(url, ENDLESS_SVG),
  'olbrzymie obrazki': (url) => upload(url, promisedPng(16_000, 8)),
  'wysyłka bez końca': (url) => upload(url, Buffer.alloc(2 ** 20, 7), 100),
  'głosy i piosenki': (url) =>
    post(url, '/api/party-hits/vote', 'application/json', [
      JSON.stringify({
        guestToken: newToken(),
        ids: [song(), song(), song()],
        proposal: { title: newToken(), artist: 'Psotnik' },
      }),
    ]),
  'kamera i pomiary Wi-Fi': (url) =>
    enter(
      url,
      ...Array.from({ length: 60 }, (_, n): [string, unknown] => ['wifi_signal', { stars: 1, medianMs: n }]),
      ...Array<[string, unknown]>(60).fill([
        'camera_webrtc_tv',
        { type: 'answer', sdp: { type: 'answer', sdp: '' } },
      ]),
    ),
  'strony i kody QR': (url) =>
    Promise.all(
      ['/gra', '/join', '/vote.html', '/api/guest-photos/qr', '/api/party-hits/catalog'].map((path) =>
        get(url, `${path}?${newToken()}`),
      ),
    ),
  [SLOW_PRANKS[0]]: (url) => forever(50, (line) => listenNever(url, line < 30)),
  [SLOW_PRANKS[1]]: (url) => forever(100, (session) => fetchNever(url, session < 30)),
};

/** Osobny proces: jego praca nie zajmuje telefonów ani serwera. */
export function runPrankster() {
  process.once('message', ({ url, prank }: { url: string; prank: string }) => {
    const play = PRANKS[prank];
    if (!play) return;
    let tries = 0;
    process.on('message', () => process.send?.(tries));
    for (let hand = 0; hand < AT_ONCE; hand++) {
      void (async () => {
        for (;;) {
          if (++tries === 1) process.send?.(tries);
          await play(url);
          await sleep(1);
        }
      })();
    }
  });
}

interface Round {
  heldAt: number;
  lost: number;
}

export async function measurePranks([wanted]: string[]) {
  if (inThinNetwork()) return;
  const hall = await openHall('program', {}, ['--max-old-space-size=700']);
  const phones = Array.from({ length: PROCESSES }, (_, group) =>
    start('phones', { url: hall.url, group, count: PHONES / PROCESSES }),
  );
  await Promise.all(phones.map((group) => heard(group)));
  let endedAt = 0;
  // Na zmyślonych graczy gra czekałaby do końca czasu.
  hall.host.on('stats_update', (answers: Record<string, number>) => {
    const sum = Object.values(answers).reduce((all, some) => all + some, 0);
    if (sum !== PHONES || endedAt) return;
    endedAt = Date.now();
    hall.host.emit('admin_show_stats');
  });
  await hall.load();

  let question = 0;
  async function play(prank?: string) {
    const isSlow = SLOW_PRANKS.some((slow) => slow === prank);
    const questions = isSlow ? SLOW_QUESTIONS : QUESTIONS_A_PRANK;
    if (isSlow) {
      question = 0;
      hall.play(Array(questions).fill(LONG_QUESTION));
    }
    const prankster = prank && start('prankster', { url: hall.url, prank });
    if (prankster) await heard(prankster);
    let tries = 0;
    const delays: number[] = [];
    let lost = 0;
    try {
      for (let round = 0; round < questions; round++) {
        if (isSlow) await sleep(SLOW_GAME_MS);
        const ended = Promise.all(phones.map((group) => heard<Round>(group)));
        endedAt = 0;
        hall.host.emit('admin_start_question', question++);
        const groups = await Promise.race([ended, sleep(LONGEST_WAIT_MS)]);
        if (!groups) throw new Error(`Gra stanęła: ${prank}`);
        lost += groups.reduce((sum, group) => sum + group.lost, 0);
        delays.push(Math.max(...groups.map(({ heldAt }) => heldAt)) - endedAt);
      }
    } finally {
      if (prankster) {
        prankster.send('ile');
        tries = await heard<number>(prankster);
        prankster.kill();
      }
    }
    const { stallMs, heapMb, peakMb } = await hall.load();
    return {
      'próby psotnika': tries,
      'rozłączeni goście': lost,
      'wynik u wszystkich, najgorzej (ms)': Math.round(Math.max(...delays)),
      'pętla stała (ms)': Math.round(stallMs),
      'pamięć (MB)': Math.round(heapMb),
      'w szczycie (MB)': Math.round(peakMb),
    };
  }

  const figures: Record<string, object> = { 'nikt nie psoci': await play() };
  try {
    for (const prank of Object.keys(PRANKS).filter((name) => !wanted || name === wanted)) {
      figures[prank] = await play(prank);
      console.log(prank, JSON.stringify(figures[prank]));
    }
  } finally {
    console.log(`\n${PHONES} telefonów; obciążenie maszyny ${loadavg()[0]?.toFixed(1)}\n`);
    console.table(figures);
    for (const group of phones) group.kill();
    hall.close();
  }
}
