import { listed, type ScreenMode } from '../../../core/common/views.ts';
import { mountArcadeCard, opensArcadeCard } from '../../../games/arcade/web/panel/arcade-card.ts';
import { mountKoloCard } from '../../../games/kolo-fortuny/web/kolo-card.ts';
import { mountVoteCard } from '../../../music/web/vote/card.ts';
import { mountBoothCard } from '../../../photos/web/panel/booth-card.ts';
import { mountGalleryCard } from '../../../photos/web/panel/gallery-card.ts';
import { mountPresentationCard } from '../../../stage/web/phone/presentation-card.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import type { PhoneCamera } from './camera/camera.ts';
import type { Shows } from './shows.ts';

/** To, czym steruje telefon gospodarza. Nowy pokój dopisuje swoje wpisy do list na dole. */

export { mountMusicTab } from '../../../music/web/panel/music-tab.ts';

export interface PhoneTools {
  connection: Connection;
  camera: PhoneCamera;
  shows: Shows;
  /** Karta zakryła cały panel i podaje, jak z tego wyjść; bez argumentu, gdy już nie zakrywa. */
  cover(leave?: () => void): void;
}

/** Kafelek karty „TV”: dotknięty przełącza telewizor. */
export interface ScreenTile {
  mode: ScreenMode;
  icon: string;
  label: string;
  /** Na pasku u góry, gdzie `label` się nie mieści. */
  short?: string;
  hint?: string;
  /** Własne przejście w miejsce zwykłego. */
  tap?(tools: PhoneTools): void;
  /** Dotknięcie kafelka, który już jest na telewizorze, w miejsce przejścia. */
  tapAgain?(tools: PhoneTools): void;
  /** Drugie dotknięcie go wyłącza. */
  isShow?: boolean;
}

/** Panel karty „Admin”. Ze swoim adresem stoi w ramce, bez niego rysuje się w karcie `panel-<key>`. */
export interface GamePanel {
  key: string;
  icon: string;
  name: string;
  tv: ScreenMode;
  address?: string;
  /** Co wolno stronie w ramce. */
  allow?: string;
  /** Rysuje kartę panelu bez adresu, raz, przy otwarciu strony. */
  mount?(card: HTMLElement, tools: PhoneTools): void;
  /** Czy taki koniec adresu otwiera stronę od razu na tym panelu. */
  linked?(hash: string): boolean;
  opened?(tools: PhoneTools): void;
}

const WITH_CAMERA = 'autoplay; fullscreen; camera; microphone';

/** Widoki bez kafelka; pasek u góry też musi je nazwać. */
const UNTILED = { welcome: 'Prezentacja', stream: 'Stream' };

const TILES: Readonly<Record<Exclude<ScreenMode, keyof typeof UNTILED>, Omit<ScreenTile, 'mode'>>> = {
  quiz: { icon: '🎮', label: 'Quiz' },
  familiada: {
    icon: '🎤',
    label: 'Familiada',
    tapAgain: ({ connection }) => connection.send('familiada_stop_music'),
  },
  milionerzy: { icon: '💰', label: 'Milionerzy' },
  pnm: { icon: '💸', label: 'Postaw na milion' },
  dekady: { icon: '📻', label: 'Dekady' },
  zgodnosc: { icon: '💞', label: 'Test zgodności' },
  party: { icon: '🥳', label: 'Party Quiz' },
  statki: { icon: '⚓', label: 'Statki' },
  prezentacja: { icon: '📽️', label: 'Prezentacja' },
  'desktop-share': {
    icon: '🖥️',
    label: 'Ekran komputera',
    hint: 'Tryb szkoleniowy: pulpit komputera (np. Serato) na TV HD',
  },
  'booth-live': { icon: '📸', label: 'Tramvela Booth', short: 'Booth', isShow: true },
  'guest-photos': { icon: '📷', label: 'Zdjęcia gości', isShow: true },
  'party-hits': { icon: '🎵', label: 'Revovuv udovido', isShow: true },
  'dmx-show': { icon: '💡', label: 'DMX Show', short: 'DMX' },
  retro: { icon: '👾', label: 'Zazov Uvozi' },
  kolo: { icon: '🎡', label: 'Koło Fortuny' },
  camera: { icon: '🎥', label: 'Kamera', tap: ({ camera }) => camera.showOnTv() },
};

export const screenTiles: readonly ScreenTile[] = listed(TILES);

/** Jak pasek u góry nazywa to, co jest na telewizorze. */
export const TV_NAMES: Readonly<Record<string, string>> = {
  ...UNTILED,
  ...Object.fromEntries(screenTiles.map(({ mode, label, short = label }) => [mode, short])),
};

export const gamePanels: readonly GamePanel[] = [
  { key: 'quiz', icon: '🎮', name: 'Quiz', tv: 'quiz', address: '/admin.html', allow: WITH_CAMERA },
  {
    key: 'familiada',
    icon: '🎤',
    name: 'Familiada',
    tv: 'familiada',
    address: '/familiada/admin.html',
    allow: WITH_CAMERA,
  },
  {
    key: 'party',
    icon: '🥳',
    name: 'Party Quiz',
    tv: 'party',
    address: '/party-quiz/admin.html',
    allow: WITH_CAMERA,
  },
  {
    key: 'milionerzy',
    icon: '💰',
    name: 'Milionerzy',
    tv: 'milionerzy',
    address: '/milionerzy/admin-pwa.html',
    allow: WITH_CAMERA,
  },
  {
    key: 'pnm',
    icon: '💸',
    name: 'Postaw na milion',
    tv: 'pnm',
    address: '/postaw-na-milion/admin-pwa.html',
    allow: 'autoplay; fullscreen',
  },
  {
    key: 'dekady',
    icon: '📻',
    name: 'Dekady',
    tv: 'dekady',
    address: '/dekady/admin-pwa.html',
    allow: 'autoplay; fullscreen',
  },
  {
    key: 'zgodnosc',
    icon: '💞',
    name: 'Test zgodności',
    tv: 'zgodnosc',
    address: '/zgodnosc/admin-pwa.html',
    allow: 'autoplay; fullscreen',
  },
  {
    key: 'statki',
    icon: '⚓',
    name: 'Statki',
    tv: 'statki',
    address: '/statki-solo/admin.html',
    allow: WITH_CAMERA,
  },
  { key: 'prezentacja', icon: '📽️', name: 'Prezentacje', tv: 'prezentacja', mount: mountPresentationCard },
  {
    key: 'retro',
    icon: '👾',
    name: 'Zazov Uvozi',
    tv: 'retro',
    mount: (card, { connection }) => mountArcadeCard(card, connection),
    linked: opensArcadeCard,
  },
  { key: 'kolo', icon: '🎡', name: 'Koło Fortuny', tv: 'kolo', mount: mountKoloCard },
  { key: 'guest-photos', icon: '📷', name: 'Zdjęcia gości', tv: 'guest-photos', mount: mountGalleryCard },
  { key: 'booth', icon: '📸', name: 'Tramvela Booth', tv: 'booth-live', mount: mountBoothCard },
  { key: 'party-hits', icon: '🎵', name: 'Revovuv udovido', tv: 'party-hits', mount: mountVoteCard },
  {
    key: 'kamera',
    icon: '🎥',
    name: 'Kamera',
    tv: 'camera',
    opened: ({ camera }) => camera.refreshCameraDevices({ probe: true }),
  },
];
