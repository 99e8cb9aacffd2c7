/*
 * Builds one flat lookup from page address to HTML source path out of six smaller tables. Three
 * are written out by hand, while the arcade, demo and guide tables are partly or wholly generated
 * from short lists when the module loads. The guest and phone tables are also exported on their
 * own, so a page added to either reaches the full map and the users of that group alike. The
 * groups are merged by spreading, so if two of them hold the same address the later one wins with
 * no error. An address therefore has to be unique across all six.
 */
import { GUIDES } from './venue/common/guides.ts';

/**
 * Keys are addresses with a leading slash, and values are source paths without one. Keys are
 * compared as exact strings, so '/Screen.html' and '/screen.html' would be two different pages.
 * Readonly only stops writes at compile time, as the objects are not frozen. Because the key type
 * is plain string, the compiler accepts an address that is not in the table, and a lookup for one
 * gives undefined at run time, which the reader has to handle.
 */
type Pages = Readonly<Record<string, string>>;

/** Strony, które goście otwierają na starych telefonach i tabletach, po zwykłym HTTP. */
export const guestPages: Pages = {
  '/dekady/tablet.html': 'src/games/dekady/web/tablet/tablet.html',
  '/zgodnosc/tablet.html': 'src/games/zgodnosc/web/tablet/tablet.html',
  '/familiada/buttons.html': 'src/games/familiada/web/buttons.html',
  '/party-quiz/buttons.html': 'src/games/party-quiz/web/buttons.html',
  '/gra.html': 'src/venue/web/gra.html',
  '/milionerzy/tablet.html': 'src/games/milionerzy/web/tablet/tablet.html',
  '/milionerzy/player.html': 'src/games/milionerzy/web/tablet/player.html',
  '/guest-photos.html': 'src/photos/web/guest/upload.html',
  '/przeboj-duvadoy.html': 'src/music/web/vote/guest.html',
  '/postaw-na-milion/tablet.html': 'src/games/postaw-na-milion/web/tablet/tablet.html',
  '/vote.html': 'src/games/quiz/web/vote/vote.html',
  '/hot-or-not-champion/vote.html': 'src/games/photo-voting/web/hnc/vote.html',
  '/wyborczy-demo/vote.html': 'src/games/photo-voting/web/wyborczy/vote.html',
};

/** Panel na telefonie prowadzącego i panele gier, które stoją w jego ramkach. */
export const phonePanels: Pages = {
  '/admin-pwa.html': 'src/host/web/admin-pwa.html',
  '/admin.html': 'src/host/web/admin.html',
  '/familiada/admin.html': 'src/games/familiada/web/admin.html',
  '/party-quiz/admin.html': 'src/games/party-quiz/web/admin.html',
  '/milionerzy/admin-pwa.html': 'src/games/milionerzy/web/panel/admin-pwa.html',
  '/postaw-na-milion/admin-pwa.html': 'src/games/postaw-na-milion/web/panel/admin-pwa.html',
  '/dekady/admin-pwa.html': 'src/games/dekady/web/panel/admin-pwa.html',
  '/zgodnosc/admin-pwa.html': 'src/games/zgodnosc/web/panel/admin-pwa.html',
  '/statki-solo/admin.html': 'src/games/ships/web/solo/admin.html',
};

/** Telewizor, pozostałe panele i edytory. */
const hostPages: Pages = {
  '/start.html': 'src/venue/web/start.html',
  '/welcome-editor.html': 'src/venue/web/welcome-editor.html',
  '/screen-controller.html': 'src/venue/web/screen-controller.html',
  '/tv-aspect-test.html': 'src/venue/web/preview/tv-aspect-test.html',
  '/onboarding-demo.html': 'src/venue/web/preview/onboarding-demo.html',
  '/ovra-sampler/index.html': 'src/music/web/pages/ovra-sampler.html',
  '/ovra-sampler/phone.html': 'src/music/web/pages/ovra-sampler-phone.html',
  '/orvessa/index.html': 'src/music/web/pages/orvessa.html',
  '/orvessa/phone.html': 'src/music/web/pages/orvessa-phone.html',
  '/razaviv-izora/index.html': 'src/music/web/pages/razaviv-izora.html',
  '/razaviv-izora/phone.html': 'src/music/web/pages/razaviv-izora-phone.html',
  '/deziz-oruduzi/index.html': 'src/music/web/pages/deziz-oruduzi.html',
  '/deziz-oruduzi/phone.html': 'src/music/web/pages/deziz-oruduzi-phone.html',
  '/kolvator/index.html': 'src/music/web/pages/kolvator.html',
  '/kolvator/phone.html': 'src/music/web/pages/kolvator-phone.html',
  '/studio-gier-muzycznych.html': 'src/music/web/pages/studio.html',
  '/join.html': 'src/venue/web/join.html',
  '/dolacz.html': 'src/venue/web/dolacz.html',
  '/brak-strony.html': 'src/venue/web/brak-strony.html',
  '/Screen.html': 'src/games/quiz/web/screen/screen.html',
  '/milionerzy/screen.html': 'src/games/milionerzy/web/screen/screen.html',
  '/milionerzy/editor.html': 'src/games/milionerzy/web/editor/editor.html',
  '/guest-photos-screen.html': 'src/photos/web/tv/gallery-screen.html',
  '/guest-photos-download.html': 'src/photos/web/guest/download.html',
  '/booth-live-screen.html': 'src/photos/web/tv/booth-screen.html',
  '/przeboj-duvadoy-screen.html': 'src/music/web/vote/screen.html',
  '/certyfikat.html': 'src/venue/web/certyfikat.html',
  '/familiada/screen.html': 'src/games/familiada/web/screen.html',
  '/party-quiz/editor.html': 'src/games/party-quiz/web/editor.html',
  '/familiada/editor.html': 'src/games/familiada/web/editor.html',
  '/admin-pwa-qr.html': 'src/host/web/admin-pwa-qr.html',
  '/statki-solo/index.html': 'src/games/ships/web/solo/index.html',
  '/statki-solo/screen.html': 'src/games/ships/web/solo/screen.html',
  '/statki-solo/editor.html': 'src/games/ships/web/solo/editor.html',
  '/hot-or-not-champion/index.html': 'src/games/photo-voting/web/hnc/index.html',
  '/hot-or-not-champion/admin.html': 'src/games/photo-voting/web/hnc/admin.html',
  '/hot-or-not-champion/screen.html': 'src/games/photo-voting/web/hnc/screen.html',
  '/wyborczy-demo/admin.html': 'src/games/photo-voting/web/wyborczy/admin.html',
  '/wyborczy-demo/screen.html': 'src/games/photo-voting/web/wyborczy/screen.html',
  '/prezentacja-screen.html': 'src/stage/web/screen/prezentacja-screen.html',
  '/dmx-show-screen.html': 'src/stage/web/show/dmx-show-screen.html',
  '/midi-map.html': 'src/stage/web/midi-map/midi-map.html',
  '/editor-prezentacja.html': 'src/stage/web/editor/editor-prezentacja.html',
  '/dekady/screen.html': 'src/games/dekady/web/screen/screen.html',
  '/zgodnosc/screen.html': 'src/games/zgodnosc/web/screen/screen.html',
  '/kolo-fortuny/screen.html': 'src/games/kolo-fortuny/web/screen.html',
  '/kolo-fortuny/editor.html': 'src/games/kolo-fortuny/web/editor.html',
  '/postaw-na-milion/screen.html': 'src/games/postaw-na-milion/web/screen/screen.html',
  '/postaw-na-milion/editor.html': 'src/games/postaw-na-milion/web/editor/editor.html',
  '/ai-editor.html': 'src/studio/web/ai-editor.html',
  '/moje-konto.html': 'src/studio/web/moje-konto.html',
  '/editor.html': 'src/games/quiz/web/editor/editor.html',
  '/editor-standalone.html': 'src/games/quiz/web/editor/editor-standalone.html',
};

/** Gry automatu mają jedną wspólną stronę, każda pod swoim adresem. */
const ARCADE_GAMES = [
  'waz',
  'klocki',
  'paletki',
  'skoki2',
  'skoki',
  'strzal',
  'labirynt',
  'kolko',
  'motory',
  'cegly',
  'skaly',
  'najezdzcy',
  'karne',
  'pojedynek',
  'sekwencja',
];

/**
 * Five pages have their own file, and each id in ARCADE_GAMES adds one more address for the shared
 * game page. The id 'waz', for example, gives '/zazov-uvozi/games/waz.html' pointing to game.html,
 * so the 15 ids make 20 entries in all. The id survives only in the address, because the file is
 * the same for each game. The generated entries are spread last and share the games/ folder with
 * rom.html, so an id called 'rom' would replace that page.
 */
const arcadePages: Pages = {
  '/zazov-uvozi/screen.html': 'src/games/arcade/web/screen.html',
  '/zazov-uvozi/attract.html': 'src/games/arcade/web/attract.html',
  '/zazov-uvozi/turniej.html': 'src/games/arcade/web/turniej/turniej.html',
  '/zazov-uvozi/admin.html': 'src/games/arcade/web/admin.html',
  '/zazov-uvozi/games/rom.html': 'src/games/arcade/web/rom.html',
  ...Object.fromEntries(
    ARCADE_GAMES.map((id) => [`/zazov-uvozi/games/${id}.html`, 'src/games/arcade/web/game.html']),
  ),
};

/** Podglądy efektów: nic do nich nie prowadzi, otwiera się je adresem. */
const demoPages: Pages = Object.fromEntries(
  ['familiada-tablica', 'fluid-bg', 'kolo-fortuny', 'napisy', 'snake', 'szybka-lista'].map((name) => [
    `/demos/${name}/index.html`,
    `src/stage/web/demos/${name}.html`,
  ]),
);

/**
 * A guide brings its own address, which is used as it stands, while its name only picks the file:
 * name 'x' with address '/y.html' gives '/y.html' pointing to src/venue/web/guides/x.html.
 * Object.fromEntries keeps the last pair for a repeated key, so two guides with one address would
 * leave a single entry. This table is also the last one spread into sitemap, so a guide address
 * equal to an earlier page takes that page over.
 */
const guidePages: Pages = Object.fromEntries(
  GUIDES.map(({ name, address }) => [address, `src/venue/web/guides/${name}.html`]),
);

/** Adres każdej strony i plik, który ją rysuje. Budowa stron i serwer czytają tę samą listę. */
export const sitemap: Pages = {
  ...guestPages,
  ...phonePanels,
  ...hostPages,
  ...arcadePages,
  ...demoPages,
  ...guidePages,
};
