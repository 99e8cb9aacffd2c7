/*
 * Edits the tiles of a sampler set and manages the sets: creating, saving, renaming, deleting and
 * choosing. The current set is one variable, read by the bar and the cards through callbacks and
 * replaced on loading. On reading, the first bank's tiles are taken out for editing, and on saving
 * they are put back in front of the other banks. Each save first passes a check of how many tiles
 * are filled. Starting and bank assignment are handed to a separate object.
 */
import { html, nothing } from 'lit';
import { agreesTo, askName } from '../../../ui/web/editor/ask.ts';
import { hasUploads } from '../../../ui/web/editor/document.ts';
import { sayError, sayOnFailure, saySuccess } from '../../../ui/web/editor/status.ts';
import { apiOf, MUSIC_GAMES } from '../../common/games.ts';
import { cleanConfigName, DEFAULT_NAME } from '../../common/names.ts';
import {
  type MusicTile,
  readTile,
  type SamplerConfig,
  TILE_COUNT,
  type TileBank,
} from '../../common/tiles.ts';
import { createBankAssignment } from './bank-assignment.ts';
import { createConfigBar } from './config-bar.ts';
import { button, closeEditor, type Editor, type EditorPage, editorFrame } from './page.ts';
import { createTileCards } from './tile-cards.ts';

const api = apiOf(MUSIC_GAMES.sampler);

/** Edytor pokazuje pierwszy bank zestawu; pozostałe wracają do pliku nietknięte. */
interface EditedSet {
  tiles: MusicTile[];
  banks: TileBank[];
}

/**
 * All four fields are required, and one with nothing but spaces counts as empty.
 */
const isTileFilled = ({ color, audio, image, label }: MusicTile) =>
  [color, audio, image, label].every((field) => field.trim());

/** Po przestawieniu kafelków numer z końca bywa już zajęty. */
function withCount(tiles: readonly MusicTile[], count: number): MusicTile[] {
  // Cuts a longer set, so going from 10 tiles to 8 drops the last two; slice leaves the array
  // passed in untouched.
  const kept = tiles.slice(0, count);
  // The loop ends on the number of tiles, not on the counter. With eight tiles kept, one of them
  // already t8, and ten wanted, 8 is skipped and 9 and 10 are used.
  for (let number = kept.length; kept.length < count; number++) {
    if (!kept.some(({ id }) => id === `t${number}`)) kept.push(readTile({ color: '#0000ff' }, number));
  }
  return kept;
}

const blankSet = (count = TILE_COUNT): EditedSet => ({ tiles: withCount([], count), banks: [] });

function readSet(config: unknown, exists: boolean): EditedSet {
  // Za zestaw, którego nie ma, serwer podaje banki, które akurat grają.
  if (!exists) return blankSet();
  const { banks, tileCount } = config as SamplerConfig;
  // The banks are a deep copy, so editing the tiles doesn't reach it. A set without banks gets
  // blank tiles.
  return { tiles: withCount(banks[0]?.tiles ?? [], tileCount), banks: structuredClone(banks) };
}

/**
 * With one bank or none the tiles are written directly. With three, the first keeps its other
 * fields but receives the edited tiles, and the second and third follow unchanged.
 */
function getConfigToSave({ tiles, banks: [first, ...others] }: EditedSet) {
  const tileCount = tiles.length;
  return others.length > 0 ? { tileCount, banks: [{ ...first, tiles }, ...others] } : { tileCount, tiles };
}

export function createSamplerEditor({ redraw, status }: EditorPage): Editor {
  let set = blankSet();
  const show = (next: EditedSet) => {
    set = next;
  };
  const bar = createConfigBar({
    api,
    content: () => set,
    show,
    read: readSet,
    sent: getConfigToSave,
    redraw,
  });
  const assignment = createBankAssignment(api, bar.names, redraw);
  const cards = createTileCards({ api, tiles: () => set.tiles, redraw, links: true });

  // With 0 of 8 filled it reports an error and refuses, with 8 of 8 it agrees without asking, and
  // with 5 of 8 the user decides.
  async function confirmPartialTiles(): Promise<boolean> {
    const [filled, total] = [set.tiles.filter(isTileFilled).length, set.tiles.length];
    if (filled === 0) sayError('Wypełnij co najmniej jeden kafelek (kolor, dźwięk, ikona, opis).');
    const question = `Wypełniono tylko ${filled} z ${total} kafelków. Chcesz zapisać czy edytować dalej?`;
    return filled === total || (filled > 0 && agreesTo('Zapisz', question));
  }

  const showSaveAs = () => bar.showSaveAs(`${bar.currentName()}_kopia`);

  // False when the user prefers to go on editing, so callers announce success only after a real
  // save.
  const persist = async (name: string) =>
    (await confirmPartialTiles()) && bar.persistConfig(name, 'Błąd zapisu: ');

  async function saveConfig() {
    // A name still being typed takes precedence over saving under the current one.
    if (bar.saveTyped()) return;
    if (bar.isNew()) return showSaveAs();
    if (await persist(bar.currentName())) saySuccess(`Zapisano zestaw „${bar.currentName()}”.`);
  }

  async function saveConfigAs(typed: string) {
    if (!cleanConfigName(typed)) return sayError('Podaj nazwę.');
    // The message takes the name from the bar, since the saved one may differ from what was typed.
    if (await persist(typed)) saySuccess(`Zapisano jako: ${bar.currentName()}`);
  }

  async function newConfig() {
    const question = 'Utworzyć nową pustą konfigurację? Niezapisane zmiany zostaną utracone.';
    // The new set keeps the current number of tiles.
    if ((!set.tiles.some(isTileFilled) && !hasUploads()) || (await agreesTo('Utwórz nową', question)))
      bar.newConfig(blankSet(set.tiles.length));
  }

  async function renameConfig() {
    const oldName = bar.currentName();
    // Before loading has finished this gives false, and the rename ends without asking.
    const typed = bar.loading.isDone && (await askName('Nowa nazwa konfiguracji:', oldName));
    if (!typed) return;
    const newName = cleanConfigName(typed) || 'konfiguracja';
    if (newName === oldName) return;
    if (!(await sayOnFailure('Błąd: ', () => bar.rename(oldName, newName)))) return;
    // Only after the rename succeeded, so that the assignment never refers to a name that wasn't
    // accepted.
    assignment.renamed(oldName, newName);
    saySuccess(`Zmieniono nazwę na: ${newName}`);
  }

  async function deleteConfig() {
    const name = bar.currentName();
    if (name === DEFAULT_NAME) return sayError('Nie można usunąć konfiguracji domyślnej.');
    if (!(await agreesTo('Usuń', `Usunąć konfigurację „${name}”?`))) return;
    if (!(await sayOnFailure('', () => bar.remove(name)))) return;
    // The open set no longer exists at this point, so the default one, which can't be deleted,
    // takes its place.
    await bar.loadConfigByName(DEFAULT_NAME);
    saySuccess('Usunięto.');
  }

  // Reloading the current set goes this way too, because it also discards unsaved changes.
  const choose = async (name: string) => (await bar.file.mayDrop()) && bar.loadConfigByName(name);

  const barView = () =>
    bar.view({
      label: 'Zestaw (konfiguracja):',
      menuTitle: 'Więcej: nowy, wczytaj ponownie, zapisz jako, zmień nazwę, usuń',
      menu: {
        '➕ Nowy zestaw': newConfig,
        '📂 Wczytaj ponownie': () => choose(bar.currentName()),
        'Zapisz jako…': showSaveAs,
        '✏️ Zmień nazwę': renameConfig,
        '🗑 Usuń zestaw': deleteConfig,
      },
      choose,
      namePlaceholder: 'Nazwa konfiguracji',
      saveAs: saveConfigAs,
    });

  function countChoice(count: number) {
    const pick = () => {
      // Only the edited set changes here; nothing is stored until it is saved.
      set.tiles = withCount(set.tiles, count);
      redraw();
    };
    return html`<button type="button" class="button" aria-pressed=${set.tiles.length === count} @click=${pick}>${count} kafelków</button>`;
  }

  const tilesView = () => html`
    ${assignment.view(bar.currentName())}
    <div class="line"><h2>Edycja kafelków zestawu</h2>${[8, 10].map(countChoice)}</div>
    ${cards()}`;

  const commands = () => [
    button('💾 Zapisz', saveConfig, 'main'),
    button('▶️ Włącz sampler', assignment.startSampler),
    status(),
  ];

  return {
    start: assignment.startSampler,
    // The assignment is loaded only once the attempt to load the set has ended.
    async load() {
      await bar.loadConfigByName();
      await assignment.loadBankAssignment();
    },
    // The commands stay hidden until loading is done, so the blank starting set can't be saved
    // over a stored one.
    view: () =>
      editorFrame(
        '🎛️ Ovra Sampler',
        () => closeEditor(bar.file, set),
        [barView(), bar.loading.isDone ? tilesView() : bar.loading.view('Nie udało się wczytać zestawu:')],
        bar.loading.isDone ? commands() : nothing,
      ),
  };
}
