/*
 * Manages the two teams' ship layouts in the tournament panel. The editors are mounted on the
 * first opening and from then on hold the truth about the fleets; later server states no longer
 * reach them. A text snapshot of the last saved fleets tells whether there is anything to save,
 * and the mark from the server goes along with each save.
 */
import { html, type TemplateResult } from 'lit';
import { NO_FILE } from '../../../../core/common/file-marks.ts';
import type { ShipsPack } from '../../../../ui/common/ships-board.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { byId } from '../../../../ui/web/dom.ts';
import { saveFromPanel } from '../../../../ui/web/panel-save.ts';
import type { RetroTournamentPayload } from '../../common/tournament/record.ts';
import { NAME_OF, perTeam, type Teams } from '../../common/tournament/teams.ts';
import { QuizShipsEditor } from './turniej-ships-editor.ts';

/** Floty drużyn. Raz otwarte edytory mają własną pamięć i zapisuje się to, co w nich widać. */
export function createShipsBox(
  connection: Connection,
  redraw: () => void,
): {
  view(state: RetroTournamentPayload): TemplateResult;
  /** Przed poleceniem turnieju: kto narysował floty, ten chce nimi zagrać, także bez „Zapisz statki”. */
  saveDrawn(): void;
} {
  let open = false;
  let editors: Teams<{ get(): ShipsPack }> | undefined;
  let saved = '';
  let mark = NO_FILE;

  const drawn = () => editors && { blue: editors.blue.get(), red: editors.red.get() };

  function toggle({ shipsBlue, shipsRed, shipsMark }: RetroTournamentPayload) {
    open = !open;
    // Shows the box before the editors are mounted inside it. Later redraws leave the editors
    // alone, because the template has no bindings in their host elements.
    redraw();
    if (editors) return;
    editors = perTeam((team) =>
      QuizShipsEditor.mount(byId(`rt-ships-${team}`), {
        ...(team === 'blue' ? shipsBlue : shipsRed),
        id: `rt-${team}`,
        title: `⚓ ${NAME_OF[team]}`,
      }),
    );
    // The snapshot comes from the editors, not from the server state, so mounting alone does not
    // count as a change even if the editor adjusted the data.
    saved = JSON.stringify(drawn());
    mark = shipsMark;
  }

  async function save() {
    const fleets = drawn();
    if (!fleets) return;
    // Taken before the wait, so ships moved while the save is under way still differ from the
    // snapshot and get saved next time.
    saved = JSON.stringify(fleets);
    const told = { mark, saved: 'Statki zapisane.' };
    // When no new mark comes back, the previous one is kept.
    mark = (await saveFromPanel(connection, 'retro_tournament_ships', fleets, told)) ?? mark;
  }

  function saveDrawn() {
    if (editors && JSON.stringify(drawn()) !== saved) void save();
  }

  function view(state: RetroTournamentPayload) {
    const chosen = state.games.includes('statki');
    // Removing the ships game closes the box, and adding it back does not reopen it; the editors
    // keep their layouts meanwhile.
    open &&= chosen;
    return html`
      <button id="rt-ships-toggle" type="button" class="button" aria-expanded=${open} ?hidden=${!chosen} @click=${() => toggle(state)}>
        Ustawienie Statków
      </button>
      <div id="rt-ships-box" ?hidden=${!open}>
        <p class="muted small">
          Ten sam edytor co w quizie: rozmiar planszy, maszty, obrót. Dwie plansze — niebiescy i czerwoni. Puste = losowe.
        </p>
        <div id="rt-ships-blue"></div>
        <div id="rt-ships-red"></div>
        <button id="rt-ships-save" type="button" class="button" @click=${save}>Zapisz statki</button>
      </div>`;
  }

  return { view, saveDrawn };
}
