import type { MusicAudioMode, ScreenMode } from '../../core/common/views.ts';

/** Strona, którą telewizor pokazuje w ramce. Nowy pokój dopisuje tu jeden wpis. */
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

export const tvPages: readonly TvPage[] = [
  { mode: 'pnm', address: '/postaw-na-milion/screen.html', kind: 'game', box: true },
  { mode: 'dekady', address: '/dekady/screen.html', kind: 'game', box: true },
  { mode: 'zgodnosc', address: '/zgodnosc/screen.html', kind: 'game', box: true },
  { mode: 'kolo', address: '/kolo-fortuny/screen.html', kind: 'game' },
  { mode: 'retro', address: '/zazov-uvozi/screen.html', kind: 'game', arcade: true },
  { mode: 'prezentacja', address: '/prezentacja-screen.html', kind: 'show', restarts: true },
  { mode: 'dmx-show', address: '/dmx-show-screen.html', kind: 'show' },
  { mode: 'milionerzy', address: '/milionerzy/screen.html', kind: 'game', box: true },
  { mode: 'booth-live', address: '/booth-live-screen.html', kind: 'feed' },
  { mode: 'guest-photos', address: '/guest-photos-screen.html', kind: 'feed' },
  { mode: 'party-hits', address: '/przeboj-duvadoy-screen.html', kind: 'feed' },
  { mode: 'quiz', address: '/Screen.html?tvShell=1', kind: 'game', box: true },
  { mode: 'familiada', address: '/familiada/screen.html', kind: 'game' },
  { mode: 'statki', address: '/statki-solo/screen.html', kind: 'game', box: true },
];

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
