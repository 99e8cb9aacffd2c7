/*
 * Runs a visualiser behind the page while enabled, fed by the shared microphone whenever the room
 * can see the page. Turning it on creates a run object and loads the library in the background;
 * later calls only change opacity and preset. That object is the run's identity: asynchronous
 * steps compare it with the current one, so work from a torn-down run is dropped.
 */
import { clamp01 } from '../../../core/common/numbers.ts';
import { microphone } from '../microphone.ts';
import { whileSeen } from '../on-tv.ts';
import { loadMilkdrop } from './library.ts';
import { type Milkdrop, startMilkdrop } from './milkdrop.ts';

export interface BackdropChoice {
  enabled: boolean;
  presetIndex: number;
  /** W procentach. */
  opacity: number;
}

export interface BackdropOptions {
  /** Klasa na `body`, przy której warstwę widać. */
  bodyClass: string;
  /** Początek ostrzeżenia w konsoli. */
  warning: string;
  canvasId?: string;
}

export interface MilkdropBackdrop {
  apply(choice: BackdropChoice): void;
  teardown(): void;
}

interface Run {
  milkdrop?: Milkdrop;
  names?: readonly string[];
  stopListening?(): void;
  shownIndex?: number;
}

/** Bez mikrofonu tło płynie samo. */
function listenWith(milkdrop: Milkdrop) {
  let stopped = false;
  const granted = microphone.acquire().catch(() => undefined);
  void granted.then((share) => stopped || milkdrop.listenTo(share?.stream));
  return () => {
    stopped = true;
    milkdrop.listenTo(undefined);
    // Goes through the promise because stopping may come before permission; the share is then
    // handed back as soon as it arrives.
    void granted.then((share) => share?.release());
  };
}

/** Delikatne tło za pytaniami. Liczy się tylko ostatnie `apply`, także gdy start jeszcze trwa. */
export function createMilkdropBackdrop(holder: HTMLElement, options: BackdropOptions): MilkdropBackdrop {
  let run: Run | undefined;
  let presetIndex = 0;

  function loadPresetByIndex() {
    if (!run?.names?.length || run.shownIndex === presetIndex) return;
    const count = run.names.length;
    run.shownIndex = presetIndex;
    // Wraps negative and too large numbers into the list: with 5 names, 7 gives 2 and -1 gives (-1
    // + 5) % 5 = 4.
    run.milkdrop?.showPreset(run.names[((presetIndex % count) + count) % count] ?? '');
  }

  async function start(mine: Run) {
    const library = await loadMilkdrop();
    if (run !== mine || !library.sortedNames.length) return;
    mine.names = library.sortedNames;
    mine.milkdrop = startMilkdrop(library, holder, { fps: 24, blendSeconds: 2.5, gainDb: 6 });
    if (options.canvasId) mine.milkdrop.canvas.id = options.canvasId;
    // Uses the latest index, which may have changed while the library was loading.
    loadPresetByIndex();
    const { milkdrop } = mine;
    mine.stopListening = whileSeen(() => listenWith(milkdrop));
  }

  function teardown() {
    run?.stopListening?.();
    run?.milkdrop?.stop();
    run = undefined;
    document.body.classList.remove(options.bodyClass);
  }

  function apply(choice: BackdropChoice) {
    if (!choice.enabled) return teardown();
    holder.style.opacity = String(clamp01(choice.opacity / 100));
    document.body.classList.add(options.bodyClass);
    presetIndex = choice.presetIndex;
    if (run) return loadPresetByIndex();
    const mine: Run = {};
    run = mine;
    start(mine).catch((error) => {
      console.warn(options.warning, error);
      // A failed old run must not tear down its successor.
      if (run === mine) teardown();
    });
  }

  return { apply, teardown };
}
