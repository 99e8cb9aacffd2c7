/*
 * Keeps the admin page's picture of the game in one state object and offers the commands that act
 * on it. Server events come in through the listeners below; those that carry state go through
 * `set`, which merges the change and calls `redraw`, so views only read. Most commands travel the
 * other way: they send a message and leave the state alone until the server answers with an event.
 * The chosen file and `jingleGate` are local exceptions. The gate holds a question between the
 * wish to close it and the decision about its points.
 */
import { countedQuestions } from '../../../../core/common/polish.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { memory } from '../../../../ui/web/memory.ts';
import { toast } from '../../../../ui/web/toast.ts';
import { type FamiliadaBank, type FamiliadaQuestion, isBank, shownQuestion } from '../../common/bank.ts';
import type { FamiliadaPanelPayload, TeamNames } from '../../common/events.ts';
import { DEFAULT_NAMES, type Team } from '../../common/round.ts';

const SWAP_KEY = 'tramvelaFamiliadaColorSwap';

export interface RemoteState {
  online: boolean;
  allQuestions: readonly FamiliadaQuestion[];
  goldenList: readonly FamiliadaQuestion[];
  showsGolden: boolean;
  /** To, co o grze wie serwer. */
  game: FamiliadaPanelPayload;
  jingleGate: boolean;
  names: TeamNames;
  scores: { t1: number; t2: number };
  introPlaying: boolean;
  swapped: boolean;
  files: readonly string[];
  /** Bank wybrany na liście plików. */
  chosenFile: string;
  qr?: { qrCode?: string; url: string };
}

export type Remote = ReturnType<typeof createRemote>;

/** Pamięć pilota i jego polecenia. Bez połączenia żadne niczego tu nie zmienia. */
export function createRemote(connection: Connection, redraw: () => void) {
  const state: RemoteState = {
    online: true,
    allQuestions: [],
    goldenList: [],
    showsGolden: true,
    game: { isOver: false, asked: [] },
    jingleGate: false,
    names: DEFAULT_NAMES,
    scores: { t1: 0, t2: 0 },
    introPlaying: false,
    swapped: memory.read(SWAP_KEY) === '1',
    files: [],
    chosenFile: '',
  };
  let connections = 0;

  // Writes into the same object instead of replacing it, because the returned `state` is a
  // reference to it and a new object would leave every reader with the old one.
  function set(change: Partial<RemoteState>) {
    Object.assign(state, change);
    redraw();
  }

  function follow(game: FamiliadaPanelPayload) {
    // The gate outlives a panel update only while the same question text is open. With the gate up
    // on question A, another payload about A keeps it up, and one about B, or with nothing open,
    // takes it down.
    const isSame = game.open?.round.question.question === state.game.open?.round.question.question;
    set({ game, jingleGate: state.jingleGate && isSame });
  }

  // The result tells the caller whether the points were sent. A pot of 40 with multiplier 2 sends
  // 80. A pot of 0 gives `false` even when the host agreed to close, because the closing has
  // already been handled here.
  function addPoints(team: Team, multiplier = 1, give = true): boolean {
    const pot = state.game.open?.round.pot ?? 0;
    if (pot === 0) {
      if (confirm('Pula wynosi 0. Zatwierdzić rundę?')) finishJingleClose();
      return false;
    }
    return connection.send('add_points', { team, points: pot * multiplier, playSound: true, give });
  }

  function finishJingleClose() {
    const { open } = state.game;
    // The gate falls only if `send` returned true, so after a failed send the host still has it
    // and can decide again.
    if (open && connection.send('familiada_close_question', open.round.question.question))
      set({ jingleGate: false });
  }

  const takeBank = (bank: FamiliadaBank) => set({ allQuestions: bank.map(shownQuestion) });
  const takeGolden = (goldenList: readonly FamiliadaQuestion[]) => set({ goldenList });

  connection.onConnect(() => {
    // Runs on every connect, so after a break the server gets the list of asked questions last
    // seen here; on the first connect that list is empty.
    connection.send('register_familiada', { role: 'admin', asked: state.game.asked });
    connection.send('familiada_get_files');
    connection.send('familiada_request_team_names');
    connection.send('familiada_request_qr_admin');
    if (++connections > 1) toast('✅ Połączenie przywrócone – stan zsynchronizowany');
    set({ online: true });
  });
  connection.onLost(() => set({ online: false }));
  connection.onFailed(() => set({ online: false }));
  connection.on('init_admin', takeBank);
  connection.on('familiada_data_updated', takeBank);
  connection.on('familiada_golden_list', takeGolden);
  connection.on('familiada_golden_updated', takeGolden);
  connection.on('golden_list_prefs', ({ familiada }) => set({ showsGolden: familiada }));
  connection.on('familiada_files_list', (files) => set({ files: files.filter(isBank) }));
  connection.on('familiada_load_ok', ({ count }) => toast(`Załadowano ${countedQuestions(count)}.`));
  connection.on('familiada_load_error', (text) => alert(`Błąd: ${text || 'Nieznany'}`));
  connection.on('familiada_team_names', (names) => set({ names }));
  connection.on('familiada_intro_state', (introPlaying) => set({ introPlaying }));
  connection.on('familiada_qr_buttons', (qr) => set({ qr }));
  connection.on('familiada_panel', follow);
  connection.on('update_scores', ({ t1, t2 }) => set({ scores: { t1, t2 } }));
  connection.on('familiada_color_sides_swap', ({ swapped }) => {
    // Remembered so that the next page load starts with these sides before the server has said
    // anything.
    memory.write(SWAP_KEY, swapped ? '1' : '0');
    set({ swapped });
  });

  return {
    state: state as Readonly<RemoteState>,
    send: connection.send,
    addPoints,

    selectQuestion(golden: boolean, index: number) {
      if (connection.send(golden ? 'select_golden_question' : 'select_question', index)) scrollTo({ top: 0 });
    },

    reveal(row: number) {
      if (!state.game.open?.round.revealed.includes(row)) connection.send('reveal_answer', row);
    },

    // With a pot of 45 not yet awarded, the gate goes up and the question stays open; with 45
    // already awarded, or a pot of 0, it closes at once. If no answer is revealed and no mark
    // given, the host is asked first.
    closeQuestion() {
      const { revealed = [], marks = [], pot = 0 } = state.game.open?.round ?? {};
      const isUntouched = revealed.length + marks.length === 0;
      if (isUntouched && !confirm('Nic jeszcze nie odkryto. Zamknąć to pytanie?')) return;
      if (pot > 0 && !state.game.awarded) set({ jingleGate: true });
      else finishJingleClose();
    },

    awardFromJingleGate(team: Team) {
      // Points must go before the closing, which ends the question they belong to.
      if (addPoints(team)) finishJingleClose();
    },

    confirmJingleWithoutPoints() {
      if (confirm('Zamknąć pytanie i puścić dżingiel bez przyznania punktów?')) finishJingleClose();
    },

    dismissPointsWarning: () => set({ jingleGate: false }),

    chooseFile: (chosenFile: string) => set({ chosenFile }),

    loadFamiliadaFile() {
      if (state.chosenFile) connection.send('familiada_load_file', state.chosenFile);
      else alert('Wybierz plik!');
    },
  };
}
