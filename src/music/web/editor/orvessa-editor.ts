/*
 * Edits the single tile set of one game and can start that game with it. The tiles sit in one
 * variable: loading replaces it, the cards read it through a callback, and saving sends it whole.
 * Nothing can be saved until loading has finished.
 */
import { html, nothing } from 'lit';
import { createEditorDocument } from '../../../ui/web/editor/document.ts';
import { sayOnFailure, saySuccess } from '../../../ui/web/editor/status.ts';
import { apiOf, MUSIC_GAMES } from '../../common/games.ts';
import { type MusicTile, type OrvessaConfig, TILE_COUNT } from '../../common/tiles.ts';
import { ask } from '../ask.ts';
import { button, closeEditor, createLoading, type Editor, type EditorPage, editorFrame } from './page.ts';
import { createTileCards } from './tile-cards.ts';

const api = apiOf(MUSIC_GAMES.orvessa);
/**
 * The document needs a name to open and save, though the requests here don't send it.
 */
const ONLY_FILE = 'orvessa';

export function createOrvessaEditor({ redraw, status }: EditorPage): Editor {
  const loading = createLoading(redraw);
  let tiles: MusicTile[] = [];
  const cards = createTileCards({ api, tiles: () => tiles, redraw });
  const file = createEditorDocument<MusicTile[]>({
    content: () => tiles,
    show(loaded) {
      tiles = loaded;
    },
    load: async () => (await ask<{ config: OrvessaConfig }>('GET', `${api}/config`)).config.tiles,
    save: async () => void (await ask('POST', `${api}/config`, { config: { tileCount: TILE_COUNT, tiles } })),
  });

  // The button calls its handler without arguments, so a click on save leaves andStart false.
  async function save(andStart = false) {
    if (!loading.isDone || !(await sayOnFailure('Błąd zapisu: ', () => file.save(ONLY_FILE)))) return;
    // Starting is requested only after the save succeeded, and each of the two steps reports its
    // own failure.
    if (!andStart) saySuccess('Zapisano.');
    else if (await sayOnFailure('Błąd uruchomienia: ', () => ask('POST', `${api}/start`)))
      saySuccess('Orvessa włączona.');
  }
  const start = () => save(true);

  const content = () =>
    loading.isDone
      ? html`<h2>Edycja kafelków (8)</h2>${cards()}`
      : loading.view('Nie udało się wczytać kafelków:');
  const commands = () => [button('💾 Zapisz', save, 'main'), button('▶️ Włącz Orvessa', start), status()];

  return {
    start,
    // createLoading repeats a failed open until it succeeds.
    load: () => loading.start(() => file.open(ONLY_FILE)),
    view: () =>
      editorFrame(
        '🥁 Orvessa',
        () => closeEditor(file, tiles),
        content(),
        loading.isDone ? commands() : nothing,
      ),
  };
}
