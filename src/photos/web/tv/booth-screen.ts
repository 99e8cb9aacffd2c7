/*
 * Shows photo booth slides on the TV, either single pictures or pairs that turn from the camera
 * photo into the AI result. A full state passes through `follow`, which refreshes the shared
 * `settings` and `items` and then updates the slideshow; a single new photo is appended directly.
 * The slideshow calls back for the markup, the timing of a slide and the redraw of the counter and
 * empty cover.
 */
import './wall.css';
import './booth-pair.css';
import { html, render } from 'lit';
import { connect } from '../../../ui/web/connection.ts';
import { byId } from '../../../ui/web/dom.ts';
import { invitation } from '../../../ui/web/invitation.ts';
import { onceGone } from '../../../ui/web/on-tv.ts';
import type { BoothLiveState, BoothSlide } from '../../common/booth.ts';
import { DEFAULT_DISPLAY_SETTINGS, type Morph } from '../../common/settings.ts';
import { backdrop, createSlideshow, type Wait } from './slideshow.ts';

/** Para zachowuje przemianę, która była ustawiona, gdy doszła. */
type Item = BoothSlide & { morph: Morph };

let settings = DEFAULT_DISPLAY_SETTINGS;
let items = new Map<string, Item>();

/**
 * A known id returns the stored item, so its morph stays even if the setting has changed since.
 */
const itemOf = (slide: BoothSlide): Item => items.get(slide.id) ?? { ...slide, morph: settings.aiMorphType };

/** Para, która jeszcze nie grała, pokazuje zdjęcie z aparatu, a samotna od razu wynik. */
function restingPhase(): string {
  const { aiPhoto, aiResult } = settings.contentFilters;
  // With both filters on, a pair among others rests at `raw` and a lone one at `hold`; without the
  // result it is `raw` in either case.
  return aiResult && (!aiPhoto || slideshow.count === 1) ? 'hold' : 'raw';
}

function picture({ kind, src, rawSrc, aiSrc, fileName, morph }: Item, broken: () => void) {
  if (kind !== 'ai-pair') return html`${backdrop(src)}<img src=${src} alt=${fileName} @error=${broken}>`;
  return html`
    ${backdrop(rawSrc)}
    <div class="pair ${morph}" data-phase=${restingPhase()}>
      <img class="ai" src=${aiSrc} alt=${fileName} @error=${broken}>
      <img class="raw" src=${rawSrc} alt="" @error=${broken}>
    </div>`;
}

async function runAiPairSequence(pair: HTMLElement, wait: Wait) {
  const { aiPhoto, aiResult } = settings.contentFilters;
  if (aiPhoto) {
    pair.dataset.phase = 'raw';
    await wait(settings.aiRawSec * 1000);
  }
  if (!aiResult) return;
  // With both filters on and times of 2, 1 and 4 seconds, the pair takes 7 seconds. With the photo
  // filtered out, it goes straight to `hold` for 4.
  pair.dataset.phase = aiPhoto ? 'morph' : 'hold';
  if (aiPhoto) await wait(settings.aiMorphSec * 1000);
  await wait(settings.aiResultSec * 1000);
}

async function play(_item: Item, frame: HTMLElement, wait: Wait) {
  const pair = frame.querySelector<HTMLElement>('.pair');
  await (pair ? runAiPairSequence(pair, wait) : wait(settings.classicSec * 1000));
  return pair ? settings.betweenTransition : settings.classicTransition;
}

const slideshow = createSlideshow<Item>(byId('slides'), {
  picture,
  play,
  // Read anew for each gap, so a changed setting works without restarting the show.
  gapMs: () => settings.betweenSec * 1000,
  startsWithNewest: true,
  moved: draw,
});

function draw() {
  // Ukryte pary czekają od początku; widoczną prowadzi pokaz, chyba że jest sama.
  const resting = slideshow.count === 1 ? '.pair' : '.frame:not(.visible) .pair';
  for (const pair of document.querySelectorAll<HTMLElement>(resting)) pair.dataset.phase = restingPhase();
  render(
    html`
      <p class="counter figure">${slideshow.counter}</p>
      <section class="cover empty lamps ${slideshow.count === 0 ? 'shown' : ''}">
        ${invitation('📸 Tramvela Booth', 'Czekam na zdjęcia z fotobudki…', '', '')}
      </section>`,
    byId('layers'),
  );
}

const connection = connect();
connection.onConnect(() => connection.send('booth_live_join'));
connection.on('booth_live_photo', ({ slide }) => slideshow.append(itemOf(slide)));
function follow({ active, displaySettings, slides }: BoothLiveState) {
  // Settings go first: `itemOf` and the redraw triggered by the update both read them.
  settings = displaySettings;
  document.body.style.setProperty('--between', `${settings.betweenSec}s`);
  document.body.style.setProperty('--morph', `${settings.aiMorphSec}s`);
  // Rebuilding the map from the list also forgets slides that were removed.
  items = new Map(slides.map((slide) => [slide.id, itemOf(slide)]));
  slideshow.update([...items.values()], active ? 'playing' : 'still');
}
connection.on('booth_live_state', (state) => onceGone(() => follow(state)));
