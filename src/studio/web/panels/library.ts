import { html, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import type { FileTrip } from '../../../core/common/file-marks.ts';
import { withoutJson } from '../../../core/common/json.ts';
import { countedQuestions } from '../../../core/common/polish.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { agreesTo, askName } from '../../../ui/web/editor/ask.ts';
import { agreeWithoutUploads } from '../../../ui/web/editor/document.ts';
import { downloadPackage, exportPackage } from '../../../ui/web/editor/packages.ts';
import { getJson, onTrip, post, reach } from '../../../ui/web/requests.ts';
import { packageBody, type WorkingSet } from '../../common/save-copy.ts';
import { positive } from '../../common/set-file.ts';
import { accepted, whileBusy } from '../requests.ts';
import { drawing, opened, redraw, renderCards, sayError, startConversation, state } from '../state.ts';

export const library = { files: [] as string[], chosen: '' };

const addressOf = (name: string) => `/api/ai-import/library/${encodeURIComponent(name)}?mode=${state.mode}`;

const readSet = (name: string) =>
  accepted<WorkingSet & { filename: string }>(reach(addressOf(name), {}), 'Nie udało się wczytać.');

export async function refreshLibrary(keep?: string): Promise<void> {
  const { mode } = state;
  const reply = await getJson<{ files?: string[] }>(`/api/ai-import/library?mode=${mode}`).catch(
    () => undefined,
  );
  if (mode !== state.mode) return;
  const wanted = keep ?? library.chosen;
  library.files = reply?.files ?? [];
  library.chosen = library.files.includes(wanted) ? wanted : '';
  redraw();
}

async function loadLibraryQuiz() {
  const { chosen } = library;
  if (!chosen) return sayError('Wybierz zapisany zestaw.');
  if (!(await opened.mayDrop())) return;
  void whileBusy('Wczytuję zestaw…', 'Nie udało się wczytać zestawu.', async () => {
    const trip: FileTrip = {};
    const read = await onTrip(trip, () => readSet(chosen));
    const { mode, filename, questions, quizMeta, partyMeta, defaultPoints } = read;
    if (mode !== state.mode) return '';
    Object.assign(state, { questions, quizMeta, partyMeta, defaultPoints: positive(defaultPoints) ?? 10 });
    state.name = withoutJson(filename);
    startConversation();
    renderCards();
    opened.replace('', { from: filename, mark: trip.stored?.mark });
    return `Wczytano ${countedQuestions(questions.length)} z ${filename}`;
  });
}

async function deleteLibraryQuiz() {
  const { chosen } = library;
  if (!(await agreesTo('Usuń', `Usunąć zestaw „${withoutJson(chosen)}”? Trafi do Kosza.`))) return;
  void whileBusy('Usuwam zestaw…', 'Nie udało się usunąć zestawu.', async () => {
    await accepted(fetch(addressOf(chosen), { method: 'DELETE' }), 'Nie udało się usunąć.');
    if (state.name === withoutJson(chosen)) state.name = '';
    // Te pytania są już tylko na stronie.
    if (opened.name === chosen) opened.forget();
    await refreshLibrary();
    return `Usunięto ${chosen}`;
  });
}

async function renameLibraryQuiz() {
  const from = library.chosen;
  const label = withoutJson(from);
  const to = await askName(`Nowa nazwa zestawu „${label}”:`, label);
  if (!to || to === label) return;
  const failed = 'Nie udało się zmienić nazwy.';
  void whileBusy('Zmieniam nazwę…', failed, async () => {
    const request = post('/api/ai-import/rename', { mode: state.mode, from, to });
    const { filename } = await accepted<{ filename: string }>(request, failed);
    if (opened.name === from) {
      opened.renamed(filename);
      state.name = withoutJson(filename);
    }
    await refreshLibrary(filename);
    return `Nowa nazwa: ${withoutJson(filename)}`;
  });
}

async function duplicateLibraryQuiz() {
  const { chosen } = library;
  const name = await askName('Nazwa kopii:', `${withoutJson(chosen)} (kopia)`);
  if (!name) return;
  const failed = 'Nie udało się zapisać kopii.';
  void whileBusy('Kopiuję…', failed, async () => {
    const copy = { ...(await readSet(chosen)), filename: name, overwrite: false };
    const { filename } = await accepted<{ filename: string }>(post('/api/ai-import/save', copy), failed);
    await refreshLibrary(chosen);
    return `Zapisano kopię: ${withoutJson(filename)}`;
  });
}

function exportStudioPackage() {
  if (state.questions.length === 0) return sayError('Nie ma pytań do spakowania — wczytaj albo ułóż zestaw.');
  const failed = 'Nie udało się spakować.';
  void whileBusy('Pakuję zestaw z plikami…', failed, async () => {
    await agreeWithoutUploads();
    const archive = await exportPackage(packageBody(state)).catch((cause) => {
      throw new Error(failed, { cause });
    });
    const name = (state.name.trim() || 'zestaw').replace(/[\\/:*?"<>|]+/g, '_');
    return downloadPackage(archive, name) ?? 'Pakiet ZIP pobrany.';
  });
}

const choose = drawing((event: Event) => {
  library.chosen = fieldValue(event);
});

const onChosen = (label: string, press: () => void) =>
  html`<button type="button" class="button quiet" ?disabled=${!library.chosen} @click=${press}>${label}</button>`;

export const libraryBar = (): TemplateResult => html`
  <nav class="library" aria-label="Biblioteka">
    <select aria-label="Zapisane zestawy" @change=${choose}>
      <option value="" .selected=${live(!library.chosen)}>Zapisane zestawy…</option>
      ${library.files.map(
        (name) =>
          html`<option value=${name} .selected=${live(name === library.chosen)}>${withoutJson(name)}</option>`,
      )}
    </select>
    <button type="button" class="button" @click=${loadLibraryQuiz}>Wczytaj</button>
    ${onChosen('Zmień nazwę', renameLibraryQuiz)}
    ${onChosen('Duplikuj', duplicateLibraryQuiz)}
    <button type="button" class="button quiet" @click=${exportStudioPackage}
      title="Zestaw z obrazkami i muzyką w jednym pliku ZIP — do przeniesienia na inny komputer">📦 Pakiet ZIP</button>
    ${onChosen('Usuń', deleteLibraryQuiz)}
  </nav>`;

export const unsavedBadge = (): TemplateResult =>
  html`<span class="unsaved wait small" ?hidden=${!opened.unsaved}>● niezapisane zmiany</span>`;
