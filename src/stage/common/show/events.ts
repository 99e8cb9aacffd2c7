/*
 * Types the messages of the light show: the caption, the television's channels, the scene bank,
 * styles, logo, text and presets. The declarations merge into the same two interfaces that the
 * presentation events extend, so event names have to stay distinct across both. Several names
 * exist in both directions with different payloads.
 */
import '../../../core/common/events.ts';
import type { Napis2State } from '../../../ui/common/napis2.ts';
import type { LightingTvConfig } from './lighting-config.ts';
import type { DmxShowStyle, DmxShowText, LogoStyle, TextStyle } from './overlay-style.ts';
import type { PresetReport } from './preset-banks.ts';
import type { DmxShowBank, DmxShowScene } from './scene-bank.ts';
import type { DmxLogoOverlay, DmxTvState } from './tv-state.ts';

export interface LogoSettings {
  id?: string;
  customLogoUrl?: string;
  number?: string;
  numberFontIndex?: number;
  sizePct?: number;
}

declare module '../../../core/common/events.ts' {
  interface PageToServer {
    napis2_get: () => void;
    napis2_update: (patch: Partial<Napis2State>) => void;
    dmx_tv_join: () => void;
    dmx_tv_simulate: (sliders: { channels: number[] }) => void;
    dmx_show_bank_get: () => void;
    dmx_show_bank_save: (scene: { name?: string }) => void;
    dmx_show_bank_delete: (scene: { id?: string }) => void;
    dmx_show_bank_load: (scene: { id?: string }) => void;
    dmx_show_bank_playback: (playback: { enabled?: boolean; intervalSec?: number }) => void;
    dmx_show_style_get: () => void;
    /**
     * Partial at both levels, so a patch may name a single field; patchStyle lays it over the
     * current style.
     */
    dmx_show_style_update: (patch: { logo?: Partial<LogoStyle>; text?: Partial<TextStyle> }) => void;
    dmx_show_logo_graphic: (graphic: { id: string }) => void;
    dmx_show_logo_set: (settings: LogoSettings) => void;
    dmx_show_text_get: () => void;
    dmx_show_text_update: (patch: Partial<DmxShowText>) => void;
    /**
     * A step carries no index, because it is relative to the bank and place the presets stand at.
     */
    dmx_show_preset_next: () => void;
    dmx_show_preset_prev: () => void;
    /**
     * The same type goes in and comes out, but the numbers sent by a page are claims until
     * readPresetReport has rebuilt them.
     */
    dmx_show_info_report: (report: PresetReport) => void;
  }
  interface ServerToPage {
    napis2: (caption: Napis2State & { originId?: string }) => void;
    /**
     * bankLogoUrl is added for this message and isn't part of the stored configuration; null has
     * to be handled.
     */
    dmx_tv_config: (config: LightingTvConfig & { bankLogoUrl: string | null }) => void;
    dmx_tv_state: (state: DmxTvState) => void;
    dmx_show_bank: (bank: DmxShowBank) => void;
    dmx_show_bank_saved: (saved: { ok: boolean; scene: DmxShowScene }) => void;
    dmx_show_style: (style: DmxShowStyle) => void;
    dmx_show_logo_url: (logo: DmxLogoOverlay) => void;
    dmx_show_text: (text: DmxShowText & { originId?: string }) => void;
    dmx_show_preset_next: () => void;
    dmx_show_preset_prev: () => void;
    dmx_show_info: (report: PresetReport) => void;
  }
}
