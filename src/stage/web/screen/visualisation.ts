/*
 * Runs the visualization of the current slide, with one engine at a time for the whole screen. A
 * loader is picked by preset, fetches its library or effect, and then gives a start function that
 * builds the engine on the slide's container. The host's settings and the wanted Milkdrop preset
 * live outside the engine, so changes made while nothing is running are used by the next start.
 * The caller must stop one visualization before it starts another, because they share the engine
 * variable.
 */
import { html, render, type TemplateResult } from 'lit';
import { readRecord, textOf, type UnknownRecord } from '../../../core/common/read.ts';
import { onWindows } from '../../../ui/web/frame-loop.ts';
import { canCapture } from '../../../ui/web/microphone.ts';
import { loadMilkdrop } from '../../../ui/web/milkdrop/library.ts';
import { NoWebGl2Error, startMilkdrop } from '../../../ui/web/milkdrop/milkdrop.ts';
import { getJson } from '../../../ui/web/requests.ts';
import { auroraTheme } from '../../common/aurora.ts';
import { DEFAULT_AURORA, DEFAULT_FLUID, mergeAurora, mergeFluid } from '../../common/backgrounds.ts';
import { resolveFluidDisplayState } from '../../common/fluid-tune.ts';
import { ANALYSER_LOOKS, type PresentationSlide, vizPresetOf } from '../../common/presentation.ts';
import { lookOptions } from './analyser-looks.ts';
import { part } from './gauges.ts';
import { type Stop, withMicrophone, withSound } from './listening.ts';

/** Ostatnie ustawienia od gospodarza; przeżywają zmianę slajdu. */
interface Tuning {
  /**
   * Both fields come from messages in whatever shape, so they stay unknown until they are merged
   * over the defaults.
   */
  deruzede?: unknown;
  fluidBg?: unknown;
}

/**
 * The optional methods say what an engine can do: step and showPreset are for those that can
 * switch looks, retune for those that follow the host's settings.
 */
interface Engine {
  stop: Stop;
  step?(delta: number): void;
  retune?(): void;
  showPreset?(name: string): void;
}

interface Place {
  container: HTMLElement;
  slide: PresentationSlide;
  notify(text: TemplateResult): void;
}

/** Wczytuje, co trzeba, i oddaje start. Ten jest już natychmiastowy, więc nic go nie wyprzedzi. */
type Loader = () => Promise<(place: Place) => Engine>;

export interface Visualisations {
  initVisualization(block: Element, slide: PresentationSlide): Stop;
  /** Fałsz, gdy to, co widać, nie ma czego przełączać. */
  step(delta: number): boolean;
  tune(change: Tuning): void;
  wantMilkdrop(name: string): void;
}

const FLUID_POLL_MS = 300;

const NO_ACCESS = html`<b>Brak dostępu do mikrofonu</b> – wizualizacja niedostępna.<br><br>Udziel uprawnień do mikrofonu
  w ustawieniach przeglądarki. Wizualizacja używa wbudowanego mikrofonu (BlackHole jest pomijany).`;

/**
 * The analyser calls this with an empty preset, which skips the named cases and ends in the
 * general message. The fallback text is used only when the error has no message of its own.
 */
function trouble(preset: string, error: Error): TemplateResult {
  if (error instanceof NoWebGl2Error) {
    return html`<b>WebGL 2</b> nie jest obsługiwany – Milkdrop wymaga nowszej przeglądarki.`;
  }
  if (preset === 'deruzede') return html`<b>Błąd Deruzede</b> – ${error.message}`;
  if (preset === 'fluid-bg') return html`<b>Błąd fluid-bg</b> – Nie załadowano fluid-bg`;
  const unknown = preset === 'milkdrop' ? 'Milkdrop nie załadował się' : 'mikrofon lub biblioteka';
  return html`<b>Błąd</b> – ${error.message || unknown}.`;
}

export const visualisationBlock = () =>
  html`<div class="viz-engine"></div><p class="notice viz-no-mic" hidden></p>`;

/** `report` ma tylko ekran połączony z serwerem; tło za quizem o nic go nie pyta. */
export function createVisualisations(report?: (presetName: string) => void): Visualisations {
  const tuning: Tuning = {};
  let vizMilkdropWantedName = '';
  let engine: Engine | undefined;

  function auroraOptions(slide: PresentationSlide) {
    // The host's values override the slide's, and the theme is then picked from this combined
    // record.
    const record: UnknownRecord = { ...slide.deruzede, ...readRecord(tuning.deruzede) };
    const { hue, ...theme } = auroraTheme(textOf(record.themePreset));
    // The theme's hue pair is split into two fields so that the record can change either end
    // alone; the result is joined into a pair again below.
    const settings = mergeAurora({ ...DEFAULT_AURORA, ...theme, hueLow: hue[0], hueHigh: hue[1] }, record);
    return { ...settings, hue: [settings.hueLow, settings.hueHigh] as const };
  }

  const aurora: Loader = async () => {
    const { createAurora } = await import('../effects/aurora.ts');
    return ({ container, slide }) => {
      const { set, stop } = createAurora(container, auroraOptions(slide));
      return { stop, retune: () => set(auroraOptions(slide)) };
    };
  };

  /** Zapas na wypadek zgubionego zdarzenia. */
  function startFluidBgPoll(): Stop {
    let last = '';
    const timer = setInterval(async () => {
      const fluidBg = await getJson<UnknownRecord>('/api/prezentacja/fluid-bg').catch(() => undefined);
      // An unchanged answer is skipped, since otherwise the engine would be retuned several times
      // a second. A failed request gives undefined and is passed over until the next poll.
      if (!fluidBg?.fluidPreset || JSON.stringify(fluidBg) === last) return;
      last = JSON.stringify(fluidBg);
      tune({ fluidBg });
    }, FLUID_POLL_MS);
    return () => clearInterval(timer);
  }

  const fluid: Loader = async () => {
    await import('../effects/fluid.ts');
    return ({ container, slide }) => {
      const element = document.createElement('fluid-bg');
      function retune() {
        // Layers the settings: defaults first, then the slide's, then the host's on top. It is
        // worked out afresh each time because tuning may have changed since.
        const record = mergeFluid(mergeFluid(DEFAULT_FLUID, slide.fluidBg), tuning.fluidBg);
        element.setAttribute('hash', resolveFluidDisplayState(record).hash);
        element.setAttribute('blur', String(Math.round(record.blur)));
        element.setAttribute('dim', String(record.dim));
        element.setAttribute('dim-color', record.dimColor);
      }
      // Runs before the element is attached, so it enters the page with its attributes already
      // set.
      retune();
      container.append(element);
      // Only a screen with a report callback, meaning a connected one, polls the server.
      const stopPoll = report && startFluidBgPoll();
      function stop() {
        stopPoll?.();
        element.remove();
      }
      return { stop, retune };
    };
  };

  const analyser: Loader = async () => {
    const { createSpectrum } = await import('../effects/spectrum.ts');
    return ({ container, slide, notify }) => {
      // A preset that is not in the list gives -1, which becomes the first look.
      let position = Math.max(0, (ANALYSER_LOOKS as readonly string[]).indexOf(vizPresetOf(slide)));
      let spectrum: ReturnType<typeof createSpectrum> | undefined;
      const stop = withSound(
        (source) => {
          spectrum = createSpectrum(container, source, lookOptions(position, slide.vizGradient));
          return spectrum.destroy;
        },
        (error) => error && notify(canCapture() ? trouble('', error) : NO_ACCESS),
      );
      function step(delta: number) {
        // Counts on even before the microphone opens; the spectrum is then created with the
        // position reached so far. It is not wrapped here, so lookOptions gets negative and large
        // numbers too.
        position += delta;
        spectrum?.setOptions(lookOptions(position, slide.vizGradient));
      }
      return { stop, step };
    };
  };

  const milkdrop: Loader = async () => {
    const library = await loadMilkdrop();
    const names = [...library.presets.keys()];
    // An exact match comes first, then one that ignores case; an unknown name gives -1.
    const indexOf = (name: string) =>
      names.includes(name)
        ? names.indexOf(name)
        : names.findIndex((each) => each.toLowerCase() === name.toLowerCase());

    return ({ container, slide }) => {
      const picture = startMilkdrop(library, container, { fps: 30, blendSeconds: 2, gainDb: 10 });
      // The last wanted name outranks the slide's own preset, so a preset chosen earlier survives
      // a change of slide.
      let index = indexOf(vizMilkdropWantedName || textOf(slide.milkdropPreset));
      function load(next: number) {
        // Wraps at both ends: with 5 presets, -1 becomes 4 and 5 becomes 0.
        index = (next + names.length) % names.length;
        vizMilkdropWantedName = names[index] ?? '';
        report?.(vizMilkdropWantedName);
        // A preset that fails only leaves a warning. The index has already moved, so the next step
        // goes on from it and does not get stuck.
        try {
          picture.showPreset(vizMilkdropWantedName);
        } catch (error) {
          console.warn('Milkdrop:', vizMilkdropWantedName, error);
        }
      }
      // Neither a wanted nor a configured preset was found, so a random one opens.
      load(index < 0 ? Math.floor(Math.random() * names.length) : index);
      function listen(stream: MediaStream) {
        picture.listenTo(stream);
        return () => picture.listenTo(undefined);
      }
      // Bez mikrofonu obraz płynie sam, a to dla sali lepsze niż komunikat.
      const stopListening = withMicrophone(
        listen,
        (error) => error && console.warn('Milkdrop bez mikrofonu:', error),
      );
      return {
        stop() {
          stopListening();
          picture.stop();
        },
        step: (delta) => load(index + delta),
        // An unknown name is ignored and the current preset stays.
        showPreset: (name) => indexOf(name) >= 0 && load(indexOf(name)),
      };
    };
  };

  function loaderOf(preset: string): Loader {
    // On Windows the fluid preset is shown with the aurora engine instead.
    if (preset === 'fluid-bg') return onWindows() ? aurora : fluid;
    if (preset === 'deruzede') return aurora;
    return preset === 'milkdrop' ? milkdrop : analyser;
  }

  function initVisualization(block: Element, slide: PresentationSlide): Stop {
    const preset = vizPresetOf(slide);
    const container = part(block, 'viz-engine');
    const notice = part(block, 'viz-no-mic');
    // One signal does two jobs: it removes the click listener, and it tells a load that finishes
    // late that its slide is gone, so neither an engine nor a notice appears.
    const wanted = new AbortController();
    function notify(text: TemplateResult) {
      render(text, notice);
      notice.hidden = false;
    }
    notice.hidden = true;
    container.addEventListener('click', () => step(1), wanted);
    loaderOf(preset)()
      .then((start) => {
        if (!wanted.signal.aborted) engine = start({ container, slide, notify });
      })
      .catch((error: Error) => {
        console.warn('Wizualizacja:', error);
        if (!wanted.signal.aborted) notify(trouble(preset, error));
      });
    return () => {
      wanted.abort();
      engine?.stop();
      engine = undefined;
    };
  }

  function step(delta: number) {
    engine?.step?.(delta);
    // False while an engine is still loading or when it has no step, so callers can leave the key
    // press alone.
    return Boolean(engine?.step);
  }

  function tune(change: Tuning) {
    // Keys left out keep their value, but a key present with undefined overwrites it: tune({
    // fluidBg }) leaves deruzede as it was, while a presentation without vizSettings clears both
    // and the slide's own settings show again.
    Object.assign(tuning, change);
    engine?.retune?.();
  }

  function wantMilkdrop(name: string) {
    if (!name) return;
    // Stored even when no engine is running or Milkdrop is not on screen, so that the next
    // Milkdrop start opens with it.
    vizMilkdropWantedName = name;
    engine?.showPreset?.(name);
  }

  return { initVisualization, step, tune, wantMilkdrop };
}
