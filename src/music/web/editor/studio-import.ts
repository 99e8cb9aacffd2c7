/*
 * Lists banks from the stored lists of other music engines and turns a chosen one into a new game.
 * The first opening fetches the lists, view draws them as rows, and a press hands the finished
 * game to the add callback. The caller owns the games and the redrawing.
 */
import { html, nothing } from 'lit';
import { bankName, uid } from '../../common/names.ts';
import { importedGameName, LEGACY_ENGINES, type LegacyList, type MusicGame } from '../../common/studio.ts';
import { ask } from '../ask.ts';
import { cloneTracks } from './intake.ts';

/** Pojedyncze banki list Vavedor erera i Deziz oruduzi jako nowe gry. */
export function createLegacyImport(add: (game: MusicGame) => void, redraw: () => void) {
  // Keyed by the bank object. Opening or closing the panel clears it, so a bank can be added again
  // after that.
  const added = new Set<unknown>();
  let lists: LegacyList[] | undefined;
  let failure = '';
  let isShown = false;

  async function toggle() {
    isShown = !isShown;
    failure = '';
    added.clear();
    redraw();
    // A failed request leaves lists undefined, so the next opening asks again.
    if (!isShown || lists) return;
    try {
      lists = (await ask<{ configs: LegacyList[] }>('GET', '/api/music-games/legacy')).configs;
    } catch (error) {
      failure = `Nie udało się wczytać: ${(error as Error).message}`;
    }
    redraw();
  }

  const rowsOf = (list: LegacyList) =>
    list.banks.flatMap((bank, index) => {
      const { icon, label } = LEGACY_ENGINES[list.engine];
      const take = () => {
        added.add(bank);
        const name = importedGameName(list, index);
        add({ id: uid(), name, icon, screenGraphic: list.screenGraphic, tracks: cloneTracks(bank.tracks) });
      };
      // A bank without tracks gives no row, yet it still counts in index, from which names are
      // made.
      if (bank.tracks.length === 0) return [];
      return html`
        <li class="line">
          <p>${label} · ${list.name} → <b>${bankName(bank, index)}</b> (${bank.tracks.length})</p>
          <button type="button" class="button" ?disabled=${added.has(bank)} @click=${take}>
            ${added.has(bank) ? '✓ Dodano' : 'Dodaj jako grę'}
          </button>
        </li>`;
    });

  function view() {
    if (!isShown) return nothing;
    const rows = lists?.flatMap(rowsOf) ?? [];
    const note = lists ? 'Brak starych list z utworami.' : failure || 'Wczytuję…';
    return html`<ul class="card old-lists">${rows.length > 0 ? rows : html`<li>${note}</li>`}</ul>`;
  }

  return { toggle, view };
}
