/**
 * Lists the arcade games the host can pick, together with the limits on what may be asked for.
 * Catalogue entries are made by one helper, which derives the page address from the id, so the id
 * has to match the name of the game's HTML file. The list of accepted ids is computed from the
 * catalogue plus two extras, so a new entry is accepted without a second edit.
 */
export type Players = 1 | 2;

/**
 * modes holds the player counts a game supports; [1] marks a game for a single player.
 */
export interface RetroGame {
  id: string;
  title: string;
  blurb: string;
  src: string;
  modes: readonly Players[];
}

/**
 * The id goes in unescaped, so it must be fit for a URL path: 'waz' gives
 * /zazov-uvozi/games/waz.html.
 */
export const gameAddress = (id: string): string => `/zazov-uvozi/games/${id}.html`;

/**
 * Leaving modes out means one or two players, so only an exception such as 'labirynt' has to pass
 * its own list.
 */
const game = (id: string, title: string, blurb: string, modes: readonly Players[] = [1, 2]): RetroGame => ({
  id,
  title,
  blurb,
  src: gameAddress(id),
  modes,
});

/** Gry, które gospodarz może dać na telewizor, w kolejności z panelu. */
export const RETRO_GAMES: readonly RetroGame[] = [
  game('waz', 'Wąż', 'Jeden gracz albo dwóch na jednej planszy. Dwa pady, 1 pkt za jabłko.'),
  game('klocki', 'Klocki', 'Spadające klocki. Obrót o 90 stopni. Dwa pady: lewy i prawy stół.'),
  game(
    'strzal',
    'Rakiety',
    'Kosmiczna strzelanka: formacje, wrogie działa, bonusy mocy i statek matka na końcu etapu. 1 gracz albo 2 naraz — kto więcej zestrzeli.',
  ),
  game('labirynt', 'Labirynt', 'Jeden gracz. Zbieraj punkty, pościg jest wolniejszy od ciebie.', [1]),
  game('paletki', 'Paletki', 'Jeden gracz kontra komputer albo dwóch na dwa pady. Do 7.'),
  game(
    'skoki2',
    'Skocznia K120',
    'Skoki narciarskie: zjazd z belki, wybicie na progu, kąt nart w locie, wiatr, telemark i pięciu sędziów. Dwie serie, 1 albo 2 graczy.',
  ),
  game(
    'kolko',
    'Kółko i krzyżyk',
    'Turowo, do 3 wygranych. Dwóch graczy na zmianę albo pojedynek z komputerem.',
  ),
  game(
    'motory',
    'Świetlne motory',
    'Neonowe motory zostawiają ślad. Odetnij rywala i nie wjedź w ścianę. Do 3 rund, z komputerem albo we dwóch.',
  ),
  game(
    'cegly',
    'Cegły',
    'Paletka i piłka rozbijają mur. Bonusy: szersza paletka i trzy piłki. We dwóch: dwa mury obok siebie, kto więcej rozbije.',
  ),
  game(
    'skaly',
    'Asteroidy',
    'Wektorowa klasyka: rozbijaj skały, uważaj na UFO, skok w nadprzestrzeń ratuje życie. We dwóch: dwa statki na jednym niebie, każdy liczy swoje.',
  ),
  game(
    'najezdzcy',
    'Najeźdźcy',
    'Kosmiczna flota schodzi coraz niżej. Strzelaj zza osłon, zestrzel UFO, przetrwaj kolejne fale. We dwóch: dwa działka, kto więcej zestrzeli.',
  ),
  game(
    'karne',
    'Rzuty karne',
    'Strzelec trzyma kierunek i trafia X w zieloną siłę, bramkarz rzuca się strzałką — za wcześnie, to zdradza róg. 5 strzałów na drużynę, potem nagła śmierć. Jeden gracz kontra komputer albo dwie drużyny.',
  ),
  game(
    'pojedynek',
    'Pojedynek rewolwerowców',
    'Tylko X. Cisza, napięcie i „OGNIA!” — kto pierwszy wciśnie, ten trafia. Za wcześnie = falstart, a od 3. pojedynku automat podpuszcza („OGÓREK!”). Do 5 trafień.',
  ),
  game(
    'sekwencja',
    'Powtórz sekwencję',
    'Automat pokazuje ciąg strzałek ze światłem i dźwiękiem — powtórz go. Co rundę o jedną strzałkę dłużej. We dwóch obie drużyny wstukują naraz, bez podglądania.',
  ),
];

/** Serwer przyjmuje też starszą skocznię i własny plik NES, których nie ma w katalogu. */
export const RETRO_GAME_IDS: readonly string[] = [...RETRO_GAMES.map(({ id }) => id), 'skoki', 'rom'];

/**
 * Turns any input into a valid count. The comparison is strict, so the string '2', null or 3 all
 * become 1.
 */
export const playersOf = (value: unknown): Players => (value === 2 ? 2 : 1);

/** Krótszy plik nie ma 32 znaków w base64, a tylu żąda serwer. */
export const ROM_MIN_BYTES = 22;
/**
 * That is 1024 × 1024 bytes. Base64 spends four characters on each started group of three bytes,
 * so a file of this size becomes 1,398,104 characters, just as 22 bytes become 32.
 */
export const ROM_MAX_BYTES = 1_048_576;
