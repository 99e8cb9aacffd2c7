import type { RequestHandler } from 'express';
import type { GuestCopies } from './access/who-gets-what.ts';
import type { Core } from './core.ts';
import type { EventFamily } from './hub.ts';
import type { Joining } from './joining/joining.ts';
import type { Audio } from './media/audio/audio.ts';
import type { UploadStore } from './media/upload-store.ts';
import type { CallDesktop } from './program/desktop-bridge.ts';
import type { FirstSteps } from './program/first-steps.ts';
import type { AccessScreen } from './tablets/tablet-access.ts';
import type { GameModes } from './views/game-mode.ts';
import type { TvView } from './views/tv-view.ts';
import type { TvViews } from './views/tv-views.ts';
import type { Volumes } from './volumes.ts';

/** Wszystko, co rama serwera daje pokojom. */
export interface Frame extends Core {
  readonly uploads: UploadStore;
  readonly audio: Audio;
  readonly joining: Joining;
  readonly volumes: Volumes;
  readonly firstSteps: FirstSteps;
  readonly gameModes: GameModes;
  readonly tv: TvViews;
  readonly callDesktop: CallDesktop;
}

/** Wszystko, co pokój oddaje ramie. Sprzątanie po sobie zgłasza przez `onClose`. */
export interface Room {
  /** Za bramką zapisu, przed dziennikiem żądań i stronami. */
  routes?: RequestHandler;
  /** Trasy, których żądania mają trafić do dziennika. */
  loggedRoutes?: RequestHandler;
  /** Co nowa strona musi dostać, zanim przyjdą głośności i stan quizu. */
  greeting?: EventFamily;
  events?: EventFamily;
  /** Wiadomości z ukrytą odpowiedzią: co zostaje z nich dla stron bez praw gospodarza. */
  forGuests?: GuestCopies;
  views?: readonly TvView[];
  /** Ekran, na którym stoją kody dla tabletów. */
  accessScreen?: AccessScreen;
  /** Zapis z adresami plików, których pokój teraz używa, choć nie wymienia ich nic na dysku. */
  liveContent?(): unknown;
  /** Serwer już przyjmuje strony: pora na porty, zegary i pracę w tle. */
  start?(): void | Promise<void>;
}
