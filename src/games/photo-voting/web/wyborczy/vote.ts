import { html, render } from 'lit';
import { connect, WEBSOCKET_FIRST } from '../../../../ui/web/connection.ts';
import { createTap } from '../../../../ui/web/tap.ts';
import { buildWyborczyState, hasResults, photoNumber, starLine } from '../../common/wyborczy.ts';
import { endNotice, ratingButtons, sendingVote, shownPhoto, voteButton, votedCard } from './phone-views.ts';

const WORDS = [
  'Bardzo słabo 😞',
  'Słabo 😕',
  'Poniżej oczekiwań',
  'Nie najlepiej 😐',
  'Przeciętnie',
  'OK 👍',
  'Dobrze 😊',
  'Bardzo dobrze ⭐',
  'Świetnie 🌟',
  'Rewelacja! 👑✨',
];

const connection = connect(WEBSOCKET_FIRST);
let state = buildWyborczyState(null);
let selectedStars = 0;
/** Oceny przyjęte przez serwer, pod numerami zdjęć: prowadzący może wrócić do poprzedniego. */
const given = new Map<number, number>();
let lost = false;
const sending = createTap(
  connection,
  'wyborczy_vote',
  (stars: number) => ({ stars, photoIndex: state.currentIndex, photo: state.photo?.url }),
  { question: () => state.currentIndex, redraw: draw, late: 'Ostatnia ocena nie dotarła na czas.' },
);

function choose(stars: number) {
  selectedStars = stars;
  draw();
}

function vote() {
  sending.tap(selectedStars);
  draw();
}

function view() {
  if (hasResults(state.phase)) return endNotice(html`Wyniki zostaną ogłoszone<br>na ekranie głównym.`);
  if (!state.photo) {
    return html`<div class="state"><h1>👑</h1><h1>Czekaj na głosowanie</h1><p>Administrator za chwilę<br>wyświetli pierwsze zdjęcie</p></div>`;
  }
  const stars = given.get(state.currentIndex);
  if (stars !== undefined) {
    return html`${shownPhoto(state.photo)}${votedCard('Głos oddany!', `${stars} / 10  ${starLine(stars)}`, 'Czekaj na kolejne zdjęcie…')}`;
  }
  // Strona wczytana od nowa nie pamięta swojej oceny, ale drugiej serwer nie przyjmie.
  if (state.alreadyVoted)
    return html`${shownPhoto(state.photo)}${votedCard('Głos oddany!', '', 'Czekaj na kolejne zdjęcie…')}`;
  if (sending.value) return html`${shownPhoto(state.photo)}${sendingVote}`;
  return html`
    ${shownPhoto(state.photo)}
    <p class="note">Oceń od 1 do 10 gwiazdek</p>
    ${ratingButtons(selectedStars, choose, String)}
    <p class="note">${selectedStars ? `${selectedStars} / 10 — ${WORDS[selectedStars - 1]}` : 'Wybierz ocenę'}</p>
    ${voteButton('Zagłosuj', selectedStars, vote)}`;
}

function draw() {
  render(
    html`
      <main class="screen">
        <header class="top"><b>👑 Wyborczy</b><span class="kicker">${state.phase === 'voting' ? photoNumber(state) : ''}</span></header>
        ${view()}
      </main>
      <p class="banner retry" ?hidden=${!lost}>Brak połączenia z serwerem.</p>`,
    document.body,
  );
}

connection.on('wyborczy_state', (next) => {
  if (next.phase === 'dogrywka') return;
  if (next.phase === 'idle') {
    given.clear();
    // Reset czyści też listę głosujących.
    connection.send('wyborczy_join_voters');
  }
  if (next.currentIndex !== state.currentIndex) selectedStars = 0;
  state = next;
  sending.follow();
  draw();
});
connection.on('wyborczy_vote_ok', ({ photoIndex, stars }) => {
  given.set(photoIndex, stars);
  draw();
});
connection.onConnect(() => {
  lost = false;
  // Bez połączenia telefon mógł przespać początek nowej sesji; pewny jest tylko głos na to zdjęcie.
  for (const index of given.keys()) if (index !== state.currentIndex) given.delete(index);
  connection.send('wyborczy_join_voters');
  connection.send('wyborczy_get_state');
});
connection.onLost(() => {
  lost = true;
  draw();
});
draw();
