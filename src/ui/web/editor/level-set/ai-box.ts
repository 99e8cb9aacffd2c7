import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { fieldValue } from '../../dom.ts';
import { pickFiles } from '../../pick-files.ts';
import { noteBlocks } from '../ai-parts.ts';
import { dropFiles } from '../file-drop.ts';
import type { SetAi } from './set-ai.ts';
import type { SetEditor } from './set-editor.ts';

const DOCUMENTS = '.txt,.md,.csv,.json,.pdf,.docx,.doc,.odt,.rtf,text/*,application/pdf';

/** Polecenie, materiał i uwagi AI. Upuszczony plik bierze cała strona. */
export function aiBox({ kind, state, redraw }: SetEditor, ai: SetAi): TemplateResult {
  const { box } = ai;
  const { promptHint, sourceHint, fileHint } = kind.ai;
  const drop = dropFiles('*', () => {});
  const typed = (field: 'prompt' | 'material') => (event: Event) => {
    box[field] = fieldValue(event);
  };
  function sendOnShortcut({ key, ctrlKey, metaKey }: KeyboardEvent) {
    if (key === 'Enter' && (ctrlKey || metaKey)) void ai.generate();
  }
  function detach() {
    box.file = undefined;
    redraw();
  }
  const attached = (file: File) => html`
    <p class="attached">📄 ${file.name} <button type="button" class="button quiet" title="Usuń plik" @click=${detach}>✕</button></p>`;
  const reply = state.conversation.notes;

  return html`
    <section class="card ai-box" aria-label="AI" ?data-empty=${state.set.questions.length === 0}>
      <textarea id="ai-prompt" aria-label="Polecenie dla AI" placeholder=${promptHint} .value=${live(box.prompt)}
        @input=${typed('prompt')} @keydown=${sendOnShortcut}></textarea>
      <textarea aria-label="Materiał dla AI" placeholder=${sourceHint} .value=${live(box.material)}
        @input=${typed('material')} @dragover=${drop.over} @dragleave=${drop.leave} @drop=${drop.leave}></textarea>
      ${box.file ? attached(box.file) : nothing}
      <p class="small muted">
        Plik: upuść na pole wyżej albo
        <button type="button" class="link" @click=${async () => ai.take(await pickFiles(DOCUMENTS))}>wybierz z dysku</button>.
        ${fileHint}
      </p>
      <button type="button" class="button ${state.set.questions.length || box.missing ? '' : 'main'}" ?disabled=${box.busy}
        @click=${ai.generate}>✨ Ułóż pytania</button>
      <div class="ai-notes">
        ${noteBlocks([
          ['AI pyta', reply?.askUser, 'asks'],
          ['Poprawki', reply?.notes.language],
          ['Do sprawdzenia', reply?.notes.ambiguities],
          ['Uwagi', reply?.notes.suggestions],
        ])}
      </div>
    </section>`;
}
