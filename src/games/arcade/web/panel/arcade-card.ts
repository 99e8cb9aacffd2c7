/*
 * Draws the arcade card as two foldable parts, the tournament and the single game, and hands each
 * body to its own setup function. The address hash picks the part that starts open: the tournament
 * for its own hash, the classic part for anything else.
 */
import { html, render } from 'lit';
import type { Connection } from '../../../../ui/web/connection.ts';
import { byId } from '../../../../ui/web/dom.ts';
import './arcade-card.css';
import { setupRetroClassic } from './classic.ts';
import { setupRetroTurniej } from './turniej.ts';

/** Adresy, które otwierają panel na telefonie od razu na automacie. */
export const opensArcadeCard = (hash: string): boolean => /^#setup-retro(-turniej|-classic)?$/.test(hash);

/** Z jednej nazwy otwarta jest najwyżej jedna część. */
const innerCard = (id: string, label: string, open: boolean) => html`
  <details id=${id} class="fold" name="retro" ?open=${open}>
    <summary>${label}</summary>
    <div id="${id}-body"></div>
  </details>`;

export function mountArcadeCard(card: HTMLElement, connection: Connection): void {
  const tournamentFirst = location.hash === '#setup-retro-turniej';
  render(
    html`<div id="setup-retro">
      ${innerCard('setup-retro-turniej', '🏆 Turniej', tournamentFirst)}
      ${innerCard('setup-retro-classic', '🎮 Klasyczny Zazov Uvozi', !tournamentFirst)}
    </div>`,
    card,
  );
  // The bodies exist only after the render above, so both lookups have to follow it.
  setupRetroTurniej(byId('setup-retro-turniej-body'), connection);
  setupRetroClassic(byId('setup-retro-classic-body'), connection);
}
