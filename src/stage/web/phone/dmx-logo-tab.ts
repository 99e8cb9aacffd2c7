import { html, nothing, type TemplateResult } from 'lit';
import type { Connection } from '../../../ui/web/connection.ts';
import { alertOnFailure } from '../../../ui/web/requests.ts';
import type { LogoSettings } from '../../common/show/events.ts';
import { type DmxShowStyle, defaultStyle } from '../../common/show/overlay-style.ts';
import { uploadFile } from '../files.ts';
import { choice, pickLogoFile, slider } from './controls.ts';
import { createTuning } from './tuning.ts';

export function createLogoTab({ on, send }: Connection, redraw: () => void): () => TemplateResult {
  const { logo: first } = defaultStyle();
  let visible = first.visible;
  let hasCustomLogo = false;
  let uploading = false;

  const tune = (logo: object) => send('dmx_show_style_update', { logo: { ...logo, visible: true } });
  const dim = createTuning({ backdropDim: first.backdropDim }, 40, tune, redraw);
  const size = createTuning({ sizePct: first.sizePct }, 40, sendSize, redraw);

  function sendSize(values: { sizePct: number }) {
    tune(values);
    send('dmx_show_logo_set', values);
  }

  function take({ logo }: DmxShowStyle) {
    visible = logo.visible;
    dim.heard({ backdropDim: logo.backdropDim });
    size.heard({ sizePct: logo.sizePct });
  }
  on('dmx_show_style', take);
  on('dmx_show_bank', ({ customLogoUrl, liveStyle }) => {
    hasCustomLogo = customLogoUrl !== '';
    take(liveStyle);
  });

  /** Bez obrazka gasi logo. */
  function switchLogo(picture?: LogoSettings) {
    if (!send('screen_switch', { mode: 'dmx-show' })) return;
    if (picture) send('dmx_show_logo_set', { ...picture, ...size.values });
    const logo = { visible: Boolean(picture), dimmer: picture ? 255 : 0, ...size.values, ...dim.values };
    send('dmx_show_style_update', { logo });
  }

  async function upload() {
    const file = await pickLogoFile();
    if (!file) return;
    uploading = true;
    redraw();
    await alertOnFailure('Błąd: ', async () =>
      switchLogo({ id: 'custom', customLogoUrl: await uploadFile(file, 'Nie udało się wgrać') }),
    );
    uploading = false;
    redraw();
  }

  const controls = () => html`
    ${slider({ label: 'Ściemnienie tła', min: 0, max: 100, unit: '%' }, dim.values.backdropDim, (backdropDim) => dim.change({ backdropDim }))}
    ${slider({ label: 'Rozmiar logo', min: 10, max: 100, unit: '%' }, size.values.sizePct, (sizePct) => size.change({ sizePct }))}
    <button type="button" class="button" ?disabled=${uploading} @click=${upload}>${uploading ? 'Wgrywanie…' : 'Wgraj JPG, PNG lub GIF'}</button>`;

  return () => html`
    ${choice('🖼 LOGO', visible, () => switchLogo(visible ? undefined : { id: hasCustomLogo ? 'custom' : 'default' }))}
    ${visible ? controls() : nothing}`;
}
