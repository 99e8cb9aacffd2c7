import { html, nothing, type TemplateResult } from 'lit';
import { tiedWords } from '../common/tied-words.ts';
import { withIcons } from './icons/with-icons.ts';
import './invitation.css';

/** Na cały telewizor: co zrobić, jednym zdaniem jak, i kod do zeskanowania. */
export const invitation = (heading: string, line: string, code: string, alt: string): TemplateResult => html`
  <div class="invitation">
    <div><h1>${withIcons(heading)}</h1><p>${tiedWords(line)}</p></div>
    ${code ? html`<figure><img src=${code} alt=${alt}></figure>` : nothing}
  </div>`;
