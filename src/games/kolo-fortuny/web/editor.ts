/*
 * Page for editing the prize banks on a computer. The banks are loaded once into edited, changed
 * in place by the field rows and buttons, and sent back whole on save. draw renders the entire
 * page from edited, bankId and status, and say and change call it, so code that alters the data
 * should finish with one of them.
 */
import '../../../ui/web/admin-key.ts';
import { html, render } from 'lit';
import type { KoloField } from '../../../ui/common/kolo-field.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { createEditorDocument } from '../../../ui/web/editor/document.ts';
import { requestJson } from '../../../ui/web/requests.ts';
import { BANKS_ADDRESS, type KoloBank, type KoloBanks } from '../common/wheel.ts';
import { fieldRow } from './field-row.ts';

const BUST: KoloField = {
  n: 'B',
  text: 'Bankrut — brak nagrody',
  color: '#141414',
  ink: '#f1c40f',
  bust: true,
};

/** Brak, dopóki banki się nie wczytają: zapis pustej listy skasowałby je wszystkie. */
let edited: KoloBank[] | undefined;
let bankId = '';
let status = { text: '', look: '' };

/**
 * Falls back to the first bank when bankId matches none, and gives undefined until the banks are
 * loaded.
 */
const currentBank = () => edited?.find(({ id }) => id === bankId) ?? edited?.[0];
const file = createEditorDocument<KoloBank[] | undefined>({
  content: () => edited,
  show(banks) {
    edited = banks;
    draw();
  },
  async load() {
    const stored = await requestJson<KoloBanks>(BANKS_ADDRESS);
    // Set before the banks are returned, so the bank the server had chosen is already known when
    // they are drawn.
    bankId = stored.bankId;
    return stored.banks;
  },
  async save(_name, banks) {
    // The bank open in the editor is sent as the chosen one, so saving also puts it on the wheel.
    await requestJson(BANKS_ADDRESS, { method: 'PUT', body: { banks, bankId: currentBank()?.id } });
  },
});

function say(text: string, look = '') {
  status = { text, look };
  draw();
}

/**
 * Clears the old status along with the redraw, so "Zapisane." does not stay beside unsaved edits.
 */
function change(edit: (fields: KoloField[]) => unknown) {
  const bank = currentBank();
  if (bank) edit(bank.fields);
  say('');
}

function append(make: (fields: readonly KoloField[]) => KoloField[]) {
  change((fields) => fields.push(...make(fields)));
  // change has already redrawn the page, so the last row is the new one.
  document.querySelector('.kolo-field:last-child')?.scrollIntoView({ block: 'center' });
}

function nextPrize(fields: readonly KoloField[]): KoloField[] {
  // Bankrupt fields are not counted: three prizes and one bankrupt field give number 4.
  const n = String(fields.filter(({ bust }) => !bust).length + 1);
  return [{ n, text: `Nagroda ${n}`, color: '#f1c40f', ink: '#1a1404' }];
}

/**
 * An empty list means nothing is added, which keeps this button from adding a second bankrupt
 * field. The copy keeps typing in the row from altering BUST.
 */
const missingBust = (fields: readonly KoloField[]) => (fields.some(({ bust }) => bust) ? [] : [{ ...BUST }]);

function chooseBank(event: Event) {
  bankId = fieldValue(event);
  draw();
}

function save() {
  file.save('').then(
    (isSaved) => isSaved && say('Zapisane.', 'ok'),
    () => say('Nie udało się zapisać.', 'alarm'),
  );
}

/**
 * place is the row's index at the last draw. Each removal redraws, so the indexes of later rows
 * are renewed.
 */
const removeButton = (place: number) =>
  html`<button type="button" class="button" @click=${() => change((fields) => fields.splice(place, 1))}>Usuń</button>`;

function draw() {
  const bank = currentBank();
  render(
    html`
      <header class="top"><h1>Koło Fortuny — banki nagród</h1><a class="push button" href="/start.html">Zamknij</a></header>
      <aside>
        <section class="card name">
          <p class="muted">Numer jest na kole. Tekst pojawia się po zatrzymaniu, tak jak pytanie w szybkiej liście.</p>
          <label class="field">Bank
            <select @change=${chooseBank}>
              ${edited?.map((each) => html`<option value=${each.id} ?selected=${each === bank}>${each.title}</option>`)}
            </select>
          </label>
        </section>
      </aside>
      <main>
        <ul @input=${() => say('')}>${bank?.fields.map((field, place) => fieldRow(field, removeButton(place)))}</ul>
        <footer class="commands">
          <p class=${status.look} role="status">${status.text}</p>
          <button type="button" class="button main" ?disabled=${!edited} @click=${save}>Zapisz banki</button>
          <button type="button" class="button" @click=${() => append(nextPrize)}>Dodaj pole</button>
          <button type="button" class="button" @click=${() => append(missingBust)}>Dodaj Bankrut</button>
        </footer>
      </main>`,
    document.body,
  );
}

// The first draw comes before the banks arrive, with the save button disabled.
draw();
file.open('').catch(() => say('Brak połączenia z serwerem.', 'alarm'));
