/*
 * Runs the photo tournament on the server, driven by host commands, votes from phones and a
 * one-second timer. A tournament begins from a quiz question through open or from hnc_setup, and
 * askedBy tells the two apart. startMatch opens voting; hncEndVoting closes it when time runs out,
 * when the last awaited vote arrives or when the host says so, and a tie waits for flipCoin. Each
 * step changes the shared tournament first and only then has news send it out.
 */
import { pick } from '../../../core/common/chance.ts';
import { textOf } from '../../../core/common/read.ts';
import type { GameSocket } from '../../../core/server/core.ts';
import type { EventFamily } from '../../../core/server/hub.ts';
import type { Frame, Room } from '../../../core/server/room.ts';
import type { QuizQuestion } from '../../quiz/common/quiz-file.ts';
import { isQuestionScene } from '../../quiz/common/state.ts';
import type { Quiz } from '../../quiz/server/quiz.ts';
import {
  advance,
  buildHncState,
  type HncPhoto,
  type HncSide,
  hncMatchKey,
  hncOnPhones,
  matchOf,
  matchSeconds,
  mayShuffle,
  newTournament,
  noTournament,
  readHncPhotos,
} from '../common/hnc.ts';
import { createChampionshipNews } from './championship-news.ts';
import { payForVote } from './vote-points.ts';
import { createVoters, isUnseen, voterOf } from './voters.ts';

/** Tyle kręci się moneta na ekranie. */
export const COIN_MS = 2500;

type Step =
  'hnc_shuffle' | 'hnc_start_match' | 'hnc_force_end' | 'hnc_coin_flip' | 'hnc_advance' | 'hnc_next_round';

export function createChampionship(
  { io, onClose }: Frame,
  quiz: Quiz,
): Required<Pick<Room, 'events' | 'liveContent'>> {
  const onScreen = () => quiz.onScreen().game.state;
  let tournament = noTournament();
  /** Pytanie quizu albo Party, którego to mistrzostwa; osobne go nie mają. */
  let askedBy: QuizQuestion | undefined;
  let hncPhotos: HncPhoto[] = [];
  let hncMatchTime = 15;
  let hncTimeLeft = 0;
  let hncTimerInt: NodeJS.Timeout | undefined;
  const hncVoters = createVoters(io, quiz, endIfAllVoted);
  // Keyed by voterOf rather than by the socket id, so a phone that reconnects as the same voter is
  // still known to have voted.
  const hncVotedThis = new Map<string, HncSide>();
  const votes = { votesA: 0, votesB: 0 };
  const hasVoted = (id: string) => hncVotedThis.has(voterOf(io, quiz, id));

  const isQuestion = () => onScreen().activeQuestion?.type === 'HNC';
  /** Osobny turniej staje na telefonach quizu tylko poza pytaniami. */
  const awaitedVoters = () => hncVoters.awaited(isQuestion() || !isQuestionScene(onScreen().type));

  function hncState() {
    const awaited = awaitedVoters();
    return buildHncState(tournament, {
      ...votes,
      timeLeft: hncTimeLeft,
      voterCount: awaited.length,
      votedCount: awaited.filter((voter) => hncVotedThis.has(voter)).length,
    });
  }
  // Takes functions instead of values, because tournament and askedBy are replaced whenever a new
  // tournament begins.
  const news = createChampionshipNews(io, onScreen, hncState, () => askedBy !== undefined);

  const stopTimer = () => clearInterval(hncTimerInt);
  onClose(stopTimer);

  // Also stops the timer, so no old interval keeps counting down into the next match or
  // tournament.
  function clearVotes() {
    stopTimer();
    hncVotedThis.clear();
    Object.assign(votes, { votesA: 0, votesB: 0 });
  }

  function begin(photos: unknown, time: unknown, title: unknown, asked?: QuizQuestion) {
    clearVotes();
    askedBy = asked;
    // Kept in the order received, so hnc_shuffle can draw a new bracket from the same photos and
    // ids.
    hncPhotos = readHncPhotos(photos, Date.now());
    hncMatchTime = matchSeconds(time);
    tournament = newTournament(hncPhotos, textOf(title));
  }

  function reset() {
    clearVotes();
    hncVoters.clear();
    hncTimeLeft = 0;
    tournament = noTournament();
  }

  function startMatch() {
    const match = matchOf(tournament);
    if (!match?.photoA || !match.photoB) return;
    clearVotes();
    // A match can be started again after its result. Without this a tie in the second run would
    // keep the old winner, and advance would accept it.
    match.winner = null;
    tournament.phase = 'voting';
    hncTimeLeft = hncMatchTime;
    news.changed();
    hncTimerInt = setInterval(() => {
      // A skipped tick leaves the time where it was, so the match resumes with the seconds it had.
      if (isUnseen(quiz, askedBy)) return;
      hncTimeLeft--;
      news.ticked();
      if (hncTimeLeft <= 0) hncEndVoting();
    }, 1000);
  }

  function hncEndVoting() {
    const match = matchOf(tournament);
    // The timer, the last vote and the host can all end the same match; whoever comes second finds
    // another phase and changes nothing.
    if (!match || tournament.phase !== 'voting') return;
    stopTimer();
    // The bracket gets its votes only here; until then they live in votes.
    Object.assign(match, votes);
    // No votes at all is also a tie, 0 to 0, and goes to the coin.
    const isTie = votes.votesA === votes.votesB;
    if (!isTie) match.winner = votes.votesA > votes.votesB ? match.photoA : match.photoB;
    tournament.phase = isTie ? 'tiebreak' : 'match_result';
    news.preload(matchOf(tournament, 1));
    news.changed();
  }

  function endIfAllVoted() {
    const awaited = awaitedVoters();
    // The length check is needed because every() is true for an empty list, which would end a
    // match nobody is awaited in.
    const allVoted = awaited.length > 0 && awaited.every((voter) => hncVotedThis.has(voter));
    if (allVoted && !isUnseen(quiz, askedBy)) hncEndVoting();
  }

  // Expects the caller to have checked the phase and hasVoted. The vote must be recorded before
  // endIfAllVoted, which reads the same map.
  function vote(socket: GameSocket, side: HncSide) {
    const { id } = socket;
    hncVoters.join(socket);
    hncVotedThis.set(voterOf(io, quiz, id), side);
    votes[`votes${side}`]++;
    io.to(id).emit('hnc_vote_ok', { side });
    payForVote(quiz, id);
    endIfAllVoted();
    // If that vote ended the match, the result has already gone out and no delayed count is
    // needed.
    if (tournament.phase === 'voting') news.voted();
  }

  function flipCoin() {
    const match = matchOf(tournament);
    const side = pick<HncSide>(['A', 'B']);
    const winner = match?.[`photo${side}`];
    // Leaving tiebreak below makes a second flip do nothing.
    if (!match || !winner || tournament.phase !== 'tiebreak') return;
    match.winner = winner;
    tournament.phase = 'match_result';
    io.emit('hnc_coin_result', { side, winner });
    // The full state already names the winner, so it waits until the coin has stopped. unref keeps
    // this timer from holding the process open.
    setTimeout(news.changed, COIN_MS).unref();
  }

  function announceMatch() {
    news.preload(matchOf(tournament));
    news.changed();
  }

  quiz.extend({
    questionType: 'HNC',
    open(asked) {
      const { photos, time, question } = asked;
      begin(photos, time, question, asked);
      hncVoters.clear();
      news.preload(matchOf(tournament));
    },
    stateFields: ({ activeQuestion }) =>
      activeQuestion?.type === 'HNC'
        ? { hncState: hncState(), ...(tournament.phase === 'champion' && { questionDecided: true }) }
        : { hncState: null },
    // Phones get the two photos they need inside the match, so the question's whole list is left
    // out.
    phoneFields: ({ hncState: full, activeQuestion }) =>
      full && activeQuestion
        ? { hncState: hncOnPhones(full), activeQuestion: { ...activeQuestion, photos: undefined } }
        : {},
    stopWaiting: endIfAllVoted,
    hostArrived() {
      // Panel zgłasza się po każdej przerwie w zasięgu; osobny turniej gra wtedy dalej.
      const isLeftOver =
        askedBy && !isQuestion() && ['match_result', 'round_complete', 'champion'].includes(tournament.phase);
      if (!isLeftOver) return;
      clearVotes();
      hncVoters.clear();
      tournament.phase = 'setup';
    },
    reset,
  });

  const events: EventFamily = ({ on, onHost, onMove, onLeave, id, socket }) => {
    onLeave(() => void hncVoters.leave(socket));
    on('hnc_join_phone', () => {
      hncVoters.join(socket);
      news.greet(socket);
      const side = hncVotedThis.get(voterOf(io, quiz, id));
      // Reminds a phone that came back in the middle of a match which side it chose.
      if (side && tournament.phase === 'voting') socket.emit('hnc_vote_ok', { side });
    });
    on('hnc_join_screen', () => news.greet(socket));
    on('hnc_vote', ({ side, about }) => {
      // A vote without about counts for the current match; otherwise it must name the same round,
      // match and first photo.
      const isNow = about === undefined || about === hncMatchKey(hncState());
      if (tournament.phase !== 'voting' || !isNow || side === undefined) return false;
      // A repeated vote changes nothing but still returns true, unlike one that is late or has no
      // side.
      if (!hasVoted(id)) vote(socket, side === 'A' ? 'A' : 'B');
      return true;
    });

    onHost('hnc_join_admin', () => news.greet(socket));
    onMove('hnc_setup', ({ photos, time, questionText }) => {
      if (!photos) return;
      begin(photos, time, questionText);
      news.changed();
    });
    const step = (event: Step, run: () => void) =>
      onMove(event, () => {
        // The question comes back even when the step itself was refused, for example a shuffle
        // after the first match.
        run();
        quiz.steeredBy(socket).bringBack('HNC');
      });
    step('hnc_shuffle', () => {
      if (!mayShuffle(tournament)) return;
      tournament = newTournament(hncPhotos, tournament.questionText);
      announceMatch();
    });
    step('hnc_start_match', startMatch);
    step('hnc_force_end', hncEndVoting);
    step('hnc_coin_flip', flipCoin);
    step('hnc_advance', () => {
      // Nothing is sent while the match has no winner, such as during a tiebreak.
      if (!advance(tournament)) return;
      news.changed();
      // Że pytanie jest rozstrzygnięte, panele wiedzą tylko ze stanu quizu.
      if (tournament.phase === 'champion') quiz.broadcastState();
    });
    step('hnc_next_round', () => {
      if (tournament.phase !== 'round_complete') return;
      tournament.phase = 'ready';
      announceMatch();
    });
    onMove('hnc_reset', () => {
      reset();
      news.changed();
    });
  };

  // Zdjęcia pytania wymienia plik quizu.
  return { events, liveContent: () => (askedBy ? [] : hncPhotos) };
}
