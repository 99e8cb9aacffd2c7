import type { MusicAudioMode } from '../../core/common/views.ts';

/** Pięć gier muzycznych: `prefix` zaczyna nazwy zdarzeń i pokoi, `slug` adresy i nazwy plików. */
export const MUSIC_GAMES = {
  sampler: { mode: 'sampler', prefix: 'ovra_sampler', slug: 'ovra-sampler', name: 'Ovra Sampler' },
  orvessa: { mode: 'orvessa', prefix: 'orvessa', slug: 'orvessa', name: 'Orvessa' },
  spiewaj: { mode: 'spiewaj', prefix: 'spiewaj_dalej', slug: 'razaviv-izora', name: 'Vavedor Erera' },
  bitwa: { mode: 'bitwa', prefix: 'bitwa_wokalna', slug: 'deziz-oruduzi', name: 'Deziz oruduzi' },
  kolvator: { mode: 'kolvator', prefix: 'kolvator', slug: 'kolvator', name: 'Kolvator' },
} as const satisfies Record<MusicAudioMode, unknown>;

export type ListMode = 'spiewaj' | 'bitwa' | 'kolvator';
export type MusicGameInfo = (typeof MUSIC_GAMES)[MusicAudioMode];
export type ListGameInfo = (typeof MUSIC_GAMES)[ListMode];

export const apiOf = ({ slug }: MusicGameInfo): string => `/api/${slug}`;
export const phonePageOf = ({ slug }: MusicGameInfo): string => `/${slug}/phone.html`;
