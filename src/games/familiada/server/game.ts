import { join } from 'node:path';
import { readRecord } from '../../../core/common/read.ts';
import type { Core } from '../../../core/server/core.ts';
import type { Lights } from '../../../core/server/lights.ts';
import { readJson, writeJson } from '../../../core/server/storage/json-file.ts';
import { shownQuestion } from '../common/bank.ts';
import type {
  BoardChange,
  BoardPicture,
  FamiliadaScoresPayload,
  FamiliadaStatePayload,
  OpenQuestion,
  TeamNames,
} from '../common/events.ts';
import {
  changed,
  DEFAULT_NAMES,
  NO_SCORES,
  newRound,
  type Scores,
  shownColor,
  type Team,
  withAward,
} from '../common/round.ts';

export type FamiliadaGame = ReturnType<typeof createGame>;

/** Stan jednej gry i jego zmiany; każda od razu trafia do pokoju `familiada`. */
export function createGame({ io, places }: Core, lights: Lights) {
  const room = () => io.to('familiada');
  const prefsFile = join(places.dataDir, 'familiada-screen-prefs.json');

  let names: TeamNames = DEFAULT_NAMES;
  let scores = NO_SCORES;
  let swapped = readRecord(readJson(prefsFile))?.colorSidesSwapped === true;
  let picture: BoardPicture | undefined;
  /** Otwarte pytanie tak, jak leżało w banku: bank może się pod nim zmienić. */
  let held: unknown;
  let buttonUsedThisRound = false;
  let buzzerSerial = 0;
  const asked = new Set<string>();

  const open = () => (picture?.shows === 'round' ? picture : undefined);

  function updateBoard(change: BoardChange) {
    const update = { ...change, ...names };
    const question = open();
    const board = changed({ round: question?.round, roundAwarded: scores.award !== undefined }, update);
    if (question && board.round) question.round = board.round;
    room().emit('board_update', update);
  }

  const scoresPayload = (): FamiliadaScoresPayload => ({
    t1: scores.t1,
    t2: scores.t2,
    roundAwarded: scores.award !== undefined,
    ...names,
  });

  function setScores(next: Scores) {
    scores = next;
    room().emit('update_scores', scoresPayload());
  }

  function startRound({ golden, index }: OpenQuestion) {
    picture = { shows: 'round', golden, index, round: newRound(shownQuestion(held)), settled: false };
    buttonUsedThisRound = false;
    buzzerSerial++;
    updateBoard({ type: 'NEW_ROUND', data: held, buzzerSerial });
  }

  return {
    names: () => names,
    swapped: () => swapped,
    picture: () => picture,
    scoresPayload,
    isUnderWay: () =>
      picture?.shows === 'round' || picture?.shows === 'final' || scores.t1 > 0 || scores.t2 > 0,

    statePayload(): FamiliadaStatePayload {
      const question = open();
      return {
        ...scoresPayload(),
        questionActive: question !== undefined,
        buttonUsedThisRound,
        buzzerSerial,
        currentQuestionIndex: question && !question.golden ? question.index : null,
        currentGoldenIndex: question?.golden ? question.index : null,
        colorSidesSwapped: swapped,
        asked: [...asked],
      };
    },

    openQuestion(stored: unknown, where: OpenQuestion) {
      held = stored;
      scores = { t1: scores.t1, t2: scores.t2 };
      startRound(where);
    },

    resetButtons() {
      buttonUsedThisRound = false;
      const question = open();
      if (!question) return;
      startRound(question);
      // Nowa runda zdejmuje stronom znak przyznania, a to przyznanie nadal stoi.
      if (scores.award) setScores(scores);
    },

    press(team: Team, about: unknown = buzzerSerial) {
      if (!open() || buttonUsedThisRound || about !== buzzerSerial) return false;
      buttonUsedThisRound = true;
      room().emit('familiada_button_flash', { team });
      lights.flash('familiada', shownColor(team, swapped));
      return true;
    },

    reveal: (index: number) => updateBoard({ type: 'REVEAL', index }),
    markError: (team: number, count: number) => updateBoard({ type: 'ERROR', team, count }),

    award(team: Team, points: number, playSound: boolean) {
      const next = withAward(scores, team, points);
      if (next === scores) return;
      if (next.award && playSound) room().emit('play_sound_event', 'win_round');
      setScores(next);
    },

    playSound(name: string) {
      room().emit('play_sound_event', name);
      if (name !== 'jingle') return;
      lights.flash('familiada', 'jingle');
      const question = open();
      if (question) question.settled = scores.award !== undefined;
    },

    /** Odświeżony pilot już do niego nie wraca; na tablicy stoi, dopóki nie przyjdzie następne. */
    closeQuestion(text: unknown) {
      const question = open();
      if (!question || question.round.question.question !== text) return;
      question.settled = true;
      if (!question.golden) asked.add(text);
    },

    showFinal() {
      picture = { shows: 'final', scores: { t1: scores.t1, t2: scores.t2, ...names } };
      room().emit('board_update', { type: 'SHOW_FINAL', scores: picture.scores });
    },

    /** Tablica odświeżona w nowej grze nie może wrócić do finału poprzedniej. */
    forgetEnding() {
      if (!open()) picture = undefined;
    },

    resetScores: () => setScores(NO_SCORES),

    resetScreen() {
      picture = { shows: 'title' };
      asked.clear();
      buttonUsedThisRound = false;
      setScores(NO_SCORES);
      updateBoard({ type: 'FULL_RESET' });
      room().emit('familiada_show_idle_title');
    },

    rename(team1: string, team2: string) {
      names = { team1: team1 || names.team1, team2: team2 || names.team2 };
      room().emit('familiada_team_names', names);
      updateBoard({ type: 'TEAM_NAMES' });
    },

    toggleColorSides() {
      swapped = !swapped;
      writeJson(prefsFile, { colorSidesSwapped: swapped }).catch((error: Error) =>
        console.warn('⚠️ Familiada screen prefs zapis:', error.message),
      );
      room().emit('familiada_color_sides_swap', { swapped });
    },
  };
}
