/** Wspólna głośność gier muzycznych. */
export const MUSIC_NORM_TARGET_LUFS = -14;

export type MasteredKind = 'styl' | 'odp' | 'efekt' | 'melodia';

/** Wbudowane nagrania gier muzycznych już ją mają, więc nie trzeba ich mierzyć ani kopiować. */
export const isMastered = (fileName: string): boolean =>
  /^tramvela-(styl|odp|efekt|melodia)-[\w-]+\.mp3$/.test(fileName);

/** Ile utworów ma już kopię o wspólnej głośności. */
export interface LoudnessStatus {
  total: number;
  ready: number;
  pending: number;
  ffmpegMissing: boolean;
  /** Nazwy plików, których nie da się odczytać; kopii nie będzie. */
  damaged: string[];
}
