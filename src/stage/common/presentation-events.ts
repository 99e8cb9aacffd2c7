/*
 * Types the messages that pages and the server exchange about a presentation. The declarations
 * merge into PageToServer and ServerToPage, so a sender and a handler are checked against the same
 * signature. Pages send commands and partial patches; the overlay, photo and background settings
 * come back as whole objects.
 */
import '../../core/common/events.ts';
import type { AuroraBackgroundSettings, FluidBackgroundSettings, MilkdropSettings } from './backgrounds.ts';
import type { LiveOverlayState, PresentationPhoto } from './live-overlay.ts';
import type { PresentationConfig } from './presentation.ts';

interface Shown {
  index: number;
  loop: boolean;
  liveOverlay: LiveOverlayState;
  photo: PresentationPhoto;
  deruzede: AuroraBackgroundSettings;
  fluidBg: FluidBackgroundSettings;
}

/**
 * config may be null here, unlike in the loaded payload, so a reader has to handle a state without
 * a presentation.
 */
export interface PresentationStatePayload extends Shown {
  config: PresentationConfig | null;
  playing: boolean;
  /** Ile milisekund gra już ten slajd: ekran, który dołącza, zmieni go razem z innymi. */
  elapsed: number;
  /** To samo dla nakładki, którą gospodarz mógł położyć w środku slajdu. */
  overlayElapsed: number;
}

export interface PresentationLoadedPayload extends Shown {
  config: PresentationConfig;
  milkdrop: MilkdropSettings;
}

/**
 * There is no index in this payload: a receiver keeps the slide it is on, as preserveIndex says.
 */
export interface PresentationConfigUpdatedPayload {
  config: PresentationConfig;
  preserveIndex: true;
  loop: boolean;
  liveOverlay: LiveOverlayState;
}

declare module '../../core/common/events.ts' {
  interface PageToServer {
    prezentacja_join: () => void;
    prezentacja_load: (wanted: { name: string }) => void;
    prezentacja_next: () => void;
    prezentacja_prev: () => void;
    prezentacja_go: (wanted: { index: number }) => void;
    prezentacja_play: () => void;
    prezentacja_pause: () => void;
    prezentacja_loop: (wanted: { loop: boolean }) => void;
    /**
     * Partial is checked at compile time only. What arrives at run time can have any shape, which
     * is why patchOverlay takes its patch as Untrusted.
     */
    prezentacja_overlay: (patch: Partial<LiveOverlayState>) => void;
    prezentacja_photo: (patch: Partial<PresentationPhoto>) => void;
    prezentacja_deruzede: (patch: Partial<AuroraBackgroundSettings>) => void;
    prezentacja_fluid_bg: (patch: Partial<FluidBackgroundSettings>) => void;
    prezentacja_milkdrop_report: (shown: MilkdropSettings) => void;
    prezentacja_milkdrop_get: () => void;
    /** Jak długo trwa film, wie tylko ekran. */
    prezentacja_video_ended: (film: { index: number }) => void;
  }
  interface ServerToPage {
    prezentacja_state: (state: PresentationStatePayload) => void;
    prezentacja_loaded: (loaded: PresentationLoadedPayload) => void;
    prezentacja_config_updated: (update: PresentationConfigUpdatedPayload) => void;
    /**
     * Both fields travel together because one step can change both: without the loop, going
     * forward from the last slide gives index 0 and stops the show.
     */
    prezentacja_slide: (place: { index: number; playing: boolean }) => void;
    prezentacja_playing: (state: { playing: boolean }) => void;
    prezentacja_loop: (state: { loop: boolean }) => void;
    prezentacja_winamp_mode: (step: { delta: 1 | -1 }) => void;
    /**
     * originId is required here but optional on the photo below, so a photo handler must cope with
     * its absence.
     */
    prezentacja_overlay: (overlay: LiveOverlayState & { originId: string }) => void;
    prezentacja_photo: (photo: PresentationPhoto & { originId?: string }) => void;
    prezentacja_deruzede: (settings: AuroraBackgroundSettings) => void;
    prezentacja_fluid_bg: (settings: FluidBackgroundSettings) => void;
    prezentacje_updated: () => void;
    prezentacja_milkdrop: (settings: MilkdropSettings) => void;
  }
}
