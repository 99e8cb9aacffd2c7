/*
 * Renders the parts of a question card specific to this game: the points field, the fast list of
 * question and answer pairs, and the Familiada answer board. The functions keep no state; they
 * draw from the card fields they receive and report edits as a patch through change. Row edits
 * build a new array with patched or without, leaving the received one untouched. The caller is
 * expected to store the patch and render again, since handlers work on the rows they were drawn
 * with.
 */
import './party-rows.css';
import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import {
  type Card,
  type CardBoardRow,
  type CardItem,
  EMPTY_BOARD_ROW,
  EMPTY_ITEM,
  WYBORCZY_MUSIC,
} from '../../../../ui/common/question-cards.ts';
import { fieldValue } from '../../../../ui/web/dom.ts';
import { textField } from '../../../../ui/web/editor/fields.ts';
import { showEditorStatus as showStatus } from '../../../../ui/web/editor/status.ts';
import { spreadPoints } from '../../../familiada/common/auto-points.ts';

/** Części karty, które są tylko w Party Quizie. */

type Change<Field extends keyof Card> = (patch: Partial<Pick<Card, Field>>) => void;

/**
 * Limits adding by hand in addFamRow; rows that arrive with a loaded card are not cut to this
 * number.
 */
const MAX_BOARD_ROWS = 10;

/**
 * Copies the array and merges the patch into the row at place, while other rows keep their
 * identity. With three rows and place 1, the middle one is replaced. A place outside the array
 * changes nothing.
 */
const patched = <Row>(rows: readonly Row[], place: number, patch: Partial<Row>) =>
  rows.map((row, each) => (each === place ? { ...row, ...patch } : row));
/**
 * Removes by position, not by value, so two identical rows can be told apart.
 */
const without = <Row>(rows: readonly Row[], place: number) => rows.filter((_, each) => each !== place);

const removeButton = (title: string, remove: () => void) =>
  html`<button type="button" class="button quiet" title=${title} @click=${remove}>✕</button>`;

/** Pozycja bywa całym wierszykiem, więc pole rośnie, zamiast ją ucinać. */
const growingField = (className: string, name: string, value: string, input: (value: string) => void) =>
  html`<textarea class=${className} rows="1" aria-label=${name} placeholder=${name} .value=${live(value)}
    @input=${(event: Event) => input(fieldValue(event))}></textarea>`;

/** Długą listę pisze się jednym ciągiem, więc kursor od razu stoi w nowym wierszu. */
function focusLastRow({ currentTarget }: Event) {
  // Must run while the click is being handled, because currentTarget is null once dispatch ends.
  // The selector takes the first field of the last row, which is the question or the answer text,
  // not the points. Optional chaining makes it do nothing when there is no row.
  (currentTarget as HTMLElement)
    .closest('fieldset')
    ?.querySelector<HTMLElement>('.row:last-child :is(input, textarea)')
    ?.focus();
}

export function pointsField(
  { type, kind, points }: Pick<Card, 'type' | 'kind' | 'points'>,
  change: Change<'points'>,
): TemplateResult | typeof nothing {
  const isShips = type === 'SHIPS';
  // SHIPS gets the field regardless of kind.ownPoints, because its points are counted per hit.
  // Other types without points of their own draw nothing.
  if (!isShips && !kind.ownPoints) return nothing;
  // The value is kept as text, so an empty field stays distinct from 0. The live directive
  // compares with what the input currently holds, so a stored value replaces typed text even if it
  // equals the last rendered one.
  return html`
    <label class="points">
      ${isShips ? '⚓ Punkty za trafienie' : '🏆 Punkty za pytanie'}
      <input class="q-points" type="number" min="1" max=${isShips ? 100 : 1000}
        placeholder=${isShips ? '5' : 'domyślne (10)'} .value=${live(points)}
        @input=${(event: Event) => change({ points: fieldValue(event) })}>
      <small ?hidden=${isShips}>Puste pole: domyślne punkty tego pliku.</small>
    </label>`;
}

export function fastListSection(
  { items, bgMusic }: Pick<Card, 'items' | 'bgMusic'>,
  change: Change<'items' | 'bgMusic'>,
): TemplateResult {
  function addFastListRow(event: Event) {
    // The order matters: focusLastRow searches the page immediately, so the new row has to be
    // drawn by the time change returns. Otherwise focus would land in the previous last row.
    change({ items: [...items, EMPTY_ITEM] });
    focusLastRow(event);
  }

  function row({ question, answer }: CardItem, place: number) {
    // Starts from the items of this render. Without a redraw after a change, a second edit would
    // build on the old array and lose the first.
    const set = (patch: Partial<CardItem>) => change({ items: patched(items, place, patch) });
    return html`
      <div class="row">
        <span class="num">${place + 1}</span>
        ${growingField('item-question', `Pytanie ${place + 1}`, question, (question) => set({ question }))}
        ${growingField('item-answer', `Poprawna odpowiedź ${place + 1}`, answer, (answer) => set({ answer }))}
        ${removeButton('Usuń', () => change({ items: without(items, place) }))}
      </div>`;
  }

  return html`
    <fieldset class="party-rows">
      <legend>⚡ Szybka lista</legend>
      <small>
        Dodaj dowolną liczbę par: pytanie + jedna prawidłowa odpowiedź. Na duvadoie prowadzący przechodzi kolejne
        pozycje i ewentualnie pokazuje odpowiedź na TV. 5 pkt za każdą trafioną odpowiedź (ustala aplikacja).
      </small>
      <label class="field">
        🎵 Muzyka tła na tablicy (TV)
        ${textField({
          className: 'list-music',
          value: bgMusic,
          label: 'Muzyka tła na tablicy (TV)',
          placeholder: WYBORCZY_MUSIC,
          input: (bgMusic) => change({ bgMusic }),
        })}
      </label>
      <div class="rows">${items.map(row)}</div>
      <button type="button" class="button" @click=${addFastListRow}>+ Dodaj pozycję</button>
    </fieldset>`;
}

export function familiadaSection(
  { boardRows }: Pick<Card, 'boardRows'>,
  change: Change<'boardRows'>,
): TemplateResult {
  // An empty or unreadable field parses to NaN and counts as 0, so the sum stays a number while
  // someone is typing. Fractions are cut off: "12.5" adds 12.
  const sum = boardRows.reduce((total, { points }) => total + (Number.parseInt(points, 10) || 0), 0);

  function addFamRow(event: Event) {
    // Uses >=, so a card loaded with more than ten rows also refuses new ones.
    if (boardRows.length >= MAX_BOARD_ROWS)
      return showStatus('Maks. 10 odpowiedzi w pytaniu Familiady.', 'warning');
    change({ boardRows: [...boardRows, EMPTY_BOARD_ROW] });
    focusLastRow(event);
  }

  function autoDistributeFamPoints() {
    // With no rows there is nothing to divide the points between, so the card is left unchanged
    // and a warning is shown.
    if (boardRows.length === 0) return showStatus('Najpierw dodaj odpowiedzi.', 'warning');
    change({ boardRows: spreadPoints(boardRows) });
    showStatus('Rozdzielono punkty (suma 100).', 'success');
  }

  function row({ text, points }: CardBoardRow, place: number) {
    // Both fields of the row share this setter, so editing the text keeps the points and the other
    // way round.
    const set = (patch: Partial<CardBoardRow>) => change({ boardRows: patched(boardRows, place, patch) });
    return html`
      <div class="row">
        <span class="num">${place + 1}</span>
        ${textField({ className: 'board-text', value: text, placeholder: `Odpowiedź ${place + 1}`, input: (text) => set({ text }) })}
        <input class="board-points" type="number" min="0" max="100" step="1" placeholder="pkt"
          title="Punkty za tę odpowiedź" .value=${live(points)} @input=${(event: Event) => set({ points: fieldValue(event) })}>
        ${removeButton('Usuń wiersz', () => change({ boardRows: without(boardRows, place) }))}
      </div>`;
  }

  // Math.sign reduces the distance from 100 to -1, 0 or 1 for data-side. Points 40, 25 and 20 sum
  // to 85, so the value is -1; exactly 100 gives 0 and 110 gives 1.
  return html`
    <fieldset class="party-rows">
      <legend>🎤 Odpowiedzi Familiady</legend>
      <small>
        Lista odpowiedzi z punktami. Standardowo suma = 100. W rozgrywce obowiązuje pełna logika Familiady: buzzer,
        pula, kontra, strata szansy.
      </small>
      <div class="rows">${boardRows.map(row)}</div>
      <button type="button" class="button" @click=${addFamRow}>+ Dodaj odpowiedź</button>
      <button type="button" class="button" @click=${autoDistributeFamPoints}>🔢 Rozdziel automatycznie</button>
      <p class="board-sum" data-side=${Math.sign(sum - 100)}>Suma punktów: <b>${sum}</b> / 100</p>
    </fieldset>`;
}
