/*
 * Draws the photo vote on a player's phone inside the quiz. `open` sets up the listeners once and
 * returns the draw function; what happens between draws lives in `rating` and `joined`. A rating
 * goes from `choose` to `vote`, then through `sending` to the server, and counts as given only
 * when `wyborczy_vote_ok` comes back.
 */
import { html, nothing } from 'lit';
import { keepUnsent } from '../../../../ui/web/unsent.ts';
import { type Phone, type PhoneView, type QuizState, questionRun } from '../../../quiz/web/vote/phone.ts';
import { playerLine } from '../../../quiz/web/vote/views/question-view.ts';
import { hasResults, photoNumber, ratingRound, starLine, type WyborczyState } from '../../common/wyborczy.ts';
import { endNotice, ratingButtons, sendingVote, shownPhoto, voteButton, votedCard } from './phone-views.ts';

/** Z fazą, bo dogrywka może się zacząć od zdjęcia, które telefon ocenił przed chwilą. */
const photoKey = (quiz: QuizState) =>
  `${questionRun(quiz)} ${quiz.wyborczyState?.phase} ${quiz.wyborczyState?.currentIndex}`;

export function open(me: Phone): PhoneView['draw'] {
  const { connection } = me;
  let joined = '';
  // `stars` is the player's choice, `given` the rating the server confirmed, and 0 means none in
  // both. `photo` holds the key they belong to.
  let rating = { photo: '', stars: 0, given: 0 };
  // Daną ocenę przypomina serwer: tylko on wie, czy pytanie nie ruszyło od nowa.
  rating = keepUnsent('wyborczy_rating', () => (rating.given ? undefined : rating)) ?? rating;
  const sending = me.createTap(
    'wyborczy_vote',
    (stars: number) => {
      const { activeQuestion, wyborczyState } = me.currentGameState;
      const { phase = 'voting', currentIndex } = wyborczyState ?? {};
      return { rating: stars, photoIndex: currentIndex, about: ratingRound(activeQuestion, phase) };
    },
    photoKey,
    { late: 'Ostatnia ocena nie dotarła na czas.' },
  );

  function amend(fields: Partial<WyborczyState>) {
    const { wyborczyState } = me.currentGameState;
    if (wyborczyState) me.amend({ wyborczyState: { ...wyborczyState, ...fields } });
  }
  // The clock is cleared with each new state, so the last photo's seconds don't linger until the
  // next timer message.
  connection.on('wyborczy_state', (state) => amend({ ...state, photoTimeLeft: 0 }));
  connection.on('wyborczy_timer', ({ timeLeft }) => amend({ photoTimeLeft: timeLeft }));

  connection.on('wyborczy_vote_ok', ({ photoIndex, stars }) => {
    // A confirmation for a photo that is no longer current must not mark the new one as rated.
    if (photoIndex === me.currentGameState.wyborczyState?.currentIndex) rating.given = stars;
    me.redraw();
  });

  function choose(stars: number) {
    rating.stars = stars;
    me.redraw();
  }

  function vote() {
    sending.tap(rating.stars);
    me.redraw();
  }

  // The order matters: a confirmed rating wins over one still being sent, and the buttons come
  // back only when there is neither.
  function answer() {
    const { stars, given } = rating;
    if (given)
      return votedCard(
        `Zagłosowałeś! (${given}/10 ★)`,
        `${starLine(given)} (${given}/10)`,
        'Poczekaj na następne zdjęcie…',
      );
    if (sending.value !== undefined) return sendingVote;
    return html`
      <p class="rating-progress"><span>Oceń (1–10 gwiazdek):</span><b class="wait">${stars || ''}</b></p>
      ${ratingButtons(stars, choose, (each) => (each <= stars ? '★' : '☆'))}
      ${voteButton('Zagłosuj ★', stars, vote)}`;
  }

  function updateWybVoteScreen(state: WyborczyState) {
    const { phase, photo, photoTimeLeft } = state;
    if (hasResults(phase)) return endNotice('Wyniki ogłaszane na ekranie głównym');
    if (phase === 'idle' || !photo) return html`<p class="state">Oczekiwanie na start…</p>`;
    return html`
      <p class="rating-progress">
        <b class="kicker">Zdjęcie ${photoNumber(state)}</b>
        ${phase === 'voting' && photoTimeLeft ? html`<span class="figure">⏱ ${photoTimeLeft}s</span>` : nothing}
      </p>
      ${shownPhoto(photo)} ${answer()}`;
  }

  return (quiz) => {
    const state = quiz.wyborczyState as WyborczyState;
    const photo = photoKey(quiz);
    // A new question run, phase or photo starts with no stars. A rating restored by `keepUnsent`
    // survives only if its key still matches.
    if (rating.photo !== photo) rating = { photo, stars: 0, given: 0 };
    // Przed zgłoszeniem gracza serwer nie wie, czyj to głos. Przy każdym zdjęciu, bo prowadzący może do niego wrócić.
    const visit = `${connection.id} ${photo}`;
    // `joined` is updated only after a successful send, so a failed one is tried again at the next
    // draw. The connection id is part of `visit`, so a new id means joining again even on the same
    // photo.
    if (me.known && joined !== visit && connection.send('wyborczy_join_voters')) {
      joined = visit;
      // Bez gwiazdek, żeby przed przypomnieniem nie dało się wysłać tej samej oceny jeszcze raz.
      if (rating.given) rating = { photo, stars: 0, given: 0 };
    }
    return html`
      ${playerLine(me)}
      <h1 class="rating-title">${quiz.activeQuestion?.question || 'Głosowanie'}</h1>
      ${updateWybVoteScreen(state)}`;
  };
}
