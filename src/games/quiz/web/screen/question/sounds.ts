import { showsResults } from '../../../common/state.ts';
import type { Tv, TvState } from '../scene.ts';

/** Każdy wynik brzmi raz, choć stany przychodzą po każdej odpowiedzi. */
let heard = { correct: false, stats: false };

/** `isNew`: tego pytania jeszcze nie było na ekranie. */
export function playQuestionSounds(
  state: TvState,
  tv: Tv,
  before: TvState | undefined,
  isNew: boolean,
): void {
  playSea(state, tv);
  playResults(state, tv);
  if (isNew) openQuestion(state, tv, before);
  else if (songTime(state) !== undefined && songTime(state) !== songTime(before)) {
    tv.sound.stopAllAudio();
    if (songTime(state) !== null) openQuestion(state, tv, before);
  }
}

/**
 * Od kiedy biegnie czas na odgadnięcie utworu, a z nim sam utwór; `null`, gdy telewizor pokazuje co innego.
 * Zmienia się, gdy sala wraca do pytania albo prowadzący zadaje je jeszcze raz.
 */
const songTime = ({ type, activeQuestion, showCorrect, questionStartTime }: TvState = {}) =>
  type === 'GAME' && activeQuestion?.type === 'MUSIC' && !showCorrect ? questionStartTime : undefined;

function playResults({ showStats = false, showCorrect = false }: TvState, tv: Tv) {
  const stats = showStats && !showCorrect;
  if (showCorrect && !heard.correct) announce('correct_answer', tv);
  if (stats && !heard.stats) announce('stats_show', tv);
  heard = { correct: showCorrect, stats: showStats && (heard.stats || stats) };
}

function announce(effect: string, tv: Tv) {
  tv.sound.stopAllAudio();
  tv.sound.playSFX(effect);
}

function openQuestion(state: TvState, tv: Tv, before: TvState | undefined) {
  const question = state.activeQuestion;
  tv.sound.stopAllAudio();
  // Statki mają swoje morze.
  if (state.type !== 'GAME' || question?.type === 'SHIPS') return;
  const results = showsResults(state);
  if (question?.audio) {
    if (question.type === 'MUSIC' || !results) tv.sound.playMusic(question.audio);
  } else if (!results && before?.type !== 'GAME_STATS') {
    tv.sound.playSFX('question_open');
  }
}

function playSea(state: TvState, tv: Tv) {
  if (state.activeQuestion?.type !== 'SHIPS' || tv.party || state.shipsGame?.gameEnded)
    tv.sound.stopShipsBG();
  else tv.sound.startShipsBG();
}
