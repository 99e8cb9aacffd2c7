/*
 * Builds one set of access codes (local address, tunnel, Wi-Fi) and delivers it to the game
 * screens listed in `screens`. The state lives in `joining`: host events change it, then a
 * broadcast rebuilds the payload and sends it to each screen's room under that screen's own event.
 * A screen can also ask for the payload and gets the reply alone.
 */
import type { PageToServer, ServerToPage } from '../../common/events.ts';
import { readText, textOf } from '../../common/read.ts';
import type { AccessLink, MilionerzyAccessPayload } from '../../common/tablet-access.ts';
import { guarded } from '../hub.ts';
import { normalizePinggyUrl } from '../joining/tunnel-address.ts';
import type { Frame, Room } from '../room.ts';

/**
 * Keeps only the event names whose sole argument is the access payload, so a screen with a
 * mismatched reply event fails type checking.
 */
type AccessReply = {
  [E in keyof ServerToPage]: Parameters<ServerToPage[E]> extends [MilionerzyAccessPayload] ? E : never;
}[keyof ServerToPage];

/** Ekran gry, który pokazuje te kody: siedzi w `room`, pyta o nie `request`, a dostaje je w `reply`. */
export interface AccessScreen {
  room: string;
  request: keyof PageToServer;
  reply: AccessReply;
}

/** Początek adresu przez tunel; `null`, gdy tunelu nie ma. */
export function tunnelOrigin({ currentPinggyUrl: address }: Frame['joining']): string | null {
  // The fallback drops one trailing slash, because callers append `/gra` and would otherwise get a
  // double slash.
  return address && (normalizePinggyUrl(address) ?? address.replace(/\/$/, ''));
}

/** Kody na ekranach gier z tabletami. */
export function createTabletAccess({ io, joining }: Frame, screens: readonly AccessScreen[]): Room {
  const link = async (url: string): Promise<AccessLink> => ({ url, qr: await joining.milionerzyQr(url) });

  async function milionerzyAccessPayload(): Promise<MilionerzyAccessPayload> {
    const localUrl = joining.localGameUrl();
    const origin = tunnelOrigin(joining);
    const [local, tunnel] = await Promise.all([link(localUrl), origin ? link(`${origin}/gra`) : null]);
    // Obraz nowego adresu powstaje dłużej, więc spóźniona wiadomość przykryłaby świeższą.
    if (localUrl !== joining.localGameUrl() || origin !== tunnelOrigin(joining)) {
      return milionerzyAccessPayload();
    }
    return {
      local,
      tunnel,
      tunnelRunning: joining.tunnelProcess !== null,
      wifi: joining.milionerzyWifi,
      show: { ...joining.milionerzyAccessShow },
    };
  }

  async function broadcastMilionerzyAccess() {
    const access = await milionerzyAccessPayload();
    for (const { room, reply } of screens) io.to(room).emit(reply, access);
  }
  joining.onAccessChange(() => guarded('kodów dla tabletów', broadcastMilionerzyAccess));

  // An empty `ssid` clears the network and counts as success. When the code cannot be made, it
  // returns false before touching `joining`, so the previous network stays on the screens.
  async function setWifiCode(ssid: string, password?: string, wifiType?: string): Promise<boolean> {
    const code = ssid ? await joining.generateWiFiQR(ssid, password, wifiType) : null;
    if (ssid && !code) return false;
    const image = code && (await joining.milionerzyQr(code.wifiString));
    joining.milionerzyWifi = code && { ...code.qr, qrCode: image ?? code.qr.qrCode };
    return true;
  }

  const events: Room['events'] = ({ on, onHost, socket }) => {
    for (const { request, reply } of screens) {
      on(request, async () => void socket.emit(reply, await milionerzyAccessPayload()));
    }
    onHost('milionerzy_access_show', async ({ key, on: shown }) => {
      // The key arrives from a browser and is used to write into shared state, so anything but
      // these three names is dropped.
      if (key !== 'wifi' && key !== 'local' && key !== 'tunnel') return;
      joining.milionerzyAccessShow[key] = Boolean(shown);
      await broadcastMilionerzyAccess();
    });
    onHost('milionerzy_wifi_qr', async ({ ssid, password, wifiType }) => {
      // Trimming comes before the length limit: ' Wesele ' becomes 'Wesele', and a name of spaces
      // becomes empty, which removes the network.
      const name = textOf(ssid).trim().slice(0, 64);
      if (await setWifiCode(name, readText(password, 128), readText(wifiType, 10))) {
        await broadcastMilionerzyAccess();
      } else {
        // Only the host who asked hears of the failure; nothing changed for the others.
        socket.emit('milionerzy_wifi_error', 'Nie udało się zrobić kodu QR sieci');
      }
    });
  };

  return { events };
}
