/*
 * Holds the phone's building blocks for rating a photo: the photo, the rating buttons, the send
 * button and the notices around them. They keep no state; the caller passes in the chosen rating
 * and the callbacks.
 */
import './phone-views.css';
import { html, type TemplateResult } from 'lit';
import { RATINGS, type WyborczyPhoto } from '../../common/wyborczy.ts';
import { picture } from '../picture.ts';

export const shownPhoto = ({ url, label }: WyborczyPhoto): TemplateResult =>
  html`<figure class="rated-photo">${picture(url)}<figcaption>${label}</figcaption></figure>`;

/**
 * Runs when a click on a rating bubbles up to the surrounding `div`, after that button's own
 * handler. If no send button is on the page, nothing happens.
 */
function showVoteButton() {
  document.querySelector('.send-rating')?.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
}

/** `face`: co stoi na przycisku tej oceny. */
export const ratingButtons = (
  chosen: number,
  choose: (rating: number) => void,
  face: (rating: number) => string,
): TemplateResult => html`
  <div class="ratings" @click=${showVoteButton}>
    ${RATINGS.map(
      (rating) => html`
        <button class=${rating <= chosen ? 'filled' : ''} aria-label=${rating} aria-pressed=${rating === chosen}
          @click=${() => choose(rating)}>${face(rating)}</button>`,
    )}
  </div>`;

/**
 * A `chosen` of 0 means no rating yet, which keeps the button disabled.
 */
export const voteButton = (label: string, chosen: number, send: () => void): TemplateResult =>
  html`<button class="button main send-rating" ?disabled=${!chosen} @click=${send}>${label}</button>`;

export const sendingVote = html`<div class="card rating-sent" role="status"><h2>Wysyłam głos…</h2></div>`;

export const votedCard = (message: string, stars: string, wait: string): TemplateResult => html`
  <div class="card rating-sent" role="status">
    <h2>✅ ${message}</h2><p class="wait">${stars}</p><p class="muted">${wait}</p>
  </div>`;

export const endNotice = (line: unknown): TemplateResult =>
  html`<div class="state"><h1>🏆</h1><h1>Głosowanie zakończone!</h1><p>${line}</p></div>`;
