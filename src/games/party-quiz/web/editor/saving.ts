/*
 * Connects the editor to the server's quiz files over the socket. Outgoing calls ask for the file
 * list, load, save and delete; the replies arrive as separate events and are handed to the files
 * panel or to socketFiles, which matches them with waiting loads and saves. The shared
 * createServerSaving drives the whole flow and gets the party-specific steps as callbacks.
 */
import '../../common/events.ts';
import type { SaveBasis } from '../../../../core/common/file-marks.ts';
import { withoutJson } from '../../../../core/common/json.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { exportPackage, importPackage } from '../../../../ui/web/editor/packages.ts';
import { createFilesPanel } from '../../../quiz/web/editor/parts/files-panel.ts';
import { createServerSaving } from '../../../quiz/web/editor/parts/server-saving.ts';
import { createSocketFiles } from '../../../quiz/web/editor/parts/socket-files.ts';
import { cleanPartyFilename, isReadable } from '../../common/party-file.ts';
import { EMPTY_FORM, nameFor } from '../../common/party-writing.ts';
import type { PartyEditor } from './party-editor.ts';

/** Zestaw bez powitania dostaje takie, jakie ma pusty edytor, a nie to, które zostało po poprzednim zestawie. */
const USUAL_WELCOME = { subtitle: EMPTY_FORM.subtitle, logoUrl: EMPTY_FORM.logoUrl };

/** Zdarzenia, którymi pliki Party Quizu chodzą między stroną a folderem programu. */
export function createPartySaving(editor: PartyEditor, connection: Connection, redraw: () => void) {
  const askFiles = () => connection.send('party_editor_get_files');
  const files = createFilesPanel({
    askFiles,
    askRelated: (name) => connection.send('party_editor_get_related_files', name),
    remove: (filename, deleteRelated) =>
      connection.send('party_editor_delete_file', { filename, deleteRelated }),
    // The saving constant is declared further down, so it may be read only when this callback runs
    // later, not while the panel is being created.
    needs: (upload) => saving.needs(upload),
    redraw,
  });
  const socketFiles = createSocketFiles(connection);

  // Asks again after a reconnect too, so the list does not stay as it was before the connection
  // dropped.
  connection.onConnect(askFiles);
  connection.on('party_editor_files_list', files.setNames);
  connection.on('party_editor_related_files', files.takeRelated);
  connection.on('party_editor_delete_status', files.takeDeleteStatus);
  connection.on('party_editor_save_status', socketFiles.takeStatus);
  // Fields in meta win over the same names in rest, and questions win over both. Content that
  // isReadable rejects is passed on as undefined, so the waiting load still gets an answer.
  connection.on('party_editor_file_content', ({ filename, questions, meta, rest, stored }) =>
    socketFiles.takeContent(
      filename,
      isReadable({ meta })
        ? { ...rest, ...meta, welcome: meta.welcome ?? USUAL_WELCOME, questions }
        : undefined,
      stored,
    ),
  );

  const saving = createServerSaving(
    {
      editor,
      pack: exportPackage,
      unpack: async (file) => ({ data: await importPackage(file) }),
    },
    {
      files,
      // Applies the naming for the current list kind first, then cleans the result, then drops the
      // .json ending.
      fileName: (typed) => withoutJson(cleanPartyFilename(nameFor(typed, editor.form.isSideList))),
      load: (name) => socketFiles.load(name, () => connection.send('party_editor_load_file', name)),
      async save({ filename, content, isCopy, previous }) {
        // Poprzednia nazwa każe serwerowi przenieść plik; kopia zostawia oryginał.
        const file = { filename, content, ...(!isCopy && { previousFilename: previous }) };
        // Kept as a function so socketFiles.save can supply the basis when it sends, while the
        // name and content stay fixed for this save.
        const emit = (basis?: SaveBasis) => connection.send('party_editor_save_file', { ...file, basis });
        // Returns the name from the save result, not the requested one, so the two may differ.
        return (await socketFiles.save(file, emit)).filename;
      },
    },
  );
  return { ...saving, files };
}
