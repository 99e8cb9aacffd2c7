/*
 * Loads the visualiser engine and its preset packs through script elements and merges them into
 * one library object. The imports supply only script addresses; each script leaves its export on
 * window, where loadGlobal picks it up. The engine must load or the whole call fails, while a pack
 * that fails merely contributes no presets. Presets are merged in pack order, then names are
 * sorted for choosing by number.
 */
import visualiserScript from 'butterchurn/lib/butterchurn.min.js?url';
import basePack from 'butterchurn-presets/lib/butterchurnPresets.min.js?url';
import extraPack from 'butterchurn-presets/lib/butterchurnPresetsExtra.min.js?url';
import extra2Pack from 'butterchurn-presets/lib/butterchurnPresetsExtra2.min.js?url';
import md1Pack from 'butterchurn-presets/lib/butterchurnPresetsMD1.min.js?url';
import nonMinimalPack from 'butterchurn-presets/lib/butterchurnPresetsNonMinimal.min.js?url';

/** Paczki w kolejności pierwszeństwa, pod nazwami, które ich skrypty zostawiają w `window`. */
const PACKS = {
  butterchurnPresets: basePack,
  butterchurnPresetsExtra: extraPack,
  butterchurnPresetsExtra2: extra2Pack,
  butterchurnPresetsMD1: md1Pack,
  butterchurnPresetsNonMinimal: nonMinimalPack,
};

/** Ten motyw zawiesza stronę na pierwszej klatce. Ma w zamian inny, bo gospodarz wybiera je numerem. */
const FREEZES = 'Unchained - All You Can Eat';
const INSTEAD = 'Unchained & Rovastar - Wormhole Pillars (Hall of Shadows mix)';

export type AudioFrame = Record<'timeByteArray' | 'timeByteArrayL' | 'timeByteArrayR', Uint8Array>;

/** Tyle z biblioteki, ile używamy. */
export interface Visualiser {
  connectAudio(node: AudioNode): void;
  disconnectAudio(node: AudioNode): void;
  loadPreset(preset: object, blendSeconds: number): void;
  setRendererSize(width: number, height: number): void;
  render(frame?: { elapsedTime?: number; audioLevels?: AudioFrame }): void;
  audio: { sampleAudio(): void };
  renderer: {
    frameNum: number;
    audioLevels: { bass: number; bass_att: number; updateAudioLevels(fps: number, frame: number): void };
  };
}

export interface MilkdropLibrary {
  createVisualizer(
    context: AudioContext,
    canvas: HTMLCanvasElement,
    size: Record<string, number>,
  ): Visualiser;
  /** W kolejności paczek. */
  presets: ReadonlyMap<string, object>;
  /** W kolejności kodów znaków: według niej gospodarz wybiera motyw numerem. */
  sortedNames: readonly string[];
}

type PresetTable = Record<string, object | undefined>;
type Pack = PresetTable | { getPresets(): PresetTable };

let loading: Promise<MilkdropLibrary> | undefined;

/** Trzy megabajty skryptów przychodzą raz i dopiero wtedy, gdy ktoś włączy wizualizację. */
export function loadMilkdrop(): Promise<MilkdropLibrary> {
  // Stores the promise, not the result, so calls made during loading share it too.
  loading ??= load();
  return loading;
}

async function load(): Promise<MilkdropLibrary> {
  const engine = await loadGlobal<Pick<MilkdropLibrary, 'createVisualizer'>>('butterchurn', visualiserScript);
  // Downloads run in parallel, but Promise.all keeps the order of PACKS, so precedence does not
  // depend on which finishes first.
  const packs = await Promise.all(Object.entries(PACKS).map(([name, address]) => loadPack(name, address)));
  const presets = new Map<string, object>();
  for (const [name, preset] of packs.flatMap((pack) => Object.entries(pack))) {
    // The first pack to supply a name wins; a later duplicate is ignored.
    if (preset && !presets.has(name)) presets.set(name, preset);
  }
  const instead = presets.get(INSTEAD);
  // Only the preset behind the name changes. The name keeps its place in the sorted list, so
  // numbers after it do not shift.
  if (instead) presets.set(FREEZES, instead);
  return {
    createVisualizer: (...setup) => engine.createVisualizer(...setup),
    presets,
    sortedNames: [...presets.keys()].sort(),
  };
}

async function loadPack(name: string, address: string): Promise<PresetTable> {
  try {
    const pack = await loadGlobal<Pack>(name, address);
    // Packs come in two shapes: an object with getPresets, or the name-to-preset table itself.
    return typeof pack.getPresets === 'function' ? pack.getPresets() : (pack as PresetTable);
  } catch (error) {
    console.warn('Preset pack missing:', name, error);
    return {};
  }
}

async function loadGlobal<T>(name: string, address: string): Promise<T> {
  const script = Object.assign(document.createElement('script'), { src: address });
  // Settles on error as well; the check for the global below decides whether loading worked.
  await new Promise((settled) => {
    script.onload = settled;
    script.onerror = settled;
    document.head.append(script);
  });
  const exported = Reflect.get(window, name);
  if (!exported) throw new Error(`Nie udało się załadować ${address}`);
  // Unwraps a module-style export whose real value sits under default.
  return exported.default ?? exported;
}
