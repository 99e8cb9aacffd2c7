import type { PhoneQrCodesPayload, TunnelErrorPayload } from '../../../core/common/joining.ts';
import type { ScreenMode } from '../../../core/common/views.ts';
import type { UpdateStatePayload } from '../../../games/quiz/common/state.ts';
import { inPhonePanel } from '../../../ui/web/host-frame.ts';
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
  /** Ostatni stan gry, którą serwer zgubił, bo ruszył od nowa. */
  lostGame: GameState | null;
  ranking: Ranking;

  inlineRankingOpen: boolean;
  podiumClosed: boolean;
  guideOpen: boolean;

  introMusicActive: boolean;
  imagesOnPhonesEnabled: boolean;
  phoneCodes: PhoneQrCodesPayload | null;
  tunnelError: TunnelErrorPayload | null;
}

/** Jak w `wide.css`; w wąskim oknie pasek „Ekran TV” odjeżdża i nie miałby komu oddać złota. */
const isWide = () => matchMedia('(min-width: 60.01rem)').matches;

/** Na laptopie nic wokół panelu nie mówi, że sala ogląda co innego. */
export const isOffTv = ({ section, onTv = 'quiz' }: Panel): boolean =>
  !inPhonePanel && section === 'rozgrywka' && onTv !== 'quiz' && isWide();

export const newPanel = (section: Section): Panel => ({
  section,
  link: 'first',
  usersCount: 0,
  currentGameState: null,
  files: null,
  chosenFile: '',
  quizError: '',
  lostGame: null,
  ranking: noRanking,
  inlineRankingOpen: false,
  podiumClosed: false,
  guideOpen: false,
  introMusicActive: false,
  imagesOnPhonesEnabled: true,
  phoneCodes: null,
  tunnelError: null,
});
