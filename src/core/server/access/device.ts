import { readText } from '../../common/read.ts';
import type { GameSocket } from '../core.ts';

const LONGEST_MARK = 40;

/** Telefon bez strony gościa przedstawia się sam; `deviceOf` czyta wtedy to. */
export function nameDevice(socket: GameSocket, mark: unknown): void {
  socket.data.device = readText(mark, LONGEST_MARK) ?? '';
}

/** Znak przeglądarki, z której gra gość; pusty, gdy się nie przedstawiła. Zna go tylko ona i serwer. */
export function deviceOf({ data, handshake }: GameSocket): string {
  return data.device ?? readText(handshake.auth.device, LONGEST_MARK) ?? '';
}

/** Znak otwartej strony: po przerwie wraca z nim w nowym połączeniu. */
export const openedPageOf = ({ handshake }: GameSocket): string | undefined =>
  readText(handshake.auth.opened, LONGEST_MARK);
