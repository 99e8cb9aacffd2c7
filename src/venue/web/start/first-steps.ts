/*
 * Keeps the first-steps list in step with the server by polling, and draws it as a foldable box. A
 * reply replaces the shown list, while a dismissed or refused one hides it and stops the polling.
 * The fold state lives in session storage, so it survives a reload in the same tab.
 */
import { html, nothing, type TemplateResult } from 'lit';
import type { FirstStep, FirstStepInfo, FirstStepsReply } from '../../../core/common/first-steps.ts';
import { post } from '../../../ui/web/requests.ts';

const POLL_MS = 4000;
const FOLDED = 'fs-collapsed';

/** Skrót do zrobienia kroku, o ile da się go zacząć z tej strony. */
export type StepActions = Partial<Record<FirstStep, () => TemplateResult>>;

export interface FirstSteps {
  box(): TemplateResult | typeof nothing;
  showAgain(): Promise<void>;
}

/** Lista pierwszych kroków odhacza się sama, gdy gospodarz naprawdę coś zrobi, także na telefonie. */
export function createFirstSteps(redraw: () => void, actions: StepActions): FirstSteps {
  // Undefined until the first good reply and after hiding; the box then draws nothing.
  let shown: FirstStepsReply | undefined;
  let folded = sessionStorage.getItem(FOLDED) === '1';
  // Zero also means that polling is off, which pull uses to reject late replies.
  let timer = 0;

  function hide() {
    clearInterval(timer);
    timer = 0;
    shown = undefined;
    redraw();
  }

  async function pull() {
    try {
      const response = await fetch('/api/first-steps', { cache: 'no-store' });
      // An error status becomes null and hides the list, unlike a network failure, which leaves it
      // alone.
      const reply: FirstStepsReply | null = response.ok ? await response.json() : null;
      // Odpowiedź, która była w drodze, gdy ktoś nacisnął „Ukryj”, nie może listy przywrócić.
      if (!reply || reply.dismissed || !timer) return hide();
      shown = reply;
      redraw();
    } catch {
      // Program na chwilę zamilkł; lista zostaje taka, jaka była.
    }
  }

  function fold() {
    folded = !folded;
    sessionStorage.setItem(FOLDED, folded ? '1' : '0');
    redraw();
  }

  function dismiss() {
    // Hides at once without waiting for the server; a failed request is only logged.
    hide();
    post('/api/first-steps/dismiss', {}).catch(console.warn);
  }

  function box() {
    if (!shown) return nothing;
    const { steps } = shown;
    const done = steps.filter((step) => step.done).length;
    return html`
      <section id="first-steps" class="ticket ${folded ? 'folded' : ''}" aria-label="Pierwsze kroki">
        <button type="button" class="head" aria-expanded=${!folded} @click=${fold}>
          <b>🚀 Pierwsze kroki</b>
          <span class="figure">${done}/${steps.length}</span>
          <span class="caret" aria-hidden="true">▾</span>
        </button>
        <ol ?hidden=${folded}>${steps.map((step) => row(step, actions[step.id]))}</ol>
        <p class="foot" ?hidden=${folded}>
          <b>${shown.allDone ? 'Gotowe – możesz grać! 🎉' : nothing}</b>
          <button type="button" @click=${dismiss}>${shown.allDone ? 'Zamknij' : 'Ukryj'}</button>
        </p>
      </section>`;
  }

  function start() {
    clearInterval(timer);
    // The timer must be set before pull runs, because pull treats zero as hidden.
    timer = window.setInterval(pull, POLL_MS);
    return pull();
  }

  void start();
  return {
    box,
    async showAgain() {
      // The server must forget the dismissal first, or the next pull would hide the list again.
      await post('/api/first-steps/dismiss', { show: true });
      if (folded) fold();
      await start();
      // Strona rysuje się chwilę po odpowiedzi.
      requestAnimationFrame(() =>
        document.getElementById('first-steps')?.scrollIntoView({ behavior: 'smooth' }),
      );
    },
  };
}

/**
 * A finished step loses its hint and shortcut; a step without a shortcut shows the hint alone.
 */
const row = ({ title, hint, done, optional }: FirstStepInfo, action?: () => TemplateResult) => html`
  <li class=${done ? 'done' : ''}>
    <span class="tick" aria-hidden="true">${done ? '✓' : nothing}</span>
    <b>${title}${optional ? html` <small>(opcjonalnie)</small>` : nothing}</b>
    ${done ? nothing : html`<p>${hint} ${action?.()}</p>`}
  </li>`;
