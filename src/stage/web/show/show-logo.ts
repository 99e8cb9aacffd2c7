/*
 * Keeps the logo over the show and the dimming under it in step with changes that arrive in
 * pieces. The last frame settings and the last wanted address are remembered, so a partial change
 * redraws with the rest as it was.
 */
import { EVENT_LOGO } from '../../common/show/lighting-config.ts';
import type { DmxShowStyle } from '../../common/show/overlay-style.ts';
import type { DmxLogoOverlay, DmxTvState } from '../../common/show/tv-state.ts';

export interface LogoLayers {
  backdrop: HTMLElement | null;
  logoWrap: HTMLElement | null;
  logoImg: HTMLElement | null;
}

/** Logo nad pokazem i ściemnienie pod nim. */
export function createShowLogo({ backdrop, logoWrap, logoImg }: LogoLayers) {
  const look = { dimmer: 0, sizePct: 50, backdropDim: 0 };
  let wanted = '';

  // Plik z prezentacji mógł zniknąć, a sala nie ma oglądać ikonki zepsutego obrazka.
  logoImg?.addEventListener('error', () => {
    // If the fallback image fails too, the address already matches and no new load starts, which
    // prevents an endless loop.
    if (logoImg.getAttribute('src') !== EVENT_LOGO) logoImg.setAttribute('src', EVENT_LOGO);
  });

  function applyBankLogoUrl(url: string | null) {
    if (!url || url === wanted) return;
    wanted = url;
    logoImg?.setAttribute('src', url);
  }

  function applyLogoFrame(change: Partial<typeof look>) {
    const { dimmer, sizePct, backdropDim } = Object.assign(look, change);
    // Level 6 (0.0235) shows the logo, 5 (0.0196) hides it and the backdrop with it.
    const shown = dimmer / 255 >= 0.02;
    logoWrap?.toggleAttribute('hidden', !shown);
    logoImg?.style.setProperty('width', `${sizePct}%`);
    logoImg?.style.setProperty('height', `${sizePct}%`);
    backdrop?.toggleAttribute('hidden', !shown || !backdropDim);
    backdrop?.style.setProperty('opacity', String(backdropDim / 100));
  }

  function applyLogoOverlay({ url, sizePct }: DmxLogoOverlay) {
    applyBankLogoUrl(url);
    applyLogoFrame({ sizePct });
  }

  return {
    applyBankLogoUrl,
    applyLogoOverlay,
    applyLogoStyle: ({ logo }: DmxShowStyle) => applyLogoFrame(logo),
    applyLogo({ logo, logoUrl }: DmxTvState) {
      // An empty address keeps the logo already chosen; the event logo serves until there is one.
      applyBankLogoUrl(logoUrl || wanted || EVENT_LOGO);
      applyLogoFrame(logo);
    },
  };
}
