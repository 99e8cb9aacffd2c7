/*
 * Builds the routes that let a page find out whether it reaches the server, by which path, and
 * what the server knows about itself. Addresses and ports are taken from the shared `network`
 * while a request is handled, so answers follow a change of network or a late HTTPS start. The
 * connection test turns the client address into one of two fixed verdicts, and the Wi-Fi name
 * comes from a lookup cached per router.
 */
import { Router } from 'express';
import { isLoopbackAddr } from '../access/operator.ts';
import type { HttpsCerts } from '../certificates/https-certs.ts';
import type { Core } from '../core.ts';
import { createWifiName } from './wifi-name.ts';
import { NEVER_STORED } from './wifi-signal.ts';

/** `/api/ping` i `/test-connection`: czy telefon w ogóle dosięga serwera. */
export function connectionTestRoutes({ network }: Core): Router {
  const routes = Router();
  routes.get('/api/ping', (_req, res) => {
    // A cached reply would look like a working connection even with the server gone.
    res.set('Cache-Control', NEVER_STORED).json({ ok: true, t: Date.now() });
  });
  routes.get('/test-connection', (req, res) => {
    const forwardedFor = req.get('X-Forwarded-For');
    const realIP = req.get('X-Real-IP');
    // The forwarded header is used only when neither Express nor the socket gives an address.
    const clientIP = req.ip || req.socket.remoteAddress || forwardedFor || 'unknown';
    console.log('✅ Test połączenia od IP:', clientIP);
    if (forwardedFor) console.log('   X-Forwarded-For:', forwardedFor);
    if (realIP) console.log('   X-Real-IP:', realIP);
    const verdict = isLoopbackAddr(clientIP) ? THROUGH_LOCALHOST : FROM_NETWORK;
    res.json({
      success: true,
      message: verdict.message,
      clientIP,
      forwardedFor,
      realIP,
      serverIP: network.ip,
      serverPort: network.port,
      timestamp: new Date().toISOString(),
      warning: verdict.warning,
      recommendation: verdict.recommendation,
    });
  });
  return routes;
}

/**
 * Must keep the same keys as the localhost verdict, since the handler copies them without checking
 * which one it holds.
 */
const FROM_NETWORK = {
  message: 'Serwer działa i jest dostępny z sieci!',
  warning: null,
  recommendation: 'Połączenie wygląda poprawnie - powinno działać przez WiFi',
};

const THROUGH_LOCALHOST = {
  message: 'Serwer działa, ale połączenie przez localhost!',
  warning:
    'UWAGA: Połączenie przez localhost (127.0.0.1) - telefon może używać tunelu Pinggy zamiast WiFi! Wyłącz tunel Pinggy w panelu admina i sprawdź firewall macOS.',
  recommendation: [
    '1. Wyłącz tunel Pinggy w panelu admina',
    '2. Sprawdź firewall macOS (System Preferences → Security & Privacy → Firewall)',
    '3. Sprawdź czy router nie ma włączonej funkcji AP Isolation',
  ].join('\n'),
};

/** Co strony muszą wiedzieć o serwerze, żeby przejść na HTTPS i podpowiedzieć nazwę sieci. */
export function serverInfoRoutes({ network }: Core, certs: HttpsCerts): Router {
  // Created once per router so that requests share its cache and any lookup in progress; inside
  // the handler, each request would start its own system commands.
  const getCurrentWifiSsid = createWifiName();
  const routes = Router();
  routes.get('/api/server-info', (_req, res) => {
    // Read on each request because it stays null until the HTTPS server is listening.
    const { httpsPort } = network;
    const meta = certs.getHttpsCertMeta();
    res.set('Cache-Control', NEVER_STORED).json({
      http: { available: true, port: network.port },
      https: {
        available: httpsPort !== null,
        port: httpsPort,
        certValidTo: meta?.validTo ?? null,
        certExpired: meta?.expired ?? false,
      },
      ip: network.ip,
    });
  });
  routes.get('/api/current-wifi-ssid', async (_req, res) => {
    // May take seconds when the cache is empty. A failed lookup resolves to null, so the page
    // still gets an answer.
    res.json({ ssid: await getCurrentWifiSsid() });
  });
  return routes;
}
