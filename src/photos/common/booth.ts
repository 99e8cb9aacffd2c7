/*
 * Defines photo booth slides as they are stored and as pages receive them, with the rules that
 * lead from one to the other. File names give a key and a kind, classification gives the content
 * type, and the filters decide by that type whether a slide is shown. publicBoothSlide then swaps
 * image ids for addresses and leaves the keys out. The event signatures for the booth are added to
 * the shared interfaces at the end.
 */
import '../../core/common/events.ts';
import type { BoothContentFilters, BoothDisplaySettings } from './settings.ts';

export const RETENTION_MS = 24 * 3600 * 1000;

export type BoothContentType = 'ai-pair' | 'classic-photo' | 'classic-template' | 'ai-template' | 'ai-result';

/**
 * A pair keeps its two images under rawId and aiId; a classic slide's own id is also its image id.
 */
export interface StoredBoothSlide {
  id: string;
  kind: 'ai-pair' | 'classic';
  contentType: BoothContentType;
  pairKey: string | null;
  classicKey?: string;
  rawId?: string;
  aiId?: string;
  fileName: string;
  addedAt: number;
}

export interface BoothSlide
  extends Pick<StoredBoothSlide, 'id' | 'kind' | 'contentType' | 'fileName' | 'addedAt'> {
  src?: string;
  rawSrc?: string;
  aiSrc?: string;
}

export interface BoothLiveState {
  active: boolean;
  slideSec: number;
  displaySettings: BoothDisplaySettings;
  workerBaseURL: string;
  feedLinked: boolean;
  slides: BoothSlide[];
  total: number;
  eventStartedAt: number | null;
  expiresAt: number | null;
  boothLiveDir: string;
  retentionHours: number;
}

export type BoothPushResult =
  | { ok: true; slide?: StoredBoothSlide; duplicate?: true; fallback?: 'raw-only' }
  | { ok: false; error: string };

const BOOTH_FILE = /^(\d\d_\d\d-\d\d-\d\d(?:_\d\d)?)_(raw|ai|wydruk)\.jpg$/i;

/** Sesja, godzina, czasem numer ujęcia, rodzaj: `03_20-15-00_02_ai.jpg`. */
export function parseBoothFileName(name: string): { key: string; kind: string } | undefined {
  // "03_20-15-00_02_ai.jpg" gives the key "03_20-15-00_02" and the kind "ai". A name like
  // "IMG_7.JPG" does not match, exec returns null and the result is undefined.
  const [, key, kind] = BOOTH_FILE.exec(name) ?? [];
  return key && kind ? { key, kind: kind.toLowerCase() } : undefined;
}

/**
 * For a print the answer depends on what is already held: the AI pair of the same shoot has to be
 * in held first, otherwise the print counts as a classic template.
 */
export function classifyClassicContentType(
  fileName: string,
  pairKey: string,
  held: readonly StoredBoothSlide[],
): BoothContentType {
  const name = fileName.toLowerCase();
  if (!name.includes('_wydruk.jpg')) {
    return name.includes('_ai.jpg') || pairKey.includes(':ai') ? 'ai-result' : 'classic-photo';
  }
  // Takes the AI marks off the end of the key: both "p:ai" and "p:ai-only" become "p".
  const shoot = pairKey.replace(/:ai(:|$)/, '').replace(/:ai-only$/, '');
  // A print of "03_20-15-00" belongs to the pair "03_20-15-00_01". The underscore in the prefix
  // keeps a shoot "a_1" from claiming "a_10".
  const isShotOfIt = ({ kind, pairKey: key }: StoredBoothSlide) =>
    kind === 'ai-pair' && (key === shoot || key?.startsWith(`${shoot}_`));
  return held.some(isShotOfIt) ? 'ai-template' : 'classic-template';
}

export function slideAllowedByFilters(
  { contentType }: StoredBoothSlide,
  filters: BoothContentFilters,
): boolean {
  // A pair holds both a photo and a result, so it disappears only when both of those filters are
  // off.
  const allowed = {
    'ai-pair': filters.aiPhoto || filters.aiResult,
    'classic-photo': filters.classicPhoto,
    'classic-template': filters.classicTemplate,
    'ai-template': filters.aiTemplate,
    'ai-result': filters.aiResult,
  };
  // Stored data can carry a type outside this table at run time; such a slide is shown.
  return allowed[contentType] ?? true;
}

/**
 * For a pair the camera image comes first and the AI image second; publicBoothSlide relies on this
 * order.
 */
export const imageIdsOf = ({ kind, id, rawId = '', aiId = '' }: StoredBoothSlide): string[] =>
  kind === 'ai-pair' ? [rawId, aiId] : [id];

export function publicBoothSlide(slide: StoredBoothSlide): BoothSlide {
  // Fields are picked by name, so pairKey and classicKey do not reach the pages, nor would a field
  // added to the stored slide later.
  const { id, kind, contentType, fileName, addedAt } = slide;
  const [first, second] = imageIdsOf(slide).map((image) => `/api/booth-live/img/${image}`);
  const pictures = kind === 'ai-pair' ? { rawSrc: first, aiSrc: second } : { src: first };
  return { id, kind, contentType, fileName, addedAt, ...pictures };
}

type StartOrder = { slideSec?: number; workerBaseURL?: string };

/**
 * Merges into the interfaces of the shared events module, so these names and payloads are
 * type-checked together with the events declared there.
 */
declare module '../../core/common/events.ts' {
  interface PageToServer {
    booth_live_join: () => void;
    booth_live_start: (order: StartOrder) => void;
    booth_live_stop: () => void;
    booth_live_toggle: (order: StartOrder) => void;
    booth_live_update_settings: (settings: Partial<BoothDisplaySettings>) => void;
  }
  interface ServerToPage {
    booth_live_state: (state: BoothLiveState) => void;
    booth_live_photo: (photo: { slide: BoothSlide; index: number; total: number }) => void;
  }
}
