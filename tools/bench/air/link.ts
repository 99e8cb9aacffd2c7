import { type AddressInfo, connect, createServer, type Socket } from 'node:net';

export const LINK_MBIT = 20;
const SEGMENT_BYTES = 1448;
const HEADER_BYTES = 66;

/**
 * Wi-Fi na sali, w osobnym procesie: jedna kolejka dla wszystkich i dla obu kierunków, bo nadaje jeden naraz.
 * Niczego nie gubi. Zapytane podaje, ile bajtów TCP przeniosło od poprzedniego pytania.
 */
export function runLink() {
  process.once('message', ({ port }: { port: number }) => {
    const queue: { to: Socket; data: Buffer; at: number }[] = [];
    let freeAt = 0;
    let carried = 0;

    function carry(to: Socket, data: Buffer) {
      const bits = 8 * (data.length + HEADER_BYTES * Math.ceil(data.length / SEGMENT_BYTES));
      freeAt = Math.max(freeAt, performance.now()) + bits / (LINK_MBIT * 1000);
      carried += data.length;
      queue.push({ to, data, at: freeAt });
    }
    setInterval(() => {
      const now = performance.now();
      const waiting = queue.findIndex(({ at }) => at > now);
      for (const { to, data } of queue.splice(0, waiting < 0 ? queue.length : waiting)) to.write(data);
    }, 1);

    function join(from: Socket, to: Socket) {
      from.setNoDelay().on('data', (data: Buffer) => carry(to, data));
      from.on('error', () => to.destroy()).on('close', () => to.destroy());
    }
    const link = createServer((phone) => {
      const laptop = connect(port, '127.0.0.1');
      join(phone, laptop);
      join(laptop, phone);
    });
    link.listen(0, '127.0.0.1', () => process.send?.({ port: (link.address() as AddressInfo).port }));
    process.on('message', () => {
      process.send?.(carried);
      carried = 0;
    });
  });
}
