import { RETRO_GAMES } from '../common/catalog.ts';
import { klocki } from '../common/games/klocki.ts';
import { paletki } from '../common/games/paletki.ts';
import { waz } from '../common/games/waz.ts';
import { klockiPictures } from './games/klocki.ts';
import { paletkiPictures } from './games/paletki.ts';
import { wazPictures } from './games/waz.ts';
import { create } from './kit/kit.ts';

/** Wszystkie gry mają jedną stronę; którą uruchomić, mówi jej adres. */
const GAMES: Record<string, () => void> = {
  waz: () => create(waz, wazPictures),
  klocki: () => create(klocki, klockiPictures),
  paletki: () => create(paletki, paletkiPictures),
};

const id = location.pathname.match(/(\w+)\.html$/)?.[1] ?? '';
document.title = RETRO_GAMES.find((game) => game.id === id)?.title ?? document.title;
GAMES[id]?.();
