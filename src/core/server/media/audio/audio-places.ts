import { basename, extname, isAbsolute, join, relative, resolve, sep } from 'node:path';
import { isUploadReference, isVdjOrOggPath } from '../../../common/play-address.ts';
import type { Core } from '../../core.ts';
import { type Computer, thisComputer } from '../../storage/data-paths.ts';
import { regularFile } from '../regular-file.ts';
import { createSavedPaths } from './saved-paths.ts';

export const STREAM_AUDIO_EXT: ReadonlySet<string> = new Set(
  '.mp3 .wav .m4a .aac .ogg .oga .opus .flac .aif .aiff .wma .vdjsample .webm .mp4 .m4v .mov'.split(' '),
);

export const isStreamableMediaPath = (path: string): boolean =>
  STREAM_AUDIO_EXT.has(extname(path).toLowerCase());

/** Muzyka gospodarza: jego folder domowy, a na Macu także podłączone dyski. */
export function isKolvatorPathAllowed(path: string, { platform, home } = thisComputer()): boolean {
  const allowed = platform === 'darwin' ? [home, '/Volumes'] : [home];
  return allowed.some((folder) => {
    const inside = relative(folder, resolve(path));
    return !isAbsolute(inside) && inside.split(sep)[0] !== '..';
  });
}

/** Tu VirtualDJ trzyma nagrania samplera; na Linuksie go nie ma. */
function virtualDjRecordings({ platform, home, env }: Computer = thisComputer()): string | undefined {
  const recordings = ['VirtualDJ', 'Sampler', 'Recordings.bank'];
  if (platform === 'darwin') return join(home, 'Library', 'Application Support', ...recordings);
  if (platform === 'win32') return join(env.APPDATA || home, ...recordings);
  return undefined;
}

export interface AudioPlaces {
  /** Foldery, w których dźwięk znajduje się po samej nazwie. */
  readonly searched: readonly string[];
  /** Kto nie jest gospodarzem, słucha z dysku tylko tego, co wymienia któryś z zapisanych plików. */
  isSavedPath(path: string): Promise<boolean>;
  /** Plik VirtualDJ albo Ogg, który wolno odtworzyć tej stronie. */
  resolveVdjOrOggFile(path: string, isOperator?: boolean): Promise<string | undefined>;
  /** Plik do zmierzenia głośności, niezależnie od tego, jak zapisał go edytor. */
  resolveLocalAudioFilePath(reference: unknown): Promise<string | undefined>;
  /** Plik utworu z listy gry muzycznej. */
  musicTrackLocalPath(audio: unknown): Promise<string | undefined>;
}

export function createAudioPlaces({ places }: Pick<Core, 'places'>): AudioPlaces {
  const uploadFolders = [places.uploadsDir, join(places.publicDir, 'uploads')];
  const isSavedPath = createSavedPaths(places.dataDir);
  const recordings = virtualDjRecordings();
  const searched = recordings ? [...uploadFolders, recordings] : uploadFolders;

  /** Foldery z odwołania nie grają roli, więc `..` nie wyprowadzi poza przeszukiwane miejsca. */
  const findByName = (reference: string) => firstFile(searched, basename(reference));

  async function resolveVdjOrOggFile(path: string, isOperator = false) {
    const readings = asReceivedOrDecoded(path.trim());
    for (const text of readings) {
      const isAllowed = isAbsolute(text) && isKolvatorPathAllowed(text) && isStreamableMediaPath(text);
      const file = isAllowed && (await regularFile(resolve(text)));
      if (file && (isOperator || (await isSavedPath(file)))) return file;
    }
    for (const text of readings.filter(isVdjOrOggPath)) {
      const file = await findByName(text);
      if (file) return file;
    }
    return undefined;
  }

  async function resolveLocalAudioFilePath(reference: unknown) {
    const text = typeof reference === 'string' ? withoutStreamRoute(reference.trim()) : undefined;
    if (!text) return undefined;
    // Najpierw pełna ścieżka: w uploads może leżeć inny utwór o tej samej nazwie.
    const exact = isAbsolute(text) ? await regularFile(text) : undefined;
    return exact ?? (await findByName(text)) ?? regularFile(resolve(sanitizeAudioPath(text)));
  }

  async function musicTrackLocalPath(audio: unknown) {
    const text = typeof audio === 'string' ? audio.trim() : '';
    if (!text || /^https?:/i.test(text)) return undefined;
    if (isUploadReference(text)) {
      const name = sanitizeAudioPath(text).slice('uploads/'.length);
      const upload = await firstFile(uploadFolders, name);
      if (upload) return upload;
    } else if (isAbsolute(text)) return regularFile(text);
    return resolveLocalAudioFilePath(text);
  }

  return { searched, isSavedPath, resolveVdjOrOggFile, resolveLocalAudioFilePath, musicTrackLocalPath };
}

export const sanitizeAudioPath = (path: string): string =>
  path
    .split(/[\\/]/)
    .filter((part) => part && part !== '..')
    .join('/');

function decoded(text: string): string | undefined {
  try {
    return decodeURIComponent(text);
  } catch {
    return undefined;
  }
}

/** `Hity%202019.mp3` bywa prawdziwą nazwą pliku, a bywa ścieżką zakodowaną dwa razy. */
export function asReceivedOrDecoded(path: string): [string, ...string[]] {
  const plain = decoded(path) ?? path;
  return plain === path ? [path] : [path, plain];
}

/** Edytor kafelków zapisuje czasem gotowy adres odtwarzania zamiast nazwy pliku. */
function withoutStreamRoute(reference: string): string | undefined {
  if (!reference.startsWith('/api/audio/stream?path=')) return reference;
  return decoded(new URL(reference, 'http://localhost').searchParams.get('path') ?? '');
}

async function firstFile(folders: readonly string[], name: string): Promise<string | undefined> {
  for (const folder of folders) {
    const file = await regularFile(join(folder, name));
    if (file) return file;
  }
  return undefined;
}
