import { Router } from 'express';
import type { Frame, Room } from '../../../core/server/room.ts';
import type { Quiz } from '../../quiz/server/quiz.ts';
import { DEMO_VOTE_PAGE } from '../common/wyborczy.ts';
import { createChampionship } from './championship.ts';
import { createRating } from './rating.ts';

/** Głosowania na zdjęcia. Każde ma jedną sesję, wspólną dla pytania w quizie i dla osobnych stron. */
export function createPhotoVoting(frame: Frame, quiz: Quiz): Room {
  const { joining } = frame;
  const championship = createChampionship(frame, quiz);
  const rating = createRating(frame, quiz);
  return {
    // Panel stoi zwykle pod `localhost`, a kod musi prowadzić telefony do laptopa.
    routes: Router().get('/api/wyborczy-demo/qr', async (_req, res) => {
      const url = new URL(DEMO_VOTE_PAGE, joining.localGameUrl()).href;
      res.json({ url, qrCode: await joining.draw(url) });
    }),
    liveContent: () => [championship.liveContent(), rating.liveContent()],
    events(connection) {
      championship.events(connection);
      rating.events(connection);
    },
  };
}
