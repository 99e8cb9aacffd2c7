import { html, nothing, type TemplateResult } from 'lit';
import { guard } from 'lit/directives/guard.js';
import { live } from 'lit/directives/live.js';
import { withComma } from '../../../../core/common/polish.ts';
import { askFirst } from '../../../../ui/web/ask-first.ts';
import { panelButton } from '../../../../ui/web/team-panel.ts';
import type { ZgodnoscQuestion } from '../../common/questions.ts';
import { type Panel, pendingIds, setQueue, TYPE_NAMES } from './panel.ts';
import { openQuestionForm, questionForm } from './question-form.ts';

const TABS = { '': 'Wszystkie', kto: 'Kto? (Ja / On-Ona)', liczba: 'Liczby', wybor: 'Wybór' };
const RESTORE =
  'Przywrócić domyślną listę pytań? Twoja lista zostanie zachowana jako kopia w danych programu.';

let typeFilter = '';

function details({ type, opts, unit, tol }: ZgodnoscQuestion): string {
  if (type === 'wybor') return `${TYPE_NAMES.wybor}: ${opts?.join(', ')}`;
  if (type === 'kto') return TYPE_NAMES.kto;
  return [TYPE_NAMES.liczba, unit, tol ? `różnica ≤ ${withComma(tol)}` : 'dokładnie']
    .filter(Boolean)
    .join(' · ');
}

function bankRow(panel: Panel, question: ZgodnoscQuestion) {
  const { id, q } = question;
  const queued = panel.state.order?.includes(id) ?? false;
  function tick(event: Event) {
    // Ptaszek stawia dopiero serwer: zadanego pytania nie da się z kolejki wyjąć.
    event.preventDefault();
    const others = pendingIds(panel.state).filter((each) => each !== id);
    setQueue(panel, queued ? others : [...others, id]);
  }
  const remove = () =>
    panel.send('zg_bank_save', { questions: panel.bank.list.filter((each) => each !== question) });
  return html`
    <li class="slim-row">
      <label class="tick">
        <input type="checkbox" .checked=${live(queued)} @click=${tick}>
        <span class="grow">${q}<small class="muted">${details(question)}</small></span>
      </label>
      ${panelButton('✎', () => openQuestionForm(panel, question), 'Zmień pytanie')}
      ${panelButton('🗑', askFirst(`Usunąć pytanie „${q}” z listy?`, remove), 'Usuń pytanie')}
    </li>`;
}

function bankList(panel: Panel) {
  const shown = panel.bank.list.filter(({ type }) => !typeFilter || type === typeFilter);
  if (shown.length === 0) return html`<p>Brak pytań.</p>`;
  const heading = (cat: string, place: number) =>
    cat === shown[place - 1]?.cat ? nothing : html`<li class="kicker">${cat}</li>`;
  return html`<ul class="scrolling bank">${shown.map((question, place) => [heading(question.cat, place), bankRow(panel, question)])}</ul>`;
}

export function bankSection(panel: Panel): TemplateResult {
  const { bank, state, send } = panel;
  const tab = ([type, name]: [string, string]) => {
    function choose() {
      typeFilter = type;
      panel.redraw();
    }
    return html`<button type="button" class="button" aria-pressed=${type === typeFilter} @click=${choose}>${name}</button>`;
  };
  return html`
    <section class="part">
      <h2>📚 Pytania</h2>
      <p class="card alarm" role="alert" ?hidden=${!bank.warning}>${bank.warning}</p>
      <div class="deck-row extra">${Object.entries(TABS).map(tab)}</div>
      ${guard([bank, typeFilter, state.order?.join()], () => bankList(panel))}
      ${panelButton('＋ Własne pytanie', () => openQuestionForm(panel))}
      ${questionForm(panel)}
      <p class="muted small">Zmiany na liście zapisują się w danych programu (własna lista).</p>
      <button type="button" class="button quiet" @click=${askFirst(RESTORE, () => send('zg_bank_default'))}>Przywróć listę domyślną</button>
    </section>`;
}
