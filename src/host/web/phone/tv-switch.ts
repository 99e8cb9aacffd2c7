import type { ScreenMode } from '../../../core/common/views.ts';
import { TramvelaAdminKey } from '../../../ui/web/admin-key.ts';
import { toast } from '../../../ui/web/toast.ts';
import { markedMode, type Panel } from './panel.ts';
import { type GamePanel, type PhoneTools, type ScreenTile, screenTiles, TV_NAMES } from './rooms.ts';

export interface TvSwitch {
  tapTile(tile: ScreenTile): void;
  /** Przycisk „DAJ NA TV” otwartego panelu. */
  putOnTv(panel: GamePanel): void;
  /** Trzy palce: kamera na telewizor, a drugi raz z powrotem do tego, co było. */
  toggleCameraSwipe(): void;
}

export function createTvSwitch(
  tools: PhoneTools,
  panel: () => Panel,
  marked: (mode: ScreenMode) => void,
): TvSwitch {
  const { connection, camera, shows } = tools;
  let beforeCamera: ScreenMode | undefined;

  /** Bez połączenia i bez klucza nic nie wychodzi, nie zaznacza się i nie włącza kamery. */
  function canSwitch(): boolean {
    if (!panel().paired) TramvelaAdminKey.showPairing();
    return connection.connected && panel().paired;
  }

  function switchTo(mode: ScreenMode, gameMode?: ScreenTile['gameMode']) {
    camera.stopCameraStream();
    if (gameMode) connection.send('set_game_mode', gameMode);
    shows.stop();
    connection.send('screen_switch', { mode, keep: true });
    marked(mode);
  }

  function tapTile({ mode, gameMode, tap, tapAgain }: ScreenTile) {
    if (!canSwitch()) return;
    if (shows.has(mode)) shows.toggle(mode);
    else if (tapAgain && markedMode(panel()) === mode) tapAgain(tools);
    else if (tap) tap(tools);
    else switchTo(mode, gameMode);
  }

  return {
    tapTile,
    putOnTv({ tv, name }) {
      if (markedMode(panel()) === tv || !canSwitch()) return;
      const tile = screenTiles.find(({ mode }) => mode === tv);
      if (shows.has(tv)) shows.putOnTv(tv);
      else if (tile) tapTile(tile);
      else switchTo(tv);
      toast(`📺 Na TV: ${name}`);
    },
    toggleCameraSwipe() {
      if (!canSwitch()) return;
      const shown = markedMode(panel());
      if (shown !== 'camera' && !camera.live) {
        beforeCamera = shown;
        toast('📷 Kamera na TV');
        void camera.showOnTv();
        return;
      }
      const mode = beforeCamera && beforeCamera !== 'camera' ? beforeCamera : 'prezentacja';
      camera.stopCameraStream();
      connection.send('screen_switch', { mode, resume: true });
      marked(mode);
      toast(`📷 Kamera wyłączona → ${TV_NAMES[mode]}`);
    },
  };
}
