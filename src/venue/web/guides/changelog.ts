/*
 * Renders the release news into the `releases` element: a block per version, with each news item
 * in its own `dd`.
 */
import { html, render } from 'lit';
import { RELEASE_NEWS } from '../../../desktop/common/news.ts';
import './guide.ts';

render(
  Object.entries(RELEASE_NEWS).map(
    ([version, items]) => html`
      <div>
        <dt class="figure">${version}</dt>
        ${items.map((item) => html`<dd>${item}</dd>`)}
      </div>`,
  ),
  document.getElementById('releases') as HTMLElement,
);
