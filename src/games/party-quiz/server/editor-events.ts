/*
 * Answers the quiz editor's socket events for listing, loading, saving and deleting files. The
 * save and remove helpers turn refusals and disk errors into a status object, which the handlers
 * send back to the asking page only. Loading and saving run inside withTrip, which carries the
 * mark of the file the page opened and brings back the stored one. Once files change, the side
 * lists are read again and sent to all pages, and the asking page gets a new list of names.
 */
import { type FileTrip, readBasis } from '../../../core/common/file-marks.ts';
import { readList, readRecord, readText, textOf, type UnknownRecord } from '../../../core/common/read.ts';
import type { PageConnection } from '../../../core/server/hub.ts';
import type { Frame } from '../../../core/server/room.ts';
import { isAsOpened, withTrip } from '../../../core/server/storage/documents.ts';
import type { PartyEditorStatus } from '../common/events.ts';
import {
  cleanPartyFilename,
  ensurePartySideListFilename,
  isPartyGoldenFile,
  sideListLabelOf,
  stripPartySideListFilename,
} from '../common/party-file.ts';
import type { PartyFiles } from './party-files.ts';

const NO_NAME = 'Brak nazwy pliku';
const NO_MEDIA = { files: [], safeFiles: [], sharedFiles: [] };
const refusal = (message: string): PartyEditorStatus => ({ success: false, message });

/** Nazwa i flagi pliku idą za tym, czy jest listą boczną. */
function marked(typed: string, content: UnknownRecord): { name: string; content: UnknownRecord } {
  // Only a literal true makes a side list. Otherwise all three list flags are dropped and the name
  // loses its side-list form, so a former side list can be saved as a plain quiz.
  const { partySideList, sideListLabel, partyMainList: _main, ...plain } = content;
  if (partySideList !== true) return { name: stripPartySideListFilename(typed), content: plain };
  const name = ensurePartySideListFilename(typed);
  return {
    name,
    content: { ...content, sideListLabel: textOf(sideListLabel).trim() || sideListLabelOf(name) },
  };
}

export function editorEvents(
  { uploads }: Frame,
  files: PartyFiles,
  { socket, onHost }: PageConnection,
): void {
  const { sets } = files;
  const sendNames = () => socket.emit('party_editor_files_list', files.getPartyQuizEditorFiles());

  async function save(typed: string, previous: string, sent: UnknownRecord | undefined) {
    if (typed === '') return refusal(NO_NAME);
    // Only a missing or non-list questions field is refused; an empty array can be saved.
    if (!sent || !readList(sent.questions)) return refusal('Brak pytań w pliku');
    const { name, content } = marked(typed, sent);
    // Tested on the name after marked has adjusted it, since that is the name the file would be
    // written under.
    if (isPartyGoldenFile(name)) return refusal('Pod tą nazwą leży złota lista. Wybierz inną.');
    // Case is ignored so that going from 'Quiz' to 'quiz' is no rename: on a disk that ignores
    // case, removing the old name would take the file just saved.
    const isOtherFile = previous.toLowerCase() !== name.toLowerCase();
    try {
      // The new file is written before the old one is touched, so a failed save leaves the
      // previous quiz in place.
      await sets.save(name, content);
    } catch (error) {
      return refusal(`Błąd zapisu: ${(error as Error).message}`);
    }
    const old = isOtherFile && !isPartyGoldenFile(previous) && sets.own(previous);
    // Plik, który tymczasem zmieniło inne urządzenie, zostaje.
    if (old && isAsOpened(old)) {
      // A failed removal is only logged, because the content is already stored under the new name
      // and the save did succeed.
      await sets
        .remove(previous)
        .catch((error: Error) =>
          console.warn('⚠️ Party Quiz: nie usunięto starego pliku', previous, error.message),
        );
    }
    return { success: true, message: `Zapisano ${name}`, filename: name };
  }

  async function remove(name: string, withMedia: boolean) {
    if (name === '') return refusal(NO_NAME);
    if (!sets.own(name) || isPartyGoldenFile(name)) return refusal(`Plik ${name} nie istnieje`);
    try {
      // Media are looked up through the quiz's name, so this comes before the quiz is removed. The
      // uploads are discarded last: if removing the quiz fails, its media stay.
      const { safeFiles } = withMedia ? await sets.media(name) : NO_MEDIA;
      await sets.remove(name);
      for (const file of safeFiles) await uploads.discard(file);
      return { success: true, message: `Przeniesiono do Kosza: ${name}`, trashed: true as const };
    } catch (error) {
      console.error('❌ Błąd usuwania Party Quiz:', error);
      return refusal(`Błąd usuwania: ${(error as Error).message}`);
    } finally {
      // Runs after failures too, since an error while discarding media comes when the quiz is
      // already gone. The refreshed names go out before the caller sends the delete status.
      files.refreshPartySideListsFromDisk();
      sendNames();
    }
  }

  // Names the known fields just to leave them out of rest. Returns false when nothing is left
  // over, and spreading false adds no key to the reply.
  function unknownFields(name: string) {
    const {
      questions,
      disableTimePoints,
      gameMode,
      defaultPoints,
      thanksScreen,
      welcome,
      partySideList,
      sideListLabel,
      partyMainList,
      ...rest
    } = readRecord(sets.load(name)) ?? {};
    return Object.keys(rest).length > 0 && { rest };
  }

  onHost('party_editor_get_files', (which) => {
    if (readRecord(which)?.mainOnly === true)
      socket.emit('party_editor_files_list', files.getPartyQuizMainFiles());
    else sendNames();
  });
  onHost('party_editor_load_file', (sent) => {
    const filename = readText(sent) ?? '';
    const trip: FileTrip = {};
    const file = withTrip(trip, () => files.loadPartyQuestions(filename));
    socket.emit('party_editor_file_content', {
      filename,
      ...file,
      stored: trip.stored,
      ...(file.meta.gameMode && unknownFields(filename)),
    });
  });
  onHost('party_editor_save_file', async ({ filename, previousFilename, content, basis }) => {
    const trip: FileTrip = { basis: readBasis(basis) };
    const status = await withTrip(trip, () =>
      save(cleanPartyFilename(filename), cleanPartyFilename(previousFilename), readRecord(content)),
    );
    // The stored mark is included only if the page sent a readable basis; a save without one gets
    // the bare status.
    socket.emit('party_editor_save_status', { ...status, ...(trip.basis && { stored: trip.stored }) });
    if (!status.success) return;
    // The variant that reconciles names with flags is needed here, because the saved content may
    // have changed those flags.
    files.reloadPartySideListsForFile();
    sendNames();
  });
  // A failed lookup is logged and answered with empty lists, so the page still gets its reply.
  onHost('party_editor_get_related_files', async (name) => {
    const related = await sets.media(readText(name) ?? '').catch((error) => {
      console.error('❌ Błąd party_editor_get_related_files:', error);
      return NO_MEDIA;
    });
    socket.emit('party_editor_related_files', related);
  });
  onHost('party_editor_delete_file', async ({ filename, deleteRelated }) => {
    socket.emit('party_editor_delete_status', await remove(readText(filename) ?? '', deleteRelated === true));
  });
}
