/*
 * Builds the list editor, with texts and rows chosen by the game's mode. The edited list sits in
 * one variable which the bar, the tabs and the track rows reach through callbacks, so replacing it
 * switches them all. Saving goes through the bar; a list without a name first asks for one, and
 * whatever was to follow waits until it is saved. Starting a game takes the same route: end a
 * studio game, load if needed, save, then start.
 */
import { html, nothing } from 'lit';
import { agreesTo } from '../../../ui/web/editor/ask.ts';
import { hasUploads } from '../../../ui/web/editor/document.ts';
import { sayError, sayOnFailure, saySuccess } from '../../../ui/web/editor/status.ts';
import type { ListStatePayload } from '../../common/events.ts';
import { apiOf, type ListGameInfo } from '../../common/games.ts';
import { cleanConfigName, DEFAULT_NAME, uid } from '../../common/names.ts';
import { banksOf, iterMusicGameTracks, type TrackBank, type TrackListConfig } from '../../common/tracks.ts';
import { ask } from '../ask.ts';
import { createConfigBar } from './config-bar.ts';
import { createListBanks } from './list-banks.ts';
import {
  askSaveChanges,
  button,
  type Editor,
  type EditorPage,
  editorFrame,
  leaveWithoutSaving,
} from './page.ts';
import { createTrackRows, DANCE, FRAGMENTS, trackCount } from './track-rows.ts';

type EditedList = TrackListConfig & { banks: TrackBank[] };

const FRAGMENT_TEXTS = {
  icon: '🎤',
  firstBank: 'Bank 1',
  heading: 'Fragmenty muzyczne',
  help: 'Nazwa banku i opisy zapisują się przy ikonie zapisu. Nagrania, .vdjsample i listy VDJ — upuść na plus albo kliknij. Kolor kafelka wybierasz przy utworze.',
  noTracks: 'Dodaj co najmniej jeden fragment muzyczny.',
};

const DANCE_TEXTS: typeof FRAGMENT_TEXTS = {
  icon: '🎵',
  firstBank: 'Lista',
  heading: 'Utwory do tańca',
  help: 'Nazwa banku i opisy zapisują się przy ikonie zapisu. Nagrania i listy VDJ — upuść na plus albo kliknij.',
  noTracks: 'Dodaj co najmniej jeden utwór (upuść plik na pole z plusem).',
};

/** Edytor list wszystkich trzech gier. Lista wczytana tutaj staje się też tą, która gra. */
export function createListEditor(game: ListGameInfo, { redraw, status, edit }: EditorPage): Editor {
  const api = apiOf(game);
  // Decides the texts, the kind of track rows and whether a newly shown list returns to its first
  // bank.
  const isDance = game.mode === 'kolvator';
  const texts = isDance ? DANCE_TEXTS : FRAGMENT_TEXTS;
  // A function, so each empty list gets its own id and array. It holds one bank because the tabs
  // need a current one.
  const emptyList = (): EditedList => ({ banks: [{ id: uid(), name: texts.firstBank, tracks: [] }] });
  let list = emptyList();
  /** Co ma się stać, gdy nowa lista dostanie nazwę. */
  let afterSaveAs: (() => unknown) | undefined;

  function ensureBanks(config: unknown): EditedList {
    const stored = config as TrackListConfig;
    // Thrown to whoever is loading, so a studio game never becomes the edited list.
    if (stored.musicGameId) throw new Error('trwa gra ze studia. Zamknij ją w panelu na telefonie.');
    // Fills in missing ids on the received object itself; existing ids stay.
    for (const track of iterMusicGameTracks(stored)) track.id ||= uid();
    // The top-level tracks are blanked so that the banks are the only place where tracks are
    // edited. JSON leaves out an undefined field.
    return { ...stored, tracks: undefined, banks: banksOf(stored, texts.firstBank) };
  }

  function show(next: EditedList) {
    list = next;
    // `banks` is declared further down, so show must not be called before the editor is fully
    // built.
    if (isDance) banks.selectFirst();
  }

  const bar = createConfigBar({ api, content: () => list, show, read: ensureBanks, redraw });
  const banks = createListBanks(() => list.banks, redraw);
  const rows = createTrackRows(isDance ? DANCE : FRAGMENTS, banks.getCurrentBank, redraw);
  const hasTracks = () => iterMusicGameTracks(list).length > 0;

  // Called without an argument it also clears an action left from an earlier, abandoned naming, so
  // a plain save won't start a game. For a list called "wesele" it suggests "wesele_kopia".
  function showSaveAs(then?: () => unknown) {
    afterSaveAs = then;
    bar.showSaveAs(bar.isNew() ? 'moja_lista' : `${bar.currentName()}_kopia`);
  }

  async function saveConfigAs(typed: string) {
    // After a failed save the waiting action is kept, so another attempt can still carry it out.
    if (!(await bar.persistConfig(cleanConfigName(typed) || 'lista', 'Błąd: '))) return;
    if (afterSaveAs) await afterSaveAs();
    else saySuccess(`Zapisano jako: ${bar.currentName()}`);
  }

  // Runs `next` only after a successful save. For a new list that happens later, in saveConfigAs,
  // once the name is given.
  async function saveThen(next: () => unknown) {
    if (bar.isNew()) showSaveAs(next);
    else if (await bar.persistConfig(bar.currentName(), 'Błąd: ')) await next();
  }

  function saveConfig() {
    // When the bar has taken over the save of a typed name, the ordinary save must not follow.
    if (bar.saveTyped()) return;
    return bar.isNew() ? showSaveAs() : saveThen(() => saySuccess('Zapisano.'));
  }

  async function settleChangesThen(next: () => unknown) {
    // Both "no changes" and "Nie" go straight on to `next`; only "Tak" saves first, and a failed
    // save then stops the action.
    await (bar.file.unsaved && (await askSaveChanges()) ? saveThen(next) : next());
  }

  const closeEditor = () => settleChangesThen(() => leaveWithoutSaving(bar.file, list));

  async function newConfig() {
    const question = 'Utworzyć nową pustą listę? Niezapisane zmiany zostaną utracone.';
    // An empty list with no uploads has nothing to lose, so no question is asked.
    if ((!hasTracks() && !hasUploads()) || (await agreesTo('Utwórz nową', question)))
      bar.newConfig(emptyList());
  }

  // There are three cases. An unsaved list is discarded and the default one loaded. If another
  // name exists, the current list is removed and the first other one opens: with a, b, c and b
  // open, that is a. The only list is emptied and saved instead. The middle case doesn't wait for
  // loading, so a list that won't load can still be deleted.
  async function deleteConfig() {
    const name = bar.currentName();
    const other = bar.names().find((each) => each !== name);
    if (bar.loading.isDone && bar.isNew()) {
      if (await agreesTo('Odrzuć', 'Odrzucić tę niezapisaną listę?'))
        await bar.loadConfigByName(DEFAULT_NAME);
    } else if (other) {
      if (!(await agreesTo('Usuń', `Usunąć listę „${name}”?`))) return;
      if (await sayOnFailure('', () => bar.remove(name))) await bar.loadConfigByName(other);
    } else if (
      bar.loading.isDone &&
      (await agreesTo('Wyczyść', 'To jedyna lista. Wyczyścić utwory i banki?'))
    ) {
      show(emptyList());
      await saveConfig();
    }
  }

  const start = () =>
    sayOnFailure('Błąd: ', async () => {
      // Dopóki trwa gra ze studia, zapis nie zmienia tego, co gra.
      const { config } = await ask<ListStatePayload>('GET', `${api}/config`);
      // Has to come before loading, because ensureBanks rejects a configuration that belongs to a
      // studio game.
      if (config?.musicGameId) await ask('POST', `${api}/stop`);
      if (!bar.loading.isDone) await bar.loadConfigByName();
      if (!hasTracks()) return sayError(texts.noTracks);
      // Pole na nazwę jest w edytorze.
      if (bar.isNew()) edit();
      // The name is read inside the callback, so a list named just now starts under its new name.
      await saveThen(() =>
        sayOnFailure('Błąd: ', () => ask('POST', `${api}/start`, { name: bar.currentName() })),
      );
    });

  const barView = () =>
    bar.view({
      label: 'Lista:',
      menuTitle: 'Więcej: nowa lista, zapisz jako, usuń',
      menu: { 'Nowa lista': newConfig, 'Zapisz jako…': () => showSaveAs(), 'Usuń listę': deleteConfig },
      // Unsaved changes are settled before another list replaces the current one.
      choose: (name) => settleChangesThen(() => bar.loadConfigByName(name)),
      namePlaceholder: 'Nazwa listy',
      saveAs: saveConfigAs,
    });

  const listView = () => html`
    ${banks.view()}
    <h2>${texts.heading} <span class="muted">${trackCount(banks.getCurrentBank())}</span></h2>
    <p class="muted small">${texts.help}</p>
    ${rows()}`;

  return {
    start,
    load: bar.loadConfigByName,
    // The save button appears only after loading, so the initial empty list can't overwrite the
    // stored one.
    view: () =>
      editorFrame(
        `${texts.icon} ${game.name}`,
        closeEditor,
        [barView(), bar.loading.isDone ? listView() : bar.loading.view('Nie udało się wczytać listy:')],
        [bar.loading.isDone ? button('💾 Zapisz', saveConfig, 'main') : nothing, status()],
      ),
  };
}
