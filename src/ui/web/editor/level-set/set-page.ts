/*
 * Mounts the question-set editor as one lit template rendered straight into the document body. The
 * editor and the AI helper hold the state, and `page` turns that state into markup. Handlers
 * change the state or call the editor, and a redraw then renders the whole page again. The same
 * file handler serves both the page-wide drop and the file button. Mounting builds the editor
 * first, then the AI helper that takes it, draws once, and only then starts the library refresh
 * and the AI start-up.
 */
import '../../admin-key.ts';
import { html, nothing, render, type TemplateResult } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import { fieldValue } from '../../dom.ts';
import { unlessInHand } from '../../field-in-hand.ts';
import { steadyRedraw } from '../../steady-redraw.ts';
import { balanceText, MODE_PAGES, spinner } from '../ai-parts.ts';
import { dropFiles, fileButton, keepPageOnDrop } from '../file-drop.ts';
import { fold } from '../fold.ts';
import { aiBox } from './ai-box.ts';
import { questionCard } from './question-card.ts';
import { createSetAi, type SetAi } from './set-ai.ts';
import { createSetEditor, type SetEditor, type SetKind } from './set-editor.ts';

const MODES = {
  Familiada: '/ai-editor.html?mode=familiada',
  'Party Quiz': '/ai-editor.html?mode=party',
  Quiz: '/ai-editor.html?mode=quiz',
  Milionerzy: MODE_PAGES.milionerzy,
  'Postaw na milion': MODE_PAGES.pnm,
};

/** Cała strona edytora zestawu z poziomami. */
export function mountSetEditor(kind: SetKind): SetEditor {
  // `draw` closes over `editor` and `ai`, which are assigned just below. It must not run before
  // both exist, because reading a `const` too early throws a ReferenceError.
  const draw = () => render(page(editor, ai, addQuestion), document.body);
  const editor: SetEditor = createSetEditor(kind, steadyRedraw(draw));
  const ai = createSetAi(editor);

  function addQuestion() {
    const added = editor.add();
    // Drawn directly, so the new card is already in the DOM when the next line looks for it.
    draw();
    // The position in the list picks the card, so the page must hold one `.level-card` per
    // question, in the same order. When nothing is found, the optional calls below do nothing.
    const card = document.querySelectorAll('.level-card')[editor.state.set.questions.indexOf(added)];
    const field = card?.querySelector<HTMLElement>('input, textarea');
    // Focus without scrolling, otherwise the browser's own jump would compete with the smooth
    // scroll on the next line.
    field?.focus({ preventScroll: true });
    field?.scrollIntoView({ behavior: 'smooth', block: 'center' });
  }

  const drop = dropFiles('*', ai.take);
  document.body.addEventListener('drop', drop.drop);
  keepPageOnDrop();
  draw();
  // Neither call is awaited, so the page is already drawn and the editor is returned without
  // waiting for them.
  void editor.refreshLib();
  void ai.start();
  return editor;
}

function header({ game }: SetKind, { box }: SetAi) {
  // The current tab is found by comparing the key from `MODES` with `game`. The two texts must be
  // identical, or no tab is marked as the current page.
  const link = ([name, address]: [string, string]) =>
    name === game ? html`<strong aria-current="page">${name}</strong>` : html`<a href=${address}>${name}</a>`;
  return html`
    <header class="top">
      <h1>Studio pytań · ${game}</h1>
      <a class="balance" href="/moje-konto.html" title="Moje konto">${balanceText(box.tokens)}</a>
      <a class="button" href="/start.html">Zamknij</a>
      <nav class="tabs">${Object.entries(MODES).map(link)}</nav>
    </header>`;
}

function setCard(editor: SetEditor, take: (files: File[]) => void) {
  const { state, file } = editor;
  function pick(event: Event) {
    const picker = event.currentTarget as HTMLSelectElement;
    // Read before the reset below, which overwrites the user's choice. An empty value is the
    // placeholder option and opens nothing.
    const name = picker.value;
    // Lista pokazuje zawsze to, co naprawdę jest otwarte, także po odmowie i po błędzie.
    picker.value = file.name ?? '';
    if (name) void editor.open(name);
  }
  function retitle(event: Event) {
    // The title changes in place and the page is redrawn around it. `unlessInHand` leaves the
    // focused field alone, so the redraw does not disturb typing.
    state.set.title = fieldValue(event);
    editor.redraw();
  }
  return html`
    <section class="card name set-card">
      <input class="title" placeholder="Tytuł zestawu" aria-label="Tytuł zestawu" .value=${unlessInHand(state.set.title)} @input=${retitle}>
      <select aria-label="Otwórz zestaw" @change=${pick}>
        <option value="" .selected=${!file.name}>📂 Otwórz zestaw…</option>
        ${repeat(
          state.library,
          (entry) => entry.file,
          (entry) =>
            html`<option value=${entry.file} .selected=${entry.file === file.name}>${entry.label}</option>`,
        )}
      </select>
      ${fileButton({ label: 'Z dysku', accept: '.json', take })}
      <button type="button" class="button" title="Wyczyść listę i zacznij od nowa" @click=${editor.startNew}>Nowy zestaw</button>
    </section>`;
}

/**
 * The two parts of the invitation wrap the bold button name, so any space or punctuation after it
 * has to come with the second part.
 */
const emptyList = ([before, after]: SetKind['ai']['invitation']) => html`
  <div class="state">
    <h2>Tu pojawią się pytania.</h2>
    <p>${before} <b>✨ Ułóż pytania</b>${after}</p>
    <p class="muted">Każdy tekst poprawisz, klikając w niego.</p>
  </div>`;

function page(editor: SetEditor, ai: SetAi, addQuestion: () => void): TemplateResult {
  const { kind, state } = editor;
  const { questions } = state.set;
  // Cards are keyed by the question object itself, so a question moved in the list keeps its DOM,
  // while a copy put in its place gets a new card. The `main` look goes to saving once there are
  // questions, and to adding when the list is empty and `ai.box.missing` is set. Saving and
  // checking are disabled while the AI is busy, but adding a question is not.
  return html`
    ${header(kind, ai)}
    <aside>
      ${setCard(editor, ai.take)}
      ${aiBox(editor, ai)}
      ${kind.rules ? fold('Zasady', html`<p class="small">${kind.rules}</p>`) : nothing}
    </aside>
    <main>
      ${
        questions.length
          ? repeat(
              questions,
              (question) => question,
              (question) => questionCard(editor, question),
            )
          : emptyList(kind.ai.invitation)
      }
      <footer class="commands">
        <p class="line ${state.status.look}" role="status" ?hidden=${!state.status.text}>${ai.box.busy ? spinner : nothing}${state.status.text}</p>
        <p class="line facts">
          <span>${questions.length ? kind.countLine(questions) : nothing}</span>
          <span class="wait" ?hidden=${!editor.file.unsaved}>● niezapisane</span>
        </p>
        <button type="button" class="button ${questions.length ? 'main' : ''}" ?disabled=${ai.box.busy} @click=${editor.save}>💾 Zapisz</button>
        <button type="button" class="button ${ai.box.missing && !questions.length ? 'main' : ''}" @click=${addQuestion}>➕ Pytanie</button>
        <button type="button" class="button" ?disabled=${ai.box.busy} @click=${ai.review}>🔎 Sprawdź błędy (AI)</button>
      </footer>
    </main>`;
}
