/*
 * Decides which game page guests are sent to and tells them when that changes. The choice starts
 * from a small JSON file, then follows the TV whenever the shown view has a guest page, and
 * otherwise stays on the last game. A host can mark the party as ended; that mark travels with the
 * page info until a host withdraws it or the TV shows a view with a guest page.
 */
import { join } from 'node:path';
import { readNumber, readRecord } from '../../common/read.ts';
import type { GuestAppInfo, ScreenMode } from '../../common/views.ts';
import type { Core } from '../core.ts';
import type { EventFamily } from '../hub.ts';
import { readJson, writeJson } from '../storage/json-file.ts';
import type { TvView } from './tv-view.ts';

const REMEMBERED_MS = 6 * 3600 * 1000;

export interface GuestHub {
  /** Telewizor zmienił widok: goście idą za nim, jeśli ma dla nich stronę. */
  syncGuestApp(): void;
  /** Co `/gra` pokazuje teraz gościom. */
  guestAppPayload(): GuestAppInfo;
  events: EventFamily;
}

/** Jeden adres dla gości, `/gra`: pamięta, którą grę ma pokazać. */
export function createGuestHub(
  { io, places }: Core,
  views: readonly TvView[],
  tvView: () => ScreenMode,
): GuestHub {
  const file = join(places.dataDir, 'gra-ostatnia.json');
  const guestPage = (mode: ScreenMode | null) => views.find((view) => view.mode === mode)?.guestPage;
  let guestAppMode = readLastGame();
  let guestPartyEnded = false;

  function readLastGame(): ScreenMode | null {
    const saved = readRecord(readJson(file));
    // Widoki dochodzą później; nazwę, której nie ma wśród nich, odsieje `guestPage`.
    const mode = saved?.mode as ScreenMode | undefined;
    // When `at` gives no number it counts as 0, which is 1970, so the entry is too old. Five hours
    // ago passes, seven hours ago gives null.
    return mode && Date.now() - (readNumber(saved?.at) ?? 0) < REMEMBERED_MS ? mode : null;
  }

  function guestAppPayload(): GuestAppInfo {
    // The remembered game goes before the TV's own view: with `milionerzy` remembered and the
    // camera on the TV, guests still get `milionerzy`.
    const mode = [guestAppMode, tvView()].find((candidate) => guestPage(candidate)) ?? 'quiz';
    const { url, name } = guestPage(mode) ?? { url: '/vote.html', name: 'Tramvela Quiz' };
    return { mode, url, name, ended: guestPartyEnded };
  }

  function syncGuestApp() {
    const shown = tvView();
    // Showing the remembered game again does nothing, unless the party was ended; then it opens
    // the party again.
    if (!guestPage(shown) || (shown === guestAppMode && !guestPartyEnded)) return;
    guestAppMode = shown;
    guestPartyEnded = false;
    writeJson(file, { mode: shown, at: Date.now() }, { indent: 0 }).catch((error: Error) =>
      console.warn('⚠️ gra-ostatnia.json:', error.message),
    );
    tell();
  }

  const partyState = () => ({
    ended: guestPartyEnded,
    tablets: io.sockets.adapter.rooms.get('guest_hub')?.size ?? 0,
  });

  function tell() {
    io.to('guest_hub').emit('guest_app', guestAppPayload());
    io.to('admin_room').emit('guest_party_state', partyState());
  }

  const events: EventFamily = ({ on, onHost, socket }) => {
    on('guest_hub_join', () => {
      socket.join('guest_hub');
      socket.emit('guest_app', guestAppPayload());
    });
    onHost('guest_party_end', ({ on: ended }) => {
      if (!socket.rooms.has('admin_room')) return;
      guestPartyEnded = ended !== false;
      tell();
    });
    on('guest_party_get', () => {
      socket.emit('guest_party_state', partyState());
    });
  };

  return { syncGuestApp, guestAppPayload, events };
}
