/*
 * Runs two block wells side by side under the tournament's duel rules. On each update the living
 * wells are steered first, then a shared timer lowers those whose team isn't holding down. A team
 * that holds down falls by its own well's timer instead, so the two never add up.
 */
import { COLS, dropOnce, newWell, PIECES, ROWS, steerPiece, type Well } from '../games/wells.ts';
import { H, times, W } from '../kit/field.ts';
import type { Stage } from '../kit/game.ts';
import type { RetroPadState } from '../kit/pads.ts';
import { perTeam, TEAMS, type Teams } from '../tournament/teams.ts';
import type { Duel } from './duel.ts';
import { type WellBot, wellBot } from './well-bot.ts';

export interface BlocksDuel {
  wells: Teams<Well>;
  /** Czas zebrany na następny rząd; wspólny, żeby obie drużyny miały to samo tempo. */
  gravity: number;
  time: number;
  bots: Teams<WellBot>;
}

const CELL = 44;
const GAP = 72;
const SOFT_DROP = 0.055;

/**
 * The pace grows with time: 0.42 s per row at the start, 0.27 s after a minute, and the floor of
 * 0.12 s from 120 s on.
 */
const gravityInterval = (time: number) => Math.max(0.12, 0.42 - 0.0025 * time);

function tick(well: Well, dt: number, pad: RetroPadState, stage: Stage) {
  steerPiece(well, dt, pad, stage);
  if (!pad.down) return;
  // A long step may cover several rows, and the remainder stays in well.drop for the next one. The
  // loop stops as soon as the well dies.
  for (well.drop += dt; well.alive && well.drop >= SOFT_DROP; well.drop -= SOFT_DROP) dropOnce(well, stage);
  well.fy = well.drop / SOFT_DROP;
}

export const blocksDuel: Duel<BlocksDuel> = {
  reset(stage) {
    const width = COLS * CELL;
    const y = (H - ROWS * CELL) / 2 + 24;
    // side is 0 or 1, which leaves GAP between the wells and centres the pair across W.
    const wells = perTeam((_, side) =>
      newWell({ x: (W - GAP) / 2 - width + side * (width + GAP), y, cell: CELL }, stage),
    );
    return { wells, gravity: 0, time: 0, bots: perTeam((team) => wellBot(wells[team])) };
  },

  pose({ wells }, { chance }) {
    const rubble = () => times(COLS, (x) => (chance() < 0.55 ? PIECES[x % PIECES.length]?.c : undefined));
    // Replaces the bottom four rows, so the grid keeps its height.
    for (const team of TEAMS) wells[team].grid.splice(-4, 4, ...times(4, rubble));
  },

  update(game, dt, pads, stage) {
    for (const team of TEAMS) if (game.wells[team].alive) tick(game.wells[team], dt, pads[team], stage);
    game.time += dt;
    const interval = gravityInterval(game.time);
    const falling = TEAMS.filter((team) => !pads[team].down).map((team) => game.wells[team]);
    for (game.gravity += dt; game.gravity >= interval; game.gravity -= interval) {
      // alive is checked again on each pass, because an earlier drop in this same loop may have
      // ended the well.
      for (const well of falling) if (well.alive) dropOnce(well, stage);
    }
    for (const well of falling) well.fy = game.gravity / interval;
  },

  done: ({ wells }) => !wells.blue.alive && !wells.red.alive,
  scores: ({ wells }) => perTeam((team) => wells[team].score),
  alive: ({ wells }) => perTeam((team) => wells[team].alive),
  bot: ({ bots }, dt) => perTeam((team) => bots[team](dt)),
};
