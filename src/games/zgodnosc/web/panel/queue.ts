/*
 * Draws the question queue of the host's panel, with controls to ask, move up, remove, shuffle and
 * clear. The rows follow the full order in the state, while the editing buttons work on the
 * pending ids alone. Each edit builds a complete new list of ids and passes it to setQueue;
 * nothing is changed in place. Asking a question is a separate message to the server.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { shuffled } from '../../../../core/common/chance.ts';
import { askFirst } from '../../../../ui/web/ask-first.ts';
import { panelButton } from '../../../../ui/web/team-panel.ts';
import { type Panel, pendingIds, setQueue, TYPE_NAMES } from './panel.ts';

function queueButtons(panel: Panel, id: string) {
  const pending = pendingIds(panel.state);
  const others = pending.filter((each) => each !== id);
  // The target index is one before the current one. The first question gives -1 and an id that is
  // not pending gives -2, so moveUp ignores both.
  const above = pending.indexOf(id) - 1;
  function moveUp() {
    // For pending a, b, c and id c, the others are a, b and the target index is 1, which gives a,
    // c, b.
    if (above >= 0) setQueue(panel, [...others.slice(0, above), id, ...others.slice(above)]);
  }
  return [
    panelButton('↑', moveUp, 'Wyżej'),
    panelButton('×', () => setQueue(panel, others), 'Usuń z kolejki'),
  ];
}

function queueRow(panel: Panel, id: string, place: number) {
  const { state, bank, send } = panel;
  const question = bank.list.find((each) => each.id === id);
  // An id whose question is no longer in the bank gets no row. Numbering comes from the position
  // in the order, so the visible numbers then skip one.
  if (!question) return nothing;
  const done = state.done?.includes(id);
  // The question now on screen can already count as done; it is marked as current and gets no
  // result sign yet.
  const past = done && state.question?.id !== id;
  // The latest history entry decides, so a question asked twice shows its second result. Only an
  // explicit false counts as differing.
  const differed = state.history.filter((entry) => entry.id === id).pop()?.match === false;
  const askNow = () => send('zg_ask', { id });
  // Confirmation is needed only while a question is open, because asking another would cut it
  // short. In other phases the tap sends at once.
  const press =
    state.phase === 'question' ? askFirst('Przerwać bieżące pytanie i zadać to?', askNow) : askNow;
  return html`
    <li class="slim-row ${past ? 'past' : done ? 'current' : ''}">
      <span class="place">${place + 1}.</span>
      <button type="button" class="grow" @click=${press}>
        <span>${question.q}${past ? (differed ? ' ✗' : ' ✓') : ''}</span><small class="muted">${TYPE_NAMES[question.type]}</small>
      </button>
      ${done ? nothing : queueButtons(panel, id)}
    </li>`;
}

export function queueSection(panel: Panel): TemplateResult {
  const { state } = panel;
  const order = state.order ?? [];
  return html`
    <section class="part">
      <h2>📋 Kolejka pytań (${order.length})</h2>
      <p class="muted small">Stuknij pytanie, żeby zadać je teraz. ↑ przesuwa wyżej, × usuwa z kolejki. Pytania dodajesz niżej, z listy.</p>
      <div class="tools">
        ${panelButton('🔀 Wymieszaj niezadane', () => setQueue(panel, shuffled(pendingIds(state))))}
        ${panelButton(
          'Wyczyść kolejkę',
          askFirst('Usunąć z kolejki wszystkie niezadane pytania?', () => setQueue(panel, [])),
        )}
      </div>
      ${
        order.length > 0
          ? html`<ol class="scrolling queue">${order.map((id, place) => queueRow(panel, id, place))}</ol>`
          : html`<p>Kolejka pusta — zaznacz pytania na liście niżej.</p>`
      }
    </section>`;
}
