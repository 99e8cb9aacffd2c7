/*
 * Fits the shared snake board into the arcade frame, passing it the held pads and copying its
 * scores out.
 */
import { H, W } from '../kit/field.ts';
import { type RetroGameOptions, setScores } from '../kit/game.ts';
import type { GridPlace } from '../kit/grid.ts';
import { advanceSnakes, COLS, newSnakeBoard, ROWS, type SnakeBoard } from './snakes.ts';

export interface Waz {
  board: SnakeBoard;
  overFor: number;
}

const CELL = 40;
/**
 * Centres the board on the field, then moves it 36 pixels down.
 */
export const PLACE: GridPlace = { x: (W - COLS * CELL) / 2, y: (H - ROWS * CELL) / 2 + 36, cell: CELL };

export const waz: RetroGameOptions<Waz> = {
  id: 'waz',
  reset(api) {
    api.versus = api.two;
    return { board: newSnakeBoard('arcade', api.two, api), overFor: 0 };
  },

  update(game, dt, { held }, api) {
    const { snakes } = game.board;
    // With two players the survivor plays on; the closing wait of 1.1 s starts once no snake is
    // alive.
    if (snakes.some(({ alive }) => alive)) advanceSnakes(game.board, dt, held, api, PLACE);
    else game.overFor += dt;
    setScores(
      api,
      snakes.map(({ score }) => score),
    );
    if (game.overFor > 1.1) api.end();
  },

  idleHud: ({ two }) =>
    two
      ? 'Wąż · 2 graczy · dwa pady, jedna plansza · 1 pkt za jabłko'
      : 'Wąż · strzałki albo pad · 1 pkt za jabłko',
  // Two players see, for example, G1 3, G2 5 and the pad label; an empty label becomes the word
  // pad.
  hud: (_, { two, score, theirs, padLabel }) =>
    [...(two ? [`G1 ${score}`, `G2 ${theirs}`] : [`Wynik ${score}`]), padLabel || 'pad'].join('  ·  '),
};
