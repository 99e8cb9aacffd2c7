/*
 * Runs a game of battleships in which two teams take turns shooting at each other's hidden fleet.
 * A shot is recorded at once, then a pulse blocks aiming while the shell flies and the result is
 * shown; when it runs out, the turn passes or the game ends. The bot keeps its chosen cell in
 * `aim` between frames and steers the same cursor through pads.
 */
import { pick } from '../../../../core/common/chance.ts';
import { clamp } from '../../../../core/common/numbers.ts';
import type { ShipsPack } from '../../../../ui/common/ships-board.ts';
import { H, type Point, times, W } from '../kit/field.ts';
import type { Stage } from '../kit/game.ts';
import { cellCentre, type GridPlace, keyTowards, stepFrom, WAYS } from '../kit/grid.ts';
import {
  across,
  downward,
  firstHeld,
  RELEASED,
  type RetroPadState,
  rising,
  type Tapper,
  tapper,
} from '../kit/pads.ts';
import {
  CAPITALS_OF,
  otherTeam,
  perTeam,
  TEAMS,
  type Team,
  type TeamPads,
  type Teams,
} from '../tournament/teams.ts';
import type { Duel } from './duel.ts';
import { cellKey, cellsFromQuizShips, FLEET, randomFleetSpec, randomPlaceShips, SHIP_N } from './fleets.ts';

export const MAX_SHOTS = 10;
const DISPLAY_SECONDS = 1.15;
/** Tyle leci pocisk. */
const IMPACT_AFTER = 0.18;
const BOARD = 560;
const GAP = 96;

export interface ShipsLayout extends Partial<Teams<ShipsPack>> {
  boardSize?: number;
  /** Floty losowe, takie same dla obu drużyn. */
  auto?: boolean;
  first?: Team;
}

/** `x` i `y` to celownik. */
export interface ShipsSide extends Point {
  /** Własna flota. */
  ships: Set<string>;
  /** Strzały we flotę rywala. */
  shots: Map<string, 'hit' | 'miss'>;
  fired: number;
  score: number;
  place: GridPlace;
}

export interface ShipsDuel extends Teams<ShipsSide> {
  n: number;
  turn: Team;
  /** Chwila po strzale, w której nikt nie celuje. */
  pulse?: { hit: boolean; ttl: number };
  finished: boolean;
  before: TeamPads;
  aim?: Point & { wait: number };
  tap: Tapper;
}

/**
 * Lists cells row by row: for n = 10, index 23 gives x 3, y 2.
 */
export const allCells = (n: number): Point[] => times(n * n, (at) => ({ x: at % n, y: Math.floor(at / n) }));

/**
 * The score can be compared with the number of ship cells because `tryFire` refuses a cell already
 * shot at, so each hit counts once.
 */
const fleetLeft = (game: ShipsDuel, team: Team) => game[team].score < game[otherTeam(team)].ships.size;
const canGoOn = (game: ShipsDuel, team: Team) => game[team].fired < MAX_SHOTS && fleetLeft(game, team);

function tryFire(game: ShipsDuel, { sfx, fx }: Stage) {
  const side = game[game.turn];
  const key = cellKey(side);
  // Checked before anything changes: a repeated cell costs neither a shot nor the turn.
  if (side.fired >= MAX_SHOTS || side.shots.has(key)) return;
  const hit = game[otherTeam(game.turn)].ships.has(key);
  side.shots.set(key, hit ? 'hit' : 'miss');
  side.fired++;
  if (hit) side.score++;
  game.pulse = { hit, ttl: DISPLAY_SECONDS };
  sfx.play('laser');
  fx.ring(cellCentre(side.place, side), '#ffffff');
}

function move(game: ShipsDuel, pressed: RetroPadState, stage: Stage) {
  const side = game[game.turn];
  if (firstHeld(pressed)) stage.sfx.play('move');
  side.x = clamp(side.x + across(pressed), 0, game.n - 1);
  side.y = clamp(side.y + downward(pressed), 0, game.n - 1);
  // Firing comes after the cursor has moved, so a direction and fire pressed in the same frame
  // shoot at the new cell.
  if (pressed.fire) tryFire(game, stage);
}

function impact(side: ShipsSide, hit: boolean, { sfx, fx }: Stage) {
  sfx.play(hit ? 'explode' : 'wall');
  fx.burst(cellCentre(side.place, side), hit ? '#f1c40f' : '#9fd8ff', hit ? 48 : 14, hit ? 520 : 180, 9);
  if (hit) fx.shake(0.4);
}

function nextTurn(game: ShipsDuel) {
  // The rival is asked first, so a hit earns no extra shot. If blue has fired 10 and red 9, red
  // goes on; when neither can, `next` is undefined, the turn stays put and the game finishes.
  const next = [otherTeam(game.turn), game.turn].find((team) => canGoOn(game, team));
  game.pulse = undefined;
  game.turn = next ?? game.turn;
  game.finished = !next;
}

function update(game: ShipsDuel, dt: number, pads: TeamPads, stage: Stage) {
  if (game.finished) return;
  const { pulse, turn } = game;
  const pressed = rising(pads[turn], game.before[turn]);
  // Saved before the pulse branch returns, so a button held down through the pulse is not taken
  // for a new press afterwards.
  game.before = pads;
  if (pulse) {
    // The time left falls from 1.15 and the shell lands when it passes 0.97. Testing before and
    // after the subtraction catches that crossing once, whatever the frame length.
    const flying = () => pulse.ttl > DISPLAY_SECONDS - IMPACT_AFTER;
    const wasFlying = flying();
    pulse.ttl -= dt;
    // Must come before `nextTurn`: in a very long frame both happen, and the impact still belongs
    // to the team that fired.
    if (wasFlying && !flying()) impact(game[turn], pulse.hit, stage);
    if (pulse.ttl <= 0) nextTurn(game);
    return;
  }
  move(game, pressed, stage);
  const spent = TEAMS.every((team) => game[team].fired >= MAX_SHOTS);
  // A shot fired in this frame holds the ending back, so its result is shown first. After that,
  // one sunk fleet or both teams out of shots is enough.
  game.finished = !game.pulse && (spent || TEAMS.some((team) => !fleetLeft(game, team)));
}

function shipsBot(game: ShipsDuel, dt: number, { chance }: Stage): TeamPads {
  if (game.finished || game.pulse) {
    game.aim = undefined;
    return perTeam(() => RELEASED);
  }
  const side = game[game.turn];
  if (!game.aim) {
    const unshot = allCells(game.n).filter((cell) => !side.shots.has(cellKey(cell)));
    // Cells beside an earlier hit are preferred, since a ship may continue there. Only the bot's
    // own shots are consulted, not the rival's fleet.
    const near = unshot.filter((cell) =>
      WAYS.some((way) => side.shots.get(cellKey(stepFrom(cell, way))) === 'hit'),
    );
    // The target is kept until a shot starts a pulse; picking anew each frame would send the
    // cursor wandering. The half second passes before any key is pressed.
    game.aim = { ...pick(near.length > 0 ? near : unshot, chance), wait: 0.5 };
  }
  game.aim.wait -= dt;
  const pad = game.tap(dt, game.aim.wait > 0 ? undefined : keyTowards(side, game.aim));
  return perTeam((team) => (team === game.turn ? pad : RELEASED));
}

export function shipsBanner(game: ShipsDuel): string {
  const who = CAPITALS_OF[game.turn];
  // Tested before `finished`; the turn changes only when the pulse ends, so `who` still names the
  // team that fired.
  if (game.pulse) return game.pulse.hit ? `${who} TRAFILI!` : `${who} — PUDŁO`;
  if (game.finished) return 'KONIEC TUR';
  return `STRZELAJĄ ${who}  ·  tura ${game[game.turn].fired + 1}/${MAX_SHOTS}`;
}

export const shipsDuel = (layout: ShipsLayout): Duel<ShipsDuel> => ({
  reset({ chance }) {
    const { boardSize: n = SHIP_N, auto, first = 'blue' } = layout;
    // Drawn once, outside `perTeam`, so both teams get the same set of ships while each placement
    // is drawn separately.
    const spec = auto ? randomFleetSpec(chance) : FLEET;
    const sides = perTeam((team, side): ShipsSide => {
      // A missing layout, or one that yields no cells, falls back to a random placement below.
      const saved = !auto && layout[team] ? cellsFromQuizShips(layout[team]) : undefined;
      return {
        ships: saved?.size ? saved : new Set(randomPlaceShips(n, spec, chance).map(cellKey)),
        shots: new Map(),
        fired: 0,
        score: 0,
        x: Math.min(4, n - 1),
        y: Math.min(4, n - 1),
        place: { x: (W - GAP) / 2 - BOARD + side * (BOARD + GAP), y: (H - BOARD) / 2 + 50, cell: BOARD / n },
      };
    });
    return { ...sides, n, turn: first, finished: false, before: perTeam(() => RELEASED), tap: tapper(0.2) };
  },

  /** Trafienia są zmyślone: zapowiedź nie może zdradzić prawdziwej floty. */
  pose({ n, blue }, { chance }) {
    // Every third cell of an invented fleet is marked as hit: indexes 0, 3, 6 and so on. `fired`
    // and `score` stay untouched.
    for (const [index, cell] of randomPlaceShips(n, FLEET, chance).entries()) {
      if (index % 3 === 0) blue.shots.set(cellKey(cell), 'hit');
    }
  },

  update,
  done: ({ finished }) => finished,
  scores: (game) => perTeam((team) => game[team].score),
  bot: shipsBot,
});
