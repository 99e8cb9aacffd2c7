import './screen.css';
import { html, nothing, render } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import { connect } from '../../../ui/web/connection.ts';
import { invitation } from '../../../ui/web/invitation.ts';
import { followCode } from '../../../ui/web/linked-code.ts';
import { rowLook, rowsFromState } from '../../common/vote/chart.ts';
import { type PartyHitsChartRow, type PartyHitsState, TOP_ROWS } from '../../common/vote/state.ts';
import { createChartScroll } from './chart-scroll.ts';

const ROW_GAP = 6;
const LEAST_ROW = 26;
const ENTRY_MS = 700;
const CODE_ALT = 'QR głosowanie';

type Row = PartyHitsChartRow & { climbed: number };

const previousPlaces = new Map<string, number>();
const list = () => document.querySelector<HTMLElement>('.chart-rows');
const scroll = createChartScroll(list);
let state: PartyHitsState | undefined;
let rows: Row[] = [];
let code = '';

const movement = (climbed: number) =>
  climbed > 0 ? html`<span class="ok">▲${climbed}</span>` : html`<span class="alarm">▼${-climbed}</span>`;

const chartRow = (row: Row, place: number) => html`
  <li class=${rowLook(row, place)}>
    <span class="place figure">${place + 1}</span>
    <span class="move figure">${row.climbed ? movement(row.climbed) : nothing}</span>
    <span class="line">${row.artist ? html`<b>${row.artist}</b> — ${row.title}` : html`<b>${row.title}</b>`}</span>
    <output class="figure">${row.votes}</output>
  </li>`;

const chart = ({ ballots, customCount }: PartyHitsState) => html`
  <div class="board">
    <h1>Największe przeboje tej nocy!</h1>
    <div class="chart"><ol class="chart-rows">${repeat(rows, ({ id }) => id, chartRow)}</ol></div>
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

function fitRows() {
  const area = list()?.parentElement?.clientHeight ?? 0;
  if (area === 0 || rows.length === 0) return scroll(0);
  const visible = Math.min(TOP_ROWS, rows.length);
  const height = Math.max(LEAST_ROW, Math.floor(area / visible - ROW_GAP));
  list()?.style.setProperty('--height', `${height}px`);
  scroll(rows.length > TOP_ROWS ? rows.length * (height + ROW_GAP) - area : 0);
}

function paint(next: PartyHitsState) {
  state = next;
  rows = rowsFromState(next).map((row, place) => ({
    ...row,
    // Utwór bez głosów nie spada, tylko robi miejsce.
    climbed: row.votes > 0 ? (previousPlaces.get(row.id) ?? place) - place : 0,
  }));
  draw();
  for (const [place, { id, climbed }] of rows.entries()) {
    previousPlaces.set(id, place);
    const entry = [{ opacity: 0.45, translate: '0 8px' }, {}];
    if (climbed) list()?.children[place]?.animate(entry, { duration: ENTRY_MS, easing: 'ease-out' });
  }
}

const followVoteUrl = followCode('/api/party-hits/qr', 'voteQr', (picture) => {
  code = picture;
  draw();
});

const connection = connect();
connection.onConnect(() => connection.send('party_hits_join'));
connection.on('party_hits_state', (next) => {
  followVoteUrl(next.voteUrl);
  if ('songs' in next) paint(next);
});
addEventListener('resize', fitRows);
draw();
