/*
 * Takes a quiz question through its life: loading the file, opening, running the clock, paying
 * points, showing the result and clearing up. The methods share one game object and one clock, so
 * their order matters: points of the current question are settled before it is closed, because
 * closing clears it. A question can end by its timer, by the last awaited answer or by a call from
 * outside, and these paths meet in endQuestionAndShowStats.
 */
import { withoutJson } from '../../../core/common/json.ts';
import type { Core } from '../../../core/server/core.ts';
import { createGameClock } from '../../../core/server/views/game-clock.ts';
import type { Music } from '../../../music/server/music.ts';
import { haveAllParticipatingPlayersAnswered } from '../common/answers.ts';
import {
  change,
  clearQuestion,
  forgetAbsent,
  noVotes,
  type QuizGame,
  stampLoad,
  startFromZero,
} from '../common/game.ts';
import { dealLetters } from '../common/letters.ts';
import { applyEstimationScoring, applySpeedrunScoring, checkEliminationNoAnswer } from '../common/points.ts';
import { clockOf, questionSeconds } from '../common/question-kinds.ts';
import type { QuizQuestion } from '../common/quiz-file.ts';
import { isQuestionScene } from '../common/state.ts';
import type { Engine } from './engine.ts';
import type { GamesInQuestions } from './games-in-questions.ts';
import { loadQuestions, type StoredQuiz } from './quiz-files.ts';
import type { SmallMessages } from './small-messages.ts';
import type { StateMessage } from './state-message.ts';

/** Dłuższy zegar Node odpala od razu, a „9999999” w edytorze ma znaczyć „bez pośpiechu”. */
const LONGEST_TIMER_MS = 2 ** 31 - 1;

export interface QuestionFlow {
  /** `null`, gdy w pliku nie ma pytań; trwający quiz zostaje wtedy, jak był. */
  loadQuiz(fileName: string): StoredQuiz | null;
  adminStartQuestionAtIndex(index: number, letterCount?: number): void;
  startLetterGame(wantedCount: unknown): void;
  endQuestionAndShowStats(): void;
  /** Na kogoś, kto wyszedł, pytanie już nie czeka. */
  stopWaiting(): void;
  /** Prowadzący idzie dalej: zegar staje, a punkty, które czekały, są rozdane. */
  settle(): void;
  /** Polecenie trwającego pytania sprowadza je z powrotem, gdy zasłonił je ranking albo przerwa. */
  bringBack(questionType?: string): void;
  cancelQuestionTimer(): void;
  /** Pytanie schodzi, zanim przyjdzie następne albo nic. */
  closeQuestion(next: QuizQuestion | null): void;
  /** Sala nie widzi pytania: jego czas czeka. */
  unseen(): void;
  seen(): void;
}

export function createQuestionFlow(
  { places, onClose }: Core,
  game: QuizGame,
  gamesInQuestions: GamesInQuestions,
  { broadcastState, broadcastStateImmediate }: StateMessage,
  smallMessages: SmallMessages,
  music: Pick<Music, 'silence'>,
  { attendance, awaitedPlayers }: Pick<Engine, 'attendance' | 'awaitedPlayers'>,
): QuestionFlow {
  const { state, players } = game;
  const clock = createGameClock();
  const cancelQuestionTimer = clock.stop;
  // Without this a pending question timer could fire after the server has closed.
  onClose(cancelQuestionTimer);

  function loadQuiz(fileName: string): StoredQuiz | null {
    const quiz = loadQuestions(places.quizzesDir, fileName, Date.now());
    if (quiz.questions.length === 0) return null;
    cancelQuestionTimer();
    closeQuestion(null);
    stampLoad(game, Date.now());
    state.questions = quiz.questions;
    state.askedQuestions = [];
    state.winners = [];
    state.quizOptions = { disableTimePoints: Boolean(quiz.options.disableTimePoints) };
    state.quizTitle = withoutJson(fileName).toUpperCase();
    state.thanksScreen = quiz.thanksScreen;
    state.type = 'INTRO';
    teamsFromZero();
    forgetAbsent(game);
    for (const player of players.values()) {
      startFromZero(player);
      smallMessages.sendPlayerScore(player);
    }
    return quiz;
  }

  function teamsFromZero() {
    state.teams.A.score = 0;
    state.teams.B.score = 0;
  }

  function closeQuestion(next: QuizQuestion | null) {
    if (state.activeQuestion) gamesInQuestions.close(state.activeQuestion, next);
    clearQuestion(game);
  }

  function adminStartQuestionAtIndex(index: number, letterCount = 1) {
    const question = state.questions[index];
    // An index outside the list leaves the current question and its clock running.
    if (!question) return;
    cancelQuestionTimer();
    // Outstanding points are paid while the old question is still active, since closeQuestion
    // clears it.
    settlePoints();
    closeQuestion(question);

    // Po końcu gry punkty drużyn zostają do przeczytania, a następna liczy je od zera.
    if (!state.askedQuestions?.length) teamsFromZero();
    const seconds = questionSeconds(question);
    const { startsAtOnce } = clockOf(question.type);
    // askedQuestions keeps each index once, in the order last opened: with [0, 1], reopening 0
    // gives [1, 0].
    change(game, {
      type: 'GAME',
      showPlayersWithQR: false,
      showZarazZaczynamy: false,
      activeQuestionIndex: index,
      activeQuestion: question,
      askedQuestions: [...(state.askedQuestions ?? []).filter((asked) => asked !== index), index],
      winners: [],
      stats: noVotes(),
      duration: seconds,
    });
    if (startsAtOnce) startClock(question, seconds);
    if (question.type === 'LETTER') {
      // Opened without letters; startLetterGame deals them later to whoever is then in the game.
      state.letterGame = { questionId: question.id, letterCount, playerLetters: {}, gameStarted: false };
    }
    gamesInQuestions.open(question);
    makeRoomForSong();
    broadcastStateImmediate();
  }

  /** Telewizor zaczyna utwór pytania, ilekroć na nie wraca, a pod muzyką z sali nikt by go nie usłyszał. */
  function makeRoomForSong() {
    const { type, activeQuestion, showCorrect } = state;
    if (activeQuestion?.audio && type === 'GAME' && !showCorrect && game.unseenSince === null)
      music.silence();
  }

  function startClock(question: QuizQuestion, seconds: number) {
    state.timeLeft = seconds;
    state.duration = seconds;
    // While the hall does not see the question, the start is set back to the moment it was
    // covered, because seen later adds the whole hidden time. Hidden at 1000, opened at 5000, seen
    // at 9000: 1000 + 8000 gives a start of 9000.
    state.questionStartTime = game.unseenSince ?? Date.now();
    // The state carries the duration even when no timer runs: for zero or fewer seconds, with time
    // points switched off, and for kinds that do not end by the clock.
    if (seconds <= 0 || state.quizOptions.disableTimePoints || !clockOf(question.type).endsByTimer) return;
    // A time of 9999999 seconds would be 9999999000 ms and is cut to 2147483647.
    clock.start(Math.min(seconds * 1000, LONGEST_TIMER_MS), endQuestionAndShowStats);
  }

  function startLetterGame(wantedCount: unknown) {
    const { activeQuestion, letterGame } = state;
    // A second start is refused here, so letters already dealt are not dealt again.
    if (activeQuestion?.type !== 'LETTER' || !letterGame || letterGame.gameStarted) {
      console.warn('⚠️ Nie ma pytania, które czeka na litery');
      return;
    }
    // Other values, strings included, keep the count set when the question was opened.
    if (wantedCount === 1 || wantedCount === 2) letterGame.letterCount = wantedCount;
    letterGame.playerLetters = dealLetters([...players.keys()], letterGame.letterCount, Math.random);
    letterGame.gameStarted = true;
    startClock(activeQuestion, questionSeconds(activeQuestion));
    bringBack();
    broadcastStateImmediate();
  }

  function endQuestionAndShowStats() {
    // Comes before the party check, so in a party the clock stops but the question stays up.
    cancelQuestionTimer();
    // Pytanie Party kończy tylko prowadzący, choćby odpowiedziały wszystkie telefony.
    if (game.scene === 'party') return;
    state.timeLeft = 0;
    // Points are paid even under a leaderboard; just the scene change below depends on what is
    // showing.
    settle();
    // Spóźniona odpowiedź nie cofa telewizora z rankingu ani z pokazanej odpowiedzi.
    if (state.type === 'GAME' && !state.showCorrect) {
      state.showStats = true;
      state.type = 'GAME_STATS';
    }
    broadcastState();
  }

  function stopWaiting() {
    if (state.type === 'GAME' && haveAllParticipatingPlayersAnswered(game, awaitedPlayers()))
      endQuestionAndShowStats();
  }

  // Pays waiting points first and then checks for silence in an elimination, so a player knocked
  // out is sent the score left after both steps.
  function settle() {
    cancelQuestionTimer();
    settlePoints();
    const out = checkEliminationNoAnswer(game);
    for (const player of out) smallMessages.sendPlayerScore(player);
    if (out.length > 0) smallMessages.sendTeamScores();
  }

  function bringBack(questionType?: string) {
    const { activeQuestion, type } = state;
    const isOther = questionType !== undefined && activeQuestion?.type !== questionType;
    // Does nothing without a question, for a command meant for another kind of question, or when a
    // question scene is already up. Leaving out questionType accepts any kind.
    if (!activeQuestion || isOther || isQuestionScene(type)) return;
    state.type = 'GAME';
    makeRoomForSong();
    broadcastStateImmediate();
  }

  /** Punkty, które czekały na komplet odpowiedzi. */
  function settlePoints() {
    for (const paid of [applySpeedrunScoring(game), applyEstimationScoring(game)]) {
      if (!paid) continue;
      for (const player of paid) smallMessages.sendPlayerScore(player);
      smallMessages.sendTeamScores();
    }
  }

  function unseen() {
    // A second call keeps the first moment, so the hidden time is counted from its start.
    game.unseenSince ??= Date.now();
    attendance.unseen();
    clock.unseen();
    broadcastState();
  }

  function seen() {
    // The start moves forward by the hidden time, so time off screen is not counted as answering
    // time. This must happen before unseenSince is cleared, while makeRoomForSong must come after,
    // since it demands null.
    if (game.unseenSince !== null && state.questionStartTime !== null)
      state.questionStartTime += Date.now() - game.unseenSince;
    game.unseenSince = null;
    attendance.seen();
    clock.seen();
    makeRoomForSong();
    broadcastState();
  }

  return {
    loadQuiz,
    adminStartQuestionAtIndex,
    startLetterGame,
    endQuestionAndShowStats,
    stopWaiting,
    settle,
    bringBack,
    cancelQuestionTimer,
    closeQuestion,
    unseen,
    seen,
  };
}
