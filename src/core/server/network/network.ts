import { hostname, networkInterfaces } from 'node:os';
import type { Env } from '../core.ts';
import {
  addressOut,
  getLocalIP,
  type Interfaces,
  isOfVenue,
  isWireless,
  lanAddresses,
} from './lan-address.ts';

const WATCH_MS = 5000;

/** Gdzie w sieci stoi ten serwer. */
export interface Network {
  readonly ip: string;
  readonly port: number;
  /** Port HTTPS, ale tylko gdy naprawdę nasłuchuje: kody z kluczem nie mogą prowadzić do obcego. */
  readonly httpsPort: number | null;
  getAdminHost(): string;
  /** Laptop przeszedł do innej sieci: kody ze starym adresem są martwe. */
  onAddressChange(tell: () => void): void;
}

export interface OwnNetwork extends Network {
  listensOn(port: number): void;
  listensOnHttps(port: number): void;
  stop(): void;
}

/** W chwili przełączania kart system potrafi odmówić; następne pytanie jest za kilka sekund. */
function currentInterfaces(): Interfaces {
  try {
    return networkInterfaces();
  } catch (error) {
    console.warn('Nie można pobrać adresów IP:', (error as Error).message);
    return {};
  }
}

export function createNetwork(env: Env, port: number): OwnNetwork {
  const verbose = env.TRAMVELA_VERBOSE_NETWORK === '1';
  let ip = getLocalIP(verbose);
  let httpsPort: number | null = null;
  const listeners: (() => void)[] = [];

  /** Adresy kodów od pierwszego: po przerwie w Wi-Fi kody wracają do tego, który miały przed nią. */
  let used = [ip];
  /**
   * Za żadną kartą nie było widać routera, więc adres jest tylko tym, co zostało. Na początku też, chyba że to
   * Wi-Fi: kabel do stołu świetlnego albo kartę maszyny wirtualnej system potrafi wymienić jako pierwszą.
   */
  let cutOff = !lanAddresses(currentInterfaces()).some((each) => each.address === ip && isWireless(each));

  async function checkAddress() {
    const wayOut = await addressOut();
    const found = lanAddresses(currentInterfaces());
    const ofVenue = found.filter(isOfVenue);
    const best = ofVenue.length > 0 ? ofVenue : found;
    const before = used.flatMap((address) => found.find((each) => each.address === address) ?? [])[0];
    // Kto był odcięty, bierze kartę, za którą pojawił się router, a choćby taką, która wygląda na sieć sali.
    const next =
      (cutOff ? undefined : before) ??
      best.slice(0, 1).find(isWireless) ??
      best.find(({ address }) => address === wayOut) ??
      best.find((each) => each === before) ??
      best[0];
    // Bez żadnej sieci stary adres zostaje: po chwili zwykle wraca ten sam.
    if (!next) return;
    // Adres bez routera i ten, który ustąpił lepszemu, były tylko na czas przerwy: nie zabiorą już gości z Wi-Fi.
    if (next.address !== ip && (cutOff || found.some(({ address }) => address === ip)))
      used = used.filter((address) => address !== ip);
    // W Wi-Fi są goście, choćby router był gdzie indziej.
    cutOff = !isWireless(next) && !found.some(({ address }) => address === wayOut);
    if (next.address === ip) return;
    if (!used.includes(next.address)) used.push(next.address);
    ip = next.address;
    console.log(`✅ Nowa sieć, IP sieciowe: ${ip} (${next.interfaceName})`);
    for (const tell of listeners) tell();
  }
  void checkAddress();
  const watch = setInterval(checkAddress, WATCH_MS);
  watch.unref();

  return {
    get ip() {
      return ip;
    },
    get port() {
      return port;
    },
    get httpsPort() {
      return httpsPort;
    },
    getAdminHost() {
      if (ip !== 'localhost') return ip;
      return hostname() ? `${hostname().replace(/\.local$/i, '')}.local` : 'localhost';
    },
    onAddressChange: (tell) => listeners.push(tell),
    listensOn: (bound) => {
      port = bound;
    },
    listensOnHttps: (bound) => {
      httpsPort = bound;
    },
    stop: () => clearInterval(watch),
  };
}
