/*
 * Connects the remote's socket events to the game, the banks and the `familiada` room for one
 * connection. Commands registered through `onAdmin` and `onAdminMove` also need the `admin` role
 * in the shared `roles` map; the ones registered last do not. Positions, points, names and flags
 * are read out of the raw payload here, with a fallback for values that can't be read.
 */
import { readInteger, readNumber, readRecord, readText } from '../../../core/common/read.ts';
import { onlyWhen, type PageConnection } from '../../../core/server/hub.ts';
import type { Frame } from '../../../core/server/room.ts';
import { isGoldenFile } from '../common/bank.ts';
import type { Banks } from './banks.ts';
import type { FamiliadaGame } from './game.ts';

const LONGEST_NAME = 60;

export interface Table {
  frame: Frame;
  game: FamiliadaGame;
  banks: Banks;
  /** Rola z ostatniego `register_familiada` każdego połączenia. */
  roles: Map<string, unknown>;
}

/** Polecenia z pilota: gospodarza, który zgłosił się jako prowadzący. */
export function hostCommands(
  { frame, game, banks, roles }: Table,
  { id, socket, onHost, onMove }: PageConnection,
): void {
  const { io } = frame;
  const room = () => io.to('familiada');
  // Looked up at the time of the call: when the handlers are attached, the connection has not
  // registered a role yet.
  const isAdmin = () => roles.get(id) === 'admin';
  const [onAdmin, onAdminMove] = [onlyWhen(isAdmin, onHost), onlyWhen(isAdmin, onMove)];

  function select(golden: boolean, position: unknown) {
    room().emit('stop_sound_event', 'intro');
    // An unreadable position becomes -1, which no array element has, so like an index past the end
    // it opens nothing. The intro is stopped either way.
    const index = readInteger(position) ?? -1;
    const question = (golden ? banks.familiadaGoldenQuestions : banks.familiadaQuestions)[index];
    if (question) game.openQuestion(question, { golden, index });
  }

  async function loadFile(name: string) {
    try {
      const bank = banks.read(name);
      // Thrown so that a missing file takes the same path as a failed `play`: one error message to
      // the page that asked.
      if (!bank) throw new Error('Plik nie istnieje');
      await banks.play(bank, !isGoldenFile(name));
      socket.emit('familiada_load_ok', { count: bank.length });
    } catch (error) {
      socket.emit('familiada_load_error', (error as Error).message || 'Błąd ładowania');
    }
  }

  function endGame() {
    room().emit('familiada_stop_all');
    game.resetScreen();
    room().emit('familiada_end_game');
    // Comes after the end messages, because a disconnected buzzer page would no longer receive
    // them. An id whose socket is already gone is skipped by `?.`.
    for (const [other, role] of roles)
      if (role === 'buttons') io.sockets.sockets.get(other)?.disconnect(true);
    console.log('⛔ Familiada: zakończono grę – przyciski rozłączone, dźwięk wyłączony');
  }

  // Blank or unreadable input becomes an empty string, which `rename` takes as keeping the current
  // name.
  const name = (typed: unknown) => readText(typed, LONGEST_NAME)?.trim() ?? '';

  onAdmin('familiada_load_file', (file) => loadFile(readText(file)?.trim() ?? ''));
  onAdminMove('select_question', (position) => select(false, position));
  onAdminMove('select_golden_question', (position) => select(true, position));
  onAdminMove('familiada_close_question', game.closeQuestion);
  onAdminMove('familiada_reset_buttons', game.resetButtons);
  onAdmin('reveal_answer', (row) => game.reveal(readInteger(row) ?? 0));
  // The team isn't limited to 1 and 2 here, since the panel sends 0 for the X in the middle.
  onAdmin('send_error', ({ team, count }) => game.markError(readInteger(team) ?? 0, readInteger(count) ?? 0));
  onAdmin('add_points', ({ team, points, playSound, give }) => {
    if (team !== 1 && team !== 2) return;
    const wanted = typeof give === 'boolean' ? give : undefined;
    game.award(team, Math.floor(readNumber(points) ?? 0), Boolean(playSound), wanted);
  });
  onAdminMove('show_final', game.showFinal);
  onAdminMove('familiada_end_game', endGame);
  onAdminMove('reset_game', game.resetScores);
  onAdmin('familiada_set_team_names', ({ team1, team2 }) => game.rename(name(team1), name(team2)));
  onAdminMove('familiada_toggle_color_sides', (sides) => {
    const swapped = readRecord(sides)?.swapped;
    game.toggleColorSides(typeof swapped === 'boolean' ? swapped : undefined);
  });
  // Drugie intro wyłączyłoby na tablicy pierwsze; dżingiel niczego nie zmienia i nikogo nie wstrzymuje.
  onAdminMove('play_sound', (sound) => sound === 'intro' && game.playSound('intro'));
  // Two handlers listen to `play_sound`; their opposite conditions make sure a sound is played by
  // just one of them.
  onAdmin('play_sound', (sound) => sound !== 'intro' && game.playSound(readText(sound) ?? ''));
  onAdmin('stop_sound', (sound) => void room().emit('stop_sound_event', readText(sound) ?? ''));
  onAdmin('familiada_stop_all', () => void room().emit('familiada_stop_all'));
  onAdmin('familiada_volume', frame.volumes.setGamesVolume);

  // Te wysyła też panel na telefonie i telewizor, które nie są pilotem.
  onHost('familiada_stop_music', () => void room().emit('familiada_stop_all'));
  onMove('familiada_screen_reset', game.resetScreen);
  onHost('familiada_get_files', () => void socket.emit('familiada_files_list', banks.getFamiliadaFiles()));
}
