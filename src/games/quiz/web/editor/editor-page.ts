import { html, nothing, type TemplateResult } from 'lit';
import { guard } from 'lit/directives/guard.js';
import { repeat } from 'lit/directives/repeat.js';
import { checkBox } from '../../../../ui/web/editor/fields.ts';
import { fold } from '../../../../ui/web/editor/fold.ts';
import {
  addButtons,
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
  /** Pliki na serwerze. */
  files?: () => TemplateResult;
  photoLists?: PhotoLists;
  uploads?: () => TemplateResult;
  commands: TemplateResult;
  dialogs?: () => TemplateResult;
}

const ADD_BUTTONS = [
  ['QUIZ', 'QUIZ (Wielokrotny)'],
  ['VOTE', 'Głosowanie'],
  ['MUSIC', 'Muzyka'],
  ['VOTE_IMG', 'Foto Głos'],
  ['HOT_OR_NOT', 'HOT OR NOT'],
  ['ESTIMATION', 'Szacowanie'],
  ['OPEN', 'Pytanie otwarte'],
  ['LETTER', '🔤 Pytanie z literą'],
  ['SHIPS', '⚓ Statki'],
] as const;
const PHOTO_BUTTONS = [
  ['WYBORCZY', '👑 Wyborczy'],
  ['HNC', '🏆 Hot or Not Champ.'],
] as const;

const LEGEND = {
  Speedrun: 'punkty tylko dla 10 pierwszych (1000→100)',
  Eliminacja: 'zła odpowiedź = odpadasz, wynik zerowany',
  Szacowanie: 'gracze wpisują liczbę, wygrywa najbliższy',
  'Hot or Not': 'dwa obrazki, wybór A lub B',
  Quiz: 'pytanie z poprawną odpowiedzią (wielokrotny wybór)',
  Głosowanie: 'wybór A lub B (bez poprawnej odpowiedzi)',
  'Foto głos': 'głosowanie z obrazkiem',
  'Pytanie otwarte': 'chmura słów, dogrywka TAK/NIE (bez punktów)',
  'Pytanie z literą': 'gracze wpisują wyraz na przypisaną literę, chmura słów, dogrywka TAK/NIE',
  Muzyka: 'pytanie z dźwiękiem',
  Statki: 'gra w statki, strzały po kolei, trafienie = 100 pkt',
};

export function editorPage(editor: QuizEditor, parts: EditorParts): TemplateResult {
  return html`
    <header class="top">${parts.header}</header>
    <aside>
      ${nameField(editor.form.filename, (filename) => editor.change({ filename }))}
      ${fold('📂 Pliki: wczytaj, importuj, usuń', filesPanel(editor, parts))}
      ${fold('⚙️ Opcje gry i ekran końcowy', settings(editor))}
    </aside>
    <main>
      ${questions(editor, parts)}
      ${addButtons(editor.cards, [...ADD_BUTTONS, ...(editor.storage.photoGames ? PHOTO_BUTTONS : [])])}
      ${legend}
      ${parts.uploads?.() ?? nothing}
      <footer class="commands">${parts.commands}</footer>
    </main>
    ${pasteDialog(editor)}${editor.check.view()}${parts.dialogs?.() ?? nothing}`;
}

const filesPanel = (editor: QuizEditor, { files }: EditorParts) =>
  html`${files?.() ?? nothing}${importButtons(editor)}`;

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

const legend = html`
  <details class="legend" open>
    <summary>📋 Legenda typów pytań</summary>
    <ul>${Object.entries(LEGEND).map(([term, text]) => html`<li><b>${term}</b> – ${text}</li>`)}</ul>
  </details>`;
