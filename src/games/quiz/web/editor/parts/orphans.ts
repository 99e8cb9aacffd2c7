/*
 * Finds uploaded files that the server reports as orphaned, and deletes them after a confirmation.
 * A scan stores its outcome in `result`, and `resultView` turns that into a message or a list with
 * a delete button. Deletion scans again first and stops if the quiz on the page uses one of the
 * files. The state belongs to the panel created, and the function returned draws it on each call.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { counted, countedFiles, withComma } from '../../../../../core/common/polish.ts';
import { agreesTo } from '../../../../../ui/web/editor/ask.ts';
import { showEditorStatus as showStatus } from '../../../../../ui/web/editor/status.ts';

interface Orphans {
  orphans: string[];
  count: number;
  /**
   * In bytes; the view converts it to megabytes.
   */
  totalSize: number;
}

/**
 * Undefined until the first scan ends. The variants are told apart by their single key, so each
 * needs a key of its own.
 */
type Result = { found: Orphans } | { cleared: number } | { failed: string } | undefined;

export interface OrphansPanelOptions {
  redraw(): void;
  /** Pliki, które wymienia quiz na stronie, zanim ktoś go zapisze. */
  usedHere(): ReadonlySet<string>;
}

const countedOrphans = (count: number) =>
  counted(count, 'osierocony plik', 'osierocone pliki', 'osieroconych plików');

/**
 * The type `T` is the caller's claim and is not checked at run time.
 */
async function ask<T>(method: 'GET' | 'DELETE'): Promise<T> {
  const response = await fetch('/api/uploads/orphans', { method });
  // The body is read before the status is checked, because a refused request may explain itself in
  // `error`; without that field the status text is used. A body that is not JSON also rejects.
  const reply = await response.json();
  if (!response.ok) throw new Error(reply.error ?? response.statusText);
  return reply;
}

/** Wgrane pliki, których nie wymienia już żaden quiz ani ustawienie. */
export function createOrphansPanel({ redraw, usedHere }: OrphansPanelOptions): () => TemplateResult {
  let scanning = false;
  let result: Result;

  function show(next: Result) {
    result = next;
    redraw();
  }

  // Errors become a `failed` result instead of being thrown. The previous result stays on screen
  // while the scan runs.
  async function scanOrphanUploads() {
    scanning = true;
    redraw();
    try {
      result = { found: await ask<Orphans>('GET') };
    } catch (error) {
      result = { failed: (error as Error).message };
    }
    // Reached after success and failure alike, so the scan button cannot stay disabled.
    scanning = false;
    redraw();
  }

  async function deleteOrphanUploads() {
    const question = 'Usunąć wszystkie osierocone pliki z uploads? Tej operacji nie można cofnąć.';
    if (!(await agreesTo('Usuń wszystkie', question))) return;
    try {
      // Od skanowania ktoś mógł wgrać zdjęcie, którego żaden zapisany quiz jeszcze nie zna.
      const found = await ask<Orphans>('GET');
      const used = usedHere();
      // One file in use stops the whole deletion, because the DELETE request carries no list and
      // could not leave that file out. Paths are compared as exact text, so `usedHere` must write
      // them the way the server does.
      if (found.orphans.some((path) => used.has(path))) {
        // Shows the fresh scan, so the list on screen matches the one that stopped the deletion.
        show({ found });
        showStatus(
          'Najpierw zapisz quiz: część tych plików należy do pytań, które masz na stronie.',
          'warning',
        );
        return;
      }
      const { deleted } = await ask<{ deleted: number }>('DELETE');
      show({ cleared: deleted });
      showStatus(`🗑️ Usunięto ${countedOrphans(deleted)}`, 'success');
    } catch (error) {
      // `result` is left alone, so the list and its delete button remain for another try.
      showStatus(`❌ Błąd czyszczenia: ${(error as Error).message}`, 'error');
    }
  }

  function resultView() {
    if (!result) return nothing;
    if ('failed' in result) return html`<p class="alarm">❌ Błąd skanowania: ${result.failed}</p>`;
    if ('cleared' in result) return html`<p class="ok">✅ Usunięto ${countedFiles(result.cleared)}</p>`;
    // Only `found` is left after the checks above, which lets the compiler accept this access.
    const { orphans, count, totalSize } = result.found;
    if (count === 0) return html`<p class="ok">✅ Brak osieroconych plików</p>`;
    // A `totalSize` of 1572864 bytes is divided twice by 1024 and gives 1.5 MB.
    return html`
      <p class="wait">⚠️ Znaleziono ${countedOrphans(count)} (${withComma(totalSize / 1024 / 1024, 1)} MB)</p>
      <button type="button" class="button danger" @click=${deleteOrphanUploads}>🗑️ Usuń wszystkie</button>
      <details><summary>Pokaż listę</summary><ul>${orphans.map((path) => html`<li>${path}</li>`)}</ul></details>`;
  }

  return () => html`
    <section class="uploads-panel">
      <p>🗂️ <b>Uploads</b> — pliki niepowiązane z żadnym quizem zajmują miejsce:</p>
      <button type="button" class="button" id="orphan-scan-btn" ?disabled=${scanning} @click=${scanOrphanUploads}>
        ${scanning ? '⏳ Skanuję…' : '🔍 Skanuj osierocone pliki'}
      </button>
      <div id="orphan-result" role="status">${resultView()}</div>
    </section>`;
}
