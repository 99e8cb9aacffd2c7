/*
 * Builds the host's phone panel and ties the tabs, game panels, TV switching, camera, link state
 * and signal meter to one connection. A single panel object holds what the frame is drawn from;
 * each change makes a new object and renders the whole frame into the body. User actions come in
 * through commands, while server messages and link events go straight to the same change function.
 * The first render has to come before the cards are mounted, because they look up their elements
 * in the page.
 */
import { render } from 'lit';
import type { ScreenMode } from '../../../core/common/views.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { dropDeadConnections } from '../../../ui/web/dead-connections.ts';
import { byId } from '../../../ui/web/dom.ts';
import { toggleFullScreen } from '../../../ui/web/full-screen.ts';
import { watchGestures } from '../../../ui/web/panel-gestures.ts';
import { mountCamera } from './camera/camera.ts';
import { mountGuestTablets } from './guest-tablets.ts';
import { mountGuestWifi } from './guest-wifi.ts';
import { watchLink } from './link.ts';
import { arrived, markedMode, type Panel, panelOf, remember, rememberedPanel, withFrame } from './panel.ts';
import { gamePanels, mountMusicTab } from './rooms.ts';
import { createShows } from './shows.ts';
import { mountSignalMeter } from './signal-meter.ts';
import { createTvSwitch } from './tv-switch.ts';
import { type Commands, panelView } from './views.ts';
import { mountVolumes } from './volumes.ts';

const WIFI_CARD = '#ust-wifi';
const WATCH_MS = 5000;
/** Karta przewija się dopiero, gdy zakładka stoi. */
const TAB_DRAWN_MS = 120;

/** Panel prowadzącego na telefonie. */
export function openPhonePanel(connection: Connection): void {
  let panel = rememberedPanel();

  // Every change passes through withFrame, so an open panel gets its frame on whichever change
  // first finds the link online, without a separate step at the call sites.
  function show(next: Panel) {
    panel = withFrame(next);
    render(panelView(panel, commands), document.body);
  }
  const change = (fields: Partial<Panel>) => show({ ...panel, ...fields });
  const mark = (tapped: ScreenMode) => change({ tapped });

  /** Kafelek, po którym karta „Admin” ma otworzyć panel nowej gry, a nie poprzedniej. */
  let chosen: ScreenMode | undefined;

  const commands: Commands = {
    showTab(tab) {
      change({ tab });
      remember(panel);
      // Od połączenia panelu doszły i odeszły tablety, a karta je liczy.
      if (tab === 'ust') connection.send('guest_party_get');
      // Opens a game's panel only if its tile was the last one accepted and the TV is marked with
      // that mode. After tapping kolo, going to Admin opens the kolo panel; if the TV has since
      // moved to quiz, nothing matches and the open panel stays. Visiting another tab keeps
      // chosen, while entering Admin uses it up.
      const game = gamePanels.find(({ tv }) => tv === chosen && tv === markedMode(panel));
      if (tab !== 'admin') return;
      chosen = undefined;
      if (game && game !== panel.open) commands.openAdm(game.key);
    },
    openAdm(key) {
      change({ open: panelOf(key) });
      remember(panel);
      byId('tab-admin').scrollTop = 0;
      panel.open?.opened?.(tools);
    },
    tapTile(tile) {
      if (tv.tapTile(tile)) chosen = tile.mode;
    },
    putOnTv: (open) => tv.putOnTv(open),
    retry: () => retry(),
    startWifiWalkTest: () => signal.startWifiWalkTest(),
    toggleFullScreen,
  };

  // Creates the elements that byId finds below. The commands handed to the view refer to tools,
  // tv, retry and signal, constants assigned further down, so none of those commands may run
  // before its constant is set.
  show(panel);
  const camera = mountCamera(connection, { card: byId('panel-kamera'), tookTv: () => mark('camera') });
  function switchTv(mode: ScreenMode) {
    // The camera stream is stopped only when send reports success; otherwise the TV was not asked
    // to change and the stream goes on.
    if (connection.send('screen_switch', { mode })) camera.stopCameraStream();
  }
  const shows = createShows(switchTv, () => markedMode(panel));
  const tools = { connection, camera, shows, cover: (uncover?: () => void) => change({ uncover }) };
  const tv = createTvSwitch(tools, () => panel, mark);
  for (const { key, mount } of gamePanels) mount?.(byId(`panel-${key}`), tools);
  const linked = gamePanels.find((entry) => entry.linked?.(location.hash));
  if (linked) commands.showTab('admin');
  // A panel matched by the address hash wins over the remembered one. With neither, the empty key
  // matches no panel, open becomes undefined and the list is shown.
  commands.openAdm((linked ?? panel.open)?.key ?? '');

  connection.onConnect(() => void connection.send('admin_join'));
  // Any link change drops the unconfirmed tile and forgets frames whose page did not load, so
  // withFrame can add the open one again once online.
  const retry = watchLink(connection, (link) => change({ link, tapped: undefined, framed: arrived(panel) }));
  let missing = 0;
  setInterval(() => {
    // Two failed checks in a row are needed: with 2 frames wanted and 1 loaded, the count is 1
    // after one check and 2 five seconds later, which triggers the reconnect. This gives a slow
    // page time to load, and one good or offline check resets the count.
    missing = connection.connected && arrived(panel).size < panel.framed.size ? missing + 1 : 0;
    if (missing < 2) return;
    // Łącze, które nie dowiozło panelu, mogło zamilknąć całe. Z nowym panel wczyta się jeszcze raz.
    missing = 0;
    dropDeadConnections();
    connection.reconnect();
  }, WATCH_MS);
  // Ten stan dostaje tylko gospodarz, więc kończy on też odmowę.
  connection.on('screen_state', ({ mode }) => change({ tvMode: mode, tapped: undefined, paired: true }));
  connection.on('screen_switch', ({ mode }) => change({ tvMode: mode, tapped: undefined }));
  connection.on('admin_auth_required', () => change({ tapped: undefined, paired: false }));

  const signal = mountSignalMeter(connection, {
    stars: byId('wifi-signal-stars'),
    walk: byId('wifi-walk-overlay'),
  });
  mountMusicTab(byId('tab-gry'), connection);
  mountVolumes(byId('volumes'), connection);
  mountGuestTablets(byId('guest-tablets'), connection);
  const showWifiCard = mountGuestWifi(byId('guest-wifi'), connection);
  window.pwaOpenWifiSettings = () => {
    commands.showTab('ust');
    setTimeout(showWifiCard, TAB_DRAWN_MS);
  };
  if (location.hash === WIFI_CARD) window.pwaOpenWifiSettings();

  function gesture(type: unknown) {
    if (type === 'tramvela_pwa_three_swipe') tv.toggleCameraSwipe();
    if (type === 'tramvela_pwa_swipe_right') window.toggleSamplerOverlay?.();
  }
  watchGestures(document, gesture);
  // Pages in frames can pass gestures up as messages; those from another origin are ignored, and
  // data may be null.
  addEventListener('message', ({ origin, data }) => origin === location.origin && gesture(data?.type));
}
