/*
 * Runs the Orvessa game: its tile configuration, the on and off state, and the single tile that
 * may sound. Phones ask for a tile through toggle, the output passes the sound to the screens, and
 * their reports of progress and ending come back to the phones. The state lives in `config`,
 * `active`, `playing` and `usedIds`; the configuration is also kept in a file. The hall gets
 * functions to switch the game off or silence it when another part needs that.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { Router } from 'express';
import { readRecord, readText, textOf } from '../../core/common/read.ts';
import type { EventFamily } from '../../core/server/hub.ts';
import type { Frame } from '../../core/server/room.ts';
import { amendDocument, saveDocument, tellMark } from '../../core/server/storage/documents.ts';
import { readJson, writeJsonSync } from '../../core/server/storage/json-file.ts';
import { MUSIC_GAMES } from '../common/games.ts';
import { musicTilePlayPayload, readProgress } from '../common/play.ts';
import { type OrvessaConfig, readOrvessaConfig } from '../common/tiles.ts';
import { answer, bareOr, bodyOf, SUCCESS } from './answers.ts';
import type { Hall } from './hall.ts';
import { hasSound } from './music-folders.ts';
import { createOutput } from './output.ts';

const BUILT_IN = 'public/ovra-sampler-configs/Orvessa.json';

/** Osiem kafelków bez banków: jeden plik i jeden dźwięk naraz. */
export function createOrvessa(frame: Frame, hall: Hall) {
  const { places, devSync } = frame;
  const file = join(places.dataDir, 'orvessa-config.json');
  // Reads `playing`, which is declared a few lines lower, so createOutput may keep this function
  // but must not call it while it is being created.
  const isPlaying = () => playing !== null;
  const output = createOutput(frame, MUSIC_GAMES.orvessa, { silence, isPlaying });
  const { screens, phones } = output;
  // Tiles played since the last start. Switching off leaves them in place; only start clears them,
  // and a phone that joins later receives the whole set.
  const usedIds = new Set<string>();
  let config = readOrvessaConfig({});
  let active = false;
  let playing: string | null = null;

  // On the first run, when the data folder has no file yet, the built-in configuration is read and
  // copied there. If the copy fails, the game still works from memory. When nothing can be read,
  // the current `config` stays.
  function loadOrvessaConfig() {
    const isFirst = !existsSync(file);
    const stored = readJson(isFirst ? join(places.appDir, BUILT_IN) : file, readRecord);
    if (!stored) return;
    config = readOrvessaConfig(stored);
    if (!isFirst) return;
    try {
      writeJsonSync(file, config);
      console.log('   📋 Orvessa: utworzono config z Orvessa.json');
    } catch (error) {
      console.warn('⚠️ Orvessa: błąd ładowania:', (error as Error).message);
    }
  }

  async function save(next: OrvessaConfig, write = saveDocument) {
    // The write comes first, so when it fails `config` still holds what was last loaded or saved.
    await write(file, JSON.stringify(next, null, 2));
    config = next;
    devSync.devSyncWrite(BUILT_IN, file);
  }

  // Changes of `playing` go through here, so phones and the hall's audio monitor learn of each
  // one.
  function mark(tileId: string | null) {
    playing = tileId;
    phones().emit('orvessa_playing', { tileId });
    hall.emitAudioMonitorState();
  }

  function silence() {
    if (playing === null) return;
    output.cut();
    mark(null);
  }

  function announce(marks?: { usedIds: string[] }) {
    screens().emit('orvessa_state', { active, config });
    // Without `marks` the spread adds nothing and the message has no `usedIds`; start sends an
    // empty list on purpose, to clear the marks on phones.
    phones().emit('orvessa_state', { active, config, ...marks });
  }

  function start() {
    hall.stopOtherMusicGames('orvessa');
    active = true;
    usedIds.clear();
    announce({ usedIds: [] });
    if (playing !== null) mark(null);
    return SUCCESS;
  }

  function switchOff() {
    active = false;
    for (const pages of [screens(), phones()]) pages.emit('orvessa_state', { active });
    output.switchOff();
    mark(null);
    return SUCCESS;
  }

  // Touching the playing tile fades it out, touching another replaces it. A tile without audio, or
  // any touch while the game is off, changes nothing.
  async function toggle(tileId: string) {
    if (!active) return;
    if (playing === tileId) {
      screens().emit('orvessa_stop', { fadeOut: true });
      mark(null);
      return;
    }
    const tile = config.tiles.find(({ id }) => id === tileId);
    if (!tile?.audio) return;
    // Gdyby pliku nie było, dotknięcie ucięłoby to, co gra.
    if (isPlaying() && !(await hasSound(frame, tile.audio))) return output.tellFailure();
    output.play((to) => to.emit('orvessa_play', musicTilePlayPayload(tile, tileId)));
    usedIds.add(tileId);
    mark(tileId);
    phones().emit('orvessa_used', { tileId });
  }

  const events: EventFamily = (connection) => {
    output.joins(connection, {
      screen: (socket) => socket.emit('orvessa_state', { active, config }),
      phone: (socket) =>
        socket.emit('orvessa_state', { active, config, usedIds: [...usedIds], playingTileId: playing }),
    });
    connection.onHost('orvessa_toggle', (tile) => toggle(textOf(bareOr(tile, 'tileId')).trim()));
    const onReport = output.reportsOf(connection);
    onReport('orvessa_ended', ({ trackId, failed }) => {
      // A late report may concern a tile that has already been replaced: when B plays, the end of
      // A must not clear B. With nothing playing, `playing` is null and no text equals it.
      if (textOf(trackId) !== playing) return;
      output.endedOn(connection, failed, () => mark(null));
    });
    onReport('orvessa_progress', ({ trackId, progress }) => {
      if (textOf(trackId) !== playing) return;
      phones().emit('orvessa_progress', { tileId: playing, progress: readProgress(progress) });
    });
  };

  const routes = Router();
  routes.post('/start', answer(start));
  routes.post('/stop', answer(switchOff));
  routes.get(
    '/config',
    answer(() => {
      loadOrvessaConfig();
      tellMark(file);
      return { config, active };
    }),
  );
  routes.post(
    '/config',
    answer(async (req) => {
      const sent = readOrvessaConfig(bodyOf(req).config);
      // The graphic already set wins over the one sent with the tiles, so an editor opened earlier
      // cannot bring back an old one. With `a.png` set and `b.png` sent, `a.png` stays; `b.png` is
      // taken only when none is set. The PATCH route below is the way to change it.
      await save({ ...sent, screenGraphic: config.screenGraphic || sent.screenGraphic });
      if (active) announce();
      return SUCCESS;
    }),
  );
  routes.get(
    '/screen-graphic',
    answer(() => ({ screenGraphic: config.screenGraphic })),
  );
  routes.patch(
    '/screen-graphic',
    answer(async (req) => {
      // A missing value becomes an empty text, which removes the graphic.
      const screenGraphic = readText(bodyOf(req).screenGraphic, 2000)?.trim() ?? '';
      await save({ ...config, screenGraphic }, amendDocument);
      return { ...SUCCESS, screenGraphic };
    }),
  );

  loadOrvessaConfig();
  // The hall receives functions, not values, so it sees the state at the moment it asks.
  hall.add('orvessa', { isActive: () => active, isPlaying, switchOff, silence });
  return { routes, events };
}
