/*
 * Builds the templates of the TV screen from the values it is given and keeps no state of its own.
 * `renderBoard` joins the board, the aim line, the fleet legend and the aim banner; once the game
 * has ended, any prizes won take the place of the legend. `shotOverlay` and `timeoutNotice` are
 * separate templates, for the caller to lay over that picture.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { type Cell, LETTERS } from '../../../../ui/common/ships-board.ts';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import { AIM_WINDOW_SECONDS, type ShipsSoloGame, type SoloShotResult, wonPrizes } from '../../common/solo.ts';
import { fleetLegend } from '../sea/sea.ts';
import { soloBoard } from './solo-board.ts';

export type Status = 'fire' | 'aiming' | 'hidden';

export const waitingScreen = html`
  <main class="waiting">
    <h1>${withIcons('⚓ Statki Solo')}</h1>
    <p>Oczekiwanie na admina<i>.</i><i>.</i><i>.</i></p>
  </main>`;

/**
 * Row and column may be known separately, so a missing one is shown as a question mark. Rows count
 * from zero: `aimRow` 2 is shown as 3.
 */
function phaseBar({ aimRow, aimCol, phase, gameEnded }: ShipsSoloGame) {
  if (aimRow === null && aimCol === null) {
    return html`<p class="phase">${withIcons(gameEnded ? '🏁 Gra zakończona' : 'Oczekiwanie…')}</p>`;
  }
  // A null column becomes index -1, which finds no letter and so falls back to '?'.
  const letter = LETTERS[aimCol ?? -1] ?? '?';
  const number = aimRow === null ? '?' : aimRow + 1;
  // 'pad' shows both coordinates as one target and 'col' only the column. What is left shows the
  // column in bold and the row as still being aimed.
  if (phase === 'pad') return html`<p class="phase lit">Cel: <b>${letter}${number}</b></p>`;
  if (phase === 'col') return html`<p class="phase lit">Kolumna: <b>${letter}</b></p>`;
  return html`<p class="phase lit"><b>${letter}</b>${number} – Celowanie…</p>`;
}

const buildShipLegendHtml = ({ ships, shots }: ShipsSoloGame) =>
  ships.length === 0 ? nothing : fleetLegend(ships, shots);

/**
 * The figure and the bar appear only while time is left; the bar is 50% wide when half of the
 * window remains. At zero the call to shoot stays without them. A 'hidden' status still produces
 * the aiming text and differs only by its class.
 */
const banner = (status: Status, secondsLeft: number) => html`
  <div class="aim-status ${status}">
    <p>${withIcons(status === 'fire' ? '🎯 STRZELAJ!' : '🔭 CELOWANIE')}</p>
    ${
      status === 'fire' && secondsLeft > 0
        ? html`<b class="figure">${secondsLeft}</b><i style="width: ${(100 * secondsLeft) / AIM_WINDOW_SECONDS}%"></i>`
        : nothing
    }
  </div>`;

/** Tyle liter nagrody mieści wiersz, gdy wygranych jest kilka. */
const PRIZE_LINE = 24;
/** Tyle wierszy czyta się jeszcze z końca sali; dłuższa lista staje w dwóch szpaltach. */
const ONE_COLUMN = 12;

/**
 * Estimates how many lines the list will take and hands that to the stylesheet as `--lines`. A
 * prize of 40 letters needs 2 lines at 24 letters each. Up to six prizes the 24 applies; from
 * seven on, 3.5 letters per prize gives more.
 */
function prizeList(prizes: readonly string[]) {
  const linesOf = (letters: number) =>
    prizes.reduce((sum, prize) => sum + Math.ceil(prize.length / letters), 0);
  // Im więcej nagród, tym mniejsze pismo i tym więcej liter w wierszu.
  const lines = linesOf(Math.max(PRIZE_LINE, 3.5 * prizes.length));
  // Two columns are measured again with 24 letters a line and halved: 14 prizes of 40 letters make
  // 14 lines at 49 letters, which is over 12, then 28 lines at 24 letters, so 14 per column.
  const many = lines > ONE_COLUMN;
  return html`
    <ul class="prizes ${many ? 'many' : ''}" style="--lines: ${many ? Math.ceil(linesOf(PRIZE_LINE) / 2) : lines}">
      ${prizes.map((prize) => html`<li>${withIcons('🏆')} <b>${tiedWords(prize)}</b></li>`)}
    </ul>`;
}

export function renderBoard(
  game: ShipsSoloGame,
  last: Partial<Cell> | undefined,
  status: Status,
  secondsLeft: number,
): TemplateResult {
  // Prizes are worked out only after the end, so they cannot show up during play.
  const prizes = game.gameEnded ? wonPrizes(game) : [];
  // `game` goes to `soloBoard` twice, as the board and as the aim. The heading names the coming
  // shot: with 4 shots fired it says 5.
  return html`
  <main class="battle ${game.gameEnded ? 'over' : ''} ${prizes.length > 0 ? 'won' : ''}" style="--n: ${game.boardSize}">
    <div class="board">${soloBoard(game, last, game)}</div>
    <aside>
      <h1>${withIcons(game.gameEnded ? '⚓ Statki Solo' : `Strzał ${Object.keys(game.shots).length + 1}`)}</h1>
      ${phaseBar(game)}
      ${prizes.length > 0 ? prizeList(prizes) : buildShipLegendHtml(game)}
      ${banner(status, secondsLeft)}
    </aside>
  </main>`;
}

export const timeoutNotice = html`<div class="verdict"><p class="plain">⏱ Czas minął</p></div>`;

/**
 * A miss returns early, so ship size, reward and the end of the game are shown only with a hit.
 */
export function shotOverlay({ hit, reward, shipSize, gameEnded }: SoloShotResult): TemplateResult {
  if (!hit) return html`<div class="verdict"><p class="plain">${withIcons('💧 Pudło')}</p></div>`;
  return html`
    <div class="verdict hit">
      <div class="blast">
        <p class="burst">${withIcons('💥')}</p>
        <h1>TRAFIONY!</h1>
        ${shipSize ? html`<p>Statek <b class="ok">${shipSize}</b>-masztowy</p>` : nothing}
      </div>
      ${reward ? html`<p class="reward">${withIcons('🏆')} ${reward}</p>` : nothing}
      ${gameEnded ? html`<p class="all-sunk">🎉 Wszystkie statki zatopione!</p>` : nothing}
    </div>`;
}
