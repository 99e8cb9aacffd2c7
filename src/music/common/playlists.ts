import { withoutBom } from '../../core/common/json.ts';
import { AUDIO_EXTENSIONS, isAudioFileName } from './names.ts';

export const isPlaylistFileName = (name: string): boolean => /\.(html?|m3u8?|pls)$/i.test(name);

const ENTITIES = [
  ['&amp;', '&'],
  ['&apos;', "'"],
  ['&#39;', "'"],
  ['&quot;', '"'],
  ['&lt;', '<'],
  ['&gt;', '>'],
] as const;

export const decodePlaylistEntities = (text: string): string =>
  ENTITIES.reduce((decoded, [entity, sign]) => decoded.split(entity).join(sign), text);

function fromFileAddress(address: string): string {
  try {
    const path = decodeURIComponent(address.replace(/^file:\/\/(localhost)?/i, ''));
    return path.replace(/^\/(?=[a-z]:)/i, '');
  } catch {
    return address;
  }
}

export function normalizePlaylistPath(entry: string): string {
  const text = decodePlaylistEntities(entry.replace(/<[^>]*>/g, ''))
    .trim()
    .replace(/^["']+|["']+$/g, '');
  return (/^file:\/\//i.test(text) ? fromFileAddress(text) : text).replace(/\\/g, '/');
}

/** Wyniki wyszukiwania i pamięć podręczna VirtualDJ to nie są pliki na dysku. */
export const isUsablePlaylistAudioPath = (path: string): boolean =>
  !/^(netsearch|virtualdj|http|vdj:)/i.test(path) && isAudioFileName(path);

const PATH_IN_TEXT = new RegExp(`(?:[a-z]:[\\\\/]|/)[^<>\\r\\n"]*\\.(?:${AUDIO_EXTENSIONS})`, 'gi');

const usable = (candidates: readonly string[]) => [
  ...new Set(candidates.map(normalizePlaylistPath).filter(isUsablePlaylistAudioPath)),
];

const found = (text: string, pattern: RegExp) =>
  [...text.matchAll(pattern)].map(([all, part]) => part ?? all);

/** Ścieżki z eksportu HTML, listy PLS, M3U albo zwykłego tekstu, bez powtórzeń. */
export function parsePlaylistText(content: string, fileName: string): string[] {
  const text = withoutBom(content);
  if (/<(html|table)[ >]|VirtualDJ Library Export/i.test(text) || /\.html?$/i.test(fileName)) {
    const cells = usable(found(text, /<td\b[^>]*>([\s\S]*?)<\/td>/gi));
    return cells.length > 0 ? cells : usable(found(text, PATH_IN_TEXT));
  }
  if (/\.pls$/i.test(fileName) || /^\[playlist\]/i.test(text)) {
    return usable(found(text, /^[ \t]*File\d+[ \t]*=(.*)$/gim));
  }
  return usable(text.split(/[\r\n]+/).filter((line) => !line.trim().startsWith('#')));
}
