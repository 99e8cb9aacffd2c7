import './join-codes.css';
import { html, nothing, type TemplateResult } from 'lit';

/** Jeden kod na telewizorze. Numer mówi, w jakiej kolejności skanować. */
export interface JoinCode {
  id?: string;
  step?: number;
  title: string;
  image: string;
  hint: string;
  /** Inna droga do tej samej gry: przed kartą staje „LUB”. */
  instead?: boolean;
}

/** Rząd kodów tak dużych, jak pozwala miejsce, które dostał: bierze całą wysokość i szerokość rodzica. */
export const joinCodes = (codes: readonly JoinCode[]): TemplateResult => html`
  <div class="join-codes" style="--cards: ${codes.length}; --words: ${codes.filter((code) => code.instead).length}">
    ${codes.map((code) => html`${code.instead ? html`<b class="or">LUB</b>` : nothing}${joinCode(code)}`)}
  </div>`;

const joinCode = ({ id, step, title, image, hint }: JoinCode): TemplateResult => html`
  <figure class="join-code" id=${id ?? nothing}>
    <h2>${step ? html`<b>${step}</b>` : nothing}${title}</h2>
    <img src=${image} alt="Kod QR: ${title}">
    <figcaption>${hint}</figcaption>
  </figure>`;
