/*
 * Turns dropped files and paths into tracks of a bank, which is modified directly. Playlists are
 * read into paths, while other files are first converted to a recording the television can play
 * and then stored, either where they lie or by upload. Every route ends in the same check, which
 * compares audio paths and skips those already in the bank. Copying of tracks and a check of
 * whether a given address will play are offered separately.
 */
import { isWebAddress, kolvatorPlayUrl } from '../../../core/common/play-address.ts';
import { textOfFile } from '../../../core/common/text-file.ts';
import { asHeard, asMp3 } from '../../../ui/web/editor/heard-sound.ts';
import { isHeard, NotOnTv } from '../../../ui/web/editor/on-tv.ts';
import { displayNameFromAudioPath, isAudioFileName, uid, withoutExtension } from '../../common/names.ts';
import { isPlaylistFileName, parsePlaylistText } from '../../common/playlists.ts';
import { type MusicTrack, RGB_16 } from '../../common/tracks.ts';
import { ask } from '../ask.ts';
import { type Dropped, isAudioFile } from './dropped-files.ts';

/** Bank listy albo gra studia. */
export interface EditedBank {
  name: string;
  tracks: MusicTrack[];
}

interface Stored {
  path: string;
  name: string;
}

/**
 * New ids keep a copy distinguishable from its source when both end up in one list. The copy is
 * shallow.
 */
export const cloneTracks = (tracks: readonly MusicTrack[]): MusicTrack[] =>
  tracks.map((track) => ({ ...track, id: uid() }));

/**
 * HEAD asks for the status without the recording itself. A network failure rejects instead of
 * giving false.
 */
const isThere = async (url: string) => (await fetch(url, { method: 'HEAD' })).ok;

/** Dlaczego utwór będzie w sali ciszą; pusty, gdy zagra. */
export async function troubleWith(url: string): Promise<string> {
  // Web addresses are not checked, so an empty answer for them doesn't confirm that they play.
  if (isWebAddress(url)) return '';
  if (!(await isThere(url))) return 'Brak pliku:';
  return (await isHeard(url)) ? '' : 'Telewizor nie zagra:';
}

/** Tylko okna programu wiedzą, gdzie leży upuszczony plik. */
async function nativePathForFile(file: File): Promise<string> {
  // Empty both outside the program's window and when the lookup fails; storeAudio then uploads the
  // file.
  return (await globalThis.kolvatorNative?.pathForFile(file).catch(() => '')) ?? '';
}

/**
 * The reply has to list the files in the order they were sent, because storeAudio matches them by
 * position.
 */
async function uploadBrowserFiles(files: readonly File[]): Promise<Stored[]> {
  const form = new FormData();
  for (const file of files) form.append('files', file, file.name);
  return (await ask<{ files: Stored[] }>('POST', '/api/kolvator/upload-audio', form)).files;
}

/** Nagrania zostają tam, gdzie leżą, chyba że serwer ich stamtąd nie zagra, jak z pendrive'a. */
async function storeAudio(files: readonly File[]): Promise<Stored[]> {
  const inPlace = new Map<File, Stored>();
  for (const file of files) {
    const path = await nativePathForFile(file);
    if (path && (await isThere(kolvatorPlayUrl(path))))
      inPlace.set(file, { path, name: displayNameFromAudioPath(file.name) });
  }
  const others = files.filter((file) => !inPlace.has(file));
  const uploaded = others.length > 0 ? await uploadBrowserFiles(others) : [];
  // Restores the input order. For A, B, C with only B in place, the upload returns A and C, and
  // shift() hands them out around B. A file without an entry in the reply is left out.
  return files.flatMap((file) => inPlace.get(file) ?? uploaded.shift() ?? []);
}

/** Nagranie, które telewizor zagra, a listy przyjmą; `undefined`, gdy nic z niego nie będzie. */
async function recordingFrom(file: File): Promise<File | undefined> {
  if (!isAudioFile(file) && !file.type.startsWith('video/')) return undefined;
  const heard = isAudioFileName(file.name) ? asHeard(file) : asMp3(file);
  return heard.catch((error) => {
    // Only NotOnTv means a refused file; another error stops the whole intake.
    if (!(error instanceof NotOnTv)) throw error;
    return undefined;
  });
}

/**
 * Goes by the number of tracks and starts the palette again when it runs out.
 */
const nextTrackColor = ({ tracks }: EditedBank) => RGB_16[tracks.length % RGB_16.length];

/**
 * Dopisuje do banku najpierw ścieżki z list, potem nagrania; to, co już w nim jest, pomija.
 * Oddaje nazwy plików, których telewizor nie zagra.
 */
export async function addFilesToCurrentBank(
  bank: EditedBank,
  { files, paths }: Dropped,
  coloured: boolean,
): Promise<string[]> {
  function pushTrackIfNew(audio: string, displayName = displayNameFromAudioPath(audio)) {
    // Checked at each push, so duplicates within one drop are caught too.
    if (!audio || bank.tracks.some((track) => track.audio === audio)) return;
    bank.tracks.push({ id: uid(), audio, displayName, ...(coloured && { color: nextTrackColor(bank) }) });
  }

  const playlists = files.filter(({ name }) => isPlaylistFileName(name));
  // Must run before any track is added: a single playlist names the bank only while that bank is
  // empty.
  if (playlists[0] && playlists.length === 1 && bank.tracks.length === 0) {
    bank.name = withoutExtension(playlists[0].name).trim() || bank.name;
  }
  for (const playlist of playlists) {
    // A playlist that can't be read counts as empty text, so the remaining files still get their
    // turn.
    for (const path of parsePlaylistText(await textOfFile(playlist).catch(() => ''), playlist.name))
      pushTrackIfNew(path);
  }
  for (const path of paths) pushTrackIfNew(path);

  const recordings: File[] = [];
  const refused: string[] = [];
  for (const file of files.filter((each) => !playlists.includes(each))) {
    const recording = await recordingFrom(file);
    if (recording) recordings.push(recording);
    else refused.push(file.name);
  }
  for (const { path, name } of await storeAudio(recordings)) pushTrackIfNew(path, name);
  return refused;
}
