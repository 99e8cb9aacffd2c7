/*
 * Draws the whole quiz editor page from an editor object and from the parts that differ between
 * the two editors. It keeps no state of its own: form fields, question cards and the check all
 * live in `editor`, and edits go back through `editor.change` or the editor handed to each card.
 * The caller renders the returned template again after a change, and lit updates just what
 * differs.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { guard } from 'lit/directives/guard.js';
import { repeat } from 'lit/directives/repeat.js';
import { checkBox } from '../../../../ui/web/editor/fields.ts';
import { fold } from '../../../../ui/web/editor/fold.ts';
import { kindsFrom, LEGEND_ORDER } from '../../common/question-kinds.ts';
import {
  addButtons,
  type Imports,
  importButtons,
  nameField,
  noQuestions,
  pasteDialog,
  thanksFields,
} from './parts/page-parts.ts';
import type { PhotoLists } from './parts/photo-lists.ts';
import { questionCard } from './question-card.ts';
import type { QuizEditor } from './quiz-editor.ts';

/** To, co jest tylko w jednym z edytorów. */
export interface EditorParts {
  header: TemplateResult;
  imports: Imports;
  /** Pliki na serwerze. */
  files?: () => TemplateResult;
  photoLists?: PhotoLists;
  /**
   * Parts given as functions are called at each drawing, so they can show something that changes,
   * such as a list of uploads. An editor that lacks them leaves the place empty.
   */
  uploads?: () => TemplateResult;
  commands: TemplateResult;
  dialogs?: () => TemplateResult;
}

/**
 * Kinds with `photoText` get a button only in an editor with photo games. The label is the
 * editor's own button text if there is one, otherwise the name of the kind.
 */
const addButtonsOf = (photoGames: boolean) =>
  kindsFrom()
    .filter(([, { card }]) => photoGames || !card.photoText)
    .map(([type, { name, editor }]) => [type, editor?.button ?? name] as const);

/**
 * The first two rows describe scoring rules, the rest come from the question kinds. A kind without
 * `legend` gets no row, even if its `editor.legend` is set; that text only replaces an existing
 * one.
 */
const LEGEND: readonly (readonly [term: string, text: string])[] = [
  ['Speedrun', 'punkty tylko dla 10 pierwszych (1000→100)'],
  ['Eliminacja', 'zła odpowiedź = odpadasz, wynik zerowany'],
  ...LEGEND_ORDER.flatMap(([, { name, legend, editor }]) =>
    legend ? [[editor?.name ?? name, editor?.legend ?? legend] as const] : [],
  ),
];

/**
 * Some of the pieces used here are constants declared further down, which works because the page
 * is drawn after the module has loaded.
 */
export function editorPage(editor: QuizEditor, parts: EditorParts): TemplateResult {
  return html`
    <header class="top">${parts.header}</header>
    <aside>
      ${nameField(editor.form.filename, (filename) => editor.change({ filename }))}
      ${fold('📂 Pliki: wczytaj, importuj, usuń', filesPanel(parts))}
      ${fold('⚙️ Opcje gry i ekran końcowy', settings(editor))}
    </aside>
    <main>
      ${questions(editor, parts)}
      ${addButtons(editor.cards, addButtonsOf(editor.storage.photoGames))}
      ${legend}
      ${parts.uploads?.() ?? nothing}
      <footer class="commands">${parts.commands}</footer>
    </main>
    ${pasteDialog(parts.imports)}${editor.check.view()}${parts.dialogs?.() ?? nothing}`;
}

const filesPanel = ({ files, imports }: EditorParts) =>
  html`${files?.() ?? nothing}${importButtons(imports)}`;

function settings(editor: QuizEditor) {
  const { disableTimePoints } = editor.form;
  return html`
      ${checkBox('🚫 Wyłącz punkty za czas (tylko poprawność)', {
        id: 'disableTimePoints',
        checked: disableTimePoints,
        toggle: (checked) => editor.change({ disableTimePoints: checked }),
      })}
      ${thanksFields(editor, editor.storage.media, 'Pusty ekran pokaże domyślny tekst „Dziękuję za udział w zabawie” z tytułem quizu.')}`;
}

/**
 * Cards are keyed, so a moved card keeps its elements and what was typed in them. `guard` compares
 * by identity: an edited card has to be a new object, because a change made inside the old one
 * would not be drawn. When the flag moves from the third card to the seventh, just those two are
 * drawn again. Numbers start at 1, while `flagged` counts from 0.
 */
function questions(editor: QuizEditor, { photoLists }: EditorParts) {
  const { list } = editor.cards;
  const { flagged } = editor.check;
  return html`
    <div id="questions-container">
      ${repeat(
        list,
        ({ key }) => key,
        (card, index) =>
          // Przy dwustu pytaniach każda litera rysuje tylko swoją kartę.
          guard([card, index, index === flagged], () =>
            questionCard(card, { editor, photoLists, number: index + 1, flagged: index === flagged }),
          ),
      )}
    </div>
    ${list.length === 0 ? noQuestions : nothing}`;
}

/**
 * Built once when the module loads, since its texts do not depend on the quiz.
 */
const legend = html`
  <details class="legend" open>
    <summary>📋 Legenda typów pytań</summary>
    <ul>${LEGEND.map(([term, text]) => html`<li><b>${term}</b> – ${text}</li>`)}</ul>
  </details>`;
