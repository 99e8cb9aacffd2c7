/*
 * Names the notes that trigger light presets and lists the effects a host can learn or test. The
 * full list keeps note, kind and return light, while midiMapPublicList passes on only what a page
 * shows. The page and server exchange rows and requests through the event types declared at the
 * end, with an effect's id linking a request to its row.
 */
import '../../core/common/events.ts';

export const WOLFMIX_NOTE_BLUE = 60;
export const WOLFMIX_NOTE_RED = 62;
export const WOLFMIX_NOTE_BASE = 64;
export const WOLFMIX_NOTE_JINGLE = 65;
// Na razie te same nuty, więc Party Quiz włącza presety nauczone dla Familiady.
export const WOLFMIX_NOTE_PARTY_BLUE = WOLFMIX_NOTE_BLUE;
/**
 * The Party Quiz names are aliases, so changing a Familiada note moves both games. Giving one its
 * own number separates them.
 */
export const WOLFMIX_NOTE_PARTY_RED = WOLFMIX_NOTE_RED;
export const WOLFMIX_NOTE_PARTY_BASE = WOLFMIX_NOTE_BASE;
export const WOLFMIX_NOTE_PARTY_JINGLE = WOLFMIX_NOTE_JINGLE;

/**
 * The effect texts say '3 sekundy' in plain words, so a change here has to be repeated there.
 */
export const WOLFMIX_FLASH_MS = 3000;

export interface MidiMapRow {
  id: string;
  name: string;
  detail: string;
}

/**
 * In the list below each flash has a base to return to, and the entries of kind base have none.
 */
export interface MidiEffect extends MidiMapRow {
  note: number;
  kind: 'flash' | 'base';
  /** Światło, które wraca po błysku. */
  base?: number;
}

/**
 * The note numbers inside detail are typed text, not taken from the constants, so the two must be
 * kept in step by hand.
 */
export const MIDI_MAP_EFFECTS: readonly MidiEffect[] = [
  {
    id: 'fam-jingle',
    name: 'Familiada — dżingiel',
    note: WOLFMIX_NOTE_JINGLE,
    kind: 'flash',
    base: WOLFMIX_NOTE_BASE,
    detail: 'Nuta 65. Dżingiel świeci 3 sekundy i gaśnie. Potem wraca światło gry.',
  },
  {
    id: 'fam-blue',
    name: 'Familiada — przycisk niebieski',
    note: WOLFMIX_NOTE_BLUE,
    kind: 'flash',
    base: WOLFMIX_NOTE_BASE,
    detail: 'Nuta 60. Przycisk niebieski świeci 3 sekundy i gaśnie. Potem wraca światło gry.',
  },
  {
    id: 'fam-red',
    name: 'Familiada — przycisk czerwony',
    note: WOLFMIX_NOTE_RED,
    kind: 'flash',
    base: WOLFMIX_NOTE_BASE,
    detail: 'Nuta 62. Przycisk czerwony świeci 3 sekundy i gaśnie. Potem wraca światło gry.',
  },
  {
    id: 'fam-base',
    name: 'Familiada — światło gry',
    note: WOLFMIX_NOTE_BASE,
    kind: 'base',
    detail: 'Nuta 64. Włącza się, gdy Familiada jest na ekranie. Gaśnie, gdy schodzi z TV.',
  },
  {
    id: 'party-jingle',
    name: 'Party Quiz — dżingiel',
    note: WOLFMIX_NOTE_PARTY_JINGLE,
    kind: 'flash',
    base: WOLFMIX_NOTE_PARTY_BASE,
    detail:
      'Na razie nuta 65, ten sam sygnał co Familiada — dżingiel. Tylko pytanie Familiady, po przyznaniu punktów: 3 sekundy, potem światło gry.',
  },
  {
    id: 'party-blue',
    name: 'Party Quiz — przycisk niebieski',
    note: WOLFMIX_NOTE_PARTY_BLUE,
    kind: 'flash',
    base: WOLFMIX_NOTE_PARTY_BASE,
    detail:
      'Na razie nuta 60, ten sam sygnał co Familiada — przycisk niebieski. Niebieski to kolor na ekranie.',
  },
  {
    id: 'party-red',
    name: 'Party Quiz — przycisk czerwony',
    note: WOLFMIX_NOTE_PARTY_RED,
    kind: 'flash',
    base: WOLFMIX_NOTE_PARTY_BASE,
    detail:
      'Na razie nuta 62, ten sam sygnał co Familiada — przycisk czerwony. Czerwony to kolor na ekranie.',
  },
  {
    id: 'party-base',
    name: 'Party Quiz — światło gry',
    note: WOLFMIX_NOTE_PARTY_BASE,
    kind: 'base',
    detail:
      'Na razie nuta 64, ten sam sygnał co Familiada — światło gry. Świeci przez pytanie Familiady i gaśnie po jego końcu.',
  },
];

/**
 * Builds new objects with three fields, so note, kind and base stay out of the result.
 */
export const midiMapPublicList = (): MidiMapRow[] =>
  MIDI_MAP_EFFECTS.map(({ id, name, detail }) => ({ id, name, detail }));

/**
 * id is any string to the compiler, so whoever receives a request has to look it up and cope with
 * no match.
 */
export interface MidiMapRequest {
  id: string;
  mode: 'learn' | 'test';
}

/**
 * Merges these events into the shared interfaces. It exists for type checking only and registers
 * no handlers.
 */
declare module '../../core/common/events.ts' {
  interface PageToServer {
    midi_map_list: () => void;
    midi_map_send: (request: MidiMapRequest) => void;
  }
  interface ServerToPage {
    midi_map_list: (rows: MidiMapRow[]) => void;
    midi_map_sent: (request: MidiMapRequest) => void;
  }
}
