/*
 * Builds the player's table from one TableScreen value: the bank, the timer bar, the question, the
 * doors with their bet controls, the ready button and a closing message. It holds no state; taps
 * leave through table.place and toggleReady, and the caller draws again with new values. isBetting
 * governs the pool line and the ready button, while a missing table.place marks the doors as
 * closed.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { counted } from '../../../../core/common/polish.ts';
import { doorLetter, placed } from '../../common/bets.ts';
import { isUnderWay } from '../../common/game.ts';
import type { PnmPersonalState, ShownQuestion } from '../../common/views.ts';
import { type BetTable, betControls, bundleBars, worth } from '../pieces.ts';
import { isBetting } from './bet-draft.ts';

export interface TableScreen {
  me: PnmPersonalState;
  table: BetTable;
  /**
   * Undefined hides the timer bar, while 0 draws an empty one.
   */
  secondsLeft: number | undefined;
  /** Telewizor właśnie odsłania wynik. */
  watching: boolean;
  error: string;
  toggleReady(): void;
}

/**
 * The amount is tested against undefined and not for truthiness, so a player left with 0 still
 * sees the figure.
 */
const box = (look: string, text: unknown, bundles?: number) => html`
  <div class="message ${look}" role="status">
    <p>${text}</p>${bundles === undefined ? nothing : html`<b class="figure">${worth(bundles)}</b>`}
  </div>`;

/**
 * The first matching branch wins, so the order matters. Being out comes before the texts for the
 * phases, but not in the final, where the player should see a rank. The result at the end is
 * reached just when no earlier branch has spoken.
 */
function message({ status, phase, round, rounds, offer, result, rank, players, bundles }: PnmPersonalState) {
  if (status === 'waiting' && phase === 'lobby')
    return box('', html`Jesteś w grze! 🎉<br>Czekamy na start — patrz na ekran.`);
  if (status === 'out' && phase !== 'final')
    return box('bad', html`Wszystkie pieniądze spadły w zapadnie 💸<br>Kibicuj pozostałym!`);
  if (offer) {
    const [first, second] = offer.map(({ category }) => html`<strong>${category}</strong>`);
    return box(
      '',
      html`Pytanie ${round} z ${rounds}<br>Prowadzący wybiera kategorię: ${first} albo ${second}`,
    );
  }
  if (phase === 'question') return box('hint', 'Możesz już rozkładać pliki');
  if (phase === 'locked') return box('', 'Zakłady zamknięte — patrz na ekran!');
  // First place with 0 bundles has to be caught here, since the next branch gives rank 1 the good
  // look of a win.
  if (phase === 'final' && rank === 1 && bundles === 0)
    return box('', 'Koniec gry. Wszystkie pieniądze przepadły.', bundles);
  if (phase === 'final')
    return box(rank === 1 ? 'good' : '', rank ? `${rank}. miejsce na ${players}` : 'Koniec gry', bundles);
  if (!result) return nothing;
  return result.lost
    ? box('', `Spadło w zapadnie: ${worth(result.lost)}`, result.kept)
    : box('good', 'Bez strat! 🎉', result.kept);
}

function poolLine({ bets, held }: BetTable) {
  // With 20 bundles held and 8 of them placed, 12 are free, and both their worth and their number
  // are shown.
  const free = held - placed(bets);
  if (free === 0) return html`<p class="pool ok">Wszystko rozłożone ✓</p>`;
  return html`<p class="pool"><span>Do rozłożenia: <b>${worth(free)}</b> (${free})</span> <small>Niepołożone pieniądze przepadają!</small></p>`;
}

function doors({ answers, correct }: ShownQuestion, table: BetTable) {
  function door(answer: string, index: number) {
    const bet = table.bets[index] ?? 0;
    // Null means that no verdict may be shown yet. The comparison is explicit because 0 is a valid
    // index for the correct answer.
    const verdict = correct === null ? '' : index === correct ? 'right' : 'wrong';
    return html`
      <div class="door ${verdict} ${bet ? '' : 'empty'}" data-answer=${doorLetter(index)}>
        <h3><b>${doorLetter(index)}</b><span>${answer}</span></h3>
        <div class="stack">${bundleBars(bet)}</div>
        ${betControls(table, index, html`<b>${worth(bet)}</b><small>${bet} z ${table.held}</small>`)}
      </div>`;
  }
  return html`<div class="doors ${table.place ? '' : 'closed'}">${answers.map(door)}</div>`;
}

function clockBar(left: number | undefined, seconds: number) {
  if (left === undefined) return nothing;
  // The share is capped at 1 in case more time is left than the question allows, and 60 stands in
  // when seconds is 0. With 15 of 60 seconds left, --left is 0.25.
  return html`<div class="timer ${left < 10 ? 'hurry' : ''}" style="--left: ${Math.min(1, left / (seconds || 60))}"></div>`;
}

export function tableView({
  me,
  table,
  secondsLeft,
  watching,
  error,
  toggleReady,
}: TableScreen): TemplateResult {
  const { question } = me;
  const betting = isBetting(me);
  const readyButton = html`
    <button type="button" class="button main ready ${me.ready ? 'done' : ''}" @click=${toggleReady}>
      ${me.ready ? '✓ Gotowe — możesz jeszcze zmienić' : 'Gotowe'}
    </button>`;
  // While watching is set, the fixed text replaces message(me), which could otherwise name the
  // loss before the big screen has shown it.
  return html`
    <main class="screen table ${question ? 'asking' : ''}">
      <header class="top">
        <p><b>${me.name}</b> ${isUnderWay(me.phase) ? html`<small>Pytanie ${me.round} z ${me.rounds}</small>` : nothing}</p>
        <p class="bank"><b class="figure">${worth(me.bundles)}</b> <small>${counted(me.bundles, 'plik', 'pliki', 'plików')} po ${worth(1)}</small></p>
      </header>
      ${clockBar(secondsLeft, me.seconds)}
      ${question ? html`<section><small class="kicker">${question.category}</small><h2>${question.text}</h2></section>` : html`<div class="cash">${bundleBars(me.bundles)}</div>`}
      ${betting ? poolLine(table) : nothing}
      ${question ? doors(question, table) : nothing}
      ${betting ? readyButton : nothing}
      <p class="alarm" role="alert" ?hidden=${!error}>${error}</p>
      ${watching ? box('', 'Patrz na ekran!') : message(me)}
    </main>`;
}
