/*
 * Shows the panel form for adding or editing one question and sends the whole question list to the
 * server when it is saved. A single module-level record says which form is open. Opening or
 * closing replaces that record and redraws the panel, and the next draw reads it. Submitting
 * passes the fields through validation, which yields either a finished question or a message to
 * show. The form closes only after the server confirms the save, so a refusal loses nothing.
 */
import { html, nothing } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { ref } from 'lit/directives/ref.js';
import { textOf } from '../../../../core/common/read.ts';
import { fieldValue } from '../../../../ui/web/dom.ts';
import { panelButton } from '../../../../ui/web/team-panel.ts';
import { keepUnsent } from '../../../../ui/web/unsent.ts';
import { newQuestionId, type QuestionType, type ZgodnoscQuestion } from '../../common/questions.ts';
import { type Panel, pendingIds, setQueue } from './panel.ts';

const KINDS: Record<QuestionType, string> = {
  kto: 'Kto? — tablety: JA / ON-ONA',
  liczba: 'Liczba — np. rozmiar buta, wzrost',
  wybor: 'Wybór z listy — np. kolor oczu',
};

const CHANGED =
  'To pytanie zmieniono tymczasem na innym urządzeniu. Zastąpić? Tamta lista pytań trafi do Kosza.';

/**
 * The object's identity matters as well as its contents: it is the key of the rendered form.
 * Changing a field in place keeps the same inputs on the page, while a new object builds a fresh
 * form.
 */
interface Form {
  id: string;
  /**
   * The question as it looked when the form was opened; undefined for a new one. Saving compares
   * it with the bank to notice a change made elsewhere.
   */
  edited?: ZgodnoscQuestion;
  type: QuestionType;
  /** Wpisane pola. */
  typed?: Record<string, string | undefined>;
}

/**
 * Only a form with typed text is handed over for keeping; one that was opened but not touched
 * counts as nothing to restore.
 */
let form: Form | undefined = keepUnsent<Form>('zg_question', () => (form?.typed ? form : undefined));

export function openQuestionForm({ redraw }: Panel, edited?: ZgodnoscQuestion): void {
  form = { id: edited?.id ?? newQuestionId(), edited, type: edited?.type ?? 'kto' };
  redraw();
}

function closeForm({ redraw }: Panel) {
  form = undefined;
  redraw();
}

/** Pytanie albo zdanie o tym, czego w nim brakuje. */
function readForm(fields: FormData, { id, type, edited }: Form): ZgodnoscQuestion | string {
  // A field missing from the form, an empty one and one holding only spaces should all end up as
  // an empty string for the checks below.
  const text = (name: string) => textOf(fields.get(name)).trim();
  const question = {
    id,
    type,
    q: text('q'),
    cat: text('cat') || 'Własne',
    def: edited?.def ?? false,
  };
  // A returned string is a message for the user; the submit handler tells it from a question by
  // its type.
  if (!question.q) return 'Wpisz pytanie.';
  // Fields hidden for this type are still part of the submitted data, so they are left out here. A
  // unit typed before switching to "kto" is not saved.
  if (type === 'kto') return question;
  // An empty tolerance gives 0, and text that is no number gives NaN, which also becomes 0.
  if (type === 'liczba') return { ...question, unit: text('unit'), tol: Number(text('tol')) || 0 };
  // Empty pieces are dropped before counting: "Zielone, , Szare," gives two answers, while
  // "Zielone," gives one and is refused below.
  const opts = text('opts')
    .split(',')
    .map((option) => option.trim())
    .filter(Boolean);
  return opts.length < 2 ? 'Podaj co najmniej 2 odpowiedzi.' : { ...question, opts };
}

function save(panel: Panel, question: ZgodnoscQuestion, edited?: ZgodnoscQuestion) {
  const { connection, bank } = panel;
  const { list } = bank;
  const stored = list.find(({ id }) => id === question.id);
  // Compares the bank's current version with the one the form started from. For a question not in
  // the bank this is undefined, so no confirmation is asked. An edited question deleted elsewhere
  // in the meantime is therefore added again as new.
  const replaces = stored && JSON.stringify(stored) !== JSON.stringify(edited);
  if (replaces && !confirm(CHANGED)) return;
  const isNew = !stored;
  // A new question goes to the end; an edited one keeps its place in the list.
  const questions = isNew
    ? [...list, question]
    : list.map((each) => (each.id === question.id ? question : each));
  // Without a connection nothing is sent, and the form stays open with its text.
  if (!connection.connected) return;
  // Gdy dysk odmówi, wpisane pytanie zostaje w formularzu.
  connection.ask('zg_bank_save', { questions, replaces }, undefined, (isSaved) => {
    if (isSaved !== true) return;
    // Queued only once the bank has accepted the question, so the queue does not get an id whose
    // save was refused.
    if (isNew) setQueue(panel, [...pendingIds(panel.state), question.id]);
    // Another form may have been opened while the reply was on its way; comparing ids keeps that
    // one open.
    if (form?.id === question.id) closeForm(panel);
  });
}

/**
 * Turns a stored question into input texts. Missing values stay undefined so that the defaults in
 * questionForm apply. Answers are joined with commas because readForm splits them on commas.
 */
const fieldsOf = ({
  q,
  opts,
  unit,
  tol,
  cat,
}: Partial<ZgodnoscQuestion> = {}): Record<string, string | undefined> => ({
  q,
  opts: opts?.join(', '),
  unit,
  tol: tol?.toString(),
  cat,
});

/** Dopiero w następnej klatce nowy formularz stoi w stronie. */
function bringIntoView(element?: Element) {
  // Lit calls a ref with undefined when the element goes away, hence the optional chaining. As the
  // callback is one fixed function, it runs once for each new form and not on every redraw, which
  // would keep scrolling the page.
  requestAnimationFrame(() => element?.scrollIntoView({ block: 'center' }));
}

export function questionForm(panel: Panel) {
  const open = form;
  if (!open) return nothing;
  const { edited, type } = open;
  const submit = (event: Event) => {
    event.preventDefault();
    const question = readForm(new FormData(event.target as HTMLFormElement), open);
    if (typeof question === 'string') alert(question);
    else save(panel, question, edited);
  };
  // The select has no name, so its value is absent from the form data and has to be stored on the
  // record here.
  const changeType = (event: Event) => {
    open.type = fieldValue(event) as QuestionType;
    panel.redraw();
  };
  // Takes a snapshot of all named fields on each input event. Its presence is also what makes the
  // form worth keeping as unsent.
  const keep = ({ currentTarget }: Event) => {
    const fields = new FormData(currentTarget as HTMLFormElement);
    open.typed = Object.fromEntries([...fields].map(([name, value]) => [name, String(value)]));
  };
  // Typed text replaces the stored question as a whole, so a field the user cleared stays empty.
  // Defaults fill only undefined values: an untouched new form starts with tolerance "0" and
  // category "Własne".
  const { q = '', opts = '', unit = '', tol = '0', cat = 'Własne' } = open.typed ?? fieldsOf(edited);
  return keyed(
    open,
    html`
      <form class="card part" novalidate @submit=${submit} @input=${keep} ${ref(bringIntoView)}>
        <label class="field">Rodzaj
          <select @change=${changeType}>
            ${Object.entries(KINDS).map(([kind, name]) => html`<option value=${kind} ?selected=${kind === type}>${name}</option>`)}
          </select>
        </label>
        <label class="field">Pytanie
          <input name="q" maxlength="160" placeholder="np. Kto pierwszy zasnął w noc poślubną?" value=${q}>
        </label>
        <label class="field" ?hidden=${type !== 'wybor'}>Odpowiedzi (po przecinku, 2–12)
          <input name="opts" placeholder="Niebieskie, Zielone, Piwne, Szare" value=${opts}>
        </label>
        <label class="field" ?hidden=${type !== 'liczba'}>Jednostka (opcjonalnie)
          <input name="unit" maxlength="16" placeholder="cm" value=${unit}>
        </label>
        <label class="field" ?hidden=${type !== 'liczba'}>Zgodni, gdy różnica ≤
          <input name="tol" type="number" min="0" step="0.5" value=${tol}>
        </label>
        <label class="field">Kategoria <input name="cat" maxlength="40" placeholder="Własne" value=${cat}></label>
        <div class="tools">
          <button type="submit" class="button main">Zapisz pytanie</button>${panelButton('Anuluj', () => closeForm(panel))}
        </div>
      </form>`,
  );
}
