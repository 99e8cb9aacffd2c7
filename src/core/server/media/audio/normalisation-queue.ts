/*
 * Makes copies of music tracks at a common loudness and serves them once they are ready. A track
 * is resolved to a local file and a key; if no copy exists under that key, the job enters a queue
 * of one and the caller carries on without waiting for it. Each job measures the track, then
 * encodes it with the needed shift and puts the result in place. `pending`, `damaged` and
 * `ffmpegMissing` are shared by the status report and the queue, and decide which jobs are taken
 * on.
 */
import { createHash } from 'node:crypto';
import { mkdir, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { Router } from 'express';
import { isMastered, type LoudnessStatus, MUSIC_NORM_TARGET_LUFS } from '../../../common/mastered.ts';
import { clamp } from '../../../common/numbers.ts';
import { isVdjOrOggPath } from '../../../common/play-address.ts';
import type { Core } from '../../core.ts';
import { createQueue } from '../../in-turn.ts';
import { flushToDisk, putInPlace } from '../../storage/json-file.ts';
import { regularFile } from '../regular-file.ts';
import type { AudioPlaces } from './audio-places.ts';
import { type Ffmpeg, findFfmpeg, isMissingProgram } from './ffmpeg.ts';
import { withoutVdjHeader } from './ogg.ts';

/** Nowa wersja tworzy wszystkie kopie od nowa. */
export const MUSIC_NORM_VERSION = 'lv2';
export const MUSIC_NORM_MAX_DB = 9;
const CHECK_LIMIT_MS = 5000;

export interface MusicNormJob {
  /** Utwór gospodarza. */
  local: string;
  key: string;
  /** Kopia o wspólnej głośności. */
  out: string;
}

export interface NormalisationQueue {
  queueMusicNormalize(audio: unknown): Promise<void>;
  /** Adres gotowej kopii; bez niej gra utwór źródłowy, a kopia (jeśli jej potrzebuje) trafia do kolejki. */
  musicGameNormalizedUrl(audio: unknown): Promise<string | undefined>;
  musicNormStatus(games: readonly { tracks: readonly { audio?: unknown }[] }[]): Promise<LoudnessStatus>;
  routes: Router;
}

const LOUDNESS = /Integrated loudness:\s+I:\s+(-?\d+(?:\.\d+)?) LUFS/;
const hasLoudness = (report: string) => LOUDNESS.test(report);

/** Przesunięcie w dB do wspólnej głośności, z odczytu `ebur128`. */
export function normalisingShift(report: string): number {
  // Without a reading there is no shift to compute, so this throws and the copy is given up.
  const measured = LOUDNESS.exec(report);
  if (!measured) throw new Error('brak pomiaru głośności');
  // A track 4 dB louder than the target gets −4. One that is 15 dB too quiet gets only +9, because
  // the clamp limits the change in both directions.
  const shift = MUSIC_NORM_TARGET_LUFS - Number(measured[1]);
  return clamp(shift, -MUSIC_NORM_MAX_DB, MUSIC_NORM_MAX_DB);
}

export function createNormalisationQueue(
  { places, onClose }: Pick<Core, 'places' | 'onClose'>,
  audioPlaces: AudioPlaces,
  ffmpeg: Ffmpeg,
  programs?: readonly string[],
): NormalisationQueue {
  const folder = join(places.dataDir, 'audio-normalized');
  const oneByOne = createQueue(1);
  /** Klucze kopii, które czekają albo właśnie powstają. */
  const pending = new Set<string>();
  /** Poprawiony plik ma inny klucz, więc dostaje następną próbę. */
  const damaged = new Set<string>();
  let closed = false;
  let checked: Promise<void> | undefined;
  let program: string | undefined;
  let ffmpegMissing = false;

  // The search runs on first use, and the path it finds is kept for later runs.
  const ffmpegBin = () => (program ??= findFfmpeg(programs));

  async function run(args: readonly string[], timeout?: number) {
    try {
      return await ffmpeg.run(ffmpegBin(), args, { timeout });
    } catch (error) {
      // Noted here as well as in `checkFfmpegOnce`, since a copy may be tried before anyone asks
      // for the status. The error still goes on to the caller.
      if (isMissingProgram(error)) ffmpegMissing = true;
      throw error;
    }
  }

  async function musicNormFileFor(audio: unknown): Promise<MusicNormJob | undefined> {
    const local = await audioPlaces.musicTrackLocalPath(audio);
    const source = local && (await stat(local).catch(() => undefined));
    if (!source) return undefined;
    // Size and modification time are part of the identity, so an edited track gets a new key and a
    // new copy. Twenty hex digits are also the shape the route below accepts.
    const identity = [MUSIC_NORM_VERSION, local, source.size, source.mtimeMs].join('|');
    const key = createHash('sha1').update(identity).digest('hex').slice(0, 20);
    return { local, key, out: join(folder, `${key}.mp3`) };
  }

  function enqueue(job: MusicNormJob) {
    if (ffmpegMissing || pending.has(job.key) || damaged.has(job.key)) return;
    // Added before the job gets its turn, so repeated requests for the same track do not queue it
    // twice.
    pending.add(job.key);
    void oneByOne(() => makeCopy(job));
  }

  async function makeCopy(job: MusicNormJob) {
    try {
      // Jobs still waiting when the server closes get their turn but do no work.
      if (!closed) await normalizeOneMusicFile(job);
    } catch (error) {
      ffmpeg.warn(`⚠️ wyrównanie głośności: ${basename(job.local)}`, error);
    }
    // Reached after a failure too. A track that failed without being marked as damaged can
    // therefore be queued again at the next request.
    pending.delete(job.key);
  }

  async function normalizeOneMusicFile({ local, key, out }: MusicNormJob) {
    // The name still ends in `.mp3`, because ffmpeg picks the output format from the extension.
    const unfinished = `${out}.part.mp3`;
    const copy = join(tmpdir(), `tramvela-norm-in-${key}.ogg`);
    try {
      await mkdir(folder, { recursive: true });
      const input = isVdjOrOggPath(local) ? await withoutVdjHeader(local, copy) : local;
      const measure = ['-hide_banner', '-nostats', '-i', input, '-vn', '-af', 'ebur128', '-f', 'null', '-'];
      const { report: measured } = await run(measure);
      // Closing kills the running program, which also leaves a report without a reading; the track
      // is not blamed for that. Otherwise the key is remembered, and `normalisingShift` then
      // throws and ends the job.
      if (!closed && !hasLoudness(measured)) damaged.add(key);
      const shift = normalisingShift(measured);
      const filter = `volume=${shift.toFixed(2)}dB,alimiter=limit=0.89:attack=5:release=60:level=0`;
      const { status, report } = await run([
        ...['-y', '-hide_banner', '-loglevel', 'error', '-i', input, '-vn', '-af', filter],
        ...['-ar', '44100', '-ac', '2', '-c:a', 'libmp3lame', '-b:a', '192k', unfinished],
      ]);
      // A killed program reports `null`, so it counts as a failure as well. Only a run that ended
      // with 0 gets as far as `out`, where the other methods look for finished copies.
      if (status !== 0) throw new Error(`ffmpeg ${status} ${report.slice(-200)}`);
      await flushToDisk(unfinished);
      await putInPlace(unfinished, out);
    } finally {
      await rm(unfinished, { force: true });
      await rm(copy, { force: true });
    }
  }

  async function checkFfmpegOnce() {
    try {
      const { status } = await run(['-version'], CHECK_LIMIT_MS);
      if (status === 0) return;
      throw new Error('program nie działa');
    } catch (error) {
      ffmpegMissing = true;
      ffmpeg.warn('⚠️ ffmpeg:', error);
    }
  }

  async function musicNormStatus(games: readonly { tracks: readonly { audio?: unknown }[] }[]) {
    // Simultaneous status requests share one check, and its result is kept for as long as this
    // queue object lives.
    checked ??= checkFfmpegOnce();
    await checked;
    const tracks = games.flatMap((game) => game.tracks);
    const jobs = await Promise.all(tracks.map(({ audio }) => musicNormFileFor(audio)));
    let total = 0;
    let ready = 0;
    const unreadable = new Set<string>();
    for (const job of jobs) {
      if (!job) continue;
      // Tracks are counted, not files: the same track in two games adds 2 to `total`. Audio with
      // no local file is left out.
      total += 1;
      if (damaged.has(job.key)) unreadable.add(basename(job.local));
      else if (isMastered(basename(job.local)) || (await regularFile(job.out))) ready += 1;
      else enqueue(job);
    }
    return { total, ready, pending: pending.size, ffmpegMissing, damaged: [...unreadable] };
  }

  async function musicGameNormalizedUrl(audio: unknown) {
    const job = await musicNormFileFor(audio);
    if (!job || isMastered(basename(job.local))) return undefined;
    if (await regularFile(job.out)) return `/api/music-norm/${job.key}.mp3`;
    enqueue(job);
    return undefined;
  }

  onClose(() => {
    closed = true;
    // An empty job in the same queue of one: the returned promise settles when its turn comes, so
    // not while a copy is still being made.
    return oneByOne(async () => {});
  });

  const routes = Router();
  routes.get('/api/music-norm/:file', (req, res) => {
    const { file } = req.params;
    if (!/^[0-9a-f]{20}\.mp3$/.test(file)) {
      res.status(400).end();
      return;
    }
    res.sendFile(file, { root: folder }, (error) => {
      // A transfer broken off midway has already sent its headers, so the status can no longer be
      // changed.
      if (error && !res.headersSent) res.status((error as { status?: number }).status ?? 404).end();
    });
  });

  return {
    queueMusicNormalize: async (audio) => void (await musicGameNormalizedUrl(audio)),
    musicGameNormalizedUrl,
    musicNormStatus,
    routes,
  };
}
