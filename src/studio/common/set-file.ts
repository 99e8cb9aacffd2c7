import { withoutJson } from '../../core/common/json.ts';
import { readNumber, readRecord, textOf, type UnknownRecord } from '../../core/common/read.ts';
import type { Mode } from './questions.ts';

/** Co Studio dopisuje do pliku gry. Pola, których samo nie edytuje, zostają. */

export type Screen = Record<string, string>;

const SCREEN_FIELDS = ['title', 'subtitle', 'text', 'image', 'logoUrl', 'backgroundUrl', 'introMusicUrl'];
const PROTECTED = ['familiada-golden.json', 'party-quiz-golden.json', 'buttons-manifest.json'];

export const studioLibraryMode = (mode: unknown): Mode =>
  mode === 'party' || mode === 'quiz' ? mode : 'familiada';

export const studioLibraryProtected = (name: string): boolean => PROTECTED.includes(name.toLowerCase());

export function studioCleanScreen(screen: unknown): Screen | null {
  const kept = SCREEN_FIELDS.flatMap((field) => {
    const value = readRecord(screen)?.[field];
    return typeof value === 'string' && value.trim() ? [[field, value.trim().slice(0, 2000)]] : [];
  });
  return kept.length > 0 ? Object.fromEntries(kept) : null;
}

export function positive(value: unknown): number | undefined {
  const number = readNumber(value);
  return number !== undefined && number > 0 ? number : undefined;
}

export function partyFileFields(old: UnknownRecord, request: UnknownRecord, name: string): UnknownRecord {
  const meta = readRecord(request.partyMeta) ?? {};
  const file: Record<string, unknown> = {
    ...old,
    gameMode: 'party',
    disableTimePoints: old.disableTimePoints ?? true,
    defaultPoints: positive(request.defaultPoints) ?? positive(old.defaultPoints) ?? 10,
  };
  // `undefined` nie trafia do JSON-u, więc tak pole znika z pliku.
  for (const screen of ['welcome', 'thanksScreen']) {
    if (screen in meta) file[screen] = studioCleanScreen(meta[screen]) ?? undefined;
  }
  if ('partySideList' in meta) {
    const label = textOf(meta.sideListLabel).trim().slice(0, 80) || withoutJson(name);
    file.partySideList = meta.partySideList ? true : undefined;
    file.sideListLabel = meta.partySideList ? label : undefined;
  }
  return file;
}

export function quizFileFields(old: UnknownRecord, request: UnknownRecord): UnknownRecord {
  const meta = readRecord(request.quizMeta) ?? {};
  const thanks = studioCleanScreen(meta.thanksScreen);
  const thanksScreen = thanks && { text: thanks.text ?? thanks.title ?? null, image: thanks.image ?? null };
  return {
    ...old,
    disableTimePoints: Boolean(('disableTimePoints' in meta ? meta : old).disableTimePoints),
    ...('thanksScreen' in meta && { thanksScreen }),
  };
}
