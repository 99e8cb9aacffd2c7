import type { IncomingHttpHeaders } from 'node:http';
import { isLoopbackAddr } from './operator.ts';

/** Adres urządzenia w sieci na sali; pusty dla tunelu i laptopa, bo ten dzielą wszyscy. */
export const ownAddress = (peer = ''): string => (isLoopbackAddr(peer) ? '' : peer);

/** Gościa z tunelu tunel przedstawia w nagłówku. W sieci na sali każdy mógłby go zmyślić, więc tam się nie liczy. */
export const guestAddress = (peer: string | undefined, headers: IncomingHttpHeaders): string =>
  ownAddress(peer) || String(headers['cf-connecting-ip'] ?? '');
