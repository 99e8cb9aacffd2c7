import { html, nothing, type TemplateResult } from 'lit';
import { clamp } from '../../../core/common/numbers.ts';
import { withComma } from '../../../core/common/polish.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { pickFiles } from '../../../ui/web/pick-files.ts';
import {
  isLogoOverlay,
  type LiveOverlayState,
  NO_OVERLAY,
  NO_PHOTO,
  typedMinutes,
} from '../../common/live-overlay.ts';
import { adminChangeIsRemote, notifyAdminSync } from '../admin-sync.ts';
import { uploadFile } from '../files.ts';
import { choice, pickLogoFile, slider } from './controls.ts';
import { createTuning } from './tuning.ts';

/** Nakładki i zdjęcie nad prezentacją. Oddaje swój widok. */
export function createOverlayControls(connection: Connection, redraw: () => void): () => TemplateResult {
  let overlay = NO_OVERLAY;
  let photo = NO_PHOTO;
  /** Treść pola minut, dopóki jest otwarte. */
  let minutes: string | undefined;
  const uploading = new Set<'logo' | 'photo'>();

  const emitOverlayPatch = (patch: Partial<LiveOverlayState>) =>
    connection.send('prezentacja_overlay', { ...overlay, ...patch });
  const size = createTuning({ logoSize: overlay.logoSize }, 40, emitOverlayPatch, redraw);

  function take(heard: LiveOverlayState) {
    overlay = heard;
    size.heard({ logoSize: heard.logoSize });
  }
  connection.on('prezentacja_state', ({ liveOverlay }) => take(liveOverlay));
  connection.on('prezentacja_loaded', ({ liveOverlay }) => take(liveOverlay));
  connection.on('prezentacja_overlay', ({ originId, ...heard }) => {
    take(heard);
    if (isLogoOverlay(heard.type) && adminChangeIsRemote(connection.id, { originId })) {
      notifyAdminSync('Logo', `${heard.logoSize}%`);
    }
  });
  connection.on('prezentacja_photo', ({ originId, ...heard }) => {
    photo = heard;
  });

  function sendAndClose(patch?: Partial<LiveOverlayState>) {
    if (patch) connection.send('prezentacja_overlay', patch);
    minutes = undefined;
    redraw();
  }

  function toggleCountdown() {
    if (minutes !== undefined)
      return sendAndClose(overlay.type === 'countdown' ? { type: 'none' } : undefined);
    minutes = withComma(overlay.countdownMinutes);
    redraw();
  }

  function startCountdown(event: Event) {
    event.preventDefault();
    sendAndClose({ type: 'countdown', countdownMinutes: clamp(typedMinutes(minutes) || 3, 1, 120) });
  }

  async function upload(what: 'logo' | 'photo', file: File, use: (address: string) => void) {
    uploading.add(what);
    redraw();
    await uploadFile(file, 'Nie udało się wgrać').then(use, (error: Error) =>
      alert(`Błąd: ${error.message}`),
    );
    uploading.delete(what);
    redraw();
  }

  async function chooseLogo() {
    const file = await pickLogoFile();
    if (!file) return;
    await upload('logo', file, (logoUrl) =>
      emitOverlayPatch({ logoUrl, type: isLogoOverlay(overlay.type) ? overlay.type : 'logo' }),
    );
  }

  async function choosePhoto() {
    const [file] = await pickFiles('image/*');
    if (!file) return;
    await upload('photo', file, (url) => {
      // Serwer zostawia HEIC takim, jaki przyszedł. iPhone sam go rysuje, telewizor nie.
      if (/\.hei[cf]$/i.test(url))
        return alert(
          'Telewizor nie pokaże tego zdjęcia (HEIC). Otwórz je, zrób zrzut ekranu i wybierz ten zrzut.',
        );
      if (!connection.mayTakeTv('prezentacja')) return;
      connection.send('prezentacja_photo', { ...photo, url, visible: true });
      connection.send('screen_switch', { mode: 'prezentacja' });
    });
  }

  function turnPhoto() {
    if (!photo.url) return void choosePhoto();
    photo = { ...photo, rotation: (photo.rotation + 90) % 360, visible: true };
    connection.send('prezentacja_photo', photo);
  }

  function previewDim(backdropDim: number) {
    overlay = { ...overlay, backdropDim };
    redraw();
  }

  const toggle = (label: string, type: string) =>
    choice(label, overlay.type === type, () => sendAndClose({ type: overlay.type === type ? 'none' : type }));

  const minutesForm = () => html`
    <form class="beside" @submit=${startCountdown}>
      <label class="field small">Minuty (np. 1,5) – minimalnie 1 minuta. Start: przycisk ▶ Play prezentacji
        <input inputmode="decimal" placeholder="np. 1,5" .value=${minutes ?? ''} @input=${(event: Event) => {
          minutes = fieldValue(event);
        }}>
      </label>
      <button class="button">OK</button>
    </form>`;

  const logoControls = () => html`
    <div class="sliders">
      ${slider({ label: 'Ściemnienie tła', min: 0, max: 100, unit: '%' }, overlay.backdropDim, previewDim, (backdropDim) => emitOverlayPatch({ backdropDim }))}
      ${slider({ label: 'Rozmiar logo', min: 10, max: 100, unit: '%' }, size.values.logoSize, (logoSize) => size.change({ logoSize }))}
    </div>
    <button type="button" class="button" ?disabled=${uploading.has('logo')} @click=${chooseLogo}>
      ${uploading.has('logo') ? 'Wgrywanie…' : 'Wgraj JPG, PNG lub GIF'}
    </button>`;

  return () => html`
    <section>
      <p class="muted small">Nakładki na wizualizację (jeden na raz)</p>
      <div class="row">
        ${toggle('🕐 Zegar', 'clock')}
        ${choice('⏱ Odliczanie', overlay.type === 'countdown', toggleCountdown)}
        ${toggle('dB', 'db')}
      </div>
      ${minutes === undefined ? nothing : minutesForm()}
      <div class="row">${toggle('🖼 LOGO', 'logo')}${toggle('🎵 LOGO BOUNCER', 'logo-bouncer')}</div>
      ${isLogoOverlay(overlay.type) ? logoControls() : nothing}
    </section>
    <section class="row">
      <button type="button" class="button" ?disabled=${uploading.has('photo')} @click=${choosePhoto}>
        ${uploading.has('photo') ? '⏳ Wgrywanie...' : '📁 Obrazek'}
      </button>
      <button type="button" class="button" @click=${turnPhoto}>↻ Obróć</button>
    </section>`;
}
