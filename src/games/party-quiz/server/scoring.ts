/*
 * Registers the commands that change points, team names, sides and score resets in Party. The
 * award commands look up the running question, work out its worth on the server and go through
 * give(), which changes the shared state, plays a sound and sends both states. The other commands
 * change the state directly and end in sendScores(). A command with an unknown team, or an award
 * with no fitting question running, changes nothing.
 */
import { readFlag, readNumber, readRecord, readText } from '../../../core/common/read.ts';
import type { PageConnection } from '../../../core/server/hub.ts';
import { addPoints, award, holdsAward, toggleOpenAward } from '../common/awards.ts';
import { fastItems } from '../common/party-file.ts';
import { finite } from '../common/screen-prefs.ts';
import { familiadaRound, PARTY_NAMES, type PartyAward, readTeam } from '../common/state.ts';
import type { PartyGame } from './party-game.ts';

const LONGEST_NAME = 40;
const TOLD = { given: 'przyznano', moved: 'przeniesiono', undone: 'cofnięto' };

/** Wszystko, czym prowadzący zmienia wyniki i drużyny. */
export function scoringCommands(game: PartyGame, { onHost, onMove }: PageConnection): void {
  const { state, running, worth, broadcastPartyState } = game;
  const { io } = game.frame;

  // One path for giving, moving and taking back points; the outcome word picks both the log text
  // and the sound.
  function give(
    kind: PartyAward['kind'],
    to: { team?: unknown; give?: unknown },
    points: number,
    item?: { fastListItemIndex: number },
  ) {
    const team = readTeam(to.team);
    if (!team) return;
    const wanted = { kind, team, points, ...item };
    // Open questions keep a mark per team in openAwarded, so both teams can hold points at once;
    // other awards go through award().
    const isOpen = kind === 'standard_points' && running('OPEN') !== null;
    // The panel sends the result it wants, not a toggle. If give is true and the team already
    // holds the award, a repeated tap stops here instead of taking the points back.
    if (to.give === (isOpen ? state.openAwarded[team] : holdsAward(state, wanted))) return;
    const outcome = isOpen
      ? toggleOpenAward(state, team, points, Date.now())
      : award(state, wanted, Date.now());
    const { blue, red } = state.teams;
    console.log(
      `🎉 Party Quiz: ${TOLD[outcome]} punkty (${state.teams[team].name}), ${blue.score}:${red.score}`,
    );
    if (kind === 'fam_pot') io.emit('party_fam_sound', outcome === 'undone' ? 'bad' : 'win_round');
    else io.emit('party_quiz_sound', outcome === 'undone' ? 'wrong_answer' : 'correct_answer');
    game.sendBothStates();
  }

  onHost('party_award_points', (to) => {
    const question = running();
    if (question) give('standard_points', to, worth(question));
  });
  onHost('party_award_letter', (to) => {
    const question = running('LETTER');
    if (question) give('letter_hit', to, worth(question));
  });
  onHost('party_award_fast_list', (to) => {
    const question = running('FAST_LIST');
    // An index of 2.7 becomes 2, and without a usable one the current item counts. An index
    // outside the list finds no item, so nothing is awarded.
    const fastListItemIndex = Math.floor(finite(to.itemIndex) ?? state.fastListIndex);
    if (question && fastItems(question)[fastListItemIndex])
      give('fast_list_hit', to, worth(question), { fastListItemIndex });
  });
  onHost('party_familiada_award_pot', (to) => {
    const question = running('FAMILIADA');
    if (question) give('fam_pot', to, familiadaRound(state, question).pot);
  });

  onHost('party_adjust_score', ({ team: sent, delta }) => {
    const team = readTeam(sent);
    if (!team) return;
    addPoints(state, team, readNumber(delta) ?? 0, Date.now());
    sendScores();
  });
  onHost('party_set_team_name', ({ team: sent, name }) => {
    const team = readTeam(sent);
    if (!team) return;
    // A name that is blank after trimming falls back to the team's default.
    state.teams[team].name = readText(name)?.trim().slice(0, LONGEST_NAME) || PARTY_NAMES[team];
    sendScores();
  });
  onMove('party_swap_teams', (sides) => {
    // Without an explicit side the command flips the current one.
    state.swapped = readFlag(readRecord(sides)?.swapped) ?? !state.swapped;
    sendScores();
  });
  onHost('party_reset_scores', (sent) => {
    state.teams.blue.score = 0;
    state.teams.red.score = 0;
    // The undoable award goes together with the scores it belonged to.
    state.revertibleAward = null;
    if (readRecord(sent)?.newGame === true) {
      state.askedIndices = [];
      state.finalScreenVisible = false;
    }
    sendScores();
  });

  /** Tablicę wyników telewizor rysuje ze stanu quizu. */
  function sendScores() {
    if (game.isOn() && state.teamLeaderboardVisible) game.sendBothStates();
    else broadcastPartyState();
  }
}
