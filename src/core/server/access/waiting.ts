import type { ServerResponse } from 'node:http';
import type { GameIo, GameSocket } from '../core.ts';
import { guestAddress } from './guest-address.ts';

type Connection = GameSocket['conn'];

/** Cała sala, która zasnęła albo wraca po przerwie w Wi-Fi, zostawia mniej niż połowę tego. */
export const WAITING = { atMost: 200_000_000 };
/** Co tyle wysłanych bajtów sprawdzamy, ile z nich jeszcze czeka. */
const STEP = 10_000_000;
const CONNECTION = 25_000;
const PACKET = 200;
const LONG_RESPONSE = 100_000;

interface Debt {
  address: string;
  size(): number;
  end(): void;
}

interface Packet {
  data?: { length: number };
  options?: { preEncoded?: boolean };
}

/** Rozesłaną do wszystkich wiadomość pamięć trzyma raz, a polskie litery zajmują po dwa bajty. */
const sizeOf = ({ data, options }: Packet) => PACKET + (options?.preEncoded ? 0 : 2 * (data?.length ?? 0));

interface Line {
  readyState: number;
  CLOSED: number;
  bufferedAmount: number;
  terminate(): void;
  once(event: 'close', listener: () => void): void;
}
const unsentOf = (conn: Connection) => (conn as unknown as { writeBuffer: Packet[] }).writeBuffer;
/** Jest tylko w WebSockecie. */
const lineOf = ({ transport }: Connection) => (transport as { socket?: Line }).socket;

/**
 * Gość, który prosi i nie odbiera, zapełnia pamięć serwera, a tysiącem skromnych łączy robi to niepostrzeżenie.
 * Dlatego wszystko, co czeka na gości, ma jedną granicę. Za nią odpada ten, kto zostawia najwięcej: najpierw
 * liczy się adres, potem łącze. Prawdziwy telefon po prostu połączy się znowu.
 */
export function boundWaiting(io: GameIo): (res: ServerResponse, address: string) => void {
  const debts = new Set<Debt>();
  const hosts = new WeakSet<Connection>();
  let sent = 0;

  function count(bytes: number) {
    const isDue = sent < STEP && sent + bytes >= STEP;
    sent += bytes;
    // Nie od razu, bo rozłączony gość zmieniłby grę w połowie wysyłki.
    if (isDue) queueMicrotask(collect);
  }

  function collect() {
    sent = 0;
    let total = 0;
    const debtors = new Map<string, { sum: number; debts: { size: number; end(): void }[] }>();
    for (const { address, size: weigh, end } of debts) {
      const size = weigh();
      const debtor = debtors.get(address) ?? { sum: 0, debts: [] };
      debtors.set(address, debtor);
      debtor.debts.push({ size, end });
      debtor.sum += size;
      total += size;
    }
    if (total <= WAITING.atMost) return;
    for (const debtor of debtors.values()) debtor.debts.sort((a, b) => a.size - b.size);
    while (total > WAITING.atMost) {
      const [address, worst] = [...debtors].reduce((most, next) => (next[1].sum > most[1].sum ? next : most));
      const largest = worst.debts.pop();
      if (!largest) return;
      console.warn(`⚠️ Rozłączam ${address || 'gościa'}: nie odbiera wiadomości`);
      worst.sum -= largest.size;
      total -= largest.size;
      largest.end();
    }
  }

  io.on('connection', ({ conn, data }) => {
    if (data.isOperator) hosts.add(conn);
  });
  io.engine.on('connection', (conn: Connection) => {
    const debt: Debt = {
      address: guestAddress(conn.remoteAddress, conn.request.headers),
      size() {
        if (hosts.has(conn)) return 0;
        const kept = unsentOf(conn).reduce((sum, packet) => sum + sizeOf(packet), CONNECTION);
        return kept + (lineOf(conn)?.bufferedAmount ?? 0);
      },
      end: () => cutOff(conn),
    };
    debts.add(debt);
    count(CONNECTION);
    conn.on('packetCreate', (packet: Packet) => count(sizeOf(packet)));
    conn.once('close', () => {
      // Pożegnanie, na które gość nie odpowiada, czeka jeszcze pół minuty razem z tym, czego nie odebrał.
      const line = lineOf(conn);
      const forget = () => debts.delete(debt);
      if (line && line.readyState !== line.CLOSED) line.once('close', forget);
      else forget();
    });
  });

  /** Odpowiedź na żądanie, dopóki gość jej nie odbierze. */
  return function watch(res: ServerResponse, address: string): void {
    const debt: Debt = {
      address,
      size: () => CONNECTION + res.writableLength,
      end: () => void res.destroy(),
    };
    debts.add(debt);
    res.once('close', () => debts.delete(debt));
    count(LONG_RESPONSE);
  };
}

/** Zwykłe zamknięcie czeka pół minuty na pożegnanie od telefonu, który nie odbiera. */
export function cutOff(conn: Connection): void {
  const line = lineOf(conn);
  conn.close(true);
  line?.terminate();
}
