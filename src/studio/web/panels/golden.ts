/*
 * Keeps the golden lists of Familiada and Party in step with the server and draws their stars and
 * panel. The current mode picks the list, and the quiz has no stars. Changes go through
 * `changeGolden`, which applies an edit to the newest list, while the drawing code reads the last
 * loaded copy. Since the mode can change during a request, the code notes it before waiting.
 */
import { html, type TemplateResult } from 'lit';
import { MAX_GOLDEN } from '../../../core/common/golden-list.ts';
import { countedQuestions } from '../../../core/common/polish.ts';
import type { UnknownRecord } from '../../../core/common/read.ts';
import { checkBox } from '../../../ui/web/editor/fields.ts';
import { createGoldenStars } from '../../../ui/web/editor/golden-stars.ts';
import { getJson, post } from '../../../ui/web/requests.ts';
import { questionKey, questionText } from '../../common/questions.ts';
import { goldenCopyOf } from '../../common/save-copy.ts';
import { failureText } from '../requests.ts';
import { redraw, say, sayError, state } from '../state.ts';
import { surveyRow } from './survey-list.ts';

type Entry = UnknownRecord & { question: string };

const PREFS = '/api/golden-list-prefs';
const NOT_SAVED = 'Nie zapisano złotej listy.';

const LISTS = {
  familiada: { stars: createGoldenStars<Entry>('/api/familiada/golden'), pref: 'familiada', shown: true },
  party: { stars: createGoldenStars<Entry>('/api/party-quiz/golden'), pref: 'partyQuiz', shown: true },
};

/**
 * Any mode other than Party gets the Familiada list, quiz included, so `isStarred` and
 * `addToGolden` rule the quiz out themselves.
 */
const current = () => LISTS[state.mode === 'party' ? 'party' : 'familiada'];
const goldenList = () => current().stars.list ?? [];

/** `false`: listy nie udało się odczytać. */
export const loadGolden = (): Promise<boolean> =>
  current()
    .stars.loadGoldenList()
    .then(() => true)
    .catch(() => false)
    .finally(redraw);

export async function loadGoldenPref(): Promise<void> {
  // Taken before the wait, so the answer goes to the right list even if the mode changes. Only an
  // explicit `false` hides the list; a failed read or a missing setting shows it.
  const list = current();
  const prefs = await getJson<UnknownRecord>(PREFS).catch(() => undefined);
  list.shown = prefs?.[list.pref] !== false;
  redraw();
}

function switchShown(shown: boolean) {
  current().shown = shown;
  post(PREFS, { [current().pref]: shown }).catch(console.warn);
}

/** Inna strona mogła tymczasem zmienić listę, więc `edit` dostaje najnowszą. */
async function changeGolden(edit: (newest: readonly Entry[]) => readonly Entry[]) {
  const { mode } = state;
  // Filled inside the callback, because only there is the newest list known. Entries with a blank
  // question are dropped before sending.
  let sent: readonly Entry[] = [];
  try {
    const count = await current().stars.change((newest) => {
      sent = edit(newest)
        .map((entry) => ({ ...goldenCopyOf(entry, mode), question: questionText(entry).trim() }))
        .filter(({ question }) => question);
      return sent;
    });
    // The server answers with a count. If 12 entries were sent and it reports 10, the list is
    // loaded again and the host is told.
    if (count >= sent.length) return say(`Złota lista: ${sent.length}/${MAX_GOLDEN}`);
    await loadGolden();
    sayError(
      `Serwer zapisał tylko ${countedQuestions(count)} złotej listy. Uruchom program ponownie i zapisz jeszcze raz.`,
    );
  } catch (error) {
    sayError(failureText(error, NOT_SAVED));
  }
}

/**
 * Entries are matched by their question key, not by object, since the list holds copies.
 */
const isTwinOf = (question: UnknownRecord) => (entry: Entry) => questionKey(entry) === questionKey(question);

const remove = (question: UnknownRecord) =>
  changeGolden((newest) => newest.filter((entry) => !isTwinOf(question)(entry)));

export async function addToGolden(question: UnknownRecord, toggle: boolean): Promise<void> {
  const { mode } = state;
  if (mode === 'quiz') return;
  // Liczy się gwiazdka, którą widać: dodanej tymczasem na innej stronie dotknięcie nie zdejmuje.
  const removes = toggle && isStarred(question);
  // Without a fresh read nothing is changed, so a failed request can't lead to writing over an
  // unknown list.
  if (!(await loadGolden())) return sayError(NOT_SAVED);
  // The mode may have changed during the read, and the question would then land on the other
  // game's list.
  if (mode !== state.mode) return;
  if (removes) return remove(question);
  if (!questionText(question).trim()) return sayError('Najpierw wpisz treść pytania.');
  if (isStarred(question)) return say('To pytanie już jest na złotej liście.');
  if (goldenList().length >= MAX_GOLDEN) return sayError(`Złota lista może mieć max ${MAX_GOLDEN} pytań.`);
  // The twin is filtered out once more, because the newest list may have gained it since the check
  // above.
  await changeGolden((newest) => [
    ...newest.filter((entry) => !isTwinOf(question)(entry)),
    question as Entry,
  ]);
}

export const isStarred = (question: UnknownRecord): boolean =>
  state.mode !== 'quiz' && goldenList().some(isTwinOf(question));

export function star(question: UnknownRecord): TemplateResult {
  const isOn = isStarred(question);
  const title = isOn ? 'Usuń ze złotej listy' : 'Dodaj do złotej listy';
  return html`<button type="button" class="button quiet star" title=${title} aria-label=${title}
    @click=${() => addToGolden(question, true)}>${isOn ? '★' : '☆'}</button>`;
}

/**
 * Opening the panel loads the list again; closing it doesn't.
 */
export const renderGoldenPanel = (): TemplateResult => html`
  <details class="card fold golden" @toggle=${({ newState }: ToggleEvent) => newState === 'open' && loadGolden()}>
    <summary>Złota lista <span class="badge">${goldenList().length}/${MAX_GOLDEN}</span></summary>
    ${checkBox('Pokazuj złotą listę', { checked: current().shown, toggle: switchShown })}
    <p class="muted" ?hidden=${goldenList().length > 0}>Brak pytań na złotej liście — dodaj gwiazdką albo z banku.</p>
    <ul>${goldenList().map((entry) => surveyRow(entry, 'Usuń', () => remove(entry)))}</ul>
  </details>`;
