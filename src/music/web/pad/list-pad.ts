/*
 * Runs the pad page for the list game named in the body's data-game attribute. The config, bank
 * index, used ids and playing id live in module variables, and redraw builds the screen from them.
 * State from the connection and from the parent window meets in take, which ends in
 * applyBankIndex, and that redraws and reports the bank to the parent. Taps leave as play or stop
 * messages, swipes as bank deltas.
 */
import { html } from 'lit';
import type { ListStatePayload } from '../../common/events.ts';
import { type ListMode, MUSIC_GAMES } from '../../common/games.ts';
import { bankName } from '../../common/names.ts';
import {
  banksOf,
  clampIndex,
  DEFAULT_COLOR,
  type MusicTrack,
  type TrackListConfig,
} from '../../common/tracks.ts';
import { hear, isIndex, tell } from '../messages.ts';
import { watchTouches } from '../swipe.ts';
import { markOf, tappedId, trackButton, updateProgressBar } from './buttons.ts';
import { emptyScreen, isFramed, openPad, waitScreen } from './pad-page.ts';

const game = MUSIC_GAMES[document.body.dataset.game as ListMode];
const { prefix } = game;
const isDance = prefix === 'kolvator';
const OFF = `${game.name} nie jest ${isDance ? 'włączony' : 'włączone'}. Włącz na komputerze.`;
const { connection, area, draw, startOnce, onceJoined } = openPad(game, { take });

let config: TrackListConfig | undefined;
let active = false;
let currentBankIndex = 0;
let usedIds = new Set<string>();
let playingTrackId: string | null = null;

const banks = () => banksOf(config ?? {}, isDance ? 'Lista' : 'Bank 1');

function button(track: MusicTrack) {
  const mark = markOf(track.id === playingTrackId, usedIds.has(track.id));
  return trackButton(track, mark, isDance ? undefined : track.color || DEFAULT_COLOR);
}

function redraw() {
  // Checked before active, which starts as false: the other order would say the game is off before
  // any state had come.
  if (!config) return draw(undefined, waitScreen('Ładowanie...', 'loading'));
  if (!active) return draw(undefined, waitScreen(OFF, 'offline'));
  const bank = banks()[currentBankIndex];
  // W ramce bank nazywa przełącznik panelu.
  const isNamed = !isFramed && (!isDance || banks().length > 1);
  draw(
    isNamed ? bankName(bank, currentBankIndex) : undefined,
    bank?.tracks.length
      ? html`<div class="tracks">${bank.tracks.map(button)}</div>`
      : emptyScreen('Brak utworów w tym banku'),
  );
}

function applyBankIndex(index: number) {
  const wanted = clampIndex(index, banks().length);
  // Only a real change of bank scrolls to the top, so a repeated state for the same bank keeps the
  // place in the list.
  if (wanted !== currentBankIndex) area.scrollTop = 0;
  currentBankIndex = wanted;
  redraw();
  // Posts nothing when the page is not framed, as parent is then the window itself. The gameId is
  // undefined until a config exists and '' when the config has no id.
  tell(parent, `${prefix}_bank_tab`, {
    index: currentBankIndex,
    banks: banks().map(bankName),
    gameId: config && (config.musicGameId ?? ''),
  });
}

function take(state: ListStatePayload) {
  active = state.active;
  config = state.config ?? config;
  if (state.usedIds) usedIds = new Set(state.usedIds);
  // Null clears the playing track, while a missing value keeps it, unless the game is inactive,
  // when a missing value clears it too.
  if (state.playingTrackId !== undefined || !active) playingTrackId = state.playingTrackId ?? null;
  // Even an unchanged index goes through here, because a new config may have fewer banks.
  applyBankIndex(state.activeBankIndex ?? currentBankIndex);
}

function markPlaying(trackId: string | null) {
  playingTrackId = trackId;
  redraw();
}

/** Przycisk zmienia się od razu; serwer potem potwierdza albo prostuje. */
function handleTrackClick(target: Element) {
  const trackId = tappedId(target);
  if (trackId === undefined) return;
  const isPlaying = trackId === playingTrackId;
  if (connection.send(isPlaying ? `${prefix}_stop` : `${prefix}_play`, trackId))
    markPlaying(isPlaying ? null : trackId);
}

function setBank({ index }: { index?: unknown }) {
  if (isIndex(index)) applyBankIndex(index);
}

connection.on(`${prefix}_state`, (state) => {
  startOnce(state.active);
  take(state);
});
connection.on(`${prefix}_set_bank`, setBank);
// An end reported for another track is ignored, so a late one can't clear the track now playing.
connection.on(`${prefix}_ended`, ({ trackId }) => trackId === playingTrackId && markPlaying(null));
connection.on('admin_auth_required', () => markPlaying(null));
if (prefix === 'kolvator') connection.on('kolvator_playing', ({ trackId }) => markPlaying(trackId ?? null));
else {
  connection.on(`${prefix}_used`, ({ trackId }) => {
    // Added before the redraw; the button shows 'used' once the track stops playing.
    usedIds.add(trackId);
    markPlaying(trackId);
  });
  connection.on(`${prefix}_progress`, ({ trackId, progress }) => {
    if (trackId === playingTrackId) updateProgressBar(area, progress);
  });
}

const panel = () => parent;
hear(panel, `${prefix}_set_bank`, setBank);
hear(panel, `${prefix}_bootstrap`, (sent) => {
  take({
    config: sent.config as TrackListConfig | undefined,
    active: typeof sent.active === 'boolean' ? sent.active : active,
  });
  // Comes after take, so the index is clamped against the banks just sent. A missing index fails
  // isIndex and leaves the bank as it was.
  setBank({ index: sent.targetBankIndex });
});

watchTouches(area, {
  tap: onceJoined(handleTrackClick),
  swipe: (delta) => banks().length > 1 && connection.send(`${prefix}_bank_delta`, { delta }),
});
redraw();
