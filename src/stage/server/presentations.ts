/*
 * Builds the presentation part of the stage as one room. A single store, one set of backgrounds
 * and one live presentation are created here and shared by the HTTP routes and the socket events.
 * The loading of the last presentation begins while the room is being built, before the routes
 * exist. Other rooms follow the logo through a list of listeners that they join afterwards.
 */
import { Router } from 'express';
import { textOf } from '../../core/common/read.ts';
import type { Frame, Room } from '../../core/server/room.ts';
import { createBackgrounds } from './backgrounds.ts';
import type { Captions } from './captions.ts';
import { createLivePresentation } from './live-presentation.ts';
import { presentationRoutes } from './presentation-routes.ts';
import { createPresentationStore } from './presentation-store.ts';

export interface Presentations extends Room {
  /** Logo prezentacji na żywo; puste, gdy nie ma własnego. */
  logo(): string;
  onLogoChange(listener: () => void): void;
}

export function createPresentations(frame: Frame, captions: Captions): Presentations {
  const logoListeners: (() => void)[] = [];
  const store = createPresentationStore(frame);
  const backgrounds = createBackgrounds(frame.io);
  const live = createLivePresentation(frame, {
    store,
    backgrounds,
    applyCaptionStyle: captions.applyNapis2StyleKeepText,
    logoChanged() {
      for (const tell of logoListeners) tell();
    },
  });
  live.loadLastPrezentacjaFromDisk();

  const { uploadsDir } = frame.places;
  const files = presentationRoutes({
    rights: frame.rights,
    store,
    live,
    backgrounds,
    uploadsDir,
    captionStyle: captions.style,
    listChanged: () => void frame.io.to('admin_room').emit('prezentacje_updated'),
  });
  return {
    routes: Router().use(files, backgrounds.routes),
    views: [{ mode: 'prezentacja', isUnderWay: live.isUnderWay }],
    liveContent: live.panelPictures,
    events(connection) {
      live.events(connection);
      backgrounds.events(connection);
    },
    // Looked up at each call, so the answer follows whichever presentation is live at that moment.
    logo: () => textOf(live.config?.logo),
    // There is no way to unsubscribe, so a listener has to be fit to run for as long as the room
    // exists.
    onLogoChange: (listener) => logoListeners.push(listener),
  };
}
