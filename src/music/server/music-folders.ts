/*
 * Finds the host's music on disk and answers the pages that choose or search it. The folder choice
 * comes from the environment, the settings file or a usual place at home. scanFolderForAudio then
 * turns a folder into a lazy stream of files, and firstByName reduces such streams to a short
 * sorted list; the search through uploads uses the same two steps. hasSound asks only whether one
 * reference can be played.
 */
import { existsSync } from 'node:fs';
import { opendir, realpath, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { isAbsolute, join, resolve } from 'node:path';
import { Router } from 'express';
import { isUploadReference, isWebAddress } from '../../core/common/play-address.ts';
import { listOf, readRecord, readText, textOf } from '../../core/common/read.ts';
import type { Core } from '../../core/server/core.ts';
import {
  asReceivedOrDecoded,
  isKolvatorPathAllowed,
  sanitizeAudioPath,
} from '../../core/server/media/audio/audio-places.ts';
import { regularFile } from '../../core/server/media/regular-file.ts';
import { Refusal } from '../../core/server/refusal.ts';
import type { Frame } from '../../core/server/room.ts';
import { readJson, writeJson } from '../../core/server/storage/json-file.ts';
import { isAudioFileName } from '../common/names.ts';
import { answer, asked, bodyOf, SUCCESS } from './answers.ts';

export interface AudioFile {
  path: string;
  name: string;
}

const settingsFile = ({ places }: Core) => join(places.dataDir, 'kolvator-settings.json');

const isFolder = async (path: string) => (await stat(path).catch(() => undefined))?.isDirectory() === true;

const folderNames = (list: unknown) =>
  listOf(list)
    .map((folder) => textOf(folder).trim())
    .filter(Boolean);

/**
 * The environment wins outright: a value made only of spaces ends in undefined and does not fall
 * through to the settings. After it comes the saved folder, if it still exists, then the first
 * usual folder found at home.
 */
export async function getKolvatorMusicFolder(core: Core): Promise<string | undefined> {
  if (core.env.KOLVATOR_MUSIC_DIR) return core.env.KOLVATOR_MUSIC_DIR.trim() || undefined;
  const settings = readJson(settingsFile(core), readRecord);
  // A settings file that exists but gives no record ends the search here, so a usual folder does
  // not silently replace whatever the host had chosen.
  if (!settings && existsSync(settingsFile(core))) return undefined;
  const chosen = textOf(settings?.musicFolder).trim();
  if (chosen && existsSync(chosen)) return chosen;
  for (const usual of ['Music/Tramvela', 'Music', 'Muzyka']) {
    if (await isFolder(join(homedir(), usual))) return join(homedir(), usual);
  }
  return undefined;
}

/** Czy jest co zagrać: plik mógł zniknąć albo leżeć poza folderem domowym. O adres w sieci pyta dopiero odtwarzacz. */
export async function hasSound(frame: Frame, audio: string): Promise<boolean> {
  const { places } = frame.audio;
  if (isWebAddress(audio) || (await places.resolveVdjOrOggFile(audio, true))) return true;
  for (const path of asReceivedOrDecoded(audio)) {
    // `/uploads/a.mp3` looks absolute too, so upload references are exempt; another absolute path
    // outside the allowed places moves on to the next spelling.
    if (isAbsolute(path) && !isUploadReference(path) && !isKolvatorPathAllowed(path)) continue;
    if (await places.musicTrackLocalPath(path)) return true;
    const folder = !isAbsolute(path) && (await getKolvatorMusicFolder(frame));
    if (folder && (await regularFile(join(folder, sanitizeAudioPath(path))))) return true;
  }
  return false;
}

async function getKolvatorMusicFolders(core: Core): Promise<string[]> {
  const main = await getKolvatorMusicFolder(core);
  const folders = new Set(main ? [main] : []);
  for (const folder of folderNames(readJson(settingsFile(core), readRecord)?.musicFolders)) {
    if (await isFolder(folder)) folders.add(folder);
  }
  return [...folders];
}

/** Czyta po kawałku, żeby duży dysk nie zatrzymał gry, a każdy folder raz, bo skróty potrafią się zapętlić. */
export async function* scanFolderForAudio(folder: string, visited?: Set<string>): AsyncGenerator<AudioFile> {
  try {
    // Passing `visited` also switches on the descent into subfolders; without it only this one
    // folder is read. Real paths are compared, so two links to one place count once.
    const place = await realpath(folder);
    if (visited?.has(place)) return;
    visited?.add(place);
    for await (const entry of await opendir(folder, { bufferSize: 128 })) {
      const path = join(folder, entry.name);
      // A directory entry describes the link itself, so stat has to tell what it points to; a
      // broken link gives undefined and is skipped.
      const kind = entry.isSymbolicLink() ? await stat(path).catch(() => undefined) : entry;
      if (kind?.isFile() && isAudioFileName(entry.name)) yield { path, name: entry.name };
      else if (kind?.isDirectory() && visited) yield* scanFolderForAudio(path, visited);
    }
  } catch {
    // Folder, którego nie ma albo nie wolno czytać, nie przerywa szukania w pozostałych.
  }
}

const alphabet = new Intl.Collator('pl');

/** Pierwsze pliki według nazwy. Trzyma tylko czołówkę: sortowanie całego dysku zatrzymałoby grę. */
export async function firstByName(sources: AsyncIterable<AudioFile>[], filter: string, count: number) {
  const best: AudioFile[] = [];
  // The list may grow to twice `count` before it is sorted and cut. With 100, the 201st match
  // triggers one sort that leaves 100, so sorting does not run for each file.
  const trim = () => best.sort((a, b) => alphabet.compare(a.name, b.name)).splice(count);
  // An accented letter can be stored as one character or as a letter plus a mark; NFC on both
  // sides makes the two forms match.
  const wanted = filter.normalize('NFC').toLowerCase();
  for (const source of sources) {
    for await (const file of source) {
      if (file.name.normalize('NFC').toLowerCase().includes(wanted)) best.push(file);
      if (best.length > 2 * count) trim();
    }
  }
  trim();
  return best;
}

/** Szukanie wśród wgranych dźwięków i nagrań VirtualDJ; każde z nich gra spod `/uploads/`. */
export function uploadSearch({ audio }: Frame) {
  async function* uploaded(): AsyncGenerator<AudioFile> {
    const seen = new Set<string>();
    for (const folder of audio.places.searched) {
      for await (const { name } of scanFolderForAudio(folder)) {
        // When two folders hold the same name, the one searched earlier wins, since both would get
        // the same address.
        if (!seen.has(name)) yield { path: `/uploads/${name}`, name };
        seen.add(name);
      }
    }
  }
  return answer(async (req) => ({ files: await firstByName([uploaded()], asked(req, 'q'), 100) }));
}

/** Foldery z muzyką gospodarza. */
export function musicFolderRoutes(frame: Frame): Router {
  const routes = Router();

  routes.get(
    '/settings',
    answer(async () => ({
      musicFolder: (await getKolvatorMusicFolder(frame)) ?? '',
      musicFolders: await getKolvatorMusicFolders(frame),
    })),
  );
  routes.post(
    '/settings',
    answer(async (req) => {
      const musicFolder = readText(bodyOf(req).musicFolder, 4096)?.trim() ?? '';
      await writeJson(settingsFile(frame), {
        musicFolder,
        musicFolders: folderNames(bodyOf(req).musicFolders),
      });
      return SUCCESS;
    }),
  );

  routes.get(
    '/audio-files',
    answer(async (req) => {
      const folder = asked(req, 'folder');
      if (folder && !isKolvatorPathAllowed(folder)) {
        throw new Refusal(403, 'Folder niedozwolony (tylko ~ lub /Volumes)');
      }
      if (folder && !(await isFolder(folder))) throw new Refusal(404, 'Folder nie istnieje');
      const folders = folder ? [folder] : await getKolvatorMusicFolders(frame);
      // All scans share one set, so overlapping folders list a file once: if `Music` is scanned
      // first, a separately listed `Music/Tramvela` inside it yields nothing more. The scans are
      // generators and read nothing until firstByName pulls from them, one after another.
      const visited = new Set<string>();
      const scans = folders.map((one) => scanFolderForAudio(resolve(one), visited));
      return { files: await firstByName(scans, asked(req, 'q'), 300) };
    }),
  );

  // Makes two routes, `/native-open-file` answering with `filePath` and `/native-open-directory`
  // with `dirPath`. A failed desktop call still gives a normal answer, with null and a message.
  for (const [dialog, field] of Object.entries({ file: 'filePath', directory: 'dirPath' })) {
    routes.post(
      `/native-open-${dialog}`,
      answer(() =>
        frame.callDesktop(`/open-${dialog}`).then(
          (reply) => ({ [field]: reply[field] ?? null }),
          () => ({ [field]: null, error: 'Okno wyboru działa tylko w programie na komputerze.' }),
        ),
      ),
    );
  }
  return routes;
}
