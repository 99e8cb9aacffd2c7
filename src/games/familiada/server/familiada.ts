/*
 * Sets up Familiada as a room: question banks, golden list settings and game state are built once,
 * then event handlers are attached to each connection. A page first sends `register_familiada`,
 * which stores its role in the shared `roles` map, puts it in the `familiada` room and sends it
 * the current state. Later events go to the game directly or through `hostCommands`, which reads
 * the same map. Entering the view may arm a flag that makes the next registering screen start a
 * new game with the opening screen.
 */
import { Router } from 'express';
import { listOf, textOf } from '../../../core/common/read.ts';
import type { EventFamily } from '../../../core/server/hub.ts';
import { buzzerCode } from '../../../core/server/joining/buzzer-code.ts';
import type { Lights } from '../../../core/server/lights.ts';
import type { Frame, Room } from '../../../core/server/room.ts';
import type { Music } from '../../../music/server/music.ts';
import { familiadaForGuests } from './for-guests.ts';
import '../common/events.ts';
import type { Team } from '../common/round.ts';
import { bankRoutes } from './bank-routes.ts';
import { type Banks, createBanks } from './banks.ts';
import { createGame, PANELS } from './game.ts';
import { createGoldenPrefs, type GoldenPrefs } from './golden-prefs.ts';
import { hostCommands } from './host-commands.ts';

export interface Familiada extends Room {
  banks: Banks;
  goldenPrefs: GoldenPrefs;
  /** W trybie Party przyciski Familiady należą do Party Quizu. */
  onPartyPress(listener: (team: Team, about: unknown) => boolean): void;
}

export function createFamiliada(
  frame: Frame,
  lights: Lights,
  { silence }: Pick<Music, 'silence'>,
): Familiada {
  const { io, gameModes, volumes } = frame;
  const banks = createBanks(frame);
  const goldenPrefs = createGoldenPrefs(frame);
  const game = createGame(frame, lights, silence);
  const roles = new Map<string, unknown>();
  const partyListeners: Parameters<Familiada['onPartyPress']>[0][] = [];
  // Armed by `enter` when no board is connected and cleared by the first screen that registers, so
  // a refresh after that gets the current picture instead of the opening.
  let familiadaShowStartScreenOnConnect = false;

  const events: EventFamily = (connection) => {
    const { id, socket, on, onHost, onLeave } = connection;

    // With `startsNewGame`, only a round not yet settled is sent; a title, a final or a settled
    // question is held back. Otherwise whatever picture exists goes out, and nothing if there is
    // none.
    function sendPicture(startsNewGame: boolean) {
      const picture = game.picture();
      const isUnderWay = picture?.shows === 'round' && !picture.settled;
      if (picture && (isUnderWay || !startsNewGame)) socket.emit('familiada_round', picture);
    }

    on('register_familiada', ({ role: claimed, asked }) => {
      // The page names its own role, so `admin` holds only for an operator; otherwise it becomes
      // `guest` and the panel data below is not sent to it.
      const role = claimed === 'admin' && !connection.isOperator ? 'guest' : claimed;
      roles.set(id, role);
      socket.join('familiada');
      socket.emit('familiada_volume', volumes.levels.games);
      const startsNewGame = role === 'screen' && familiadaShowStartScreenOnConnect;
      if (role === 'admin') {
        socket.emit('init_admin', banks.familiadaQuestions);
        socket.emit('familiada_golden_list', banks.familiadaGoldenQuestions);
        socket.emit('golden_list_prefs', goldenPrefs.goldenListPrefsPayload());
        socket.join(PANELS);
        // Called after joining `PANELS`, so the `familiada_panel` message it sends to the whole
        // group reaches this page too.
        game.greetPanel(listOf(asked).map(textOf));
      } else socket.leave(PANELS);
      if (role === 'screen') sendPicture(startsNewGame);
      if (startsNewGame) {
        familiadaShowStartScreenOnConnect = false;
        game.forgetEnding();
        socket.emit('familiada_show_start_screen');
      }
      socket.emit('update_scores', game.scoresPayload());
      socket.emit('familiada_team_names', game.names());
      socket.emit('familiada_color_sides_swap', { swapped: game.swapped() });
      if (role !== 'buttons') io.to('familiada').emit('familiada_request_intro_state');
    });

    onHost('familiada_set_mode', () => {
      socket.join('familiada');
      socket.emit('familiada_team_names', game.names());
    });

    on('familiada_button_press', ({ team, about }) => {
      if (team !== 1 && team !== 2) return false;
      if (gameModes.gameMode !== 'party') return game.press(team, about);
      // `some` stops at the first listener that returns true, so at most one of them takes a
      // press; with no listeners the result is false.
      return partyListeners.some((tell) => tell(team, about));
    });

    on('familiada_intro_state', (playing) => {
      const role = roles.get(id);
      if (role === 'screen' || role === 'admin')
        io.to('familiada').emit('familiada_intro_state', playing === true);
    });
    on('familiada_request_team_names', () => void socket.emit('familiada_team_names', game.names()));
    on('familiada_request_state', () => void socket.emit('familiada_state', game.statePayload()));
    onHost('familiada_request_qr_admin', async () => {
      socket.emit('familiada_qr_buttons', await buzzerCode(frame, '/familiada/buttons.html'));
    });
    hostCommands({ frame, game, banks, roles }, connection);
    // Without this, a board that has gone would still count as connected in `enter`, and no
    // opening screen would be armed for the next one.
    onLeave(() => void roles.delete(id));
  };

  return {
    banks,
    goldenPrefs,
    onPartyPress: (listener) => partyListeners.push(listener),
    routes: Router().use(bankRoutes(banks, frame, game.isPlayed), goldenPrefs.routes),
    forGuests: familiadaForGuests(game),
    events,
    views: [
      {
        mode: 'familiada',
        gameMode: 'familiada',
        isUnderWay: game.isUnderWay,
        isOver: () => game.picture()?.shows === 'final',
        enter(resume) {
          if (!resume) {
            // Tablica, która już jest, zagra czołówkę teraz; po odświeżeniu nie ma jej powtórzyć.
            familiadaShowStartScreenOnConnect = ![...roles.values()].includes('screen');
            // Od razu: zanim tablica się wczyta, drużyny mogą już mieć punkty w nowej grze.
            if (familiadaShowStartScreenOnConnect) game.resetScores();
            io.to('familiada').emit('familiada_show_start_screen');
          }
          lights.wolfmixFamiliadaBase();
        },
      },
    ],
  };
}
