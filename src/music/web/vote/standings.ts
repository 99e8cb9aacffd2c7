/*
 * Gives the guest's phone a button that shows or hides the current results. createStandings keeps
 * open and board in its closure and returns a template function; a change becomes visible only
 * when redraw makes the caller render that template again. Results are fetched on opening and on
 * pressing refresh, not on a timer.
 */
import { html, nothing } from 'lit';
import { getJson } from '../../../ui/web/requests.ts';
import { rowLook, shownPlace } from '../../common/vote/chart.ts';
import type { PartyHitsChartRow, PartyHitsState } from '../../common/vote/state.ts';
import { addresses } from './addresses.ts';

const MOST_ROWS = 20;
const SCROLL_AFTER_MS = 60;

/**
 * Used directly as the callback of board.map, whose third argument supplies the whole board that
 * shownPlace needs.
 */
function row(song: PartyHitsChartRow, index: number, board: readonly PartyHitsChartRow[]) {
  const place = shownPlace(board, index);
  return html`
  <li class=${rowLook(song, place)}>
    <span class="rank figure">${place + 1}</span>
    <span class="song"><b>${song.artist}</b>${song.title}</span>
    <span class="figure">${song.votes}</span>
  </li>`;
}

/** Wyniki na telefonie gościa: tylko na życzenie, bo sieć na sali jest dla wszystkich. */
export function createStandings(redraw: () => void) {
  let open = false;
  // A string is a message shown in place of the list: loading, no votes yet, or a failed fetch.
  let board: PartyHitsChartRow[] | string = [];

  async function paintBoard() {
    try {
      const { songs = [], top = [] } = await getJson<Partial<PartyHitsState>>(addresses.board);
      // Songs without votes are dropped, then the first non-empty list wins: top is used only when
      // nothing in songs has a vote. If both are empty, find gives undefined and the message is
      // shown.
      const voted = [songs, top]
        .map((rows) => rows.filter(({ votes }) => votes > 0))
        .find((rows) => rows.length > 0);
      board = voted?.slice(0, MOST_ROWS) ?? 'Jeszcze nikt nie zagłosował — bądź pierwszy!';
    } catch {
      board = 'Nie udało się pobrać wyników — kliknij Odśwież.';
    }
    redraw();
  }

  async function toggle() {
    open = !open;
    board = 'Wczytuję wyniki…';
    redraw();
    // Closing needs no fetch; the loading text set above is not shown while the box is closed.
    if (!open) return;
    await paintBoard();
    // The short wait gives the redraw time to settle before scrolling. If the guest has closed the
    // box meanwhile, the query finds nothing and no scrolling happens.
    setTimeout(
      () => document.querySelector('.standings')?.scrollIntoView({ behavior: 'smooth' }),
      SCROLL_AFTER_MS,
    );
  }

  const box = () => html`
    <section class="standings">
      <h2>Aktualne wyniki</h2>
      ${typeof board === 'string' ? html`<p class="muted">${board}</p>` : html`<ol class="chart-rows">${board.map(row)}</ol>`}
      <button type="button" class="button" @click=${paintBoard}>Odśwież</button>
    </section>`;

  return () => html`
    <button type="button" class="button" @click=${toggle}>${open ? 'Ukryj aktualne wyniki' : 'Pokaż aktualne wyniki'}</button>
    ${open ? box() : nothing}`;
}
