/*
 * Draws the answer area of a question card, with a different layout for each question type.
 * `answersSection` looks the type up in a table of render functions and falls back to the bare
 * heading when it finds none. Nothing is stored here: values are read from `card`, and edits go
 * out through `cards.change` with the card's key. Correct answers are row indexes in
 * `card.correct`, shared by the row checkboxes and the separate boxes of the voting types.
 */
import { html, nothing, type TemplateResult } from 'lit';
import type { Card } from '../../../../../ui/common/question-cards.ts';
import type { Cards } from '../../../../../ui/web/editor/cards.ts';
import { checkBox, textField } from '../../../../../ui/web/editor/fields.ts';
import { shipsBoard } from '../../../../../ui/web/editor/ships-board.ts';
import type { QuestionType } from '../../../common/question-kinds.ts';

/**
 * `field` is both the property read from the card and the one written back. `as const` keeps these
 * names as literal types, so `card[field]` can be type-checked.
 */
const ESTIMATION_FIELDS = [
  {
    field: 'correctValue',
    className: 'est-correct-value',
    badge: '✓',
    label: 'Poprawna wartość:',
    hint: 'np. 43',
  },
  { field: 'min', className: 'est-min', badge: 'Min', label: 'Zakres od:', hint: 'np. 30' },
  { field: 'max', className: 'est-max', badge: 'Max', label: 'Zakres do:', hint: 'np. 50' },
] as const;

type Section = (card: Card, cards: Cards) => TemplateResult;

const heading = html`<h3>Odpowiedzi (zaznacz poprawne):</h3>`;

/**
 * Passing true puts a checkbox in each row, so the correct answers are marked beside their text.
 */
const choice: Section = (card, cards) => html`${heading}${rows(card, cards, true)}`;

/**
 * The rows have no checkboxes here, because marking an answer is optional and sits in its own
 * fieldset. Those two boxes cover rows 0 and 1 and write to the same `card.correct` as other
 * types.
 */
const vote: Section = (card, cards) => html`
  ${heading}${rows(card, cards, false)}
  <fieldset>
    <legend>Poprawna odpowiedź <span class="muted">(opcjonalnie)</span></legend>
    ${only(card, cards, 0, 'correct-vote')}${only(card, cards, 1, 'correct-vote')}
    <small>
      Jeśli nie zaznaczysz – wszyscy dostają 100 pkt za udział. Jeśli zaznaczysz – punkty tylko za
      prawidłową odpowiedź (z bonusem za czas).
    </small>
  </fieldset>`;

/**
 * Works like `vote`, with one more box. "Oba" is stored in the card's own `both` flag and does not
 * touch `card.correct` in this code.
 */
const hotOrNot: Section = (card, cards) => html`
  ${heading}${rows(card, cards, false)}
  <fieldset>
    <legend>Poprawna odpowiedź (opcjonalnie):</legend>
    ${only(card, cards, 0, 'correct-hot')}${only(card, cards, 1, 'correct-hot')}
    ${checkBox('Oba (A i B)', {
      name: `correct-hot-both-${card.key}`,
      value: 'both',
      checked: card.both,
      toggle: (both) => cards.change(card.key, { both }),
    })}
    <small>Jeśli nie zaznaczysz żadnej opcji, gracze dostaną punkty za głosowanie (jak ankieta).</small>
  </fieldset>`;

/**
 * Each input sends a patch with one computed key, so editing the lower bound sends just `{ min:
 * value }`. The table calls this function with two arguments and so gets the default `who`; a
 * direct caller can put its own text in the legend.
 */
export const estimation = (card: Card, cards: Cards, who = 'gracze wpisują liczbę'): TemplateResult => html`
  <fieldset class="estimation">
    <legend>📐 Wartości dla szacowania (${who})</legend>
    ${ESTIMATION_FIELDS.map(
      ({ field, className, badge, label, hint }) => html`
        <label>
          <span class="badge">${badge}</span> ${label}
          ${textField({
            className,
            type: 'number',
            value: card[field],
            placeholder: hint,
            label,
            input: (value) => cards.change(card.key, { [field]: value }),
          })}
        </label>`,
    )}
    <small>Punkty: najwięcej za dokładną odpowiedź, mniej w zależności od odległości od poprawnej liczby.</small>
  </fieldset>`;

/**
 * This text depends on nothing in the card, so one constant template serves all open questions.
 */
const open = html`
  <div class="help">
    <b>💬 Pytanie otwarte</b>
    <p>
      Gracze wpisują dowolną odpowiedź tekstową. Wyniki wyświetlają się jako chmura słów – im częściej
      podana odpowiedź, tym większa czcionka. Brak poprawnej odpowiedzi (100 pkt za udział). Z odpowiedzi
      można uruchomić dogrywkę TAK/NIE (bez punktów).
    </p>
  </div>`;

const letter = html`
  <div class="help">
    <b>🔤 Pytanie z literą</b>
    <p>
      Gracze wpisują wyraz na wylosowaną dla nich literę. Każdy gracz dostaje inną literę (przy małej
      liczbie graczy dwie). Liczbę liter wybierasz w panelu prowadzącego, gdy uruchamiasz pytanie.
      Po „Statystyki” sama zaczyna się dogrywka TAK/NIE z chmurą słów.
    </p>
  </div>`;

/**
 * The `Record` type makes the compiler demand an entry for every `QuestionType`, so a new type
 * cannot be added without choosing its section.
 */
const SECTIONS: Readonly<Record<QuestionType, Section>> = {
  QUIZ: choice,
  MUSIC: choice,
  VOTE: vote,
  VOTE_IMG: vote,
  HOT_OR_NOT: hotOrNot,
  ESTIMATION: estimation,
  OPEN: () => open,
  LETTER: () => letter,
  // The board reports only what changed; the card's key is added here.
  SHIPS: (card, cards) => shipsBoard(card, (change) => cards.change(card.key, change)),
  // Zdjęcia układa `photo-section.ts`.
  WYBORCZY: () => heading,
  HNC: () => heading,
};
/**
 * A Map accepts any string and has no inherited keys, so a type such as `constructor` finds
 * nothing and gets the fallback heading.
 */
const byType = new Map<string, Section>(Object.entries(SECTIONS));

/** Odpowiedzi albo to, co ten rodzaj pytania ma zamiast nich. */
export const answersSection = (card: Card, cards: Cards): TemplateResult =>
  byType.get(card.type)?.(card, cards) ?? heading;

/**
 * Draws one line per answer, lettered by position: row 0 is A, row 4 is E, and a sixth row would
 * have an empty letter. Editing passes a function to `cards.change`, so the new array is built
 * from the answers that function receives and not from those drawn earlier; only the entry at
 * `row` is replaced. With `withMarks` false the rows say "Opcja" and have no checkbox.
 */
function rows(card: Card, cards: Cards, withMarks: boolean) {
  return html`
    <div class="rows">
      ${card.answers.map((answer, row) => {
        const letter = 'ABCDE'[row] ?? '';
        return html`
          <div class="row" data-answer=${letter}>
            <b>${letter}</b>
            ${textField({
              className: 'ans-input',
              value: answer,
              placeholder: `${withMarks ? 'Odpowiedź' : 'Opcja'} ${letter}`,
              input: (text) =>
                cards.change(card.key, ({ answers }) => ({
                  answers: answers.map((old, index) => (index === row ? text : old)),
                })),
            })}
            ${
              withMarks
                ? checkBox(nothing, {
                    ...mark(card, cards, row),
                    name: `correct-${card.key}`,
                    title: 'Zaznacz jeśli poprawna',
                  })
                : nothing
            }
          </div>`;
      })}
    </div>`;
}

/**
 * `row` must be 0 or 1, since the label takes its letter from `AB`. `group` keeps the input names
 * of different question types apart.
 */
function only(card: Card, cards: Cards, row: number, group: string) {
  return checkBox(`Tylko ${'AB'[row]}`, { ...mark(card, cards, row), name: `${group}-${card.key}` });
}

/**
 * Supplies the checkbox properties for one row. With `correct` equal to [0, 2], row 2 leaves
 * `others` as [0]; one is less than two, so the box is checked, and clearing it sends [0]. Row 1
 * leaves [0, 2] unchanged, so its box is empty.
 */
function mark(card: Card, cards: Cards, row: number) {
  const others = card.correct.filter((marked) => marked !== row);
  return {
    value: String(row),
    checked: others.length < card.correct.length,
    // Building on `others` means a row is never listed twice. A new row goes to the end, so
    // ticking row 1 in [0, 2] sends [0, 2, 1]; do not expect sorted indexes.
    toggle: (checked: boolean) => cards.change(card.key, { correct: checked ? [...others, row] : others }),
  };
}
