/*
 * Holds at most one star-rating session over a list of photos, steered by host events, by WYBORCZY
 * quiz questions and by incoming votes. Phase changes go through enter(), which sets phase and
 * photo, sets the clock, then sends the state to screens, phones and the quiz. Ratings sit in one
 * map per photo, keyed by voter rather than by socket, so a reconnected voter still finds the
 * earlier rating. A session is swapped with replaceSession, which stops the old clock, so it has
 * to run before enter() on the new one.
 */
import type { Untrusted } from '../../../core/common/events.ts';
import { readInteger } from '../../../core/common/read.ts';
import { pageRoom } from '../../../core/server/access/who-gets-what.ts';
import type { EventFamily } from '../../../core/server/hub.ts';
import type { Frame, Room } from '../../../core/server/room.ts';
import { WYBORCZY_MUSIC } from '../../../ui/common/question-cards.ts';
import { PHONE_PAGE } from '../../quiz/common/phone-state.ts';
import { questionSeconds } from '../../quiz/common/question-kinds.ts';
import type { QuizQuestion } from '../../quiz/common/quiz-file.ts';
import type { Quiz } from '../../quiz/server/quiz.ts';
import {
  buildWyborczyState,
  calcAvg,
  canStillRate,
  DEMO_VOTE_PAGE,
  getWyborczyTies,
  hasResults,
  newSession,
  type RatingVote,
  ratingRound,
  readRating,
  revealKey,
  takesRatings,
  type WyborczyPhase,
  type WyborczySession,
  wyborczyOnPhones,
} from '../common/wyborczy.ts';
import { payForVote } from './vote-points.ts';
import { createVoters, isUnseen, voterOf } from './voters.ts';

/**
 * Sockets in these two rooms get the reduced state; sendState leaves them out of the full one.
 */
const PHONES = [PHONE_PAGE, DEMO_VOTE_PAGE].map(pageRoom);

export function createRating(
  { io, onClose }: Frame,
  quiz: Quiz,
): Required<Pick<Room, 'events' | 'liveContent'>> {
  // Null means that nothing is being rated: votes are refused and host steps do nothing.
  let wyborczySession: WyborczySession | null = null;
  /** Pytanie, w którym sala ocenia; na osobnych stronach żadne. */
  let askedBy: QuizQuestion | undefined;
  let wyborczyPhotoTimer: NodeJS.Timeout | undefined;
  // Whole seconds, and 0 whenever the clock is stopped. stateFields reports it to the quiz.
  let wyborczyPhotoTimeLeft = 0;
  const wyborczyVoters = createVoters(io, quiz, votersChanged);

  // Built anew on each call, so the ranking and the awaited count reflect the votes and voters of
  // that moment. Quiz players count only while a question is asking.
  const current = () =>
    buildWyborczyState(wyborczySession, wyborczyVoters.awaited(askedBy !== undefined).length);
  // Looks at the game on screen by default. stateFields passes its own message instead, so the
  // answer fits the state being built and not whatever is on screen.
  function question(
    { activeQuestion }: { activeQuestion: QuizQuestion | null } = quiz.onScreen().game.state,
  ) {
    return activeQuestion?.type === 'WYBORCZY' ? activeQuestion : undefined;
  }
  const photoSeconds = (asked = question()) => questionSeconds(asked ?? { type: 'WYBORCZY' });
  const ratingsOnScreen = () => wyborczySession?.votes[wyborczySession.currentIndex];
  // Goes through voterOf, so a new socket with the same player or device finds the rating given on
  // the old one.
  const ratingBy = (id: string) => ratingsOnScreen()?.get(voterOf(io, quiz, id));
  const hasRated = (id: string) => ratingBy(id) !== undefined;

  // Returns the map a vote may be written to, or undefined to refuse it. A vote may leave out
  // `about` and `photo`, but when present they must match the current round and the URL at that
  // index: index 3 sent with the URL of photo 2 is refused, which stops a late tap from landing on
  // another photo.
  function ratingsTaken({ about, photo }: Untrusted<RatingVote>, photoIndex: number) {
    if (!wyborczySession || !canStillRate(wyborczySession, photoIndex)) return undefined;
    const { phase, photos, votes } = wyborczySession;
    const isNow = about === undefined || about === ratingRound(question(), phase);
    const isThis = photo === undefined || photo === photos[photoIndex]?.url;
    return isNow && isThis ? votes[photoIndex] : undefined;
  }

  function stopWyborczyPhotoTimer() {
    clearInterval(wyborczyPhotoTimer);
    wyborczyPhotoTimeLeft = 0;
  }
  onClose(stopWyborczyPhotoTimer);

  /** Koniec czasu to tylko znak dla prowadzącego; oceny liczą się, dopóki nie pójdzie dalej. */
  function startWyborczyPhotoTimer(duration: number) {
    // Clearing first keeps two intervals from counting down the same variable.
    stopWyborczyPhotoTimer();
    if (duration <= 0) return;
    wyborczyPhotoTimeLeft = duration;
    wyborczyPhotoTimer = setInterval(() => {
      // A skipped tick freezes the remaining time instead of using it up.
      if (isUnseen(quiz, askedBy)) return;
      wyborczyPhotoTimeLeft = Math.max(0, wyborczyPhotoTimeLeft - 1);
      // A duration of 3 sends 2, 1 and 0, one second apart; the 0 also stops the interval and
      // sends the all-voted signal.
      io.emit('wyborczy_timer', { timeLeft: wyborczyPhotoTimeLeft, duration });
      if (wyborczyPhotoTimeLeft > 0) return;
      stopWyborczyPhotoTimer();
      io.emit('wyborczy_all_voted');
    }, 1000);
  }

  // Runs after a vote and after a change of voters. The empty list is ruled out because every() is
  // true for it and would announce a finished vote with nobody waiting. Only the 'voting' phase
  // counts, so a tie-break gets this signal from the clock alone.
  function checkWyborczyAllVoted() {
    const awaited = wyborczyVoters.awaited(askedBy !== undefined);
    const ratings = ratingsOnScreen();
    if (wyborczySession?.phase !== 'voting' || awaited.length === 0 || isUnseen(quiz, askedBy)) return;
    if (awaited.every((voter) => ratings?.has(voter))) io.emit('wyborczy_all_voted');
  }

  // Leaving out `asked` makes it a session for the separate pages, in which quiz players are not
  // awaited.
  function replaceSession(session: WyborczySession | null, asked?: QuizQuestion) {
    stopWyborczyPhotoTimer();
    wyborczySession = session;
    askedBy = asked;
  }

  function sendState() {
    const full = current();
    io.except(PHONES).emit('wyborczy_state', full);
    io.to(PHONES).emit('wyborczy_state', wyborczyOnPhones(full));
  }

  /** Bez numeru zdjęcia zostaje to, które było, a zegar staje. */
  function enter(session: WyborczySession, phase: WyborczyPhase, photoIndex?: number) {
    session.phase = phase;
    session.currentIndex = photoIndex ?? session.currentIndex;
    // Nowe oceny to nowa kolejność, więc miejsca ogłasza się od początku.
    if (takesRatings(phase)) session.revealed = [];
    // Without a photo the duration is 0, which only stops the clock. It is set before the
    // broadcasts because stateFields reads the remaining time.
    startWyborczyPhotoTimer(photoIndex === undefined ? 0 : photoSeconds());
    sendState();
    quiz.broadcastState();
  }

  // The keys double as event names: the loop in `events` registers each of them, so a new entry
  // here becomes a host command.
  const commands = {
    wyborczy_admin_next(session) {
      // With 3 photos, index 1 moves to 2, and the next step gives 3, which is past the end and
      // opens the podium.
      const index = session.currentIndex + 1;
      if (index < session.photos.length) enter(session, 'voting', index);
      else enter(session, 'podium');
    },
    wyborczy_admin_prev(session) {
      if (session.currentIndex > 0) enter(session, 'voting', session.currentIndex - 1);
    },
    wyborczy_admin_podium: (session) => enter(session, 'podium'),
    wyborczy_admin_stats: (session) => enter(session, 'stats'),
    wyborczy_podium_full: (session) => enter(session, 'podium_full'),
    wyborczy_dogrywka_start(session) {
      const tied = getWyborczyTies(current().ranking);
      if (tied.length === 0) return;
      // The old ratings must go, because a voter already in the map cannot rate that photo again.
      for (const index of tied) session.votes[index]?.clear();
      session.dogrywkaIndices = tied;
      enter(session, 'dogrywka');
    },
    wyborczy_dogrywka_next(session) {
      if (session.phase !== 'dogrywka') return;
      // Uses up the queue from the front: with ties [1, 4] the calls show photo 1, then photo 4,
      // then the podium, when shift() returns undefined.
      const index = session.dogrywkaIndices.shift();
      enter(session, index === undefined ? 'podium' : 'dogrywka', index);
    },
  } satisfies Record<string, (session: WyborczySession) => void>;

  function stopWyborczyQuestionOnServer() {
    replaceSession(null);
    io.emit('wyborczy_question_media_stop');
  }

  quiz.extend({
    questionType: 'WYBORCZY',
    open(asked) {
      replaceSession(newSession(asked.photos), asked);
      io.emit('wyborczy_bg_music', { url: asked.bgMusic || WYBORCZY_MUSIC });
    },
    close(next) {
      // Moving straight to another WYBORCZY question sends no media stop; its open() replaces the
      // session.
      if (next?.type !== 'WYBORCZY') stopWyborczyQuestionOnServer();
    },
    stateFields(message) {
      const asked = question(message);
      if (!wyborczySession || !asked) return { wyborczyState: null };
      const full = current();
      const clock = { photoTimeLeft: wyborczyPhotoTimeLeft, photoDuration: photoSeconds(asked) };
      return {
        wyborczyState: { ...full, ...clock, tiedIndices: getWyborczyTies(full.ranking) },
        ...(hasResults(full.phase) && { questionDecided: true }),
      };
    },
    // Setting `photos` to undefined after the spread drops the question's photo list from what
    // phones get.
    phoneFields: ({ wyborczyState, activeQuestion }) =>
      wyborczyState && activeQuestion
        ? {
            wyborczyState: wyborczyOnPhones(wyborczyState),
            activeQuestion: { ...activeQuestion, photos: undefined },
          }
        : {},
    stopWaiting: votersChanged,
  });

  // A voter leaving can complete the vote just as a new rating can, so the check is repeated here.
  function votersChanged() {
    checkWyborczyAllVoted();
    // Ekran i panel piszą „z ilu”, a znają tę liczbę tylko ze stanu quizu.
    if (question()) quiz.broadcastState();
  }

  const events: EventFamily = ({ on, onHost, onMove, onLeave, id, socket }) => {
    onLeave(() => void wyborczyVoters.leave(socket));
    on('wyborczy_join_voters', () => {
      // Strona wczytana od nowa nie pamięta swojej oceny.
      const stars = ratingBy(id);
      if (wyborczySession && stars)
        socket.emit('wyborczy_vote_ok', { photoIndex: wyborczySession.currentIndex, stars });
      wyborczyVoters.join(socket);
      votersChanged();
    });
    on('wyborczy_get_state', () => {
      const told = socket.data.page ? wyborczyOnPhones(current()) : current();
      const alreadyVoted = hasRated(id);
      socket.emit('wyborczy_state', wyborczySession ? { ...told, alreadyVoted } : told);
    });
    on('wyborczy_vote', (vote) => {
      const rating = readRating(vote.stars ?? vote.rating);
      // Without a session the index ends up as -1, and ratingsTaken then refuses the vote.
      const photoIndex = readInteger(vote.photoIndex) ?? wyborczySession?.currentIndex ?? -1;
      const ratings = ratingsTaken(vote, photoIndex);
      if (!rating || !ratings) return false;
      const voter = voterOf(io, quiz, id);
      // A repeated vote is confirmed but changes nothing: the first rating stands and no points
      // are paid twice.
      if (ratings.has(voter)) return true;
      // Stored before the update is sent and the check is run, so count, average and completeness
      // include this vote.
      ratings.set(voter, rating);
      socket.emit('wyborczy_vote_ok', { photoIndex, stars: rating });
      payForVote(quiz, id);
      io.emit('wyborczy_vote_update', {
        photoIndex,
        count: ratings.size,
        avg: calcAvg([...ratings.values()]),
      });
      checkWyborczyAllVoted();
      return true;
    });

    for (const event of Object.keys(commands) as (keyof typeof commands)[]) {
      onMove(event, () => {
        if (!wyborczySession) return;
        commands[event](wyborczySession);
        quiz.steeredBy(socket).bringBack('WYBORCZY');
      });
    }
    onMove('wyborczy_admin_start', ({ photos, showsFirst }) => {
      const session = newSession(photos);
      replaceSession(session);
      sendState();
      // Sent after the plain state, so clients first receive the fresh session and then its first
      // step.
      if (showsFirst === true) commands.wyborczy_admin_next(session);
    });
    onMove('wyborczy_admin_reset', () => {
      replaceSession(null);
      // Forgets the pages that joined as well, so they are not awaited until they join again.
      wyborczyVoters.clear();
      sendState();
      quiz.broadcastState();
    });
    onHost('wyborczy_podium_reveal', (reveal) => {
      const place = readInteger(reveal.place);
      if (place === undefined) return;
      quiz.steeredBy(socket).bringBack('WYBORCZY');
      // Places count from 1, so place 1 reads ranking[0]. A place outside the ranking is still
      // announced, with its photo fields undefined.
      const { url, label, avg, count } = current().ranking[place - 1] ?? {};
      const confetti = reveal.confetti !== false;
      wyborczySession?.revealed.push(revealKey(place, confetti));
      // Przed odsłonięciem, bo nowy stan zdejmuje z ekranu poprzednie.
      sendState();
      io.emit('wyborczy_podium_reveal', {
        place,
        confetti,
        url,
        label,
        avg,
        count,
      });
    });
  };

  // Zdjęcia pytania wymienia plik quizu.
  return { events, liveContent: () => (question() ? [] : wyborczySession?.photos) };
}
