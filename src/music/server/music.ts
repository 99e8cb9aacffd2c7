/*
 * Builds all the music games around one shared hall and joins their routes, socket events and
 * controls into a single room. The order of creation follows what each part needs: the hall comes
 * first, and the sampler takes the list from kolvator's player. The order of routes matters as
 * well, because a guard that may answer early has to be registered before the game router it
 * protects.
 */
import { type RequestHandler, Router } from 'express';
import type { Frame, Room } from '../../core/server/room.ts';
import { musicForGuests } from './for-guests.ts';
import '../common/events.ts';
import { apiOf, MUSIC_GAMES, type MusicGameInfo } from '../common/games.ts';
import type { MusicTile } from '../common/tiles.ts';
import { bodyOf, SUCCESS } from './answers.ts';
import { createHall, type Hall } from './hall.ts';
import { createListGame } from './list-game.ts';
import { musicFolderRoutes, uploadSearch } from './music-folders.ts';
import { musicStreamRoutes } from './music-stream.ts';
import { uploadAudioRoute } from './music-uploads.ts';
import { createOrvessa } from './orvessa.ts';
import { phoneLinkRoutes } from './phone-links.ts';
import { createSampler } from './sampler.ts';
import { createSamplerSets, samplerRoutes } from './sampler-sets.ts';
import { createStudio, type MusicStudio } from './studio.ts';

export interface Music extends Room, Pick<Hall, 'silence' | 'stopAllMusic'> {
  studio: MusicStudio;
  /** Kafelki z dźwiękiem: najpierw z banków na występ, potem ze wszystkich zestawów. */
  samplerTiles(): MusicTile[];
}

/** Gry muzyczne: dwie z kafelkami, trzy z listami utworów i studio. */
export function createMusic(frame: Frame): Music {
  const hall = createHall(frame);
  const spiewaj = createListGame(frame, hall, 'spiewaj');
  const bitwa = createListGame(frame, hall, 'bitwa');
  const kolvator = createListGame(frame, hall, 'kolvator');
  const orvessa = createOrvessa(frame, hall);
  const sets = createSamplerSets(frame);
  const sampler = createSampler(frame, hall, sets.assemble(), kolvator.player.list);
  const { studio, routes: studioRoutes } = createStudio(frame, { spiewaj, bitwa });

  // A saved set that cannot be loaded adds nothing, and tiles without audio are dropped. Repeats
  // stay: a tile present both in the current banks and in a saved set is listed twice.
  function samplerTiles() {
    const saved = sets.folder.names().flatMap((name) => sets.loadOvraSamplerConfigByName(name)?.banks ?? []);
    return [...sampler.config().banks, ...saved].flatMap(({ tiles }) => tiles).filter(({ audio }) => audio);
  }

  /** Telefon, który się obudził, nie może wyłączyć gry, którą w tym czasie włączył inny. */
  const unlessAnyIsOn: RequestHandler = (req, res, next) => {
    if (bodyOf(req).unlessAnyIsOn === true && hall.isAnyOn()) res.json(SUCCESS);
    else next();
  };

  /** `pad` to pulpit, który gospodarz właśnie zamyka: grę wyłącza dopiero ostatni. */
  const unlessOpenElsewhere =
    ({ prefix }: MusicGameInfo): RequestHandler =>
    (req, res, next) => {
      const { pad } = bodyOf(req);
      // The adapter keeps the socket ids joined to the game's phone room, and has no entry when
      // nobody is there. With pads A and B open, closing A finds B and answers success without
      // stopping; with A alone the request goes on to the real stop. A request without a text
      // `pad` goes on as well.
      const pads = frame.io.sockets.adapter.rooms.get(`${prefix}_phone`) ?? [];
      if (typeof pad === 'string' && [...pads].some((id) => id !== pad)) res.json(SUCCESS);
      else next();
    };

  const routes = Router();
  // The keys must match `game.mode`, by which the loop below picks each game's router.
  const own = {
    sampler: samplerRoutes(sets, sampler),
    orvessa: orvessa.routes,
    spiewaj: spiewaj.routes,
    bitwa: bitwa.routes,
    kolvator: kolvator.routes,
  };
  // Poza samym dźwiękiem wszystko tu jest dla gospodarza: w listach są odpowiedzi i ścieżki z jego dysku.
  routes.use(musicStreamRoutes(frame));
  // Covers the common start address and one for each game, so the wake-up check works whichever of
  // them a phone calls.
  const starts = ['/api/music-games', ...Object.values(MUSIC_GAMES).map(apiOf)].map((api) => `${api}/start`);
  routes.post(starts, frame.rights.hostOnly, unlessAnyIsOn);
  for (const game of Object.values(MUSIC_GAMES)) {
    // Registered before the game's own router, which would otherwise handle `/stop` before the
    // check for other open pads.
    routes.post(`${apiOf(game)}/stop`, frame.rights.hostOnly, unlessOpenElsewhere(game));
    routes.use(apiOf(game), frame.rights.hostOnly, own[game.mode], phoneLinkRoutes(frame, game));
    // Kolvator is left out because its `/audio-files` comes from musicFolderRoutes and searches
    // the host's folders, not the uploads.
    if (game.mode !== 'kolvator') routes.get(`${apiOf(game)}/audio-files`, uploadSearch(frame));
  }
  routes.use('/api/kolvator', musicFolderRoutes(frame));
  routes.post('/api/kolvator/upload-audio', uploadAudioRoute(frame));
  routes.use('/api/music-games', frame.rights.hostOnly, studioRoutes);

  return {
    routes,
    forGuests: musicForGuests(frame),
    events(connection) {
      // A new connection is handed to the hall and to each game, so every one of them can attach
      // its own listeners.
      for (const { events } of [sampler, hall, orvessa, spiewaj, bitwa, kolvator]) events(connection);
    },
    studio,
    samplerTiles,
    silence: hall.silence,
    stopAllMusic: hall.stopAllMusic,
  };
}
