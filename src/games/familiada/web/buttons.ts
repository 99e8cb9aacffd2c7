/*
 * Ties the two-button screen to the two games that can use it, Familiada and Party Quiz. Server
 * events set the names, the colours and the lock, and a press goes back as team 1 for left or 2
 * for right, with the round it concerns. While `inParty` is true, `familiada_state` still updates
 * names and colours but leaves the lock to Party Quiz.
 */
import { memory } from '../../../ui/web/memory.ts';
import { createTap } from '../../../ui/web/tap.ts';
import { openBuzzers, type Side } from './buzzers/buzzers.ts';
import '../../party-quiz/common/events.ts';
import type { TeamNames } from '../common/events.ts';

const SWAP_KEY = 'tramvela_familiada_buttons_color_swap';
const PARTY_BUZZER_KINDS = ['FAMILIADA', 'LETTER', 'FAST_LIST'];

/** Przyciskami rządzi teraz Party Quiz. */
let inParty = false;

const buzzers = openBuzzers({
  createPress: (connection, round, options) =>
    createTap(
      connection,
      'familiada_button_press',
      (side: Side) => ({ team: side === 'left' ? 1 : 2, about: round() }),
      options,
    ),
});
const { connection, setButtonsEnabled } = buzzers;

const setTeamLabels = ({ team1, team2 }: TeamNames) => buzzers.setTeamLabels(team1, team2);

function applyColorSwap(swapped: boolean) {
  memory.write(SWAP_KEY, swapped ? '1' : '0');
  buzzers.applyColorSwap(swapped);
}

// The remembered value goes straight to the screen, as there is no need to write it back.
buzzers.applyColorSwap(memory.read(SWAP_KEY) === '1');

connection.onConnect(() => {
  connection.send('register_familiada', { role: 'buttons' });
  connection.send('familiada_request_team_names');
  connection.send('familiada_request_state');
});
connection.onLost(() => setButtonsEnabled(false));

connection.on('familiada_state', (state) => {
  setTeamLabels(state);
  applyColorSwap(state.colorSidesSwapped);
  if (!inParty) setButtonsEnabled(state.questionActive && !state.buttonUsedThisRound, state.buzzerSerial);
});
// When Party Quiz lets go, the Familiada state is requested anew, because those that came
// meanwhile did not touch the lock. `inParty` is already false when the answer arrives.
connection.on('party_state', ({ active, activePartyQuestionType, buttonUsedThisRound, buzzerSerial }) => {
  inParty = active;
  if (active)
    setButtonsEnabled(
      PARTY_BUZZER_KINDS.includes(activePartyQuestionType ?? '') && !buttonUsedThisRound,
      buzzerSerial,
    );
  else connection.send('familiada_request_state');
});
// A new round unlocks with its own serial; the final and a full reset lock. Other kinds change
// only the labels.
connection.on('board_update', (update) => {
  if (update.type !== 'SHOW_FINAL') setTeamLabels(update);
  if (update.type === 'NEW_ROUND') setButtonsEnabled(true, update.buzzerSerial);
  if (update.type === 'SHOW_FINAL' || update.type === 'FULL_RESET') setButtonsEnabled(false);
});
connection.on('familiada_button_flash', ({ team }) => buzzers.showFlash(team === 1 ? 'left' : 'right'));
connection.on('familiada_team_names', setTeamLabels);
connection.on('familiada_color_sides_swap', ({ swapped }) => applyColorSwap(swapped));
