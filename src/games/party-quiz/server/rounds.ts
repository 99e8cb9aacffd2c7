/*
 * Handles the steps inside a question: fast list items, letters and estimates, the familiada board
 * and ships. A command first checks that its kind of question is running, or at least that Party
 * is on, then changes the shared state and sends it out. Moving to a new item or letter also
 * reopens the buzzers, so presses meant for the old one no longer count. Sounds go out as separate
 * events beside the state.
 */
import { readNumber, readRecord } from '../../../core/common/read.ts';
import type { PageConnection } from '../../../core/server/hub.ts';
import { cellKey, cellName, readCell, shipAt } from '../../../ui/common/ships-board.ts';
import { addPoints, closeWithoutAward, setSettled } from '../common/awards.ts';
import { boardAnswers, fastItems } from '../common/party-file.ts';
import { finite } from '../common/screen-prefs.ts';
import { longerFastItems } from '../common/side-lists.ts';
import { otherTeam, readTeam } from '../common/state.ts';
import type { PartyGame } from './party-game.ts';

const JINGLE_SCORES_MS = 12_000;

/** Pytania, które mają swoje kroki. Polecenie dla innego rodzaju niż ten, który trwa, przepada. */
export function roundCommands(game: PartyGame, connection: PageConnection): void {
  for (const commands of [fastList, letterAndEstimate, familiadaBoard, ships]) commands(game, connection);
}

function fastList(
  { state, running, files, frame: { io }, openBuzzers, sendBothStates }: PartyGame,
  { onHost, onMove }: PageConnection,
) {
  // Index, hidden answer and buzzers change together; a step that skipped one would show the next
  // answer early or leave the button taken.
  function moveTo(index: number) {
    state.fastListIndex = index;
    state.fastListShowAnswer = false;
    openBuzzers();
  }

  onMove('party_fast_list_next', () => {
    const question = running('FAST_LIST');
    if (!question) return;
    // A function because the list may grow between the two calls. With two items at index 1, 1 < 1
    // is false; once a side list supplies a third, 1 < 2 is true and the step goes to index 2.
    const hasNext = () => state.fastListIndex < fastItems(question).length - 1;
    // A longer version is looked up just at the end of the list, and is written into the question
    // being played, so later steps use it too.
    if (!hasNext())
      question.fastListItems = longerFastItems(question, files.sideLists()) ?? question.fastListItems;
    if (hasNext()) {
      moveTo(state.fastListIndex + 1);
      io.emit('party_quiz_sound', 'question_open');
    } else {
      // Past the last item the question counts as done, though no award is made here; points were
      // given item by item.
      closeWithoutAward(state);
      console.log('🏁 Party Quiz: koniec szybkiej listy');
    }
    sendBothStates();
  });
  onHost('party_fast_list_goto', ({ index }) => {
    const question = running('FAST_LIST');
    // 1.7 becomes 1, and a missing index becomes -1, which matches no item.
    const target = Math.floor(readNumber(index) ?? -1);
    // Going to the current item is ignored, as it would hide the answer and reopen the buzzers.
    if (!question || !fastItems(question)[target] || target === state.fastListIndex) return;
    moveTo(target);
    sendBothStates();
  });
  onMove('party_fast_list_show_answer', () => {
    if (!running('FAST_LIST')) return;
    state.fastListShowAnswer = true;
    io.emit('party_quiz_sound', 'stats_show');
    sendBothStates();
  });
}

function letterAndEstimate(
  { state, running, drawLetter, openBuzzers, sendBothStates }: PartyGame,
  { onHost, onMove }: PageConnection,
) {
  onMove('party_next_letter', () => {
    if (!running('LETTER')) return;
    drawLetter();
    // Trafienie na nowej literze to nowe punkty, a nie cofnięcie poprzednich.
    state.revertibleAward = null;
    openBuzzers();
    sendBothStates();
  });
  onHost('party_estimation_submit', (sent) => {
    const value = finite(sent.value);
    // Compared with undefined so that an estimate of 0 is accepted.
    if (value === undefined || !running('ESTIMATION')) return;
    state.estimationAnswer = { value };
    sendBothStates();
  });
}

function familiadaBoard(game: PartyGame, { onHost, onMove }: PageConnection) {
  const { state, running, isOn, sendBothStates } = game;
  const { io } = game.frame;

  // Serves both the reveal and the select event. An answer already uncovered is skipped, so its
  // sound doesn't play twice.
  function partyFamiliadaRevealImpl({ index }: { index?: unknown }) {
    const question = running('FAMILIADA');
    if (
      !question ||
      typeof index !== 'number' ||
      !boardAnswers(question)[index] ||
      state.familiada.revealed[index]
    )
      return;
    state.familiada.revealed[index] = true;
    io.emit('party_fam_sound', 'correct');
    sendBothStates();
  }

  onHost('party_familiada_reveal', partyFamiliadaRevealImpl);
  onHost('party_familiada_select', partyFamiliadaRevealImpl);
  onHost('party_familiada_error', (error) => {
    const team = readTeam(error.team);
    // Accepts a team or the word center; any other value is dropped before a sound is played.
    if (!running('FAMILIADA') || (!team && error.team !== 'center')) return;
    io.emit('party_fam_sound', 'bad');
    // A cross in the middle just flashes and adds to neither team's errors.
    if (!team) return void io.emit('party_fam_center_x_flash');
    const { errors } = state.familiada;
    // Sets a count between 1 and 3 and never lowers it: with 2 errors, a count of 1 leaves 2 and a
    // count of 5 gives 3. A missing count means 1. Repeating the same command therefore adds
    // nothing.
    errors[team] = Math.max(errors[team], 1, Math.min(3, Math.floor(finite(error.count) ?? 1)));
    sendBothStates();
  });
  onHost('party_familiada_reset_errors', (sent) => {
    if (!isOn()) return;
    const team = readTeam(readRecord(sent)?.team);
    // Without a readable team both sides are cleared.
    state.familiada.errors = team ? { ...state.familiada.errors, [team]: 0 } : { blue: 0, red: 0 };
    sendBothStates();
  });
  onMove('party_fam_jingle', () => {
    const isBoard = running('FAMILIADA') !== null;
    // On a familiada board the jingle waits until the points are awarded; elsewhere it needs just
    // Party to be on.
    if (!isOn() || (isBoard && !state.questionAwarded)) return;
    // An end time and not a flag, so the scores shown for 12 seconds need no second command to go
    // away.
    state.teamScoresFlashUntil = Date.now() + JINGLE_SCORES_MS;
    game.broadcastPartyState();
    io.emit('party_fam_sound', 'jingle');
    if (isBoard) game.lights.flash('party', 'jingle');
  });
}

function ships(
  { state, running, frame: { io }, sendBothStates }: PartyGame,
  { onHost, onMove }: PageConnection,
) {
  // Shots and aiming stop once the question is settled, while showing the ships still works.
  const mayFire = () => running('SHIPS') !== null && !state.questionAwarded;

  function aim(aimRow: number | null, aimCol: number | null) {
    Object.assign(state.ships, { aimRow, aimCol });
    // Sent as a small event of its own, so moving the aim doesn't send the whole state.
    io.emit('party_ships_aim_update', { aimRow, aimCol });
  }

  onHost('party_ships_aim', ({ aimRow, aimCol }) => {
    if (!mayFire()) return;
    // Reads one coordinate: null clears it, a number off the board clears it too, and any other
    // value keeps the present one. Passing it as both row and column lets readCell check it alone;
    // on a board of 6, 5 stays and 6 gives null.
    const line = (sent: unknown, present: number | null) =>
      sent === null || typeof sent === 'number'
        ? (readCell(sent, sent, state.ships.boardSize)?.row ?? null)
        : present;
    aim(line(aimRow, state.ships.aimRow), line(aimCol, state.ships.aimCol));
  });
  onMove('party_ships_shot', ({ row, col }) => {
    const board = state.ships;
    const cell = mayFire() ? readCell(row, col, board.boardSize) : undefined;
    // A cell can be shot once. A repeat leaves before the turn changes, so a double tap doesn't
    // cost the team its move.
    if (!cell || board.shots[cellKey(cell.row, cell.col)]) return;
    const key = cellKey(cell.row, cell.col);
    const ship = shipAt(board.ships, key);
    // Remembered before the turn passes on, because the record, the points and the sound all
    // belong to the team that fired.
    const team = board.currentTeam;
    board.shots[key] = { hit: ship !== undefined, shipSize: ship?.size ?? 0, team };
    // The turn passes after a hit as well as after a miss.
    board.currentTeam = otherTeam(team);
    if (ship) {
      board.hits[team]++;
      addPoints(state, team, board.pointsPerHit, Date.now());
    }
    aim(null, null);
    console.log(
      `⚓ Party Quiz: ${state.teams[team].name}, ${cellName(cell.row, cell.col)}: ${ship ? 'trafiony' : 'pudło'}`,
    );
    io.emit('party_ships_sound', { type: ship ? 'hit' : 'miss', team });
    sendBothStates();
  });
  onHost('party_ships_show', ({ show }) => {
    if (!running('SHIPS')) return;
    state.ships.showAll = Boolean(show);
    sendBothStates();
  });
  onMove('party_ships_switch_team', (sent) => {
    if (!running('SHIPS')) return;
    // A named team gets the turn; without one it goes to the other side.
    state.ships.currentTeam = readTeam(readRecord(sent)?.team) ?? otherTeam(state.ships.currentTeam);
    sendBothStates();
  });
  onMove('party_ships_end', () => {
    if (!running('SHIPS')) return;
    // Marks the question as settled, after which mayFire refuses further shots.
    setSettled(state, true);
    sendBothStates();
  });
}
