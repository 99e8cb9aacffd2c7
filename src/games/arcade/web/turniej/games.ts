import type { Duel } from '../../common/duels/duel.ts';
import { blocksDuel } from '../../common/duels/klocki.ts';
import { paddleDuel } from '../../common/duels/paletki.ts';
import { skiDuel } from '../../common/duels/skoki.ts';
import { type ShipsLayout, shipsDuel } from '../../common/duels/statki.ts';
import { snakeDuel } from '../../common/duels/waz.ts';
import { Effects } from '../../common/kit/effects.ts';
import type { Speaker } from '../../common/kit/sounds.ts';
import type { TeamPads, Teams } from '../../common/tournament/teams.ts';
import { paintSkiDuel } from '../games/skoki/pictures.ts';
import type { Ctx } from '../kit/paint.ts';
import { paintEffects } from '../kit/paint-effects.ts';
import { paintBlocksDuel, paintPaddleDuel, paintShipsDuel, paintSnakeDuel } from './duel-pictures.ts';

/** Gra jednej rundy; ekran nie odróżnia tej z płótna od tej z ramki. */
export interface TourGame {
  readonly shaking?: number;
  readonly coversCanvas?: boolean;
  update(dt: number, pads: TeamPads): void;
  /** Wciśnięcie, które nie powinno czekać na następną klatkę. */
  pushInput?(pads: TeamPads): void;
  draw(ctx: Ctx): void;
  preview(): void;
  done(): boolean;
  scores(): Teams<number>;
  alive?(): Teams<boolean> | undefined;
  bot?(dt: number): TeamPads | undefined;
  destroy?(): void;
}

function tourGame<State>(duel: Duel<State>, paint: (ctx: Ctx, state: State) => void, sfx: Speaker): TourGame {
  const stage = { chance: Math.random, sfx, fx: new Effects() };
  const state = duel.reset(stage);
  return {
    get shaking() {
      return stage.fx.shaking;
    },
    update(dt, pads) {
      stage.fx.age(dt);
      duel.update(state, dt, pads, stage);
    },
    draw(ctx) {
      paint(ctx, state);
      paintEffects(ctx, stage.fx);
    },
    preview: () => duel.pose(state, stage),
    done: () => duel.done(state),
    scores: () => duel.scores(state),
    alive: () => duel.alive?.(state),
    bot: (dt) => duel.bot?.(state, dt, stage),
  };
}

type Create = (sfx: Speaker, options: ShipsLayout) => TourGame;

const createWaz: Create = (sfx) => tourGame(snakeDuel, paintSnakeDuel, sfx);
const createKlocki: Create = (sfx) => tourGame(blocksDuel, paintBlocksDuel, sfx);
const createStatki: Create = (sfx, layout) => tourGame(shipsDuel(layout), paintShipsDuel, sfx);
const createPaletki: Create = (sfx) => tourGame(paddleDuel, paintPaddleDuel, sfx);
const createSkoki: Create = (sfx, options) => tourGame(skiDuel(options), paintSkiDuel, sfx);

const TurniejGames: Record<string, Create> = {
  waz: createWaz,
  klocki: createKlocki,
  statki: createStatki,
  paletki: createPaletki,
  skoki: createSkoki,
};

/** Dla rund bez własnej strony. Pokaz podaje głośnik, który milczy. */
export const canvasGame = (id: string, sfx: Speaker, options: ShipsLayout): TourGame =>
  (TurniejGames[id] ?? createWaz)(sfx, options);
