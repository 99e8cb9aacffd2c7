import { join } from 'node:path';
import { type FileTrip, readBasis } from '../../../core/common/file-marks.ts';
import { counted } from '../../../core/common/polish.ts';
import { readRecord, readText } from '../../../core/common/read.ts';
import type { Core } from '../../../core/server/core.ts';
import type { EventFamily, PageConnection } from '../../../core/server/hub.ts';
import { relatedFiles } from '../../../core/server/media/references.ts';
import { regularFile } from '../../../core/server/media/regular-file.ts';
import type { UploadStore } from '../../../core/server/media/upload-store.ts';
import { markOfFile, withTrip } from '../../../core/server/storage/documents.ts';
import { readJson } from '../../../core/server/storage/json-file.ts';
import { createNamedSets } from '../../../core/server/storage/named-sets.ts';
import { moveUserPathsToTrash } from '../../../core/server/storage/recycle-bin.ts';
import type { EditorDeleteStatus, EditorFileContent, EditorRelatedFiles } from '../common/editor-events.ts';
import { quizFileName } from '../common/quiz-name.ts';
import { getQuizFiles, loadQuestions } from './quiz-files.ts';

const NO_FILES: EditorRelatedFiles = { files: [], safeFiles: [], sharedFiles: [] };

const isPlainName = (name: string) => name !== '' && !/^\.{1,2}$|[/\\]/.test(name);

/** Quizy gospodarza na dysku, tak jak widzi je edytor. */
export function createEditorFiles(
  core: Core,
  { removeFileFromIndex }: Pick<UploadStore, 'removeFileFromIndex'>,
): EventFamily {
  const { places, devSync, io, liveContent } = core;
  const { quizzesDir, uploadsDir } = places;
  const sets = createNamedSets(core, { folder: 'quizzes', mirror: 'quizzes' });

  const findQuiz = async (name: string) =>
    isPlainName(name) ? regularFile(join(quizzesDir, name)) : undefined;

  function sendLists({ socket }: PageConnection) {
    const names = getQuizFiles(quizzesDir);
    io.emit('files_list', names);
    socket.emit('editor_files_list', names);
  }

  async function loadFile(filename: string): Promise<EditorFileContent> {
    const path = await findQuiz(filename);
    if (!path) return { filename, questions: [], options: {}, thanksScreen: null };
    const quiz = loadQuestions(quizzesDir, filename, Date.now());
    const file = readJson(path);
    const { questions: _, disableTimePoints: _off, thanksScreen: _end, ...rest } = readRecord(file) ?? {};
    return {
      filename,
      ...quiz,
      ...(Object.keys(rest).length > 0 && { rest }),
      ...(file !== undefined && { stored: { mark: markOfFile(path) } }),
    };
  }

  async function saveFile(connection: PageConnection, typed: string, content: unknown, basis: unknown) {
    const trip: FileTrip = { basis: readBasis(basis) };
    const answer = (success: boolean, message: string): void => {
      connection.socket.emit('editor_save_status', {
        success,
        message,
        ...(trip.basis && { stored: trip.stored }),
      });
    };
    const name = quizFileName(typed);
    if (name === undefined) return answer(false, 'Brak nazwy pliku');
    try {
      await withTrip(trip, () => sets.save(name, content));
    } catch (error) {
      console.error(`❌ Nie zapisano quizu ${name}:`, error);
      return answer(false, `Błąd zapisu: ${(error as Error).message}`);
    }
    answer(true, `Zapisano ${name}`);
    sendLists(connection);
  }

  /** Do Kosza, razem z kopią w folderze programu. */
  async function discard(path: string, mirror: string) {
    await moveUserPathsToTrash(path);
    if (await regularFile(path)) throw new Error('plik nadal jest na dysku');
    await devSync.devSyncDelete(mirror);
  }

  async function deleteFile(
    filename: string,
    path: string,
    deleteRelated: boolean,
  ): Promise<EditorDeleteStatus> {
    const { safeFiles, sharedFiles } = deleteRelated
      ? await relatedFiles({ places, liveContent }, path)
      : NO_FILES;
    const errors: string[] = [];
    let media = 0;
    const attempt = async (name: string, work: () => Promise<void>) => {
      try {
        await work();
        return true;
      } catch (error) {
        errors.push(`Błąd usuwania ${name}: ${(error as Error).message}`);
        return false;
      }
    };
    for (const file of safeFiles) {
      const upload = await regularFile(join(uploadsDir, file));
      if (!upload) continue;
      const gone = await attempt(file, async () => {
        await discard(upload, `public/uploads/${file}`);
        await removeFileFromIndex(file);
      });
      if (gone) media++;
    }
    await attempt(filename, () => discard(path, `public/quizzes/${filename}`));
    const parts = [
      `Przeniesiono do Kosza: ${filename}`,
      media > 0 &&
        ` oraz ${counted(media, 'plik multimedialny', 'pliki multimedialne', 'plików multimedialnych')}`,
      sharedFiles.length > 0 &&
        `. Zachowano ${counted(sharedFiles.length, 'plik używany', 'pliki używane', 'plików używanych')} przez inne quizy`,
      errors.length > 0 && `. Błędy: ${errors.join(', ')}`,
    ];
    return {
      success: errors.length === 0,
      message: parts.filter(Boolean).join(''),
      skippedFiles: sharedFiles,
      trashed: true,
    };
  }

  async function answerDelete(connection: PageConnection, filename: string, deleteRelated: boolean) {
    const answer = (status: EditorDeleteStatus): void => {
      connection.socket.emit('editor_delete_status', status);
    };
    if (!filename) return answer({ success: false, message: 'Błąd: Brak nazwy pliku' });
    const path = await findQuiz(filename);
    if (!path) return answer({ success: false, message: `Plik ${filename} nie istnieje` });
    try {
      const status = await deleteFile(filename, path, deleteRelated);
      sendLists(connection);
      answer(status);
    } catch (error) {
      console.error(`❌ Nie usunięto quizu ${filename}:`, error);
      answer({ success: false, message: `Błąd usuwania: ${(error as Error).message}` });
    }
  }

  return (connection) => {
    const { socket } = connection;
    connection.onHost('editor_get_files', () => {
      socket.emit('editor_files_list', getQuizFiles(quizzesDir));
    });
    connection.onHost('editor_load_file', async (name) => {
      socket.emit('editor_file_content', await loadFile(readText(name) ?? ''));
    });
    connection.onHost('editor_save_file', async ({ filename, content, basis }) => {
      const typed = readText(filename);
      if (typed !== undefined && content) await saveFile(connection, typed, content, basis);
    });
    connection.onHost('editor_get_related_files', async (name) => {
      const path = await findQuiz(readText(name) ?? '');
      const related = path && relatedFiles({ places, liveContent }, path);
      const found = await Promise.resolve(related).catch((error) => {
        console.error('❌ Nie sprawdzono plików quizu:', error);
        return undefined;
      });
      socket.emit('editor_related_files', found || NO_FILES);
    });
    connection.onHost('editor_delete_file', ({ filename, deleteRelated }) =>
      answerDelete(connection, readText(filename) ?? '', deleteRelated === true),
    );
  };
}
