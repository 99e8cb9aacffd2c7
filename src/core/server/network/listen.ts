/*
 * Binds the HTTP and HTTPS servers to the IPv4 wildcard address and tells the host in Polish how
 * it went. A successful bind passes the real port to the shared `OwnNetwork`, whose getters other
 * code reads later. The two servers treat failure differently: an HTTP bind error rejects the
 * promise, while an HTTPS error is a warning and the promise still resolves. Connection logging
 * and the explanation of a bind error are separate helpers with no state in common.
 */
import type { Server as HttpServer } from 'node:http';
import type { Server as HttpsServer } from 'node:https';
import type { AddressInfo, Socket } from 'node:net';
import type { OwnNetwork } from './network.ts';

type ListenError = NodeJS.ErrnoException;

const ALL_INTERFACES = '0.0.0.0';
/** Po przerwie w Wi-Fi cała sala łączy się w jednej chwili; kto się nie zmieści, próbuje dopiero po sekundach. */
const WAITING_LINES = 4096;
/**
 * The cast holds only once a TCP server is listening: before that `address()` gives null. So it is
 * called from the `listen` callbacks.
 */
const boundPort = (server: HttpServer | HttpsServer) => (server.address() as AddressInfo).port;

/** Jeden wpis na adres przez cały wieczór; zerwane połączenie telefonu to nic dziwnego. */
export function logConnections(http: HttpServer): void {
  // Lives as long as the server and grows by one entry per distinct address.
  const logged = new Set<string>();
  http.on('connection', (socket: Socket) => {
    const address = socket.remoteAddress ?? '';
    if (!logged.has(address)) {
      logged.add(address);
      console.log(`🔌 Nowe połączenie TCP od: ${address}`);
    }
    // Attached to each socket, including those from an address already logged, because the check
    // above skips just the log line.
    socket.on('error', (error: ListenError) => {
      if (error.code === 'ECONNRESET' || error.code === 'ECONNABORTED') return;
      console.log(`❌ Błąd połączenia z ${address}:`, error.message);
    });
  });
}

export function listenHttp(http: HttpServer, network: OwnNetwork): Promise<void> {
  return new Promise((ready, failed) => {
    // Rejects only for a failed bind. Once the server listens, the promise is settled and a
    // rejection would go unnoticed, so a logging listener takes over; an `error` event with no
    // listener would throw.
    http.once('error', failed);
    http.listen(network.port, ALL_INTERFACES, WAITING_LINES, () => {
      http.off('error', failed);
      http.on('error', (error) => console.error('❌ Błąd serwera HTTP:', error));
      // Must precede the log line, which reads `network.port` back: with port 0 requested, the
      // number printed is the one the system assigned.
      network.listensOn(boundPort(http));
      console.log(`✅ Serwer HTTP uruchomiony na porcie ${network.port}`);
      console.log('✅ Serwer nasłuchuje na WSZYSTKICH interfejsach - dostępny z sieci!');
      console.log('📡 Wykryte IP:', network.ip);
      ready();
    });
  });
}

/** Bez HTTPS gra działa dalej, więc zajęty port jest tylko ostrzeżeniem. */
export function listenHttps(https: HttpsServer, port: number, network: OwnNetwork): Promise<void> {
  return new Promise((settled) => {
    // Stays attached after startup, so later errors are logged too; calling `settled` again then
    // has no effect.
    https.on('error', (error: ListenError) => {
      if (error.code === 'EADDRINUSE') {
        console.warn(`⚠️ Port HTTPS ${port} zajęty – Familiada użyje HTTP`);
      } else {
        console.warn('⚠️ Błąd HTTPS:', error.message);
      }
      settled();
    });
    https.listen(port, ALL_INTERFACES, WAITING_LINES, () => {
      // Until this runs `network.httpsPort` is null, so a failed bind leaves HTTPS reported as
      // unavailable.
      network.listensOnHttps(boundPort(https));
      const origin = `https://${network.ip}:${network.httpsPort}`;
      console.log(`✅ Serwer HTTPS uruchomiony na porcie ${network.httpsPort}`);
      console.log(`🔒 Quiz admin (niegasnący ekran): ${origin}/admin.html`);
      console.log(`🔒 Familiada admin: ${origin}/familiada/admin.html`);
      console.log(`🔒 Familiada przyciski: ${origin}/familiada/buttons.html`);
      settled();
    });
  });
}

/** Mówi gospodarzowi, czemu program nie ruszył. */
export function explainListenError(error: Pick<ListenError, 'code'>, port: number): void {
  if (error.code === 'EADDRINUSE') {
    console.error(`❌ Port ${port} jest już zajęty!`);
    console.error('   Zamknij program, który go używa, i uruchom ten jeszcze raz.');
  } else if (error.code === 'EPERM' || error.code === 'EACCES') {
    console.error(`❌ Brak uprawnień do nasłuchiwania na ${ALL_INTERFACES}:${port}`);
    console.error('   Na Windows może być potrzebne uruchomienie jako administrator.');
    console.error(`   Lub sprawdź firewall Windows - może blokować port ${port}`);
  } else {
    console.error('❌ Błąd uruchamiania serwera:', error);
    console.error('   Kod błędu:', error.code);
  }
}
