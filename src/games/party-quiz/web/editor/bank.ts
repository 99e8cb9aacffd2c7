/*
 * Offers the Familiada question bank inside the Party Quiz editor. Choosing an entry copies it
 * into a new FAMILIADA card, reports the result and scrolls to that card.
 */
import type { TemplateResult } from 'lit';
import { type Cards, scrollToCard } from '../../../../ui/web/editor/cards.ts';
import { showEditorStatus as showStatus } from '../../../../ui/web/editor/status.ts';
import type { FamiliadaQuestion } from '../../../familiada/common/bank.ts';
import { MAX_ROWS } from '../../../familiada/common/round.ts';
import { createUniversalBank } from '../../../familiada/web/editor/universal-bank.ts';

export function createBankPanel(cards: Cards, redraw: () => void): () => TemplateResult {
  function addFromUniversalBank(entry: FamiliadaQuestion) {
    // Blank answers are dropped before the cut to MAX_ROWS, so they do not take places from real
    // ones further down.
    const answers = entry.answers.filter(({ text }) => text.trim() !== '').slice(0, MAX_ROWS);
    // An entry left with no answers adds no card and only shows the error.
    if (answers.length === 0) return showStatus('To pytanie w banku nie ma odpowiedzi.', 'error');
    // The returned key leads to the new card's element, whose id is "card-" followed by that key.
    const key = cards.addQuestion('FAMILIADA', { question: entry.question, answers });
    showStatus(`Dodano Familiadę z banku (${answers.length} odp.).`, 'success');
    scrollToCard(document.getElementById(`card-${key}`));
  }

  return createUniversalBank({
    removedKey: 'party-quiz-universal-bank-removed',
    hint: 'Ten sam bank co w edytorze Familiady. „Dodaj” wstawia pytanie FAMILIADA z automatycznymi punktami. Własne dodasz jak zwykle przyciskiem „🎤 Familiada”.',
    texts: {
      title: '📚 Bank pytań Familiady (wbudowana lista)',
      add: 'Dodaj jako Familiada',
      remove: 'Ukryj z banku',
      empty: 'Bank pusty lub błąd ładowania.',
      count: String,
    },
    add: addFromUniversalBank,
    // Hiding only needs a message here; removedKey names the Party editor's own record of hidden
    // entries.
    removed: () => showStatus('Ukryto z banku (lokalnie).', 'success'),
    redraw,
  });
}
