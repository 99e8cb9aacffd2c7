/*
 * Keeps the television's song chart in step with the state messages that arrive over the
 * connection. A message with songs goes to paint, which works out places and climbs and stores the
 * rows; draw then renders into document.body, and fitRows sizes the result. Until such a message
 * comes, or while the state asks for the QR code, draw shows the invitation instead. The templates
 * read the module-level state, rows and code, so these must be set before draw is called.
 */
import './screen.css';
import { html, nothing, render } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import { onPodium } from '../../../core/common/places.ts';
import { connect } from '../../../ui/web/connection.ts';
import { invitation } from '../../../ui/web/invitation.ts';
import { followCode } from '../../../ui/web/linked-code.ts';
import { markDrawn } from '../../../ui/web/on-tv.ts';
import { rowLook, rowsFromState, shownPlace } from '../../common/vote/chart.ts';
import { type PartyHitsChartRow, type PartyHitsState, TOP_ROWS } from '../../common/vote/state.ts';
import { createChartScroll } from './chart-scroll.ts';

/** Tyle razy wyższy jest rząd lidera. */
const LEADER = 1.7;
/**
 * Pixels set aside for each visible row before fitRows divides up the height.
 */
const ROW_GAP = 6;
const LEAST_ROW = 26;
const ENTRY_MS = 700;
const CODE_ALT = 'QR głosowanie';

type Row = PartyHitsChartRow & { place: number; climbed: number };

/**
 * Last place recorded for each song id. Entries are not removed, so a song that leaves and returns
 * is compared with the place it last held.
 */
const previousPlaces = new Map<string, number>();
/**
 * Looked up afresh on each call, because the list is on the page only while the chart is drawn;
 * otherwise this gives null.
 */
const list = () => document.querySelector<HTMLElement>('.others ol');
const scroll = createChartScroll(list);
let state: PartyHitsState | undefined;
let rows: Row[] = [];
let code = '';

const movement = (climbed: number) =>
  climbed > 0 ? html`<span class="ok">▲${climbed}</span>` : html`<span class="alarm">▼${-climbed}</span>`;

/**
 * The 3 stands for the " — " between artist and title: 4 letters and 8 letters give a --length of
 * 15.
 */
const chartRow = (row: Row) => html`
  <li class=${rowLook(row, row.place)} style="--length: ${row.artist.length + row.title.length + 3}">
    <span class="place figure">${row.place + 1}</span>
    <span class="move figure">${row.climbed ? movement(row.climbed) : nothing}</span>
    <span class="line">${row.artist ? html`<b>${row.artist}</b> — ${row.title}` : html`<b>${row.title}</b>`}</span>
    <output class="figure">${row.votes}</output>
  </li>`;

/**
 * Rows are keyed by song id, so an element follows its song when the order changes. Leaders come
 * first and the others after, which keeps the document order equal to the order of rows; paint
 * relies on that.
 */
const chart = ({ ballots, customCount }: PartyHitsState) => html`
  <div class="board">
    <h1>Największe przeboje tej nocy!</h1>
    <div class="chart">
      <ol class="chart-rows leaders">${repeat(rows.slice(0, leaders()), ({ id }) => id, chartRow)}</ol>
      <div class="others"><ol class="chart-rows">${repeat(rows.slice(leaders()), ({ id }) => id, chartRow)}</ol></div>
    </div>
    <aside>
      <dl class="card">
        <dt>Oddane głosy</dt><dd class="figure">${ballots}</dd>
        <dt>Propozycje gości</dt><dd class="figure">${customCount}</dd>
      </dl>
      ${code ? html`<figure><img src=${code} alt=${CODE_ALT}><figcaption>Głosuj na przebój!</figcaption></figure>` : nothing}
    </aside>
  </div>`;

function draw() {
  const line = 'Zeskanuj kod — wybierz trzy must have tej duvadoy. Możesz też dodać swoją propozycję.';
  render(
    state && !state.showQr ? chart(state) : invitation('Zagłosuj na 3 przeboje', line, code, CODE_ALT),
    document.body,
  );
  fitRows();
}

/** Czołówka stoi w miejscu, a jeździ tylko reszta. Bez głosów nikt nie prowadzi, a równi stoją razem. */
const leaders = () =>
  onPodium(rows, ({ votes }) => votes).steps.filter(({ entry }) => entry.votes > 0).length;

function fitRows() {
  const area = document.querySelector('.chart');
  const others = list();
  // With the invitation on screen, no measurable height or no rows there is nothing to size, so
  // the scroll distance goes back to 0.
  if (!area?.clientHeight || !others || rows.length === 0) return scroll(0);
  const visible = Math.min(TOP_ROWS, rows.length);
  const room = area.clientHeight - visible * ROW_GAP;
  // A leader counts as 1.7 rows. With 1000 px, 10 visible rows and 3 leaders, room is 940, the
  // divisor is 12.1 and a row gets 77 px. Below 26 px the floor takes over.
  const height = Math.max(LEAST_ROW, Math.floor(room / (visible + leaders() * (LEADER - 1))));
  (area as HTMLElement).style.setProperty('--height', `${height}px`);
  const isLong = rows.length > TOP_ROWS;
  // The row height and this class are both set before scrollHeight is read, so the distance is
  // measured on the layout they produce.
  others.parentElement?.classList.toggle('gliding', isLong);
  scroll(isLong ? others.scrollHeight - (others.parentElement?.clientHeight ?? 0) : 0);
}

/**
 * Climbs are computed against previousPlaces before the loop below overwrites it. A song going
 * from place 4 to 1 gets 3 (▲3), one going from 0 to 1 gets -1 (▼1), and a song not seen before is
 * compared with itself, giving 0 and no arrow.
 */
function paint(next: PartyHitsState) {
  state = next;
  rows = rowsFromState(next).map((row, index, sorted) => {
    const place = shownPlace(sorted, index);
    // Utwór bez głosów nie spada, tylko robi miejsce.
    return { ...row, place, climbed: row.votes > 0 ? (previousPlaces.get(row.id) ?? place) - place : 0 };
  });
  draw();
  // Covers both lists, so an index here matches the same index in rows. When the invitation is
  // showing nothing is found, yet the places are still recorded.
  const drawn = document.querySelectorAll('.chart li');
  for (const [index, { id, place, climbed }] of rows.entries()) {
    previousPlaces.set(id, place);
    // The empty last keyframe lets the animation end at the element's own style.
    const entry = [{ opacity: 0.45, translate: '0 8px' }, {}];
    if (climbed) drawn[index]?.animate(entry, { duration: ENTRY_MS, easing: 'ease-out' });
  }
}

/**
 * The picture can arrive after the chart has been drawn, so it triggers its own redraw.
 */
const followVoteUrl = followCode('/api/party-hits/qr', 'voteQr', (picture) => {
  code = picture;
  draw();
});

const connection = connect();
connection.onConnect(() => connection.send('party_hits_join'));
connection.on('party_hits_state', (next) => {
  followVoteUrl(next.voteUrl);
  // A message without songs updates the vote address but leaves the chart as it was.
  if ('songs' in next) paint(next);
  markDrawn();
});
addEventListener('resize', fitRows);
draw();
