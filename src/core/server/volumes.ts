/*
 * Keeps two levels between 0 and 1, one for the games and one for kolvator, and spreads changes to
 * pages, disk and listeners. Socket handlers check or clamp what comes in, then a setter stores it
 * in the shared levels object, starts a file write and requests a broadcast. The broadcast reads
 * the levels at the moment it runs, so several quick changes can end in one round of messages with
 * the latest value. Both levels are 1 until loadVolumes or a setter changes them.
 */
import { join } from 'node:path';
import { clamp01 } from '../common/numbers.ts';
import { clampDigitalOutputLinear } from '../common/output-cap.ts';
import { readNumber, readRecord, type UnknownRecord } from '../common/read.ts';
import type { VolumeLevels } from '../common/volumes.ts';
import { atMostEvery } from './broadcast.ts';
import type { Core } from './core.ts';
import type { EventFamily } from './hub.ts';
import { readJson, writeJson } from './storage/json-file.ts';

/**
 * A value that cannot be read as a number becomes 0, which is silence, so callers that must not
 * mute on bad input check it first.
 */
export const clampVolume01 = (value: unknown): number => clamp01(readNumber(value) ?? 0);

export interface Volumes {
  readonly levels: Readonly<VolumeLevels>;
  loadVolumes(): void;
  setGamesVolume(value: unknown): void;
  setKolvatorVolume(value: unknown): void;
  /** Pokoje z własnym zapisem głośności wysyłają go po każdej zmianie. */
  onChange(listener: () => void): void;
  /** Poziomy, które dostaje każda nowa strona. */
  greeting: EventFamily;
  events: EventFamily;
}

/** Suwak wysyła 60 poziomów na sekundę, a każdy to siedem wiadomości do każdego telefonu na sali. */
const SLIDER_GAP_MS = 100;

/** Dawne pliki miały poziom dla każdej gry osobno i wspólny mnożnik. */
const OLD_GAMES = ['familiada', 'quiz', 'sampler', 'spiewaj', 'bitwa', 'statki', 'prezentacja', 'orvessa'];

/**
 * Accepts both file formats. With master 0.5, familiada 0.6, quiz 0.8 and kolvator 1, familiada
 * wins because it stands earlier in OLD_GAMES, so games is 0.6 × 0.5 = 0.3 and kolvator is 1 × 0.5
 * = 0.5.
 */
export function levelsFromFile(saved: UnknownRecord): VolumeLevels {
  const level = (value: unknown) => (typeof value === 'number' ? clampVolume01(value) : undefined);
  // Kept unclamped because the old format multiplies first: 1.6 with master 0.5 gives 0.8, whereas
  // clamping early would give 0.5.
  const kolvator = typeof saved.kolvator === 'number' ? saved.kolvator : 1;
  const games = level(saved.games);
  // A numeric games level marks the newer format, and master is then ignored even if it is
  // present.
  if (games !== undefined) return { games, kolvator: clampVolume01(kolvator) };
  const factor = level(saved.master) ?? 1;
  const first = OLD_GAMES.map((key) => saved[key]).find((value) => typeof value === 'number');
  return {
    games: first === undefined ? 1 : clampVolume01(first * factor),
    kolvator: typeof saved.kolvator === 'number' ? clampVolume01(kolvator * factor) : 1,
  };
}

export function createVolumes({ io, places }: Core): Volumes {
  const file = join(places.dataDir, 'tramvela-volumes.json');
  const levels: VolumeLevels = { games: 1, kolvator: 1 };
  const listeners: (() => void)[] = [];
  const broadcast = atMostEvery(SLIDER_GAP_MS, broadcastEffectiveVolumes);

  function loadVolumes() {
    const saved = readJson(file, readRecord);
    if (!saved) return;
    // Copies into the existing object instead of replacing it, because the same object is handed
    // out as `levels` and read by every handler below.
    Object.assign(levels, levelsFromFile(saved));
    console.log(`   🔊 Głośności załadowane z ${file} (gry: ${levels.games} kolvator: ${levels.kolvator})`);
  }

  function set(level: keyof VolumeLevels, value: unknown) {
    levels[level] = clampVolume01(value);
    // Not awaited: if the write fails, the new level still applies and is broadcast, and only a
    // warning is left behind.
    writeJson(file, levels).catch((error: Error) => console.warn('⚠️ saveVolumes:', error.message));
    broadcast.request();
  }
  const setGamesVolume = (value: unknown) => set('games', value);
  const setKolvatorVolume = (value: unknown) => set('kolvator', value);

  function broadcastEffectiveVolumes() {
    const volume = levels.games;
    // The sampler, orvessa, spiewaj and bitwa screens get the capped value, while the other game
    // events carry the level as set.
    const capped = clampDigitalOutputLinear(volume);
    io.emit('games_volume', { volume });
    io.emit('quiz_volume', { volume });
    io.to('familiada').emit('familiada_volume', volume);
    io.emit('ships_solo_volume', { volume });
    io.emit('prezentacja_volume', { volume });
    io.to('ovra_sampler_screen').emit('ovra_sampler_volume', capped);
    io.to('orvessa_screen').emit('orvessa_volume', capped);
    io.to('spiewaj_dalej_screen').emit('spiewaj_dalej_volume', capped);
    io.to('bitwa_wokalna_screen').emit('bitwa_wokalna_volume', capped);
    io.to('kolvator_screen').emit('kolvator_volume', clampDigitalOutputLinear(levels.kolvator));
    for (const tell of listeners) tell();
    io.emit('master_volume', { volume });
    io.emit('admin_master_volume', Math.round(volume * 100));
    io.emit('volumes_all', levels);
  }

  // Goes to the one new socket and carries only the games level; a page learns the kolvator level
  // by asking or from the next broadcast.
  const greeting: EventFamily = ({ socket }) => {
    const volume = levels.games;
    socket.emit('games_volume', { volume });
    socket.emit('quiz_volume', { volume });
    socket.emit('ships_solo_volume', { volume });
  };

  const events: EventFamily = ({ on, onHost, socket }) => {
    /** Poziom spoza 0..1 w zapisie `{volume}` to pomyłka strony, nie życzenie. */
    const inRange = (value: unknown, apply: (volume: number) => void) => {
      const volume = readNumber(value);
      if (volume !== undefined && volume >= 0 && volume <= 1) apply(volume);
    };
    onHost('games_volume', ({ volume }) => inRange(volume, setGamesVolume));
    onHost('master_volume', ({ volume }) => inRange(volume, setGamesVolume));
    onHost('kolvator_volume_set', ({ volume }) => inRange(volume, setKolvatorVolume));
    // Any channel name other than kolvator, even a missing one, moves the games level.
    onHost('channel_volume', ({ channel, volume }) =>
      inRange(volume, channel === 'kolvator' ? setKolvatorVolume : setGamesVolume),
    );
    // These events carry the bare value and skip inRange, so out-of-range numbers are clamped
    // instead of ignored: 1.2 is stored as 1.
    onHost('kolvator_volume', setKolvatorVolume);
    onHost('ovra_sampler_volume', setGamesVolume);
    onHost('orvessa_volume', setGamesVolume);
    onHost('spiewaj_dalej_volume', setGamesVolume);
    onHost('bitwa_wokalna_volume', setGamesVolume);

    // Requests use `on` instead of `onHost`, and the answer goes only to the socket that asked.
    on('games_volume_request', () => {
      socket.emit('games_volume', { volume: levels.games });
    });
    on('kolvator_volume_request', () => {
      socket.emit('kolvator_volume_sync', levels.kolvator);
    });
    on('master_volume_request', () => {
      socket.emit('games_volume', { volume: levels.games });
      socket.emit('master_volume', { volume: levels.games });
    });
    on('volumes_request', () => {
      socket.emit('volumes_all', levels);
    });
  };

  return {
    levels,
    loadVolumes,
    setGamesVolume,
    setKolvatorVolume,
    onChange: (listener) => listeners.push(listener),
    greeting,
    events,
  };
}
