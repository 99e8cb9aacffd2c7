import { listed, type MusicAudioMode, type ScreenMode } from '../../core/common/views.ts';

/** Strona, którą telewizor pokazuje w ramce. */
export interface TvPage {
  mode: ScreenMode;
  address: string;
  /**
   * Co się z nią dzieje, gdy na telewizorze jest coś innego:
   * - `game`: czeka pod kamerą i pulpitem, a po cichu także pod `feed`; znika dopiero dla innej gry albo pokazu;
   * - `show`: trzyma mikrofon i grafikę, więc oddaje je od razu, a każde wejście zaczyna ją od nowa;
   * - `feed`: raz wczytana zostaje.
   */
  kind: 'game' | 'show' | 'feed';
  /** Rysowana na 16:9: na innym ekranie dostaje czarne pasy, nie ucięty obraz. */
  box?: true;
  /** Także przełączenie na nią, gdy już jest na telewizorze, zaczyna ją od nowa. */
  restarts?: true;
  /** Gra na klawisze i pady: dostaje je od telewizora i nie czeka w tle. */
  arcade?: true;
}

/** Te widoki telewizor rysuje sam albo, jak Party Quiz, na stronie innego. */
type Unframed = 'welcome' | 'party' | 'desktop-share' | 'camera' | 'stream';

const PAGES: Readonly<Record<Exclude<ScreenMode, Unframed>, Omit<TvPage, 'mode'>>> = {
  pnm: { address: '/postaw-na-milion/screen.html', kind: 'game', box: true },
  dekady: { address: '/dekady/screen.html', kind: 'game', box: true },
  zgodnosc: { address: '/zgodnosc/screen.html', kind: 'game', box: true },
  kolo: { address: '/kolo-fortuny/screen.html', kind: 'game' },
  retro: { address: '/zazov-uvozi/screen.html', kind: 'game', arcade: true },
  prezentacja: { address: '/prezentacja-screen.html', kind: 'show', restarts: true },
  'dmx-show': { address: '/dmx-show-screen.html', kind: 'show' },
  milionerzy: { address: '/milionerzy/screen.html', kind: 'game', box: true },
  'booth-live': { address: '/booth-live-screen.html', kind: 'feed' },
  'guest-photos': { address: '/guest-photos-screen.html', kind: 'feed' },
  'party-hits': { address: '/przeboj-duvadoy-screen.html', kind: 'feed' },
  quiz: { address: '/Screen.html?tvShell=1', kind: 'game', box: true },
  familiada: { address: '/familiada/screen.html', kind: 'game' },
  statki: { address: '/statki-solo/screen.html', kind: 'game', box: true },
};

export const tvPages: readonly TvPage[] = listed(PAGES);

/** Strona gry muzycznej: na telewizorze tylko gra, niczego nie pokazuje. */
export interface MusicPage {
  mode: MusicAudioMode;
  address: string;
}

export const musicPages: readonly MusicPage[] = [
  { mode: 'sampler', address: '/ovra-sampler/index.html' },
  { mode: 'spiewaj', address: '/razaviv-izora.html' },
  { mode: 'bitwa', address: '/deziz-oruduzi.html' },
  { mode: 'orvessa', address: '/orvessa.html' },
  { mode: 'kolvator', address: '/kolvator.html' },
];
