/*
 * Shows a foldable bank of ready-made questions that can be added to a list or hidden from view.
 * Opening the fold fetches the bank, `entryOf` brings each stored item to one shape, and
 * `renderUniversalBank` filters out the hidden ones and draws one page. Loaded entries, the error
 * text and the page number live in the closure, while hidden ids live in browser memory under
 * `removedKey`. The host redraws through `redraw` and places the returned function's template.
 */
import './universal-bank.css';
import { html, nothing, type TemplateResult } from 'lit';
import { countedQuestions } from '../../../../core/common/polish.ts';
import { listOf, readRecord, textOf } from '../../../../core/common/read.ts';
import { memory } from '../../../../ui/web/memory.ts';
import { requestJson } from '../../../../ui/web/requests.ts';
import { withAutoPoints } from '../../common/auto-points.ts';
import type { FamiliadaAnswer, FamiliadaQuestion } from '../../common/bank.ts';

const UNIVERSAL_BANK_PER_PAGE = 25;

const TEXTS = {
  title: '📚 Bank pytań uniwersalnych',
  add: 'Dodaj do listy głównej',
  remove: 'Usuń z banku',
  empty: 'Bank pusty (wszystkie pytania usunięte) lub błąd ładowania.',
  count: (visible: number) => `${countedQuestions(visible)}`,
};

export interface UniversalBankOptions {
  /** Pod tą nazwą przeglądarka pamięta pytania usunięte z widoku. */
  removedKey: string;
  hint: string;
  texts?: typeof TEXTS;
  add(entry: FamiliadaQuestion): void;
  /**
   * Called after the id has been stored and before the redraw.
   */
  removed(): void;
  redraw(): void;
}

/**
 * The ellipsis comes on top of the limit, so a text cut at 80 is 81 characters long.
 */
const cut = (text: string, longest: number) => (text.length > longest ? `${text.slice(0, longest)}…` : text);

const textsOf = (answers: readonly FamiliadaAnswer[]) =>
  answers
    .map(({ text }) => text)
    .filter(Boolean)
    .join(', ');

/** Odpowiedź bez własnych punktów dostaje je z automatu. */
function entryOf(stored: unknown, position: number) {
  // Tolerates loose data: an answer may be a record or a bare value, which is then wrapped as its
  // `text`.
  const record = readRecord(stored);
  const given = listOf(record?.answers).map((answer) => readRecord(answer) ?? { text: answer });
  const answers = withAutoPoints(
    given.map(({ text }) => textOf(text)),
    40,
  ).map(({ text, points }, place) => {
    // Points are matched to answers by position, so this relies on `withAutoPoints` keeping the
    // order and length. A stored 0 is a number and stays; "40" as a string is replaced by the
    // automatic value.
    const own = given[place]?.points;
    return { text, points: typeof own === 'number' ? own : points };
  });
  // The id is the position in the fetched list, "0" for the first. Hidden ids are remembered by
  // it, so inserting or reordering items in the bank would make them point at other questions.
  return { _id: String(position), question: textOf(record?.question), answers };
}

/** Gotowe pytania ankietowe do wzięcia; wczytuje się przy pierwszym otwarciu. */
export function createUniversalBank({
  removedKey,
  hint,
  texts = TEXTS,
  add,
  removed,
  redraw,
}: UniversalBankOptions): () => TemplateResult {
  let entries: ReturnType<typeof entryOf>[] | undefined;
  let trouble = '';
  let page = 0;

  const getUniversalBankRemoved = () => listOf(memory.readJson(removedKey));

  async function loadUniversalBank() {
    // `toggle` fires on closing as well as opening. A loaded bank is not fetched again, but an
    // empty or failed one is retried.
    if (entries?.length) return;
    try {
      entries = listOf(await requestJson('/familiada/universal-bank.json')).map(entryOf);
    } catch (error) {
      trouble = `Błąd ładowania banku: ${(error as Error).message}`;
    }
    redraw();
  }

  function removeFromUniversalBank(id: string) {
    memory.writeJson(removedKey, [...getUniversalBankRemoved(), id]);
    removed();
    redraw();
  }

  // No bounds check here: the buttons are disabled at both ends and the next render caps the page.
  function turn(step: number) {
    page += step;
    redraw();
  }

  const row = ({ _id, question, answers }: ReturnType<typeof entryOf>) => html`
    <li>
      <span class="grow"><b>${cut(question, 80)}</b> – ${cut(textsOf(answers), 120)}</span>
      <button type="button" class="button" title=${texts.add} @click=${() => add({ question, answers })}>Dodaj</button>
      <button type="button" class="button quiet" title=${texts.remove} @click=${() => removeFromUniversalBank(_id)}>Usuń</button>
    </li>`;

  function renderUniversalBank() {
    if (!entries) return html`<p class=${trouble ? 'alarm' : 'muted'}>${trouble || 'Ładowanie...'}</p>`;
    const hidden = getUniversalBankRemoved();
    const visible = entries.filter(({ _id }) => !hidden.includes(_id));
    // Leaving here keeps the page count below at 1 or more; with 0 pages the cap would set the
    // page to -1.
    if (visible.length === 0) return html`<p class="muted">${texts.empty}</p>`;
    const pages = Math.ceil(visible.length / UNIVERSAL_BANK_PER_PAGE);
    // Hiding can empty the last page. With 26 visible, page 1 holds one question; hide it and 25
    // remain on a single page, so `page` drops to 0.
    page = Math.min(page, pages - 1);
    const first = page * UNIVERSAL_BANK_PER_PAGE;
    const bar = html`
      <nav>
        <button type="button" class="button" ?disabled=${page === 0} @click=${() => turn(-1)}>← Poprzednia</button>
        Strona ${page + 1} / ${pages} (${texts.count(visible.length)})
        <button type="button" class="button" ?disabled=${page === pages - 1} @click=${() => turn(1)}>Następna →</button>
      </nav>`;
    return html`
      <ul class="list">${visible.slice(first, first + UNIVERSAL_BANK_PER_PAGE).map(row)}</ul>
      ${pages > 1 ? bar : nothing}`;
  }

  return () => html`
    <details class="card fold universal-bank" @toggle=${loadUniversalBank}>
      <summary>${texts.title}</summary>
      <p class="muted small">${hint}</p>
      ${renderUniversalBank()}
    </details>`;
}
