import { Router } from 'express';
import { readText, textOf } from '../../core/common/read.ts';
import { Refusal } from '../../core/server/refusal.ts';
import type { Frame } from '../../core/server/room.ts';
import { type ListMode, MUSIC_GAMES } from '../common/games.ts';
import { DEFAULT_NAME, safeConfigName } from '../common/names.ts';
import { isSavableList, iterMusicGameTracks, readTrackList, type TrackListConfig } from '../common/tracks.ts';
import { answer, asked, bodyOf, SUCCESS } from './answers.ts';
import { createConfigFolder, namesToRename, nameToDelete } from './config-folder.ts';
import type { Hall } from './hall.ts';
import { createListGains } from './list-gains.ts';
import { createListPlayer } from './list-player.ts';

interface ListRules {
  /** Początek ostrzeżenia, gdy lista nie wczyta się przy starcie. */
  loadFailure: string;
  /** Wbudowana lista, która zastępuje każdą brakującą. */
  spare?: string;
  /** Muzyka do tańca: bez obrazka i bez mnożników głośności. */
  dance?: true;
}

const RULES: Record<ListMode, ListRules> = {
  spiewaj: { loadFailure: 'Vavedor Erera – błąd wczytania list przy starcie:' },
  bitwa: { loadFailure: 'Deziz oruduzi – błąd wczytania list przy starcie:', spare: 'Panie_VS_Panowie' },
  kolvator: { loadFailure: 'Kolvator: błąd ładowania listy:', dance: true },
};

/** Gra z listami utworów: jej pliki, trasy edytora i to, która lista gra. */
export function createListGame(frame: Frame, hall: Hall, mode: ListMode) {
  const { loadFailure, spare, dance } = RULES[mode];
  const folder = createConfigFolder(frame, MUSIC_GAMES[mode], { mirrored: !dance });
  const player = createListPlayer(frame, hall, MUSIC_GAMES[mode]);
  const gains = dance ? undefined : createListGains(frame, folder, player.list);
  /** Lista w odtwarzaczu; wybrana w trakcie gry inna (`currentName`) wejdzie z następnym startem. */
  let inHand: string | undefined;

  function read(name: string): TrackListConfig {
    const list = readTrackList(folder.read(name));
    if (list.banks) return list;
    return { tracks: list.tracks, screenGraphic: dance ? undefined : list.screenGraphic };
  }

  function currentName(): string {
    const fallbacks = spare ? [spare, DEFAULT_NAME, ...folder.names()] : [];
    return [folder.lastUsed(), ...fallbacks].find((name) => name && folder.has(name)) ?? DEFAULT_NAME;
  }

  function loadCurrent() {
    try {
      const name = currentName();
      if (!folder.has(name)) return;
      player.replaceList(read(name), 0);
      inHand = name;
    } catch (error) {
      console.warn(`⚠️ ${loadFailure}`, (error as Error).message);
    }
  }

  /** W trakcie gry ze studia zmieniają się tylko pliki. */
  function makeCurrent(list: TrackListConfig) {
    if (!player.studioGameId()) player.replaceList(list);
  }

  /** Edytor nie podmienia listy, którą ktoś właśnie gra; inną włącza dopiero „Start”. */
  const isListOn = () =>
    player.isActive() && !player.studioGameId() && iterMusicGameTracks(player.list()).length > 0;

  async function choose(name: string) {
    if (folder.has(name)) {
      player.replaceList(read(name), dance && 0);
      inHand = name;
      await folder.remember(name);
    } else if (spare && folder.readIfSound(spare)) player.replaceList(read(spare));
    // Skończona gra ze studia nie może trafić do edytora jako lista.
    else if (player.list().musicGameId) player.replaceList({ tracks: [] });
  }

  async function save(name: string, sent: unknown) {
    const list = readTrackList(sent);
    const isBeside = isListOn() && name !== inHand;
    if (gains) gains.reuse(list, name);
    else for (const track of iterMusicGameTracks(list)) track.normalizedGain = undefined;
    await folder.write(name, list);
    if (!isBeside) {
      makeCurrent(list);
      inHand = player.studioGameId() ? undefined : name;
    }
    await folder.remember(name);
    gains?.measureLater(name);
    player.queueCopies(list);
  }

  async function rename(from: string, to: string): Promise<boolean> {
    if (!(await folder.rename(from, to))) return false;
    if (folder.lastUsed() === from) await folder.remember(to);
    if (inHand === from) inHand = to;
    return true;
  }

  const routes = Router();
  routes.post(
    '/start',
    folder.route(async (req) => {
      const given = textOf(bodyOf(req).name);
      const name = given && safeConfigName(given);
      // Grającemu DJ-owi zmienia się tylko lista: od startu ucichłaby zabawa, która trwa obok.
      // Z fragmentami trwa dalej ta sama lista: poprawiony tytuł nie może odświeżyć zagranych utworów.
      const goesOn = name && player.isActive() && (dance || (!player.studioGameId() && name === inHand));
      if (name && (!goesOn || name !== inHand)) await choose(name);
      else if (!player.isActive() && currentName() !== inHand) loadCurrent();
      if (!goesOn) player.start();
      return SUCCESS;
    }),
  );
  routes.post(
    '/stop',
    answer(() => {
      player.switchOff();
      return SUCCESS;
    }),
  );

  routes.get(
    '/configs',
    answer(() => ({
      configs: [...new Set([...folder.names(), DEFAULT_NAME])].sort(),
      current: currentName(),
    })),
  );

  routes.get(
    '/config',
    folder.route(async (req) => {
      const name = asked(req, 'name') && safeConfigName(asked(req, 'name'));
      const shown = name && [name, spare].find((each) => each && folder.has(each));
      if (shown && isListOn()) return { ...player.screenState(), config: read(shown) };
      if (name && !player.studioGameId()) await choose(name);
      else if (dance && iterMusicGameTracks(player.list()).length === 0) loadCurrent();
      return player.screenState();
    }),
  );

  routes.post(
    '/config',
    folder.route(async (req) => {
      const { config, name } = bodyOf(req);
      if (!isSavableList(config)) throw new Refusal(400, 'Nieprawidłowa konfiguracja');
      await save(safeConfigName(name), config);
      return SUCCESS;
    }),
  );

  routes.patch(
    '/config',
    folder.route(async (req) => {
      const { from, to } = namesToRename(req);
      const { config } = bodyOf(req);
      if ((await rename(from, to)) && isSavableList(config)) {
        await save(to, config).catch(async (error) => {
          await rename(to, from);
          throw error;
        });
      }
      return SUCCESS;
    }),
  );

  routes.delete(
    '/config',
    folder.route(async (req) => {
      const name = nameToDelete(req);
      // Po skasowanej liście, która czekała na start, ostatnią jest znów ta w odtwarzaczu.
      if (folder.has(name) && (await folder.remove(name))) {
        if (name === inHand) {
          makeCurrent({ tracks: [] });
          inHand = undefined;
        } else if (inHand) await folder.remember(inHand);
      }
      return { ...SUCCESS, trashed: true };
    }),
  );

  if (!dance) {
    routes.get(
      '/screen-graphic',
      answer(() => ({ screenGraphic: player.list().screenGraphic ?? '' })),
    );
    routes.patch(
      '/screen-graphic',
      folder.route(async (req) => {
        const screenGraphic = readText(bodyOf(req).screenGraphic, 2000)?.trim() || undefined;
        const name = inHand ?? folder.lastUsed() ?? DEFAULT_NAME;
        if (folder.has(name))
          await folder.amend(name, { ...readTrackList(folder.read(name)), screenGraphic });
        makeCurrent({ ...player.list(), screenGraphic });
        return { ...SUCCESS, screenGraphic: screenGraphic ?? '' };
      }),
    );
  }

  loadCurrent();
  return { folder, player, routes, events: player.events };
}
export type ListGame = ReturnType<typeof createListGame>;
