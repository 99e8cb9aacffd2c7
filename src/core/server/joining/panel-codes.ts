/*
 * Builds the addresses and QR codes that open the host's panels, and hands them out over sockets
 * and one HTTP route. Addresses use HTTPS when the server has an HTTPS port and plain HTTP
 * otherwise. The host's key enters an address only when the caller passes `withKey`, and both ways
 * of asking decide that by checking whether the asker is at this computer. Errors while generating
 * a code are logged and become `null`, so callers must handle a missing code.
 */
import { Router } from 'express';
import type { AdminPwaQrInfo, LinkQr } from '../../common/joining.ts';
import type { HttpsCerts } from '../certificates/https-certs.ts';
import type { Core, GameIo, GameSocket } from '../core.ts';
import type { EventFamily } from '../hub.ts';
import type { DrawQr } from './qr-images.ts';

const CERTIFICATE_CODE = { width: 220, margin: 2 };

export type CertStatus = Pick<HttpsCerts, 'localCa' | 'getHttpsCertMeta'>;

/** Kody, którymi gospodarz otwiera swoje panele. */
export interface PanelCodes {
  adminUrl(): string;
  generateAdminQR(): Promise<LinkQr | null>;
  /** `withKey` wkłada do adresu klucz gospodarza: tylko dla kogoś przy tym komputerze. */
  generateAdminPWAQR(withKey: boolean): Promise<AdminPwaQrInfo | null>;
  /**
   * Sends to one socket or, given `io`, to all connected clients; when drawing fails it sends
   * nothing.
   */
  sendAdminQr(to: GameIo | GameSocket): Promise<void>;
  events: EventFamily;
  routes: Router;
}

export function createPanelCodes(core: Core, certs: CertStatus, draw: DrawQr): PanelCodes {
  const { network, rights, adminKey } = core;
  const overHttp = (page: string) => `http://${network.getAdminHost()}:${network.port}${page}`;
  // `null` means that there is no HTTPS port, so `??` at the callers moves on to HTTP. HTTPS
  // addresses use the network IP, while HTTP ones use the host from `getAdminHost`.
  const overHttps = (page: string) =>
    network.httpsPort === null ? null : `https://${network.ip}:${network.httpsPort}${page}`;
  const adminUrl = () => overHttps('/admin.html') ?? overHttp('/admin.html');

  async function generateAdminQR(): Promise<LinkQr | null> {
    const url = adminUrl();
    console.log('📱 Generuję QR admina:', url);
    console.log('   IP:', network.ip);
    console.log('   Host panelu:', network.getAdminHost());
    try {
      const qrCode = await draw(url);
      console.log('✅ QR admin wygenerowany, długość:', qrCode.length);
      return { qrCode, url };
    } catch (error) {
      console.error('❌ Błąd generowania QR admin:', (error as Error).message);
      return null;
    }
  }

  async function generateAdminPWAQR(withKey: boolean): Promise<AdminPwaQrInfo | null> {
    const page = '/admin-pwa.html';
    const httpsAvailable = network.httpsPort !== null;
    // Logs the bare page address. Keep the key out of this call: it is added only further down.
    console.log(
      '📱 Generuję QR admin PWA:',
      overHttps(page) ?? overHttp(page),
      httpsAvailable ? '(HTTPS)' : '(HTTP — brak certów, ekran może gasnąć)',
    );
    try {
      // Część po `#` nie trafia do żadnego żądania ani logu.
      const withPairing = withKey ? `${page}#k=${adminKey.getAdminKey()}` : page;
      // Both variants carry the key when it was asked for, for example `/admin-pwa.html#k=KEY`, so
      // the whole result is as confidential as the key itself.
      const httpsUrl = overHttps(withPairing);
      const httpUrl = overHttp(withPairing);
      const url = httpsUrl ?? httpUrl;
      // Stays on HTTP even when HTTPS works, because a device fetching the certificate does not
      // trust the local CA yet. Without a local CA both certificate fields are `null`.
      const certUrl = certs.localCa ? overHttp('/certyfikat') : null;
      return {
        qrCode: await draw(url),
        certUrl,
        certQr: certUrl && (await draw(certUrl, CERTIFICATE_CODE)),
        localCa: certs.localCa !== null,
        url,
        protocol: httpsAvailable ? 'https' : 'http',
        httpsAvailable,
        httpsUrl,
        httpUrl,
        certExpired: certs.getHttpsCertMeta()?.expired ?? false,
      };
    } catch (error) {
      // One failure drops the whole answer: if only the certificate image fails, the panel code is
      // not returned either.
      console.error('❌ Błąd generowania QR admin PWA:', (error as Error).message);
      return null;
    }
  }

  async function sendAdminQr(to: GameIo | GameSocket) {
    const code = await generateAdminQR();
    if (code) to.emit('qr_admin', code);
  }

  const events: EventFamily = ({ on, socket }) => {
    on('request_qr_admin', () => sendAdminQr(socket));
    on('request_qr_admin_pwa', async () => {
      // The check is made for each request, on the socket that asks, and the reply goes to that
      // socket alone, since it may contain the key.
      const code = await generateAdminPWAQR(rights.socketIsLocal(socket));
      if (code) socket.emit('qr_admin_pwa', code);
    });
  };

  // The same code for a page without a socket. Here a failure is reported with status 500, while
  // the socket request simply gets no reply.
  const routes = Router().get('/api/admin-pwa-qr', async (req, res) => {
    const code = await generateAdminPWAQR(rights.isOperatorLocalReq(req));
    if (code) res.json(code);
    else res.status(500).json({ error: 'Nie udało się wygenerować QR' });
  });

  return { adminUrl, generateAdminQR, generateAdminPWAQR, sendAdminQr, events, routes };
}
