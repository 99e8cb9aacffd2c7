import type { Frame } from '../room.ts';
import { pastedTunnelUrl } from './tunnel-address.ts';

export interface PublicOrigin {
  localOrigin: string;
  tunnelOrigin: string | null;
}

export const getPublicOrigin = ({ network, joining }: Frame): PublicOrigin => ({
  localOrigin: `http://${network.ip}:${network.port}`,
  tunnelOrigin: pastedTunnelUrl(joining.currentPinggyUrl),
});

/** Strona tego serwera dla gości: przez tunel, gdy jest, bo ten działa i w Wi-Fi, i na LTE. */
export function publicAddress(frame: Frame, path: string): string {
  const { localOrigin, tunnelOrigin } = getPublicOrigin(frame);
  return (tunnelOrigin ?? localOrigin) + path;
}

/** Woła `tell`, gdy tunel albo nowa sieć zmieni adres, który stoi w kodach. */
export function onPublicAddressChange(frame: Frame, tell: () => void): void {
  let known = publicAddress(frame, '');
  frame.joining.onChange(() => {
    const before = known;
    known = publicAddress(frame, '');
    if (known !== before) tell();
  });
}
