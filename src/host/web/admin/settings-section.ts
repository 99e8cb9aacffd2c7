/*
 * Draws the section used before the game: QR codes, team battle, pictures on phones and the button
 * that leads to the game. It keeps no state of its own: what it shows comes from the Panel, and
 * clicks go out through Commands. The team names are the exception, as they live in their input
 * fields until the activation button reads them. When another section is open this one is hidden,
 * not removed, so those fields keep their text.
 */
import { html, nothing } from 'lit';
import { countedPlayers } from '../../../core/common/polish.ts';
import { byId, selectAll } from '../../../ui/web/dom.ts';
import { settles } from '../../../ui/web/settles.ts';
import type { Commands } from './commands.ts';
import type { Panel } from './panel.ts';
import { teamName } from './ranking.ts';

/**
 * Reads the field at the moment of the click, because typed text is not copied into the panel on
 * the way.
 */
const typed = (id: string) => byId<HTMLInputElement>(id).value;

/** Telefon odświeżony w środku gry też zaczyna od ustawień, a START brzmi tam jak gra od nowa. */
function whereItStands({ currentGameState: state }: Panel) {
  // The index counts from 0 and -1 stands for no question, so index 4 of 12 reads „pytanie 5 z
  // 12”. Nothing is added to the button between questions or before the first state arrives.
  const place = state?.activeQuestionIndex ?? -1;
  return place < 0
    ? nothing
    : html`<small>Gra trwa: pytanie ${place + 1} z ${state?.questions?.length}</small>`;
}

/** To, co ustawia się przed grą. */
export const settingsSection = (panel: Panel, commands: Commands) => html`
  <main id="admin-section" ?hidden=${panel.section !== 'admin'}>
    <button type="button" class="button guide" @click=${() => commands.change({ guideOpen: true })}>📖 PORADNIK ADMINA</button>
    <section class="card codes">
      <h2>📺 Kody QR na TV</h2>
      <div id="tvqr-box"></div>
    </section>
    ${teamBattle(panel, commands)}
    <section class="card">
      <h2>📱 Pokaż QR admin na telefonach</h2>
      <button
        type="button" id="show-qr-phones-btn" class="button ${panel.currentGameState?.showQROnPhones ? 'on' : ''}" ${settles(panel.currentGameState?.showQROnPhones)}
        @click=${() => commands.send('admin_toggle_show_qr_on_phones', !panel.currentGameState?.showQROnPhones)}
      >${panel.currentGameState?.showQROnPhones ? '📱 QR na telefonach (włączone)' : '📱 Pokaż QR code na telefonach'}</button>
    </section>
    <section class="card">
      <h2>🖼️ Obrazki na telefonach</h2>
      <div class="pictures">
        <p id="pictures-label">Wyślij obrazki pytań na telefony:</p>
        <div class="switch" role="group" aria-labelledby="pictures-label">
          ${[true, false].map(
            (on) => html`
              <button
                type="button" class="button"
                aria-pressed=${on === panel.imagesOnPhonesEnabled} @click=${() => commands.setImagesOnPhones(on)}
              >${on ? 'TAK' : 'NIE'}</button>`,
          )}
        </div>
      </div>
    </section>
    <div class="commands">
      <button type="button" class="button main" @click=${commands.goToRozgrywka}>
        <span>▶️ START – przejdź do rozgrywki${whereItStands(panel)}</span>
      </button>
    </div>
  </main>`;

/**
 * Before activation the fields offer ready default names, while the player counts are left out
 * until the state has both the mode switched on and the teams.
 */
function teamBattle({ currentGameState: state }: Panel, { activateTeamMode }: Commands) {
  // Zmienia się tylko z nowymi nazwami z serwera, więc wpisane zostają do włączenia.
  const names = state?.teamBattleMode ? state.teams : undefined;
  // lit writes .value only when the bound value differs from the one it bound last, whatever the
  // field holds now. With the mode off the binding is the same default on every redraw, so typing
  // survives. Once the server confirms a name such as „Goście”, the binding changes and the field
  // takes it over.
  return html`
  <section class="card teams">
    <h2>⚔️ Team Battle – ustawienia drużyn</h2>
    <label class="field">Nazwa Drużyny A: <input id="team-a-name" .value=${names?.A.name || 'Team Panny Młodej'} @focus=${selectAll} placeholder="Drużyna A" maxlength="60"></label>
    <label class="field">Nazwa Drużyny B: <input id="team-b-name" .value=${names?.B.name || 'Team Pana Młodego'} @focus=${selectAll} placeholder="Drużyna B" maxlength="60"></label>
    <button type="button" class="button" @click=${() => activateTeamMode(typed('team-a-name'), typed('team-b-name'))}>AKTYWUJ TRYB DRUŻYNOWY</button>
    ${
      state?.teamBattleMode && state.teams
        ? html`
          <div id="admin-team-counts">
            <h3>👥 Liczba graczy w drużynach</h3>
            <p><b>${teamName(state.teams, 'A')}</b>: ${countedPlayers(state.teams.A?.playerCount ?? 0)}</p>
            <p><b>${teamName(state.teams, 'B')}</b>: ${countedPlayers(state.teams.B?.playerCount ?? 0)}</p>
          </div>`
        : nothing
    }
  </section>`;
}
