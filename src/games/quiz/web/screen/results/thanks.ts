/*
 * Draws the closing thank-you screen and plays its sound once. The played flag outlasts screens
 * that only cover the results, and follow clears it on other states. A picture that fails to load
 * is remembered in broken, and a redraw then lays the scene out without it.
 */
import './thanks.css';
import { html, nothing } from 'lit';
import { mediaAddress } from '../../../../../ui/common/media-address.ts';
import { readableTitle } from '../../../common/title.ts';
import type { Scene, Tv, TvState } from '../scene.ts';
import { coversResults } from './showing.ts';

/** Dźwięk podziękowania już zagrał. */
let played = false;
/** Obraz, którego nie udało się wczytać: podziękowanie wygląda tak, jakby go nie było. */
let broken = '';

export const thanksScene: Scene = {
  name: 'thanks',
  follow(state) {
    if (state.type !== 'THANKS' && !coversResults(state)) played = false;
  },
  fits: ({ type }) => type === 'THANKS',
  view: thanks,
  enter(_state, tv) {
    if (played) return;
    played = true;
    // Must come before playSFX, because stopping also cancels sounds that are still waiting to
    // play.
    tv.sound.stopAllAudio();
    if (!tv.sound.unlocked) tv.initAudioContext();
    tv.sound.playSFX('podziekowanie');
  },
};

function thanks({ quizTitle, thanksScreen }: TvState, tv: Tv) {
  const title = readableTitle(quizTitle ?? '') || 'Tramvela Quiz';
  const own = thanksScreen?.text || thanksScreen?.image;
  // A host's picture without text leaves the paragraph out; the default words appear only when
  // both are missing.
  const text = own ? thanksScreen?.text : 'Dziękuję za udział w zabawie';
  const picture = thanksScreen?.image === broken ? undefined : thanksScreen?.image;
  const withoutPicture = () => {
    // Set before the redraw, which would otherwise draw the same failing picture. Only one address
    // is kept, so a different picture still gets its own try.
    broken = picture ?? '';
    tv.redraw();
  };
  return html`
    <section class="scene thanks ${picture ? 'with-picture' : ''}" id="thanks">
      <div>
        ${picture ? nothing : html`<img class="logo" src="/img/logo_tramvela.png" alt="">`}
        <h1 class=${title.length > 40 ? 'long' : ''}>${title}</h1>
        ${text ? html`<p class="text" style="--length: ${Math.sqrt(roomFor(text))}">${text}</p>` : nothing}
      </div>
      ${picture ? html`<img class="picture" src=${mediaAddress(picture)} alt="" @error=${withoutPicture}>` : nothing}
    </section>`;
}

/** Ile miejsca zajmie tekst, w literach: krótki wiersz zajmuje cały. */
const roomFor = (text: string) => text.length + 30 * text.split('\n').length;
