import type { GameState } from '../../../../host/web/admin/panel.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { goldenSideList } from '../../common/side-lists.ts';
import '../../common/events.ts';
import { getLivePartyQuestionMeta, type LiveQuestion, positionOf } from '../../common/live-question.ts';
import { isReadable, noPartyFile, type PartyQuizSession } from '../../common/party-file.ts';
import { DEFAULT_PREFS } from '../../common/screen-prefs.ts';
import type { PartySideList } from '../../common/side-lists.ts';
import { buildPartyStatePayload, newPartyState, type PartyStatePayload } from '../../common/state.ts';

export interface PanelState {
  online: boolean;
  /** Ostatni stan z serwera; panel niczego w nim sam nie zmienia. */
  server: PartyStatePayload;
  quizState: GameState;
  files: string[];
  chosenFile: string;
  currentFile?: string;
  quiz: PartyQuizSession;
  partySideLists: readonly PartySideList[];
  partyGoldenListEnabled: boolean;
  activeSideListTab: string;
  openPartyListIdx?: number;
  activePartySideListIdx?: number;
  qr?: { qrCode?: string; url: string };
  /** Tekst w polu szacowania, którego prowadzący jeszcze nie zatwierdził. */
  estimate?: string;
}

/** Pamięć panelu i jego łącze z serwerem. */
export interface Remote {
  readonly state: Readonly<PanelState>;
  readonly connection: Connection;
  readonly send: Connection['send'];
  set(change: Partial<PanelState>): void;
  live(): LiveQuestion | undefined;
  loadFile(): void;
}

export const visiblePartySideLists = ({ state }: Remote): PartySideList[] =>
  state.partySideLists.filter(({ id }) => id !== 'golden' || state.partyGoldenListEnabled);

export function getCurrentSideListTabEntry(remote: Remote): PartySideList | undefined {
  const lists = visiblePartySideLists(remote);
  return lists.find(({ id }) => id === remote.state.activeSideListTab) ?? lists[0];
}

/** Wiersz pytania, które właśnie weszło, otwiera się sam. */
function rowsFor({
  currentIndex,
  currentSideListId,
  currentSideListIndex,
}: PartyStatePayload): Partial<PanelState> {
  return {
    estimate: undefined,
    activePartySideListIdx: currentSideListIndex ?? undefined,
    openPartyListIdx: currentSideListId === null && currentIndex >= 0 ? currentIndex : undefined,
    ...(currentSideListId !== null && { activeSideListTab: currentSideListId }),
  };
}

export function createRemote(connection: Connection, redraw: () => void): Remote {
  /** Pytanie samo wchodzi na telewizor. */
  const send: Connection['send'] = (event, ...payload) =>
    (!event.startsWith('party_run_') || connection.mayTakeTv('party')) && connection.send(event, ...payload);
  const state: PanelState = {
    online: true,
    server: buildPartyStatePayload(newPartyState(DEFAULT_PREFS), false, null),
    quizState: {},
    files: [],
    chosenFile: '',
    quiz: noPartyFile(),
    partySideLists: [],
    partyGoldenListEnabled: true,
    activeSideListTab: 'golden',
  };
  /** Plik, który prowadzący kazał wczytać; każdy inny panel tylko czyta. */
  let toLoad: string | undefined;
  /** Wczytanie, o którego pytania panel już poprosił. */
  let followedLoad: number | undefined;

  function set(change: Partial<PanelState>) {
    Object.assign(state, change);
    redraw();
  }

  /** Inne urządzenie wczytało plik albo ta strona odświeżyła się w środku gry, choćby sala oglądała wtedy co innego. */
  function followActiveFile({ activeFile, currentIndex, askedIndices, loadSerial }: PartyStatePayload) {
    if (!activeFile || loadSerial === followedLoad) return;
    const underWay = currentIndex >= 0 || askedIndices.length > 0;
    if ((state.currentFile !== undefined || underWay) && send('party_get_played_file'))
      followedLoad = loadSerial;
  }

  function takeGolden(questions: readonly object[]) {
    const others = state.partySideLists.filter(({ id }) => id !== 'golden');
    set({ partySideLists: [goldenSideList(questions), ...others] });
  }

  connection.onConnect(() => {
    toLoad = undefined;
    followedLoad = undefined;
    set({ online: true });
    send('party_editor_get_files', { mainOnly: true });
    send('party_request_qr_buttons');
  });
  connection.onLost(() => set({ online: false }));
  connection.onFailed(() => set({ online: false }));
  connection.on('party_state', (server) => {
    // Pytania pliku, który wczytał ten panel, stoją tu wcześniej, a prowadzący mógł już jedno rozwinąć.
    const isOwnFile =
      server.activeFile !== state.server.activeFile && server.activeFile === state.currentFile;
    const moved = positionOf(server) !== positionOf(state.server) && !(isOwnFile && server.currentIndex < 0);
    // To samo pytanie jeszcze raz: liczba należała do poprzedniego razu.
    const again = state.server.questionAwarded && !server.questionAwarded && !server.estimationAnswer;
    set({ server, ...(again && { estimate: undefined }), ...(moved && rowsFor(server)) });
    followActiveFile(server);
  });
  connection.on('party_editor_files_list', (files) => {
    const chosenFile = [state.chosenFile, state.server.activeFile].find(
      (name) => name && files.includes(name),
    );
    set({ files, chosenFile: chosenFile ?? '' });
  });
  connection.on('party_editor_file_content', ({ filename, questions, options, meta }) => {
    // Uszkodzony plik nie zdejmuje pytań z panelu; serwer zaraz powie, że go nie wczytał.
    if (isReadable({ meta }))
      set({ currentFile: filename, chosenFile: filename, quiz: { questions, options, meta } });
    if (filename !== toLoad) return;
    toLoad = undefined;
    set({ openPartyListIdx: undefined, activePartySideListIdx: undefined });
    send('party_load_quiz', filename);
    // Zaraz po starcie programu żadna gra nie trwa, a przyciski próbuje się, zanim Party wejdzie na telewizor.
    send('set_game_mode', 'party');
  });
  connection.on('party_played_file', ({ filename, quiz }) =>
    set({ currentFile: filename, quiz, ...(filename !== state.currentFile && { chosenFile: filename }) }),
  );
  connection.on('party_side_lists', (partySideLists) => set({ partySideLists }));
  connection.on('party_golden_list', takeGolden);
  connection.on('party_golden_updated', takeGolden);
  connection.on('golden_list_prefs', ({ partyQuiz }) => set({ partyGoldenListEnabled: partyQuiz !== false }));
  connection.on('party_qr_buttons', (qr) => set({ qr }));
  connection.on('party_run_error', ({ message }) => alert(`Błąd: ${message}`));
  connection.on('party_load_error', ({ filename, message }) => alert(`${message}: ${filename}`));

  return {
    state,
    connection,
    send,
    set,
    live() {
      const { server, quiz, currentFile, partySideLists } = state;
      return getLivePartyQuestionMeta(
        server,
        currentFile === server.activeFile ? quiz.questions : [],
        partySideLists,
      );
    },
    loadFile() {
      if (state.chosenFile === '') return alert('Wybierz plik.');
      toLoad = state.chosenFile;
      send('party_editor_load_file', toLoad);
    },
  };
}
