import { isLoopbackAddr } from './operator.ts';

/** Adres urządzenia w sieci na sali; pusty dla tunelu i laptopa, bo ten dzielą wszyscy. */
export const ownAddress = (peer = ''): string => (isLoopbackAddr(peer) ? '' : peer);
