/*
 * Runs the tournament's separate TV page: it joins as a screen, keeps the latest state and redraws
 * the document body from it. The shared views do the drawing, with this page's own wording and a
 * bracket strip under the match.
 */
import { html, render } from 'lit';
import { connect } from '../../../../ui/web/connection.ts';
import { fractionName, type HncState } from '../../common/hnc.ts';
import { bracket } from './bracket.ts';
import { celebrate, type TvWording, tournamentView, watchCoin } from './tv-views.ts';

const WORDS: TvWording = {
  roundTitle: fractionName,
  preparing: 'Przygotowanie do: ',
  roundEnd: ({ completedRoundName, matchName }) =>
    html`<p>KONIEC</p><h2>${completedRoundName}</h2><p class="muted">Następna runda: ${matchName}</p>`,
  tie: html`<h3>REMIS</h3><p class="small">RZUT MONETĄ</p>`,
  underMatch: (state) => html`<div class="strip">${bracket(state, fractionName)}</div>`,
};

const connection = connect();
const coin = watchCoin(connection, draw);
let state: HncState | undefined;

function draw() {
  // A coin result that comes before the first state draws nothing yet.
  if (state) render(html`${tournamentView(state, WORDS)}${coin()}`, document.body);
}

connection.on('hnc_state', (next) => {
  state = next;
  draw();
  celebrate(next.phase === 'champion');
});
connection.onConnect(() => connection.send('hnc_join_screen'));
