/*
 * Runs the music visualiser of the light show and steers it from the lighting state sent over the
 * socket. `start` follows the socket first and then loads the visualiser. `applyState` turns a
 * state into opacity, colour wash, presets and logo, while the frame callback turns shutter and
 * bass levels into brightness. The two paths meet in the shared `shutter` and `paused` variables.
 * `teardown` ends the run for good, and its abort signal tells late steps to give up.
 */
import { attempt } from '../../../ui/web/attempt.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { isLive, type MicrophoneShare, microphone } from '../../../ui/web/microphone.ts';
import { loadMilkdrop } from '../../../ui/web/milkdrop/library.ts';
import { type Milkdrop, startMilkdrop } from '../../../ui/web/milkdrop/milkdrop.ts';
import '../../common/show/events.ts';
import { createPresetBanks } from '../../common/show/preset-banks.ts';
import { createBeatDetector, flashFactor, STROBE_FROM } from '../../common/show/strobe.ts';
import type { DmxTvState, VizState } from '../../common/show/tv-state.ts';
import { createShowLogo } from './show-logo.ts';

const IDS = {
  canvasId: 'dmx-show-canvas',
  canvasWrapId: 'dmx-canvas-wrap',
  colorWashId: 'dmx-color-wash',
  backdropId: 'dmx-backdrop',
  logoWrapId: 'dmx-logo-wrap',
  logoImgId: 'dmx-logo-img',
};

/**
 * Picture time runs at 0.15 + 2.85 * 127 / 199 = 1.969 of clock time, about 0.0656 s per frame.
 * Dividing by the rate keeps that speed if the rate changes.
 */
const FPS = 30;
/** Na parkiecie obraz płynie prawie dwa razy szybciej niż zegar. */
const STEP_SECONDS = (0.15 + (2.85 * 127) / 199) / FPS;
const DARK = 0.01;
/**
 * The second try must come later than the 750 ms block that `ensureBeatMic` sets after asking, or
 * it would return without asking.
 */
const SECOND_TRY_MS = 1500;

/**
 * Must list the fields `applyViz` reads; a change in one left out would be skipped as a repeat.
 */
const visualKey = ({ dimmer, shutter, preset, preset2, effect, color1 }: VizState) =>
  [dimmer, shutter, preset, preset2, effect, ...color1].join();

function applyColorWash(wash: HTMLElement | null, { color1, effect }: VizState) {
  const opacity = effect / 255;
  // Level 2 (0.008) or a black colour hides the wash, level 3 (0.012) shows it.
  const lit = color1.some(Boolean) && opacity >= DARK;
  wash?.style.setProperty('opacity', String(lit ? opacity : 0));
  if (lit) wash?.style.setProperty('background-color', `rgb(${color1.join(' ')})`);
}

function create({ socket, ...given }: { socket?: Connection } & Partial<typeof IDS> = {}) {
  const ids = { ...IDS, ...given };
  const find = (id: string) => document.getElementById(id);
  const holder = find(ids.canvasWrapId);
  const logo = createShowLogo({
    backdrop: find(ids.backdropId),
    logoWrap: find(ids.logoWrapId),
    logoImg: find(ids.logoImgId),
  });
  const presets = createPresetBanks(loadPreset);
  const detector = createBeatDetector();
  const running = new AbortController();
  const { signal } = running;
  let milkdrop: Milkdrop | undefined;
  let share: MicrophoneShare | undefined;
  let askingForMic = false;
  let lastBankSceneId: DmxTvState['bankSceneId'];
  let lastKey = '';
  let shutter = 0;
  let paused = false;

  function reportPresetInfo() {
    if (milkdrop) socket?.send('dmx_show_info_report', presets.report());
  }

  function loadPreset(name: string) {
    // Jeden zepsuty motyw nie może odciąć ekranu od konsoli.
    attempt(() => milkdrop?.showPreset(name));
    reportPresetInfo();
  }

  /** Bez mikrofonu obraz płynie sam, tylko nie błyska. */
  async function ensureBeatMic() {
    if (!milkdrop || askingForMic || isLive(share?.stream)) return;
    askingForMic = true;
    try {
      share = await microphone.acquire();
      if (!share && !signal.aborted)
        console.warn('[dmx-show] Pominięto Rane/BlackHole — beat FX bez wejścia kontrolera');
      // If teardown ran while the microphone was being acquired, it had no share to release yet,
      // so the share is given back here.
      if (signal.aborted) share?.release();
      else milkdrop.listenTo(share?.stream);
    } catch (error) {
      console.warn('[dmx-show] Mikrofon (beat):', (error as Error).message);
    }
    // Inaczej każda z czterdziestu ramek na sekundę zostawiałaby wpis w konsoli.
    setTimeout(() => {
      askingForMic = false;
    }, SECOND_TRY_MS / 2);
  }

  // Without a strobing shutter or a live microphone the levels are not read, there is no beat and
  // the bass counts as 1. The result is false while the dimmer is dark, below level 3 of 255.
  function tickBeatEffects(now: number) {
    const listening = shutter >= STROBE_FROM || isLive(share?.stream);
    const levels = listening ? attempt(() => milkdrop?.bassLevels()) : undefined;
    const beat = levels ? detector.detectMilkdropBeat(levels, now) : false;
    if (!listening) detector.rest();
    const flash = flashFactor(shutter, beat, levels?.bass ?? 1);
    // Nawet obojętny filtr kosztuje słabą kartę jedno rysowanie całego ekranu więcej.
    holder?.style.setProperty('filter', flash === 1 ? '' : `brightness(${flash.toFixed(2)})`);
    return !paused;
  }

  function applyViz(viz: VizState) {
    paused = viz.dimmer / 255 < DARK;
    shutter = viz.shutter;
    holder?.style.setProperty('opacity', String(viz.dimmer / 255));
    applyColorWash(find(ids.colorWashId), viz);
    presets.applyPresetsFromChannels(viz.preset, viz.preset2);
    void ensureBeatMic();
  }

  function applyState(state: DmxTvState | undefined) {
    if (!state || signal.aborted) return;
    const newScene = state.fromBank && state.bankSceneId !== lastBankSceneId;
    if (newScene) {
      lastBankSceneId = state.bankSceneId;
      presets.newScene();
    }
    logo.applyLogo(state);
    // A different bank scene is applied even when its levels match the last ones, because the
    // presets have just been told that a new scene begins. The logo is handled before this
    // comparison, as the key does not cover it.
    const key = visualKey(state.viz);
    if (key === lastKey && !newScene) return;
    lastKey = key;
    applyViz(state.viz);
  }

  const goNextPreset = () => presets.step(1);
  const goPrevPreset = () => presets.step(-1);

  function follow({ on, onConnect, send }: Connection) {
    on('dmx_tv_state', applyState);
    on('dmx_tv_config', ({ bankLogoUrl }) => logo.applyBankLogoUrl(bankLogoUrl));
    on('dmx_show_style', logo.applyLogoStyle);
    on('dmx_show_logo_url', logo.applyLogoOverlay);
    on('dmx_show_preset_next', goNextPreset);
    on('dmx_show_preset_prev', goPrevPreset);
    onConnect(() => {
      send('dmx_tv_join');
      send('dmx_show_bank_get');
      reportPresetInfo();
    });
  }

  function wake() {
    milkdrop?.resume();
    void ensureBeatMic();
  }

  async function startVisualiser() {
    // Dołożone wcześniej, trzy megabajty skryptów i pierwszy motyw wstrzymałyby wczytanie strony.
    if (document.readyState !== 'complete') await new Promise((loaded) => addEventListener('load', loaded));
    const library = await loadMilkdrop();
    // A teardown during loading found no visualiser to stop, so starting one now would leave it
    // running.
    if (signal.aborted) return;
    if (!holder) throw new Error('Brak miejsca na obraz');
    milkdrop = startMilkdrop(library, holder, {
      fps: FPS,
      blendSeconds: 1.5,
      gainDb: 10,
      stepSeconds: STEP_SECONDS,
      onFrame: tickBeatEffects,
    });
    milkdrop.canvas.id = ids.canvasId;
    // Has to follow the assignment of `milkdrop`, because `loadPreset` shows and reports nothing
    // without it.
    presets.fill(library.sortedNames, Math.random());
    addEventListener('click', wake, { signal });
    document.addEventListener('visibilitychange', () => document.hidden || wake(), { signal });
    void ensureBeatMic().then(() => setTimeout(ensureBeatMic, SECOND_TRY_MS));
  }

  async function start() {
    if (socket) follow(socket);
    // A failed visualiser is caught here, so the socket keeps feeding the logo and `start` still
    // resolves for its caller.
    await startVisualiser().catch((error) => {
      console.warn('[dmx-show]', error);
      holder?.classList.add('still');
    });
  }

  function teardown() {
    // Aborting first removes the wake listeners and makes later states be ignored before the
    // resources go.
    running.abort();
    milkdrop?.stop();
    milkdrop = undefined;
    share?.release();
  }

  return { start, teardown, applyState, goNextPreset, goPrevPreset, reportPresetInfo };
}

export const TramvelaMilkdropDmxShow = { create };
