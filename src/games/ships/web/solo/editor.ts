/*
 * Draws the editor page for the solo board and keeps one mutable `config` that the panels read and
 * change. A click goes through `act`, which applies the change and then redraws the whole page;
 * handlers that wait for something, and the pointer events, call `draw` themselves. The page is
 * drawn once before the stored board arrives, and the save button stays disabled until loading has
 * succeeded. Loading and saving both run through `file`, whose `show` copies the stored values
 * into the same `config`.
 */
import '../../../../ui/web/admin-key.ts';
import { html, render } from 'lit';
import { counted, countedShips } from '../../../../core/common/polish.ts';
import { listOf, readList, readRecord, textOf } from '../../../../core/common/read.ts';
import {
  BOARD_SIZES,
  type Cell,
  canPlaceShip,
  cellKey,
  isValidShip,
  SHIP_SIZES,
  shipAt,
  shipCells,
} from '../../../../ui/common/ships-board.ts';
import { agreesTo } from '../../../../ui/web/editor/ask.ts';
import { createEditorDocument } from '../../../../ui/web/editor/document.ts';
import { sayOnFailure, saySuccess } from '../../../../ui/web/editor/status.ts';
import { requestJson } from '../../../../ui/web/requests.ts';
import { CONFIG_ADDRESS, readSoloConfig, type ShipsSoloConfig, totalMasts } from '../../common/solo.ts';
import { fillRewards, removeShip, rewardsToSave, setRewardMode, setSize } from '../../common/solo-layout.ts';
import { seaBoard } from '../sea/sea.ts';
import { rewardsPanel } from './editor-rewards.ts';
import { createSoundtrackPanel } from './editor-soundtrack.ts';

/**
 * The soundtrack panel receives this very object below, so later changes are assigned into it;
 * replacing it would leave the panel with an old copy.
 */
const config = readSoloConfig({ soundtrackLoop: false });
/**
 * The ship that the next click will place, without its position. The preview and the click both
 * spread it over a cell, so what is shown is what gets placed.
 */
const next = { size: 2, vertical: false };
const soundtrackPanel = createSoundtrackPanel(config, draw);
let hover: Cell | undefined;
let status = { look: 'muted', text: 'Kliknij na planszę aby postawić statek' };
/**
 * Turns to 'chosen' at the first choice of a reward mode and stays so until the page is reloaded.
 */
let info: 'chosen' | 'loaded' = 'loaded';
/** Także dopóki plansza się nie wczyta: pusta zastąpiłaby prawdziwą. */
let saving = true;

const file = createEditorDocument<ShipsSoloConfig>({
  content: () => config,
  // `fillRewards` runs after the copy because it needs the stored ships and rewards together. An
  // empty board keeps the opening hint instead of a count of zero ships.
  show(stored) {
    Object.assign(config, stored);
    fillRewards(config);
    if (config.ships.length > 0) updateStatus();
  },
  // An answer that is not a record is read as an empty one. The fields after the spread must stay
  // after it, since they override what `readSoloConfig` returned: an infinite board size keeps
  // ships that lie outside the board.
  async load() {
    const stored = readRecord(await requestJson(CONFIG_ADDRESS)) ?? {};
    return {
      ...readSoloConfig(stored),
      // Statek, który wystaje za planszę, zostaje w pliku, dopóki gospodarz sam go nie usunie.
      ships: listOf(stored.ships).filter((ship) => isValidShip(ship, Number.POSITIVE_INFINITY)),
      rewards: readList(stored.rewards)?.map(textOf) ?? [],
      soundtrackLoop: stored.soundtrackLoop === true,
    };
  },
  async save() {
    // The body is a shallow copy with its own `rewards`, so the list being edited on the page is
    // not swapped for the saved form.
    const body = { ...config, rewards: rewardsToSave(config) };
    await requestJson(CONFIG_ADDRESS, { method: 'POST', body });
  },
});

/** Obsługa kliknięcia: zmiana, a po niej nowy obraz. */
const act = (change: () => unknown) => () => {
  // The change is not awaited: an asynchronous one would be drawn before its result, which is why
  // `clearBoard` and `saveConfig` draw for themselves.
  change();
  draw();
};

function updateStatus() {
  const { ships } = config;
  status = {
    look: 'ok',
    text: `✅ ${countedShips(ships.length)} (${counted(totalMasts(ships), 'pole', 'pola', 'pól')}) · Kliknij statek aby usunąć`,
  };
}

/**
 * A click on any cell of a ship removes that ship; on another cell it tries to place the next ship
 * starting there. `hover` is cleared first, because the preview would otherwise be checked against
 * a board that already holds the new ship.
 */
function clickCell(row: number, col: number) {
  const covering = shipAt(config.ships, cellKey(row, col));
  const ship = { row, col, ...next };
  hover = undefined;
  if (covering) removeShip(config, covering);
  else if (canPlaceShip(config, ship)) config.ships.push(ship);
  else {
    status = { look: 'alarm', text: '❌ Nie można tu postawić statku' };
    // Leaving here keeps the alarm on the page; `updateStatus` below would overwrite it at once.
    return;
  }
  fillRewards(config);
  updateStatus();
}

/**
 * A smaller board can cost ships, so the count in the status is refreshed only when some are gone;
 * otherwise the current message stays.
 */
function resize(size: number) {
  const before = config.ships.length;
  setSize(config, size);
  if (config.ships.length < before) updateStatus();
}

/**
 * Only ships and rewards are emptied; board size, reward mode and soundtrack stay. The stored
 * board does not change until the save button is used.
 */
async function clearBoard() {
  if (!(await agreesTo('Wyczyść', 'Wyczyścić całą planszę (statki i nagrody)?'))) return;
  Object.assign(config, { ships: [], rewards: [] });
  updateStatus();
  draw();
}

function chooseMode(mode: string) {
  setRewardMode(config, mode);
  info = 'chosen';
  draw();
}

/**
 * Only a mouse over a cell gives a preview: touch, leaving the board, or a spot without
 * `data-cell` all clear it. The key '3_4' becomes row 3, column 4.
 */
function followMouse({ target, pointerType, type }: PointerEvent) {
  const key = type === 'pointerover' && pointerType === 'mouse' && (target as HTMLElement).dataset.cell;
  const [row, col] = key ? key.split('_').map(Number) : [];
  hover = row === undefined || col === undefined ? undefined : { row, col };
  draw();
}

function buildBoard() {
  const planned = hover && { ...hover, ...next };
  const preview = new Set(planned && shipCells(planned));
  // Without a hovered cell the set is empty, so the 'clash' chosen here colours nothing.
  const tint = planned && canPlaceShip(config, planned) ? 'fits' : 'clash';
  return seaBoard({
    size: config.boardSize,
    hulls: config.ships,
    // The size is written only on the cell where the ship starts: a ship of 3 placed at row 2,
    // column 4 shows its 3 there and nowhere else.
    cell: (row, col) => ({
      look: preview.has(cellKey(row, col)) ? tint : '',
      mark: config.ships.find((ship) => ship.row === row && ship.col === col)?.size,
      tap: act(() => clickCell(row, col)),
    }),
  });
}

/**
 * The button is disabled and redrawn before the request starts, so a second click cannot send
 * another save meanwhile. The trimmed rewards go back into `config`, so the page shows what is
 * being saved.
 */
async function saveConfig() {
  config.rewards = config.rewards.map((text) => text.trim());
  saving = true;
  draw();
  if (await sayOnFailure('❌ Błąd zapisu: ', () => file.save('')))
    saySuccess('✅ Konfiguracja zapisana. Możesz teraz uruchomić grę z panelu admina.');
  saving = false;
  draw();
}

const choice = (label: string, chosen: boolean, choose: () => unknown) =>
  html`<button class="button" aria-pressed=${chosen} @click=${act(choose)}>${label}</button>`;

const boardPanel = () => html`
  <section class="card">
    <h2>Rozmiar planszy</h2>
    <div class="row">${BOARD_SIZES.map((size) => choice(`${size}×${size}`, size === config.boardSize, () => resize(size)))}</div>
    <h2>Statki</h2>
    <div class="row">
      ${SHIP_SIZES.map((size) => choice(`${'▬'.repeat(size)} ${size}`, size === next.size, () => Object.assign(next, { size })))}
      <button class="button" @click=${act(() => Object.assign(next, { vertical: !next.vertical }))}>
        ${next.vertical ? '↔ Poziomo' : '↕ Pionowo'}
      </button>
    </div>
    <div class="board" @pointerover=${followMouse} @pointerleave=${followMouse}>${buildBoard()}</div>
    <p class="small ${status.look}" role="status">${status.text}</p>
  </section>`;

function draw() {
  render(
    html`
      <header>
        <h1>✏️ Edytor Statki Solo</h1>
        <a class="button push" href="/start.html">Zamknij</a>
      </header>
      <main>
        ${boardPanel()}
        <div>${rewardsPanel(config, info, chooseMode)}${soundtrackPanel()}</div>
      </main>
      <footer>
        <button class="button main" ?disabled=${saving} @click=${saveConfig}>💾 Zapisz konfigurację</button>
        <button class="button danger" @click=${clearBoard}>Wyczyść planszę</button>
      </footer>`,
    document.body,
  );
}

// The first picture comes before the stored board, with `saving` still true.
draw();
file
  .open('')
  .then(() => {
    saving = false;
  })
  .catch(() => {
    // `saving` stays true on this path, so the board on the page cannot replace the stored one.
    // The last `then` draws after success and failure alike.
    status = { look: 'alarm', text: '❌ Nie wczytano planszy. Odśwież stronę.' };
  })
  .then(draw);
