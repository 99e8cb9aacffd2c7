import {
  type ScreenMode,
  type ScreenStatePayload,
  type ScreenSwitchPayload,
  stageAfter,
  type TvStake,
} from '../../common/views.ts';
import { isLoopbackAddr } from '../access/operator.ts';
import type { Core } from '../core.ts';
import { type EventFamily, guarded, type PageConnection } from '../hub.ts';
import type { FirstSteps } from '../program/first-steps.ts';
import type { GameModeSwitch } from './game-mode.ts';
import { createGuestHub, type GuestHub } from './guest-hub.ts';
import { createMusicFrames } from './music-frames.ts';
import type { TvView } from './tv-view.ts';

export interface TvViews {
  readonly screenControllerMode: ScreenMode;
  addViews(views: readonly TvView[]): void;
  /** Pełne przejście, takie jak po kafelku w panelu; `resume` pomija ekran startowy gry. */
  screenSwitch(mode: ScreenMode, resume?: boolean): void;
  /**
   * Polecenie gry, które samo wprowadza ją na telewizor: tryb gry idzie za nim, a poprzednia czeka jak po kafelku.
   * Ekrany dowiadują się o nim dopiero z `announce`.
   */
  setView(mode: ScreenMode): void;
  /** Wysyła `screen_switch` z bieżącym widokiem; `fields` zastępują pola podane przez pokoje. */
  announce(fields?: Partial<ScreenSwitchPayload>): void;
  /** Mówi panelom, o co mają zapytać, zanim zabiorą telewizor. */
  tellStake(): void;
  /** Po każdym pełnym przejściu. */
  onSwitch(listener: (shown: ScreenMode) => void): void;
  musicFrames: ReturnType<typeof createMusicFrames>;
  guestHub: GuestHub;
  events: EventFamily;
}

const HOSTS = 'hosts';

/** Co pokazuje telewizor. Wszystko, co szczególne dla gry, stoi w jej wpisie na liście `views`. */
export function createTvViews(core: Core, gameModes: GameModeSwitch, firstSteps: FirstSteps): TvViews {
  const { io } = core;
  const views: TvView[] = [];
  const switchListeners: ((shown: ScreenMode) => void)[] = [];
  let screenControllerMode: ScreenMode = 'prezentacja';
  let stage: ScreenMode = screenControllerMode;
  let seen: TvView | undefined;
  let hasTv = false;
  const guestHub = createGuestHub(core, views, () => screenControllerMode);
  const musicFrames = createMusicFrames(core);

  function screenSwitch(wanted: unknown, resume = false, keep = false) {
    if (wanted !== 'prezentacja' && wanted !== 'welcome') firstSteps.markFirstStep('game');
    if (musicFrames.load(wanted)) return;
    const view = views.find(({ mode }) => mode === wanted);
    if (!view) return;

    show(view.mode);
    const returns = resume || (keep && view.isUnderWay?.() === true);
    musicFrames.hideGraphic();
    // Gra, która się potknie, nie zatrzyma telewizora na poprzednim widoku.
    guarded(`widoku ${view.mode}`, () => view.enter?.(returns));
    for (const tell of switchListeners) guarded('zmiany widoku', () => tell(view.mode));
    meetHall();
    announce();
    tellStake();
    view.entered?.();
  }

  function show(mode: ScreenMode) {
    screenControllerMode = mode;
    io.to(HOSTS).emit('tv_shows', mode);
    stage = stageAfter(mode, stage);
    guestHub.syncGuestApp();
    leaveHall();
    for (const view of views)
      if (view.mode !== mode) guarded(`widoku ${view.mode}`, () => view.elsewhere?.());
    const entering = views.find((view) => view.mode === mode)?.gameMode;
    if (entering) gameModes.setGameMode(entering, mode);
  }

  function setView(mode: ScreenMode) {
    show(mode);
    meetHall();
    tellStake();
  }

  const beforeHall = () =>
    views.find(({ mode, screens }) => mode === stage && (!screens || io.sockets.adapter.rooms.has(screens)));

  function leaveHall() {
    const left = seen;
    if (!left || left === beforeHall()) return;
    seen = undefined;
    guarded(`widoku ${left.mode}`, () => left.unseen?.());
  }

  function meetHall() {
    const met = beforeHall();
    if (!met || met === seen) return;
    seen = met;
    guarded(`widoku ${met.mode}`, () => met.seen?.());
  }

  /** Bez telewizora próbuje się gry przy biurku; z nim czeka ona na salę, także zanim pierwszy raz ją pokaże. */
  function meetTv() {
    if (hasTv) return;
    hasTv = true;
    for (const view of views) if (view !== seen) guarded(`widoku ${view.mode}`, () => view.unseen?.());
    // Quiz i Party mają wspólnych gości, a ci nie poszli za telewizorem nigdzie indziej.
    guarded('pierwszego widoku', () => seen?.seen?.());
  }

  // Strona gry wczytuje się po zmianie widoku, a po awarii programu dopiero, gdy wróci telewizor.
  io.sockets.adapter.on('join-room', (room: string) => {
    if (!seen && views.some(({ screens }) => screens === room)) meetHall();
  });
  io.sockets.adapter.on('delete-room', (room: string) => {
    if (room === seen?.screens) leaveHall();
  });

  function announce(fields?: Partial<ScreenSwitchPayload>) {
    io.emit('screen_switch', { ...switchPayload(), ...fields });
  }

  function stakeNow(): TvStake | null {
    for (const { mode, lostElsewhere } of views) {
      const question = lostElsewhere?.();
      if (question) return { mode, question };
    }
    return null;
  }
  const tellStake = () => void io.to(HOSTS).emit('tv_stake', stakeNow());

  const takesCodes = () => views.find(({ mode }) => mode === screenControllerMode)?.takesCodes?.() ?? false;
  let toldCodes: boolean | undefined;
  function tellCodes() {
    const now = takesCodes();
    if (now !== toldCodes) io.to(HOSTS).emit('tv_takes_codes', now);
    toldCodes = now;
  }

  const switchPayload = (): ScreenSwitchPayload =>
    Object.assign(
      { mode: screenControllerMode },
      ...views.map((view) => view.switchFields?.(screenControllerMode)),
    );

  const statePayload = (): ScreenStatePayload =>
    Object.assign({ mode: screenControllerMode }, ...views.map((view) => view.stateFields?.()));

  function welcomeTo(room: string, connection: PageConnection) {
    connection.socket.join(room);
    connection.socket.emit('screen_state', statePayload());
    for (const view of views) view.greet?.(connection);
  }

  const events: EventFamily = (connection) => {
    const { on, onHost, socket } = connection;
    if (connection.isOperator) {
      socket.join(HOSTS);
      socket.emit('tv_shows', screenControllerMode);
      socket.emit('tv_stake', stakeNow());
      socket.emit('tv_takes_codes', takesCodes());
      // Kody odsłania i zasłania tylko polecenie gospodarza, a jego obsługa kończy się przed następnym obrotem.
      socket.onAny(() => setImmediate(tellCodes));
    }
    on('screen_join', () => {
      meetTv();
      welcomeTo('screen_controller', connection);
      musicFrames.greet(socket);
    });
    onHost('admin_join', () => {
      if (!isLoopbackAddr(socket.handshake.address)) firstSteps.markFirstStep('admin');
      welcomeTo('admin_room', connection);
    });
    onHost('screen_switch', ({ mode, resume, keep }) =>
      screenSwitch(mode || 'prezentacja', Boolean(resume), Boolean(keep)),
    );
    musicFrames.events(connection);
  };

  return {
    get screenControllerMode() {
      return screenControllerMode;
    },
    addViews: (added) => views.push(...added),
    screenSwitch,
    setView,
    announce,
    tellStake,
    onSwitch: (listener) => switchListeners.push(listener),
    musicFrames,
    guestHub,
    events,
  };
}
