/*
 * Draws the guests' download page: a loading line first, then one status request whose result
 * replaces it with the photo tiles, an empty-gallery line or a failure line.
 */
import './guest.css';
import '../../../ui/web/admin-key.ts';
import { html, nothing, render } from 'lit';
import { countedPhotos } from '../../../core/common/polish.ts';
import { getJson } from '../../../ui/web/requests.ts';
import type { GuestPhotoSlide, GuestPhotosState } from '../../common/gallery.ts';

const tile = ({ src, thumb, originalName }: GuestPhotoSlide) => html`
  <li><a class="tile" href=${src} target="_blank" rel="noopener noreferrer">
    <img src=${thumb} alt=${originalName || 'Zdjęcie'} loading="lazy">
  </a></li>`;

/**
 * Without slides the ZIP link is left out, so the loading, empty and failed states show just the
 * heading and the line.
 */
function draw(line: string, slides: readonly GuestPhotoSlide[] = []) {
  const zip = html`<a class="button main" href="/api/guest-photos/zip">⬇ Pobierz wszystkie (ZIP)</a>`;
  render(
    html`
      <h1>📷 Zdjęcia z duvadoy</h1>
      <p class="muted" role="status">${line}</p>
      ${slides.length > 0 ? zip : nothing}
      <ul class="tiles">${slides.map(tile)}</ul>`,
    document.body,
  );
}

draw('Ładowanie…');
// The failure handler is the second argument of then, so it answers for the request and not for an
// error thrown while drawing the slides.
getJson<GuestPhotosState>('/api/guest-photos/status').then(
  ({ slides }) =>
    slides.length > 0
      ? draw(`${countedPhotos(slides.length)} — kliknij, żeby otworzyć`, slides)
      : draw('Na razie nie ma zdjęć.'),
  () => draw('Nie udało się wczytać galerii.'),
);
