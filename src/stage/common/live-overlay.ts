/*
 * Merges untrusted patches into the state of the overlay and of the photo. Both patch functions
 * take the current state and return a new object, checking field by field, so one bad field
 * doesn't discard the good ones beside it. A rejected field keeps its current value, except the
 * countdown length, which falls back to 3.
 */
import type { Untrusted } from '../../core/common/events.ts';
import { clamp } from '../../core/common/numbers.ts';
import { readText, textOf } from '../../core/common/read.ts';

export interface LiveOverlayState {
  /** Ekran zna: none, clock, countdown, db, logo, logo-bouncer. */
  type: string;
  countdownMinutes: number;
  text: string;
  textPosition: string;
  backdropDim: number;
  logoSize: number;
  logoUrl: string;
}

export interface PresentationPhoto {
  url: string;
  rotation: number;
  visible: boolean;
}

export const NO_OVERLAY: LiveOverlayState = {
  type: 'none',
  countdownMinutes: 3,
  text: '',
  textPosition: 'center',
  backdropDim: 40,
  logoSize: 60,
  logoUrl: '',
};
export const NO_PHOTO: PresentationPhoto = { url: '', rotation: 0, visible: false };

export const isLogoOverlay = (type: string): boolean => type === 'logo' || type === 'logo-bouncer';

/** Gospodarz pisze minuty z przecinkiem. */
export const typedMinutes = (value: unknown): number => Number.parseFloat(textOf(value).replace(',', '.'));

const isNumber = (value: unknown): value is number => Number.isFinite(value);
const percent = (value: unknown, least: number) =>
  isNumber(value) ? clamp(Math.round(value), least, 100) : undefined;

/**
 * An empty string passes, so a patch can clear the picture. A path such as //host/a.jpg doesn't,
 * and undefined tells the caller to keep the old one.
 */
function ownPicture(value: unknown, longest: number): string | undefined {
  const address = readText(value, longest);
  return address !== undefined && /^($|\/uploads\/|\/img\/)/.test(address) ? address : undefined;
}

export function patchOverlay(
  overlay: LiveOverlayState,
  patch: Untrusted<LiveOverlayState>,
): LiveOverlayState {
  const type = readText(patch.type, 40);
  // Used only when the same patch also names the countdown type: '1,5' gives 1.5 and '500' gives
  // 120.
  const minutes = typedMinutes(patch.countdownMinutes);
  return {
    ...overlay,
    ...(type && { type: type === 'text' ? 'none' : type }),
    ...(type === 'countdown' && { countdownMinutes: minutes >= 1 ? Math.min(minutes, 120) : 3 }),
    backdropDim: percent(patch.backdropDim, 0) ?? overlay.backdropDim,
    logoSize: percent(patch.logoSize, 10) ?? overlay.logoSize,
    logoUrl: ownPicture(patch.logoUrl, 300) ?? overlay.logoUrl,
  };
}

export function patchPhoto(photo: PresentationPhoto, patch: Untrusted<PresentationPhoto>): PresentationPhoto {
  const url = ownPicture(patch.url, 400) ?? photo.url;
  const visible = typeof patch.visible === 'boolean' ? patch.visible : photo.visible;
  // The remainder keeps the sign, so -90 needs the added 360 to become 270; the last remainder
  // brings 90 + 360 back to 90.
  const rotation = isNumber(patch.rotation)
    ? ((Math.round(patch.rotation) % 360) + 360) % 360
    : photo.rotation;
  return { url, rotation, visible: visible && url !== '' };
}
