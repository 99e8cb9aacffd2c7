import { html, render } from 'lit';
import { attempt } from '../../../../ui/web/attempt.ts';

/** Strona otwarta osobno nie ma kogo zapytać. */
const ofShell = <T extends HTMLElement>(id: string) =>
  attempt(() => parent.document.getElementById(id) as T | null);

/** Obraz z telefonu prowadzącego, pożyczony od strony telewizora, w której stoi ta ramka. */
export function createCamera(): { box: HTMLElement; camSync(): void } {
  const box = Object.assign(document.createElement('figure'), { className: 'camera' });
  const video = Object.assign(document.createElement('video'), { muted: true, playsInline: true });
  const picture = new Image();

  function source() {
    const film = ofShell<HTMLVideoElement>('camera-video');
    const stream = film?.srcObject;
    // Gdy sieć nie przepuszcza filmu, telewizor chowa go i pokazuje obraz po obrazie.
    if (stream && !film.hidden) {
      if (video.srcObject !== stream) video.srcObject = stream;
      return video;
    }
    const frame = ofShell<HTMLImageElement>('camera-view');
    if (!frame?.naturalWidth) return html`<p>Włącz kamerę w telefonie prowadzącego…</p>`;
    if (picture.src !== frame.src) picture.src = frame.src;
    return picture;
  }

  function camSync() {
    if (!box.isConnected) return;
    render(html`${source()}<figcaption>● NA ŻYWO</figcaption>`, box);
    if (video.isConnected && video.paused) video.play().catch(() => undefined);
  }

  return { box, camSync };
}
