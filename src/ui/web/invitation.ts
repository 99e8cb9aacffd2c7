import { html, nothing, type TemplateResult } from 'lit';
import './invitation.css';

/** Na cały telewizor: co zrobić, jednym zdaniem jak, i kod do zeskanowania. */
export const invitation = (heading: string, line: string, code: string, alt: string): TemplateResult => html`
  <div class="invitation">
    <div><h1>${heading}</h1><p>${line.replace(/(?<=\s[aiouwz]) /g, '\u00a0')}</p></div>
    ${code ? html`<figure><img src=${code} alt=${alt}></figure>` : nothing}
  </div>`;
