import './music-tab.css';
import { html, render } from 'lit';
import type { MusicAudioMode } from '../../../core/common/views.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { alertOnFailure } from '../../../ui/web/requests.ts';
import type { ListStatePayload } from '../../common/events.ts';
import { apiOf, MUSIC_GAMES } from '../../common/games.ts';
import { GAME_ICON, type MusicGame, type MusicGamesReply } from '../../common/studio.ts';
import { ask, askQuietly } from '../ask.ts';
import { createEmbeddedPad } from './embedded-pad.ts';
import { mountSamplerOverlay } from './sampler-overlay.ts';

interface MusicTileEntry {
  mode: MusicAudioMode;
  /** Gra ze studia. */
  gameId?: string;
  icon: string;
  label: string;
  caption: string;
}

const MUSIC_MODES: readonly MusicTileEntry[] = [
  { mode: 'sampler', icon: '🎛️', label: 'Ovra Sampler', caption: 'Kafelki' },
  { mode: 'orvessa', icon: '🥁', label: 'Orvessa', caption: '8 kafelków' },
  { mode: 'kolvator', icon: '🎵', label: 'Kolvator', caption: 'Muzyka do tańca' },
];

const studioTile = ({ id, icon, name, tracks }: MusicGame): MusicTileEntry => ({
  mode: 'spiewaj',
  gameId: id,
  icon: icon || GAME_ICON,
  label: name,
  caption: `${tracks.length} utw.`,
});

/** Lista włączona na laptopie. */
const LIST_TILE: MusicTileEntry = {
  mode: 'spiewaj',
  icon: GAME_ICON,
  label: MUSIC_GAMES.spiewaj.name,
  caption: '',
};

const api = ({ mode }: MusicTileEntry) => apiOf(MUSIC_GAMES[mode]);

const start = (tile: MusicTileEntry, body?: { unlessAnyIsOn: true }) =>
  tile.gameId
    ? ask('POST', '/api/music-games/start', { id: tile.gameId, ...body })
    : ask('POST', `${api(tile)}/start`, { ...body });

/** Drugi telefon mógł ją wyłączyć albo włączyć w jej miejsce inną. */
async function isOn(tile: MusicTileEntry): Promise<boolean> {
  const state = await ask<ListStatePayload & { onTop?: boolean }>('GET', `${api(tile)}/config`);
  return state.active && !state.onTop && state.config?.musicGameId === tile.gameId;
}

/** Zakładka „Gry”: jedna gra muzyczna naraz. Pulpit stoi w ramce, a dźwięk gra z telewizora. */
export function mountMusicTab(tab: HTMLElement, connection: Connection): void {
  const pad = createEmbeddedPad(connection, followGame);
  let studio: MusicTileEntry[] = [];
  let studioNote = 'Wczytuję gry…';
  let open: MusicTileEntry | undefined;
  /** Dotknięty kafelek, którego gra jeszcze się włącza. */
  let opening: MusicTileEntry | undefined;
  let steps = Promise.resolve();

  const isSame = (tile: MusicTileEntry, other?: MusicTileEntry) =>
    tile.mode === other?.mode && tile.gameId === other.gameId;

  /** Szybkie dotknięcia idą po kolei, inaczej zatrzymanie mogłoby wyprzedzić start. */
  function inTurn(step: () => Promise<unknown>) {
    steps = steps.then(step).then(draw, console.error);
  }

  async function loadMusicGameTiles() {
    const reply = await askQuietly<MusicGamesReply>('GET', '/api/music-games');
    if (reply) studio = reply.games.map(studioTile);
    studioNote = reply
      ? 'Brak gier — dodaj je w Rerizo vidu vivevorado na komputerze.'
      : 'Nie udało się wczytać gier.';
    draw();
  }

  function load(tile: MusicTileEntry) {
    open = tile;
    connection.send('music_audio_load', { mode: tile.mode });
    pad.loadMusicPanelIframe(MUSIC_GAMES[tile.mode]);
  }

  /** Drugi gospodarz włączył w tym samym silniku inną grę: pulpit pokazuje już jej utwory. */
  function followGame(gameId: string) {
    if (open?.mode !== 'spiewaj' || (open.gameId ?? '') === gameId) return;
    open = studio.find((tile) => tile.gameId === gameId) ?? LIST_TILE;
    draw();
  }

  function hidePad() {
    open = undefined;
    pad.blank();
  }

  async function closeMusicMode(next?: MusicTileEntry) {
    const closing = open;
    if (!closing) return;
    const closed = pad.id();
    hidePad();
    // Następna gra ze studia stoi już w tym samym silniku.
    if (closing.mode === next?.mode) return;
    if (await isOn(closing).catch(() => false))
      await askQuietly('POST', `${api(closing)}/stop`, { pad: closed });
  }

  /** Po odświeżeniu panelu albo z drugiego telefonu wraca się do trwającej gry, z jej bankiem i zagranymi utworami. */
  async function join(tile: MusicTileEntry) {
    if (await isOn(tile)) return;
    await start(tile);
    if (tile.mode === 'kolvator') connection.send('kolvator_set_bank', { index: 0 });
  }

  async function openTile(tile: MusicTileEntry) {
    const joined = await alertOnFailure(tile.gameId ? 'Gra: ' : 'Błąd: ', () => join(tile));
    if (joined) {
      await closeMusicMode(tile);
      load(tile);
    }
    if (opening === tile) opening = undefined;
    draw();
    if (joined) tab.querySelector('.music-pad')?.scrollIntoView({ block: 'end' });
  }

  /** Na wolnym Wi-Fi drugie stuknięcie zamknęłoby grę, którą pierwsze dopiero włącza. */
  function tapTile(tile: MusicTileEntry) {
    if (isSame(tile, opening)) return;
    if (!opening && isSame(tile, open)) return inTurn(() => closeMusicMode());
    opening = tile;
    draw();
    inTurn(() => openTile(tile));
  }

  /** Program włączony na nowo nie pamięta gier, ale inny telefon mógł też włączyć następną. */
  async function resume() {
    if (!open) return;
    await start(open, { unlessAnyIsOn: true });
    if (await isOn(open)) load(open);
    else hidePad();
  }

  const tileButton = (tile: MusicTileEntry) => html`
    <button type="button" class="button tile" aria-pressed=${isSame(tile, opening ?? open)} @click=${() => tapTile(tile)}>
      <span aria-hidden="true">${tile.icon}</span>${tile.label}<small>${tile.caption}</small>
    </button>`;

  function draw() {
    render(
      html`
        <h2>🎵 Gry muzyczne</h2>
        <p class="muted small">Dotknij — otwórz panel trybu, dotknij ponownie — zamknij. Swipe w prawo w dowolnym miejscu = Sampler.</p>
        <div class="music-tiles">${MUSIC_MODES.map(tileButton)}</div>
        <h2>🎤 Gry z piosenkami</h2>
        <p class="muted small">Dotknij — gra na TV, panel z utworami otwiera się niżej. Gry układasz w Studiu gier muzycznych na komputerze.</p>
        ${studio.length > 0 ? html`<div class="music-tiles">${studio.map(tileButton)}</div>` : html`<p>${studioNote}</p>`}
        <div class="music-pad" ?hidden=${!open}>
          <div class="music-head no-swipe">
            <button type="button" class="button" @click=${() => inTurn(() => closeMusicMode())}>Zamknij</button>
            <b>${open?.icon} ${open?.label}</b>
            ${pad.switcher}
          </div>
          ${pad.frame}
        </div>`,
      tab,
    );
  }

  connection.onConnect(() => {
    void loadMusicGameTiles();
    inTurn(resume);
  });
  connection.on('music_games_updated', loadMusicGameTiles);
  mountSamplerOverlay(connection);
  draw();
}
