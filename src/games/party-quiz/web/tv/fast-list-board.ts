/*
 * Shows one item of a fast list at a time, with its progress, its answer once revealed and
 * background music. The view renders the texts through a Lit directive that animates them only
 * when they change. After the scene is entered or updated, the fitting step measures the result
 * and lowers a CSS scale until it fits. Music starts on entry and again when the question changes,
 * and leaving the scene stops it.
 */
import './scenes.css';
import { html, noChange, nothing } from 'lit';
import { Directive, directive, type ElementPart } from 'lit/directive.js';
import { keyed } from 'lit/directives/keyed.js';
import { WYBORCZY_MUSIC } from '../../../../ui/common/question-cards.ts';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import { type CaptionEffect, FastListCaption } from '../../../../ui/web/captions/fast-list-caption.ts';
import { isQuestionScene } from '../../../quiz/common/state.ts';
import { questionKey } from '../../../quiz/web/screen/question/moment.ts';
import { ringed } from '../../../quiz/web/screen/question/panels/prompt.ts';
import type { Scene, Tv, TvState } from '../../../quiz/web/screen/scene.ts';
import { absoluteAddress } from '../../common/welcome.ts';
import { hush } from './party.ts';

const MUSIC_LEVEL = 0.5;
const SMALLEST_SCALE = 0.3;

/** Tekst wchodzi raz; kolejne stany z tym samym tekstem go nie ruszają. */
class Caption extends Directive {
  private shown?: string;

  /**
   * The work happens in update, which has the element; returning noChange keeps Lit from writing
   * anything there itself.
   */
  render(_text: string, _effect: CaptionEffect) {
    return noChange;
  }

  override update({ element }: ElementPart, [text, effect]: [string, CaptionEffect]) {
    if (text !== this.shown) FastListCaption.showQuestion(element as HTMLElement, tiedWords(text), effect);
    this.shown = text;
    return noChange;
  }
}
const caption = directive(Caption);

function renderPartyFastListBoard(state: TvState) {
  // Missing state falls back to an ellipsis and a dash for progress. The index starts at zero, so
  // index 0 of 10 reads "1 / 10".
  const { itemIndex = 0, total = 0, prompt = '…', answer = '', showAnswer } = state.partyFastList ?? {};
  const item = html`
    <h1 ${caption(prompt, FastListCaption.effectAt(itemIndex))}></h1>
    ${
      showAnswer && answer.trim() !== ''
        ? html`<div class="party-fast-answer"><small>Odpowiedź</small><p ${caption(answer, 'pop')}></p></div>`
        : nothing
    }`;
  // The key joins question and item index, so the next item gets new elements and a Caption that
  // remembers nothing. Two neighbouring items with the same text therefore still animate
  // separately.
  return html`
    <section class="scene party-fast">
      ${ringed('⚡')}
      <p class="party-fast-progress figure">${total > 0 ? `${itemIndex + 1} / ${total}` : '—'}</p>
      <div class="party-fast-item">${keyed(`${questionKey(state)}:${itemIndex}`, item)}</div>
    </section>`;
}

/** Mierzy układ, a nie obraz: wchodzący tekst bywa przez chwilę większy od ekranu. */
function fitPartyFastListTv() {
  const view = document.querySelector<HTMLElement>('.party-fast-item');
  if (!view) return;
  const texts = [...view.querySelectorAll<HTMLElement>('h1, p')];
  const blocks = [...view.children] as HTMLElement[];
  // A single word may take at most 90% of the width: in a 1000 px view, one of 901 px forces a
  // smaller scale.
  const tooWide = (text: HTMLElement) =>
    [...text.querySelectorAll<HTMLElement>('.word')].some(
      ({ offsetWidth }) => offsetWidth > view.clientWidth * 0.9,
    );
  const tooTall = () => blocks.reduce((sum, { offsetHeight }) => sum + offsetHeight, 0) > view.clientHeight;
  // Tries 1, 0.91, 0.828 and so on, measuring after each change. If nothing fits, the last scale
  // tried stays, about 0.32, because the next step would fall below the limit.
  for (let scale = 1; scale > SMALLEST_SCALE; scale *= 0.91) {
    view.style.setProperty('--scale', String(scale));
    if (!tooTall() && !texts.some(tooWide)) return;
  }
}

function playMusic({ activeQuestion }: TvState, tv: Tv) {
  // Silence has to come first, or its stop calls would follow the start of the new track.
  hush(tv);
  tv.sound.playBackground(absoluteAddress(activeQuestion?.bgMusic) || WYBORCZY_MUSIC, MUSIC_LEVEL);
}

export const partyFastListScene: Scene = {
  name: 'party-fast-list',
  start() {
    addEventListener('resize', fitPartyFastListTv);
    document.fonts.addEventListener('loadingdone', fitPartyFastListTv);
  },
  fits: ({ type, activeQuestion }, { party }) =>
    party && isQuestionScene(type) && activeQuestion?.type === 'FAST_LIST',
  view: renderPartyFastListBoard,
  enter(state, tv) {
    playMusic(state, tv);
    fitPartyFastListTv();
  },
  update(state, tv, before) {
    // Moving between items under the same question key leaves the track playing instead of
    // restarting it.
    if (questionKey(state) !== questionKey(before)) playMusic(state, tv);
    fitPartyFastListTv();
  },
  leave: ({ sound }) => sound.stopBackground(),
};
