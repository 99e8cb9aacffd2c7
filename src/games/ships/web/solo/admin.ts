import '../../../../ui/web/host-frame.ts';
import { html, nothing, render } from 'lit';
import { counted, countedShips } from '../../../../core/common/polish.ts';
import { cellKey, countBySize } from '../../../../ui/common/ships-board.ts';
import { connect } from '../../../../ui/web/connection.ts';
import {
  fullScreenElement,
  goFullScreen,
  noFullScreenToOffer,
  onFullScreenChange,
} from '../../../../ui/web/full-screen.ts';
import { fullScreenIcon } from '../../../../ui/web/full-screen-icon.ts';
import { createKeepAwake } from '../../../../ui/web/keep-awake.ts';
import { getJson } from '../../../../ui/web/requests.ts';
import { TramvelaGamesVolume } from '../../../../ui/web/volume-bar.ts';
import {
  CONFIG_ADDRESS,
  readSoloConfig,
  type ShipsSoloConfig,
  type ShipsSoloGame,
  type SoloShotResult,
} from '../../common/solo.ts';
import { type Pad, TramvelaShipsPadAim } from '../sea/aiming-pad.ts';
import { fleetRows, fleetTitle } from '../sea/sea.ts';
import { playPadFire, playPadHit, playPadMiss, wakeSoundOnTouch } from '../sea/sounds.ts';
import { soloBoard } from './solo-board.ts';

const connection = connect();
const padHost = document.createElement('div');

let screen: 'loading' | 'start' | 'aim' | 'result' = 'loading';
let config: ShipsSoloConfig | undefined;
/** Plansza, na której toczy się gra; zapisana mogła się od jej początku zmienić. */
let played: ShipsSoloConfig | undefined;
let isUnfinished = false;
let shots: ShipsSoloGame['shots'] = {};
let result: SoloShotResult | undefined;
let pad: Pad | undefined;
let musicOn = true;
let isAiming = false;

const isRunning = () => screen === 'aim' || screen === 'result';

function show(next: typeof screen) {
  screen = next;
  // Strzelił kto inny, a cel z tego pada zostałby na telewizorze.
  if (isAiming) aim(null, null);
  pad?.destroy();
  pad = next === 'aim' ? createPad() : undefined;
  draw();
}

function aim(aimRow: number | null, aimCol: number | null) {
  isAiming = aimRow !== null;
  connection.send('ships_solo_aim', { aimRow, aimCol, phase: 'pad' });
}

function createPad() {
  return TramvelaShipsPadAim.create({
    host: padHost,
    getSize: () => played?.boardSize ?? 8,
    isShot: (row, col) => shots[cellKey(row, col)],
    onAim: aim,
    onIdle: () => aim(null, null),
    onFire(row, col) {
      if (connection.send('ships_solo_shot', { row, col })) playPadFire();
    },
  });
}

function startGame() {
  if (isUnfinished && !confirm('Zacząć nową grę? Trwająca przepadnie.')) return;
  if (!config || !connection.send('ships_solo_init', musicOn ? config : { ...config, soundtrack: '' }))
    return;
  played = config;
  shots = {};
  show('aim');
}

function endGame() {
  if (confirm('Zakończyć grę?')) connection.send('ships_solo_end', {});
}

function toggleMusic() {
  musicOn = !musicOn;
  draw();
}

function summary() {
  if (!config) return html`<p class="alarm">Błąd ładowania. Otwórz edytor i zapisz planszę.</p>`;
  const { boardSize, ships, rewards } = config;
  if (ships.length === 0) {
    return html`
      <p>⚠️ Brak planszy.</p>
      <p class="small">Otwórz <a href="/statki-solo/editor.html" target="_blank">Edytor</a> i zapisz konfigurację.</p>`;
  }
  const fleet = countBySize(ships).map(({ size, count }) => `${count}×${size}-mast.`);
  return html`
    <p>Plansza <b>${boardSize}×${boardSize}</b> · <b>${countedShips(ships.length)}</b> · <b>${counted(rewards.filter(Boolean).length, 'nagroda', 'nagrody', 'nagród')}</b></p>
    <p class="small muted">${fleet.join(' · ')}</p>
    ${fleetRows(ships, {})}`;
}

const startScreen = () => html`
  <h1 class="own-window">⚓ Statki Solo</h1>
  <div class="card summary">${summary()}</div>
  <div class="card music" ?hidden=${!config?.soundtrack}>
    🎵 Soundtrack
    <button class="button" @click=${toggleMusic}>${musicOn ? '⏸ Zatrzymaj muzykę' : '▶ Włącz muzykę'}</button>
  </div>
  <a class="button quiet own-window" href="/statki-solo/">← Powrót</a>
  <div class="deck">
    <button class="button ${isUnfinished ? '' : 'main'}" ?disabled=${!config?.ships.length} @click=${startGame}>🚀 Rozpocznij grę</button>
    <button class="button main" ?hidden=${!isUnfinished} @click=${() => show('aim')}>🎯 Wróć do gry</button>
  </div>`;

const endButton = (look: string) =>
  html`<button class="button ${look}" @click=${endGame}>🏁 Zakończ grę</button>`;

const aimScreen = () =>
  html`${padHost}${fullScreenElement() ? nothing : html`<div class="deck">${endButton('danger')}</div>`}`;

function resultScreen() {
  if (!result || !played) return nothing;
  const { hit, shipSize, reward, gameEnded } = result;
  const prizes = [
    shipSize && `⚓ Statek ${shipSize}-masztowy`,
    reward && `🏆 ${reward}`,
    gameEnded && '🎉 Wszystkie zatopione!',
  ];
  return html`
    <header class="verdict" role="status">
      <h1 class=${hit ? 'ok' : 'muted'}>${hit ? '💥 TRAFIONY!' : '💧 Pudło'}</h1>
      <p>${prizes.filter(Boolean).join('  ·  ')}</p>
    </header>
    <div class="small-board">${soloBoard({ ...played, shots }, result)}</div>
    <div class="fleet"><b>${fleetTitle(played.ships, shots)}</b>${fleetRows(played.ships, shots)}</div>
    <div class="deck">
      ${endButton(gameEnded ? 'main' : 'danger')}
      <button class="button main" ?hidden=${gameEnded} @click=${() => show('aim')}>🎯 Następny strzał</button>
    </div>`;
}

const SCREENS = {
  loading: () => html`<div class="state loading"><h1>⚓ Statki Solo</h1><p>Ładowanie konfiguracji…</p></div>`,
  start: startScreen,
  aim: aimScreen,
  result: resultScreen,
};

function draw() {
  render(
    html`
      <section class="stage">${SCREENS[screen]()}</section>
      <button class="button quiet full-screen own-window" title="Pełny ekran" ?hidden=${noFullScreenToOffer()}
        @click=${goFullScreen}>${fullScreenIcon}</button>
      <p class="banner" role="alert" ?hidden=${connection.connected || screen === 'loading'}>Brak połączenia z serwerem.</p>`,
    document.body,
  );
}

connection.on('ships_solo_state', (game) => {
  played = game ?? undefined;
  // Odświeżony pad, który mógłby tylko zacząć od nowa, rozdałby te same nagrody drugi raz.
  isUnfinished = game?.gameEnded === false;
  shots = game?.shots ?? {};
  if (!game && isRunning()) return show('start');
  pad?.refresh();
  draw();
});
connection.on('ships_solo_shot_result', (next) => {
  shots = next.shots;
  isUnfinished = !next.gameEnded;
  // Grę zakończył ktoś w panelu, może w drugim.
  if (next.hit === undefined) return isRunning() ? show('start') : draw();
  (next.hit ? playPadHit : playPadMiss)();
  result = next;
  show('result');
});
/** Telefon ma pad otwarty cały wieczór, a planszę rysuje się na laptopie także tuż przed grą. */
const loadConfig = () =>
  getJson(CONFIG_ADDRESS).then((stored) => {
    config = readSoloConfig(stored);
    draw();
  }, console.error);
connection.on('ships_solo_config_saved', loadConfig);
connection.onConnect(() => {
  if (screen !== 'loading') loadConfig();
  connection.send('ships_solo_get_state');
  draw();
});
connection.onLost(draw);

draw();
TramvelaGamesVolume.mount(connection);
onFullScreenChange(draw);
wakeSoundOnTouch();
const awake = createKeepAwake();
awake.on();
addEventListener('click', awake.on, { once: true });

loadConfig().then(() => show('start'));
