import { either, RELEASED, type RetroPadState } from '../../common/kit/pads.ts';
import { SILENCE } from '../../common/kit/sounds.ts';
import type { Round } from '../../common/tournament/rounds.ts';
import { perTeam } from '../../common/tournament/teams.ts';
import { createSurface } from '../kit/surface.ts';
import { gameFrame } from './framed.ts';
import { canvasGame } from './games.ts';
import { HALL } from './hall.ts';

/** Gra, która w instrukcji gra sama ze sobą. */
export interface Demo {
  element: HTMLElement;
  /** Co boty trzymają w tej chwili. */
  pressed: RetroPadState;
  caption: string;
  tickDemo?(dt: number): void;
  stopDemo?(): void;
}

const RESTART_SECONDS = 1.6;

function framedDemo({ id, title, caption }: Round, src: string): Demo {
  const { element, remove } = gameFrame(
    `${src}?demo=1&players=${id === 'skoki' ? 1 : 2}`,
    title,
    (report) => {
      if (report.type !== 'retro-demo') return;
      demo.pressed = either(report.p1, report.p2);
      demo.caption = report.caption || caption;
    },
  );
  const demo: Demo = { element, pressed: RELEASED, caption, stopDemo: remove };
  return demo;
}

function canvasDemo({ id, caption }: Round): Demo {
  const element = document.createElement('canvas');
  const beginFrame = createSurface(element, HALL);
  const newGame = () => canvasGame(id, SILENCE, { boardSize: 8, auto: true });
  let game = newGame();
  let overFor = 0;
  return {
    element,
    caption,
    pressed: RELEASED,
    tickDemo(dt) {
      if (overFor > RESTART_SECONDS) game = newGame();
      overFor = game.done() ? overFor + dt : 0;
      const pads = (!game.done() && game.bot?.(dt)) || perTeam(() => RELEASED);
      game.update(dt, pads);
      this.pressed = either(pads.blue, pads.red);
      game.draw(beginFrame(game.shaking ?? 0));
    },
  };
}

export const startDemo = (round: Round): Demo =>
  round.src ? framedDemo(round, round.src) : canvasDemo(round);
