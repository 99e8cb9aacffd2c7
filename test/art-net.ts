import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { writeJsonSync } from '../src/core/server/storage/json-file.ts';

interface Sender {
  prepChannel(index: number, level: number): void;
  transmit(): void;
  stop(): void;
}

export async function freeUdpPort(): Promise<number> {
  const probe = createSocket('udp4');
  await once(probe.bind(0), 'listening');
  const { port } = probe.address();
  await once(probe.close(), 'close');
  return port;
}

/** Serwer, który ruszy z tym folderem, słucha Art-Netu na wolnym porcie. */
export async function patchTv(dataDir: string): Promise<number> {
  const port = await freeUdpPort();
  writeJsonSync(join(dataDir, 'lighting-tv.json'), { artnet: { port } });
  return port;
}

/**
 * Konsola świateł z cudzej biblioteki, żeby nadawca nie powtarzał błędów odbiornika. Zaczyna od pustej ramki,
 * a ostatnią powtarza co sekundę, więc ta, którą serwer pominął albo jeszcze nie słuchał, też dojdzie.
 */
export async function openDesk(port: number, universe = 0) {
  const { dmxnet } = createRequire(join(process.cwd(), 'package.json'))('dmxnet');
  const node = new dmxnet({ listen: await freeUdpPort(), log: { level: 'error' } });
  const sender: Sender & { interval: NodeJS.Timeout } = node.newSender({ ip: '127.0.0.1', port, universe });
  return {
    send(levels: readonly number[], firstChannel = 1) {
      for (const [place, level] of levels.entries()) sender.prepChannel(firstChannel - 1 + place, level);
      sender.transmit();
    },
    fallSilent: () => clearInterval(sender.interval),
    close() {
      sender.stop();
      node.listener4.close();
      node.socket.close();
    },
  };
}
