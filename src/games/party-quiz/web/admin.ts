/*
 * Starts the Party host panel and puts it together from its parts. One logged connection feeds the
 * remote, and the remote, the gate and the cards share one redraw function. A redraw runs draw(),
 * which renders the whole page again from the current state and then follows the live question
 * with the scroll. The first redraw is requested last, once the parts are set up.
 */
import '../../../ui/web/host-frame.ts';
import { html, nothing, render } from 'lit';
import { connect, WEBSOCKET_FIRST } from '../../../ui/web/connection.ts';
import { createKeepAwake } from '../../../ui/web/keep-awake.ts';
import { ignoreDoubleTaps, steadyRedraw } from '../../../ui/web/steady-redraw.ts';
import { createJokesDrawer } from '../../familiada/web/admin/jokes-drawer.ts';
import { positionOf } from '../common/live-question.ts';
import { buzzerCode, buzzerStatus, tintOnBuzz } from './admin/buzzers.ts';
import { logged } from './admin/diagnostics.ts';
import { createGate } from './admin/gate.ts';
import { renderPartySideLists, renderQuestionsList } from './admin/lists.ts';
import { deckBetweenQuestions } from './admin/next-step.ts';
import { followPhotoGames } from './admin/photo-kinds.ts';
import { createRemote } from './admin/remote.ts';
import { keepingPlace, showLiveRow } from './admin/scrolling.ts';
import { createTeamsCard, fileCard, finalCard } from './admin/setup.ts';
import { setupPartyShipsPad } from './admin/ships-kind.ts';
import { createBackgroundControls, createTvControls } from './admin/stage-controls.ts';

const PQ_SUCHARY_REMOVED_KEY = 'party_quiz_suchary_removed';

const connection = logged(connect(WEBSOCKET_FIRST));
/**
 * draw is hoisted, but it reads page and followed, which are declared further down; running it
 * before those lines would throw.
 */
const redraw = steadyRedraw(draw);
const remote = createRemote(connection, redraw);
const gate = createGate(remote, redraw);
const tvControls = createTvControls(remote, redraw);
const keepAwake = createKeepAwake();
const teamsCard = createTeamsCard(remote, keepAwake);
const backgrounds = createBackgroundControls(remote, redraw);
const jokes = createJokesDrawer(PQ_SUCHARY_REMOVED_KEY, redraw);

/**
 * The buzzer status leaves the fold while a question is live, because that question's own section
 * shows it.
 */
const page = () => html`
  <p class="banner own-window" role="alert" ?hidden=${remote.state.online}>Brak połączenia z programem. Łączę ponownie…</p>
  ${fileCard(remote)}${tvControls()}
  <div>
    ${teamsCard()}
    <details class="fold">
      <summary>🔔 Buzzery</summary>
      ${buzzerCode(remote)}${remote.live() ? nothing : buzzerStatus(remote)}
    </details>
    ${backgrounds()}
  </div>
  ${renderQuestionsList(remote, gate)}${jokes()}${renderPartySideLists(remote, gate)}${finalCard(remote)}
  ${deckBetweenQuestions(remote, gate)}${gate.view()}`;

/** Pytanie, do którego panel ostatnio sam się przewinął. */
let followed = '';

function draw() {
  keepingPlace(() => render(page(), document.body));
  const position = positionOf(remote.state.server);
  // The position is remembered only once the row could be shown, so a failed try is repeated at
  // the next draw. After that, redraws of the same question leave the host's scrolling alone. An
  // index below zero means there is no row to wait for.
  if (position !== followed && (showLiveRow() || remote.state.server.currentIndex < 0)) followed = position;
}

for (const touch of ['click', 'touchend']) addEventListener(touch, keepAwake.on, { once: true });
setupPartyShipsPad(remote);
followPhotoGames(remote);
tintOnBuzz(connection);
ignoreDoubleTaps();
redraw();
