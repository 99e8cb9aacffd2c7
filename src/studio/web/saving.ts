import { html, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { withoutJson } from '../../core/common/json.ts';
import { countedQuestions } from '../../core/common/polish.ts';
import { fieldValue } from '../../ui/web/dom.ts';
import { agreesTo, askName } from '../../ui/web/editor/ask.ts';
import { createCheckDialog } from '../../ui/web/editor/check-dialog.ts';
import { post } from '../../ui/web/requests.ts';
import { contentForSave } from '../common/save-copy.ts';
import { validateStudioQuestions } from '../common/validation.ts';
import { library, refreshLibrary, unsavedBadge } from './panels/library.ts';
import { accepted, readJsonResponse, whileBusy } from './requests.ts';
import { reviewButton } from './review.ts';
import { opened, redraw, sayError, state } from './state.ts';

const NAME_HINT = 'np. Astronomia weselna';

export const validation = createCheckDialog(redraw, {
  title: 'Sprawdzenie zestawu',
  withErrors: 'Wykryto braki – warto je poprawić. Możesz zapisać mimo to.',
  withWarnings: 'Są drobne ostrzeżenia. Sprawdź je albo zapisz.',
});

const savePayload = (overwrite: boolean) => ({
  mode: state.mode,
  filename: state.name.trim(),
  loadedFilename: opened.name ?? '',
  overwrite,
  ...contentForSave(state),
});

async function send(overwrite: boolean): Promise<{ filename: string; count: number }> {
  const response = await post('/api/ai-import/save', savePayload(overwrite));
  const { exists, error } = await readJsonResponse<{ exists?: boolean }>(response.clone());
  if (response.status === 409 && exists) {
    const question = `${error || 'Taki zestaw już istnieje.'} Nadpisać go tym, co masz teraz w Studio? Stary trafi do Kosza.`;
    if (await agreesTo('Zastąp', question)) return send(true);
    document.getElementById('set-name')?.focus();
    throw new Error('Nie zapisano — zmień nazwę zestawu.');
  }
  return accepted(response, 'Błąd zapisu');
}

async function doSave(): Promise<string> {
  const { history } = state;
  let [filename, count] = ['', 0];
  const isSaved = await opened.save(opened.name ?? '', async () => {
    ({ filename, count } = await send(false));
    return filename;
  });
  if (!isSaved) return '';
  if (history === state.history) state.name = withoutJson(filename);
  await refreshLibrary(filename);
  return `Zapisano ${countedQuestions(count)} jako ${filename}`;
}

function validateAndSave() {
  const save = () => void whileBusy('Zapisuję…', 'Nie udało się zapisać.', doSave);
  validation.showValidationModal(validateStudioQuestions(state.questions), save, null);
}

async function requestSave() {
  if (state.questions.length === 0) return sayError('Nie ma pytań do zapisu.');
  const file = opened.name || library.chosen;
  const note = 'Plik jeszcze nie istnieje — wpisz nazwę, pod jaką zapisać pytania.';
  const name = file
    ? state.name.trim() || withoutJson(file)
    : await askName('Nazwa zestawu', state.name, { note, placeholder: NAME_HINT });
  if (!name) return;
  state.name = name;
  validateAndSave();
}

function typed(event: Event) {
  state.name = fieldValue(event);
}

export const saveBlock = (): TemplateResult => html`
  <footer class="commands">
    <label class="field">
      <span>Nazwij zestaw pytań ${unsavedBadge()}</span>
      <input id="set-name" autocomplete="off" placeholder=${NAME_HINT} .value=${live(state.name)} @input=${typed}>
    </label>
    ${reviewButton()}
    <button type="button" class="button ${state.questions.length ? 'main' : ''}" ?disabled=${state.busy}
      @click=${requestSave}>Zapisz</button>
  </footer>`;
