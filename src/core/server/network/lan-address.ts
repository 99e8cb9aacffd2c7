import { execFileSync } from 'node:child_process';
import { createSocket } from 'node:dgram';
import { type NetworkInterfaceInfo, networkInterfaces } from 'node:os';

export type Interfaces = NodeJS.Dict<Pick<NetworkInterfaceInfo, 'address' | 'family' | 'internal'>[]>;

const VIRTUAL = /docker|wsl|veth|br-|virtualbox|vmware|hyper-v|loopback|teredo|isatap/i;
/** Przez te karty żaden telefon na sali nie dosięgnie laptopa. */
const VPN = /^(u?tun|tap|ppp|ipsec|wg)\d|vpn|wireguard|nordlynx|tailscale|zerotier/i;
/** MacBook nazywa swoje Wi-Fi en0. */
const WIRELESS = /wi-?fi|wireless|^wl|^en0$/i;
/** Hotspot laptopa nazywa się różnie, ale macOS i Windows dają mu zawsze ten sam adres. */
const HOTSPOT = /^192\.168\.(2|137)\.1$/;
const VENUE_NETWORK = /wi-fi|wifi|wireless|wlan|ethernet|lan/i;

export interface LanAddress {
  address: string;
  interfaceName: string;
}

/** Adresy, pod którymi telefony mogą znaleźć ten komputer, od najpewniejszego: najpierw karty sieci na sali. */
export function lanAddresses(interfaces: Interfaces, tell: (line: string) => void = () => {}): LanAddress[] {
  const candidates: LanAddress[] = [];
  for (const [interfaceName, entries = []] of Object.entries(interfaces)) {
    for (const { address, family, internal } of entries) {
      tell(`   ${interfaceName}: ${address} (${family}${internal ? ', wewnętrzny' : ''})`);
    }
    if (VIRTUAL.test(interfaceName) || VPN.test(interfaceName)) {
      tell(`   ${interfaceName}: pominięty, wirtualny`);
      continue;
    }
    for (const { address, family, internal } of entries) {
      if (family !== 'IPv4' || internal || address.startsWith('169.254.')) continue;
      tell(`   ${interfaceName}: kandydat ${address}`);
      candidates.push({ address, interfaceName });
    }
  }
  return candidates.sort((a, b) => Number(isOfVenue(b)) - Number(isOfVenue(a)));
}

export const isWireless = ({ interfaceName, address }: LanAddress) =>
  WIRELESS.test(interfaceName) || HOTSPOT.test(address);
export const isOfVenue = ({ interfaceName }: LanAddress) => VENUE_NETWORK.test(interfaceName);

/** Którędy system wysłałby coś poza własną sieć; samo pytanie niczego nie wysyła. Bez routera: `undefined`. */
export function addressOut(): Promise<string | undefined> {
  const socket = createSocket('udp4');
  return new Promise<string | undefined>((done) => {
    socket.on('error', () => done(undefined));
    socket.connect(9, '192.0.2.1', (error?: Error) => done(error ? undefined : socket.address().address));
  }).finally(() => socket.close());
}

/** Pierwszy używalny adres z wydruku `ipconfig`, po polsku i po angielsku. */
export function addressFromIpconfig(output: string): string | undefined {
  return output
    .split(/\r?\n/)
    .filter((line) => /ipv4/i.test(line))
    .map((line) => line.match(/\d+\.\d+\.\d+\.\d+/)?.[0])
    .find((address) => address !== undefined && !address.startsWith('169.254'));
}

function askIpconfig(): string | undefined {
  console.log('Próbuję alternatywną metodę wykrywania IP na Windows (ipconfig)...');
  try {
    const output = execFileSync('ipconfig', { timeout: 5000, maxBuffer: 2 * 1024 * 1024, encoding: 'utf8' });
    const address = addressFromIpconfig(output);
    if (address) console.log('✅ Znaleziono IP przez ipconfig:', address);
    return address;
  } catch (error) {
    console.warn('Alternatywna metoda ipconfig nie zadziałała:', (error as Error).message);
    return undefined;
  }
}

/** Adres tego komputera w sieci albo `localhost`, gdy sieci nie ma. */
export function getLocalIP(verbose: boolean): string {
  try {
    const [chosen] = lanAddresses(networkInterfaces(), verbose ? console.log : undefined);
    if (chosen) {
      console.log(`✅ IP sieciowe: ${chosen.address} (${chosen.interfaceName})`);
      return chosen.address;
    }
    console.warn('⚠️ Nie znaleziono IP sieciowego – sprawdź połączenie WiFi/Ethernet');
  } catch (error) {
    console.warn('Nie można pobrać adresów IP:', error);
  }
  const fallback = process.platform === 'win32' ? askIpconfig() : undefined;
  if (fallback) return fallback;
  console.error('❌ NIE ZNALEZIONO IP SIECIOWEGO!');
  console.error('   Komputer musi być połączony z siecią WiFi/Ethernet');
  console.error('   Telefon NIE będzie mógł się połączyć z serwerem');
  return 'localhost';
}
