/*
 * Shows guests' photos and films on the TV, with a QR code for adding more. Each state goes
 * through `follow`, which stores the flags in `show`, follows the upload address and gives the
 * slideshow its list and pace. The slideshow calls `play` for timing and `draw` for the layers
 * above the slides; a newly arrived code also triggers `draw`.
 */
import './wall.css';
import { html, nothing, render } from 'lit';
import { connect } from '../../../ui/web/connection.ts';
import { byId } from '../../../ui/web/dom.ts';
import { invitation } from '../../../ui/web/invitation.ts';
import { followCode } from '../../../ui/web/linked-code.ts';
import { onceGone } from '../../../ui/web/on-tv.ts';
import type { GuestPhotoSlide, GuestPhotosState } from '../../common/gallery.ts';
import { DEFAULT_DISPLAY } from '../../common/settings.ts';
import { backdrop, createSlideshow, type Wait } from './slideshow.ts';

const LONGEST_VIDEO_MS = 20_000;
const SHORTEST_GAP_MS = 200;
const CODE_ALT = 'Kod QR: dodaj zdjęcie';

let show = { active: false, showQr: false, displaySettings: DEFAULT_DISPLAY };
let code = '';

async function play(_slide: GuestPhotoSlide, frame: HTMLElement, wait: Wait) {
  const video = frame.querySelector('video');
  if (video) {
    // With two slides both frames are kept, so on its next turn a film would otherwise resume
    // where it was paused.
    video.currentTime = 0;
    // Film, który nie chce ruszyć, stoi na ekranie jak zdjęcie.
    video.play().catch(console.warn);
  }
  const slideMs = show.displaySettings.slideSec * 1000;
  await wait(slideMs);
  // Dopiero teraz długość jest znana także wtedy, gdy film wczytał się przed chwilą.
  const videoMs = Math.min((video?.duration || 0) * 1000, LONGEST_VIDEO_MS);
  // With 3-second slides a 12-second film gets 9 more, a 45-second one stops at 20 in total, and a
  // 2-second one still fills 3. An unknown duration counts as zero.
  if (videoMs > slideMs && !video?.paused) await wait(videoMs - slideMs);
  video?.pause();
  return show.displaySettings.transition;
}

/** Z filmu HEVC bywa sam dźwięk: to nie błąd, a sala patrzyłaby w czerń. */
const hasPicture = ({ target }: Event) => (target as HTMLVideoElement).videoWidth > 0;

const slideshow = createSlideshow<GuestPhotoSlide>(byId('slides'), {
  picture: ({ kind, src, thumb, originalName }, broken) =>
    kind === 'video'
      ? html`<video src=${src} .muted=${true} playsinline preload="auto" @error=${broken} @loadedmetadata=${(event: Event) => hasPicture(event) || broken()}></video>`
      : html`${backdrop(thumb || src)}<img src=${src} alt=${originalName} @error=${broken}>`,
  play,
  // Even with `betweenSec` at 0 the gap lasts 200 ms; a value of 1 gives 1000.
  gapMs: () => Math.max(SHORTEST_GAP_MS, show.displaySettings.betweenSec * 1000),
  moved: draw,
});

function draw() {
  const { active, showQr } = show;
  const isEmpty = slideshow.count === 0;
  const corner = html`<figure class="corner"><img src=${code} alt=${CODE_ALT}><figcaption>Dodaj zdjęcie</figcaption></figure>`;
  render(
    html`
      <p class="counter figure">${slideshow.counter}</p>
      ${active && !showQr && !isEmpty && code ? corner : nothing}
      <section class="cover empty lamps ${isEmpty && !showQr ? 'shown' : ''}">
        ${invitation('📸 Zdjęcia gości', 'Zeskanuj kod i dodaj zdjęcie z telefonu — pojawi się na telewizorze.', code, CODE_ALT)}
      </section>
      <section class="cover lamps ${showQr ? 'shown' : ''}">
        ${invitation('Wyślij zdjęcie', 'Zeskanuj kod telefonem — zdjęcie pojawi się na telewizorze.', code, CODE_ALT)}
      </section>`,
    byId('layers'),
  );
}

const followUploadUrl = followCode('/api/guest-photos/qr', 'uploadQr', (picture) => {
  // A new code does not change the slide list, so the slideshow would not ask for a redraw by
  // itself.
  code = picture;
  draw();
});

const connection = connect();
connection.onConnect(() => connection.send('guest_photos_join'));
connection.on('guest_photos_photo', ({ slide }) => slideshow.append(slide));
function follow({ active, showQr, displaySettings, slides, uploadUrl }: GuestPhotosState) {
  // Must precede the update, because `play` and `draw` read `show` and not the message.
  show = { active, showQr, displaySettings };
  document.body.style.setProperty('--between', `${displaySettings.betweenSec}s`);
  followUploadUrl(uploadUrl);
  // The full-screen code wins over `active`. Freezing keeps the position, so the show resumes from
  // the same slide when the code is hidden.
  if (showQr) slideshow.update(slides, 'frozen');
  else slideshow.update(slides, active ? 'playing' : 'still');
}
connection.on('guest_photos_state', (state) => onceGone(() => follow(state)));
