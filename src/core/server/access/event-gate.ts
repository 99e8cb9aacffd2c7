import '../../common/admin-auth.ts';
import { readRecord } from '../../common/read.ts';
import type { GameSocket } from '../core.ts';
import type { PairingLog } from './pairing-log.ts';

/** Stoi przed wszystkimi zdarzeniami połączenia; `hostEvents` to polecenia, które pokoje zgłosiły przez `onHost`. */
export function guardEvents(socket: GameSocket, log: PairingLog, hostEvents: ReadonlySet<string>): void {
  function refuse(event: string) {
    log.logPairingReject(socket, event);
    socket.emit('admin_auth_required', {
      event,
      reason: socket.handshake.auth.adminKey ? 'bad_key' : 'no_key',
    });
  }

  socket.use((packet, next) => {
    if (socket.data.isOperator) return next();
    const event = String(packet[0] ?? '');
    if (hostEvents.has(event)) return refuse(event);
    // Gość, który zgłasza się jako prowadzący, wchodzi jako gość.
    const claim = readRecord(packet[1]);
    if (claim?.role === 'admin') {
      packet[1] = { ...claim, role: 'guest' };
      refuse(event);
    }
    next();
  });
}
