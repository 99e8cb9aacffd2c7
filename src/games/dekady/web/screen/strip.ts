/*
 * Chooses what the strip at the top of the screen says at each stage of the game: the countdown
 * with the answer count, the correct decade, the ending, the join codes or a waiting message.
 * `strip` makes that choice, and the other functions build its parts. Time comes in as
 * `serverNow`, so the countdown moves only when the caller draws again.
 */
import { html, nothing, type TemplateResult } from 'lit';
import {
  type AccessCard,
  accessCards,
  type MilionerzyAccessPayload,
} from '../../../../core/common/tablet-access.ts';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import { isAnswering } from '../../common/game.ts';
import { type DekadyPublicState, isFinished, secondsLeft } from '../../common/views.ts';

/**
 * Matches the circumference of the circle in `ring`, 2π × 44 ≈ 276.5, so one dash covers the whole
 * ring and its offset sets how much is visible.
 */
const RING = 276.5;
const CAPTIONS = { wifi: '1. Sieć Wi‑Fi', local: '2. Gra w Wi‑Fi', tunnel: '3. LTE' };

/**
 * Draws nothing until there is at least one card. The little size leaves out the line with the
 * network name or address and keeps the picture and caption.
 */
export function joinCodes(access: MilionerzyAccessPayload | undefined, size: 'large' | 'little') {
  const cards = accessCards(access);
  if (!access || cards.length === 0) return nothing;
  const lines = {
    wifi: access.wifi?.ssid,
    local: access.local.url.replace(/^\w+:\/\//, ''),
    tunnel: 'internet w telefonie',
  };
  const card = ({ key, qr }: AccessCard) =>
    html`<figure><img src=${qr} alt=""><b>${CAPTIONS[key]}</b>${size === 'large' ? html`<span>${lines[key]}</span>` : nothing}</figure>`;
  return html`<div class="codes ${size}">${cards.map(card)}</div>`;
}

const message = (title: string, line: string) =>
  html`<div class="message"><h1>${withIcons(title)}</h1><p>${line}</p></div>`;

function ring(state: DekadyPublicState, serverNow: number) {
  const left = secondsLeft(state, serverNow);
  // While music plays the ring stays full, as the countdown has not begun. Otherwise, with `after`
  // at 20 and 5 seconds left, the part is 0.25 and the dash offset about 207. The cap keeps the
  // ring full if more time is left than `after`.
  const part = state.music ? 1 : Math.min(1, left / state.after);
  const look = state.music ? 'music' : left <= 3 ? 'hurry' : '';
  return html`
    <div class="ring ${look}">
      <div class="record" ?hidden=${!state.music}></div>
      <svg viewBox="0 0 100 100" aria-hidden="true">
        <circle cx="50" cy="50" r="44" />
        <circle cx="50" cy="50" r="44" stroke-dasharray=${RING} style="stroke-dashoffset: ${RING * (1 - part)}" />
      </svg>
      <b class="figure">${state.music ? '♪' : Math.ceil(left)}</b>
    </div>`;
}

function answering(state: DekadyPublicState, serverNow: number) {
  const { teams, music, phase } = state;
  const asking = music ? 'Słuchajcie… z której dekady?' : 'Z której dekady?';
  // Only teams in the round count towards the total, so one outside it does not hold the figure
  // below full.
  const playing = teams.filter(({ inRound }) => inRound);
  const count = `${playing.filter(({ answered }) => answered).length} z ${playing.length}`;
  return html`
    ${ring(state, serverNow)}
    ${message(phase === 'closed' ? 'Odpowiedzi zamknięte' : asking, `Odpowiedziało: ${count}${music ? ' · czas ruszy po muzyce' : ''}`)}`;
}

/**
 * The first matching case wins. Join codes come after the finished check, so they do not replace
 * the closing message, but before the waiting texts, which appear only when there are no cards to
 * show.
 */
export function strip(
  state: DekadyPublicState,
  access: MilionerzyAccessPayload | undefined,
  serverNow: number,
): TemplateResult {
  if (isAnswering(state)) return answering(state, serverNow);
  if (state.phase === 'reveal') {
    return html`<div class="decade"><h1>${state.correct}</h1>${state.songTitle ? html`<p>♪ ${state.songTitle}</p>` : nothing}</div>`;
  }
  if (isFinished(state)) return message('🏆 Koniec gry!', 'Brawa dla zwycięzców');
  if (accessCards(access).length > 0) {
    return html`${joinCodes(access, 'large')}${message('Dołączcie!', 'Zeskanujcie kod i wpiszcie nazwę drużyny')}`;
  }
  if (state.total === 0) return message('Za chwilę gramy!', 'Prowadzący wybiera muzykę');
  return message('Słuchajcie uważnie…', 'Wybierzcie dekadę na tablecie, gdy zagra muzyka');
}
