import { html, nothing } from 'lit';
import { live } from 'lit/directives/live.js';
import { counted } from '../../../core/common/polish.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { createEditorDocument } from '../../../ui/web/editor/document.ts';
import { fold } from '../../../ui/web/editor/fold.ts';
import { sayError, sayOnFailure, saySuccess } from '../../../ui/web/editor/status.ts';
import { DEFAULT_NAME } from '../../common/names.ts';
import { ask } from '../ask.ts';
import { button } from './page.ts';

/** Które zestawy są bankami na telefonie i w jakiej kolejności. */
export function createBankAssignment(api: string, names: () => readonly string[], redraw: () => void) {
  /** Pusta, dopóki się nie wczyta: takiej serwer nie przyjmie, więc nie zastąpi prawdziwej. */
  let bankAssignments: string[] = [];
  /** Tak widzi je telefon. */
  let onPhone: readonly string[] = [];

  const file = createEditorDocument<string[]>({
    content: () => bankAssignments,
    show: change,
    async load() {
      const reply = await ask<{ bankAssignments: unknown[] }>('GET', `${api}/bank-assignment`);
      onPhone = reply.bankAssignments.map(String);
      return [...onPhone];
    },
    save: (_name, banks) => send('bank-assignment', banks),
    withoutUploads: true,
  });
  async function send(route: 'bank-assignment' | 'start', banks: string[]) {
    await ask('POST', `${api}/${route}`, { bankAssignments: banks });
    onPhone = banks;
    redraw();
  }
  const loadBankAssignment = () =>
    file.open('').catch((error: Error) => console.warn('Przypisanie banków:', error.message));

  function change(next: string[]) {
    bankAssignments = next;
    redraw();
  }

  const addBankAssignment = () =>
    bankAssignments.length > 0
      ? change([...bankAssignments, names()[0] ?? DEFAULT_NAME])
      : loadBankAssignment();

  function removeBankAssignment() {
    if (bankAssignments.length > 1) change(bankAssignments.slice(0, -1));
    else sayError('Musi zostać co najmniej jeden bank.');
  }

  async function saveBankAssignment() {
    if (await sayOnFailure('Błąd zapisu przypisania: ', () => file.save('')))
      saySuccess(
        `Zapisano przypisanie banków (${counted(bankAssignments.length, 'bank', 'banki', 'banków')}).`,
      );
  }

  async function startSampler() {
    if (bankAssignments.length === 0) await loadBankAssignment();
    if (bankAssignments.length === 0) return sayError('Przypisz co najmniej jeden zestaw do banku.');
    if (bankAssignments.some((name) => !name.trim()))
      return sayError('Wszystkie banki muszą mieć wybrany zestaw.');
    await sayOnFailure('Błąd uruchomienia: ', () => file.save('', (_name, banks) => send('start', banks)));
  }

  function row(assigned: string, index: number) {
    const choose = (event: Event) =>
      change(bankAssignments.map((name, at) => (at === index ? fieldValue(event) : name)));
    const option = (name: string) => html`
      <option value=${name} .selected=${live(name === assigned)}>${name}${names().includes(name) ? '' : ' (brak zestawu)'}</option>`;
    return html`
      <label class="line">Bank ${index + 1}: <select @change=${choose}>${[...new Set([...names(), assigned])].map(option)}</select></label>`;
  }

  /** Gotowe kafelki, których wieczorem nie ma na telefonie, wyglądają na zgubione. */
  const missing = (edited: string) =>
    onPhone.length > 0 && names().includes(edited) && !onPhone.includes(edited)
      ? html`<p role="status">⚠️ Zestawu „${edited}” nie ma jeszcze na telefonie. Wybierz go w „Przypisanie banków na występ” i zapisz przypisanie.</p>`
      : nothing;

  const view = (edited: string) => html`
    ${fold(
      '📋 Przypisanie banków na występ',
      html`
        <p class="muted small">Wybierz zestawy, które będą dostępne jako Bank 1, 2, 3… na telefonie (przesuń palcem w lewo/prawo).</p>
        <div class="assigned">${bankAssignments.map(row)}</div>
        <div class="line wrap">
          ${button('➕ Dodaj bank', addBankAssignment)}
          ${button('🗑 Usuń ostatni bank', removeBankAssignment)}
          ${button('💾 Zapisz przypisanie', saveBankAssignment)}
        </div>`,
    )}
    ${missing(edited)}`;

  return {
    loadBankAssignment,
    startSampler,
    view,
    renamed(from: string, to: string) {
      if (!file.unsaved) return void loadBankAssignment();
      const follow = (names: readonly string[]) => names.map((name) => (name === from ? to : name));
      onPhone = follow(onPhone);
      change(follow(bankAssignments));
    },
  };
}
