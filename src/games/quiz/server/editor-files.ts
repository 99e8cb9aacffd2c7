/*
 * Lists, loads, saves and deletes the host's quiz files for the editor, answering with a status or
 * content message. Names are resolved through one set of named files, and loading or deleting a
 * name it does not own ends in empty content or an error text. A successful save and a finished
 * deletion also send fresh lists, so other open panels learn of the change.
 */
import { type FileTrip, readBasis } from '../../../core/common/file-marks.ts';
import { counted } from '../../../core/common/polish.ts';
import { readRecord, readText } from '../../../core/common/read.ts';
import type { Core } from '../../../core/server/core.ts';
import type { EventFamily, PageConnection } from '../../../core/server/hub.ts';
import type { UploadStore } from '../../../core/server/media/upload-store.ts';
import { markOfFile, withTrip } from '../../../core/server/storage/documents.ts';
import { readJson } from '../../../core/server/storage/json-file.ts';
import { createNamedSets } from '../../../core/server/storage/named-sets.ts';
import type { EditorDeleteStatus, EditorFileContent, EditorRelatedFiles } from '../common/editor-events.ts';
import { quizFileName } from '../common/quiz-name.ts';
import { getQuizFiles, loadQuestions } from './quiz-files.ts';

const NO_FILES: EditorRelatedFiles = { files: [], safeFiles: [], sharedFiles: [] };

/** Quizy gospodarza na dysku, tak jak widzi je edytor. */
export function createEditorFiles(core: Core, uploads: Pick<UploadStore, 'discard'>): EventFamily {
  const { io } = core;
  const { quizzesDir } = core.places;
  const sets = createNamedSets(core, { folder: 'quizzes', mirror: 'quizzes' });

  // files_list goes to every connection, the editor's own list only to the panel that caused the
  // change.
  function sendLists({ socket }: PageConnection) {
    const names = getQuizFiles(quizzesDir);
    io.emit('files_list', names);
    socket.emit('editor_files_list', names);
  }

  // An unknown name gives an empty quiz. It carries no mark, and neither does a file whose JSON
  // cannot be read.
  function loadFile(filename: string): EditorFileContent {
    const path = sets.own(filename);
    if (!path) return { filename, questions: [], options: {}, thanksScreen: null };
    const quiz = loadQuestions(quizzesDir, filename, Date.now());
    const file = readJson(path);
    // Fields the editor has no place for travel as rest: a file with autor: 'Basia' gives { autor:
    // 'Basia' }. Without this the editor would not know of them and could not send them back.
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
    // trip.stored is read when the status leaves, not when trip is created, so it shows what the
    // trip holds after the save. With no basis, stored is left out.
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

  // The media are worked out while the quiz still exists, because they are looked up by its name.
  // They are discarded one at a time and the quiz goes last.
  async function deleteFile(filename: string, deleteRelated: boolean): Promise<EditorDeleteStatus> {
    const { safeFiles, sharedFiles } = deleteRelated ? await sets.media(filename) : NO_FILES;
    const errors: string[] = [];
    let media = 0;
    // A failure becomes a text in errors and the work goes on, so one stuck picture does not keep
    // the quiz from being removed.
    const attempt = (name: string, work: () => Promise<unknown>) =>
      work().catch((error: Error) => errors.push(`Błąd usuwania ${name}: ${error.message}`));
    for (const file of safeFiles)
      await attempt(file, async () => {
        // Only a confirmed discard is counted: four safe files with one refusal give media = 3.
        if (await uploads.discard(file)) media++;
      });
    await attempt(filename, () => sets.remove(filename));
    // Parts that are false drop out before joining. Three media and two shared files give „oraz 3
    // pliki multimedialne. Zachowano 2 pliki używane przez inne quizy”.
    const parts = [
      `Przeniesiono do Kosza: ${filename}`,
      media > 0 &&
        ` oraz ${counted(media, 'plik multimedialny', 'pliki multimedialne', 'plików multimedialnych')}`,
      sharedFiles.length > 0 &&
        `. Zachowano ${counted(sharedFiles.length, 'plik używany', 'pliki używane', 'plików używanych')} przez inne quizy`,
      errors.length > 0 && `. Błędy: ${errors.join(', ')}`,
    ];
    // One error is enough for success: false, even if the quiz itself is already gone.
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
    if (!sets.own(filename)) return answer({ success: false, message: `Plik ${filename} nie istnieje` });
    try {
      const status = await deleteFile(filename, deleteRelated);
      // The lists go out after a partial failure too, since the quiz may have been removed all the
      // same.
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
    connection.onHost('editor_load_file', (name) => {
      socket.emit('editor_file_content', loadFile(readText(name) ?? ''));
    });
    connection.onHost('editor_save_file', async ({ filename, content, basis }) => {
      const typed = readText(filename);
      // An empty name still goes through and is answered with „Brak nazwy pliku”. A name that is
      // not text, or missing content, ends without any status.
      if (typed !== undefined && content) await saveFile(connection, typed, content, basis);
    });
    connection.onHost('editor_get_related_files', async (name) => {
      // A failed check is logged and answered with empty lists, so the panel still gets its reply.
      const related = await sets.media(readText(name) ?? '').catch((error) => {
        console.error('❌ Nie sprawdzono plików quizu:', error);
        return NO_FILES;
      });
      socket.emit('editor_related_files', related);
    });
    // Only a literal true takes the media along; with anything else the quiz is deleted alone.
    connection.onHost('editor_delete_file', ({ filename, deleteRelated }) =>
      answerDelete(connection, readText(filename) ?? '', deleteRelated === true),
    );
  };
}
