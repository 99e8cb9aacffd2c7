import { type ChildProcess, spawn } from 'node:child_process';
import { findQuickTunnelUrl } from './tunnel-address.ts';

/** `auto` to UDP, które routery w telefonach często blokują; `http2` idzie po TCP. */
export type TunnelProtocol = 'auto' | 'http2';

export interface TunnelClient {
  readonly address: string;
  stop(): void;
  /** Klient dobiegł końca, sam albo zatrzymany. */
  readonly ended: Promise<void>;
}

export type Attempt =
  | { result: 'registered'; client: TunnelClient }
  | { result: 'silent' }
  | { result: 'ended'; code: string; output: string };

export interface AttemptOptions {
  program: string;
  protocol: TunnelProtocol;
  port: number;
  limitMs: number;
  log(line: string): void;
  /** Zamykany serwer zabiera klienta ze sobą. */
  closing: AbortSignal;
}

/** Jedna próba otwarcia tunelu. Odrzuca, gdy system nie chce uruchomić klienta. */
export function runCf({ program, protocol, port, limitMs, log, closing }: AttemptOptions): Promise<Attempt> {
  return new Promise((finish, failed) => {
    const target = `http://localhost:${port}`;
    const client = spawn(program, ['tunnel', '--no-autoupdate', '--protocol', protocol, '--url', target], {
      stdio: ['ignore', 'pipe', 'pipe'],
      windowsHide: true,
      signal: closing,
    });
    client.on('error', (error) => {
      clearTimeout(limit);
      failed(error);
    });
    endWithServer(client);
    const stop = () => void client.kill('SIGTERM');
    const ended = new Promise<void>((done) => client.once('close', () => done()));
    let output = '';
    let finished = false;

    const limit = setTimeout(() => {
      end({ result: 'silent' });
      stop();
    }, limitMs);

    function end(attempt: Attempt) {
      finished = true;
      clearTimeout(limit);
      finish(attempt);
    }

    function read(chunk: string) {
      log(chunk.trim());
      if (finished) return;
      output += chunk;
      const address = findQuickTunnelUrl(output);
      if (address && /registered tunnel connection/i.test(output)) {
        end({ result: 'registered', client: { address, stop, ended } });
      }
    }
    client.stdout.setEncoding('utf8').on('data', read);
    client.stderr.setEncoding('utf8').on('data', read);

    client.once('close', (code, signal) => {
      if (!finished) end({ result: 'ended', code: String(code ?? signal), output });
    });
  });
}

/**
 * Zabity serwer nie posprząta po sobie, a klient dalej wystawiałby ten komputer w internecie.
 * Osobny proces czeka więc, aż serwer zniknie, i kończy klienta.
 */
function endWithServer(client: ChildProcess): void {
  if (!client.pid) return;
  const watch = `process.stdin.resume().on('end', () => process.kill(${client.pid}))`;
  const guard = spawn(process.execPath, ['-e', watch], {
    stdio: ['pipe', 'ignore', 'ignore'],
    detached: true,
    windowsHide: true,
  });
  guard.on('error', (error) => console.warn('⚠️ Strażnik tunelu:', error.message));
  client.once('exit', () => guard.kill());
}
