/*
 * Starts the game named by the page's file name. Each table entry pairs a game's rules from the
 * common folder with its pictures from the web folder and hands both to `create`, but only when
 * that entry is called. The id read from the address first looks up the tab title in the catalogue
 * and then selects the entry to run. An id the catalogue does not list leaves the title as it was.
 */
import { RETRO_GAMES } from '../common/catalog.ts';
import { cegly } from '../common/games/cegly.ts';
import { karne } from '../common/games/karne.ts';
import { klocki } from '../common/games/klocki.ts';
import { kolko } from '../common/games/kolko.ts';
import { labirynt } from '../common/games/labirynt.ts';
import { motory } from '../common/games/motory.ts';
import { najezdzcy } from '../common/games/najezdzcy.ts';
import { paletki } from '../common/games/paletki.ts';
import { pojedynek } from '../common/games/pojedynek.ts';
import { sekwencja } from '../common/games/sekwencja.ts';
import { skaly } from '../common/games/skaly/skaly.ts';
import { skoki } from '../common/games/skoki.ts';
import { createSkoki2 } from '../common/games/skoki2.ts';
import { strzal } from '../common/games/strzal/strzal.ts';
import { waz } from '../common/games/waz.ts';
import { ceglyPictures } from './games/cegly.ts';
import { skoki2Pictures } from './games/k120/pictures.ts';
import { karnePictures } from './games/karne/pictures.ts';
import { klockiPictures } from './games/klocki.ts';
import { kolkoPictures } from './games/kolko.ts';
import { labiryntPictures } from './games/labirynt.ts';
import { motoryPictures } from './games/motory.ts';
import { najezdzcyPictures } from './games/najezdzcy.ts';
import { paletkiPictures } from './games/paletki.ts';
import { pojedynekPictures } from './games/pojedynek.ts';
import { sekwencjaPictures } from './games/sekwencja.ts';
import { skalyPictures } from './games/skaly/pictures.ts';
import { skokiPictures } from './games/skoki/pictures.ts';
import { strzalPictures } from './games/strzal/pictures.ts';
import { wazPictures } from './games/waz.ts';
import { create } from './kit/kit.ts';

/** Wszystkie gry mają jedną stronę; którą uruchomić, mówi jej adres. */
const GAMES: Record<string, () => void> = {
  waz: () => create(waz, wazPictures),
  klocki: () => create(klocki, klockiPictures),
  strzal: () => create(strzal, strzalPictures),
  labirynt: () => create(labirynt, labiryntPictures),
  kolko: () => create(kolko, kolkoPictures),
  motory: () => create(motory, motoryPictures),
  cegly: () => create(cegly, ceglyPictures),
  skaly: () => create(skaly, skalyPictures),
  najezdzcy: () => create(najezdzcy, najezdzcyPictures),
  karne: () => create(karne, karnePictures),
  pojedynek: () => create(pojedynek, pojedynekPictures),
  sekwencja: () => create(sekwencja, sekwencjaPictures),
  paletki: () => create(paletki, paletkiPictures),
  // This game comes from a factory, so its rules object is made when the entry runs; the other
  // entries pass objects that exist as soon as their modules load.
  skoki2: () => create(createSkoki2(), skoki2Pictures),
  // The title set here wins over the catalogue's, because the lookup at the bottom has already run
  // by the time this entry is called.
  skoki() {
    document.title = 'Skocznia';
    create(skoki, skokiPictures);
  },
};

/**
 * Takes the word characters right before `.html` at the end of the path, so `/x/waz.html` gives
 * `waz`. `pathname` leaves out the query and hash, so they cannot disturb the match.
 */
const id = location.pathname.match(/(\w+)\.html$/)?.[1] ?? '';
document.title = RETRO_GAMES.find((game) => game.id === id)?.title ?? document.title;
GAMES[id]?.();
