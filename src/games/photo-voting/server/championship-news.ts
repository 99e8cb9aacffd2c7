import { pageRoom } from '../../../core/server/access/who-gets-what.ts';
import { atMostEvery } from '../../../core/server/broadcast.ts';
import type { GameIo, GameSocket } from '../../../core/server/core.ts';
import type { QuizGameState } from '../../quiz/common/game.ts';
import { PHONE_PAGE } from '../../quiz/common/phone-state.ts';
import { isQuestionScene } from '../../quiz/common/state.ts';
import { type HncMatch, type HncState, hncOnPhones } from '../common/hnc.ts';

const QUIZ_PHONES = pageRoom(PHONE_PAGE);
const OWN_PHONES = pageRoom('/hot-or-not-champion/vote.html');
const VOTES_GAP_MS = 200;

/** Ekrany i panele dostają każdą sekundę i całą drabinkę, telefony tylko zmiany meczu. */
export function createChampionshipNews(
  io: GameIo,
  onScreen: () => QuizGameState,
  current: () => HncState,
  begunByQuiz: () => boolean,
) {
  const isQuestion = () => onScreen().activeQuestion?.type === 'HNC';
  /** Osobny turniej widać na telefonach quizu, ale nigdy na innym pytaniu. */
  const isGuestOfQuiz = () => !isQuestion() && !begunByQuiz() && !isQuestionScene(onScreen().type);
  const phones = () => io.to(isQuestion() || isGuestOfQuiz() ? [QUIZ_PHONES, OWN_PHONES] : OWN_PHONES);
  const tellScreens = () => io.except([QUIZ_PHONES, OWN_PHONES]).emit('hnc_state', current());
  const votes = atMostEvery(VOTES_GAP_MS, tellScreens);

  return {
    changed() {
      votes.cancel();
      tellScreens();
      phones().emit('hnc_state', hncOnPhones(current()));
    },
    voted: votes.request,
    ticked() {
      tellScreens();
      // Każdy stan quizu zdejmuje z telefonu osobny turniej, więc ten musi się przypominać.
      if (isGuestOfQuiz()) io.to(QUIZ_PHONES).emit('hnc_state', hncOnPhones(current()));
    },
    greet(socket: GameSocket) {
      socket.emit('hnc_state', socket.data.page ? hncOnPhones(current()) : current());
    },
    preload(match: HncMatch | undefined) {
      if (match?.photoA && match.photoB) io.emit('hnc_preload', [match.photoA.url, match.photoB.url]);
    },
  };
}
