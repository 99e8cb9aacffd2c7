import { html, nothing } from 'lit';
import { createPendingTap } from '../../../../ui/web/tablet/pending-tap.ts';
import { type Phone, type PhoneView, questionRun } from '../../../quiz/web/vote/phone.ts';
import { playerLine } from '../../../quiz/web/vote/views/question-view.ts';
import { hasResults, photoNumber, ratingRound, starLine, type WyborczyState } from '../../common/wyborczy.ts';
import { endNotice, ratingButtons, sendingVote, shownPhoto, voteButton, votedCard } from './phone-views.ts';

interface SentRating {
  rating: number;
  photoIndex: number;
  about: string;
}

export function open(me: Phone): PhoneView['draw'] {
  const { connection } = me;
  let joined = '';
  let rating = { photo: '', stars: 0, given: 0 };
  const sending = createPendingTap<SentRating>(connection, (sent) => connection.send('wyborczy_vote', sent));

  function amend(fields: Partial<WyborczyState>) {
    const { wyborczyState } = me.currentGameState;
    if (wyborczyState) me.amend({ wyborczyState: { ...wyborczyState, ...fields } });
  }
  connection.on('wyborczy_state', (state) => amend({ ...state, photoTimeLeft: 0 }));
  connection.on('wyborczy_timer', ({ timeLeft }) => amend({ photoTimeLeft: timeLeft }));

  connection.on('wyborczy_vote_ok', ({ photoIndex, stars }) => {
    if (photoIndex === sending.value?.photoIndex) sending.drop();
    if (photoIndex === me.currentGameState.wyborczyState?.currentIndex) rating.given = stars;
    me.redraw();
  });

  connection.on('answer_heard', ({ about }) => {
    if (about === sending.value?.about) sending.drop();
  });

  function choose(stars: number) {
    rating.stars = stars;
    me.redraw();
  }

  function vote({ phase, currentIndex }: WyborczyState) {
    const about = ratingRound(me.currentGameState.activeQuestion, phase);
    sending.tap({ rating: rating.stars, photoIndex: currentIndex, about });
    me.redraw();
  }

  function answer(state: WyborczyState) {
    const { stars, given } = rating;
    if (given)
      return votedCard(
        `Zagłosowałeś! (${given}/10 ★)`,
        `${starLine(given)} (${given}/10)`,
        'Poczekaj na następne zdjęcie…',
      );
    if (sending.value?.photoIndex === state.currentIndex) return sendingVote;
    return html`
      <p class="rating-progress"><span>Oceń (1–10 gwiazdek):</span><b class="wait">${stars || ''}</b></p>
      ${ratingButtons(stars, choose, (each) => (each <= stars ? '★' : '☆'))}
      ${voteButton('Zagłosuj ★', stars, () => vote(state))}`;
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
      ${shownPhoto(photo)} ${answer(state)}`;
  }

  return (quiz) => {
    const state = quiz.wyborczyState as WyborczyState;
    // Z fazą, bo dogrywka może się zacząć od zdjęcia, które telefon ocenił przed chwilą.
    const photo = `${questionRun(quiz)} ${state.phase} ${state.currentIndex}`;
    if (rating.photo !== photo) rating = { photo, stars: 0, given: 0 };
    // Przed zgłoszeniem gracza serwer nie wie, czyj to głos. Przy każdym zdjęciu, bo prowadzący może do niego wrócić.
    const visit = `${connection.id} ${photo}`;
    if (me.known && joined !== visit && connection.send('wyborczy_join_voters')) joined = visit;
    // Bez numeru zdjęcia, bo ocena z przerwy Wi‑Fi liczy się swojemu także wtedy, gdy na ekranie jest już następne.
    if (connection.connected && me.known) sending.follow('', true);
    return html`
      ${playerLine(me)}
      <h1 class="rating-title">${quiz.activeQuestion?.question || 'Głosowanie'}</h1>
      ${updateWybVoteScreen(state)}`;
  };
}
