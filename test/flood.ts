import { spawn } from 'node:child_process';
import { once } from 'node:events';

/** Co psotnik robi każdym ze swoich łączy, aż minie czas; zerwane otwiera od nowa. */
export interface Flood {
  lines: number;
  secure?: true;
  /** Wysyła to na początku, a `again` po chwili i bez końca, na nic nie czekając. */
  first?: string;
  again?: string;
  /** Wysyła `again` raz i rozłącza się. */
  hangsUp?: true;
}

interface Order extends Flood {
  port: number;
  localAddress: string;
  ms: number;
}

/** Działa we własnym procesie i dostaje się tam jako tekst, więc nie sięga do niczego spoza siebie. */
function send({ port, localAddress, ms, lines, secure, first = '', again = '', hangsUp }: Order): void {
  const { connect } = process.getBuiltinModule('node:net');
  const { connect: connectSafely } = process.getBuiltinModule('node:tls');
  const times = again && !hangsUp ? Math.ceil(100_000 / again.length) : 1;
  const [start, rest] = [Buffer.from(first, 'latin1'), Buffer.from(again.repeat(times), 'latin1')];
  setTimeout(() => process.exit(), ms);

  function open() {
    const place = { port, localAddress, host: '127.0.0.1', rejectUnauthorized: false };
    const line = secure ? connectSafely(place) : connect(place);
    const flood = () => {
      while (!line.destroyed && line.write(rest));
      line.once('drain', flood);
    };
    line.on('error', () => line.destroy()).on('close', () => setTimeout(open, 5));
    line
      .on('data', () => {})
      .once(secure ? 'secureConnect' : 'connect', () => {
        line.write(start);
        setTimeout(() => {
          if (!hangsUp) return rest.length && flood();
          line.write(rest);
          setTimeout(() => line.destroy(), 10);
        }, 20);
      });
  }
  for (let line = 0; line < lines; line++) open();
}

/** Psotnik w tej samej sieci, pod własnym adresem; sam kończy po `ms`. */
export async function flood(order: Order): Promise<void> {
  const prankster = spawn(process.execPath, ['-e', `(${send})(${JSON.stringify(order)})`], {
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  await once(prankster, 'exit');
}
