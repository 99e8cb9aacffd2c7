/*
 * Draws one question card with its text, answers and buttons. It keeps no state of its own: each
 * edit goes to `cards` under the card's `key`, and the card shows it on the next draw. Answers are
 * never altered in place; a change builds a new array from the previous one. Points stay text
 * throughout, just as typed.
 */
import { html, type TemplateResult } from 'lit';
import { counted } from '../../../../core/common/polish.ts';
import { ARROW_DOWN, ARROW_UP } from '../../../../ui/web/editor/card-frame.ts';
import type { CardList, Keyed } from '../../../../ui/web/editor/card-list.ts';
import { textField } from '../../../../ui/web/editor/fields.ts';
import { showEditorStatus } from '../../../../ui/web/editor/status.ts';
import { spreadPoints } from '../../common/auto-points.ts';
import type { QuestionCard } from '../../common/cards.ts';

export interface CardLook {
  title: string;
  removeLabel: string;
  autoHint: string;
  star?: unknown;
  /**
   * Adds the `validation-error` class, by which a refused save finds the first card to scroll to.
   */
  flagged?: boolean;
}

type Row = QuestionCard['answers'][number];

export function cardView(
  cards: CardList<QuestionCard>,
  card: Keyed<QuestionCard>,
  look: CardLook,
): TemplateResult {
  const { key } = card;
  // The change is a function of the rows that `cards` passes in, not of those remembered by this
  // draw, so it does not undo an edit made since.
  const changeRows = (change: (rows: readonly Row[]) => readonly Row[]) =>
    cards.change(key, ({ answers }) => ({ answers: change(answers) }));

  function autoDistributePoints() {
    if (card.answers.length === 0) return;
    changeRows(spreadPoints);
    // Calculated again only to count the answers for the message, with the zero compared as text:
    // `60`, `40` and `0` would count as 2.
    const given = spreadPoints(card.answers).filter(({ points }) => points !== '0').length;
    showEditorStatus(
      `Rozdzielono 100 punktów na ${counted(given, 'odpowiedź', 'odpowiedzi', 'odpowiedzi')}`,
      'success',
    );
  }

  // `place` counts from 0 and the card shows it from 1. `set` overwrites only the given fields, so
  // typing a text keeps the points, and the other rows pass through unchanged.
  function answerRow({ text, points }: Row, place: number) {
    const set = (typed: Partial<Row>) =>
      changeRows((rows) => rows.map((row, each) => (each === place ? { ...row, ...typed } : row)));
    return html`
      <div class="row">
        <span class="num">${place + 1}.</span>
        ${textField({ className: 'answer-text', value: text, placeholder: 'Odpowiedź', input: (typed) => set({ text: typed }) })}
        ${textField({ className: 'answer-points', type: 'number', value: points, placeholder: 'Pkt', input: (typed) => set({ points: typed }) })}
        <button type="button" class="button quiet" aria-label="Usuń odpowiedź"
          @click=${() => changeRows((rows) => rows.filter((_, each) => each !== place))}>✕</button>
      </div>`;
  }

  // A new answer starts with the text `'0'`, not a number, to match the other rows.
  return html`
    <article class="card question-card ${look.flagged ? 'validation-error' : ''}">
      <header>
        <h2>${look.title}</h2>
        ${look.star}
        <button type="button" class="button quiet" title="Przesuń w górę" @click=${() => cards.move(key, -1)}>${ARROW_UP}</button>
        <button type="button" class="button quiet" title="Przesuń w dół" @click=${() => cards.move(key, 1)}>${ARROW_DOWN}</button>
        <button type="button" class="button danger" @click=${() => cards.remove(key)}>${look.removeLabel}</button>
      </header>
      <label class="field">
        Treść pytania
        ${textField({
          className: 'question-text',
          value: card.question,
          label: 'Treść pytania',
          placeholder: 'np. Co zabieramy ze sobą do szkoły?',
          input: (question) => cards.change(key, { question }),
        })}
      </label>
      <div class="answers-head">
        Odpowiedzi (tekst + punkty)
        <button type="button" class="button" title=${look.autoHint} @click=${autoDistributePoints}>🔢 Rozdziel automatycznie</button>
      </div>
      <div class="rows">${card.answers.map(answerRow)}</div>
      <button type="button" class="button" @click=${() => changeRows((rows) => [...rows, { text: '', points: '0' }])}>
        + Dodaj odpowiedź
      </button>
    </article>`;
}
