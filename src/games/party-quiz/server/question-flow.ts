/*
 * Loads a file, starts its questions or those of side lists, and closes them, keeping the Party
 * state and the quiz scene in step. A start first resets the round in the Party state, then puts
 * the question into the scene, either directly or through the quiz's own start. Refusals go to the
 * connection that asked, and the position checks come before any change. Loading and ending share
 * one path back to having no question.
 */
import { withoutJson } from '../../../core/common/json.ts';
import { listOf, readText } from '../../../core/common/read.ts';
import type { EventFamily } from '../../../core/server/hub.ts';
import { change, noVotes } from '../../quiz/common/game.ts';
import { PICK_TYPES } from '../../quiz/common/question-kinds.ts';
import type { SceneType } from '../../quiz/common/state.ts';
import { closeWithoutAward } from '../common/awards.ts';
import {
  DEFAULT_POINTS,
  isReadable,
  type PartyQuestion,
  type PartyQuizSession,
} from '../common/party-file.ts';
import { familiadaRound, newPartyRound } from '../common/state.ts';
import type { PartyGame } from './party-game.ts';

/** Plansze, które Party prowadzi samo: bez telefonów i bez zegara. */
const OWN_KINDS = ['FAMILIADA', 'FAST_LIST', 'SHIPS'];

/**
 * Lets a side question run before any file is loaded. A function, so each session gets its own
 * objects.
 */
const emptySession = (): PartyQuizSession => ({
  meta: { defaultPoints: DEFAULT_POINTS, welcome: null, thanksScreen: null },
  questions: [],
  options: { disableTimePoints: true },
});

/**
 * Keeps out NaN and negatives. A fraction such as 1.5 passes, but finds no question in the array
 * and is refused there.
 */
const isPosition = (sent: unknown): sent is number => typeof sent === 'number' && sent >= 0;

/** Wczytanie pliku, start i koniec pytania. Rysuje je ekran quizu, ze sceny, którą ma na nim Party. */
export function createQuestionFlow(game: PartyGame): EventFamily {
  const { frame, quiz, files, state, isOn, sendBothStates } = game;
  const { io, gameModes, tv } = frame;
  const scene = quiz.party;

  /** Żadne pytanie Party nie trwa. */
  function leaveQuestion(type: SceneType) {
    // The side list markers, the index and the award are cleared together, so that nothing later
    // refers to a closed question. Scores and asked marks stay.
    state.currentSideListId = null;
    state.currentSideListIndex = null;
    state.currentIndex = -1;
    state.questionAwarded = false;
    state.revertibleAward = null;
    state.teamLeaderboardVisible = false;
    scene.closeQuestion(null);
    // Restores the file's own list, which drops a side question appended for the last run. It
    // reads state.quiz, so a load has to set that first.
    change(scene.game, { type, questions: state.quiz?.questions ?? [] });
  }

  /** `false`, gdy pliku nie ma albo jest uszkodzony; wszystko zostaje wtedy, jak było. */
  function loadQuiz(name: string): boolean {
    // Read and checked before any assignment, which is what leaves a running game intact when the
    // file is bad.
    const loaded = files.loadPartyQuestions(name);
    if (!isReadable(loaded)) return false;
    // Znaczniki starego pliku stałyby przy pytaniach, których nikt nie słyszał.
    if (name !== state.activeFile) state.askedIndices = [];
    state.finalScreenVisible = false;
    state.activeFile = name;
    // Rises even when the same file is loaded again, so panels can tell that their copy is old.
    state.loadSerial++;
    state.quiz = loaded;
    leaveQuestion('INTRO');
    // Drops folders and the extension: dir/gra.json becomes gra.
    scene.game.state.quizTitle = withoutJson(name.replace(/^.*[/\\]/, '')) || 'Tramvela Quiz';
    console.log(`🎉 Party Quiz: wczytano ${name} (${loaded.questions.length} pytań)`);
    sendBothStates();
    return true;
  }

  // Puts the question into the scene by hand, with no votes and a duration of 0, instead of going
  // through the quiz's timed start.
  function startOwnKind(question: PartyQuestion, index: number) {
    scene.closeQuestion(question);
    change(scene.game, {
      type: 'GAME',
      activeQuestionIndex: index,
      activeQuestion: question,
      stats: noVotes(),
      duration: 0,
    });
    quiz.broadcastStateImmediate();
    if (question.type !== 'FAMILIADA') return;
    const round = familiadaRound(state, question);
    // Sent after the scene has been broadcast, with the answers taken from the round built for
    // this question.
    io.emit('party_familiada_round', { index, question: round.question, answers: round.answers });
  }

  function runPartyQuestionCore(
    question: PartyQuestion,
    questions: PartyQuestion[],
    refuse: (message: string) => void,
  ) {
    // Compares identity, so the question must be the very object held in the list and not a copy.
    const index = questions.indexOf(question);
    Object.assign(state, newPartyRound(question));
    // Makes presses meant for the previous question stale.
    state.buzzerSerial++;
    state.currentIndex = index;
    state.teamLeaderboardVisible = false;
    // Inaczej pytanie grałoby pod ekranem końcowym, którego panel nie umie zdjąć.
    state.finalScreenVisible = false;
    // Has to precede the start below, which receives just an index into this list.
    scene.game.state.questions = questions;
    tv.setView('party');
    // Drawn before the broadcast, so the first state of the question already carries its letter.
    if (question.type === 'LETTER') game.drawLetter();
    game.broadcastPartyState();
    // The round has been reset and broadcast by now, so a failed start is reported to the asker
    // and not rolled back.
    try {
      if (OWN_KINDS.includes(question.type)) startOwnKind(question, index);
      else scene.adminStartQuestionAtIndex(index, 1);
    } catch (error) {
      refuse(`Błąd startu pytania: ${(error as Error).message}`);
    }
    tv.announce();
    game.syncLight();
  }

  function runPartySideQuestionCore(listId: string, index: number, refuse: (message: string) => void) {
    // An unknown list and a missing position both end as undefined here, so one check refuses them
    // before anything changes.
    const question = files.sideLists().find(({ id }) => id === listId)?.questions[index];
    if (!question) return refuse('Brak pytania na liście bocznej Party Quiz.');
    state.quiz ??= emptySession();
    // Set before the question starts, because the broadcast inside it must already name the list.
    state.currentSideListId = listId;
    state.currentSideListIndex = index;
    // The side question goes last in a new array: after six file questions it gets index 6, and
    // the loaded file itself stays as it was.
    runPartyQuestionCore(question, [...state.quiz.questions, question], refuse);
  }

  gameModes.onGreeting((mode) => {
    if (mode === 'party') game.broadcastPartyState();
  });

  function showBoard(board: 'teamLeaderboardVisible' | 'finalScreenVisible', visible: boolean) {
    if (!isOn()) return;
    // Showing either board first lowers the team results, so the final screen doesn't open on top
    // of them. Hiding the final screen leaves the results as they were.
    state.teamLeaderboardVisible &&= !visible;
    state[board] = visible;
    if (state.finalScreenVisible && board === 'finalScreenVisible') {
      quiz.music.silence();
      io.emit('party_fam_sound', 'outro');
    }
    sendBothStates();
  }

  return ({ socket, onHost, onMove }) => {
    const refuse = (message: string) => void socket.emit('party_run_error', { message });

    onMove('party_load_quiz', (sent) => {
      const filename = readText(sent);
      // An empty or unreadable name is ignored without a message; a name that can't be loaded is
      // reported.
      if (filename && !loadQuiz(filename))
        socket.emit('party_load_error', { filename, message: 'Nie udało się wczytać pliku' });
    });
    onHost('party_get_played_file', () => {
      // Sent from memory, so saving the file during the game doesn't change what the panel gets
      // until the next load.
      if (state.activeFile && state.quiz)
        socket.emit('party_played_file', { filename: state.activeFile, quiz: state.quiz });
    });
    onMove('party_run_question', (index) => {
      if (!state.quiz) return refuse('Brak wczytanego pliku');
      const question = isPosition(index) && state.quiz.questions[index];
      if (!question) return refuse('Zły indeks pytania');
      // Without this a main question started right after a side one would still be taken for part
      // of that list.
      state.currentSideListId = null;
      state.currentSideListIndex = null;
      runPartyQuestionCore(question, state.quiz.questions, refuse);
    });
    onMove('party_run_side_question', ({ listId, index }) => {
      if (typeof listId !== 'string' || listId === '') refuse('Brak identyfikatora listy bocznej.');
      else if (!isPosition(index)) refuse('Zły indeks pytania na liście bocznej.');
      else runPartySideQuestionCore(listId, index, refuse);
    });
    onMove('party_run_golden_question', (index) => {
      // The golden list is an ordinary side list under the id golden, so it shares the same path.
      if (isPosition(index)) runPartySideQuestionCore('golden', index, refuse);
      else refuse('Brak pytania w złotej liście Party Quiz.');
    });
    onHost('party_quiz_select_answer', ({ index }) => {
      const question = game.running(...PICK_TYPES);
      // Anything that isn't a number clears the selection, while a number without a matching
      // answer is ignored.
      const tile = typeof index === 'number' ? index : null;
      if (!question || (tile !== null && listOf(question.answers)[tile] === undefined)) return;
      state.selectedAnswerIndex = tile;
      sendBothStates();
    });
    // Nie ruch: tym samym dotknięciem panel prosi od razu o następne pytanie.
    onHost('party_pass_question', () => {
      if (!state.quiz) return;
      // Read before the question is closed, as it decides whether the TV needs a new state too or
      // the Party state is enough.
      const resultsWereUp = state.teamLeaderboardVisible;
      closeWithoutAward(state);
      console.log('⏭️ Party Quiz: pytanie zamknięte bez punktów');
      if (isOn()) quiz.music.stopAllMusic();
      if (resultsWereUp) sendBothStates();
      else game.broadcastPartyState();
    });
    onMove('party_end_question', () => {
      leaveQuestion('WAITING');
      sendBothStates();
      // The question is closed even when Party isn't on screen, but music and light are then left
      // to whatever is.
      if (!isOn()) return;
      quiz.music.stopAllMusic();
      game.syncLight();
    });
    onMove('party_show_team_results', () => showBoard('teamLeaderboardVisible', true));
    onMove('party_hide_team_results', () => showBoard('teamLeaderboardVisible', false));
    onMove('party_show_final', () => showBoard('finalScreenVisible', true));
    onMove('party_hide_final', () => showBoard('finalScreenVisible', false));
  };
}
