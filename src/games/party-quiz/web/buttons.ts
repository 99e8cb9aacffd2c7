/*
 * Turns the shared two-sided buzzer page into the Party Quiz one. Presses go out as team messages,
 * and state messages set the labels, colours and whether the buttons work.
 */
import { createTap } from '../../../ui/web/tap.ts';
import { openBuzzers, type Side } from '../../familiada/web/buzzers/buzzers.ts';
import '../common/events.ts';

const buzzers = openBuzzers({
  httpsTriedKey: 'party_https_redirect_tried',
  // Left stands for blue and right for red, the same pairing the flash handler below uses in
  // reverse. A swap of sides goes only through applyColorSwap and does not change this mapping.
  createPress: (connection, round, options) =>
    createTap(
      connection,
      'party_button_press',
      (side: Side) => ({ team: side === 'left' ? 'blue' : 'red', about: round() }),
      options,
    ),
});
const { connection, setButtonsEnabled } = buzzers;

connection.onConnect(() => connection.send('set_game_mode', 'party'));

connection.on('party_state', ({ active, teams, swapped, buttonUsedThisRound, buzzerSerial }) => {
  buzzers.setTeamLabels(teams.blue.name, teams.red.name);
  buzzers.applyColorSwap(swapped);
  setButtonsEnabled(active && !buttonUsedThisRound, buzzerSerial);
});
connection.on('party_button_flash', ({ team }) => buzzers.showFlash(team === 'blue' ? 'left' : 'right'));
connection.on('party_buttons_reset', () => setButtonsEnabled(true));
