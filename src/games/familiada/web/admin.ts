/*
 * Draws the host's Familiada panel and keeps it in step with the remote. `page` builds the whole
 * view from `remote.state` and the jokes drawer, and `redraw` renders it into the document body.
 * The remote and the drawer are both handed `redraw`, so they can ask for a new drawing when
 * something changes. The first drawing is requested last, after the page helpers are set up.
 */
import '../../../ui/web/host-frame.ts';
import { html, nothing, render } from 'lit';
import { connect } from '../../../ui/web/connection.ts';
import { onFullScreenChange } from '../../../ui/web/full-screen.ts';
import { createKeepAwake } from '../../../ui/web/keep-awake.ts';
import { offerTv } from '../../../ui/web/offer-tv.ts';
import { ignoreDoubleTaps, steadyRedraw } from '../../../ui/web/steady-redraw.ts';
import { TramvelaGamesVolume } from '../../../ui/web/volume-bar.ts';
import { createJokesDrawer } from './admin/jokes-drawer.ts';
import { betweenQuestionsDeck, goldenBlock, mainList } from './admin/lists.ts';
import { jingleGate, questionPanel } from './admin/question-panel.ts';
import { createRemote } from './admin/remote.ts';
import { bankRow, buzzerCode, endGame, namesRow, tools } from './admin/setup.ts';

const SUCHARY_REMOVED_KEY = 'familiada_suchary_removed';

const connection = connect();
/**
 * `page` uses `remote` and `jokes`, constants declared below that themselves need `redraw`. The
 * arrow function puts off that use, but no drawing may run before both are assigned.
 */
const redraw = steadyRedraw(() => render(page(), document.body));
const remote = createRemote(connection, redraw);
const jokes = createJokesDrawer(SUCHARY_REMOVED_KEY, redraw);

function betweenQuestions() {
  const { names, scores } = remote.state;
  return html`
    <section class="stage">
      <p class="facts">
        <span>${names.team1} <b class="figure">${scores.t1}</b></span>
        <span><b class="figure">${scores.t2}</b> ${names.team2}</span>
      </p>
      ${bankRow(remote)}${mainList(remote)}${betweenQuestionsDeck(remote)}
    </section>`;
}

/**
 * An open question takes the top place and moves the file row and main list below the tools;
 * without one they sit in the first section, so they are drawn once either way.
 */
function page() {
  const { game, online, jingleGate: gateIsUp } = remote.state;
  return html`
    <p class="banner own-window" role="alert" ?hidden=${online}>Brak połączenia z programem. Łączę ponownie…</p>
    ${game.open ? questionPanel(remote, game.open) : betweenQuestions()}
    ${goldenBlock(remote)}${namesRow(remote)}${tools(remote)}${buzzerCode(remote)}${jokes()}
    ${game.open ? html`${bankRow(remote)}${mainList(remote)}` : nothing}
    ${endGame(remote)}
    ${gateIsUp ? jingleGate(remote) : nothing}`;
}

const keepAwake = createKeepAwake();
addEventListener('click', keepAwake.on, { once: true });
onFullScreenChange(redraw);
ignoreDoubleTaps();
TramvelaGamesVolume.mount(connection);
offerTv(connection, 'familiada');
redraw();
