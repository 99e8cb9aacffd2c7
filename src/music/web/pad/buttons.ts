/*
 * Builds the lit templates for tile and track buttons, turns a tap back into an id and moves the
 * progress bar. The mark picked by markOf sets data-mark, the sign and whether a bar is drawn.
 * Both templates write the id to data-id under the sound class, and tappedId depends on that pair
 * to find it again.
 */
import { html, nothing } from 'lit';
import { styleMap } from 'lit/directives/style-map.js';
import { inkOn, isAlmostWhite } from '../../common/pad-look.ts';
import { readProgress } from '../../common/play.ts';
import { isPicture, type MusicTile } from '../../common/tiles.ts';
import { type MusicTrack, trackLabel } from '../../common/tracks.ts';

export type Mark = 'playing' | 'used' | 'fresh';

/**
 * Playing wins over used, so a track that is both gets 'playing' and with it the bar.
 */
export const markOf = (isPlaying: boolean, isUsed: boolean): Mark => {
  if (isPlaying) return 'playing';
  return isUsed ? 'used' : 'fresh';
};

const colours = (color?: string) => styleMap(color ? { '--colour': color, '--on-colour': inkOn(color) } : {});

/** Rysowany, bo znaki ▶ i ⏸ telefon zamienia na kolorowe emoji. */
const sign = (mark: Mark) => html`
  <svg class="sign" viewBox="0 0 16 16" role="img" aria-label=${mark === 'playing' ? '⏸' : '▶'}>
    <path d=${mark === 'playing' ? 'M3 2h4v12H3zM9 2h4v12H9z' : 'M4 2l10 6-10 6z'} />
  </svg>`;

const bar = (mark: Mark) => (mark === 'playing' ? html`<i class="progress"></i>` : nothing);

function face({ image, color }: MusicTile) {
  if (!isPicture(image)) return html`<span class="emoji" aria-hidden="true">${image}</span>`;
  return isAlmostWhite(color) ? nothing : html`<img src=${image} alt="" loading="lazy" draggable="false">`;
}

/**
 * A tile without audio is disabled unless it is playing, so a sounding tile still gives its id to
 * tappedId.
 */
export const tileButton = (tile: MusicTile, mark: Mark) => html`
  <button type="button" class="sound" data-id=${tile.id} data-mark=${mark} ?disabled=${!tile.audio && mark !== 'playing'} style=${colours(tile.color)}>
    ${bar(mark)} ${tile.audio ? sign(mark) : nothing} ${face(tile)}
    <b>${tile.label || '—'}</b>
  </button>`;

export const trackButton = (track: MusicTrack, mark: Mark, color?: string) => html`
  <button type="button" class="sound" data-id=${track.id} data-mark=${mark} ?disabled=${!track.audio} style=${colours(color)}>
    ${bar(mark)} ${sign(mark)}
    <b>${trackLabel(track)}</b>
  </button>`;

/**
 * The :enabled part makes a tap on a disabled button give undefined, just like a tap between
 * buttons.
 */
export const tappedId = (target: Element): string | undefined =>
  target.closest<HTMLElement>('.sound:enabled')?.dataset.id;

/** Postęp przychodzi kilka razy na sekundę, więc rusza tylko pasek, bez rysowania całości. */
export function updateProgressBar(area: HTMLElement, progress: unknown): void {
  // Without a drawn bar the optional call does nothing.
  area.querySelector<HTMLElement>('.progress')?.style.setProperty('--played', String(readProgress(progress)));
}
