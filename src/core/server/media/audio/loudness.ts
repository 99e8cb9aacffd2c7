/*
 * Finds a playback gain for a sound by letting ffmpeg read its peak volume and turning that peak
 * into a multiplier. Both analyse methods go through `measure`, which waits for a place in the
 * shared queue, lets `prepare` supply the file, runs the reading and removes the temporary file
 * afterwards. A failure on that way is logged and becomes a gain of 1, so callers get a usable
 * number. The route at the end offers the same reading over HTTP for web addresses.
 */
import { randomBytes } from 'node:crypto';
import { rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { Router } from 'express';
import { isMastered } from '../../../common/mastered.ts';
import { clamp } from '../../../common/numbers.ts';
import { isVdjOrOggPath, isWebAddress } from '../../../common/play-address.ts';
import { createQueue } from '../../in-turn.ts';
import { fetchRemoteFile } from '../remote-import.ts';
import type { Ffmpeg } from './ffmpeg.ts';
import { withoutVdjHeader } from './ogg.ts';

const TARGET_PEAK_DB = -3;
const MIN_GAIN = 0.3;
const MAX_GAIN = 2.5;
/** Radio internetowe nie kończy się nigdy. */
const DOWNLOAD = { bytes: 100 * 1024 ** 2, silenceMs: 15_000, totalMs: 120_000 };
/** Zapis banku mierzy wszystkie kafelki naraz, a obok trwa gra. */
const AT_ONCE = 2;

const temporaryFile = (extension: string) =>
  join(tmpdir(), `tramvela-loudness-${Date.now()}-${randomBytes(4).toString('hex')}.${extension}`);

/** Mnożnik, który podnosi albo ścisza najgłośniejsze miejsce do −3 dB. */
export function gainFromVolumedetectStderr(report: string): number {
  const peak = /max_volume:\s*(-?\d+(?:\.\d+)?) dB/.exec(report);
  // A report without a peak, for example from a run that ended early, leaves the volume unchanged.
  if (!peak) return 1;
  // Decibels become an amplitude factor: a peak of −9 dB gives 10^(6/20) ≈ 2.0 and a peak of 0 dB
  // gives about 0.71. A peak of −20 dB would give 7.1, so the clamp holds it at 2.5.
  const gain = 10 ** ((TARGET_PEAK_DB - Number(peak[1])) / 20);
  return clamp(gain, MIN_GAIN, MAX_GAIN);
}

export interface Loudness {
  /** Oba dają 1, gdy pomiar się nie uda: gra ma grać dalej. */
  analyzeLoudnessForFilePath(path: string): Promise<number>;
  analyzeLoudnessForUrl(url: unknown): Promise<number>;
}

export function createLoudness(ffmpeg: Ffmpeg): Loudness {
  const inTurn = createQueue(AT_ONCE);

  async function runFfmpegVolumedetect(path: string) {
    const { report } = await ffmpeg.run('ffmpeg', ['-i', path, '-af', 'volumedetect', '-f', 'null', '-']);
    return gainFromVolumedetectStderr(report);
  }

  /** `prepare` zapisuje dźwięk w pliku tymczasowym albo wskazuje inny, gotowy. */
  async function measure(label: string, extension: string, prepare: (temporary: string) => Promise<string>) {
    const temporary = temporaryFile(extension);
    try {
      // `prepare` runs inside the queued job, so downloads and header-free copies count towards
      // the limit too. The `await` keeps `finally` from deleting the file before ffmpeg has read
      // it.
      return await inTurn(async () => runFfmpegVolumedetect(await prepare(temporary)));
    } catch (error) {
      ffmpeg.warn(label, error);
      return 1;
    } finally {
      // `force` accepts a file that was never created, as when `prepare` returned the source path
      // itself.
      await rm(temporary, { force: true });
    }
  }

  return {
    async analyzeLoudnessForFilePath(path) {
      if (isMastered(basename(path))) return 1;
      return measure('⚠️ analyze-loudness file:', 'ogg', async (copy) =>
        isVdjOrOggPath(path) ? withoutVdjHeader(path, copy) : path,
      );
    },

    async analyzeLoudnessForUrl(url) {
      if (!isWebAddress(url)) return 1;
      const extension = /\.(mp3|wav|m4a|ogg|aac|flac)(?=\?|$)/i.exec(url)?.[1] ?? 'mp3';
      return measure('⚠️ analyze-loudness:', extension, async (file) => {
        await writeFile(file, (await fetchRemoteFile(url, DOWNLOAD)).bytes);
        return file;
      });
    },
  };
}

/** Przycisk pomiaru przy kafelku, który gra z adresu w sieci. */
export function loudnessRoutes({ analyzeLoudnessForUrl }: Loudness): Router {
  const routes = Router();
  routes.post('/api/audio/analyze-loudness', async (req, res) => {
    const url: unknown = req.body?.url;
    if (!isWebAddress(url)) {
      res.status(400).json({ error: 'Brak lub nieprawidłowy URL', gain: 1 });
      return;
    }
    res.json({ gain: await analyzeLoudnessForUrl(url) });
  });
  return routes;
}
