/*
 * Shows the state of the buzzers in the host panel: who pressed first, the QR code for joining,
 * and a short tint of the whole page at a press. The status and the code are drawn from state,
 * while the tint is added to the page outside the rendered template.
 */
import { html, nothing, type TemplateResult } from 'lit';
import type { Connection } from '../../../../ui/web/connection.ts';
import { button } from './controls.ts';
import type { Remote } from './remote.ts';

export function buzzerStatus({ state: { server }, send }: Remote): TemplateResult {
  // The recorded team counts only while the button is marked as used this round.
  const team = server.buttonUsedThisRound ? server.buttonPressedBy : null;
  const waiting = server.active
    ? 'Gotowe — czekamy na naciśnięcie'
    : 'Przyciski ruszą, gdy Party będzie na TV';
  return html`
    <div class="buzz ${team ?? ''}">
      <p role="status">
        ${team ? html`🔔 Pierwszy nacisnął: <b>${server.teams[team].name.toLocaleUpperCase('pl')}</b>` : waiting}
      </p>
      ${button('🔄 Reset przycisków', () => send('party_reset_buttons'), { look: 'slim' })}
    </div>`;
}

export const buzzerCode = ({ state: { qr } }: Remote): TemplateResult => html`
  <div class="code">
    ${qr?.qrCode ? html`<img src=${qr.qrCode} alt="Kod QR przycisków" width="180">` : nothing}
    <p class="small">${qr?.url ?? '—'}</p>
  </div>`;

/** Kto był pierwszy, widać kątem oka. */
export function tintOnBuzz(connection: Connection): void {
  connection.on('party_button_flash', ({ team }) => {
    const tint = Object.assign(document.createElement('div'), { className: `tint ${team}` });
    document.body.append(tint);
    // Every flash removes its own element, so two close together do not cut each other short.
    setTimeout(() => tint.remove(), 1500);
  });
}
