/*
 * Draws the top bar with the way back to settings, the off-TV note, the connection status and the
 * player count, followed by the banners. What appears depends on the panel passed in. Closing the
 * tunnel banner sets `tunnelError` to null through `change`, and the redraw that follows leaves it
 * out.
 */
import { html, nothing } from 'lit';
import { countedPlayers } from '../../../core/common/polish.ts';
import type { Commands } from './commands.ts';
import { isOffTv, type Panel } from './panel.ts';
import { teamName } from './ranking.ts';

/**
 * Text of exactly `longest` characters stays whole. Longer text becomes slightly shorter than the
 * limit: for 800, the first 797 characters and one ellipsis, 798 in total.
 */
export const cut = (text: string, longest: number): string =>
  text.length > longest ? `${text.slice(0, longest - 3)}…` : text;

export const tunnelMessage = ({ message }: { message?: string }): string => message || 'Błąd tunelu.';

/**
 * A new panel starts with the link at 'first', which is shown without the alarm style. The
 * disconnect banner reacts to 'lost' alone, so it does not appear while the first connection is
 * still awaited.
 */
function status({ link, currentGameState: state }: Panel) {
  if (link === 'first') return html`<span id="connection-status">🔴 Rozłączony</span>`;
  if (link === 'lost') return html`<span id="connection-status" class="alarm">🔴 Offline</span>`;
  const teams =
    state?.teamBattleMode && state.teams
      ? ` | ⚔️ ${teamName(state.teams, 'A')} vs ${teamName(state.teams, 'B')}`
      : '';
  return html`<span id="connection-status" class="ok">🟢 Online${teams}</span>`;
}

const reload = (event: Event) => {
  // The link has an empty `href`, which the browser would follow by itself; that is cancelled so
  // that only the explicit reload runs.
  event.preventDefault();
  location.reload();
};

/** Banery są częścią nagłówka, więc stoją tuż pod nim także wtedy, gdy się schował. */
export const header = (panel: Panel, { goToAdmin, change }: Commands) => html`
  <header id="admin-header" class="top">
    ${
      panel.section === 'rozgrywka'
        ? html`<button type="button" class="button quiet" title="Powrót do ustawień" @click=${goToAdmin}>← Ustawienia</button>`
        : nothing
    }
    <b class="own-window">🎮 PANEL ADMINA</b>
    ${isOffTv(panel) ? html`<span id="off-tv" role="status">Quizu nie ma teraz na TV</span>` : nothing}
    <p class="push small">${status(panel)}<span id="users-count">👥 ${countedPlayers(panel.usersCount)}</span></p>
    <p id="disconnect-banner" class="banner" role="alert" ?hidden=${panel.link !== 'lost'}>
      ⚠️ Utracono połączenie – przyciski mogą nie działać. <a href="" @click=${reload}>Odśwież stronę</a>, aby kontynuować.
    </p>
    ${
      panel.tunnelError
        ? html`
          <section id="tunnel-error-banner" class="banner" role="alert">
            <h2>❌ Błąd tunelu</h2>
            <pre>${cut(tunnelMessage(panel.tunnelError), 800)}</pre>
            <p class="small">${panel.tunnelError.logPath ? `Log: ${panel.tunnelError.logPath}` : ''}</p>
            <button type="button" class="button" @click=${() => change({ tunnelError: null })}>Zamknij</button>
          </section>`
        : nothing
    }
  </header>`;
