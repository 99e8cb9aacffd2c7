/*
 * Holds the live settings of the three animated backgrounds and shares them over HTTP and sockets.
 * Changes to the first two go through tuneAurora and tuneFluid, which merge the patch into the
 * stored value and then broadcast the result. The milkdrop entry is just a preset name, set from a
 * presentation or from a screen's report. One createBackgrounds call owns one such state, shared
 * by its routes and its event handlers.
 */
import { Router } from 'express';
import { readRecord, readText, textOf } from '../../core/common/read.ts';
import type { GameIo } from '../../core/server/core.ts';
import type { EventFamily } from '../../core/server/hub.ts';
import {
  DEFAULT_AURORA,
  DEFAULT_FLUID,
  mergeAurora,
  mergeFluid,
  type VizSettings,
} from '../common/backgrounds.ts';
import { type PresentationConfig, slidesOf } from '../common/presentation.ts';

export interface Backgrounds {
  readonly current: Readonly<Required<VizSettings>>;
  applyVizSettingsFromPrezentacjaConfig(config: PresentationConfig): void;
  routes: Router;
  events: EventFamily;
}

const LONGEST_PRESET_NAME = 200;

/** Strojenie teł. Trwa między prezentacjami, a na dysk trafia tylko w zapisanym presecie. */
export function createBackgrounds(io: GameIo): Backgrounds {
  // Callers get this very object and see later changes through it. Its fields are replaced, not
  // edited, so a field copied out earlier goes stale.
  const current = { deruzede: DEFAULT_AURORA, fluidBg: DEFAULT_FLUID, milkdrop: { presetName: '' } };

  function tuneAurora(patch: unknown) {
    current.deruzede = mergeAurora(current.deruzede, patch);
    io.emit('prezentacja_deruzede', current.deruzede);
  }

  function tuneFluid(patch: unknown) {
    current.fluidBg = mergeFluid(current.fluidBg, patch);
    io.emit('prezentacja_fluid_bg', current.fluidBg);
  }

  function applyVizSettingsFromPrezentacjaConfig(config: PresentationConfig) {
    const saved = readRecord(config.vizSettings) ?? {};
    const [first] = slidesOf(config);
    const kind = textOf(first?.preset).toLowerCase();
    // The name saved with the settings wins over the one on the first slide. With no slides
    // `first` is undefined, and both the kind and the slide's name come out as if empty.
    const name = textOf(readRecord(saved.milkdrop)?.presetName) || textOf(first?.milkdropPreset);
    // A first slide of this kind is enough to broadcast, even without saved settings, so screens
    // receive the current values when such a presentation opens.
    if (kind === 'deruzede' || saved.deruzede) tuneAurora(saved.deruzede);
    if (kind === 'fluid-bg' || saved.fluidBg) tuneFluid(saved.fluidBg);
    if (name) current.milkdrop = { presetName: name.slice(0, LONGEST_PRESET_NAME) };
    // For a milkdrop slide without a name this sends the preset already in memory.
    if (kind === 'milkdrop' || name) io.emit('prezentacja_milkdrop', current.milkdrop);
  }

  const routes = Router();
  routes.get('/api/prezentacja/fluid-bg', (_req, res) => {
    res.json(current.fluidBg);
  });
  routes.post('/api/prezentacja/fluid-bg', (req, res) => {
    // The merge is synchronous, so the answer below already holds the new state.
    tuneFluid(req.body);
    res.json({ ok: true, state: current.fluidBg });
  });

  const events: EventFamily = ({ on, onHost, socket }) => {
    onHost('prezentacja_deruzede', tuneAurora);
    onHost('prezentacja_fluid_bg', tuneFluid);
    on('prezentacja_milkdrop_report', (shown) => {
      const presetName = readText(shown.presetName, LONGEST_PRESET_NAME);
      // A report is stored without a broadcast; it reaches others when they ask with
      // `prezentacja_milkdrop_get`. An unreadable name leaves the old one in place.
      if (presetName !== undefined) current.milkdrop = { presetName };
    });
    on('prezentacja_milkdrop_get', () => {
      socket.emit('prezentacja_milkdrop', current.milkdrop);
    });
  };

  return { current, applyVizSettingsFromPrezentacjaConfig, routes, events };
}
