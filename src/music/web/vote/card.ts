/*
 * Draws the host's control card for guest voting and sends the host's orders to the server.
 * Incoming states pass through `apply`, which updates `state` and `songs` and redraws the whole
 * card; buttons go the other way, through `vote.command`. Whether the standings and the moderation
 * list are open is kept only here, in `boardTimer` and `moderating`. Destructive orders ask for
 * confirmation first.
 */
import './card.css';
import { html, nothing, render } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import type { PhoneTools } from '../../../host/web/phone/rooms.ts';
import { followCode } from '../../../ui/web/linked-code.ts';
import { alertOnFailure } from '../../../ui/web/requests.ts';
import { cardButton, guestCode, qrButton } from '../../../ui/web/show-card.ts';
import { mergeRows } from '../../common/vote/chart.ts';
import { isGuestExtra, type PartyHitsChartRow, type PartyHitsState } from '../../common/vote/state.ts';

const API = '/api/party-hits';
const WATCH_MS = 15_000;

const CHIPS = [
  { id: 'wedding', label: 'Weselna lista propozycji' },
  { id: 'birthday18', label: '100 najpopularniejszych hitów na 18. urodziny' },
];

const standingsRow = (row: PartyHitsChartRow) => html`
  <li class=${isGuestExtra(row) ? 'extra' : ''}>
    <span class="num">${row.rank}.</span>
    <span class="grow"><span class="wait">${row.votes} · ${row.title}</span><small>${row.artist}</small></span>
  </li>`;

export function mountVoteCard(card: HTMLElement, { connection, shows }: PhoneTools): void {
  let state: PartyHitsState | undefined;
  // The moderation list is drawn from this array. It is kept apart from `state` because a light
  // state is merged into the rows already known.
  let songs: PartyHitsChartRow[] = [];
  let code = '';
  // Zero means the standings are closed; otherwise it is the interval's id. The drawing code uses
  // it as the open flag.
  let boardTimer = 0;
  let moderating = false;

  const followVoteUrl = followCode(`${API}/qr`, 'voteQr', (picture) => {
    code = picture;
    draw();
  });
  const vote = shows.add<PartyHitsState>({
    mode: 'party-hits',
    name: 'Revovuv udovido',
    api: API,
    replaces: ['booth-live', 'guest-photos'],
    apply(next) {
      const before = state;
      state = next;
      // The merge must come before the staleness check, which compares the merged length with the
      // server's total. If 100 rows are known and another phone hides one, `totalSongs` says 99
      // and the difference shows.
      songs = next.light ? mergeRows(songs, next.songs) : next.songs;
      // Lekki stan nie mówi, co inny telefon gospodarza ukrył albo wyzerował.
      const isStale =
        songs.length !== next.totalSongs ||
        next.catalogId !== before?.catalogId ||
        next.voters < before.voters;
      // Only the moderation list needs every row, as the standings use `state.top`. Requiring a
      // light state keeps a full answer from asking for yet another refresh.
      if (next.light && moderating && isStale) void vote.refresh();
      followVoteUrl(next.voteUrl);
      draw();
    },
  });

  // `order` takes the same arguments as `vote.command`. When the host declines the question,
  // nothing is sent.
  const afterQuestion = (question: string, prefix: string, ...order: Parameters<typeof vote.command>) =>
    confirm(question) && alertOnFailure(prefix, () => vote.command(...order));

  async function toggleQr() {
    // Before the first state arrives this counts as a request to show the code.
    const show = !state?.showQr;
    // Permission to take the TV is needed only for showing the code; hiding it leaves the TV where
    // it is.
    if (show && !connection.mayTakeTv('party-hits')) return;
    await vote.command('show-qr', { show }, 'QR failed');
    // The TV switches only after the server has accepted the order, so a failed command does not
    // change the picture.
    if (show) shows.switchTv('party-hits');
  }

  async function showTable() {
    if (!connection.mayTakeTv('party-hits')) return;
    // The QR code is hidden first, and the answer to that order tells whether the vote is already
    // running. `start` is sent only when it is not.
    const { active } = await vote.command('show-qr', { show: false }, 'Tabela failed');
    if (!active) await vote.command('start', undefined, 'Tabela failed');
    shows.switchTv('party-hits');
  }

  const toggleMiniQr = () => vote.command('mini-qr', { show: !state?.showMiniQr }, 'Mini QR failed');

  function clear() {
    const question = 'Wyzerować głosy i usunąć propozycje gości? Aktualna lista przebojów wróci na start.';
    afterQuestion(question, 'Nie udało się wyczyścić: ', 'clear', undefined, 'Clear failed');
  }

  /** Serwer czyta głosy z przekaźnika, dopóki gospodarz na nie patrzy. */
  function refreshPhBoard() {
    // A hidden page skips its turn. The answer is not read here; the request only tells the server
    // that somebody is watching.
    if (!document.hidden) fetch(`${API}/status?watch=1&ping=1`, { cache: 'no-store' }).catch(console.warn);
  }

  function toggleStandings() {
    // The old interval is cleared in both directions; for 0 this does nothing.
    clearInterval(boardTimer);
    boardTimer = boardTimer ? 0 : window.setInterval(refreshPhBoard, WATCH_MS);
    // The first interval tick comes only after 15 seconds, so opening the standings also asks at
    // once.
    if (boardTimer) refreshPhBoard();
    draw();
  }

  function toggleModeration() {
    moderating = !moderating;
    // Rows gathered from light states may include songs hidden elsewhere, so opening the list asks
    // for a fresh state.
    if (moderating) void vote.refresh();
    draw();
  }

  function chip({ id, label }: (typeof CHIPS)[number]) {
    // Until a state arrives the wedding list is shown as chosen. Pressing the chosen chip does
    // nothing, which spares the votes from a needless reset.
    const current = id === (state?.catalogId ?? 'wedding');
    const question = 'Włączyć tę listę przebojów? Głosy i propozycje gości zostaną wyzerowane.';
    const setPartyHitsPack = () =>
      current ||
      afterQuestion(question, 'Lista przebojów: ', 'catalog', { id }, 'Nie udało się przełączyć listy');
    return html`<button type="button" class="button" aria-pressed=${current} @click=${setPartyHitsPack}>${label}</button>`;
  }

  function moderationRow(row: PartyHitsChartRow) {
    const { id, guestId, votes, title, artist } = row;
    // Blocking is offered only for a guest's own proposal with a known `guestId`; songs from the
    // ready list can only be hidden.
    const extra = isGuestExtra(row);
    const hide = () =>
      afterQuestion('Ukryć ten utwór z listy i wyników?', '', 'hide', { id }, 'Nie udało się ukryć');
    const block = () =>
      afterQuestion(
        'Ukryć propozycje i zablokować ten telefon?',
        '',
        'block-sender',
        { guestId },
        'Blokada nieudana',
      );
    return html`
      <li class=${extra ? 'extra' : ''}>
        <span class="num figure">${votes}</span>
        <span class="grow">${title}${extra ? ' · dodatkowy' : ''}<small>${artist}</small></span>
        ${cardButton('Ukryj', hide)} ${extra && guestId ? cardButton('Blokuj', block, 'danger') : nothing}
      </li>`;
  }

  const standings = () => html`
    <h2>Aktualne wyniki</h2>
    <ol class="list hits chart-rows">${state?.top.map(standingsRow)}</ol>`;

  // Rows are keyed by song id, so when votes change the order each row's elements move along with
  // its song.
  const moderation = () => html`
    <h2>Lista przebojów</h2>
    <p class="muted small">Ukryj utwór albo zablokuj telefon, z którego dodano propozycję.</p>
    <ul class="list hits chart-rows">${repeat(songs, ({ id }) => id, moderationRow)}</ul>`;

  function draw() {
    // The empty object and the defaults let the card be drawn before any state has come.
    const { active, showQr = false, showMiniQr, computerCode, albumId, voteUrl = '' } = state ?? {};
    // The table button carries its tick only when the vote is active and the QR code is hidden,
    // the situation `showTable` brings about.
    const view = html`
      <div class="show-card">
        <p class="muted small">Goście skanują kod i głosują na 3 przeboje (must have). Mogą dodać jedną propozycję. Osobny kod 8 znaków — nie ten od zdjęć gości.</p>
        <div class="pair">${CHIPS.map(chip)}</div>
        <p class="muted small">Kod tego komputera: ${computerCode?.toUpperCase() || '—'}<br>${albumId ? `Album: ${albumId}` : ''}</p>
        ${cardButton(active && !showQr ? '✓ Tabela na TV' : '📊 Tabela wyników na żywo', () => alertOnFailure('Tabela: ', showTable))}
        ${cardButton(`${showMiniQr ? '✓' : '🔳'} Mini QR na prezentacji`, () => alertOnFailure('Mini QR: ', toggleMiniQr), showMiniQr ? 'lit' : '')}
        ${guestCode('QR dla gości — głosuj na przebój', voteUrl, code, 'QR przebój duvadoy')}
        <section>
          <p>Głosów: ${state ? `${state.ballots} · utworów: ${state.totalSongs}` : '—'}</p>
          ${cardButton(boardTimer ? 'Ukryj aktualne wyniki' : 'Pokaż aktualne wyniki', toggleStandings)}
          ${boardTimer ? standings() : nothing}
          ${cardButton(moderating ? 'Ukryj listę blokowania' : 'Lista blokowania / ukrywania', toggleModeration)}
          ${moderating ? moderation() : nothing}
        </section>
        <section>${cardButton('Wyczyść głosy i propozycje', clear, 'danger')}</section>
        ${qrButton(showQr, () => alertOnFailure('Kod QR: ', toggleQr))}
      </div>`;
    render(view, card);
  }

  connection.onConnect(vote.refresh);
  // Messages without `songs` are not full enough for `apply` and are skipped.
  connection.on('party_hits_state', (next) => 'songs' in next && vote.sync(next));
  draw();
}
