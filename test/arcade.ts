/*
 * Supplies arcade tests with the list of games, a repeatable source of chance, a cabinet run by
 * hand, a measure of game pace and a tiny NES program. The cabinet's sounds, reports and kept
 * scores land in arrays that a test can read. Its time moves only with frame(), called directly or
 * through run(), until() and tap(), and the input for a frame is whatever the shared controls
 * object holds at that moment. paceOf() uses the same cabinet to compare timing at different frame
 * rates.
 */
import type { Chance } from '../src/core/common/chance.ts';
import { cegly } from '../src/games/arcade/common/games/cegly.ts';
import { karne } from '../src/games/arcade/common/games/karne.ts';
import { klocki } from '../src/games/arcade/common/games/klocki.ts';
import { kolko } from '../src/games/arcade/common/games/kolko.ts';
import { labirynt } from '../src/games/arcade/common/games/labirynt.ts';
import { motory } from '../src/games/arcade/common/games/motory.ts';
import { najezdzcy } from '../src/games/arcade/common/games/najezdzcy.ts';
import { paletki } from '../src/games/arcade/common/games/paletki.ts';
import { pojedynek } from '../src/games/arcade/common/games/pojedynek.ts';
import { sekwencja } from '../src/games/arcade/common/games/sekwencja.ts';
import { skaly } from '../src/games/arcade/common/games/skaly/skaly.ts';
import { createSkoki2 } from '../src/games/arcade/common/games/skoki2.ts';
import { strzal } from '../src/games/arcade/common/games/strzal/strzal.ts';
import { waz } from '../src/games/arcade/common/games/waz.ts';
import { createCabinet, type Flags } from '../src/games/arcade/common/kit/cabinet.ts';
import type { RetroGameOptions, RetroReport } from '../src/games/arcade/common/kit/game.ts';
import type { Button, RelayedPad } from '../src/games/arcade/common/kit/pads.ts';
import { SILENCE } from '../src/games/arcade/common/kit/sounds.ts';

export const GAMES: RetroGameOptions<unknown>[] = [
  waz,
  klocki,
  strzal,
  labirynt,
  paletki,
  kolko,
  motory,
  cegly,
  skaly,
  najezdzcy,
  karne,
  pojedynek,
  sekwencja,
  createSkoki2(),
];

/**
 * The same seed gives the same sequence. Seed 1 starts from 112648, and the first step leaves
 * 1142664314, which gives about 0.532. The products stay far below the largest exact integer, so
 * no digits are lost.
 */
export function seeded(seed: number): Chance {
  let state = seed * 7919 + 104_729;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}

const PAD_BUTTONS: Record<number, Button> = { 0: 'fire', 12: 'up', 13: 'down', 14: 'left', 15: 'right' };

/**
 * Indexes missing from PAD_BUTTONS match no held button and stay released; called without
 * arguments it gives an idle pad.
 */
export const padHolding = (...held: Button[]): RelayedPad => ({
  id: 'Pad (test)',
  axes: [0, 0],
  buttons: Array.from({ length: 16 }, (_, index) => ({
    pressed: held.some((button) => button === PAD_BUTTONS[index]),
  })),
});

/** Automat bez strony: test sam trzyma klawisze i pady i sam popycha czas. */
export function arcadeOf<State>(
  game: RetroGameOptions<State>,
  flags: Partial<Flags> = {},
  { chance = seeded(1), hz = 60 } = {},
) {
  const heard: string[] = [];
  const reports: RetroReport[] = [];
  const kept: number[] = [];
  // The cabinet gets this same object on each frame, so tests change its contents rather than
  // replace it.
  const controls = { raw: new Set<string>(), pads: [] as RelayedPad[] };
  const cabinet = createCabinet(
    game,
    { two: false, ...flags },
    {
      chance,
      sfx: {
        ...SILENCE,
        tone: () => void heard.push('ton'),
        play: (name) => void heard.push(name),
        stopAll: () => void heard.push('cisza'),
      },
      best: 0,
      keepBest: (score) => void kept.push(score),
      report: (message) => void reports.push(message),
    },
  );
  let frames = 0;
  // Time is computed from the frame count, so rounding does not add up: at 60 Hz the first frame
  // is at 0 ms and the fourth at 50 ms.
  const frame = () => cabinet.frame((frames++ * 1000) / hz, controls);
  function run(seconds: number) {
    for (let left = Math.round(seconds * hz); left > 0; left--) frame();
  }
  /** Daje czas gry w sekundach. */
  function until(done: () => boolean, patience = 60): number {
    // Checks before each frame and gives up after patience * hz frames, 3600 by default. The
    // result counts from the cabinet's creation, not from this call.
    for (let left = patience * hz; !done(); left--) {
      if (left <= 0) throw new Error(`${game.id}: nie doczekano się przez ${patience} s`);
      frame();
    }
    return frames / hz;
  }
  // The second frame, with the key released, lets the next tap count as a new press.
  function tap(key: string) {
    controls.raw.add(key);
    frame();
    controls.raw.delete(key);
    frame();
  }
  frame();
  // A function, so that each call reads the cabinet's current state.
  const state = () => cabinet.state as State;
  return { cabinet, api: cabinet.api, state, controls, heard, reports, kept, frame, run, until, tap };
}

/** Suma sekund, w których w tej samej rozgrywce każdy z dźwięków pada pierwszy i drugi raz. */
export function paceOf(game: RetroGameOptions<unknown>, hz: number): number {
  const { controls, frame, heard } = arcadeOf(game, { tour: true }, { chance: () => 0.45, hz });
  const moments = new Map<string, number[]>();
  for (let at = 0; at < 12 * hz; at++) {
    // Fire is held for the first twentieth of a second in every two: at 60 Hz, frames 0 to 2 of
    // each 120.
    controls.pads = [at % (2 * hz) < hz / 20 ? padHolding('fire') : padHolding()];
    frame();
    // splice(0) empties the list, so a sound is counted only in the frame that brought it.
    for (const name of heard.splice(0)) moments.set(name, [...(moments.get(name) ?? []), (at + 1) / hz]);
  }
  // A sound at 1, 3 and 5 s and another at 2 s give 1 + 3 + 2 = 6.
  return [...moments.values()].flatMap((all) => all.slice(0, 2)).reduce((sum, seconds) => sum + seconds, 0);
}

/** Najmniejsza gra NES: cały ekran jest niebieski, a gdy pierwszy gracz trzyma A, czerwony. */
export function tinyRom(): Buffer {
  // The address goes low byte first: 0x2006 is written as 0x06, 0x20.
  const store = (address: number, value: number) => [0xa9, value, 0x8d, address & 255, address >> 8];
  const paletteAddress = [...store(0x2006, 0x3f), ...store(0x2006, 0x00)];
  const program = [
    ...[0x2c, 0x02, 0x20, 0x10, 0xfb], // czeka na koniec klatki
    ...store(0x4016, 1),
    ...store(0x4016, 0),
    ...paletteAddress,
    ...[0xad, 0x16, 0x40, 0x29, 0x01, 0x0a, 0x0a, 0x09, 0x12], // barwa $12, a z przyciskiem A $16
    ...[0x8d, 0x07, 0x20],
    ...store(0x2006, 0),
    ...store(0x2006, 0),
    ...store(0x2001, 0x0a),
    ...[0x4c, 0x00, 0x80],
  ];
  const rom = Buffer.alloc(16 + 0x4000 + 0x2000);
  rom.set([0x4e, 0x45, 0x53, 0x1a, 1, 1]);
  rom.set(program, 16);
  // These two bytes spell 0x8000 low byte first, the same address that the program's closing jump
  // returns to.
  rom.set([0x00, 0x80], 16 + 0x3ffc);
  return rom;
}
