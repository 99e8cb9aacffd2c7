/*
 * Keeps one shared join address with its QR code, and draws a separate code for a tablet that asks
 * for it. The shared pair changes only through refreshQr, so a reader of current gets the last
 * pair stored, which is blank until the first drawing succeeds.
 */
import type { EventFamily } from '../../../core/server/hub.ts';
import type { Frame } from '../../../core/server/room.ts';
import { tunnelOrigin } from '../../../core/server/tablets/tablet-access.ts';
import { type JoinCode, TABLET_PAGE } from '../common/join-code.ts';

const CONTESTANT_CODE = { width: 220, margin: 2 };

export interface JoinCodes {
  readonly current: JoinCode;
  refreshQr(): Promise<void>;
  events: EventFamily;
}

export function createJoinCodes({ joining, network }: Frame): JoinCodes {
  let current: JoinCode = { joinUrl: '', qr: '' };
  const plainOrigin = () => `http://${network.ip}:${network.port}`;
  // Urządzenia gości nie znają naszego certyfikatu, więc w sieci na sali wchodzą po HTTP.
  const getJoinUrl = () => `${tunnelOrigin(joining) ?? plainOrigin()}${TABLET_PAGE}`;

  async function refreshQr() {
    const joinUrl = getJoinUrl();
    const qr = await joining.milionerzyQr(joinUrl);
    // The address is worked out again after the wait, because it may have changed while the code
    // was being drawn. A late code for an old address is dropped, and so is an empty drawing; the
    // previous pair then stays.
    if (qr && joinUrl === getJoinUrl()) current = { joinUrl, qr };
  }

  const events: EventFamily = ({ on, socket }) => {
    on('milionerzy_request_qr_player', async () => {
      const origin = network.httpsPort ? `https://${network.ip}:${network.httpsPort}` : plainOrigin();
      const url = `${origin}${TABLET_PAGE}`;
      const qrCode = await joining.draw(url, CONTESTANT_CODE).catch(() => undefined);
      socket.emit('milionerzy_qr_player', { qrCode, url });
    });
  };

  return {
    get current() {
      return current;
    },
    refreshQr,
    events,
  };
}
