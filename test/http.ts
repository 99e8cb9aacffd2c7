import { once } from 'node:events';
import type { AddressInfo, Server } from 'node:net';

/** Stawia serwer na wolnym porcie tego komputera i oddaje ten port. */
export async function listenLocally(server: Server): Promise<number> {
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return (server.address() as AddressInfo).port;
}

export const sendJson = (address: string, body: unknown, method = 'POST'): Promise<Response> =>
  fetch(address, { method, headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) });
