/*
 * Shows the question bank as a folded list, 20 entries at a time, from which entries can be added
 * to the golden list. The bank is fetched when the panel is first opened and then kept for as long
 * as the page lives.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { recordsOf, type UnknownRecord } from '../../../core/common/read.ts';
import { requestJson } from '../../../ui/web/requests.ts';
import { drawing, redraw } from '../state.ts';
import { addToGolden } from './golden.ts';
import { surveyRow } from './survey-list.ts';

const BANK_PAGE = 20;

let bankList: UnknownRecord[] = [];
let bankLoaded = false;
let bankPage = 0;
let failed = false;

/**
 * A failed fetch leaves `bankLoaded` false, so closing and opening the panel tries again.
 */
async function opened({ newState }: ToggleEvent) {
  if (newState !== 'open' || bankLoaded) return;
  try {
    bankList = recordsOf(await requestJson('/familiada/universal-bank.json'));
    bankLoaded = true;
  } catch (error) {
    console.warn('Bank pytań:', error);
  }
  failed = !bankLoaded;
  redraw();
}

/**
 * Checks no limits itself; the disabled pager buttons keep the page in range.
 */
const turn = drawing((step: number) => {
  bankPage += step;
});

/**
 * With 45 entries the third page starts at 40 and shows „41–45 z 45”, with the next button
 * disabled.
 */
export function renderBank(): TemplateResult {
  const total = bankList.length;
  const first = bankPage * BANK_PAGE;
  const page = bankList.slice(first, first + BANK_PAGE);
  const last = first + page.length;
  const pager = html`
    <nav class="pager">
      <button type="button" class="button" ?disabled=${first === 0} @click=${() => turn(-1)}>←</button>
      ${first + 1}–${last} z ${total}
      <button type="button" class="button" ?disabled=${last === total} @click=${() => turn(1)}>→</button>
    </nav>`;
  return html`
    <details class="card fold bank" @toggle=${opened}>
      <summary>Uniwersalny bank pytań <span class="badge" ?hidden=${!total}>${total}</span></summary>
      <p class="alarm" ?hidden=${!failed}>Nie udało się wczytać banku.</p>
      <ul>${page.map((entry) => surveyRow(entry, 'Dodaj do złotej listy', () => addToGolden(entry, false)))}</ul>
      ${total > BANK_PAGE ? pager : nothing}
    </details>`;
}
