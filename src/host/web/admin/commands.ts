/*
 * Builds the actions behind the panel's buttons, all closed over one panel, one connection and a
 * redraw callback. An action that could cost points or answers asks for confirmation first, then
 * sends a message to the server. Local fields are changed through one helper that assigns them and
 * redraws at once, in several actions only after `send` returned a truthy value. The game state is
 * read from the panel at the time of each press, not when the actions are created.
 */
import { quizProgress } from '../../../games/quiz/common/progress.ts';
import { kindOf } from '../../../games/quiz/common/question-kinds.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { inPhonePanel } from '../../../ui/web/host-frame.ts';
import { memory } from '../../../ui/web/memory.ts';
import type { VolumeBar } from '../../../ui/web/volume-bar.ts';
import type { Panel, Section } from './panel.ts';
import { isLastQuestion, placeIn } from './quiz-list.ts';

export type Commands = ReturnType<typeof createCommands>;

const RESET = `⚠️ Czy na pewno chcesz zresetować grę?

Wyzerowanie punktów, nicków i drużyn. Wszyscy gracze będą musieli ponownie się zalogować.`;
const END = `⛔ Koniec gry?

Wyłączy muzykę, zatrzyma tunel LTE i rozłączy wszystkie telefony graczy. Gracze będą musieli ponownie wejść do gry.`;
const LOAD = 'Quiz trwa. Załadować inny? Punkty wszystkich graczy zaczną się od zera.';
const TEAMS =
  'Quiz trwa. Włączyć drużyny? Punkty drużyn zaczną się od zera, a każdy wybierze drużynę od nowa.';
const NEW_TEAMS =
  'Drużyny już są. Ustawić je od nowa? Ich punkty zaczną się od zera, a każdy wybierze drużynę od nowa.';
const LEAVE = 'Trwa pytanie. Na pewno je zakończyć?';
const AGAIN = 'Zadać to pytanie jeszcze raz? Kto już na nie odpowiedział, nie odpowie ponownie.';
const ROUND_AGAIN = 'Zacząć tę rundę od nowa? Oddane głosy i strzały przepadną.';

/** Polecenia panelu. Panel zmienia u siebie coś z góry tylko wtedy, gdy polecenie naprawdę wyszło. */
export function createCommands(
  panel: Panel,
  connection: Connection,
  volumeBar: () => VolumeBar | undefined,
  redraw: () => void,
) {
  const { send } = connection;
  // This is a function because each server update puts a new object in `currentGameState`; a
  // constant would keep the state from creation time. Before the first update it gives an empty
  // object.
  const game = () => panel.currentGameState ?? {};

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

  // An undefined `file` falls back to the choice in the list, which serves both the load button
  // and the reload step. The old error text is cleared only once the request has gone out.
  function loadQuiz(file = panel.chosenFile) {
    if (!file) return alert('Wybierz plik!');
    if (quizProgress(game()).pointsAtStake && !confirm(LOAD)) return;
    if (send('admin_load_quiz', file)) change({ quizError: '' });
  }

  /** Lista i narzędzia stoją tuż obok trwającego pytania, a dotknięte zabrałyby mu odpowiedzi. */
  function mayLeaveQuestion(next?: number): boolean {
    const { activeQuestionIndex, activeQuestion, answeredCount = 0 } = game();
    // Asking the active question again has its own rules: with `answeredCount` 0 it goes ahead
    // silently, with 3 it needs a yes. A kind that asks for a game needs a yes whatever the count.
    if (next === activeQuestionIndex) {
      if (kindOf(activeQuestion?.type)?.asksFor === 'game') return confirm(ROUND_AGAIN);
      return answeredCount === 0 || confirm(AGAIN);
    }
    return quizProgress(game()).stage !== 'asking' || confirm(LEAVE);
  }

  const startQuestion = (index: number) => send('admin_start_question', index);
  const chooseQuestion = (index: number) => mayLeaveQuestion(index) && startQuestion(index);

  function startGame() {
    if (game().questions?.length) chooseQuestion(0);
    else alert('Najpierw załaduj quiz i wybierz „Ekran Start”.');
  }

  function showPodium() {
    send('admin_show_podium');
    change({ podiumClosed: false });
  }

  // Asks nothing itself. The desk of a running question wraps this call in its own check for
  // players who are still thinking.
  function nextQuestion() {
    if (isLastQuestion(game())) showPodium();
    else startQuestion(placeIn(game()) + 1);
  }

  /** Ranking idzie na telewizor także wtedy, gdy na panelu się zwija. */
  function showRankingPopup() {
    if (send('admin_show_leaderboard')) change({ inlineRankingOpen: !panel.inlineRankingOpen });
  }

  function toggleIntroMusic() {
    // Intro music gets 70% of the bar's level. Without a volume bar the level is 0.8, so `percent`
    // is 80 and 56 is sent.
    const percent = Math.round((volumeBar()?.getVolume() ?? 0.8) * 100);
    const sent = panel.introMusicActive
      ? send('admin_stop_music')
      : send('admin_play_intro_music', { volume: Math.round(0.7 * percent) });
    if (sent) change({ introMusicActive: !panel.introMusicActive });
  }

  function setImagesOnPhones(on: boolean) {
    // The comparison comes first, so choosing the setting that is already active sends nothing.
    if (on !== panel.imagesOnPhonesEnabled && send('admin_toggle_send_images_to_phones', on)) {
      change({ imagesOnPhonesEnabled: on });
    }
  }

  function activateTeamMode(first: string, second: string) {
    const names = { teamA: first.trim(), teamB: second.trim() };
    if (!connection.connected) {
      alert('Błąd: Brak połączenia z serwerem! Odśwież stronę.');
    } else if (names.teamA && names.teamB) {
      // With teams already set the question is asked even when no points are at stake. Otherwise
      // it depends on `pointsAtStake`, and a falsy result skips the confirmation.
      const question = game().teamBattleMode ? NEW_TEAMS : quizProgress(game()).pointsAtStake && TEAMS;
      if (!question || confirm(question)) send('admin_set_teams', names);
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
    startGame,
    chooseQuestion,
    // Without an index the check takes the pause as leaving the question, not as a move to a
    // particular one.
    pause: () => mayLeaveQuestion() && send('admin_idle'),
    choosePodium: () => mayLeaveQuestion() && showPodium(),
    nextQuestion,
    showRankingPopup,
    showThanks: () => send('admin_show_thanks'),
    toggleIntroMusic,
    setImagesOnPhones,
    activateTeamMode,
    resetGame: () => confirm(RESET) && send('admin_reset_game'),
    endGame: () => confirm(END) && send('admin_end_game_session'),
  };
}
