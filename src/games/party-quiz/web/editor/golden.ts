/*
 * Builds the star buttons for question cards and keeps the switch that shows the golden list in
 * the host's panel. A click on a star is queued with inTurn, toggles the card's question in the
 * shared list through stars.change, reports the new count and then redraws. Loading the list on
 * connect and on party_golden_updated goes through the same queue, so loads and toggles do not
 * overlap.
 */
import { html, type TemplateResult } from 'lit';
import { countedQuestions } from '../../../../core/common/polish.ts';
import type { Card } from '../../../../ui/common/question-cards.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { createGoldenStars } from '../../../../ui/web/editor/golden-stars.ts';
import { showEditorStatus as showStatus } from '../../../../ui/web/editor/status.ts';
import { requestJson } from '../../../../ui/web/requests.ts';
import { placeInGolden, withStarToggled } from '../../common/golden-entries.ts';
import { collectOneQuestionCard } from '../../common/party-writing.ts';
import type { PartyGoldenQuestion } from '../../common/side-lists.ts';
import { newQuestionId } from './party-editor.ts';

/** Gwiazdki na kartach i przełącznik złotej listy w panelu prowadzącego. */
export interface Golden {
  readonly list: readonly PartyGoldenQuestion[] | undefined;
  readonly isInPanel: boolean;
  switchInPanel(shown: boolean): void;
  star(card: Card): TemplateResult;
}

export function createGolden(connection: Connection, redraw: () => void): Golden {
  const stars = createGoldenStars<PartyGoldenQuestion>('/api/party-quiz/golden');
  let isInPanel = true;
  /** Każdy zapis niesie całą listę, więc drugie kliknięcie czeka na pierwsze. */
  let turn = Promise.resolve();
  // Both jobs passed in here catch their own failures. A rejected job would leave turn rejected,
  // and later clicks and loads would then be skipped.
  const inTurn = (work: () => Promise<void>) => {
    turn = turn.then(work).then(redraw);
  };

  const loadPartyEditorGoldenList = () =>
    stars.loadGoldenList().catch((error) => console.warn('Nie wczytano złotej listy:', error));

  async function togglePartyQuizGolden(card: Card) {
    try {
      const question = collectOneQuestionCard(card, newQuestionId());
      const count = await stars.change((newest) => withStarToggled(newest, question));
      showStatus(`Złota lista Party: ${countedQuestions(count)}`, 'success');
    } catch (error) {
      showStatus((error as Error).message, 'error');
      // Reloading inside the same turn lets the redraw that follows show the stored stars instead
      // of the attempted change.
      await loadPartyEditorGoldenList();
    }
  }

  // Listę zmienia też studio pytań; stara kopia zmazałaby jego gwiazdki.
  connection.onConnect(() => inTurn(loadPartyEditorGoldenList));
  connection.on('party_golden_updated', () => inTurn(loadPartyEditorGoldenList));
  connection.on('golden_list_prefs', ({ partyQuiz }) => {
    isInPanel = partyQuiz;
    redraw();
  });

  return {
    get list() {
      return stars.list;
    },
    get isInPanel() {
      return isInPanel;
    },
    // The flag flips before the request finishes, and a failed POST is logged without turning it
    // back. A later golden_list_prefs event can still overwrite it.
    switchInPanel(partyQuiz) {
      isInPanel = partyQuiz;
      requestJson('/api/golden-list-prefs', { method: 'POST', body: { partyQuiz } }).catch((error) =>
        console.warn('Nie zapisano przełącznika złotej listy:', error),
      );
    },
    star(card) {
      // An undefined list counts as no stars. Position 0 already means found, hence the comparison
      // with 0 instead of a plain truth test.
      const isStarred = placeInGolden(stars.list ?? [], collectOneQuestionCard(card, '')) >= 0;
      return html`
        <button type="button" class="button quiet star" aria-label="Złota lista Party" aria-pressed=${isStarred}
          title=${isStarred ? 'W złotej liście Party — kliknij aby usunąć' : 'Dodaj do złotej listy Party'}
          @click=${() => inTurn(() => togglePartyQuizGolden(card))}>${isStarred ? '★' : '☆'}</button>`;
    },
  };
}
