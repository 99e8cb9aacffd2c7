/*
 * Chooses a preset from two channel values, a random start or the host's steps, and reports the
 * choice. fill loads the names and must come first, since with empty banks nothing can be loaded.
 * Later channel readings and steps share the active bank, the index and a lock that keeps a manual
 * choice from being overwritten by resting sliders.
 */
import { readNumber, readText, type UnknownRecord } from '../../../core/common/read.ts';

/** Tyle motywów rozróżnia jeden kanał. */
const BANK_A_SIZE = 255;
/** Mniejsza zmiana to drgnięcie suwaka, nie decyzja świetlika. */
const MOVED = 4;

export interface PresetReport {
  total: number;
  active: number;
  bankA: number;
  bankB: number;
  activeBank: 'A' | 'B';
  index: number;
  globalIndex: number;
  name: string;
}

/** Raport może przysłać każdy, a dostają go wszyscy. */
export function readPresetReport(sent: UnknownRecord): PresetReport {
  const count = (field: keyof PresetReport) => Math.trunc(readNumber(sent[field]) ?? 0);
  return {
    total: count('total'),
    active: count('active'),
    bankA: count('bankA'),
    bankB: count('bankB'),
    activeBank: sent.activeBank === 'B' ? 'B' : 'A',
    index: count('index'),
    globalIndex: count('globalIndex'),
    name: readText(sent.name, 200) ?? '',
  };
}

/**
 * Spreads 0 to 255 over the whole list: with 10 names, 128 gives 5 and 255 gives 9. An empty or
 * one-item list gives 0.
 */
export const indexFromChannel = (value: number, count: number): number =>
  count > 1 ? Math.min(count - 1, Math.round((value / 255) * (count - 1))) : 0;

/** Który motyw wybierają dwa kanały i strzałki gospodarza. `load` dostaje nazwę do pokazania. */
export function createPresetBanks(load: (name: string) => void) {
  let banks: Record<'A' | 'B', readonly string[]> = { A: [], B: [] };
  let activeBank: 'A' | 'B' = 'A';
  let currentActiveIndex = 0;
  // Undefined means that the next reading is a baseline to compare with, not a choice.
  let references: { A: number; B: number } | undefined;
  let applied = { A: -1, B: -1 };
  let manualPresetLock = false;

  function loadPresetAtIndex(index: number) {
    currentActiveIndex = index;
    const name = banks[activeBank][index];
    if (name) load(name);
  }

  function select(bank: 'A' | 'B', value: number) {
    activeBank = bank;
    if (value === applied[bank]) return;
    // Forgetting the other bank's value lets the same value load its preset again when control
    // returns to that bank.
    applied = { A: -1, B: -1, [bank]: value };
    loadPresetAtIndex(indexFromChannel(value, banks[bank].length));
  }

  return {
    /** `chance` od 0 do 1 wybiera pierwszy motyw. */
    fill(allPresetNames: readonly string[], chance: number) {
      banks = { A: allPresetNames.slice(0, BANK_A_SIZE), B: allPresetNames.slice(BANK_A_SIZE) };
      activeBank = 'A';
      loadPresetAtIndex(Math.floor(chance * banks.A.length));
    },
    applyPresetsFromChannels(A: number, B: number) {
      const before = references;
      references = { A, B };
      if (!before) {
        // Recording the first reading as applied keeps the preset that is already showing.
        applied = { A, B };
        return;
      }
      // Compared with the previous reading: a move from 100 to 104 ends the manual lock, a move to
      // 103 doesn't.
      if (Math.abs(A - before.A) >= MOVED || Math.abs(B - before.B) >= MOVED) manualPresetLock = false;
      if (manualPresetLock) return;
      // Above 8 the second channel wins and A isn't looked at. Once it drops, A's cleared value
      // differs from its slider, so A's preset comes back.
      if (B > 8) select('B', B);
      else if (A !== applied.A) select('A', A);
    },
    newScene() {
      manualPresetLock = false;
      references = undefined;
    },
    step(delta: 1 | -1) {
      const count = banks[activeBank].length;
      if (!count) return;
      manualPresetLock = true;
      // Adding count wraps a step back from 0 to the last preset. Steps stay within the active
      // bank.
      loadPresetAtIndex((currentActiveIndex + delta + count) % count);
    },
    // globalIndex counts from 1 across both banks: index 2 in bank B is 255 + 2 + 1 = 258.
    report(): PresetReport {
      const total = banks.A.length + banks.B.length;
      return {
        total,
        active: total,
        bankA: banks.A.length,
        bankB: banks.B.length,
        activeBank,
        index: currentActiveIndex,
        globalIndex: (activeBank === 'B' ? BANK_A_SIZE : 0) + currentActiveIndex + 1,
        name: banks[activeBank][currentActiveIndex] ?? '—',
      };
    },
  };
}
