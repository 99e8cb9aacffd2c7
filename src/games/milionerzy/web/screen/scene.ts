/** Rama ekranu i części, z których składają się widoki wszystkich trzech gier. */
import { html, nothing, type TemplateResult } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { accessCards, type MilionerzyAccessPayload } from '../../../../core/common/tablet-access.ts';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import type { JoinCode } from '../../common/join-code.ts';

/**
 * `nothing` stands for an absent part, so callers can put the result straight into a template or
 * compare it with `nothing` to choose a fallback.
 */
export type Drawn = TemplateResult | typeof nothing;

/** Co jest w studiu niezależnie od gry. */
export interface Studio {
  access: MilionerzyAccessPayload | undefined;
  /**
   * `nothing` when there is no picture to show; `renderQA` also uses that to leave out the
   * `with-camera` class.
   */
  camera: HTMLElement | typeof nothing;
  /** Zegar serwera. */
  now: number;
}

export interface EndBoard {
  title: string;
  message: string;
  amount: string;
}

/**
 * What a game hands over for one draw. `drawScene` uses the templates, while `tense` and
 * `confetti` are flags the page applies outside the scene element.
 */
export interface Scene {
  main: TemplateResult;
  /** Koła i drabinka. */
  side?: TemplateResult;
  players?: TemplateResult;
  /** Zajmuje całą scenę, gdy sala obejrzy już dobrą odpowiedź. */
  million?: EndBoard;
  /**
   * Leaving it out counts as false, so a scene that doesn't mention it also ends the tension of
   * the previous one.
   */
  tense?: boolean;
  confetti?: boolean;
}

/**
 * Rounds up, so the last second reads 1 until the deadline itself: 29 001 ms left gives 30, 1 ms
 * left gives 1, and a deadline already passed gives 0.
 */
export const secondsLeft = (until: number, now: number) => Math.max(0, Math.ceil((until - now) / 1000));

/**
 * The million stage is added after the main part, which stays rendered. It is declared further
 * down, which works because this function is called only after the module has loaded.
 */
export const drawScene = ({ main, side, players, million }: Scene): TemplateResult => html`
  <main>${main}</main>
  ${side ? html`<aside>${side}</aside>` : nothing}
  ${players ?? nothing}
  ${million ? millionStage(million) : nothing}`;

const millionStage = ({ title, message, amount }: EndBoard) => html`
  <section class="million">
    <h1>${title}</h1>
    <p>${tiedWords(message)}</p>
    <output class="amount figure">${amount}</output>
  </section>`;

/**
 * Uses the same `upper` wrapper as the header block in `renderQA`, so there it can take that
 * block's place.
 */
export const endBoard = ({ title, message, amount }: EndBoard): TemplateResult => html`
  <div class="upper">
    <section class="plate end-board">
      <h1>${title}</h1>
      <p>${tiedWords(message)}</p>
      <output class="amount figure">${amount}</output>
    </section>
  </div>`;

function renderAccess({ access }: Studio): Drawn {
  const cards = accessCards(access);
  // Returns `nothing` rather than an empty box, because `lobby` tests for exactly that value.
  if (!cards.length) return nothing;
  return html`
    <div class="codes" data-count=${cards.length}>
      ${cards.map(({ label, qr }) => html`<figure><figcaption>${label}</figcaption><img src=${qr} alt="Kod QR"></figure>`)}
    </div>`;
}

/** „Milionerzy — demo” łamie się w miejscu kreski i bez niej. */
const titleRows = (title: string) =>
  title.split(/\s[–—]\s/).map((row, index) => html`${index ? html`<br>` : nothing}${tiedWords(row)}`);

/**
 * The title is split at a dash with spaces around it: "Milionerzy — demo" becomes two rows without
 * the dash. The `long` class starts at 25 characters for the title and 121 for the subtitle.
 */
export const idleBlock = (title: string, subtitle: string, studio: Studio): TemplateResult => html`
  <section class="idle">
    <div class="emblem"><span class="figure">?</span></div>
    <h1 class="shine ${title.length > 24 ? 'long' : ''}">${titleRows(title)}</h1>
    <p class=${subtitle.length > 120 ? 'long' : ''}>${subtitle}</p>
    ${renderAccess(studio)}
  </section>`;

export interface Lobby extends JoinCode {
  heading: string;
  text: string;
  chips: Drawn | Drawn[];
}

/**
 * Shared access codes take precedence over the game's own join code, which appears only when there
 * are no access cards. With two or more cards the `beside` class is dropped.
 */
export function lobby({ heading, text, chips, qr, joinUrl }: Lobby, studio: Studio): TemplateResult {
  const codes = renderAccess(studio);
  const ownCode = qr
    ? html`<div class="codes own"><figure><img src=${qr} alt="Kod QR"></figure><p>${joinUrl}</p></div>`
    : nothing;
  // Kilka kodów obok siebie potrzebuje całej szerokości.
  const beside = accessCards(studio.access).length < 2;
  return html`
    <section class="lobby ${beside ? 'beside' : ''}">
      <h1 class="shine">${heading}</h1>
      <p>${tiedWords(text)}</p>
      ${codes === nothing ? ownCode : codes}
      <ul class="chips">${chips}</ul>
    </section>`;
}

export const chip = (text: string, dimmed: boolean): TemplateResult =>
  html`<li class=${dimmed ? 'dim' : ''}>${withIcons(text)}</li>`;

/**
 * Everything `renderQA` needs, already worded by the game. An optional part left out renders as
 * nothing.
 */
export interface Board {
  brand: string;
  contestant: string;
  lifeline?: Drawn;
  status?: Drawn;
  prize: string;
  question: string;
  /** Tabliczki wjeżdżają od nowa tylko przy zmianie tego klucza. */
  entrance: string;
  plates: TemplateResult[];
  /**
   * Length of the longest answer, in characters. One value for the whole set gives the plates a
   * common size class instead of one size per answer.
   */
  longestAnswer: number;
  explanation: string;
  /** Staje nad pytaniem, więc dobra odpowiedź zostaje na widoku. */
  end?: EndBoard | undefined;
}

/**
 * Both limits are exclusive. With 70 and 130 for a question, 70 characters get no class, 71 get
 * `long` and 131 get `longest`.
 */
function sizeOf(length: number, long: number, longest: number) {
  if (length > longest) return 'longest';
  return length > long ? 'long' : '';
}

/**
 * An end board replaces the upper block, so the camera, brand, contestant and lifeline disappear
 * with it while the question and plates remain.
 */
export function renderQA(board: Board, { camera }: Studio): TemplateResult {
  const { lifeline = nothing, question, end } = board;
  const upper = html`
    <div class="upper ${camera === nothing ? '' : 'with-camera'}">
      ${camera}
      <header class="fitted"><h2 class="shine">${tiedWords(board.brand)}</h2><p>${board.contestant}</p></header>
      ${lifeline === nothing ? nothing : html`<div class="lifeline">${lifeline}</div>`}
    </div>`;
  // `keyed` rebuilds the question when its text changes and the plates when `entrance` changes,
  // which replays their entry animations; other redraws update them in place. An empty prize hides
  // its element but leaves it in the DOM, and an empty question shows a dash.
  return html`
    ${end ? endBoard(end) : upper}
    <p class="status-line">${board.status ?? nothing}</p>
    <p class="plate prize figure ${board.prize.length > 40 ? 'long' : ''}" ?hidden=${!board.prize}>${board.prize}</p>
    ${keyed(question, html`<div class="rail"><h1 class="plate question ${sizeOf(question.length, 70, 130)}">${tiedWords(question) || '—'}</h1></div>`)}
    ${keyed(board.entrance, html`<div class="plates ${sizeOf(board.longestAnswer, 14, 44)}">${board.plates}</div>`)}
    <p class="explanation">${tiedWords(board.explanation)}</p>`;
}

/**
 * With `pathLength` set to 1 the dash offset is the share of time gone: 15 of 30 seconds left
 * gives 0.5. More time left than the total is capped at a full ring. The `hurry` class starts at
 * 10 seconds, and at 0 the clock is not drawn.
 */
export const clockSvg = (left: number, total: number): Drawn =>
  left > 0
    ? html`
      <svg class="ring figure ${left <= 10 ? 'hurry' : ''}" viewBox="0 0 100 100" role="timer">
        <circle cx="50" cy="50" r="44" />
        <circle class="arc" cx="50" cy="50" r="44" pathLength="1" style="stroke-dashoffset: ${1 - Math.min(1, left / total)}" />
        <text x="50" y="66">${left}</text>
      </svg>`
    : nothing;
