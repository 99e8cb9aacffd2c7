/*
 * Draws the bank tabs of a list and carries out choosing, adding, copying, pasting, removing and
 * renaming. The banks are fetched through a callback on each use, so the tabs follow whichever
 * list is loaded. Changes are made directly in that array and followed by a redraw. The chosen
 * position and the clipboard live here, outside the list.
 */
import { html, svg } from 'lit';
import { live } from 'lit/directives/live.js';
import { fieldValue } from '../../../ui/web/dom.ts';
import { agreesTo } from '../../../ui/web/editor/ask.ts';
import { sayError, saySuccess } from '../../../ui/web/editor/status.ts';
import { bankName, uid } from '../../common/names.ts';
import { clampIndex, type TrackBank } from '../../common/tracks.ts';
import { cloneTracks, type EditedBank } from './intake.ts';
import { button } from './page.ts';

export const COPY_SHAPE = 'M7 7h10v10H7zM13 7V3H3v10h4';

export const drawnSign = (shape: string) => html`
  <svg viewBox="0 0 20 20" width="20" height="20" fill="none" stroke="currentColor" stroke-width="1.8" stroke-linejoin="round">
    ${svg`<path d=${shape} />`}
  </svg>`;

/** Zakładki banków listy. Schowek przeżywa zmianę listy, więc bank da się przenieść do innej. */
export function createListBanks(banks: () => TrackBank[], redraw: () => void) {
  // May point past the end after a shorter list is loaded, so it is read through index(), which
  // checks it against the current length.
  let wantedIndex = 0;
  let bankClipboard: EditedBank | undefined;

  const index = () => clampIndex(wantedIndex, banks().length);
  // Relies on the list having at least one bank; removeBank refuses to take the last.
  const getCurrentBank = () => banks()[index()] as TrackBank;

  function select(next: number) {
    wantedIndex = next;
    redraw();
  }

  // push returns the new length: adding to three banks gives 4, so position 3 is selected.
  const append = (bank: EditedBank) => select(banks().push({ id: uid(), ...bank }) - 1);
  const addBank = () => append({ name: `Bank ${banks().length + 1}`, tracks: [] });

  function copyCurrentBank() {
    const { name, tracks } = getCurrentBank();
    // Dropping the old suffix keeps it from stacking: "Lista (kopia)" is stored as "Lista", and
    // pasting adds "(kopia)" only if that name is taken.
    bankClipboard = {
      name: name.replace(/\s*\(kopia\)\s*$/i, '').trim() || 'Bank',
      tracks: cloneTracks(tracks),
    };
    saySuccess('Skopiowano bank');
  }

  function pasteBank() {
    if (!bankClipboard) return sayError('Najpierw skopiuj bank (ikona dwóch kartek).');
    const { name, tracks } = bankClipboard;
    // Cloned again on each paste, so that two pasted banks share neither track objects nor ids.
    append({
      name: banks().some((bank) => bank.name === name) ? `${name} (kopia)` : name,
      tracks: cloneTracks(tracks),
    });
  }

  async function removeBank() {
    if (banks().length === 1) return sayError('Musi zostać co najmniej jeden bank.');
    if (!(await agreesTo('Usuń', `Usunąć bank „${bankName(getCurrentBank(), index())}”?`))) return;
    banks().splice(index(), 1);
    // Stores the checked position, since the removed bank may have been the last one.
    select(index());
  }

  function rename(event: Event) {
    getCurrentBank().name = fieldValue(event);
    redraw();
  }

  const tab = (bank: TrackBank, at: number) => html`
    <button
      type="button" class="button" aria-pressed=${at === index()}
      title="${bankName(bank, at)} — ${bank.tracks.length} utw." @click=${() => select(at)}
    >${bankName(bank, at)} <span class="badge">${bank.tracks.length}</span></button>`;

  // The name field uses live() because typing changes the input behind lit's back; the value is
  // compared with what the field really holds.
  const view = () => html`
    <div class="line">
      <span>Banki:</span>
      <div class="line wrap bank-tabs">${banks().map(tab)}</div>
      ${button(drawnSign('M10 3v14M3 10h14'), addBank, 'icon', 'Nowy bank')}
      ${button(drawnSign(COPY_SHAPE), copyCurrentBank, 'icon', 'Kopiuj bank')}
      ${button(drawnSign('M7 4H4v14h12V4h-3M7 2h6v4H7z'), pasteBank, 'icon', 'Wklej bank')}
      ${button(drawnSign('M3 5h14M8 5V2h4v3M5 5l1 13h8l1-13'), removeBank, 'icon', 'Usuń bank')}
    </div>
    <label class="line">Nazwa banku: <input placeholder="Nazwa banku" .value=${live(getCurrentBank().name)} @input=${rename}></label>`;

  return {
    getCurrentBank,
    view,
    // Doesn't redraw; that is left to the caller.
    selectFirst() {
      wantedIndex = 0;
    },
  };
}
