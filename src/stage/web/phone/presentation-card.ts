import { html, nothing, render } from 'lit';
import { clamp } from '../../../core/common/numbers.ts';
import { textOf } from '../../../core/common/read.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { byId } from '../../../ui/web/dom.ts';
import { selectField } from '../../../ui/web/editor/fields.ts';
import { getJson, post } from '../../../ui/web/requests.ts';
import { settles } from '../../../ui/web/settles.ts';
import { steadyRedraw } from '../../../ui/web/steady-redraw.ts';
import { DEFAULT_AURORA, DEFAULT_FLUID, type FluidBackgroundSettings } from '../../common/backgrounds.ts';
import { type Playback, playbackAt, STOPPED, stepped } from '../../common/playback.ts';
import {
  BACKGROUND_KINDS,
  isVisualizationCyclingSlide,
  type PresentationConfig,
  slideAt,
  slidesOf,
  vizPresetOf,
} from '../../common/presentation.ts';
import '../../common/presentation-events.ts';
import { PREZ_EXCLUDE } from '../../common/presentation-names.ts';
import { bindPwa } from '../captions/caption-sheet.ts';
import { fetchConfig, fetchNames, nameOptions } from '../files.ts';
import { auroraPanel, fluidPanel } from './background-panels.ts';
import { initDmxShowPanel } from './dmx-card.ts';
import { createOverlayControls } from './overlay-controls.ts';
import { createPresetSaving } from './preset-saving.ts';
import './presentation-card.css';
import { createTuning } from './tuning.ts';

const FLUID_ADDRESS = '/api/prezentacja/fluid-bg';

/** Pilot do prezentacji w panelu na telefonie. */
export function mountPresentationCard(card: HTMLElement, { connection }: { connection: Connection }): void {
  let config: PresentationConfig | null = null;
  let playback = STOPPED;
  let names: string[] = [];
  let chosen = '';
  /** Plik wybrany z listy, ale jeszcze niezaładowany: jego tło można już stroić. */
  let preview: PresentationConfig | undefined;
  let shownKind = '';

  const redraw = steadyRedraw(draw);
  const place = () => playbackAt(playback, config, performance.now());
  const getActivePrezVizPreset = () =>
    vizPresetOf(preview ? slideAt(preview, 0) : slideAt(config, place().index));

  const aurora = createTuning(DEFAULT_AURORA, 80, emitDeruzede, redraw);
  const fluid = createTuning(DEFAULT_FLUID, 50, emitFluidBgNow, redraw);
  const overlays = createOverlayControls(connection, redraw);
  const captionSheet = bindPwa(connection, redraw);
  const drawDmxCard = initDmxShowPanel(byId('dmx-holder'), connection, captionSheet, redraw);
  const saving = createPresetSaving({
    names: () => names,
    activeName: () => textOf((preview ?? config)?.name),
    kind: getActivePrezVizPreset,
    flush: () => ({ deruzede: aurora, 'fluid-bg': fluid })[getActivePrezVizPreset()]?.flush(),
    load,
    saved(name) {
      chosen = name;
      void refreshPrezList();
    },
    redraw,
  });

  function emitDeruzede() {
    connection.send('prezentacja_deruzede', { ...aurora.values, dither: true });
  }

  function emitFluidBgNow() {
    const payload = { ...fluid.values, useManualHash: false, manualHash: '' };
    connection.send('prezentacja_fluid_bg', payload);
    // Ta sama zmiana idzie dwiema drogami, więc jedna może zawieść.
    post(FLUID_ADDRESS, payload).catch(() => undefined);
  }

  async function refreshPrezList() {
    const stored = await fetchNames().catch(() => names);
    names = stored.filter((name) => !PREZ_EXCLUDE.test(name));
    redraw();
  }

  async function choose(name: string) {
    chosen = name;
    const before = config;
    const picked = name ? await fetchConfig(name) : undefined;
    if (chosen === name && config === before) preview = picked;
    redraw();
  }

  function load(name: string) {
    chosen = name;
    if (name) connection.send('prezentacja_load', { name });
  }

  function follow(change: Partial<Playback>, shown = config) {
    playback = { ...place(), since: performance.now(), ...change };
    config = shown;
    redraw();
  }

  function followLive(change: Partial<Playback>, shown = config) {
    preview = undefined;
    follow(change, shown);
  }

  function togglePlaying() {
    const playing = !place().playing;
    if (connection.send(playing ? 'prezentacja_play' : 'prezentacja_pause')) follow({ playing });
  }

  function nextSlide() {
    const { index, playing } = stepped(place(), slidesOf(config).length, 1);
    if (!playing) connection.send('prezentacja_pause');
    connection.send('prezentacja_go', { index });
  }

  connection.onConnect(() => connection.send('prezentacja_join'));
  connection.on('prezentacja_state', ({ index, playing, loop, elapsed, config }) =>
    followLive({ index, playing, loop, since: performance.now() - elapsed }, config),
  );
  connection.on('prezentacja_loaded', ({ index, loop, config, deruzede, fluidBg }) => {
    followLive({ index, playing: false, loop }, config);
    saving.propose(textOf(config.name).trim());
    aurora.heard(deruzede);
    fluid.heard(fluidBg);
  });
  connection.on('prezentacja_config_updated', ({ loop, config }) =>
    followLive({ loop, index: clamp(slidesOf(config).length - 1, 0, place().index) }, config),
  );
  connection.on('prezentacja_slide', (moved) => followLive(moved));
  connection.on('prezentacja_playing', (state) => follow(state));
  connection.on('prezentacja_loop', (state) => follow(state));
  connection.on('prezentacje_updated', refreshPrezList);
  connection.on('prezentacja_deruzede', aurora.heard);
  connection.on('prezentacja_fluid_bg', fluid.heard);

  function remote() {
    const { index, playing } = place();
    const count = slidesOf(config).length;
    return html`
      <section>
        <div class="beside">
          ${selectField({ label: 'Plik prezentacji (JSON)', options: nameOptions('— Wybierz —', names), value: chosen, choose })}
          <button type="button" class="button ${preview ? 'main' : ''}" @click=${() => load(chosen)}>Załaduj</button>
        </div>
        <p class="now">
          ${config ? html`<b>${textOf(config.name)}</b>` : 'Nic nie jest załadowane. Wybierz plik i dotknij „Załaduj”.'}
          ${count > 1 ? html`<span>Slajd ${index + 1} z ${count}</span>` : nothing}
        </p>
        <div class="row transport">
          <button type="button" class="button" @click=${() => connection.send('prezentacja_prev')}>◀</button>
          <button type="button" class="button ${playing ? 'pause' : 'play'}" ?disabled=${!config} ${settles(playing)} @click=${togglePlaying}>${playing ? '⏸ Pause' : '▶ Play'}</button>
          <button type="button" class="button" @click=${() => connection.send('prezentacja_next')}>▶</button>
        </div>
        ${
          // Na wizualizacji strzałki zmieniają jej wygląd. Przycisk stoi też obok innych slajdów, żeby nic nie skakało.
          count > 1 && slidesOf(config).some(isVisualizationCyclingSlide)
            ? html`<button type="button" class="button" ${settles(index)} @click=${nextSlide}>Następny slajd</button>`
            : nothing
        }
      </section>`;
  }

  function draw() {
    const kind = getActivePrezVizPreset();
    // Bez odpowiedzi suwaki zostają przy tym, co przyszło zdarzeniem.
    if (kind === 'fluid-bg' && shownKind !== kind)
      getJson<FluidBackgroundSettings>(FLUID_ADDRESS).then(fluid.heard, redraw);
    shownKind = kind;
    render(
      html`
        ${remote()}${overlays()}${captionSheet()}
        ${kind === 'deruzede' ? auroraPanel(aurora) : nothing}
        ${kind === 'fluid-bg' ? fluidPanel(fluid) : nothing}
        ${BACKGROUND_KINDS.includes(kind) ? saving.view() : nothing}`,
      card,
    );
    drawDmxCard();
  }

  card.classList.add('presentation-card');
  draw();
  // Lista odświeża się przy każdym otwarciu karty: prezentacja z edytora jest w niej od razu.
  new IntersectionObserver((seen) => seen.at(-1)?.isIntersecting && refreshPrezList()).observe(card);
  // Telewizor zmienia slajdy sam i nikomu o tym nie mówi.
  setInterval(() => playback.playing && !card.hidden && redraw(), 500);
}
