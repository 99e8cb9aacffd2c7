/*
 * Serves the host's own music games: listing, saving, showing the old lists and starting one. The
 * games live in the store from `createStudioFile`, which takes its import from the folders of both
 * engines, while playing goes to the `spiewaj` player even for games that came from `bitwa`. A
 * save also queues copies of the tracks, tells the connected pages and calls the listeners that
 * other rooms registered through `studio`.
 */
import { Router } from 'express';
import { musicGamePlayUrl } from '../../core/common/play-address.ts';
import { recordsOf, textOf } from '../../core/common/read.ts';
import { guarded } from '../../core/server/hub.ts';
import { Refusal } from '../../core/server/refusal.ts';
import type { Frame } from '../../core/server/room.ts';
import { cleanMusicGame, type LegacyList, type MusicGame, type MusicGamesReply } from '../common/studio.ts';
import { readTrackList } from '../common/tracks.ts';
import { answer, bodyOf } from './answers.ts';
import type { ListGame } from './list-game.ts';
import { createStudioFile } from './studio-file.ts';

/** Gry ze studia dla innych pokoi. */
export interface MusicStudio {
  /** Czyta plik za każdym razem; uszkodzony znaczy: nie ma gier. */
  loadGames(): MusicGame[];
  /** Kopia o wspólnej głośności, a dopóki jej nie ma, sam plik. */
  playUrl(track: { audio: string }): Promise<string>;
  /** Po każdym zapisie w studiu. */
  onGamesChanged(listener: () => void): void;
}

/** Własne gry gospodarza; gra nimi silnik Vavedor erera. */
export function createStudio(frame: Frame, engines: Record<LegacyList['engine'], ListGame>) {
  const { normalisation } = frame.audio;
  const { player } = engines.spiewaj;
  const listeners: (() => void)[] = [];

  /** Ostatnio używana lista idzie pierwsza. */
  function readLegacyMusicConfigs(engine: LegacyList['engine']): LegacyList[] {
    const { folder } = engines[engine];
    const last = folder.lastUsed();
    // The last used name is lifted to the front and the rest follow in Polish alphabetical order:
    // with `b` last used, `c`, `a`, `b` becomes `b`, `a`, `c`.
    const names = folder
      .names()
      .sort((a, b) => Number(b === last) - Number(a === last) || a.localeCompare(b, 'pl'));
    // A list that cannot be read is left out, so one bad file does not block the import of the
    // others.
    return names.flatMap((name) => {
      const stored = folder.readIfSound(name);
      if (!stored) return [];
      // A list without banks becomes a single bank bearing the list's own name, so the import
      // meets one shape. Only the name and the tracks of each bank are carried over.
      const { banks, tracks = [], screenGraphic } = readTrackList(stored);
      const plain = (banks ?? [{ name, tracks }]).map((bank) => ({ name: bank.name, tracks: bank.tracks }));
      return [{ engine, name, screenGraphic: textOf(screenGraphic), banks: plain }];
    });
  }
  const oldLists = () => [...readLegacyMusicConfigs('spiewaj'), ...readLegacyMusicConfigs('bitwa')];
  const { loadMusicGames, saveMusicGames } = createStudioFile(frame.places, oldLists);

  const routes = Router();
  routes.get(
    '/',
    answer(async (): Promise<MusicGamesReply> => {
      const games = loadMusicGames();
      const loudness = await normalisation.musicNormStatus(games);
      return { games, activeId: player.studioGameId() ?? null, loudness };
    }),
  );
  routes.post(
    '/',
    answer(async (req) => {
      const sent = bodyOf(req).games;
      // A missing list is refused, but an empty array is a valid save and leaves the host with no
      // games.
      if (!Array.isArray(sent)) throw new Refusal(400, 'Brak listy gier.');
      const games = recordsOf(sent).map(cleanMusicGame);
      // Awaited before anything is announced: if the save fails, no copies are queued and neither
      // pages nor listeners hear of a change.
      await saveMusicGames(games);
      player.queueCopies({ banks: games });
      frame.io.emit('music_games_updated', { count: games.length });
      for (const tell of listeners) guarded('zmiany gier muzycznych', tell);
      return { ok: true, count: games.length };
    }),
  );
  routes.get(
    '/legacy',
    answer(() => ({ configs: oldLists() })),
  );
  routes.post(
    '/start',
    answer((req) => {
      // Looked up in the stored games rather than taken from the request, so a start plays the
      // last saved version.
      const game = loadMusicGames().find(({ id }) => id === textOf(bodyOf(req).id));
      if (!game) throw new Refusal(404, 'Nie ma takiej gry.');
      const { id, name, icon, tracks, screenGraphic } = game;
      // The player works with banks, so the game is wrapped into one bank under its own id and
      // name.
      player.startWith({ banks: [{ id, name, icon, tracks }], screenGraphic, musicGameId: id });
      return { ok: true, id, name };
    }),
  );

  const studio: MusicStudio = {
    loadGames() {
      try {
        return loadMusicGames();
      } catch {
        // Odczyt już ostrzegł w logu, a gospodarzowi powie o tym strona studia.
        return [];
      }
    },
    playUrl: async ({ audio }) =>
      (await normalisation.musicGameNormalizedUrl(audio)) ?? musicGamePlayUrl(audio),
    // Listeners stay for as long as the studio exists; there is no way to take one back.
    onGamesChanged: (listener) => listeners.push(listener),
  };
  return { routes, studio };
}
