import '../../common/events.ts';
import { withoutJson } from '../../../../core/common/json.ts';
import { textOfFile } from '../../../../core/common/text-file.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { createEditorDocument } from '../../../../ui/web/editor/document.ts';
import { download, downloadJson } from '../../../../ui/web/editor/download.ts';
import { exportPackage, importPackage } from '../../../../ui/web/editor/packages.ts';
import { showEditorStatus as showStatus } from '../../../../ui/web/editor/status.ts';
import { createFilesPanel } from '../../../quiz/web/editor/parts/files-panel.ts';
import { askCopyName, mayStartAnew, showCleared } from '../../../quiz/web/editor/parts/server-parts.ts';
import { createSocketSaves } from '../../../quiz/web/editor/parts/socket-saves.ts';
import { cleanPartyFilename, isReadable } from '../../common/party-file.ts';
import { nameFor, type PartyQuizFile } from '../../common/party-writing.ts';
import type { PartyEditor } from './party-editor.ts';

/** `name` ma tylko treść, która przynosi własną nazwę do pola. */
interface Content {
  data: unknown;
  name?: string;
}

const complain = (error: Error) => showStatus(error.message, 'error');

/** Drogi quizu na stronę i z niej: folder programu, dysk, schowek i pakiety. */
export function createSaving(editor: PartyEditor, connection: Connection, redraw: () => void) {
  const askFiles = () => connection.send('party_editor_get_files');
  const files = createFilesPanel({
    askFiles,
    askRelated: (name) => connection.send('party_editor_get_related_files', name),
    remove: (filename, deleteRelated) =>
      connection.send('party_editor_delete_file', { filename, deleteRelated }),
    showStatus,
    redraw,
  });
  const saves = createSocketSaves(connection, showStatus);
  let awaited: { name: string; take(data: object | undefined): void } | undefined;
  let outgoing: { content: object; isCopy: boolean } = { content: {}, isCopy: false };

  const opened = createEditorDocument<Content>({
    content: () => ({ data: editor.content() }),
    show: ({ data, name }) => editor.processData(data, name),
    names: () => files.names,
    async load(name) {
      if (!connection.send('party_editor_load_file', name)) {
        throw new Error('Brak połączenia z programem – nie wczytano quizu.');
      }
      const data = await new Promise((take) => {
        awaited = { name, take };
      });
      if (!data) throw new Error(`Nie wczytano „${name}”: plik jest uszkodzony albo już go nie ma.`);
      return { data, name: withoutJson(name) };
    },
    async save(filename): Promise<string | undefined> {
      const { content, isCopy } = outgoing;
      // Poprzednia nazwa każe serwerowi przenieść plik; kopia zostawia oryginał.
      const file = { filename, content, ...(!isCopy && { previousFilename: opened.name }) };
      return (await saves.send(file, () => connection.send('party_editor_save_file', file), isCopy)).filename;
    },
  });

  connection.onConnect(askFiles);
  connection.on('party_editor_files_list', files.setNames);
  connection.on('party_editor_related_files', files.takeRelated);
  connection.on('party_editor_delete_status', files.takeDeleteStatus);
  connection.on('party_editor_save_status', saves.takeStatus);
  connection.on('party_editor_file_content', ({ filename, questions, meta, rest }) => {
    if (filename === awaited?.name)
      awaited.take(isReadable({ meta }) ? { ...rest, ...meta, questions } : undefined);
  });

  async function save(name: string, content: PartyQuizFile, isCopy: boolean) {
    outgoing = { content, isCopy };
    return opened.save(withoutJson(cleanPartyFilename(name))).catch(complain);
  }

  /** Quiz spoza folderu nie dziedziczy pliku po poprzednim, więc jego zapis niczego nie przeniesie. */
  function takeImport(data: unknown, name?: string) {
    if (typeof data !== 'object' || data === null) throw new Error('to nie jest quiz');
    opened.replace({ data, name }, { unsaved: true });
  }

  return {
    files,

    async loadFromServer() {
      if (files.chosen && (await opened.open(files.chosen).catch(complain)))
        editor.syncSideListFilenameField();
    },

    newQuiz() {
      if (!mayStartAnew(editor.cards)) return;
      opened.replace({ data: [], name: '' });
      showCleared(files);
    },

    saveToServer: () => editor.checked('save', (quiz) => void save(editor.form.filename, quiz, false)),

    saveAsNew() {
      const typed = editor.collectData() && askCopyName(editor.form.filename);
      if (!typed) return;
      const filename = nameFor(typed, editor.form.isSideList);
      // Nazwa zmienia się dopiero z gotową kopią: inaczej następny zapis przeniósłby oryginał.
      editor.checked('save', async (quiz) => {
        if (await save(filename, quiz, true)) editor.change({ filename });
      });
    },

    downloadQuiz: () =>
      editor.checked('download', (quiz) => downloadJson(quiz, `${withoutJson(editor.form.filename)}.json`)),

    downloadPackage: () =>
      editor.checked('download', (quiz) =>
        exportPackage(quiz).then(
          (archive) => download(archive, `${editor.form.filename || 'quiz'}-pakiet.zip`),
          ({ message }: Error) => showStatus(`Błąd pobierania pakietu: ${message}`, 'error'),
        ),
      ),

    async loadFromFile(file: File) {
      try {
        const data: unknown = JSON.parse(await textOfFile(file));
        if (await opened.mayDrop()) takeImport(data, withoutJson(file.name));
      } catch {
        showStatus('Błąd pliku', 'error');
      }
    },

    async loadFromPackage(file: File) {
      if (!(await opened.mayDrop())) return;
      await importPackage(file)
        .then(takeImport)
        .catch(({ message }: Error) => showStatus(`Błąd importu pakietu: ${message}`, 'error'));
    },

    async loadFromPaste(text: string) {
      if (text.trim() === '') return true;
      try {
        const data: unknown = JSON.parse(text);
        if (await opened.mayDrop()) takeImport(data);
        return true;
      } catch {
        showStatus('Błąd JSON', 'error');
        return false;
      }
    },
  };
}
