/*
 * Puts the shared navigation on a guide page: a way back to a home page picked by host name, then
 * links to the guides in `GUIDES`.
 */
import { html, nothing, render } from 'lit';
import { GUIDES } from '../../common/guides.ts';

/** Na telefonie nie ma strony startowej: jego domem jest panel. */
const home = ['localhost', '127.0.0.1'].includes(location.hostname)
  ? { address: '/start.html', name: 'Strona startowa' }
  : { address: '/admin-pwa.html', name: 'Panel' };

/**
 * `nothing` makes lit leave `aria-current` out altogether, so it appears just on the link to the
 * open page.
 */
const guideLink = ({ address, label }: (typeof GUIDES)[number]) =>
  html`<a class="button" href=${address} aria-current=${address === location.pathname ? 'page' : nothing}>${label}</a>`;

render(
  html`
    <nav class="back"><a class="button" href=${home.address}>← ${home.name}</a></nav>
    <nav class="guides" aria-labelledby="guides-title">
      <h2 id="guides-title">Wszystkie poradniki</h2>
      ${GUIDES.map(guideLink)}
    </nav>`,
  document.body,
);
