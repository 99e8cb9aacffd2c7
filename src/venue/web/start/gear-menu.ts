/*
 * Draws the gear button and, when open, a menu placed in pixels below it. The stored place doubles
 * as the open state: opening measures the button, resizing measures it again, and closing clears
 * it. The entries run actions passed in by the page or handle the log themselves.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { byId } from '../../../ui/web/dom.ts';
import { postJson } from '../../../ui/web/requests.ts';
import { GUIDES } from '../../common/guides.ts';
import { showModal } from './modal.ts';

export interface GearActions {
  showFirstSteps(): Promise<void>;
  moveTvToProjector(): Promise<void>;
}

/** Miejsce menu pod przyciskiem, tak żeby zmieściło się także w małym oknie. */
export function gearMenuPlace(button: { right: number; bottom: number }, width: number, height: number) {
  // Between 220 and 320 pixels wide: a 1280 window gives 320, and a 220 window gives 204, raised
  // to 220.
  const menu = Math.min(320, Math.max(220, width - 16));
  // Sits 8 below the button but is pulled up in low windows: with bottom 140 and height 90 it gets
  // min(148, 8) = 8.
  const top = Math.min(button.bottom + 8, Math.max(8, height - 96));
  // The left edge lines up the right sides, 1235 - 320 = 915, but never goes below 8. Height has a
  // floor of 140, even where only 70 would fit.
  return {
    width: menu,
    left: Math.max(8, Math.min(button.right - menu, width - menu - 8)),
    top,
    maxHeight: Math.max(140, height - top - 12),
  };
}

async function revealLog() {
  const reply = await postJson<{ ok?: boolean; path?: string }>('/api/app-log/reveal').catch(() => undefined);
  // Silent both when the request failed and when the log was revealed; other replies are explained
  // in an alert.
  if (!reply || reply.ok === true) return;
  alert(reply.path ? `Log programu:\n${reply.path}` : 'Log jest dostępny tylko w aplikacji.');
}

export function createGearMenu(redraw: () => void, actions: GearActions): () => TemplateResult {
  let place: ReturnType<typeof gearMenuPlace> | undefined;

  function positionGearMenu() {
    const button = byId('gear');
    place = gearMenuPlace(button.getBoundingClientRect(), innerWidth, innerHeight);
    redraw();
  }
  function closeGearMenu() {
    place = undefined;
    redraw();
  }
  // Wraps an entry's work so that the menu closes first. The log entry is not wrapped and leaves
  // the menu open.
  const closing = (work: () => void) => () => {
    closeGearMenu();
    work();
  };

  // The button may have moved, so an open menu is placed again; a closed one stays closed.
  addEventListener('resize', () => place && positionGearMenu());
  addEventListener('keydown', ({ key }) => key === 'Escape' && place && closeGearMenu());

  const entry = (label: string, work: () => void) =>
    html`<button type="button" @click=${work}>${label}</button>`;

  const menu = ({ left, top, width, maxHeight }: ReturnType<typeof gearMenuPlace>) => html`
    <div class="gear-backdrop" @click=${closeGearMenu}></div>
    <nav
      class="gear-menu" aria-label="Menu"
      style="left: ${left}px; top: ${top}px; width: ${width}px; max-height: ${maxHeight}px"
    >
      <h2>Poradniki</h2>
      ${entry(
        '🚀 Pierwsze kroki',
        closing(() => actions.showFirstSteps().catch(console.warn)),
      )}
      ${GUIDES.map(({ label, address }) => html`<a href=${address}>${label}</a>`)}
      <h2>Monitory</h2>
      ${entry('📺 Przenieś ekran TV na projektor', closing(actions.moveTvToProjector))}
      <h2>Aplikacja</h2>
      ${entry(
        '✉️ Kontakt i błędy',
        closing(() => showModal('contact')),
      )}
      ${entry('🧾 Pokaż log programu', revealLog)}
    </nav>`;

  return () => html`
    <button
      type="button" id="gear" class="button" title="Poradniki, monitory i pomoc"
      aria-label="Menu" aria-expanded=${place !== undefined}
      @click=${() => (place ? closeGearMenu() : positionGearMenu())}
    >⚙️</button>
    ${place ? menu(place) : nothing}`;
}
