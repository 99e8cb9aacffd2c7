/*
 * Renders the camera settings form as a lit template and holds no state of its own. Pressed
 * buttons and the selected lens are worked out from the settings object at each render, while taps
 * and selections leave through the callbacks. A new choice is therefore reflected only once the
 * caller updates the settings and renders the card again.
 */
import { html, type TemplateResult } from 'lit';
import { fieldValue } from '../../../../ui/web/dom.ts';
import { cameraLensLabel, type Facing } from './camera-lenses.ts';
import type { CameraQuality } from './camera-quality.ts';

export interface CameraSettings {
  facing: Facing;
  quality: CameraQuality;
  /** Pusty, gdy telefon ma wybrać obiektyw sam. */
  lens: string;
  /**
   * When empty, the list leaves just the first option, and its text asks for the camera to be
   * turned on.
   */
  lenses: readonly MediaDeviceInfo[];
}

export interface CameraChoices {
  setFacing(facing: Facing): void;
  setQuality(quality: CameraQuality): void;
  setLens(id: string): void;
}

/**
 * An unnamed lens is labelled by its one-based place: index 0 is passed as 1 and reads Kamera 1.
 */
export function cameraCard(
  settings: CameraSettings,
  { setFacing, setQuality, setLens }: CameraChoices,
): TemplateResult {
  const { lens, lenses } = settings;
  // Lit writes a boolean bound to a plain attribute as the text true or false, the form
  // aria-pressed needs; a ?-binding would remove the attribute when false.
  const choice = (chosen: boolean, label: string, choose: () => void) => html`
    <button type="button" class="button" aria-pressed=${chosen} @click=${choose}>${label}</button>`;
  return html`
    <fieldset>
      <legend>Kamera do streamu na TV</legend>
      ${choice(settings.facing === 'environment', '📷 Tylna', () => setFacing('environment'))}
      ${choice(settings.facing === 'user', '🤳 Przednia', () => setFacing('user'))}
    </fieldset>
    <label class="field">Obiektyw
      <select id="camera-device" @change=${(event: Event) => setLens(fieldValue(event))}>
        <option value="" ?selected=${!lens}>${
          lenses.length ? 'Domyślny' : 'Włącz kamerę, żeby zobaczyć obiektywy'
        }</option>
        ${lenses.map(
          ({ deviceId, label }, index) => html`
            <option value=${deviceId} ?selected=${deviceId === lens}>${cameraLensLabel(label, index + 1)}</option>`,
        )}
      </select>
    </label>
    <fieldset>
      <legend>Jakość na TV</legend>
      ${choice(settings.quality === 'motion', '🏃 Ruch', () => setQuality('motion'))}
      ${choice(settings.quality === 'detail', '🔍 Szczegóły', () => setQuality('detail'))}
    </fieldset>
    <p class="muted small">
      <b>Ruch</b>: dużo klatek i płynny obraz (sala, taniec). <b>Szczegóły</b>: mniej klatek, ostrzejszy obraz (twarze, dekoracje).
      Obiektyw (szeroki, ultraszeroki, tele) wybierzesz, gdy telefon go poda. Ekran nie zgaśnie, dopóki kamera działa.
      Obraz idzie przez WebRTC, a gdy sieć na to nie pozwala, jako zdjęcia JPEG.
    </p>`;
}
