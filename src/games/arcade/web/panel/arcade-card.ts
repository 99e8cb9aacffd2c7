import { html, render } from 'lit';
import type { Connection } from '../../../../ui/web/connection.ts';
import { byId } from '../../../../ui/web/dom.ts';
import './arcade-card.css';
import { setupRetroClassic } from './classic.ts';
import { setupRetroTurniej } from './turniej.ts';

/** Adresy, które otwierają panel na telefonie od razu na automacie. */
export const opensArcadeCard = (hash: string): boolean => /^#setup-retro(-turniej|-classic)?$/.test(hash);

const innerCard = (id: string, label: string) => html`
  <details id=${id} class="fold" ?open=${location.hash === `#${id}`}>
    <summary>${label}</summary>
    <div id="${id}-body"></div>
  </details>`;

export function mountArcadeCard(card: HTMLElement, connection: Connection): void {
  render(
    html`<div id="setup-retro">
      ${innerCard('setup-retro-turniej', '🏆 Turniej')}
      ${innerCard('setup-retro-classic', '🎮 Klasyczny Zazov Uvozi')}
    </div>`,
    card,
  );
  setupRetroTurniej(byId('setup-retro-turniej-body'), connection);
  setupRetroClassic(byId('setup-retro-classic-body'), connection);
}
