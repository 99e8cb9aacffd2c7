/*
 * Draws the host's side of a ships question and connects the aiming pad to the server. Aiming and
 * firing on the pad only send messages; the board, the turn and the hit counts are then drawn from
 * the round in the server's state. The pad is set up once and lives in a single element outside
 * the templates, which the panel places on the page while the question is open. Leaving a round
 * that has shots goes through one shared confirmation.
 */
import { html, nothing } from 'lit';
import { counted, countedShips } from '../../../../core/common/polish.ts';
import { cellKey, shipAt } from '../../../../ui/common/ships-board.ts';
import { TramvelaShipsPadAim } from '../../../ships/web/sea/aiming-pad.ts';
import { type SeaCell, seaBoard } from '../../../ships/web/sea/sea.ts';
import type { LiveQuestion } from '../../common/live-question.ts';
import { newPartyRound, type PartyShipsRound, type PartyTeam, TEAM_MARKS } from '../../common/state.ts';
import { pass, passButton } from './awards.ts';
import { button, hintRow, note, pair } from './controls.ts';
import type { Controls, KindPanel } from './kind-panel.ts';
import type { Remote } from './remote.ts';

/**
 * The three forms serve Polish plurals, as in 1 trafienie, 3 trafienia and 5 trafień.
 */
const hitsText = (hits: number) => counted(hits, 'trafienie', 'trafienia', 'trafień');

/** Jeden pad na całe życie strony: nowy stan nie wyrywa go spod palca. */
const padHost = Object.assign(document.createElement('div'), { className: 'no-swipe' });

/**
 * Meant to run once per page. The callbacks look up the round in state each time they are called,
 * so the same pad serves later rounds without being rebuilt.
 */
export function setupPartyShipsPad({ state, send, connection }: Remote): void {
  const pad = TramvelaShipsPadAim.create({
    host: padHost,
    // Before a round exists the pad is laid out as 8 by 8.
    getSize: () => state.server.shipsRound?.boardSize ?? 8,
    isShot: (row, col) => state.server.shipsRound?.shots[cellKey(row, col)],
    onAim: (aimRow, aimCol) => send('party_ships_aim', { aimRow, aimCol }),
    // Null for both coordinates means that no cell is being aimed at.
    onIdle: () => send('party_ships_aim', { aimRow: null, aimCol: null }),
    onFire: (row, col) => send('party_ships_shot', { row, col }),
  });
  // The pad is not part of a lit template, so a redraw of the panel does not update it and it has
  // to follow state messages by itself.
  connection.on('party_state', pad.refresh);
}

/**
 * The host sees every ship here, whatever showAll says. A shot takes priority over a ship, so a
 * hit part shows the explosion and only parts not yet hit keep the anchor.
 */
function hostBoard({ boardSize, ships, shots }: PartyShipsRound) {
  function cell(row: number, col: number): SeaCell {
    const shot = shots[cellKey(row, col)];
    if (shot) return shot.hit ? { look: 'hit', mark: '💥' } : { look: 'miss', mark: '·' };
    return { mark: shipAt(ships, cellKey(row, col)) ? '⚓' : '' };
  }
  return html`<div class="host-board">${seaBoard({ size: boardSize, cell, hulls: ships })}</div>`;
}

const mayEnd = () => confirm('Zakończyć rundę statków? Punkty są już naliczone za każde trafienie.');

/** Inne pytanie i ta sama bitwa od nowa zabierają strzały z planszy. */
export const mayLeaveShips = ({ state: { server } }: Remote, { awarded }: LiveQuestion): boolean =>
  awarded || Object.keys(server.shipsRound?.shots ?? {}).length === 0 || mayEnd();

export function ships({ remote, live: { q, awarded } }: Controls): KindPanel {
  const { state, send } = remote;
  // Until the server has a round, a fresh one built from the question supplies the size, turn and
  // zero hits, so the panel can be drawn at once.
  const round = state.server.shipsRound ?? newPartyRound(q).ships;
  const { boardSize, currentTeam, hits, pointsPerHit, showAll } = round;
  const named = (team: PartyTeam) => `${TEAM_MARKS[team]} ${state.server.teams[team].name}`;
  const skip = '⏭ Pomiń (anuluj rundę)';
  // With no hits the ordinary pass button is enough. From the first hit on, for example blue 1 and
  // red 0, points have already been given, so skipping asks first.
  const whileOpen = html`
    ${note(html`🚢 Drużyny strzelają na zmianę. Trafienie = <b>+${pointsPerHit} pkt</b> automatycznie dla aktualnej drużyny.
      Kliknij pole na planszy powyżej, żeby oddać strzał.`)}
    ${pair(
      hits.blue + hits.red > 0 ? button(skip, () => mayEnd() && pass(remote)) : passButton(remote, skip),
      button(
        showAll ? '🙈 Ukryj statki' : '⚓ Pokaż statki',
        () => send('party_ships_show', { show: !showAll }),
        { on: showAll },
      ),
    )}`;
  // padHost is the same DOM node on each draw, so lit puts the existing element in place and its
  // listeners stay. Once the question is awarded, the pad and the open-round buttons go away,
  // while the board and the closing button remain.
  return {
    body: html`
      ${awarded ? nothing : html`<section class="aiming" aria-label="Celowanie — przytrzymaj i przesuń, puszczasz = strzał">${padHost}</section>`}
      <p class="turn ${currentTeam}">
        Teraz strzela: <b>${named(currentTeam)}</b>
        ${button('⇄ zmień', () => send('party_ships_switch_team'), { look: 'slim', hint: 'Przełącz turę', off: awarded })}
      </p>
      <p class="small">${named('blue')}: ${hitsText(hits.blue)} • ${named('red')}: ${hitsText(hits.red)}</p>
      ${hostBoard(round)}
      ${hintRow('⚓', `Plansza ${boardSize}×${boardSize} · ${countedShips(round.ships.length)} · ${pointsPerHit} pkt / trafienie`)}
      ${awarded ? nothing : whileOpen}`,
    teams: nothing,
    closing: pair(
      button(
        `🏁 Zakończ statki (blue ${hits.blue} / red ${hits.red})`,
        () => mayEnd() && send('party_ships_end'),
      ),
    ),
  };
}
