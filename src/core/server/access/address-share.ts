import type { Server } from 'node:https';
import type { Socket } from 'node:net';
import type { RequestHandler } from 'express';
import { ownAddress } from './guest-address.ts';

interface Rate {
  atOnce: number;
  aSecond: number;
}

/** Jeden telefon może mieć tysiąc łączy, a za jednym routerem bywa cała sala, która wraca po przerwie naraz. */
export const FROM_ADDRESS = {
  messages: { atOnce: 3000, aSecond: 500 },
  requests: { atOnce: 3000, aSecond: 250 },
  handshakes: { atOnce: 400, aSecond: 20 },
};

/** Odejmuje `cost` i mówi, ile zostało. Poniżej `lowest` to odmowa, która niczego nie odejmuje. */
export function createAllowance(rate: Rate, lowest = Number.NEGATIVE_INFINITY): (cost: number) => number {
  let left = rate.atOnce;
  let countedAt = performance.now();
  return (cost) => {
    const now = performance.now();
    left = Math.min(rate.atOnce, left + ((now - countedAt) / 1000) * rate.aSecond);
    countedAt = now;
    const after = left - cost;
    if (after >= lowest) left = after;
    return after;
  };
}

/** Wspólny zapas wszystkiego, co przychodzi z jednego adresu; laptop i tunel go nie mają. */
export function createShares(rate: Rate, lowest?: number) {
  const shares = new Map<string, (cost: number) => number>();
  return (peer: string | undefined, cost: number): number => {
    const address = ownAddress(peer);
    if (!address) return 0;
    const take = shares.get(address) ?? createAllowance(rate, lowest);
    shares.set(address, take);
    return take(cost);
  };
}

/** Kto prosi bez końca, czeka na swoją kolej, zamiast zajmować serwer całej sali. */
export function paceRequests(): RequestHandler {
  const take = createShares(FROM_ADDRESS.requests);
  return (req, _res, next) => {
    const left = take(req.socket.remoteAddress, 1);
    if (left >= 0) next();
    else setTimeout(next, (-left / FROM_ADDRESS.requests.aSecond) * 1000);
  };
}

/** Powitanie HTTPS zajmuje wątek gry na kilka milisekund, więc łącza otwierane bez przerwy zatrzymałyby ją. */
export function limitHandshakes(https: Server): void {
  const take = createShares(FROM_ADDRESS.handshakes, 0);
  https.prependListener('connection', (line: Socket) => {
    if (take(line.remoteAddress, 1) < 0) line.destroy();
  });
}
