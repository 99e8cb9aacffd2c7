import { basename, extname, isAbsolute, join, relative, resolve, sep } from 'node:path';
import type { Core } from '../../core.ts';
import { type Computer, thisComputer } from '../../storage/data-paths.ts';
import { regularFile } from '../regular-file.ts';
import { createSavedPaths } from './saved-paths.ts';

export const STREAM_AUDIO_EXT: ReadonlySet<string> = new Set(
  '.mp3 .wav .m4a .aac .ogg .oga .opus .flac .aif .aiff .wma .vdjsample .webm .mp4 .m4v .mov'.split(' '),
);

export const isStreamableMediaPath = (path: string): boolean =>
  STREAM_AUDIO_EXT.has(extname(path).toLowerCase());

export const isVdjOrOggPath = (name: string): boolean => /\.(vdjsample|ogg)$/i.test(name.trim());

const isUploadReference = (audio: string) => /^\/*uploads\//i.test(audio);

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

/** Adres, pod którym telewizor zagra utwór zapisany w polu `audio`. */
export function musicGamePlayUrl(audio: string, isDiskPath = isAbsolute): string {
  if (!audio || audio.startsWith('http')) return audio;
  if (isVdjOrOggPath(audio)) return `/api/audio/stream?path=${encodeURIComponent(audio)}`;
  // Ścieżka z `/uploads/` na początku też wygląda na miejsce na dysku, więc ma pierwszeństwo.
  if (isUploadReference(audio)) return `/${audio.replace(/^\/+/, '')}`;
  if (isDiskPath(audio)) return `/api/kolvator/stream?path=${encodeURIComponent(audio)}`;
  return `/uploads/${audio}`;
}

export interface AudioPlaces {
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
    const text = decoded(path.trim()) ?? path.trim();
    if (isAbsolute(text) && isKolvatorPathAllowed(text) && isStreamableMediaPath(text)) {
      const file = await regularFile(resolve(text));
      if (file && (isOperator || (await isSavedPath(file)))) return file;
    }
    return isVdjOrOggPath(text) ? findByName(text) : undefined;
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

  return { isSavedPath, resolveVdjOrOggFile, resolveLocalAudioFilePath, musicTrackLocalPath };
}

const sanitizeAudioPath = (path: string) =>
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
