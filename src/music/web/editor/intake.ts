import { isWebAddress, kolvatorPlayUrl } from '../../../core/common/play-address.ts';
import { textOfFile } from '../../../core/common/text-file.ts';
import { displayNameFromAudioPath, uid, withoutExtension } from '../../common/names.ts';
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

export const cloneTracks = (tracks: readonly MusicTrack[]): MusicTrack[] =>
  tracks.map((track) => ({ ...track, id: uid() }));

export async function canPlay(url: string): Promise<boolean> {
  return isWebAddress(url) || (await fetch(url, { method: 'HEAD' })).ok;
}

/** Tylko okna programu wiedzą, gdzie leży upuszczony plik. */
async function nativePathForFile(file: File): Promise<string> {
  return (await globalThis.kolvatorNative?.pathForFile(file).catch(() => '')) ?? '';
}

async function uploadBrowserFiles(files: readonly File[]): Promise<Stored[]> {
  const form = new FormData();
  for (const file of files) form.append('files', file, file.name);
  return (await ask<{ files: Stored[] }>('POST', '/api/kolvator/upload-audio', form)).files;
}

/** Nagrania zostają tam, gdzie leżą, chyba że serwer ich stamtąd nie zagra, jak z pendrive'a. */
async function storeAudio(files: readonly File[]): Promise<Stored[]> {
  const inPlace: Stored[] = [];
  for (const file of files) {
    const path = await nativePathForFile(file);
    if (!path || !(await canPlay(kolvatorPlayUrl(path)))) return uploadBrowserFiles(files);
    inPlace.push({ path, name: displayNameFromAudioPath(file.name) });
  }
  return inPlace;
}

const nextTrackColor = ({ tracks }: EditedBank) => RGB_16[tracks.length % RGB_16.length];

/** Dopisuje do banku najpierw ścieżki z list, potem nagrania; to, co już w nim jest, pomija. */
export async function addFilesToCurrentBank(bank: EditedBank, { files, paths }: Dropped, coloured: boolean) {
  function pushTrackIfNew(audio: string, displayName = displayNameFromAudioPath(audio)) {
    if (!audio || bank.tracks.some((track) => track.audio === audio)) return;
    bank.tracks.push({ id: uid(), audio, displayName, ...(coloured && { color: nextTrackColor(bank) }) });
  }

  const playlists = files.filter(({ name }) => isPlaylistFileName(name));
  if (playlists[0] && playlists.length === 1 && bank.tracks.length === 0) {
    bank.name = withoutExtension(playlists[0].name).trim() || bank.name;
  }
  for (const playlist of playlists) {
    for (const path of parsePlaylistText(await textOfFile(playlist).catch(() => ''), playlist.name))
      pushTrackIfNew(path);
  }
  for (const path of paths) pushTrackIfNew(path);
  for (const { path, name } of await storeAudio(files.filter(isAudioFile))) pushTrackIfNew(path, name);
}
