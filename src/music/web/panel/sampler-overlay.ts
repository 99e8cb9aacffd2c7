import { html, render } from 'lit';
import type { Connection } from '../../../ui/web/connection.ts';
import { toast } from '../../../ui/web/toast.ts';
import { apiOf, MUSIC_GAMES, phonePageOf } from '../../common/games.ts';
import { askQuietly } from '../ask.ts';
import { hear, tell } from '../messages.ts';
import { createBankSwitcher } from './bank-switcher.ts';
import {
  createPadFrame,
  fetchSampler,
  loadPad,
  padId,
  releaseAndBlankIframe,
  releaseIframeMedia,
  rememberedSamplerTab,
  rememberSamplerTab,
  samplerTabs,
} from './pad-frame.ts';

declare global {
  interface Window {
    toggleSamplerOverlay?: () => void;
  }
}

const SLIDE_MS = 240;
const API = apiOf(MUSIC_GAMES.sampler);

/** Sampler na wierzchu panelu: gra obok tego, co trwa, i ma własny wybór banku. */
export function mountSamplerOverlay(connection: Connection): void {
  const overlay = Object.assign(document.createElement('div'), {
    className: 'sampler-overlay',
    hidden: true,
  });
  const frame = createPadFrame('Sampler');
  const pad = () => frame.contentWindow;
  const switcher = createBankSwitcher(40, (index) => {
    rememberSamplerTab(index);
    tell(pad(), 'ovra_sampler_set_bank', { index });
  });
  let isOpen = false;
  let isBusy = false;

  async function bootstrap() {
    const reply = await fetchSampler();
    if (!reply) return;
    switcher.show(rememberedSamplerTab(), samplerTabs(reply.config));
    tell(pad(), 'tramvela_sampler_bootstrap', { ...reply, targetTabIndex: switcher.index });
  }

  async function startOnTop() {
    await askQuietly('POST', `${API}/start`, { overlay: true });
    connection.send('music_audio_overlay', { on: true });
  }

  async function openOverlay() {
    isOpen = true;
    overlay.hidden = false;
    toast('🎛 Sampler');
    requestAnimationFrame(() => overlay.classList.add('shown'));
    await startOnTop();
    loadPad(frame, `${phonePageOf(MUSIC_GAMES.sampler)}?overlay=1`);
  }

  async function closeOverlay() {
    isOpen = false;
    overlay.classList.remove('shown');
    const closed = padId(frame);
    releaseIframeMedia(frame);
    setTimeout(() => {
      if (isOpen) return;
      overlay.hidden = true;
      releaseAndBlankIframe(frame);
    }, SLIDE_MS);
    await askQuietly('POST', `${API}/stop`, { overlay: true, pad: closed });
  }

  async function toggleSamplerOverlay() {
    if (isBusy) return;
    isBusy = true;
    await (isOpen ? closeOverlay() : openOverlay());
    isBusy = false;
  }

  render(
    html`
      <div class="music-head no-swipe">
        <h2>🎛️ Sampler</h2>
        ${switcher.element}
        <button type="button" class="button" aria-label="Zamknij sampler" @click=${toggleSamplerOverlay}>✕</button>
      </div>
      ${frame}
      <p class="muted small">Przesuń w prawo, żeby zamknąć · banki zmieniasz na pasku u góry</p>`,
    overlay,
  );
  document.body.append(overlay);
  hear(pad, 'tramvela_sampler_iframe_ready', bootstrap);
  hear(pad, 'tramvela_sampler_overlay_swipe', () => isOpen && toggleSamplerOverlay());
  connection.onConnect(() => isOpen && !isBusy && startOnTop());
  window.toggleSamplerOverlay = toggleSamplerOverlay;
}
