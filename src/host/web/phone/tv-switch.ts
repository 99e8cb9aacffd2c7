import type { ScreenMode } from '../../../core/common/views.ts';
import { TramvelaAdminKey } from '../../../ui/web/admin-key.ts';
import { toast } from '../../../ui/web/toast.ts';
import { markedMode, type Panel } from './panel.ts';
import { type GamePanel, type PhoneTools, type ScreenTile, screenTiles, TV_NAMES } from './rooms.ts';

export interface TvSwitch {
  /** Fałsz, gdy nic nie wyszło. */
  tapTile(tile: ScreenTile): boolean;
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
  function canSwitch(mode: ScreenMode): boolean {
    if (!panel().paired) TramvelaAdminKey.showPairing();
    return connection.connected && panel().paired && connection.mayTakeTv(mode);
  }

  function switchTo(mode: ScreenMode) {
    connection.send('screen_switch', { mode, keep: true });
    // Zatrzymane wcześniej gasłyby na oczach sali: pokaz skoczyłby na ostatnie zdjęcie, a kamera zostawiła pusty ekran.
    camera.stopCameraStream();
    shows.stop();
    marked(mode);
  }

  function tapTile({ mode, tap, tapAgain }: ScreenTile): boolean {
    if (!canSwitch(mode)) return false;
    const isOnTv = markedMode(panel()) === mode;
    if (shows.has(mode)) (isOnTv ? shows.switchOff : shows.putOnTv)(mode);
    else if (tapAgain && isOnTv) tapAgain(tools);
    else if (tap) tap(tools);
    else switchTo(mode);
    return true;
  }

  return {
    tapTile,
    putOnTv({ tv, name }) {
      const tile = screenTiles.find(({ mode }) => mode === tv);
      if (markedMode(panel()) === tv || !tile || !tapTile(tile)) return;
      toast(`📺 Na TV: ${name}`);
    },
    toggleCameraSwipe() {
      const shown = markedMode(panel());
      if (shown !== 'camera' && !camera.live) {
        if (!canSwitch('camera')) return;
        beforeCamera = shown;
        toast('📷 Kamera na TV');
        void camera.showOnTv();
        return;
      }
      const mode = beforeCamera && beforeCamera !== 'camera' ? beforeCamera : 'prezentacja';
      if (!canSwitch(mode)) return;
      connection.send('screen_switch', { mode, resume: true });
      camera.stopCameraStream();
      marked(mode);
      toast(`📷 Kamera wyłączona → ${TV_NAMES[mode]}`);
    },
  };
}
