/*
 * Draws the tournament for big screens, both in the quiz and on its own page; wording that differs
 * comes in as `TvWording`. `tournamentView` picks the champion, the match or the bracket from the
 * state alone. Two things live outside that state: the confetti flag, shared by the whole module,
 * and the coin toss, which `watchCoin` keeps per caller with its own timers. Callers place the
 * coin overlay after the view.
 */
import '../tv-stage.css';
import './tv-views.css';
import { html, nothing, type TemplateResult } from 'lit';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import {
  startPodiumCanvasConfetti,
  stopCanvasConfetti,
} from '../../../quiz/web/screen/results/celebration.ts';
import {
  championOf,
  type HncCoinResult,
  type HncMatch,
  type HncSide,
  type HncState,
  matchNumber,
  shownMatch,
} from '../../common/hnc.ts';
import { picture } from '../picture.ts';
import { bracket } from './bracket.ts';
import { resultBar } from './result-bar.ts';

const COIN_LANDS_MS = 1900;
/**
 * Counted from the toss, not from the landing: the result stands for 3000 ms and the overlay goes
 * after 4900 ms.
 */
const COIN_SHOWN_MS = COIN_LANDS_MS + 3000;

/** Czym telewizor quizu różni się od osobnego ekranu turnieju. */
export interface TvWording {
  roundTitle(left: number): string;
  preparing: string;
  roundEnd(state: HncState): TemplateResult;
  tie?: TemplateResult;
  underMatch?(state: HncState): TemplateResult;
}

const title = ({ questionText }: HncState) =>
  html`<h1>${withIcons(tiedWords(questionText) || '🏆 HOT OR NOT CHAMPION')}</h1>`;

function bracketView(state: HncState, words: TvWording) {
  if (state.phase === 'setup')
    return html`<section class="photo-stage hnc-soon">${title(state)}<p>Oczekiwanie na konfigurację…</p></section>`;
  // At the end of a round the bracket stays underneath, the caller's text covers it, and the line
  // about the next match is left empty.
  const isRoundEnd = state.phase === 'round_complete';
  const next = `${words.preparing}${state.matchName} · Mecz ${matchNumber(state)}`;
  return html`
    <section class="photo-stage hnc-bracket">
      <header>${title(state)}<p class="kicker">${isRoundEnd ? '' : next}</p></header>
      ${bracket(state, words.roundTitle)}
    </section>
    ${isRoundEnd ? html`<div class="photo-veil">${words.roundEnd(state)}</div>` : nothing}`;
}

function contender(match: HncMatch, side: HncSide, decided: boolean) {
  const photo = match[`photo${side}`];
  // Both sides compare with the same winner id: if photo A won, A becomes `won` and B `lost`. The
  // class is applied once the match is decided.
  const fate = photo?.id === match.winner?.id ? 'won' : 'lost';
  return html`
    <figure data-answer=${side} class=${decided ? fate : ''}>
      ${picture(photo?.url, photo?.desc)}
      <figcaption class="caption"><b>${side}</b>${tiedWords(photo?.desc)}</figcaption>
    </figure>`;
}

function matchView(state: HncState, match: HncMatch, words: TvWording) {
  const { phase, timeLeft, votedCount, voterCount } = state;
  const decided = phase === 'match_result';
  // The last 5 seconds get the `hurry` class: 6 is plain, 5 is marked.
  const clock = html`
    <div class="timer figure ${timeLeft <= 5 ? 'hurry' : ''}">${timeLeft}</div>
    <p class="figure">${votedCount}/${voterCount}</p>`;
  return html`
    <section class="photo-stage hnc-match">
      <header>${title(state)}<p class="kicker">${state.matchName} · ${matchNumber(state)}</p></header>
      <div class="duel">
        ${contender(match, 'A', decided)}
        <div class="versus">
          <h2>VS</h2>
          ${phase === 'voting' ? clock : nothing}
          ${phase === 'tiebreak' ? words.tie : nothing}
        </div>
        ${contender(match, 'B', decided)}
      </div>
      <footer><div class="bar-place">${decided ? resultBar(match) : nothing}</div>${words.underMatch?.(state)}</footer>
    </section>`;
}

function championView(state: HncState) {
  const champion = championOf(state);
  return html`
    <section class="photo-stage hnc-champion">
      <h1>${withIcons('🏆 MISTRZ TURNIEJU')}</h1>
      ${picture(champion?.url, champion?.desc)}
      <p class="caption">${champion?.desc}</p>
    </section>`;
}

/**
 * The champion check comes first, so a match still present in the state cannot hide the winner.
 * `shownMatch` then decides between duel and bracket.
 */
export function tournamentView(state: HncState, words: TvWording): TemplateResult {
  if (state.phase === 'champion') return championView(state);
  const match = shownMatch(state);
  return match ? matchView(state, match, words) : bracketView(state, words);
}

/**
 * States keep arriving while the champion stands, and this flag stops the confetti from being
 * started again with each one.
 */
let celebrating = false;

/** Konfetti pada, dopóki na ekranie stoi mistrz. */
export function celebrate(isChampion: boolean): void {
  if (isChampion === celebrating) return;
  celebrating = isChampion;
  // An endless run does not stop with time, so leaving the champion view has to call this with
  // `false`.
  if (isChampion) startPodiumCanvasConfetti({ count: 220, ms: Number.POSITIVE_INFINITY });
  else stopCanvasConfetti();
}

/** Rzut monetą nad meczem; oddaje to, co trzeba teraz dorysować. */
export function watchCoin(connection: Connection, redraw: () => void): () => TemplateResult | typeof nothing {
  // Undefined means no toss on screen. A toss passes through two stages, "?" and then the landed
  // side, before this goes back to undefined.
  let flip: (HncCoinResult & { landed: boolean }) | undefined;
  let timers: number[] = [];
  function show(next: typeof flip) {
    flip = next;
    redraw();
  }
  connection.on('hnc_coin_result', (result) => {
    // A second toss may come while the first is showing; the old timers would otherwise reveal the
    // earlier result or close the new overlay too soon.
    timers.forEach(clearTimeout);
    // `setTimeout` hands its third argument to `show`, so each timer carries the stage it will
    // display.
    timers = [
      window.setTimeout(show, COIN_LANDS_MS, { ...result, landed: true }),
      window.setTimeout(show, COIN_SHOWN_MS, undefined),
    ];
    show({ ...result, landed: false });
  });
  return () => {
    if (!flip) return nothing;
    const { side, winner, landed } = flip;
    // A winner without a description is named by its side: B with no text gives "Strona B
    // wygrywa!".
    const verdict = winner.desc ? `Wygrywa: ${winner.desc}` : `Strona ${side} wygrywa!`;
    return html`
      <div class="photo-veil coin-flip">
        <h1>${withIcons('🎲 RZUT MONETĄ')}</h1>
        <b class="coin">${landed ? side : '?'}</b>
        <p class=${landed ? 'landed' : ''}>${landed ? verdict : ''}</p>
      </div>`;
  };
}
