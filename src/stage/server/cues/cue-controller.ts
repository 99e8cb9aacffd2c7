/*
 * Drives a light console on which one note both lights and clears an effect, by remembering what
 * is lit. There are two slots, a lasting base and a short flash, and ordinary changes go through
 * light, which sends only the notes needed. A flash puts the base out and starts a timer that
 * later settles on the flash's own base. Since `lit` is the only record, notes sent past this
 * controller would make it wrong.
 */
import type { Lights } from '../../../core/server/lights.ts';
import {
  MIDI_MAP_EFFECTS,
  type MidiMapRequest,
  WOLFMIX_FLASH_MS,
  WOLFMIX_NOTE_BASE,
  WOLFMIX_NOTE_PARTY_BASE,
} from '../../common/light-cues.ts';

export interface CueController extends Lights {
  lightsOut(): void;
  wolfmixStopReturn(): void;
  midiMapSend(id: unknown, mode: unknown): MidiMapRequest | undefined;
}

const EFFECT_PREFIX = { familiada: 'fam', party: 'party' };

/** Ta sama nuta zapala i gasi, a konsola nic nie odpowiada, więc sami pamiętamy, co świeci. */
export function createCueController(wolfmixToggle: (note: number) => void): CueController {
  const lit: { base?: number; flash?: number } = {};
  let wolfmixReturnTimer: NodeJS.Timeout | undefined;

  function light(slot: keyof typeof lit, note?: number) {
    const before = lit[slot];
    // Asking for what is already lit must send nothing, as a repeated note would switch it off.
    if (before === note) return;
    if (before) wolfmixToggle(before);
    lit[slot] = note;
    if (note) wolfmixToggle(note);
  }

  const wolfmixStopReturn = () => clearTimeout(wolfmixReturnTimer);

  // The timer is stopped first, so an earlier flash cannot bring its base back over this choice.
  // Called without a base, it leaves both slots dark.
  function settleOn(base?: number) {
    wolfmixStopReturn();
    light('flash');
    light('base', base);
  }

  function wolfmixFlashThenBase(note: number, returnBaseNote?: number) {
    wolfmixStopReturn();
    light('base');
    light('flash', note);
    // Repeating a flash that is still lit sends no note but starts its time anew. `unref` keeps a
    // pending return from holding the process open.
    wolfmixReturnTimer = setTimeout(() => settleOn(returnBaseNote), WOLFMIX_FLASH_MS).unref();
  }

  /** Konsola uczy się pierwszej nuty, jaką usłyszy, więc niczego przed nią nie gasimy. */
  function wolfmixLearn(note: number, slot: keyof typeof lit) {
    wolfmixStopReturn();
    wolfmixToggle(note);
    // The note was sent whatever its state, so the record flips too: a lit note is now out, and
    // any other is now lit.
    lit[slot] = lit[slot] === note ? undefined : note;
  }

  function midiMapSend(id: unknown, mode: unknown): MidiMapRequest | undefined {
    const effect = MIDI_MAP_EFFECTS.find((each) => each.id === id);
    if (!effect || (mode !== 'learn' && mode !== 'test')) return undefined;
    const { note, kind, base } = effect;
    if (mode === 'learn') wolfmixLearn(note, kind);
    else if (kind === 'flash') wolfmixFlashThenBase(note, base);
    else settleOn(lit.base === note ? undefined : note);
    return { id: effect.id, mode };
  }

  return {
    wolfmixFamiliadaBase: () => settleOn(WOLFMIX_NOTE_BASE),
    wolfmixSyncPartyQuestion: (familiadaQuestion) =>
      settleOn(familiadaQuestion ? WOLFMIX_NOTE_PARTY_BASE : undefined),
    // The game and colour form an id such as `fam-blue`, so a game's flash takes the same path as
    // a test from the mapping page.
    flash: (game, color) => void midiMapSend(`${EFFECT_PREFIX[game]}-${color}`, 'test'),
    lightsOut: () => settleOn(),
    wolfmixStopReturn,
    midiMapSend,
  };
}
