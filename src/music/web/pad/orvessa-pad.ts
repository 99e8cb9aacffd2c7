import { html } from 'lit';
import type { OrvessaStatePayload } from '../../common/events.ts';
import { MUSIC_GAMES } from '../../common/games.ts';
import type { MusicTile } from '../../common/tiles.ts';
import { watchTouches } from '../swipe.ts';
import { markOf, tappedId, tileButton, updateProgressBar } from './buttons.ts';
import { emptyScreen, openPad, waitScreen } from './pad-page.ts';

const { connection, area, draw, startOnce } = openPad(MUSIC_GAMES.orvessa, { take });

let tiles: MusicTile[] | undefined;
let active = false;
let usedIds = new Set<string>();
let playing: string | null = null;

function content() {
  if (!tiles) return waitScreen('Ładowanie Orvessa...', 'loading');
  if (!active) return waitScreen('Orvessa nie jest włączony. Włącz na komputerze.', 'offline');
  if (!tiles.some(({ audio }) => audio)) return emptyScreen('8 kafelków czeka na dźwięki.');
  const buttons = tiles.map((tile) => tileButton(tile, markOf(tile.id === playing, usedIds.has(tile.id))));
  return html`<div class="tiles">${buttons}</div>`;
}
const redraw = () => draw(undefined, content());

function take(state: OrvessaStatePayload) {
  active = state.active;
  tiles = state.config?.tiles ?? tiles;
  if (state.usedIds) usedIds = new Set(state.usedIds);
  if (state.playingTileId !== undefined) playing = state.playingTileId;
  redraw();
}

connection.on('orvessa_state', (state) => {
  startOnce(state.active);
  take(state);
});
connection.on('orvessa_playing', ({ tileId }) => {
  playing = tileId;
  redraw();
});
connection.on('orvessa_used', ({ tileId }) => {
  usedIds.add(tileId);
  redraw();
});
connection.on('orvessa_progress', ({ tileId, progress }) => {
  if (tileId === playing) updateProgressBar(area, progress);
});

watchTouches(area, {
  tap(target) {
    const tileId = tappedId(target);
    if (tileId !== undefined) connection.send('orvessa_toggle', { tileId });
  },
});
redraw();
