/*
 * Builds the templates of the shared screen for the idle, lobby, category and final phases, plus
 * the logo. Each view takes what it shows as arguments and keeps nothing between calls. The final
 * has three forms: everybody at zero, a single ranked player, or a podium with a list below it.
 * Amounts become stacks of bars by dividing money by the value of one bundle.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { onPodium, type Placed, stepsFromLeft } from '../../../../core/common/places.ts';
import {
  type AccessCard,
  accessCards,
  type MilionerzyAccessPayload,
} from '../../../../core/common/tablet-access.ts';
import { longestWord } from '../../../../ui/common/tied-words.ts';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import { formatMoney } from '../../../milionerzy/common/money.ts';
import type { PnmRankingEntry } from '../../common/game.ts';
import type { PnmPublicState } from '../../common/views.ts';
import { bundleBars, podiumPace } from '../pieces.ts';

type Access = MilionerzyAccessPayload | undefined;

export const logo = html`<p class="logo"><span>Postaw</span> <b>na milion</b></p>`;

const codes = (cards: readonly AccessCard[]) => html`
  <div class="codes" data-count=${cards.length}>
    ${cards.map(({ label, qr }) => html`<figure><img src=${qr} alt="Kod QR"><figcaption>${label}</figcaption></figure>`)}
  </div>`;

export function idleView(access: Access): TemplateResult {
  const cards = accessCards(access);
  return html`
    <main class="idle">
      ${logo}
      <p class="lead">Milion złotych w&nbsp;20 plikach. 8 pytań. Jedna zapadnia zawsze pusta.</p>
      ${cards.length ? codes(cards) : html`<div class="cash">${bundleBars(5)}</div>`}
    </main>`;
}

export function lobbyView({ players }: PnmPublicState, access: Access): TemplateResult {
  const cards = accessCards(access);
  // With no cards to show, the local QR code is used when there is one, so the lobby still offers
  // a way to join.
  if (!cards.length && access?.local.qr)
    cards.push({ key: 'local', label: 'Gra w Wi-Fi', qr: access.local.qr });
  return html`
    <main class="lobby">
      ${codes(cards)}
      <section>
        <h1>Postaw na milion</h1>
        <p class="lead">Zeskanuj kod i&nbsp;wpisz imię. Każdy dostaje <b>${formatMoney(1_000_000)}</b> w&nbsp;20&nbsp;plikach po
          ${formatMoney(50_000)} i&nbsp;rozkłada je na odpowiedzi. Zła odpowiedź = pieniądze lecą w&nbsp;zapadnię.</p>
      </section>
      <ul class="names">
        ${players.map(({ name, host, online }) => html`<li class=${online ? '' : 'away'}>${withIcons(host ? '🎤 ' : '')}${name}</li>`)}
        ${players.length ? nothing : html`<li class="nobody">Czekamy na pierwszych graczy…</li>`}
      </ul>
    </main>`;
}

/**
 * A missing offer makes the optional chain yield undefined, which lit renders as an empty
 * container.
 */
export const categoryView = ({ offer }: PnmPublicState): TemplateResult => html`
  <main class="choice">
    <h1>Wybierz kategorię</h1>
    <div>${offer?.map(({ category }, index) => html`<section><p>Kategoria ${index + 1}</p><h2>${category}</h2></section>`)}</div>
  </main>`;

/**
 * With a bundle worth 50 000, a prize of 150 000 draws 150 000 / 50 000 = 3 bundles.
 */
const soleWinner = ({ name, money }: PnmRankingEntry, bundle: number) => html`
  <main class="winner">
    <h1>${name} wygrywa</h1>
    <p class="prize figure">${formatMoney(money)}</p>
    <div class="cash">${bundleBars(money / bundle)}</div>
  </main>`;

/** Zero złotych na złotym stopniu wyglądałoby jak wygrana. */
const nobodyWon = (players: readonly PnmRankingEntry[]) => html`
  <main class="results equals">
    <h1>Koniec gry</h1>
    <p class="draw">Wszystkie pieniądze przepadły</p>
    <ul>${players.map(({ name }) => html`<li>${name}</li>`)}</ul>
  </main>`;

function podiumStep({ entry, place }: Placed<PnmRankingEntry>) {
  return html`
    <li data-place=${place}>
      <h2 style="--letters: ${longestWord(entry.name)}">${entry.name}</h2><b class="figure">${formatMoney(entry.money)}</b><span class="figure">${place}</span>
    </li>`;
}

/** Na pierwszym miejscu sala widzi jeszcze, ile plików utrzymał każdy z nich. */
function sharedStep(equals: readonly Placed<PnmRankingEntry>[], bundle: number) {
  const [first] = equals;
  // An empty group draws no step. Otherwise the first entry supplies the place and the amount
  // shown for the whole group.
  if (!first) return nothing;
  const { entry, place } = first;
  // Non-breaking spaces hold a name of several words together, so a long line wraps after a comma
  // and not inside a name.
  const names = equals.map((each) => each.entry.name.replaceAll(' ', '\u00a0'));
  return html`
    <li data-place=${place} class="shared" style="--names: ${names.length}">
      <h2>${names.join(', ')}</h2><b class="figure">${formatMoney(entry.money)}</b>
      ${place === 1 ? html`<div class="cash">${bundleBars(entry.money / bundle)}</div>` : nothing}
      <span class="figure">${place}</span>
    </li>`;
}

export function finalView({ ranking, bundle }: PnmPublicState): TemplateResult {
  const ranked = ranking ?? [];
  // The length check is needed because every returns true for an empty list, which would announce
  // lost money without any players.
  if (ranked.length > 0 && ranked.every(({ money }) => money === 0)) return nobodyWon(ranked);
  // A lone player with 0 has already been caught above, so the winner view is not reached with an
  // empty prize.
  if (ranked[0] && ranked.length === 1) return soleWinner(ranked[0], bundle);
  const { steps, shared, others, draw } = onPodium(ranked, ({ money }) => money);
  // Players sharing a place with 0 money get no step on the podium. They move to the list instead,
  // ahead of the others, so nobody disappears from the results.
  const wonTogether = shared.filter(({ entry }) => entry.money > 0);
  const below = wonTogether.length > 0 ? others : [...shared, ...others];
  // The shared step takes one slot however many names it holds, hence Math.min(1, …). Two single
  // steps and three players sharing a place ask stepsFromLeft for 3 slots, not 5. An index with no
  // entry in steps draws nothing, which leaves that slot to sharedStep.
  return html`
    <main class="results">
      <h1>Wyniki</h1>
      ${draw ? html`<p class="draw">REMIS</p>` : nothing}
      <ol class="podium" style=${podiumPace}>
        ${stepsFromLeft(steps.length + Math.min(1, wonTogether.length)).map((index) => steps[index] && podiumStep(steps[index]))}
        ${sharedStep(wonTogether, bundle)}
      </ol>
      <ol class="others ${below.length > 9 ? 'many' : ''}">
        ${below.map(({ entry, place }) => html`<li>${place}. ${entry.name} — <b>${formatMoney(entry.money)}</b></li>`)}
      </ol>
    </main>`;
}
