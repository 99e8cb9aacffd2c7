import { clamp01 } from '../../core/common/numbers.ts';
import { musicGamePlayUrl } from '../../core/common/play-address.ts';
import { readNumber } from '../../core/common/read.ts';

/** Kafelek albo utwór. */
export interface Playable {
  audio: string;
  /** W procentach. */
  volume?: unknown;
  loop?: unknown;
  normalizedGain?: unknown;
}

export interface MusicTilePlayPayload {
  url: string;
  itemVolume: number;
  loop: boolean;
  trackId: string;
  normalizedGain: number;
}

export interface KolvatorPlayPayload {
  url: string;
  volume: number;
  trackId: string;
  displayName?: string;
}

/** `immediate` ucina bez meldunku; inaczej dźwięk gaśnie przez sekundę i ekran melduje koniec. */
export interface StopRequest {
  immediate?: boolean;
  fadeOut?: boolean;
  trackId?: string;
}

export interface EndReport {
  trackId?: string;
  /** Plik nie zagrał albo urwał się w połowie. */
  failed?: boolean;
}

/** Tyle dotknięcie czeka na strony, które dopiero się łączą; później dźwięk tylko by zaskoczył. */
export const TAP_WAITS_MS = 5000;

export const isGain = (gain: unknown): gain is number => typeof gain === 'number' && gain > 0;

/** Tylko to, co zmierzono wcześniej: pomiar w chwili dotknięcia opóźniłby dźwięk. */
export const musicTileGainNow = ({ normalizedGain }: Playable): number =>
  isGain(normalizedGain) ? normalizedGain : 1;

export const readProgress = (progress: unknown): number => clamp01(readNumber(progress) ?? 0);

export const musicTilePlayPayload = (
  item: Playable,
  trackId: string,
  gain = musicTileGainNow(item),
): MusicTilePlayPayload => ({
  url: musicGamePlayUrl(item.audio),
  itemVolume: clamp01((readNumber(item.volume) ?? 100) / 100),
  loop: Boolean(item.loop),
  trackId,
  normalizedGain: isGain(gain) ? gain : 1,
});
