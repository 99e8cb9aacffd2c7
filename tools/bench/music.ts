/** Gry muzyczne: od dotknięcia do dźwięku, głośność na wyjściu telewizora i duże prace serwera. */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { homedir, loadavg } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Locator, Page } from 'playwright-core';
import type { MusicAudioMode } from '../../src/core/common/views.ts';
import { MUSIC_GAMES, phonePageOf } from '../../src/music/common/games.ts';
import { openBrowser, visit } from '../../test/browser.ts';
import { call, listOfBanks, makeTone, setOfTiles } from '../../test/music.ts';
import { type Hall, openHall } from './hall.ts';
import { median } from './processes.ts';

const TAPS = 15;
const FILES = 20_000;
const UPLOADS = 80;
const UPLOAD_MB = 5;
/** Szczyty dwóch nagrań, o 20 dB od siebie. */
const PEAKS_DB = { Głośny: -1, Cichy: -21 };

export async function measureMusic() {
  // Z dysku serwer gra tylko to, co leży w folderze domowym.
  const folder = mkdtempSync(join(homedir(), '.tramvela-bench-'));
  process.once('exit', () => rmSync(folder, { recursive: true, force: true }));
  const songs = Object.fromEntries(
    Object.entries(PEAKS_DB).map(([name, peakDb]) => [
      name,
      makeTone(join(folder, `${name} 100%.mp3`), { peakDb, seconds: 180 }),
    ]),
  );
  const hall = await openHall();
  await call(hall, 'POST', '/api/music-games', { games: [{ ...listOfBanks(songs).banks[0], id: 'g' }] });
  const figures = { ...(await measureSound(hall, songs)), ...(await measureStalls(hall, folder)) };
  hall.close();
  console.log(`\nGry muzyczne, obciążenie komputera ${loadavg()[0]?.toFixed(1)}\n`);
  console.table(figures);
}

async function measureSound(hall: Hall, songs: Record<string, string>) {
  const post = (path: string, body?: object) => call(hall, 'POST', `/api/${path}`, body);
  const browser = await openBrowser();
  const tv = await visit(browser, 'laptop', `${hall.url}/screen-controller.html`);
  const phone = await visit(browser, 'phone', 'about:blank');
  const figures: Record<string, string> = {};

  async function open(mode: MusicAudioMode) {
    hall.host.emit('music_audio_load', { mode });
    await phone.goto(hall.url + phonePageOf(MUSIC_GAMES[mode]));
    const audio = tv.frameLocator(`#iframe-${mode}`).locator('audio').first();
    await audio.waitFor({ state: 'attached' });
    // Ramka dopiero się łączy.
    await sleep(2000);
    return audio;
  }

  const effects = { A: '/uploads/sfx/correct_answer.mp3', B: '/uploads/sfx/question_open.mp3' };
  await post('ovra-sampler/config', { name: 'pomiar', config: setOfTiles(effects) });
  await post('ovra-sampler/start', { bankAssignments: ['pomiar'] });
  figures['od dotknięcia do dźwięku: kafelek (ms)'] = await tapToSound(phone, await open('sampler'));
  await post('kolvator/config', { config: listOfBanks(songs) });
  figures['od dotknięcia do dźwięku: utwór z dysku (ms)'] = await tapToSound(phone, await open('kolvator'));

  while ((await call(hall, 'GET', '/api/music-games')).loudness.pending > 0) await sleep(500);
  await post('music-games/start', { id: 'g' });
  let hear = await listenTo(await open('spiewaj'));
  async function levels() {
    const heard: number[] = [];
    for (const place of [0, 1]) {
      await phone.locator('.sound').nth(place).tap();
      await sleep(1000);
      heard.push(await hear());
    }
    const [loud = 0, quiet = 0] = heard;
    return `${loud.toFixed(1)} i ${quiet.toFixed(1)}, różnica ${(loud - quiet).toFixed(1)}`;
  }
  figures['nagrania o 20 dB od siebie w grze ze studia (dB)'] = await levels();

  await phone.locator('.sound').nth(1).tap();
  const fade: string[] = [];
  for (let step = 0; step < 6; step++) {
    fade.push((await hear()).toFixed(0));
    await sleep(220);
  }
  figures['wyciszenie, co około ¼ s (dB)'] = fade.join(' ');

  await post('razaviv-izora/stop');
  await post('razaviv-izora/config', { name: 'pomiar', config: listOfBanks(songs) });
  await post('razaviv-izora/start');
  // Wyłączona gra oddała swoją ramkę na telewizorze.
  hear = await listenTo(await open('spiewaj'));
  figures['te same na zwykłej liście (dB)'] = await levels();
  await browser.close();
  return figures;
}

/** Obie strony stoją na jednym komputerze, więc mają ten sam zegar. */
async function tapToSound(phone: Page, audio: Locator): Promise<string> {
  const noteTimes = (target: EventTarget, event: string) => {
    const times: number[] = [];
    target.addEventListener(event, () => times.push(Date.now()), true);
    return times;
  };
  const taps = await phone.locator('main').evaluateHandle(noteTimes, 'touchend');
  const sounds = await audio.evaluateHandle(noteTimes, 'playing');
  for (let tap = 0; tap < TAPS; tap++) {
    await phone
      .locator('.sound')
      .nth(tap % 2)
      .tap();
    await sleep(1000);
  }
  const [tapped, heard] = [await taps.jsonValue(), await sounds.jsonValue()];
  if (heard.length !== TAPS) throw new Error(`Zagrało ${heard.length} z ${TAPS} dotknięć`);
  const delays = heard.map((at, tap) => at - (tapped[tap] as number));
  return `${median(delays)}, najgorzej ${Math.max(...delays)}`;
}

interface AudioStage {
  connect(next: unknown): AudioStage;
}

/** Narzędzia nie mają typów przeglądarki, a to działa na stronie. */
declare const AudioContext: new () => {
  destination: unknown;
  createAnalyser(): { fftSize: number; getFloatTimeDomainData(samples: Float32Array): void };
  createMediaElementSource(player: unknown): AudioStage;
};

/** Poziom próbek, które odtwarzacz telewizora oddaje głośnikom, w dB od pełnej skali. */
async function listenTo(audio: Locator): Promise<() => Promise<number>> {
  const meter = await audio.evaluateHandle((player) => {
    const context = new AudioContext();
    const analyser = context.createAnalyser();
    // Krótsze okno myli się o dziesiątą część decybela.
    analyser.fftSize = 8192;
    context.createMediaElementSource(player).connect(analyser).connect(context.destination);
    return analyser;
  });
  return () =>
    meter.evaluate((analyser) => {
      const samples = new Float32Array(analyser.fftSize);
      analyser.getFloatTimeDomainData(samples);
      return 10 * Math.log10(samples.reduce((sum, sample) => sum + sample ** 2, 0) / samples.length);
    });
}

async function measureStalls(hall: Hall, folder: string) {
  for (let file = 0; file < FILES; file++) {
    // Połowa w jednym wielkim folderze, reszta w albumach.
    const album = join(folder, 'dysk', file % 2 ? 'wszystko' : `album ${file % 500}`);
    mkdirSync(album, { recursive: true });
    writeFileSync(join(album, `Utwór ${(file * 7919) % FILES}.mp3`), '');
  }
  async function stallOf(path: string, request?: RequestInit) {
    await hall.load();
    const reply = await fetch(hall.url + path, request);
    if (!reply.ok) throw new Error(await reply.text());
    return (await hall.load()).stallMs.toFixed(0);
  }
  const body = new FormData();
  const recording = new Blob([new Uint8Array(UPLOAD_MB * 2 ** 20)]);
  for (let file = 0; file < UPLOADS; file++) body.append('files', recording, `${file}.mp3`);
  return {
    [`postój serwera: szukanie w ${FILES} plików (ms)`]: await stallOf(
      `/api/kolvator/audio-files?folder=${encodeURIComponent(folder)}`,
    ),
    [`postój serwera: ${UPLOADS} plików po ${UPLOAD_MB} MB (ms)`]: await stallOf(
      '/api/kolvator/upload-audio',
      { method: 'POST', body },
    ),
  };
}
