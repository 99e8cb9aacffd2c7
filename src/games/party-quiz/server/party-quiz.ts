/*
 * Assembles the Party room from its files, its game state and its command groups, and ties it to
 * the quiz, the familiada and the lights. One game object is created per room and handed to each
 * group, so all connections change the same state. Button presses from two different events meet
 * in one function that accepts the first press of a round. A new connection is greeted with the
 * current state and lists, and its events are then registered group by group.
 */
import type { PageConnection } from '../../../core/server/hub.ts';
import { buzzerCode } from '../../../core/server/joining/buzzer-code.ts';
import type { Lights } from '../../../core/server/lights.ts';
import type { Frame, Room } from '../../../core/server/room.ts';
import type { Familiada } from '../../familiada/server/familiada.ts';
import type { Quiz } from '../../quiz/server/quiz.ts';
import { partyForGuests } from './for-guests.ts';
import '../common/events.ts';
import { finite } from '../common/screen-prefs.ts';
import { otherTeam, type PartyTeam, readTeam } from '../common/state.ts';
import { editorEvents } from './editor-events.ts';
import { createPartyFiles, type PartyFiles } from './party-files.ts';
import { createPartyGame, type PartyGame } from './party-game.ts';
import { createQuestionFlow } from './question-flow.ts';
import { quizFields } from './quiz-fields.ts';
import { roundCommands } from './rounds.ts';
import { scoringCommands } from './scoring.ts';

export interface PartyQuiz extends Room {
  files: PartyFiles;
}

/** Dwie drużyny i prowadzący; gra się na telewizorze quizu, bez telefonów. */
export function createPartyQuiz(frame: Frame, quiz: Quiz, familiada: Familiada, lights: Lights): PartyQuiz {
  const { io, gameModes } = frame;
  const { goldenPrefs } = familiada;
  const files = createPartyFiles(frame);
  const game = createPartyGame(frame, quiz, files, lights);
  const flow = createQuestionFlow(game);
  // Kept as a reference for the life of the room, so the state has to be changed in place; a
  // replaced object would not be seen here.
  const { state } = game;

  // Accepts one press per opening of the buzzers and returns whether it counted. A press without a
  // serial is taken as current; one sent for serial 4 that arrives when the serial is 5 is
  // dropped, so a late tap can't win the next question.
  function press(team: PartyTeam | undefined, about: unknown = state.buzzerSerial) {
    if (!team || !game.isOn() || state.buttonUsedThisRound || about !== state.buzzerSerial) return false;
    state.buttonUsedThisRound = true;
    state.buttonPressedBy = team;
    io.emit('party_button_flash', { team });
    // Lights follow the sides and not the teams: with the sides swapped, a press by blue flashes
    // the light for red.
    if (game.running('FAMILIADA')) lights.flash('party', state.swapped ? otherTeam(team) : team);
    game.broadcastPartyState();
    return true;
  }

  quiz.extend(quizFields(game));
  // The golden list is served among the side lists, so a change of its preferences has to refresh
  // them for everyone.
  goldenPrefs.onChange(() => io.emit('party_side_lists', files.sideLists()));
  familiada.onPartyPress((team, about) => {
    // These presses count on three kinds of question, a limit that party_button_press does not
    // have. The result tells the familiada whether Party took the press.
    const hasBuzzers = game.running('FAMILIADA', 'LETTER', 'FAST_LIST') !== null;
    return hasBuzzers && press(team === 1 ? 'blue' : 'red', about);
  });
  gameModes.onChange((next, previous) => {
    // Po chwili, żeby poszedł stan, który zostawi polecenie zmieniające tryb.
    if (next === 'party' || previous === 'party') setImmediate(game.broadcastPartyState);
  });

  return {
    files,
    routes: files.routes,
    forGuests: partyForGuests,
    views: [
      {
        mode: 'party',
        gameMode: 'party',
        // With no question open the index is -1, so a score above zero is what still marks the
        // game as begun.
        isUnderWay: () =>
          state.currentIndex >= 0 || Object.values(state.teams).some(({ score }) => score > 0),
        isOver: () => state.finalScreenVisible,
        unseen: quiz.party.unseen,
        seen: quiz.party.seen,
        enter: game.syncLight,
        entered: game.sendBothStates,
      },
    ],
    // Goes to the new socket alone, so a page opened mid-game starts from the present state
    // without waiting for a broadcast.
    greeting({ socket }) {
      socket.emit('party_state', game.payload());
      socket.emit('party_golden_list', files.golden());
      socket.emit('golden_list_prefs', goldenPrefs.goldenListPrefsPayload());
      socket.emit('party_side_lists', files.sideLists());
    },
    events(connection) {
      const { on, socket } = connection;
      // Registered with on, so guests can press too; readTeam yields no team for an unknown value
      // and press then refuses.
      on('party_button_press', ({ team, about }) => press(readTeam(team), about));
      on('party_intro_music_auto_stopped', () => void io.emit('party_intro_music_auto_stopped'));
      on('party_request_qr_buttons', async () => {
        socket.emit('party_qr_buttons', await buzzerCode(frame, '/party-quiz/buttons.html'));
      });
      flow(connection);
      scoringCommands(game, connection);
      roundCommands(game, connection);
      screenCommands(game, connection);
      editorEvents(frame, files, connection);
    },
  };
}

function screenCommands(
  { state, isOn, changePrefs, openBuzzers, broadcastPartyState }: PartyGame,
  { onHost, onMove }: PageConnection,
) {
  // Opens the buzzers again within the same question, leaving points and round untouched here.
  onMove('party_reset_buttons', () => {
    if (!isOn()) return;
    openBuzzers();
    broadcastPartyState();
  });
  onHost('party_set_hide_team_scores', ({ hide }) => {
    // Once the scores are shown for good, a running timed flash has no purpose and is ended.
    if (!hide) state.teamScoresFlashUntil = 0;
    changePrefs({ hideTeamScoresOnTv: Boolean(hide) });
  });
  onHost('party_set_bg_viz', ({ enabled, presetIndex, opacity, presetDelta }) => {
    // A sent index replaces the stored one and the delta is added on top: stored 3 with delta 1
    // gives 4. Only the base is held at zero, so 0 with delta -1 passes -1 to changePrefs.
    const preset =
      Math.max(0, finite(presetIndex) ?? state.prefs.bgVizPresetIndex) + Math.trunc(finite(presetDelta) ?? 0);
    changePrefs({ bgVizEnabled: enabled, bgVizPresetIndex: preset, bgVizOpacity: opacity });
  });
  onHost('party_set_fast_bg', ({ name, dim }) => changePrefs({ fastBgName: name, fastBgDim: dim }));
}
