/*
 * Runs the administrator's page for a photo vote that stands on its own page. Button presses only
 * send messages; the view changes once the server answers, because the handlers at the bottom put
 * its state into `currentState` and call `draw`, which renders the whole page again. Before a
 * session starts, the page works on its own `photos` list, filled through the picker and sent by
 * `start`. Once a session is active, the list comes from `currentState.photos` and editing is
 * locked.
 */
import '../../../../ui/web/host-frame.ts';
import { html, nothing, render } from 'lit';
import { live } from 'lit/directives/live.js';
import type { LinkQr } from '../../../../core/common/joining.ts';
import { countedVotes } from '../../../../core/common/polish.ts';
import { connect } from '../../../../ui/web/connection.ts';
import { fieldValue } from '../../../../ui/web/dom.ts';
import { getJson } from '../../../../ui/web/requests.ts';
import {
  afterVote,
  average,
  buildWyborczyState,
  DEMO_VOTE_PAGE,
  photoNumber,
  placeTitle,
  type RankedPhoto,
  revealKey,
  type WyborczyPhoto,
} from '../../common/wyborczy.ts';
import { picture } from '../picture.ts';
import { createPicker } from './admin-picker.ts';

const SCREEN_PAGE = '/wyborczy-demo/screen.html';
const PHASES = {
  idle: 'Oczekiwanie',
  voting: '🗳 Głosowanie',
  dogrywka: 'dogrywka',
  podium: '🏆 Podium',
  podium_full: '🏅 Pełne Podium',
  stats: '📊 Statystyki',
};

const connection = connect();
const { send } = connection;
const photos: WyborczyPhoto[] = [];
/**
 * The picker holds this same array, so `photos` has to be changed in place (as `remove` does with
 * `splice`). Assigning a new array would leave the picker working on the old one.
 */
const picker = createPicker(photos, draw);
let currentState = buildWyborczyState(null);
let allVoted = false;
let guestCode: LinkQr | undefined;

/** Z serwera, a nie z pamięci strony: odświeżony panel steruje dalej tą samą sesją. */
const sessionActive = () => currentState.total !== undefined;

/**
 * An empty list stops here with an alert. Descriptions typed in the rows are already in `photos`,
 * since the inputs write straight into its objects.
 */
function start() {
  if (photos.length === 0) return alert('Dodaj co najmniej jedno zdjęcie!');
  send('wyborczy_admin_start', { photos, showsFirst: true });
}

function reset() {
  if (confirm('Zresetować głosowanie? Wszystkie wyniki zostaną usunięte.')) send('wyborczy_admin_reset');
}

/**
 * Outside voting, the photo row shows just the total: 12 photos on the podium give "— / 12", and a
 * total of 0 or undefined gives a dash. An average of 0 also shows as a dash, because the check is
 * for a truthy value.
 */
function status() {
  const { phase, total, currentVotes, currentAvg } = currentState;
  const voting = phase === 'voting';
  const facts = {
    'Faza:': PHASES[phase],
    'Zdjęcie:': voting ? photoNumber(currentState) : total ? `— / ${total}` : '—',
    'Głosy:': voting ? currentVotes : '—',
    'Średnia:': voting && currentAvg ? `★ ${average(currentAvg)}` : '—',
  };
  return Object.entries(facts).map(
    ([name, value]) =>
      html`<p class="row"><span class="muted">${name}</span><b class="push">${value}</b></p>`,
  );
}

const controls = () => html`
  <div class="tools">
    <button class="button" ?disabled=${currentState.currentIndex <= 0} @click=${() => send('wyborczy_admin_prev')}>◀ Poprzednie</button>
    <button class="button ${currentState.phase === 'voting' ? 'main' : ''}" @click=${() => send('wyborczy_admin_next')}>
      ${allVoted ? '✅ ' : ''}Następne ▶
    </button>
    <button class="button" @click=${() => send('wyborczy_admin_podium')}>🏆 Pokaż Podium</button>
    <button class="button" @click=${() => send('wyborczy_admin_stats')}>📊 Tabela wyników</button>
    <button class="button danger" @click=${reset}>↺ Reset</button>
  </div>`;

/**
 * Draws a row for either list, so `index` is a position in whichever one `draw` chose. Removing is
 * possible only without a session, when that list is `photos` and the index fits the `splice`.
 */
function photoRow(photo: WyborczyPhoto, index: number) {
  const result = currentState.voteSummary[index];
  // Each row captures its index when rendered. After the `splice` later photos move down by one,
  // so the redraw is what gives their buttons the right index again.
  function remove() {
    photos.splice(index, 1);
    draw();
  }
  // Typing updates `photo.label` without a redraw, so lit's last rendered value falls behind the
  // field. `live` compares with the real field instead. Say two rows have empty labels and "A" is
  // typed in the first: removing it reuses the first input for the second photo, and without
  // `live` lit would see '' equal to '' and leave "A" there.
  return html`
    <li class=${index === currentState.currentIndex ? 'current' : ''}>
      ${picture(photo.url)}
      <label class="field">
        <input placeholder="Opis (opcjonalnie)" .value=${live(photo.label)} ?readonly=${sessionActive()}
          @input=${(event: Event) => Object.assign(photo, { label: fieldValue(event) })}>
        <small>${index + 1}. ${result?.count ? html`<b class="ok">★ ${average(result.avg)} (${countedVotes(result.count)})</b>` : 'Brak głosów'}</small>
      </label>
      <button class="button quiet" title="Usuń" ?disabled=${sessionActive()} @click=${remove}>✕</button>
    </li>`;
}

/**
 * Until the QR request answers, or if it fails, the phone address is put together from the page's
 * own origin and no image is shown.
 */
const addresses = () => html`
  <section class="card row addresses">
    <div>
      <h3>Adresy stron</h3>
      <p><span class="badge">EKRAN</span> <a href=${SCREEN_PAGE} target="_blank">${location.origin}${SCREEN_PAGE}</a></p>
      <p><span class="badge">TELEFON</span> <a href=${DEMO_VOTE_PAGE} target="_blank">${guestCode?.url ?? location.origin + DEMO_VOTE_PAGE}</a></p>
    </div>
    <figure class="push small">QR – głosowanie ${guestCode ? html`<img src=${guestCode.qrCode} alt=${guestCode.url} width="80" height="80">` : nothing}</figure>
  </section>`;

function currentPhoto({ url, label }: WyborczyPhoto) {
  const { currentIndex, currentVotes, currentAvg } = currentState;
  return html`
    <section class="card current-photo">
      ${picture(url)}
      <p class="row">
        <b>${label || `Zdjęcie ${currentIndex + 1}`}</b>
        <span class="push">${countedVotes(currentVotes ?? 0)}</span>
        <b class="wait">${currentAvg ? average(currentAvg) : '—'} / 10 średnia</b>
      </p>
      <progress max="10" value=${currentAvg ?? 0}></progress>
    </section>`;
}

/**
 * `revealed` may be missing, and the comparison with `true` turns that into false. The key takes
 * in `confetti`, so a place is looked up separately for the two lists.
 */
const isRevealed = (place: number, confetti: boolean) =>
  currentState.revealed?.includes(revealKey(place, confetti)) === true;

function revealStep({ place, url, label, avg, count }: RankedPhoto, confetti: boolean) {
  const done = isRevealed(place, confetti);
  const reveal = () => send('wyborczy_podium_reveal', { place, confetti });
  return html`
    <li class=${done ? 'done' : ''}>
      ${picture(url)}
      <p><b>${placeTitle(place)}${done ? ' ✓' : ''}</b><br>★ ${average(avg)} / 10 — ${countedVotes(count)}${label && ` — ${label}`}</p>
      <button class="button" ?disabled=${done} @click=${reveal}>${confetti ? '🎊 Odkryj' : 'Pokaż'}</button>
    </li>`;
}

/**
 * Expects the worst place first, so the last three entries are the best three: places 5, 4, 3, 2,
 * 1 give 3, 2, 1. With fewer than three photos `slice` returns what there is. The full podium
 * button stays hidden until place 1 has been revealed with confetti.
 */
const revealLists = (worstFirst: RankedPhoto[]) => html`
  <section class="card">
    <h3>🏆 Odkrywanie Podium (TOP 3)</h3>
    <p class="muted">Odkryj kolejno — z konfetti 🎊</p>
    <ol class="photo-list">${worstFirst.slice(-3).map((photo) => revealStep(photo, true))}</ol>
    <button class="button main" ?hidden=${!isRevealed(1, true)} @click=${() => send('wyborczy_podium_full')}>
      🏅 Pokaż pełne podium (słupki)
    </button>
  </section>
  <section class="card">
    <h3>📋 Wszystkie Wyniki</h3>
    <p class="muted">Od ostatniego do pierwszego — bez konfetti</p>
    <ol class="photo-list">${worstFirst.map((photo) => revealStep(photo, false))}</ol>
  </section>`;

/**
 * The ranking is copied before `reverse`, which works in place and would otherwise flip the order
 * inside `currentState`.
 */
function stage() {
  const { phase, photo, ranking } = currentState;
  if (!sessionActive()) return picker();
  if (phase === 'voting') return photo ? currentPhoto(photo) : nothing;
  return ranking.length ? revealLists([...ranking].reverse()) : nothing;
}

function draw() {
  const listed = sessionActive() ? currentState.photos : photos;
  render(
    html`
      <aside>
        <h1>👑 Wyborczy</h1>
        <div>${status()}</div>
        ${sessionActive() ? controls() : html`<button class="button main" @click=${start}>▶ Rozpocznij głosowanie</button>`}
        <h3>Lista zdjęć</h3>
        ${listed.length ? html`<ol class="photo-list">${listed.map(photoRow)}</ol>` : html`<p class="muted">Brak zdjęć – dodaj poniżej</p>`}
      </aside>
      <main><h2>Panel Administratora – Dodatek Wyborczy</h2>${addresses()}${stage()}</main>
      <p class="banner" ?hidden=${connection.connected}>Brak połączenia z serwerem.</p>`,
    document.body,
  );
}

// A full state replaces the old one, so the "all voted" tick is dropped here and returns only with
// another `wyborczy_all_voted`.
connection.on('wyborczy_state', (state) => {
  currentState = state;
  allVoted = false;
  draw();
});
connection.on('wyborczy_vote_update', (update) => {
  currentState = afterVote(currentState, update);
  draw();
});
connection.on('wyborczy_all_voted', () => {
  allVoted = true;
  draw();
});
// Asking on connect also covers a reloaded page: the reply restores the session, and its redraw
// hides the connection banner again.
connection.onConnect(() => send('wyborczy_get_state'));
connection.onLost(draw);
// Drawing before the connection is up would flash the "no connection" banner, so the code is just
// stored then and appears with the next draw.
getJson<LinkQr>('/api/wyborczy-demo/qr').then((code) => {
  guestCode = code;
  if (connection.connected) draw();
}, console.error);
