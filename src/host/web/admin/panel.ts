import type { PhoneQrCodesPayload, TunnelErrorPayload } from '../../../core/common/joining.ts';
import type { ScreenMode } from '../../../core/common/views.ts';
import type { UpdateStatePayload } from '../../../games/quiz/common/state.ts';
import { loadedQuiz, type QuizList } from './quiz-list.ts';
import { noRanking, type Ranking } from './ranking.ts';

export type GameState = Readonly<Partial<UpdateStatePayload>>;
export type Section = 'admin' | 'rozgrywka';

/** Wszystko, z czego rysuje się panel. Stan gry należy do serwera, tu jest tylko ostatnia wiadomość. */
export interface Panel {
  section: Section;
  link: 'first' | 'online' | 'lost';
  usersCount: number;
  currentGameState: GameState | null;
  /** Brak, dopóki serwer nic nie powiedział. */
  onTv?: ScreenMode;

  files: readonly string[] | null;
  chosenFile: string;
  quizError: string;
  quiz: QuizList;
  /** Quiz, który serwer zgubił, bo ruszył od nowa. */
  lostQuiz: QuizList | null;
  ranking: Ranking;

  questionControlOpen: boolean;
  inlineRankingOpen: boolean;
  podiumOpen: boolean;
  guideOpen: boolean;

  introMusicActive: boolean;
  imagesOnPhonesEnabled: boolean;
  phoneCodes: PhoneQrCodesPayload | null;
  tunnelError: TunnelErrorPayload | null;
}

export const newPanel = (section: Section): Panel => ({
  section,
  link: 'first',
  usersCount: 0,
  currentGameState: null,
  files: null,
  chosenFile: '',
  quizError: '',
  quiz: loadedQuiz('', []),
  lostQuiz: null,
  ranking: noRanking,
  questionControlOpen: false,
  inlineRankingOpen: false,
  podiumOpen: false,
  guideOpen: false,
  introMusicActive: false,
  imagesOnPhonesEnabled: true,
  phoneCodes: null,
  tunnelError: null,
});
