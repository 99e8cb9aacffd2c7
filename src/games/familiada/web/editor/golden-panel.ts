/*
 * Keeps the golden list in an editable panel and gives question cards a star button that adds them
 * to it or takes them out. The cards in the panel are the working copy: both the star and the save
 * button change or read them, then save the whole list through `shown`. Star clicks run one after
 * another on the `turn` promise. `stars` holds the loaded list, which decides whether a star is
 * lit and whether the panel is visible.
 */
import { html } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import { findGoldenIndexByQuestion, MAX_GOLDEN } from '../../../../core/common/golden-list.ts';
import { countedQuestions } from '../../../../core/common/polish.ts';
import { createCardList } from '../../../../ui/web/editor/card-list.ts';
import { createEditorDocument } from '../../../../ui/web/editor/document.ts';
import { createGoldenStars } from '../../../../ui/web/editor/golden-stars.ts';
import { showEditorStatus as showStatus } from '../../../../ui/web/editor/status.ts';
import type { FamiliadaQuestion } from '../../common/bank.ts';
import { cardOf, type QuestionCard, questionOf } from '../../common/cards.ts';
import { cardView } from './card-view.ts';

/** Złota lista pod listą główną i gwiazdki, które do niej dodają. */
export function createGoldenPanel(redraw: () => void) {
  const stars = createGoldenStars<FamiliadaQuestion>('/api/familiada/golden');
  const cards = createCardList<QuestionCard>(redraw);
  // Cards with an empty question are left out here, so they are neither saved nor counted towards
  // the limit.
  const edited = () => cards.list.map(questionOf).filter(({ question }) => question !== '');
  const shown = createEditorDocument<readonly FamiliadaQuestion[]>({
    content: edited,
    show: (questions) => cards.replaceAll(questions.map(cardOf)),
    async load() {
      await stars.loadGoldenList();
      return stars.list ?? [];
    },
    save: async (_name, questions) => void (await stars.save(questions)),
    dropQuestion: 'W złotej liście na dole masz niezapisane zmiany. Porzucić je?',
  });
  /** Drugie kliknięcie czeka na pierwsze, bo każde zapisuje całą listę. */
  let turn = Promise.resolve();

  // Adds the question, or removes it if it is already there, by rebuilding the cards and saving
  // them. Panel edits not yet saved are kept and go out in the same save, since the reload is
  // skipped for them.
  async function toggleGolden(card: QuestionCard) {
    const question = questionOf(card);
    if (question.question === '')
      return showStatus('Dodaj treść pytania przed dodaniem do złotej listy', 'error');
    // Read before the reload, so it tells what the star meant when the click was handled, not what
    // the fresh list says.
    const isStarred = stars.isQuestionInGolden(card);
    let before: readonly FamiliadaQuestion[] | undefined;
    try {
      // Inne okno mogło tymczasem dodać swoje.
      if (!shown.unsaved) await shown.open('');
      const list = edited();
      const place = findGoldenIndexByQuestion(list, question);
      // Found now but not starred before means it was added elsewhere in the meantime. Going on
      // would remove it, the opposite of what was asked.
      if (place >= 0 && !isStarred) return showStatus('To pytanie już jest na złotej liście', 'success');
      // The limit applies to adding, so a question can still be taken out of a full list.
      if (place < 0 && list.length >= MAX_GOLDEN)
        return showStatus('Złota lista może mieć max 20 pytań', 'error');
      // From here until the save succeeds, `before` holds the list to put back. The `finally`
      // block also runs on the early return after a refused save, so the cards never keep a change
      // that was not stored.
      before = list;
      const next = place < 0 ? [...list, question] : list.filter((_, each) => each !== place);
      // The cards must change before the save, because `content` reads the list from them.
      cards.replaceAll(next.map(cardOf));
      if (!(await shown.save(''))) return;
      before = undefined;
      redraw();
      showStatus(`Złota lista: ${cards.list.length}/${MAX_GOLDEN} (zapisano)`, 'success');
    } catch (error) {
      showStatus(`Błąd zapisu złotej listy: ${(error as Error).message}`, 'error');
    } finally {
      if (before) cards.replaceAll(before.map(cardOf));
    }
  }

  async function saveGoldenList() {
    try {
      if (!(await shown.save(''))) return;
      // Serwer zostawia najwyżej 20 pytań.
      await shown.open('');
      showStatus(`Zapisano złotą listę (${countedQuestions(cards.list.length)})`, 'success');
    } catch (error) {
      showStatus(`Błąd: ${(error as Error).message}`, 'error');
    }
  }

  return {
    // A failed load is logged and not shown to the user. The panel stays hidden for as long as
    // `stars.list` is missing.
    async loadGoldenList() {
      try {
        await shown.open('');
      } catch (error) {
        console.error('Błąd ładowania złotej listy:', error);
      }
    },

    // The click remembers the star state at that moment and queues the toggle. With two quick
    // clicks on an unlit star both remember `false`; once the first has saved, the state is
    // `true`, so the second does nothing. Load and save errors are caught in `toggleGolden`, so
    // they do not block later clicks in the queue.
    star(card: QuestionCard) {
      const starred = stars.isQuestionInGolden(card);
      return html`
        <button type="button" class="button star" title="Dodaj pytanie do złotej listy" aria-pressed=${starred}
          @click=${({ detail }: MouseEvent) => {
            // Drugi klik podwójnego kliknięcia przychodzi nieraz już po zapisie.
            if (detail > 1) return;
            // Niecierpliwe drugie kliknięcie dotyczyło jeszcze tej samej gwiazdki, więc jej nie cofa.
            const seen = stars.isQuestionInGolden(card);
            turn = turn.then(() =>
              stars.isQuestionInGolden(card) === seen ? toggleGolden(card) : undefined,
            );
          }}>${starred ? '★ W ZŁOTEJ LIŚCIE' : '⭐ DODAJ DO ZŁOTEJ LISTY'}</button>`;
    },

    view: () => html`
      <details class="card fold golden" ?hidden=${!stars.list}>
        <summary>⭐ Złota lista (max 20)</summary>
        <p class="small">
          Edytowalna jak każda inna lista. Wyświetla się w panelu admina na dole strony.
          <b>Po zmianie punktów kliknij „Zapisz złotą listę”.</b>
        </p>
        ${repeat(
          cards.list,
          ({ key }) => key,
          (card, place) =>
            cardView(cards, card, {
              title: `⭐ ${place + 1}`,
              removeLabel: 'Usuń z listy',
              autoHint: 'Rozdziel 100 pkt',
            }),
        )}
        <div class="quick">
          <button type="button" class="button" @click=${() => cards.add(cardOf())}>➕ Dodaj pytanie</button>
          <button type="button" class="button" @click=${saveGoldenList}>💾 Zapisz złotą listę</button>
        </div>
      </details>`,
  };
}
