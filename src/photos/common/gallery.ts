/*
 * Sets the size and count limits of the guest photo gallery, the shapes its server and pages
 * exchange, and the wording of byte totals. The state carries the slides together with the totals
 * and addresses, while a single new slide has an event of its own. All sizes are in bytes and
 * built from binary units.
 */
import '../../core/common/events.ts';
import { withComma } from '../../core/common/polish.ts';
import type { GuestPhotosDisplaySettings } from './settings.ts';

/**
 * 1,048,576 bytes, so 14 of them make 14,680,064 and not 14 million.
 */
const MIB = 2 ** 20;
export const MAX_ITEMS = 8000;
export const MAX_FILES = 20;
export const MAX_PHOTO_BYTES = 14 * MIB;
export const MAX_VIDEO_BYTES = 100 * MIB;
export const MAX_GALLERY_BYTES = 8192 * MIB;
/**
 * 5 GiB, which is 3 GiB below the maximum above.
 */
export const WARN_GALLERY_BYTES = 5120 * MIB;

export interface GuestPhotoSlide {
  id: string;
  fileName: string;
  originalName: string;
  kind: 'image' | 'video';
  src: string;
  thumb: string;
  addedAt: number;
  bytes: number;
  /** Tylko dla gospodarza: z cudzym tokenem da się zużyć albo zablokować cudzy telefon. */
  guestId?: string;
  /**
   * Required, while guestId may be left out, so a slide without the token still carries this flag.
   */
  hasSender: boolean;
}

/** Plik, który odpadł z paczki, choć reszta weszła. */
export interface RefusedFile {
  name: string;
  error: string;
}

/** Co jeszcze przyszło z adresu zablokowanego telefonu. */
export interface Neighbours {
  /** Jedno z tych zdjęć. */
  id: string;
  photos: number;
  phones: number;
}

export interface GuestPhotosState {
  active: boolean;
  showQr: boolean;
  displaySettings: GuestPhotosDisplaySettings;
  slides: GuestPhotoSlide[];
  total: number;
  bytes: number;
  bytesMax: number;
  bytesWarn: boolean;
  computerCode: string;
  albumId: string;
  albumDate: string;
  workerUrl: string;
  uploadUrl: string;
}

export interface GuestPhotosQrPayload {
  viaTunnel: boolean;
  viaWorker: boolean;
  localOrigin: string;
  tunnelOrigin: string | null;
  workerOrigin: string;
  albumId: string;
  computerCode: string;
  uploadUrl: string;
  /**
   * The literal type allows nothing but an empty string here, just as downloadQr allows only null.
   */
  downloadUrl: '';
  localUploadUrl: string;
  localDownloadUrl: string;
  uploadQr: string;
  downloadQr: null;
}

/**
 * Sizes under 1 MiB are rounded to whole kilobytes: 1536 bytes gives "2 KB" and 500 bytes gives "0
 * KB". The unit is chosen from the unrounded size, and exactly 1 MiB already counts as MB.
 */
export function formatGpBytes(bytes: number): string {
  if (bytes < MIB) return `${Math.round(bytes / 1024)} KB`;
  if (bytes < 1024 * MIB) return `${withComma(bytes / MIB, 1)} MB`;
  return `${withComma(bytes / 1024 / MIB, 2)} GB`;
}

declare module '../../core/common/events.ts' {
  interface PageToServer {
    guest_photos_join: () => void;
    guest_photos_toggle: () => void;
    guest_photos_update_settings: (settings: Partial<GuestPhotosDisplaySettings>) => void;
    guest_photos_show_qr: (qr: { show: boolean }) => void;
  }
  interface ServerToPage {
    guest_photos_state: (state: GuestPhotosState) => void;
    /**
     * Carries one slide and its index, while guest_photos_state carries the whole list.
     */
    guest_photos_photo: (photo: { slide: GuestPhotoSlide; index: number }) => void;
  }
}
