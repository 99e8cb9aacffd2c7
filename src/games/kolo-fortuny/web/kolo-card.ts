/*
 * The wheel's card in the host's panel: choosing a bank, editing its prizes and spinning by swipe.
 * Each kolo_state from the server passes through follow, which decides whether the local draft is
 * refreshed or kept, and then the card is redrawn. Edits live in one draft per bank and leave with
 * a save or with the spin itself. The phase comes from the server; a swipe does not change it
 * here.
 */
import './kolo-card.css';
import { html, nothing, render } from 'lit';
import { NO_FILE } from '../../../core/common/file-marks.ts';
import { textOf } from '../../../core/common/read.ts';
import type { KoloField } from '../../../ui/common/kolo-field.ts';
import { FastListCaption } from '../../../ui/web/captions/fast-list-caption.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { byId, fieldValue } from '../../../ui/web/dom.ts';
import { saveFromPanel } from '../../../ui/web/panel-save.ts';
import { pageMark } from '../../../ui/web/requests.ts';
import { filledFields, type KoloPayload, type KoloPhase, MOST_SAVED_FIELDS } from '../common/wheel.ts';
import { fieldRow } from './field-row.ts';
import { watchSwipes } from './swipe.ts';

const PAD_TEXTS: Record<KoloPhase, string> = {
  idle: 'Przesuń, żeby zakręcić',
  spin: 'Kręci się…',
  result: 'Naciśnij Dalej, żeby kręcić jeszcze raz',
};
const NO_FIELDS = 'Ten bank nie ma pól — dodaj je w edytorze nagród na komputerze.';
const TOO_MANY = `Zapis z telefonu zostawi tylko ${MOST_SAVED_FIELDS} pierwsze pola tego banku. Zapisać?`;

interface Tools {
  connection: Connection;
  /** Mówi panelowi, jak wyjść z pełnego widoku; bez argumentu, gdy ten się skończył. */
  cover(leave?: () => void): void;
}

/** Nagrody jednego banku, wpisywane w tym panelu, i to, od czego się zaczęły. */
interface Draft {
  fields: KoloField[];
  /**
   * The server's fields as JSON when the draft began; the draft counts as typed once it differs
   * from this.
   */
  from: string;
  /**
   * Mark of the bank file the draft is based on, sent with a save or spin so the server can notice
   * that the file has changed since.
   */
  mark: string;
}

export function mountKoloCard(card: HTMLElement, { connection, cover }: Tools): void {
  let state: KoloPayload | undefined;
  const drafts = new Map<string, Draft>();
  let draft: Draft = { fields: [], from: '[]', mark: NO_FILE };
  let phase: KoloPhase = 'idle';
  let full = false;

  function setPhase(next: KoloPhase) {
    phase = next;
    draw();
  }
  function setFull(on: boolean) {
    full = on;
    // The panel gets a way to leave the full view, and leaving through it runs this function again
    // with false, which withdraws it.
    cover(on ? () => setFull(false) : undefined);
    draw();
  }
  async function save() {
    const { fields, mark } = draft;
    if (fields.length > MOST_SAVED_FIELDS && !confirm(TOO_MANY)) return;
    const edit = { fields, bankId: state?.bankId };
    // Held before the wait, because draft may point to another bank by the time the reply comes.
    // If no new mark is returned, the old one stays.
    const saving = draft;
    saving.mark =
      (await saveFromPanel(connection, 'kolo_save_fields', edit, { mark, saved: 'Nagrody zapisane.' })) ??
      mark;
  }

  /** Zapis z innego urządzenia zmienia tu tylko to, czego nikt nie zaczął pisać. */
  function follow({ bankId, fields, mark }: KoloPayload) {
    const from = JSON.stringify(fields);
    const typed = drafts.get(bankId);
    // Typed means changed since the start and, after unfilled fields are dropped, still different
    // from what has arrived. If the host typed B over A and the server now sends B, the draft has
    // been saved and is replaced by a fresh copy. If it still sends A, the typing stays and takes
    // the new mark. If it sends C, the typing stays with its old mark.
    const isTyped =
      typed &&
      JSON.stringify(typed.fields) !== typed.from &&
      JSON.stringify(filledFields(typed.fields)) !== from;
    // Fields are copied because the rows write into them; sharing them with state would hide edits
    // from the comparison made before a spin.
    if (!isTyped) draft = { fields: fields.map((field) => ({ ...field })), from, mark };
    else draft = typed.from === from ? Object.assign(typed, { mark }) : typed;
    drafts.set(bankId, draft);
  }
  function selectBank(event: Event) {
    connection.send('kolo_select_bank', { bankId: fieldValue(event) });
  }

  const kicker = (field: KoloField) => (field.bust ? 'BANKRUT' : `NUMER ${textOf(field.n)}`);
  const stage = () => html`
    <div id="kolo-stage" class=${full ? 'kolo-stage-full no-swipe' : ''}>
      <div class="kolo-result" ?hidden=${phase !== 'result'}>
        <p class="kicker">${state?.field ? kicker(state.field) : nothing}</p>
        <p id="kolo-prize"></p>
        <button type="button" class="button main" @click=${() => connection.send('kolo_next')}>Dalej</button>
      </div>
      <div id="kolo-pad" class="no-swipe" data-phase=${phase}>${state?.fields.length === 0 ? NO_FIELDS : PAD_TEXTS[phase]}</div>
      <button type="button" id="kolo-full" class="button" @click=${() => setFull(!full)}>${full ? 'Wróć do panelu' : 'Swipe na cały ekran'}</button>
    </div>`;

  /** Pole do kręcenia stoi nad nagrodami: przy dwudziestu zadaniach byłoby dwa ekrany niżej. */
  function draw() {
    render(
      html`
        <label class="field kolo-bank">Bank
          <select @change=${selectBank}>${state?.banks.map(({ id, title }) => html`<option value=${id}>${title}</option>`)}</select>
        </label>
        ${stage()}
        <ul>${draft.fields.map((field) => fieldRow(field))}</ul>
        <button type="button" class="button kolo-save" @click=${save}>Zapisz nagrody</button>`,
      card,
    );
  }

  connection.on('kolo_state', (next) => {
    // Goes before setPhase, whose redraw shows the fields of the current draft.
    follow(next);
    state = next;
    setPhase(next.phase);
    // The value is set after the redraw, since the option must already exist to be selected.
    const list = card.querySelector('select');
    if (list) list.value = next.bankId;
    const prize = next.phase === 'result' ? textOf(next.field?.text) : '';
    FastListCaption.showQuestion(byId('kolo-prize'), prize, FastListCaption.effectAt(next.effect));
  });

  // Zakręcić mógł też drugi panel.
  connection.on('kolo_spin', () => setPhase('spin'));

  // The pad must be in the page before byId looks for it below.
  draw();
  watchSwipes(
    byId('kolo-pad'),
    () => phase === 'idle' && Boolean(state?.fields.length),
    (velocity) => {
      const { fields: edited, mark } = draft;
      const isTyped = JSON.stringify(edited) !== JSON.stringify(state?.fields);
      // Koło ma ogłosić to, co gospodarz widzi w panelu.
      const fields = isTyped && edited.length <= MOST_SAVED_FIELDS ? edited : undefined;
      connection.send('kolo_spin', { velocity, fields, basis: { mark, by: pageMark } });
    },
  );
}
