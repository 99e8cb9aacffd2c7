import { html, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { withoutJson } from '../../core/common/json.ts';
import { countedQuestions } from '../../core/common/polish.ts';
import { fieldValue } from '../../ui/web/dom.ts';
import { askName } from '../../ui/web/editor/ask.ts';
import { createCheckDialog } from '../../ui/web/editor/check-dialog.ts';
import { post } from '../../ui/web/requests.ts';
import { contentForSave } from '../common/save-copy.ts';
import { validateStudioQuestions } from '../common/validation.ts';
import { library, refreshLibrary, unsavedBadge } from './panels/library.ts';
import { accepted, whileBusy } from './requests.ts';
import { reviewButton } from './review.ts';
import { opened, redraw, sayError, state } from './state.ts';

const NAME_HINT = 'np. Astronomia weselna';

export const validation = createCheckDialog(redraw, {
  title: 'Sprawdzenie zestawu',
  withErrors: 'Wykryto braki – warto je poprawić. Możesz zapisać mimo to.',
  withWarnings: 'Są drobne ostrzeżenia. Sprawdź je albo zapisz.',
});

const savePayload = () => ({
  mode: state.mode,
  filename: state.name.trim(),
  loadedFilename: opened.name ?? '',
  // O tym, czy wolno zastąpić, rozstrzyga znak pliku.
  overwrite: true,
  ...contentForSave(state),
});

async function doSave(): Promise<string> {
  const { history } = state;
  let [filename, count] = ['', 0];
  const isSaved = await opened.save(state.name.trim(), async () => {
    const reply = post('/api/ai-import/save', savePayload());
    ({ filename, count } = await accepted<{ filename: string; count: number }>(reply, 'Błąd zapisu'));
    return filename;
  });
  if (!isSaved) {
    document.getElementById('set-name')?.focus();
    throw new Error('Nie zapisano — zmień nazwę zestawu.');
  }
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
