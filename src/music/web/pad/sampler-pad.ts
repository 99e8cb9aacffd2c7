import { html } from 'lit';
import { styleMap } from 'lit/directives/style-map.js';
import type { SamplerStatePayload } from '../../common/events.ts';
import { MUSIC_GAMES } from '../../common/games.ts';
import { bankName } from '../../common/names.ts';
import { fitGrid } from '../../common/pad-look.ts';
import {
  type KolvatorBank,
  type SamplerPhoneView,
  samplerBanks,
  type TileBank,
  tileKey,
} from '../../common/tiles.ts';
import { hear, isIndex, tell } from '../messages.ts';
import { type Step, watchTouches } from '../swipe.ts';
import { markOf, tappedId, tileButton, trackButton, updateProgressBar } from './buttons.ts';
import { emptyScreen, isFramed, openPad, waitScreen } from './pad-page.ts';

/** Odstęp siatki od brzegów, z obu stron razem. */
const EDGES_PX = 24;

const overlay = new URLSearchParams(location.search).get('overlay') === '1';
const { connection, area, draw, startOnce, onceJoined } = openPad(MUSIC_GAMES.sampler, {
  query: '?shape=phone',
  take,
  overlay,
});

let config: SamplerPhoneView | undefined;
let active = false;
let bankIndex = 0;
let reportedIndex: number | undefined;
let usedIds = new Set<string>();
let playingKey: string | undefined;
let playingTrack: string | null = null;

/** Do banków Kolvatora nie da się przejść; widać je tylko, gdy nie ma żadnych kafelków. */
const tabCount = () => (config ? samplerBanks(config).length : 0);

function tiles({ tiles }: TileBank) {
  const fit = fitGrid(area.clientWidth - EDGES_PX, area.clientHeight - EDGES_PX, tiles.length);
  const sizes = fit ? { '--columns': fit.columns, '--side': `${fit.side}px` } : {};
  return html`
    <div class="tiles ${fit ? 'fitted' : ''}" style=${styleMap(sizes)}>
      ${tiles.map((tile) => {
        const key = tileKey(bankIndex, tile.id);
        return tileButton(tile, markOf(key === playingKey, usedIds.has(key)));
      })}
    </div>`;
}

const danceTracks = ({ tracks }: KolvatorBank) =>
  tracks.length === 0
    ? waitScreen('Brak utworów w Kolvatorze. Dodaj piosenki w panelu Kolvatora.')
    : html`<div class="tracks">${tracks.map((track) => trackButton(track, markOf(track.id === playingTrack, false)))}</div>`;

function redraw() {
  if (!config) return draw(undefined, waitScreen('Ładowanie samplera...', 'loading'));
  if (!active)
    return draw(undefined, waitScreen('Sampler nie jest włączony. Włącz na komputerze.', 'offline'));
  const bank = config.banks[bankIndex];
  if (!bank || ('tiles' in bank && bank.tiles.length === 0))
    return draw(undefined, emptyScreen('Brak kafelków.'));
  // Kilka banków nazywa już przełącznik panelu nad ramką.
  const name = isFramed && tabCount() > 1 ? undefined : bankName(bank, bankIndex);
  draw(name, 'tiles' in bank ? tiles(bank) : danceTracks(bank));
  if (reportedIndex !== bankIndex) {
    tell(parent, 'tramvela_sampler_bank_tab', {
      index: bankIndex,
      banks: samplerBanks(config).map(bankName),
    });
  }
  reportedIndex = bankIndex;
}

function take(state: SamplerStatePayload, wantedTab = bankIndex) {
  active = state.active;
  config = state.config ?? config;
  if (state.usedIds) usedIds = new Set(state.usedIds);
  bankIndex = wantedTab >= 0 && wantedTab < tabCount() ? Math.trunc(wantedTab) : 0;
  reportedIndex = undefined;
  redraw();
}

/** Bank spoza zakresu nic nie zmienia: panel może znać nowsze banki i zaraz je przyśle. */
function setBank({ index }: { index?: unknown }) {
  if (!isIndex(index) || index < 0 || index >= tabCount()) return;
  bankIndex = Math.trunc(index);
  redraw();
}

function stepBank({ delta }: { delta?: unknown }) {
  if (delta === 1 || delta === -1) setBank({ index: (bankIndex + delta + tabCount()) % tabCount() });
}

/** Bank zmienia się dopiero po słowie serwera, więc wszystkie pulpity idą równo. */
function swipe(step: Step) {
  if (!overlay && tabCount() > 1) connection.send('ovra_sampler_bank_delta', step);
  if (overlay && step === -1) tell(parent, 'tramvela_sampler_overlay_swipe');
}

function tap(target: Element) {
  const id = tappedId(target);
  if (id === undefined) return;
  if (tabCount() > 0) connection.send('ovra_sampler_toggle', { bankIndex, tileId: id });
  else connection.send('ovra_sampler_kolvator_toggle', id);
}

connection.on('ovra_sampler_state', (state) => {
  startOnce(state.active);
  take(state);
});
connection.on('ovra_sampler_playing', (tile) => {
  playingKey = tile.tileId === null ? undefined : tileKey(tile.bankIndex, tile.tileId);
  redraw();
});
connection.on('ovra_sampler_used', (tile) => {
  usedIds.add(tileKey(tile.bankIndex, tile.tileId));
  redraw();
});
connection.on('ovra_sampler_progress', (tile) => {
  if (tileKey(tile.bankIndex, tile.tileId) === playingKey) updateProgressBar(area, tile.progress);
});
connection.on('ovra_sampler_kolvator_playing', (trackId) => {
  playingTrack = trackId;
  redraw();
});
if (!overlay) {
  connection.on('ovra_sampler_set_bank', setBank);
  connection.on('ovra_sampler_bank_delta', stepBank);
}

const panel = () => parent;
hear(panel, 'ovra_sampler_set_bank', setBank);
hear(panel, 'ovra_sampler_bank_delta', stepBank);
hear(panel, 'tramvela_sampler_bootstrap', ({ config, active, targetTabIndex }) => {
  if (!config) return;
  take(
    { config: config as SamplerPhoneView, active: Boolean(active) },
    isIndex(targetTabIndex) ? targetTabIndex : undefined,
  );
});

watchTouches(area, { tap: onceJoined(tap), swipe });
new ResizeObserver(() => requestAnimationFrame(redraw)).observe(area);
redraw();
tell(parent, 'tramvela_sampler_iframe_ready');
