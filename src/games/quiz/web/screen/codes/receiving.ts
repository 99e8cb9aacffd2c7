import type { Connection } from '../../../../../ui/web/connection.ts';
import type { JoinCodes } from '../scene.ts';

/** Zbiera obrazy kodów: serwer przysyła każdy osobno i osobno je wycofuje. */
export function receiveJoinCodes(connection: Connection, changed: () => void): JoinCodes {
  const codes: JoinCodes = {};
  const take = (received: JoinCodes) => {
    Object.assign(codes, received);
    changed();
  };
  connection.on('qr_code', (image) => take({ tunnel: image ?? undefined }));
  connection.on('qr_local_game', (code) => take({ local: code?.qrCode ?? undefined }));
  connection.on('qr_wifi', (code) =>
    take({ wifi: code?.qrCode ?? undefined, wifiName: code?.ssid ?? undefined }),
  );
  connection.on('qr_admin', (code) =>
    take({ admin: code?.qrCode || undefined, adminUrl: (code?.qrCode && code.url) || undefined }),
  );
  return codes;
}
