import { once } from 'node:events';
import { createServer, request } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import type { Duplex } from 'node:stream';
import { text } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';

const REPORT = '/blad-strony';

/** Żądanie blokuje stronę, więc błąd jest u nas, zanim test zobaczy cokolwiek późniejszego. */
const WATCHER = `<script>{
  const report = (what) => {
    const call = new XMLHttpRequest();
    call.open('POST', '${REPORT}', false);
    call.send(location.pathname + ': ' + what);
  };
  addEventListener('error', (event) => report(event.message));
  addEventListener('unhandledrejection', (event) => report(event.reason));
}</script>`;

/**
 * Sterownik WebKita nie podaje błędów skryptów i nie zna nazwy `gosc.test`. Ten pośrednik prowadzi każdą
 * nazwę na ten komputer i dokłada do stron skrypt, który zgłasza błędy.
 */
export async function openProxy() {
  const errors: string[] = [];
  const tunnels = new Set<Duplex>();

  const proxy = createServer(async (asked, answer) => {
    const { port, pathname, search } = new URL(asked.url ?? '');
    if (pathname === REPORT) {
      errors.push(await text(asked));
      return void answer.end();
    }
    // The tag replacement below works on plain text, so the server is asked not to compress its
    // replies.
    const headers = { ...asked.headers, 'accept-encoding': 'identity' };
    const onward = request({
      host: '127.0.0.1',
      port,
      path: pathname + search,
      method: asked.method,
      headers,
    });
    onward.on('error', () => answer.destroy());
    onward.on('response', (reply) => {
      const isPage = reply.headers['content-type']?.startsWith('text/html');
      // The inserted script makes the page longer than the server declared, and the old length
      // would cut it short.
      if (isPage) delete reply.headers['content-length'];
      answer.writeHead(reply.statusCode ?? 502, reply.headers);
      const watched = async function* (page: AsyncIterable<Buffer>) {
        for await (const part of page)
          yield isPage ? String(part).replace('<head>', `<head>${WATCHER}`) : part;
      };
      // Co urwało się po drodze, ma się urwać i w przeglądarce.
      pipeline(reply, watched, answer).catch(() => answer.destroy());
    });
    asked.pipe(onward);
  });

  function tunnel(phone: Duplex, port: string) {
    const laptop = connect(Number(port), '127.0.0.1');
    // One pass for each direction, so both sockets land in the set and an error on either one
    // destroys the other.
    for (const [from, to] of [
      [phone, laptop],
      [laptop, phone],
    ] as const) {
      tunnels.add(from);
      from.on('error', () => to.destroy()).pipe(to);
    }
    return laptop;
  }
  proxy.on('connect', ({ url }, phone) => {
    phone.write('HTTP/1.1 200 OK\r\n\r\n');
    tunnel(phone, new URL(`http://${url}`).port);
  });
  proxy.on('upgrade', ({ url = '', headers }, phone) => {
    const { port, pathname, search } = new URL(url);
    // Node has already consumed the request head before this event, so it is rebuilt for the
    // server. The two empty strings at the end of the join produce the blank line that closes the
    // headers.
    const lines = Object.entries(headers).map(([name, value]) => `${name}: ${value}`);
    tunnel(phone, port).write([`GET ${pathname}${search} HTTP/1.1`, ...lines, '', ''].join('\r\n'));
  });

  await once(proxy.listen(0, '127.0.0.1'), 'listening');
  return {
    address: `127.0.0.1:${(proxy.address() as AddressInfo).port}`,
    errors,
    // closeAllConnections does not reach sockets taken over by CONNECT or an upgrade, which is why
    // the tunnels are destroyed separately.
    close() {
      for (const tunnel of tunnels) tunnel.destroy();
      proxy.close().closeAllConnections();
    },
  };
}
