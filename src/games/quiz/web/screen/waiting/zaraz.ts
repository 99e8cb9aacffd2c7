import './waiting.css';
import { html, svg } from 'lit';
import { isQuestionScene } from '../../../common/state.ts';
import { readableTitle } from '../../../common/title.ts';
import type { Scene, Tv, TvState } from '../scene.ts';
import { hushOnPause, isPause } from './pause.ts';

/** Gospodarz otworzył ten ekran przyciskiem na samym telewizorze; serwer o tym nie wie. */
let _zarazShownLocally = false;

export function showZarazHere(tv: Tv): void {
  _zarazShownLocally = true;
  tv.redraw();
}

export const zarazScene: Scene = {
  name: 'zaraz',
  follow(state) {
    if (state.showPlayersWithQR || isPause(state) || isQuestionScene(state.type)) _zarazShownLocally = false;
  },
  // W przerwie kody dla dołączających są ważniejsze, w trakcie quizu odwrotnie.
  fits: (state) =>
    _zarazShownLocally || (!!state.showZarazZaczynamy && !(isPause(state) && state.showPlayersWithQR)),
  view: ({ quizTitle }: TvState) => html`
    <section class="scene zaraz" id="zaraz-zaczynamy-overlay">
      <img class="logo" src="/img/logo_tramvela.png" alt="">
      <div class="marquee">
        ${bulbs}
        <h1>ZARAZ ZACZYNAMY</h1>
        <p>${readableTitle(quizTitle ?? '')}</p>
      </div>
    </section>`,
  enter: hushOnPause,
  update: hushOnPause,
};

/** Żarówki dookoła napisu: kropki kreskowanej linii, na przemian z dwóch zestawów. */
const bulbs = [0, 1].map((shift) => {
  const dots = svg`<rect width="100%" height="100%" rx="32" pathLength="72" stroke-dashoffset=${shift}></rect>`;
  return html`<svg aria-hidden="true">${dots}${dots}</svg>`;
});
