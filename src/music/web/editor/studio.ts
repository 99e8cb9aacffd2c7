/*
 * Runs the page where music games are put together, saved and reordered. The state lives in module
 * variables: actions change games, selected or the icon picker in place and then call redraw,
 * which renders the whole page again. The editor document reads and replaces the games through
 * content and show, while the track rows ask for the selected game each time. Loading gates
 * everything: until it is done neither the studio nor the save button is drawn.
 */
import { html, nothing, render } from 'lit';
import { live } from 'lit/directives/live.js';
import { ref } from 'lit/directives/ref.js';
import { counted } from '../../../core/common/polish.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { agreesTo } from '../../../ui/web/editor/ask.ts';
import { createEditorDocument } from '../../../ui/web/editor/document.ts';
import { keepPageOnDrop } from '../../../ui/web/editor/file-drop.ts';
import { sayOnFailure, saySuccess } from '../../../ui/web/editor/status.ts';
import { MUSIC_GAMES } from '../../common/games.ts';
import { uid } from '../../common/names.ts';
import {
  DAMAGED,
  GAME_ICON,
  LONGEST_ICON,
  LONGEST_NAME,
  type MusicGame,
  type MusicGamesReply,
} from '../../common/studio.ts';
import { ask } from '../ask.ts';
import { EditorDnd } from './editor-dnd.ts';
import { cloneTracks } from './intake.ts';
import { COPY_SHAPE, drawnSign } from './list-banks.ts';
import { askSaveChanges, button, createLoading, editorFrame, leaveWithoutSaving } from './page.ts';
import { createLegacyImport } from './studio-import.ts';
import { createLoudnessLine } from './studio-loudness.ts';
import { createTrackRows, FRAGMENTS, trackCount } from './track-rows.ts';

const ICONS =
  '🎤 🎙️ 🎶 🎵 🎸 🥁 🎹 🎷 🎺 🪩 💃 🕺 👑 ❤️ 🔥 ⭐ 🎉 🥂 💍 🎂 🎄 🎃 ⚽ 🏆 😂 🤘 📻 🇵🇱 👨‍👩‍👧 🧒'.split(' ');
const API = '/api/music-games';
const ONLY_FILE = 'music-games';
/** Serwer dopiero ustawia kopie w kolejce. */
const AFTER_SAVE_MS = 800;

/**
 * The remainder keeps the index inside ICONS, so icons start over from the first one when
 * positions run past the end.
 */
const newGame = (position: number): MusicGame => ({
  id: uid(),
  name: 'Nowa gra',
  icon: ICONS[position % ICONS.length] as string,
  screenGraphic: '',
  tracks: [],
});

/**
 * The selected game has to be the very object that sits in games: the pressed tab, duplicating and
 * removing all find it by identity. Between actions the list holds at least one game.
 */
let selected = newGame(0);
let games = [selected];
let isPickingIcon = false;

/**
 * redraw and insert are function declarations further down. They are hoisted, so they can be
 * handed over here before their bodies appear.
 */
const loading = createLoading(redraw);
const loudness = createLoudnessLine(redraw);
const oldLists = createLegacyImport((game) => insert(game), redraw);
/**
 * Passed as a function because selected is reassigned; a plain value would tie the rows to the
 * first game.
 */
const rows = createTrackRows(FRAGMENTS, () => selected, redraw);
const file = createEditorDocument<MusicGame[]>({
  content: () => games,
  // An empty list from the server is replaced by one blank game, so the form has something to
  // edit.
  show(loaded) {
    selected = loaded[0] ?? newGame(0);
    games = loaded.length > 0 ? loaded : [selected];
  },
  load: async () => (await ask<MusicGamesReply>('GET', API)).games,
  // Names are trimmed only in the copies being sent. Trimming the games themselves would take away
  // a space while someone is still typing the next word.
  save: async () =>
    void (await ask('POST', API, { games: games.map((game) => ({ ...game, name: game.name.trim() })) })),
  takenQuestion: 'Zastąpić dotychczasowy plik z grami muzycznymi? Trafi do Kosza.',
});

function select(game: MusicGame) {
  selected = game;
  redraw();
}

function insert(game: MusicGame, position = games.length) {
  games.splice(position, 0, game);
  select(game);
}

function change(fields: Partial<MusicGame>) {
  Object.assign(selected, fields);
  redraw();
}

function addGame() {
  // insert redraws before it returns, so the name field already holds the new name. Selecting that
  // text lets the first keystroke replace it.
  insert(newGame(games.length));
  document.querySelector<HTMLInputElement>('#game-name')?.select();
}

function duplicateGame() {
  const name = `${selected.name || 'Gra'} (kopia)`;
  // The id is replaced after the spread so that the copy doesn't share it. A game at index 2 gets
  // its copy at index 3.
  insert({ ...selected, id: uid(), name, tracks: cloneTracks(selected.tracks) }, games.indexOf(selected) + 1);
}

async function removeGame() {
  const question = `Usunąć grę „${selected.name}”? (zniknie też jej kafelek w panelu)`;
  if (!(await agreesTo('Usuń', question))) return;
  const position = games.indexOf(selected);
  games.splice(position, 1);
  // After the removal the same index holds the next game. If the last of three goes, games[2] is
  // undefined and at(-1) gives the one before it. Only an emptied list gives neither.
  const neighbour = games[position] ?? games.at(-1);
  if (neighbour) select(neighbour);
  else insert(newGame(0));
}

async function saveGames(silent = false): Promise<boolean> {
  // Before loading is done, games holds just the blank starting game, and saving it would put that
  // in place of the stored ones.
  const isSaved = loading.isDone && (await sayOnFailure('Błąd zapisu: ', () => file.save(ONLY_FILE)));
  if (isSaved && !silent) saySuccess(`Zapisano ${counted(games.length, 'grę', 'gry', 'gier')}`);
  setTimeout(loudness.refreshLoudness, AFTER_SAVE_MS);
  redraw();
  return isSaved;
}

/** Kopia uszkodzonego pliku leży już obok. */
function startAnew() {
  loading.giveUp();
  file.replace([]);
  redraw();
}

async function closeEditor() {
  // Leaving goes ahead when nothing is unsaved, when saving is declined or when it succeeds. A
  // failed save keeps the editor open with its changes.
  if (file.unsaved && (await askSaveChanges()) && !(await saveGames(true))) return;
  leaveWithoutSaving(file, games);
}

/**
 * Lit passes undefined when the element goes away, hence the optional parameter.
 */
function sortGames(strip?: Element) {
  EditorDnd.sortable(strip, {
    item: '.game',
    grid: true,
    onMove(from, to) {
      // The selection is held as an object and not as an index, so the same game stays open after
      // the move.
      EditorDnd.moveInArray(games, from, to);
      redraw();
    },
  });
}

/**
 * A blank name is shown by position, so the second game reads “Gra 2”. This is display only and
 * isn't written into the game.
 */
const gameTab = (game: MusicGame, position: number) => html`
  <button type="button" class="button game" title=${game.name} aria-pressed=${game === selected} @click=${() => select(game)}>
    <span>${game.icon || GAME_ICON}</span>
    <b>${game.name.trim() || `Gra ${position + 1}`}</b>
    <small>${game.tracks.length} utw.</small>
  </button>`;

/**
 * Leaving out icon, or passing undefined, keeps the current one. The text field uses this:
 * clearing it sends undefined, so the game isn't left without an icon.
 */
function pickIcon(isShown: boolean, icon = selected.icon) {
  isPickingIcon = isShown;
  change({ icon });
}

const iconPicker = () => html`
  <div class="card icons picker">
    ${ICONS.map((icon) => html`<button type="button" aria-pressed=${icon === selected.icon} @click=${() => pickIcon(false, icon)}>${icon}</button>`)}
    <input
      placeholder="inna" title="Wklej dowolną emoji" maxlength=${LONGEST_ICON}
      @input=${(event: Event) => pickIcon(true, fieldValue(event).trim() || undefined)}
    >
  </div>`;

const door = ({ slug, name }: (typeof MUSIC_GAMES)['spiewaj' | 'bitwa']) =>
  html`<a href="/${slug}.html?editor=1">${name}</a>`;

const studioView = () => html`
  ${loudness.view()}
  <p class="muted small">
    Każda gra dostaje własny kafelek w panelu admina (zakładka Gry). Nadaj jej nazwę i ikonę, potem dodaj fragmenty —
    upuść nagrania, .vdjsample albo listę z VirtualDJ. Kolejność zmieniasz uchwytem ⠿ albo przeciągając kafelki gier.
  </p>
  <div class="games" ${ref(sortGames)}>
    ${games.map(gameTab)} ${button(html`<span>+</span><b>Nowa gra</b>`, addGame, 'quiet')}
  </div>
  <div class="line">
    ${button(selected.icon || GAME_ICON, () => pickIcon(!isPickingIcon), 'game-icon', 'Zmień ikonę')}
    <input
      id="game-name" placeholder="Nazwa gry, np. Vavedor erera – wesele" maxlength=${LONGEST_NAME}
      .value=${live(selected.name)} @input=${(event: Event) => change({ name: fieldValue(event) })}
    >
    <span class="muted">${trackCount(selected)}</span>
  </div>
  ${isPickingIcon ? iconPicker() : nothing}
  <div class="line wrap">
    ${button(html`${drawnSign(COPY_SHAPE)}&nbsp;Duplikuj grę`, duplicateGame)}
    ${button('⇩ Importuj ze starych list', oldLists.toggle)}
    ${button('🗑 Usuń grę', removeGame, 'danger')}
  </div>
  ${oldLists.view()} ${rows()}`;

function redraw() {
  // Starting anew is offered only for a damaged file. For other problems, such as a lost
  // connection, the stored games may be intact.
  const wayOut = loading.problem?.startsWith(DAMAGED) ? button('Zacznij od nowa', startAnew) : nothing;
  const content = loading.isDone ? studioView() : [loading.view('Nie udało się wczytać gier:'), wayOut];
  const commands = html`
    ${loading.isDone ? button('💾 Zapisz', saveGames, file.unsaved ? 'main unsaved' : 'main') : nothing}
    <p class="small muted">Edytory list: ${door(MUSIC_GAMES.spiewaj)} · ${door(MUSIC_GAMES.bitwa)}</p>`;
  render(editorFrame('🎶 Rerizo vidu vivevorado', closeEditor, content, commands), document.body);
}

addEventListener('keydown', (event) => {
  // Lower-casing makes the shortcut work with Caps Lock or Shift too. Other keys leave before
  // preventDefault, which holds back the browser's own save dialog.
  if (event.key.toLowerCase() !== 's' || !(event.ctrlKey || event.metaKey)) return;
  event.preventDefault();
  void saveGames();
});
keepPageOnDrop();
// Loudness is asked about only after the games have opened, and without waiting for it, so a slow
// answer doesn't delay the editor.
void loading.start(async () => {
  await file.open(ONLY_FILE);
  void loudness.refreshLoudness();
});
