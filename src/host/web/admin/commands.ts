import { isQuestionScene } from '../../../games/quiz/common/state.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { inPhonePanel } from '../../../ui/web/host-frame.ts';
import { memory } from '../../../ui/web/memory.ts';
import type { VolumeBar } from '../../../ui/web/volume-bar.ts';
import { codeOnTv, isMidGame } from './game-state.ts';
import type { Panel, Section } from './panel.ts';
import { isLastQuestion, loadedQuiz, startedQuestion } from './quiz-list.ts';

export type Commands = ReturnType<typeof createCommands>;

const RESET = `⚠️ Czy na pewno chcesz zresetować grę?

Wyzerowanie punktów, nicków i drużyn. Wszyscy gracze będą musieli ponownie się zalogować.`;
const END = `⛔ Koniec gry?

Wyłączy muzykę, zatrzyma tunel LTE i rozłączy wszystkie telefony graczy. Gracze będą musieli ponownie wejść do gry.`;
const LOAD = 'Quiz trwa. Załadować inny? Punkty wszystkich graczy zaczną się od zera.';
const TEAMS =
  'Quiz trwa. Włączyć drużyny? Punkty drużyn zaczną się od zera, a każdy wybierze drużynę od nowa.';
const TEAMS_BUSY_MS = 500;

/** Polecenia panelu. Panel zmienia u siebie coś z góry tylko wtedy, gdy polecenie naprawdę wyszło. */
export function createCommands(
  panel: Panel,
  connection: Connection,
  volumeBar: () => VolumeBar | undefined,
  redraw: () => void,
) {
  const { send } = connection;
  let isActivatingTeamMode = false;

  function change(fields: Partial<Panel>) {
    Object.assign(panel, fields);
    redraw();
  }

  function show(section: Section) {
    memory.write('adminActiveSection', section);
    change({ section });
    scrollTo(0, 0);
  }

  function goToRozgrywka() {
    show('rozgrywka');
    if (!inPhonePanel) send('screen_switch', { mode: 'quiz', keep: true });
    const bar = volumeBar();
    if (bar) send('games_volume', { volume: bar.getVolume() });
  }

  function loadQuiz() {
    if (panel.chosenFile) {
      if (isMidGame(panel.currentGameState) && !confirm(LOAD)) return;
      if (send('admin_load_quiz', panel.chosenFile)) change({ quizError: '' });
    } else {
      alert('Wybierz plik!');
    }
  }

  function startQuestion(index: number) {
    if (send('admin_start_question', index)) {
      change({ quiz: startedQuestion(panel.quiz, index), questionControlOpen: true, podiumOpen: false });
    }
  }

  /** Lista i narzędzia stoją tuż obok trwającego pytania, a dotknięte zabrałyby mu odpowiedzi. */
  function mayLeaveQuestion(next?: number): boolean {
    const { type, showCorrect, activeQuestionIndex } = panel.currentGameState ?? {};
    const isOpen = type === 'GAME' && !showCorrect;
    const isAgain = isQuestionScene(type) && next === activeQuestionIndex;
    return !(isOpen || isAgain) || confirm('Trwa pytanie. Na pewno je zakończyć?');
  }

  function startGame() {
    if (panel.quiz.questions.length) startQuestion(0);
    else alert('Najpierw załaduj quiz i wybierz „Ekran Start”.');
  }

  function showPodium() {
    send('admin_show_podium');
    send('admin_podium_step', 0);
  }

  function nextQuestion() {
    if (isLastQuestion(panel.quiz)) showPodium();
    else startQuestion(panel.quiz.currentQuestionIndex + 1);
  }

  /** Ranking idzie na telewizor także wtedy, gdy na panelu się zwija. */
  function showRankingPopup() {
    if (send('admin_show_leaderboard')) change({ inlineRankingOpen: !panel.inlineRankingOpen });
  }

  function showThanks() {
    if (send('admin_show_thanks')) change({ podiumOpen: false });
  }

  function toggleIntroMusic() {
    const percent = Math.round((volumeBar()?.getVolume() ?? 0.8) * 100);
    const sent = panel.introMusicActive
      ? send('admin_stop_music')
      : send('admin_play_intro_music', { volume: Math.round(0.7 * percent) });
    if (sent) change({ introMusicActive: !panel.introMusicActive });
  }

  /** Serwer zna tylko przełączenie, więc drugi raz ta sama strona nic nie wysyła. */
  function setImagesOnPhones(on: boolean) {
    if (on !== panel.imagesOnPhonesEnabled && send('admin_toggle_send_images_to_phones')) {
      change({ imagesOnPhonesEnabled: on });
    }
  }

  function activateTeamMode(first: string, second: string) {
    if (isActivatingTeamMode) return;
    const names = { teamA: first.trim(), teamB: second.trim() };
    if (!connection.connected) {
      alert('Błąd: Brak połączenia z serwerem! Odśwież stronę.');
    } else if (names.teamA && names.teamB) {
      if (isMidGame(panel.currentGameState) && !confirm(TEAMS)) return;
      isActivatingTeamMode = true;
      send('admin_set_teams', names);
      setTimeout(() => {
        isActivatingTeamMode = false;
      }, TEAMS_BUSY_MS);
    } else {
      alert('Proszę wprowadzić nazwy obu drużyn!');
    }
  }

  return {
    send,
    change,
    goToRozgrywka,
    goToAdmin: () => show('admin'),
    loadQuiz,
    quizLoaded: (name: string, questions: Panel['quiz']['questions']) =>
      change({ quiz: loadedQuiz(name, questions), questionControlOpen: false, quizError: '' }),
    startGame,
    chooseQuestion: (index: number) => mayLeaveQuestion(index) && startQuestion(index),
    pause: () => mayLeaveQuestion() && send('admin_idle'),
    choosePodium: () => mayLeaveQuestion() && showPodium(),
    nextQuestion,
    showRankingPopup,
    showThanks,
    toggleIntroMusic,
    setImagesOnPhones,
    activateTeamMode,
    resetGame() {
      if (!confirm(RESET) || !send('admin_reset_game')) return;
      // Teraz dołącza nowa sala.
      if (!codeOnTv(panel)) send('tv_qr_toggle', { key: 'local' });
      // Przycisk leży na samym dole, a następny krok u góry.
      scrollTo(0, 0);
    },
    endGame: () => confirm(END) && send('admin_end_game_session'),
  };
}
