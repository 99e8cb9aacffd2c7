/*
 * Loads the joke list as a script and offers a button that draws a random joke not yet struck off.
 * `shown` holds the state between drawings: undefined for no card, a position for a joke, or
 * `'none left'`. The button handlers change it and ask for a redraw, and the returned function
 * turns it into the template.
 */
import './jokes-drawer.css';
import { html, nothing, type TemplateResult } from 'lit';
import { pick } from '../../../../core/common/chance.ts';
import { listOf } from '../../../../core/common/read.ts';
import { memory } from '../../../../ui/web/memory.ts';

interface SucharEntry {
  text: string;
  date?: string;
}

declare global {
  interface Window {
    SUCHARY_DATA?: SucharEntry[];
  }
}

/** Suchary na przerwę w grze. Skreślone pamięta urządzenie, pod `removedKey` osobno dla każdego panelu. */
export function createJokesDrawer(removedKey: string, redraw: () => void): () => TemplateResult {
  document.head.append(Object.assign(document.createElement('script'), { src: '/familiada/suchary.js' }));
  let shown: number | 'none left' | undefined;

  // Read afresh on each call, because the script arrives after this code has run; until then the
  // list is empty.
  const bank = () => window.SUCHARY_DATA ?? [];
  const getRemovedSucharyIds = () => listOf(memory.readJson(removedKey));

  function dajSuchara() {
    const removed = getRemovedSucharyIds();
    // Jokes are known by position: with four jokes and 0 and 2 struck off, 1 and 3 remain.
    // Reordering the list would therefore strike off different ones.
    const available = [...bank().keys()].filter((position) => !removed.includes(position));
    shown = available.length > 0 ? pick(available) : 'none left';
    redraw();
  }

  function usunSuchara() {
    memory.writeJson(removedKey, [...new Set([...getRemovedSucharyIds(), shown])]);
    shown = undefined;
    redraw();
  }

  function przywrocSuchary() {
    memory.remove(removedKey);
    dajSuchara();
  }

  function box() {
    // Compared with undefined because position 0 is a valid joke.
    if (shown === undefined) return nothing;
    const joke = shown === 'none left' ? undefined : bank()[shown];
    if (!joke) {
      return html`
        <div class="card">
          Brak dostępnych sucharów (wszystkie usunięte).
          <button type="button" class="button" @click=${przywrocSuchary}>Przywróć bazę</button>
        </div>`;
    }
    return html`
      <div class="card">
        <p class="joke">${joke.text}</p>
        <p class="muted small">${joke.date ? `Data emisji: ${joke.date}` : nothing}</p>
        <button type="button" class="button danger" @click=${usunSuchara}>Usuń</button>
      </div>`;
  }

  return () => html`
    <section class="jokes">
      <h2>😄 SUCHARY</h2>
      <button type="button" class="button" data-step @click=${dajSuchara}>🎭 DAJ SUCHARA</button>
      ${box()}
    </section>`;
}
