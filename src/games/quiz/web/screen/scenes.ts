import { backgroundOverlay } from '../../../../stage/web/background/tv-background.ts';
import { partyFamiliadaScene } from '../../../party-quiz/web/tv/familiada-board.ts';
import { partyFastListScene } from '../../../party-quiz/web/tv/fast-list-board.ts';
import { partyFinalScene } from '../../../party-quiz/web/tv/final.ts';
import { partyIntroScene } from '../../../party-quiz/web/tv/intro.ts';
import { partyOverlay } from '../../../party-quiz/web/tv/overlay.ts';
import { partyShipsScene } from '../../../party-quiz/web/tv/ships-board.ts';
import { hncScene } from '../../../photo-voting/web/hnc/quiz-scene.ts';
import { wyborczyScene } from '../../../photo-voting/web/wyborczy/quiz-scene.ts';
import { questionScene } from './question/scene.ts';
import { leaderboardScene } from './results/leaderboard.ts';
import { podiumScene } from './results/podium.ts';
import { thanksScene } from './results/thanks.ts';
import type { Overlay, Scene } from './scene.ts';
import { introScene } from './waiting/intro.ts';
import { playersQrScene } from './waiting/players-qr.ts';
import { zarazScene } from './waiting/zaraz.ts';

/** Pierwsza pasująca wygrywa; gdy nie pasuje żadna, zostaje sama sala. */
export const scenes: readonly Scene[] = [
  partyFinalScene,
  partyIntroScene,
  zarazScene,
  playersQrScene,
  introScene,
  leaderboardScene,
  thanksScene,
  podiumScene,
  hncScene,
  wyborczyScene,
  partyFamiliadaScene,
  partyFastListScene,
  partyShipsScene,
  questionScene,
];

/** Od spodu do góry. */
export const overlays: readonly Overlay[] = [backgroundOverlay, partyOverlay];
