/*
 * Serves the certificate page, a JSON status and three downloads of the authority's public
 * certificate. The downloads come from one table, so each goes through the same check and headers.
 * The authority is taken once, when the router is built; without it the page still opens, the
 * status says unavailable and the downloads answer 404.
 */
import { Router } from 'express';
import type { CertificateStatus } from '../../common/certificate-status.ts';
import type { Places } from '../storage/places.ts';
import { mobileconfig } from './ca-profile.ts';
import type { HttpsCerts } from './https-certs.ts';
import type { LocalCaState } from './local-ca.ts';

/** Tu wolno wydać tylko to, co publiczne; klucze nigdy nie opuszczają komputera. */
const DOWNLOADS: readonly {
  address: string;
  type: string;
  fileName: string;
  content(localCa: LocalCaState): Buffer;
}[] = [
  {
    address: '/certyfikat/tramvela-ca.crt',
    type: 'application/x-x509-ca-cert',
    fileName: 'Tramvela-Quiz-certyfikat.crt',
    content: ({ caDer }) => caDer,
  },
  {
    address: '/certyfikat/tramvela-ca.pem',
    type: 'application/x-pem-file',
    fileName: 'Tramvela-Quiz-certyfikat.pem',
    // Express adds a charset to the content type when it sends a string; a Buffer leaves the type
    // exactly as given in the table.
    content: ({ caPem }) => Buffer.from(caPem),
  },
  {
    address: '/certyfikat/tramvela.mobileconfig',
    type: 'application/x-apple-aspen-config',
    fileName: 'Tramvela-Quiz.mobileconfig',
    content: (localCa) => Buffer.from(mobileconfig(localCa)),
  },
];

/** Strona, z której gospodarz raz instaluje certyfikat na swoim urządzeniu. */
export function certificateRoutes({ localCa }: HttpsCerts, { pagesDir }: Places): Router {
  const routes = Router();

  // With root set, the file name is resolved inside the pages folder.
  routes.get('/certyfikat', (_req, res) => res.sendFile('certyfikat.html', { root: pagesDir }));

  routes.get('/api/certyfikat', (_req, res) => {
    const status: CertificateStatus = localCa
      ? {
          available: true,
          httpsPort: 3443,
          fingerprint: localCa.fingerprint,
          name: localCa.caName,
          ips: localCa.ips,
        }
      : { available: false };
    // The fingerprint and addresses can differ after a restart, so the browser must not keep an
    // old answer.
    res.set('Cache-Control', 'no-store').json(status);
  });

  for (const { address, type, fileName, content } of DOWNLOADS) {
    // Registered even without an authority, so the visitor gets a clear reason here.
    routes.get(address, (_req, res) => {
      if (!localCa) {
        res.status(404).send('Brak certyfikatu');
        return;
      }
      res.set({ 'Content-Type': type, 'Content-Disposition': `attachment; filename="${fileName}"` });
      res.send(content(localCa));
    });
  }
  return routes;
}
