/** Wbudowane listy i zestawy samplera powstają razem z nagraniami, więc nazwy plików się nie rozjadą. */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Titled } from './built-in.ts';
import { decadePairs } from './decades.ts';
import * as fx from './effects.ts';
import { evergreenTunes, singAlongTunes } from './tunes.ts';

const BLUE = '#3498db';
const COLORS = [
  '#27ae60',
  '#e74c3c',
  '#e67e22',
  '#9b59b6',
  BLUE,
  '#e84393',
  '#16a085',
  '#5f6ee0',
  '#c0392b',
  '#2980b9',
];

type Tile = [icon: string, sound: Titled, label?: string];

function tune(title: string): Titled {
  const found = [...singAlongTunes, ...evergreenTunes, ...decadePairs].find((each) =>
    each.title.startsWith(title),
  );
  if (!found) throw new Error(`Nie ma melodii „${title}"`);
  return found;
}

// biome-ignore format: po cztery kafelki w wierszu
const sets: Record<string, Tile[]> = {
  Odpowiedzi: [
    ['✅', fx.right], ['❌', fx.wrong], ['🥁', fx.drumRoll], ['🎺', fx.fanfare],
    ['😢', fx.trombone], ['👏', fx.applause], ['⏱️', fx.countdown], ['🔔', fx.gong],
  ],
  PRANK_NERD: [
    ['🥁', fx.rimshot], ['🦗', fx.crickets], ['📣', fx.airHorn], ['😱', fx.drama],
    ['🤪', fx.boing], ['💿', fx.scratch], ['🤬', fx.bleep], ['👾', fx.gameOver],
  ],
  prezentacja: [
    ['📢', fx.attention], ['🥂', fx.toast], ['💨', fx.whoosh], ['✨', fx.magic],
    ['🎉', fx.tada], ['🙌', fx.ovation], ['🍸', fx.background], ['💓', fx.tension],
  ],
  Wejścia: [
    ['💍', tune('Marsz weselny'), 'Para Młoda'], ['🎂', tune('Sto lat')], ['🏆', fx.champion], ['🌟', fx.star],
    ['🕺', fx.party], ['🕵️', fx.agent], ['👑', fx.royal], ['🚨', fx.siren],
  ],
  Orvessa2: [
    ['💃', tune('Kankan'), 'Kankan'], ['🎻', tune('Nad pięknym'), 'Walc'],
    ['🌵', tune('La Cucaracha')], ['🎺', tune('When the Saints'), 'Nowy Orlean'],
    ['⚓', tune('Morskie'), 'Szanta'], ['🤠', tune('Oh! Susanna')],
    ['🕺', tune('Lustrzana'), 'Disco'], ['🎸', tune('Twist'), 'Twist'],
  ],
};

const address = ({ file }: Titled) => `/uploads/${file}.mp3`;

function tiles(set: Tile[]) {
  return Array.from({ length: 8 }, (_, i) => {
    const [image = '', sound, label = sound?.title ?? ''] = set[i] ?? [];
    const color = sound ? COLORS[i] : BLUE;
    const audio = sound ? address(sound) : '';
    return { id: `t${i}`, color, label, image, audio, volume: 100, loop: sound?.loop ?? false };
  });
}

const samplerSet = (set: Tile[]) => ({
  tileCount: 8,
  banks: [{ id: 'b1', name: 'Kafelki', tiles: tiles(set) }],
});

/** Identyfikatory jak z edytora, tylko stałe, żeby pliki nie zmieniały się przy każdym generowaniu. */
function trackList(banks: Titled[][], colors: string[]) {
  const id = (place: string) => `t1767225600000_${place}`;
  return {
    banks: banks.map((sounds, bank) => ({
      id: id(`b${bank + 1}`),
      name: `Bank ${bank + 1}`,
      tracks: sounds.map((sound, i) => ({
        id: id(`b${bank + 1}n${i + 1}`),
        audio: address(sound),
        displayName: sound.title,
        color: colors[i % colors.length],
      })),
    })),
  };
}

const files: Record<string, unknown> = {
  ...Object.fromEntries(
    Object.entries(sets).map(([name, set]) => [`ovra-sampler-configs/${name}`, samplerSet(set)]),
  ),
  'ovra-sampler-configs/domyslna': samplerSet([]),
  'ovra-sampler-configs/Orvessa': { tileCount: 8, tiles: tiles([]), screenGraphic: '' },
  'ovra-sampler-config': samplerSet(sets.Odpowiedzi ?? []),
  'ovra-sampler-bank-assignment': { bankAssignments: ['PRANK_NERD', 'Odpowiedzi', 'prezentacja'] },
  'ovra-sampler-last': { name: 'PRANK_NERD' },
  'razaviv-izora-configs/domyslna': trackList([singAlongTunes], COLORS),
  'razaviv-izora-configs/razaviv-izora-wesele': trackList([singAlongTunes], COLORS),
  'razaviv-izora-last': { name: 'domyslna' },
  'deziz-oruduzi-configs/Panie_VS_Panowie': trackList([evergreenTunes], [BLUE]),
  'deziz-oruduzi-configs/Dekady_PL': trackList([evergreenTunes, decadePairs], [BLUE]),
};

const onTiles = Object.values(sets).flatMap((set) => set.map(([, sound]) => sound));
export const listedPieces = [...new Set([...decadePairs, ...onTiles, ...singAlongTunes, ...evergreenTunes])];

export function writeLists(publicDir: string): void {
  for (const [name, content] of Object.entries(files)) {
    const path = join(publicDir, `${name}.json`);
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, `${JSON.stringify(content, null, 2)}\n`);
  }
}
