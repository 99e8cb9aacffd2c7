/*
 * Draws the phone's side of the quiz into one lit root. `draw` asks `viewFor` which view fits the
 * current state, renders it with any message box and connection notice on top, then updates the
 * spoken line. A screen key made from the view, question run and turn decides whether the page is
 * patched in place or starts afresh. The calls at the bottom build the phone and prepare login and
 * views before asking for the first redraw.
 */
import { html, nothing, render } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { connect, WEBSOCKET_FIRST } from '../../../../ui/web/connection.ts';
import { byId } from '../../../../ui/web/dom.ts';
import { enterScreen } from '../../../../ui/web/fresh-screen.ts';
import { createKeepAwake } from '../../../../ui/web/keep-awake.ts';
import { openPhone } from './open-phone.ts';
import { type Phone, questionRun } from './phone.ts';
import { retryPictures } from './pictures.ts';
import { spokenLine } from './spoken-line.ts';
import { loginView, startLogin } from './views/login.ts';
import { startViews, viewFor } from './views.ts';

const lostBanner = (me: Phone) => html`
  <div class="banner retry" id="connection-lost" role="alert">
    ${me.lost === 'tab' ? 'Grasz teraz w innej karcie.' : 'Brak połączenia z serwerem.'}
    <button class="button" @click=${me.retry}>${me.lost === 'tab' ? 'Graj tutaj' : 'Ponów'}</button>
  </div>`;

/** Po podziękowaniu nie ma już czego szukać, więc cisza nie jest awarią. */
const wayBack = (me: Phone) =>
  html`<button class="button" id="way-back" @click=${me.retry}>Wróć do gry</button>`;

const messageBox = (me: Phone) => html`
  <div class="veil" role="alertdialog" aria-label="Wiadomość">
    <div class="card">
      <p>${me.notice}</p>
      <button class="button main" @click=${() => {
        me.notice = '';
        me.redraw();
      }}>OK</button>
    </div>
  </div>`;

const login = byId('login-screen');
const root = byId('page');
const spoken = byId('spoken');

/** Nowy ekran zaczyna się od góry, choćby poprzedni był przewinięty, a czytnik ekranu od jego nagłówka. */
function enter(heading: HTMLElement | null) {
  scrollTo(0, 0);
  // Focus moves only when nothing holds it, so a guest already in a field is not pulled out of it.
  if (!heading || document.activeElement !== document.body) return;
  // A heading takes focus from script only with a tabindex; -1 keeps it out of the Tab order.
  heading.tabIndex = -1;
  heading.focus({ preventScroll: true });
}

function draw(me: Phone) {
  const state = me.currentGameState;
  const view = viewFor(state, me);
  // When any part changes, `keyed` throws the old `main` away and builds a new one; with an equal
  // key lit keeps the elements and whatever was typed in them.
  const screen = `${view.id} ${questionRun(state)} ${view.turn?.(state)}`;
  const isLogin = view === loginView;
  const content = view.draw(state, me);
  login.hidden = !isLogin;
  const isOver = state.type === 'THANKS';
  document.body.classList.toggle('lost', me.lost !== undefined && !isOver);
  const page = html`
    ${isLogin ? nothing : keyed(screen, html`<main class="screen" id=${view.id}>${content}</main>`)}
    ${me.notice ? messageBox(me) : nothing}
    ${me.lost ? (isOver ? wayBack : lostBanner)(me) : nothing}`;
  render(page, root);
  const line = spokenLine(state);
  // Setting `textContent` replaces the text node even when the words are the same, so an unchanged
  // line is left alone.
  if (spoken.textContent !== line) spoken.textContent = line;
  // Comes after `render`, because the heading has to be in the page before it can be found.
  if (enterScreen(screen, root)) enter(root.querySelector('h1'));
}

// lit's first render adds to what the container already holds, so the initial content has to go
// first.
root.textContent = '';
const connection = connect(WEBSOCKET_FIRST);
/**
 * The callback reads `phone` when it runs, so it must not be called before `openPhone` has
 * returned.
 */
const phone = openPhone(connection, () => draw(phone));
startLogin(phone);
startViews(phone);
phone.redraw();
connection.onConnect(retryPictures);

// W ramce ekranu pilnuje strona, która ją trzyma.
if (window.top === window) {
  const awake = createKeepAwake();
  document.addEventListener('click', awake.on);
  connection.onConnect(() => phone.playerNick && awake.on());
}
