import { openBuzzers } from '../../familiada/web/buzzers/buzzers.ts';
import '../common/events.ts';

const buzzers = openBuzzers({
  httpsTriedKey: 'party_https_redirect_tried',
  sendPress: (connection, side, about) =>
    connection.send('party_button_press', { team: side === 'left' ? 'blue' : 'red', about }),
});
const { connection, setButtonsEnabled } = buzzers;

let greeted = false;
let justBack = false;

setButtonsEnabled(true);

connection.onConnect(() => {
  justBack = greeted;
  if (!greeted) connection.send('set_game_mode', 'party');
  greeted = true;
});

connection.on('party_state', ({ active, teams, swapped, buttonUsedThisRound, buzzerSerial }) => {
  // Zapomniana karta, która odzyskała sieć, nie może przerwać innej gry.
  if (justBack && active) connection.send('set_game_mode', 'party');
  justBack = false;
  buzzers.setTeamLabels(teams.blue.name, teams.red.name);
  buzzers.applyColorSwap(swapped);
  setButtonsEnabled(!buttonUsedThisRound, buzzerSerial);
});
connection.on('party_button_flash', ({ team }) => buzzers.showFlash(team === 'blue' ? 'left' : 'right'));
connection.on('party_buttons_reset', () => setButtonsEnabled(true));
