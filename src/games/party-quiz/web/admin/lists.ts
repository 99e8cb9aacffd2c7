/*
 * Renders the host's two question lists, the main one and the tabbed side lists, and puts the
 * controls of the question on air inside its own row. Both lists draw from the same `remote.state`
 * and `remote.live()`, and clicking a row only changes which index is open. Starting a question
 * passes through `gate.requestPartyNavigate` before its event is sent. When the row or tab that
 * would hold the controls is not showing them, `belowMainList` takes over, so its test has to
 * match the conditions under which the rows draw them.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { getQuestionPoints, kindOf, partyNeedsAwardGate, titleOf } from '../../common/live-question.ts';
import type { PartyQuestion } from '../../common/party-file.ts';
import type { PartySideList } from '../../common/side-lists.ts';
import { button, note } from './controls.ts';
import { renderCurrentQuestion } from './current-question.ts';
import type { Gate } from './gate.ts';
import { goldFor } from './next-step.ts';
import { partyQuestionPanelPreview } from './preview.ts';
import { getCurrentSideListTabEntry, type Remote, visiblePartySideLists } from './remote.ts';

const RUN = '🎬 Uruchom na tablicy';

function mainRow(remote: Remote, gate: Gate, question: PartyQuestion, index: number) {
  const { state, set, send } = remote;
  const live = remote.live();
  // A side question can carry the same index as a main row, so `sideList` has to be absent too;
  // otherwise side position 3 would light up main row 3.
  const active = live && !live.sideList && live.idx === index ? live : undefined;
  const done = !active && state.server.askedIndices.includes(index);
  // An unsettled live question holds its row open whatever index is stored. For a row that is not
  // live, `active?.awarded` is `undefined`, so `openPartyListIdx` alone decides.
  const expanded = index === state.openPartyListIdx || active?.awarded === false;
  const run = () => gate.requestPartyNavigate(() => send('party_run_question', index));
  function panel() {
    if (active) {
      const label = active.awarded ? '🔁 Ponownie na tablicy' : '⬇️ Przyznaj punkty poniżej';
      // Rerunning the live question is possible only once it is awarded; until then the button is
      // disabled and its label points to the award controls below.
      return html`${button(label, run, { look: 'quiet slim', off: !active.awarded })}${renderCurrentQuestion({ remote, gate, live: active })}`;
    }
    // While another question still awaits its award the button stays clickable, loses its
    // highlight and warns in its label; the click still goes to the gate.
    return html`
      ${partyQuestionPanelPreview(question, getQuestionPoints(question, state.server))}
      ${partyNeedsAwardGate(live) ? button('🎬 Uruchom (najpierw zakończ bieżące)', run) : button(RUN, run, { look: goldFor(remote, 'run-main') })}`;
  }
  // Clicking the open row stores `undefined` and folds it. A live, unsettled row stores its own
  // index again instead: with row 2 on air, the click keeps 2, so the row remains open after the
  // award as well.
  return html`
    <li class="${active ? 'on-tv' : ''} ${done ? 'done' : ''}">
      <button type="button" class="button row" title=${titleOf(question)} aria-expanded=${expanded}
        @click=${() => set({ openPartyListIdx: index === state.openPartyListIdx && active?.awarded !== false ? undefined : index })}>
        <b class="figure">${index + 1}</b>
        <small class="kind" data-kind=${kindOf(question)}>${kindOf(question)}</small>
        <span>${titleOf(question)}</span>
        ${active?.awarded ? html`<small class="ok">ZAMKNIĘTE</small>` : nothing}
        ${done ? html`<small>✓ ROZEGRANE</small>` : nothing}
      </button>
      ${expanded ? panel() : nothing}
    </li>`;
}

/** Sterowanie, którego wiersz jest zwinięty albo na innej zakładce, staje pod listą główną. */
function belowMainList(remote: Remote, gate: Gate) {
  const { server, quiz, openPartyListIdx, activePartySideListIdx } = remote.state;
  const live = remote.live();
  if (!live) {
    // The server reports an active side question, yet `live()` found none to show, so the host is
    // told to wait instead of being invited to start something.
    if (server.active && server.currentSideListId)
      return note('⏳ Ładowanie listy bocznej… Odśwież panel, jeśli to się nie zmieni.');
    return note(
      quiz.questions.length === 0
        ? 'Uruchom pytanie ze złotej listy albo wczytaj listę główną.'
        : '👉 Rozwiń pytanie na liście i «Uruchom na tablicy», albo wybierz pozycję z list bocznych.',
    );
  }
  // A side row shows its controls whenever its tab is visible, while a main row does so when
  // unsettled or open. Returning nothing in those cases avoids drawing the same controls twice.
  // Side lists are compared by object identity, not by id.
  const inItsRow = live.sideList
    ? live.sideList === getCurrentSideListTabEntry(remote) && live.idx < live.sideList.questions.length
    : !live.awarded || openPartyListIdx === live.idx;
  if (inItsRow) return nothing;
  // With side position 3 on air from a hidden tab, an open side row 1 yields just the note. If no
  // side row is open, `?? live.idx` counts as a match and the full controls appear here; a
  // main-list question has no `sideList` and gets them too.
  return live.sideList?.questions[live.idx] && (activePartySideListIdx ?? live.idx) !== live.idx
    ? note(
        html`Na tablicy: pozycja <b>${live.idx + 1}</b> z listy bocznej. Rozwiń ją albo uruchom z właściwego wiersza.`,
      )
    : renderCurrentQuestion({ remote, gate, live });
}

export function renderQuestionsList(remote: Remote, gate: Gate): TemplateResult {
  const { questions } = remote.state.quiz;
  return html`
    <section class="questions" id="main-list">
      <h2>📋 Lista pytań (${questions.length})</h2>
      ${questions.length === 0 ? html`<p>Lista główna pusta — możesz grać ze złotej listy, bez wczytywania pliku.</p>` : nothing}
      <ol>${questions.map((question, index) => mainRow(remote, gate, question, index))}</ol>
      ${belowMainList(remote, gate)}
      ${note(html`Kliknij pytanie — panel; <b>Uruchom na tablicy</b>. Sterowanie pytania pojawia się pod przyciskiem aktywnego
        pytania (jak w Familiadzie). Złota lista działa bez pliku głównego.`)}
    </section>`;
}

function sideRow(remote: Remote, gate: Gate, list: PartySideList, question: PartyQuestion, index: number) {
  const { state, set, send } = remote;
  const live = remote.live();
  const onTv = live?.sideList === list && live.idx === index ? live : undefined;
  // Unlike a main row, a side row on air cannot be folded, even after the award, so its controls
  // stay in place while the tab is visible.
  const expanded = onTv !== undefined || index === state.activePartySideListIdx;
  // Przycisk stoi tuż nad sterowaniem, a szybka lista zaczęłaby się od pierwszej pozycji.
  const isMidList =
    onTv?.type === 'FAST_LIST' && !onTv.awarded && (state.server.fastListRound?.itemIndex ?? 0) > 0;
  // The restart question comes before the gate, so declining it leaves everything untouched. At
  // item 0, or once the list is awarded, there is no progress to lose and no question is asked.
  const run = () => {
    if (isMidList && !confirm('Zacząć tę listę od nowa?')) return;
    gate.requestPartyNavigate(() => send('party_run_side_question', { listId: list.id, index }));
  };
  const source =
    list.type === 'golden'
      ? '⭐ Złota lista Party — osobny zbiór od Familiady.'
      : `📋 ${list.label || list.id}${list.file ? ` · ${list.file}` : ''}`;
  const panel = onTv
    ? html`${button(RUN, run, { look: 'quiet slim', hint: source })}${renderCurrentQuestion({ remote, gate, live: onTv })}`
    : html`${note(source)}${button(RUN, run, { look: goldFor(remote, 'run-side') })}`;
  // Clicking the row on air stores its index and does not clear it, which also brings
  // `activePartySideListIdx` back in line with the live position.
  return html`
    <li class=${onTv ? 'on-tv' : ''}>
      <button type="button" class="button row" aria-expanded=${expanded}
        @click=${() => set({ activePartySideListIdx: expanded && !onTv ? undefined : index })}>
        <span>${index + 1}. ${titleOf(question)}${kindOf(question) === 'QUIZ' ? '' : ` [${question.type}]`}</span>
      </button>
      ${expanded ? panel : nothing}
    </li>`;
}

export function renderPartySideLists(remote: Remote, gate: Gate): unknown {
  const shown = getCurrentSideListTabEntry(remote);
  if (!shown) return nothing;
  // The open index means a position within one list, so changing tabs clears it; otherwise row 4
  // of the old tab would open row 4 of the new one.
  const tab = ({ id, label, questions }: PartySideList) => html`
    <button type="button" class="button" aria-pressed=${id === shown.id}
      @click=${() => remote.set({ activeSideListTab: id, activePartySideListIdx: undefined })}>${label || id} (${questions.length})</button>`;
  return html`
    <section class="questions" id="side-lists">
      <h2>⭐ Listy boczne (Party Quiz)</h2>
      ${note(html`Dodatkowe zestawy pytań obok listy głównej — złota lista Familiady oraz pliki <code>SL - …</code> (listy boczne z edytora).`)}
      <div class="tools">${visiblePartySideLists(remote).map(tab)}</div>
      ${shown.questions.length === 0 ? html`<p>Brak pytań w tej zakładce. <code>${shown.file}</code></p>` : nothing}
      <ol>${shown.questions.map((question, index) => sideRow(remote, gate, shown, question, index))}</ol>
    </section>`;
}
