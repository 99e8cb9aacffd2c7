/*
 * Draws the ships question on the TV: the sea with shots and hulls, both teams' hits and points,
 * whose turn it is and how many ships are sunk. Most data comes from the kept party round, but the
 * aim arrives through its own event and lives in this module. Each aim update asks for a redraw,
 * and leaving the scene clears the aim.
 */
import './ships-board.css';
import { html, nothing } from 'lit';
import { plural } from '../../../../core/common/polish.ts';
import { cellKey, shipAt } from '../../../../ui/common/ships-board.ts';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import { isQuestionScene } from '../../../quiz/common/state.ts';
import type { Scene, TvState } from '../../../quiz/web/screen/scene.ts';
import { fleetLegend, type SeaCell, seaBoard, shotCell, sunkShips } from '../../../ships/web/sea/sea.ts';
import {
  newPartyRound,
  type PartyAim,
  type PartyShipsRound,
  type PartyTeam,
  TEAM_MARKS,
} from '../../common/state.ts';
import { hush, partyNow } from './party.ts';

/** Tyle znaków pytania mieści się w dwóch rzędach dużym pismem. */
const TWO_ROWS = 90;

/**
 * Null never equals a row or column number, so no cell looks aimed at.
 */
const NO_AIM: PartyAim = { aimRow: null, aimCol: null };
let partyShipsAim = NO_AIM;

function sea({ boardSize, ships, shots, showAll }: PartyShipsRound) {
  const { aimRow, aimCol } = partyShipsAim;
  function cell(row: number, col: number): SeaCell {
    const key = cellKey(row, col);
    // Both coordinates must match, so an aim with only a row chosen marks no cell.
    const aimed = row === aimRow && col === aimCol;
    const shown = showAll && shipAt(ships, key);
    // A result from shotCell wins over the aim and the ship mark, which are used only when it
    // returns null or undefined. A field not yet shot at has no entry, hence the optional access
    // to shipSize.
    return (
      shotCell(shots[key], shots[key]?.shipSize, '✕') ?? {
        look: aimed ? 'aimed' : '',
        mark: shown ? '■' : '',
      }
    );
  }
  // Until everything is revealed, only sunk ships are outlined, so the hulls don't give away the
  // ones still afloat.
  const hulls = showAll ? ships : sunkShips(ships, shots);
  return seaBoard({ size: boardSize, cell, hulls, aim: { row: aimRow, col: aimCol } });
}

function renderPartyShipsBoard({ activeQuestion }: TvState) {
  const { teams, shipsRound } = partyNow();
  // Without a kept round, a fresh one is made from the active question, so the board can be drawn
  // before the round arrives.
  const round = shipsRound ?? newPartyRound(activeQuestion ?? undefined).ships;
  const { ships, shots, hits, currentTeam } = round;
  // Points are derived from hits here: 3 hits at 10 points each show as +30.
  const card = (team: PartyTeam) => html`
    <article data-party-team=${team}>
      <h2>${TEAM_MARKS[team]} ${teams[team].name}</h2>
      <p><b class="figure">${hits[team]}</b> ${plural(hits[team], 'TRAFIENIE', 'TRAFIENIA', 'TRAFIEŃ')}</p>
      <output class="figure">+${hits[team] * round.pointsPerHit} pkt</output>
    </article>`;
  // A question of 91 characters gets the long class, one of 90 does not, and a missing question
  // counts as empty.
  return html`
    <section class="scene party-ships">
      <h1 class=${(activeQuestion?.question ?? '').length > TWO_ROWS ? 'long' : ''}>${tiedWords(activeQuestion?.question)}</h1>
      <div class="party-sea" style="--n: ${round.boardSize}">${sea(round)}</div>
      <aside>
        <p class="party-turn" data-party-team=${currentTeam}>Teraz strzelają <b>${teams[currentTeam].name}</b></p>
        ${card('blue')}${card('red')}
        <p class="muted">Zatopione statki: ${sunkShips(ships, shots).length}/${ships.length}</p>
        ${ships.length > 0 ? fleetLegend(round.ships, round.shots) : nothing}
      </aside>
    </section>`;
}

export const partyShipsScene: Scene = {
  name: 'party-ships',
  start({ connection, redraw }) {
    connection.on('party_ships_aim_update', (aim) => {
      partyShipsAim = aim;
      redraw();
    });
  },
  fits: ({ type, activeQuestion }, { party }) =>
    party && isQuestionScene(type) && activeQuestion?.type === 'SHIPS',
  view: renderPartyShipsBoard,
  enter: (_state, tv) => hush(tv),
  // Without this reset, the next ships board would open with the last aim still marked.
  leave() {
    partyShipsAim = NO_AIM;
  },
};
