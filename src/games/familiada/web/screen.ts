/*
 * Runs the TV screen of the game: it keeps one `board` object, draws the page from it and plays
 * the sounds. Server events change the board through `show`, `showBoard` or `updateBoard`, each
 * ending in a redraw of the whole view. Three passing layers (centre X, jingle, button flash) run
 * on their own timers and call `redraw` themselves. Intro playback is also reported back to the
 * server, so starting and stopping it goes through the helpers here.
 */
import { render } from 'lit';
import { connect } from '../../../ui/web/connection.ts';
import { fullScreenElement, onFullScreenChange } from '../../../ui/web/full-screen.ts';
import { createKeepAwake } from '../../../ui/web/keep-awake.ts';
import { markDrawn } from '../../../ui/web/on-tv.ts';
import { type FamiliadaBoardUpdate, SOUND_NAMES, type TeamNames } from '../common/events.ts';
import { changed, DEFAULT_NAMES, type Round } from '../common/round.ts';
import { fitQuestionText } from './lamp-board/fit-text.ts';
import { passingLayer } from './passing-layer.ts';
import { createBoardSounds } from './screen/sounds.ts';
import { type Board, boardView } from './screen/views.ts';

const log = (...what: unknown[]) => console.log('[TRAMVELA-FAMILIADA]', new Date().toISOString(), ...what);
const logError = (...what: unknown[]) =>
  console.error('[TRAMVELA-FAMILIADA-ERR]', new Date().toISOString(), ...what);

const connection = connect({ asksToPair: false });
const sounds = createBoardSounds(logError);
/**
 * Layer times are milliseconds fully shown, then fading: the jingle lasts 8000 + 1000, so 9
 * seconds in all, and the centre X goes out without a fade.
 */
const board: Board = {
  scores: { t1: 0, t2: 0, ...DEFAULT_NAMES },
  roundAwarded: false,
  swapped: false,
  cover: 'start',
  buzzed: 1,
  centreX: passingLayer(3000, 0, redraw),
  jingle: passingLayer(8000, 1000, redraw),
  flash: passingLayer(5000, 3000, redraw),
  fullScreen: false,
};
/** Czołówka gra raz na grę. */
let gameActive = false;

function redraw() {
  render(boardView(board), document.body);
  // Has to follow the render, because fitting measures the text as laid out. It also needs
  // `boardView` to leave an `h1` on the page in every state.
  fitQuestionText(document.querySelector('h1') as HTMLElement);
}

/**
 * The merge is shallow: a field set to `undefined` is cleared, and a nested value such as `scores`
 * must be passed whole.
 */
function show(change: Partial<Board>) {
  Object.assign(board, change);
  redraw();
}

const applyTeamNames = ({ team1, team2 }: TeamNames) => show({ scores: { ...board.scores, team1, team2 } });
const reportIntro = (playing: boolean) => connection.send('familiada_intro_state', playing);

function playIntro(ended = () => {}) {
  reportIntro(true);
  sounds.start('intro', () => {
    reportIntro(false);
    ended();
  });
}

function stopThemes() {
  sounds.stop('intro', 'outro');
  reportIntro(false);
}

function stopAllAudio() {
  sounds.stop(...SOUND_NAMES);
  reportIntro(false);
}

/**
 * Names not in `SOUND_NAMES` are ignored. A second request for the intro or outro while it plays
 * stops it, so those two work as switches.
 */
function playSound(wanted: string) {
  const name = SOUND_NAMES.find((known) => known === wanted);
  if (name === 'intro') {
    if (sounds.isPlaying('intro') || sounds.isPlaying('outro')) stopThemes();
    else playIntro();
  } else if (name === 'outro' && sounds.isPlaying('outro')) sounds.stop('outro');
  // Punkty przyznane przy zamykaniu pytania mają swoją fanfarę, a następne pytanie zdejmuje dżingiel.
  else if (name === 'jingle' && sounds.isPlaying('win_round'))
    sounds.whenDone('win_round', () => void (board.jingle.phase === 'on' && sounds.start(name)));
  else if (name) sounds.start(name);
  // The jingle picture appears at once even when its sound waits for the end of `win_round`. If
  // the layer has begun to fade by then, the sound is skipped.
  if (name !== 'jingle') return;
  stopThemes();
  board.jingle.show();
}

function startGame() {
  // Repeated start events do nothing until the idle title clears the flag, so the intro does not
  // start over in mid-game.
  if (gameActive) return;
  gameActive = true;
  board.jingle.hide();
  show({ cover: 'title', final: undefined });
  playIntro(() => show({ cover: undefined }));
}

/** Zdejmuje wszystko, co zasłaniałoby tablicę. */
function showBoard(round: Round | undefined) {
  // Hiding a layer also cancels its timer, so none of them changes phase over the new board.
  for (const layer of [board.centreX, board.jingle, board.flash]) layer.hide();
  show({ round, final: undefined, cover: undefined });
}

function showFamiliadaIdleTitle() {
  showBoard(undefined);
  // Must come after `showBoard`, which clears the cover.
  show({ cover: 'title' });
}

function updateBoard(update: FamiliadaBoardUpdate) {
  if (update.type === 'SHOW_FINAL') {
    showBoard(board.round);
    // Set after `showBoard`, which would otherwise wipe the final scores. The round itself is kept
    // underneath.
    show({ final: update.scores });
    // A repeated final event updates the scores without restarting the outro.
    if (!sounds.isPlaying('outro')) {
      stopThemes();
      sounds.start('outro');
    }
    return;
  }
  applyTeamNames(update);
  // Compared by identity below: if `changed` hands back the same round object, nothing was
  // revealed and no sound plays. An error is always heard.
  const before = board.round;
  Object.assign(board, changed(board, update));
  if (update.type === 'NEW_ROUND' || update.type === 'FULL_RESET') showBoard(board.round);
  else if (update.type === 'ERROR' || board.round !== before) {
    sounds.start(update.type === 'ERROR' ? 'bad' : 'correct');
    // Odpowiedź pada nieraz, zanim błysk zgaśnie, a sala ma ją zobaczyć.
    board.flash.hide();
    // Team 0 stands for neither side, so the X lights up in the centre.
    if (update.type === 'ERROR' && update.team === 0) board.centreX.show();
    redraw();
  }
}

connection.onConnect(() => {
  log('połączono');
  connection.send('register_familiada', { role: 'screen' });
  connection.send('familiada_set_mode');
});
connection.onLost((reason) => log('rozłączono', reason));
connection.onFailed(() => logError('brak połączenia'));

connection.on('board_update', updateBoard);
// Draws a complete state without starting any sound, unlike `board_update`, which announces a
// change.
connection.on('familiada_round', (picture) => {
  if (picture.shows === 'title') showFamiliadaIdleTitle();
  else if (picture.shows === 'round') showBoard(picture.round);
  else show({ final: picture.scores, cover: undefined });
});
// Everything except `roundAwarded` becomes the new `scores`, replacing the old object along with
// the team names.
connection.on('update_scores', ({ roundAwarded, ...scores }) => {
  show({ roundAwarded, scores });
  markDrawn();
});
connection.on('familiada_team_names', applyTeamNames);
// The event's fields go straight onto the board, so they must carry the same names.
connection.on('familiada_color_sides_swap', show);
connection.on('familiada_button_flash', ({ team }) => {
  board.buzzed = team;
  board.flash.show();
});
connection.on('familiada_show_start_screen', startGame);
connection.on('familiada_show_idle_title', () => {
  gameActive = false;
  stopAllAudio();
  showFamiliadaIdleTitle();
});
connection.on('familiada_stop_all', stopAllAudio);
connection.on('familiada_request_intro_state', () => sounds.isPlaying('intro') && reportIntro(true));
connection.on('play_sound_event', (name) => {
  log('play_sound_event', name);
  playSound(name);
});
// Stopping the intro this way silences the outro too; requests for other sounds are ignored.
connection.on('stop_sound_event', (name) => name === 'intro' && stopThemes());
connection.on('familiada_volume', sounds.setVolume);
// A missing volume means full, while 0 stays 0 and mutes.
connection.on('games_volume', ({ volume }) => sounds.setVolume(volume ?? 1));
connection.on('master_volume', ({ volume }) => sounds.setVolume(volume ?? 1));

addEventListener('error', ({ error }) => logError(error));
addEventListener('unhandledrejection', ({ reason }) => logError(reason));
// The fitted size depends on the window and on the loaded font's metrics, so both changes call for
// a new measurement.
addEventListener('resize', redraw);
document.fonts.addEventListener('loadingdone', redraw);
onFullScreenChange(() => show({ fullScreen: fullScreenElement() !== undefined }));
createKeepAwake().on();
redraw();
