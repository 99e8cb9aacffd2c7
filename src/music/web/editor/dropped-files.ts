import { isSound } from '../../../ui/web/editor/heard-sound.ts';
import { isAudioFileName } from '../../common/names.ts';
import { isPlaylistFileName, parsePlaylistText } from '../../common/playlists.ts';

export interface Dropped {
  files: File[];
  /** Ścieżki z upuszczonego tekstu. */
  paths: string[];
}

/** Listy M3U i PLS też przedstawiają się jako `audio/`. */
export const isAudioFile = (file: File): boolean =>
  isAudioFileName(file.name) || (isSound(file) && !isPlaylistFileName(file.name));

/** Z folderu bierze się tylko to, co wygląda na muzykę: okładki i teksty leżą obok niej zawsze. */
const belongsToMusic = (file: File) =>
  isAudioFile(file) || file.type.startsWith('video/') || isPlaylistFileName(file.name);

/** Folder oddaje wpisy porcjami, aż do pustej; błąd kończy go na tym, co już jest. */
async function readAllDirectoryEntries(reader: FileSystemDirectoryReader): Promise<FileSystemEntry[]> {
  const batch = await new Promise<FileSystemEntry[]>((done) => reader.readEntries(done, () => done([])));
  return batch.length > 0 ? [...batch, ...(await readAllDirectoryEntries(reader))] : [];
}

async function walkFileEntry(entry: FileSystemEntry, found: File[], isInFolder = false): Promise<void> {
  if (entry.isDirectory) {
    const children = await readAllDirectoryEntries((entry as FileSystemDirectoryEntry).createReader());
    for (const child of children) await walkFileEntry(child, found, true);
    return;
  }
  const file = await new Promise<File | undefined>((done) =>
    (entry as FileSystemFileEntry).file(done, () => done(undefined)),
  );
  if (file && (!isInFolder || belongsToMusic(file))) found.push(file);
}

const pathsFromDataTransferText = (data: DataTransfer) =>
  parsePlaylistText(data.getData('text/uri-list') || data.getData('text/plain'), 'drop.txt');

export async function filesFromDataTransfer(data: DataTransfer): Promise<Dropped> {
  // Po pierwszym `await` przeglądarka zabiera dane upuszczenia.
  const entries = [...data.items].flatMap((item) => item.webkitGetAsEntry() ?? []);
  const plain = [...data.files];
  const paths = pathsFromDataTransferText(data);

  const walked: File[] = [];
  for (const entry of entries) await walkFileEntry(entry, walked);
  const files = walked.length > 0 ? walked : plain;
  return { files, paths: files.length > 0 ? [] : paths };
}
