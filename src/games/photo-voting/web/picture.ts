import './picture.css';
import { html, type TemplateResult } from 'lit';
import { mediaAddress } from '../../../ui/common/media-address.ts';

/** Kto chce ramki w kształcie zdjęcia, bierze z niego `--ratio`. */
function mark({ type, target }: Event) {
  const image = target as HTMLImageElement;
  image.classList.toggle('missing', type === 'error');
  const ratio = image.naturalWidth / image.naturalHeight;
  if (ratio) image.parentElement?.style.setProperty('--ratio', String(ratio));
}

/** Całe zdjęcie, w każdym kształcie, tak duże, jak pozwala ramka. Brakujący plik nie zatrzymuje głosowania. */
export const picture = (url: string | undefined, caption = ''): TemplateResult => html`
  <span class="whole-photo">${url ? html`<img src=${mediaAddress(url)} alt=${caption} @load=${mark} @error=${mark}>` : '?'}</span>`;
