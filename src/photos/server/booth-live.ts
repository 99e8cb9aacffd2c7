/*
 * Wires the booth slideshow into the server as a room: it builds one feed, hands it to the HTTP
 * routes and binds the host's socket commands to it. A viewer who joins gets the current state at
 * once, and later changes arrive as broadcasts from the feed. Starting the room begins relay
 * polling and writes the beacon file, and closing the frame stops the polling.
 */
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Frame, Room } from '../../core/server/room.ts';
import { writeJson } from '../../core/server/storage/json-file.ts';
import { createBoothFeed, VIEW_ROOM } from './booth/feed.ts';
import type { DeviceToken } from './booth/feed-link.ts';
import { boothRoutes, withoutFolder } from './booth/routes.ts';

const LAN_BEACON_FILE = 'tramvela-quiz-lan.json';

/** Po tym pliku fotobudka na tym samym komputerze znajduje serwer. */
async function writeLanBeacon(tempDir: string, port: number) {
  // Loopback address, so the beacon is usable only by a process on this same machine.
  const api = `http://127.0.0.1:${port}/api`;
  const beacon = {
    pushItems: `${api}/booth-live/push-items`,
    status: `${api}/booth-live/status`,
    version: `${api}/version`,
    writtenAt: Date.now(),
  };
  // A failed write is only logged, so `start()` still resolves and the room runs without a beacon.
  await writeJson(join(tempDir, LAN_BEACON_FILE), beacon).catch(({ message }) =>
    console.warn('[booth-live] beacon:', message),
  );
}

/** Zdjęcia z fotobudki na telewizorze. Z `deviceToken` przekaźnik wydaje klucz do feedu konta. */
export function createBoothLive(frame: Frame, deviceToken: DeviceToken): Room {
  const tempDir = frame.env.TMPDIR || tmpdir();
  const feed = createBoothFeed(frame, tempDir, deviceToken);
  // The state restored from disk may belong to an event that ran out while the server was down, so
  // it is expired before a route or poll can use it.
  feed.expireEventIfNeeded();
  frame.onClose(feed.relay.stopPoll);

  return {
    routes: boothRoutes(feed, frame.rights),
    forGuests: { booth_live_state: withoutFolder },
    views: [{ mode: 'booth-live' }],
    events({ on, onHost, socket }) {
      on('booth_live_join', () => {
        feed.expireEventIfNeeded();
        socket.join(VIEW_ROOM);
        socket.emit('booth_live_state', feed.store.getPublicState());
      });
      onHost('booth_live_start', feed.startBoothLive);
      onHost('booth_live_stop', feed.stopBoothLive);
      onHost('booth_live_toggle', async (order) => void (await feed.toggleBoothLive(order)));
      onHost('booth_live_update_settings', async (input) => void (await feed.updateDisplaySettings(input)));
    },
    start() {
      feed.relay.startPoll();
      return writeLanBeacon(tempDir, frame.network.port);
    },
  };
}
