import { countedQuestions } from '../../../../core/common/polish.ts';
import { attempt } from '../../../../ui/web/attempt.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { memory } from '../../../../ui/web/memory.ts';
import { toast } from '../../../../ui/web/toast.ts';
import { type FamiliadaBank, type FamiliadaQuestion, shownQuestion } from '../../common/bank.ts';
import type { BoardPicture, FamiliadaBoardUpdate, OpenQuestion, TeamNames } from '../../common/events.ts';
import { changed, DEFAULT_NAMES, newRound, type Round, type Team } from '../../common/round.ts';

const SWAP_KEY = 'tramvelaFamiliadaColorSwap';
/** Serwer nie odpowiada na przyznanie, które niczego nie zmienia. */
const AWARD_WAIT_MS = 1500;

export interface RemoteState {
  online: boolean;
  allQuestions: readonly FamiliadaQuestion[];
  goldenList: readonly FamiliadaQuestion[];
  showsGolden: boolean;
  /** Treści pytań, bo na tych samych pozycjach innego banku stoją inne. */
  asked: ReadonlySet<string>;
  open?: OpenQuestion & { round: Round };
  jingleGate: boolean;
  /** Na tablicy stoi ekran końcowy. */
  isOver: boolean;
  names: TeamNames;
  scores: { t1: number; t2: number };
  roundAwarded: boolean;
  /** Przyznanie jest w drodze: drugie stuknięcie by je cofnęło. */
  awarding: boolean;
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
    asked: new Set(),
    jingleGate: false,
    isOver: false,
    names: DEFAULT_NAMES,
    scores: { t1: 0, t2: 0 },
    roundAwarded: false,
    awarding: false,
    introPlaying: false,
    swapped: memory.read(SWAP_KEY) === '1',
    files: [],
    chosenFile: '',
  };
  let awardTimer = 0;
  let connections = 0;

  function set(change: Partial<RemoteState>) {
    Object.assign(state, change);
    redraw();
  }

  /** Pytanie mógł otworzyć drugi pilot; przy starym ten przyznałby pulę z cudzych odpowiedzi. */
  function placeOf({ question }: Round, open: OpenQuestion & { round: Round }): OpenQuestion {
    if (open.round.question.question === question.question) return open;
    const isSame = (other: FamiliadaQuestion) => other.question === question.question;
    const golden = !state.allQuestions.some(isSame);
    return { golden, index: (golden ? state.goldenList : state.allQuestions).findIndex(isSame) };
  }

  function follow(update: FamiliadaBoardUpdate, roundAwarded = state.roundAwarded) {
    const { open } = state;
    const board = changed({ round: open?.round, roundAwarded }, update);
    if (['SHOW_FINAL', 'NEW_ROUND', 'FULL_RESET'].includes(update.type))
      set({ isOver: update.type === 'SHOW_FINAL' });
    if (update.type === 'FULL_RESET') set({ asked: new Set(), open: undefined, jingleGate: false });
    if (update.type === 'NEW_ROUND') set({ roundAwarded: false, jingleGate: false });
    if (open && board.round) set({ open: { ...placeOf(board.round, open), round: board.round } });
  }

  /** Odświeżony pilot wraca do pytania, które stoi na tablicy. */
  function catchUp(picture: BoardPicture) {
    set({ isOver: picture.shows === 'final' });
    if (picture.shows !== 'round') return;
    const { golden, index, round, settled } = picture;
    if (state.open || (connections === 1 && !settled)) set({ open: { golden, index, round } });
  }

  function addPoints(team: Team, multiplier = 1): boolean {
    const pot = state.open?.round.pot ?? 0;
    if (state.awarding) return false;
    if (pot === 0) {
      if (confirm('Pula wynosi 0. Zatwierdzić rundę?')) finishJingleClose();
      return false;
    }
    if (!connection.send('add_points', { team, points: pot * multiplier, playSound: true })) return false;
    clearTimeout(awardTimer);
    awardTimer = window.setTimeout(() => set({ awarding: false }), AWARD_WAIT_MS);
    set({ awarding: true });
    return true;
  }

  function finishJingleClose() {
    const { open, asked } = state;
    if (!open || !connection.send('play_sound', 'jingle')) return;
    connection.send('familiada_close_question', open.round.question.question);
    const closed = open.golden ? asked : new Set([...asked, open.round.question.question]);
    set({ open: undefined, jingleGate: false, asked: closed });
  }

  const takeBank = (bank: FamiliadaBank) => set({ allQuestions: bank.map(shownQuestion) });
  const takeGolden = (goldenList: readonly FamiliadaQuestion[]) => set({ goldenList });

  connection.onConnect(() => {
    connection.send('register_familiada', { role: 'admin' });
    connection.send('familiada_get_files');
    connection.send('familiada_request_team_names');
    connection.send('familiada_request_qr_admin');
    connection.send('familiada_request_state');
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
  connection.on('familiada_state', ({ asked }) => set({ asked: new Set(asked) }));
  // W tym samym folderze leży opis strony przycisków: wczytany jako bank nie miałby pytań.
  connection.on('familiada_files_list', (files) =>
    set({ files: files.filter((name) => name !== 'buttons-manifest.json') }),
  );
  connection.on('familiada_load_ok', ({ count }) => toast(`Załadowano ${countedQuestions(count)}.`));
  connection.on('familiada_load_error', (text) => alert(`Błąd: ${text || 'Nieznany'}`));
  connection.on('familiada_team_names', (names) => set({ names }));
  connection.on('familiada_intro_state', (introPlaying) => set({ introPlaying }));
  connection.on('familiada_qr_buttons', (qr) => set({ qr }));
  connection.on('familiada_round', catchUp);
  connection.on('board_update', (update) => follow(update));
  connection.on('update_scores', ({ t1, t2, roundAwarded }) => {
    if (state.awarding) attempt(() => navigator.vibrate(50));
    set({ scores: { t1, t2 }, roundAwarded, awarding: false });
  });
  connection.on('familiada_color_sides_swap', ({ swapped }) => {
    memory.write(SWAP_KEY, swapped ? '1' : '0');
    set({ swapped });
  });

  return {
    state: state as Readonly<RemoteState>,
    send: connection.send,
    addPoints,

    selectQuestion(golden: boolean, index: number) {
      const question = (golden ? state.goldenList : state.allQuestions)[index];
      if (!question || !connection.send(golden ? 'select_golden_question' : 'select_question', index)) return;
      set({ open: { golden, index, round: newRound(question) }, roundAwarded: false });
      scrollTo({ top: 0 });
    },

    reveal(row: number) {
      if (state.open?.round.revealed.includes(row) || !connection.send('reveal_answer', row)) return;
      // Przyznanie, które jest w drodze, dojdzie na tablicę przed tym wierszem.
      follow({ type: 'REVEAL', index: row, ...state.names }, state.roundAwarded || state.awarding);
    },

    closeQuestion() {
      const { revealed = [], marks = [] } = state.open?.round ?? {};
      const isUntouched = revealed.length + marks.length === 0;
      if (isUntouched && !confirm('Nic jeszcze nie odkryto. Zamknąć to pytanie?')) return;
      const isUnsettled = (state.open?.round.pot ?? 0) > 0 && !state.roundAwarded && !state.awarding;
      if (isUnsettled) set({ jingleGate: true });
      else finishJingleClose();
    },

    awardFromJingleGate(team: Team) {
      if (addPoints(team)) finishJingleClose();
    },

    confirmJingleWithoutPoints() {
      if (confirm('Zamknąć pytanie i puścić dżingiel bez przyznania punktów?')) finishJingleClose();
    },

    dismissPointsWarning: () => set({ jingleGate: false }),

    toggleIntro: () => connection.send(state.introPlaying ? 'stop_sound' : 'play_sound', 'intro'),

    chooseFile: (chosenFile: string) => set({ chosenFile }),

    loadFamiliadaFile() {
      if (state.chosenFile) connection.send('familiada_load_file', state.chosenFile);
      else alert('Wybierz plik!');
    },
  };
}
