/*
 * Listens for Art-Net over UDP and hands DMX levels to a callback. Each datagram first goes
 * through a parser that rejects what is not a complete DMX packet, then it is counted, and then it
 * is filtered by universe. The receiver goes one way, from start to stop, because its socket is
 * created together with it.
 */
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { UNIVERSE_SIZE } from '../../common/show/lighting-config.ts';

const ID = Buffer.from('Art-Net\0');
const OP_DMX = 0x5000;
const HEADER_BYTES = 18;

export interface ArtNetOptions {
  port: number;
  universe: unknown;
  bindAddress: string;
  /** `dmx` to widok na bajty pakietu, ważny tylko na czas wywołania. */
  onFrame(portAddress: number, dmx: Uint8Array): void;
}

/**
 * The length field is big-endian while the opcode and port address are little-endian. A packet
 * with four levels has 18 + 4 = 22 bytes and yields a four-byte view.
 */
export function readArtDmx(packet: Buffer): { portAddress: number; dmx: Uint8Array } | undefined {
  // The size is checked first, because reading a field past the end of a short buffer throws.
  if (packet.length < HEADER_BYTES || ID.compare(packet, 0, ID.length) !== 0) return undefined;
  const length = packet.readUInt16BE(16);
  if (packet.readUInt16LE(8) !== OP_DMX || !length || packet.length < HEADER_BYTES + length) return undefined;
  return {
    portAddress: packet.readUInt16LE(14),
    dmx: packet.subarray(HEADER_BYTES, HEADER_BYTES + Math.min(length, UNIVERSE_SIZE)),
  };
}

/** Tylko słucha, więc konsola nie widzi go na liście węzłów. Zamkniętego nie otwiera się drugi raz. */
export function createArtNetReceiver({ onFrame, bindAddress, ...wanted }: ArtNetOptions) {
  const stats = {
    listening: false,
    port: wanted.port || 6454,
    universe: typeof wanted.universe === 'number' ? wanted.universe : null,
    lastPacketAt: 0,
    packets: 0,
  };
  // Obok może słuchać program do świateł.
  const socket = createSocket({ type: 'udp4', reuseAddr: true });
  let closed = false;
  socket.on('error', (error) => console.warn('[dmx-tv] Art-Net socket error:', error.message));
  socket.on('message', (packet) => {
    const frame = readArtDmx(packet);
    if (!frame) return;
    stats.lastPacketAt = Date.now();
    // Counted before the universe filter, so the statistics also show traffic meant for another
    // universe.
    stats.packets++;
    if (stats.universe === null || stats.universe === frame.portAddress)
      onFrame(frame.portAddress, frame.dmx);
  });

  return {
    async start() {
      if (stats.listening) return;
      // A bind error, such as a busy port, rejects this wait, so the caller of start learns of it.
      await once(socket.bind(stats.port, bindAddress || '0.0.0.0'), 'listening');
      stats.listening = true;
      console.log(`[dmx-tv] Art-Net nasłuch UDP :${stats.port} universe=${stats.universe ?? 'all'}`);
    },
    async stop() {
      // Closing a closed socket throws, hence the early return on a second call.
      if (closed) return;
      closed = true;
      stats.listening = false;
      await new Promise<void>((done) => socket.close(done));
    },
    getStats: () => ({ ...stats }),
  };
}
