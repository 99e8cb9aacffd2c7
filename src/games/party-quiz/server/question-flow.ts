import { withoutJson } from '../../../core/common/json.ts';
import { listOf, readText } from '../../../core/common/read.ts';
import type { EventFamily } from '../../../core/server/hub.ts';
import { change, clearQuestion, noVotes, sceneOf } from '../../quiz/common/game.ts';
import { PICK_TYPES } from '../../quiz/common/question-kinds.ts';
import { isQuestionScene } from '../../quiz/common/state.ts';
import { closeWithoutAward } from '../common/awards.ts';
import {
  DEFAULT_POINTS,
  isReadable,
  type PartyQuestion,
  type PartyQuizSession,
} from '../common/party-file.ts';
import { familiadaRound, newPartyRound } from '../common/state.ts';
import type { PartyGame } from './party-game.ts';

/** Głosowania na zdjęcia kończą się razem ze swoim pytaniem i nie mają do czego wrócić. */
const PHOTO_VOTES = ['HNC', 'WYBORCZY'];

const emptySession = (): PartyQuizSession => ({
  meta: { defaultPoints: DEFAULT_POINTS, welcome: null, thanksScreen: null },
  questions: [],
  options: { disableTimePoints: true },
});

const isPosition = (sent: unknown): sent is number => typeof sent === 'number' && sent >= 0;

/** Wczytanie pliku, start i koniec pytania. Pytania Party stoją na liście quizu, bo to on je rysuje. */
export function createQuestionFlow(game: PartyGame): EventFamily {
  const { frame, quiz, files, state, isOn, sendBothStates } = game;
  const { io, gameModes, tv } = frame;
  const shown = quiz.game.state;
  let gameStateQuestionsBeforeGolden: PartyQuestion[] | null = null;

  /** Żadne pytanie Party nie trwa, a dopisane z listy bocznej schodzi z listy quizu. */
  function leaveQuestion() {
    shown.questions = gameStateQuestionsBeforeGolden ?? shown.questions;
    gameStateQuestionsBeforeGolden = null;
    state.currentSideListId = null;
    state.currentSideListIndex = null;
    state.currentIndex = -1;
    state.questionAwarded = false;
    state.revertibleAward = null;
    state.teamLeaderboardVisible = false;
  }

  function clearScreen(next: PartyQuestion | null) {
    quiz.cancelQuestionTimer();
    quiz.closeQuestion(next);
    clearQuestion(quiz.game);
  }

  /** `false`, gdy pliku nie ma albo jest uszkodzony; wszystko zostaje wtedy, jak było. */
  function loadQuiz(name: string): boolean {
    const loaded = files.loadPartyQuestions(name);
    if (!isReadable(loaded)) return false;
    takeScreen();
    clearScreen(null);
    // Znaczniki starego pliku stałyby przy pytaniach, których nikt nie słyszał.
    if (name !== state.activeFile) state.askedIndices = [];
    state.finalScreenVisible = false;
    state.activeFile = name;
    state.loadSerial++;
    state.quiz = loaded;
    gameModes.setGameMode('party', 'party_load_quiz');
    change(quiz.game, {
      questions: loaded.questions,
      quizOptions: { disableTimePoints: true },
      quizTitle: withoutJson(name.replace(/^.*[/\\]/, '')) || 'Tramvela Quiz',
      type: 'INTRO',
      showZarazZaczynamy: false,
      showPlayersWithQR: false,
    });
    console.log(`🎉 Party Quiz: wczytano ${name} (${loaded.questions.length} pytań)`);
    sendBothStates();
    return true;
  }

  function startOwnKind(question: PartyQuestion, index: number) {
    clearScreen(question);
    change(quiz.game, {
      type: 'GAME',
      showPlayersWithQR: false,
      showZarazZaczynamy: false,
      activeQuestionIndex: index,
      activeQuestion: question,
      stats: noVotes(),
      duration: 0,
    });
    quiz.broadcastStateImmediate();
    if (question.type !== 'FAMILIADA') return;
    const round = familiadaRound(state, question);
    io.emit('party_familiada_round', { index, question: round.question, answers: round.answers });
  }

  function runPartyQuestionCore(question: PartyQuestion, index: number, refuse: (message: string) => void) {
    Object.assign(state, newPartyRound(question));
    state.buzzerSerial++;
    state.currentIndex = index;
    // Inaczej pytanie grałoby pod ekranem końcowym, którego panel nie umie zdjąć.
    state.finalScreenVisible = false;
    // Odłożone wróciłoby na miejsce tego, które prowadzący właśnie wybrał.
    bringBack = undefined;
    gameModes.setGameMode('party', 'runPartyQuestionCore');
    // Od wczytania pliku mógł tu być zwykły quiz z zegarem.
    shown.quizOptions = { disableTimePoints: true };
    if (question.type === 'LETTER') game.drawLetter();
    game.broadcastPartyState();
    try {
      if (question.type === 'FAMILIADA' || question.type === 'FAST_LIST') startOwnKind(question, index);
      else quiz.adminStartQuestionAtIndex(index, 1);
    } catch (error) {
      refuse(`Błąd startu pytania: ${(error as Error).message}`);
    }
    tv.setView('party');
    tv.announce();
    game.syncLight();
  }

  function runPartySideQuestionCore(listId: string, index: number, refuse: (message: string) => void) {
    const question = files.sideLists().find(({ id }) => id === listId)?.questions[index];
    if (!question) return refuse('Brak pytania na liście bocznej Party Quiz.');
    state.quiz ??= emptySession();
    takeScreen();
    gameStateQuestionsBeforeGolden = shown.questions;
    shown.questions = [...state.quiz.questions, question];
    state.currentSideListId = listId;
    state.currentSideListIndex = index;
    runPartyQuestionCore(question, state.quiz.questions.length, refuse);
  }

  /** Obie gry dzielą ekran i telefony, więc pytanie jednej nie może zostać drugiej. */
  function handOverScreen() {
    takeScreen();
    clearScreen(null);
    change(quiz.game, { type: 'INTRO', showZarazZaczynamy: false, showPlayersWithQR: false });
  }

  /** Quiz, któremu Party zabrało ekran; wraca w przerwie po swoim pytaniu. */
  let pausedQuiz: ReturnType<typeof sceneOf> | undefined;

  function takeScreen() {
    leaveQuestion();
    pauseQuiz();
  }

  function pauseQuiz() {
    if ([pausedQuiz?.questions, state.quiz?.questions].includes(shown.questions)) return;
    quiz.settle();
    const scene = sceneOf(quiz.game);
    pausedQuiz = { ...scene, type: isQuestionScene(scene.type) ? 'IDLE' : scene.type };
  }

  function resumeQuiz() {
    const scene = pausedQuiz;
    pausedQuiz = undefined;
    if (!scene || ![scene.questions, state.quiz?.questions].includes(shown.questions)) return;
    // Panel quizu mógł pójść dalej, gdy na telewizorze stało jeszcze Party.
    const wentOn = shown.questions === scene.questions && !['INTRO', 'WAITING'].includes(shown.type);
    change(quiz.game, wentOn ? { quizOptions: scene.quizOptions } : scene);
  }

  /** Oddaje pytanie, które z ekranu zdjął sam kafelek quizu. */
  let bringBack: (() => void) | undefined;

  function setAside() {
    const screen = sceneOf(quiz.game);
    const mainList = gameStateQuestionsBeforeGolden;
    const { currentIndex, currentSideListId, currentSideListIndex, questionAwarded, revertibleAward } = state;
    const place = { currentIndex, currentSideListId, currentSideListIndex, questionAwarded, revertibleAward };
    handOverScreen();
    resumeQuiz();
    if (PHOTO_VOTES.includes(screen.activeQuestion?.type ?? '')) return;
    const { questions } = shown;
    bringBack = () => {
      if (shown.questions !== questions || isQuestionScene(shown.type)) return;
      pauseQuiz();
      gameStateQuestionsBeforeGolden = mainList;
      Object.assign(state, place);
      change(quiz.game, screen);
    };
  }

  gameModes.onChange((next, previous) => {
    if (next === 'party') {
      bringBack?.();
      bringBack = undefined;
    }
    if (next === 'quiz') {
      if (state.currentIndex >= 0) setAside();
      else resumeQuiz();
    }
    if (next === 'party' || previous === 'party') game.broadcastPartyState();
  });
  gameModes.onEnter((mode, changed) => {
    if (mode !== 'party') return;
    if (changed) {
      handOverScreen();
      state.askedIndices = [];
      state.teams.blue.score = 0;
      state.teams.red.score = 0;
      state.finalScreenVisible = false;
    }
    game.broadcastPartyState();
  });

  /** Quiz ma już nową listę: stara lista Party nie może na nią wrócić. */
  function quizTookOver() {
    gameStateQuestionsBeforeGolden = null;
    pausedQuiz = undefined;
    leaveQuestion();
    if (isOn()) game.broadcastPartyState();
  }
  quiz.extend({
    stateFields: () => ({
      pausedQuiz: pausedQuiz
        ? { type: pausedQuiz.type, activeQuestionIndex: pausedQuiz.activeQuestionIndex }
        : null,
    }),
    phoneFields: () => ({ pausedQuiz: undefined }),
    ended() {
      if (pausedQuiz) pausedQuiz.activeQuestionIndex = -1;
    },
    quizLoaded: quizTookOver,
    reset() {
      // Od nowa zaczyna się quiz, a nie pytania, którymi zasłoniło go Party.
      if (pausedQuiz) {
        const { questions, quizTitle, quizOptions } = pausedQuiz;
        change(quiz.game, { questions, quizTitle, quizOptions });
      }
      quizTookOver();
    },
  });

  function showBoard(board: 'teamLeaderboardVisible' | 'finalScreenVisible', visible: boolean) {
    if (!isOn()) return;
    state.teamLeaderboardVisible &&= !visible;
    state[board] = visible;
    if (visible) quiz.cancelQuestionTimer();
    if (state.finalScreenVisible && board === 'finalScreenVisible') io.emit('party_fam_sound', 'outro');
    sendBothStates();
  }

  return ({ socket, onHost }) => {
    const refuse = (message: string) => void socket.emit('party_run_error', { message });

    onHost('party_load_quiz', (sent) => {
      const filename = readText(sent);
      if (filename && !loadQuiz(filename))
        socket.emit('party_load_error', { filename, message: 'Nie udało się wczytać pliku' });
    });
    onHost('party_get_played_file', () => {
      if (state.activeFile && state.quiz)
        socket.emit('party_played_file', { filename: state.activeFile, quiz: state.quiz });
    });
    onHost('party_run_question', (index) => {
      if (!state.quiz) return refuse('Brak wczytanego pliku');
      const question = isPosition(index) && state.quiz.questions[index];
      if (!question) return refuse('Zły indeks pytania');
      takeScreen();
      shown.questions = state.quiz.questions;
      runPartyQuestionCore(question, index, refuse);
    });
    onHost('party_run_side_question', ({ listId, index }) => {
      if (typeof listId !== 'string' || listId === '') refuse('Brak identyfikatora listy bocznej.');
      else if (!isPosition(index)) refuse('Zły indeks pytania na liście bocznej.');
      else runPartySideQuestionCore(listId, index, refuse);
    });
    onHost('party_run_golden_question', (index) => {
      if (isPosition(index)) runPartySideQuestionCore('golden', index, refuse);
      else refuse('Brak pytania w złotej liście Party Quiz.');
    });
    onHost('party_quiz_select_answer', ({ index }) => {
      const question = game.running(...PICK_TYPES);
      const tile = typeof index === 'number' ? index : null;
      if (!question || (tile !== null && listOf(question.answers)[tile] === undefined)) return;
      state.selectedAnswerIndex = tile;
      sendBothStates();
    });
    onHost('party_pass_question', () => {
      if (!state.quiz) return;
      const resultsWereUp = state.teamLeaderboardVisible;
      closeWithoutAward(state);
      console.log('⏭️ Party Quiz: pytanie zamknięte bez punktów');
      io.emit('admin_stop_music');
      if (resultsWereUp) sendBothStates();
      else game.broadcastPartyState();
    });
    onHost('party_end_question', () => {
      leaveQuestion();
      clearScreen(null);
      shown.type = 'WAITING';
      io.emit('admin_stop_music');
      sendBothStates();
      game.syncLight();
    });
    onHost('party_show_team_results', () => showBoard('teamLeaderboardVisible', true));
    onHost('party_hide_team_results', () => showBoard('teamLeaderboardVisible', false));
    onHost('party_show_final', () => showBoard('finalScreenVisible', true));
    onHost('party_hide_final', () => showBoard('finalScreenVisible', false));
  };
}
