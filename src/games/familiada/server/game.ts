/*
 * Holds the state of one game in closure variables: team names, scores, the picture on the board,
 * the buzzer lock and the asked questions. State is changed before it is emitted, since the
 * payloads are built from it. Changes to a round run through `updateBoard`, which applies them to
 * the open round, sends them to the `familiada` room and refreshes the panels; changed totals go
 * through `setScores`. `openQuestion` must come first for `press`, `closeQuestion` and
 * `resetButtons` to have a question to act on.
 */
import { join } from 'node:path';
import { readRecord } from '../../../core/common/read.ts';
import type { Lights } from '../../../core/server/lights.ts';
import type { Frame } from '../../../core/server/room.ts';
import { readJson, writeJson } from '../../../core/server/storage/json-file.ts';
import { shownQuestion } from '../common/bank.ts';
import type {
  BoardChange,
  BoardPicture,
  FamiliadaPanelPayload,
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

export const PANELS = 'familiada_panels';

/** Stan jednej gry i jego zmiany; każda od razu trafia do pokoju `familiada`. */
export function createGame({ io, places }: Frame, lights: Lights, silence: () => void) {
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
  let isFresh = true;

  // A settled question still counts as open here, because the board keeps showing it; `tellPanels`
  // leaves it out of what the panels get.
  const open = () => (picture?.shows === 'round' ? picture : undefined);

  function tellPanels() {
    const question = open();
    const payload: FamiliadaPanelPayload = {
      open: question?.settled ? undefined : question,
      isOver: picture?.shows === 'final',
      awarded: scores.award?.team,
      asked: [...asked],
    };
    io.to(PANELS).emit('familiada_panel', payload);
  }

  function updateBoard(change: BoardChange) {
    const update = { ...change, ...names };
    const question = open();
    const board = changed({ round: question?.round, roundAwarded: scores.award !== undefined }, update);
    if (question && board.round) question.round = board.round;
    room().emit('board_update', update);
    tellPanels();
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
    tellPanels();
  }

  function startRound({ golden, index }: OpenQuestion, settled = false) {
    picture = { shows: 'round', golden, index, round: newRound(shownQuestion(held)), settled };
    buttonUsedThisRound = false;
    // A new serial makes presses meant for the earlier round stale: after the step from 4 to 5, a
    // press sent with 4 is refused by `press`.
    buzzerSerial++;
    updateBoard({ type: 'NEW_ROUND', data: held, buzzerSerial });
  }

  function playSound(name: string) {
    if (name === 'intro') silence();
    room().emit('play_sound_event', name);
    if (name === 'jingle') lights.flash('familiada', 'jingle');
  }

  // False once the final is shown. Before that, a round on the board is enough, and so are points
  // without one: a title at 40:0 counts, at 0:0 it doesn't.
  const isPlayed = () =>
    picture?.shows !== 'final' && (open() !== undefined || scores.t1 > 0 || scores.t2 > 0);

  return {
    names: () => names,
    swapped: () => swapped,
    picture: () => picture,
    scoresPayload,
    /** Aż do finału. */
    isPlayed,
    isUnderWay: () => isPlayed() || picture?.shows === 'final',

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
      };
    },

    openQuestion(stored: unknown, where: OpenQuestion) {
      isFresh = false;
      held = stored;
      // Copying only the totals drops the previous award. This has to precede `startRound`, which
      // tells the panels who holds the award.
      scores = { t1: scores.t1, t2: scores.t2 };
      startRound(where);
    },

    resetButtons() {
      buttonUsedThisRound = false;
      const question = open();
      if (!question) return;
      startRound(question, question.settled);
      // Nowa runda zdejmuje stronom znak przyznania, a to przyznanie nadal stoi.
      if (scores.award) setScores(scores);
    },

    // A press counts once per serial and only with a round open. Leaving out `about` means the
    // current serial, so a sender that doesn't know it is still accepted.
    press(team: Team, about: unknown = buzzerSerial) {
      if (!open() || buttonUsedThisRound || about !== buzzerSerial) return false;
      buttonUsedThisRound = true;
      room().emit('familiada_button_flash', { team });
      lights.flash('familiada', shownColor(team, swapped));
      return true;
    },

    reveal: (index: number) => updateBoard({ type: 'REVEAL', index }),
    markError: (team: number, count: number) => updateBoard({ type: 'ERROR', team, count }),

    /** `give` mówi, czego chce prowadzący: drugi, który stuknął to samo, cofnąłby punkty pierwszemu. */
    award(team: Team, points: number, withSound: boolean, give = scores.award?.team !== team) {
      const next = withAward(scores, team, points);
      // Stops when the wish is already met: if team 1 holds the award and `give` is true, both
      // sides are true and nothing changes. A `give` left out is the opposite of the present
      // state, which makes the call a toggle.
      if (next === scores || give === (scores.award?.team === team)) return;
      if (next.award && withSound) room().emit('play_sound_event', 'win_round');
      setScores(next);
    },

    playSound,

    /** Na tablicy stoi dalej, dopóki nie przyjdzie następne. */
    closeQuestion(text: unknown) {
      const question = open();
      // The text identifies the question, so a late close for another one, or a second close of
      // this one, returns false without a jingle.
      if (!question || question.settled || question.round.question.question !== text) return false;
      question.settled = true;
      if (!question.golden) asked.add(text);
      playSound('jingle');
      tellPanels();
      return true;
    },

    /** Po awarii programu zadane pytania pamiętają już tylko otwarte piloty. */
    greetPanel(known: readonly string[]) {
      // Lists from panels are taken in only until a question is opened or the screen is reset;
      // after that, a panel still holding the previous game's list could bring back cleared
      // entries.
      for (const text of isFresh ? known : []) asked.add(text);
      tellPanels();
    },

    showFinal() {
      silence();
      picture = { shows: 'final', scores: { t1: scores.t1, t2: scores.t2, ...names } };
      room().emit('board_update', { type: 'SHOW_FINAL', scores: picture.scores });
      tellPanels();
    },

    /** Tablica odświeżona w nowej grze nie może wrócić do finału poprzedniej. */
    forgetEnding() {
      if (open()) return;
      picture = undefined;
      tellPanels();
    },

    resetScores: () => setScores(NO_SCORES),

    resetScreen() {
      isFresh = false;
      // Set before the two calls below, as both send the panels a payload built from `picture` and
      // `asked`.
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

    toggleColorSides(wanted = !swapped) {
      swapped = wanted;
      // Not awaited: the swap applies at once, and a failed write is only logged, so the choice
      // would not survive a restart.
      writeJson(prefsFile, { colorSidesSwapped: swapped }).catch((error: Error) =>
        console.warn('⚠️ Familiada screen prefs zapis:', error.message),
      );
      room().emit('familiada_color_sides_swap', { swapped });
    },
  };
}
