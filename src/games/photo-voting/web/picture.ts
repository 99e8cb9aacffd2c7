import './picture.css';
import { html, type TemplateResult } from 'lit';
import { mediaAddress } from '../../../ui/common/media-address.ts';

const mark = ({ type, target }: Event) => (target as Element).classList.toggle('missing', type === 'error');

/** Całe zdjęcie, w każdym kształcie, tak duże, jak pozwala ramka. Brakujący plik nie zatrzymuje głosowania. */
export const picture = (url: string | undefined, caption = ''): TemplateResult => html`
  <span class="whole-photo">${url ? html`<img src=${mediaAddress(url)} alt=${caption} @load=${mark} @error=${mark}>` : '?'}</span>`;
