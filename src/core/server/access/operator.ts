import type { IncomingHttpHeaders } from 'node:http';
import { isIP } from 'node:net';
import { hostname, networkInterfaces } from 'node:os';
import type { Request, RequestHandler, Response } from 'express';
import type { GameSocket } from '../core.ts';
import type { AdminKey } from './admin-key.ts';

export interface OperatorRights {
  socketIsOperator(socket: GameSocket): boolean;
  reqIsOperator(req: Request): boolean;
  /** Prośba z tego komputera, bez względu na klucz. */
  isOperatorLocalReq(req: Request): boolean;
  socketIsLocal(socket: GameSocket): boolean;
  /** `true`, gdy odmówiło i odpowiedź już poszła. */
  rejectIfNotOperator(req: Request, res: Response): boolean;
  /** Staje przed odczytem, w którym są odpowiedzi albo ścieżki z laptopa. */
  hostOnly: RequestHandler;
}

/** Po `code` strona poznaje, że ma pokazać, jak sparować telefon. */
export const PAIRING_NEEDED = {
  error: 'Tylko z komputera z programem albo z telefonu sparowanego z programem (📱 Panel na telefonie).',
  code: 'admin_auth_required',
};

const LOCAL_HOST_NAMES = new Set(['localhost', '127.0.0.1', '[::1]']);

const plainAddress = (address: string | undefined) => (address ?? '').replace(/^::ffff:/i, '').toLowerCase();
const isLoopback = (address: string) => address === '127.0.0.1' || address === '::1';
/** Strona na samym komputerze gospodarza; nie mówi nic o prawach. */
export const isLoopbackAddr = (address: string | undefined): boolean =>
  /^(127\.0\.0\.1|::1|localhost)?$/.test(plainAddress(address));
const hostName = (host: string | undefined) => (host ?? '').replace(/:\d+$/, '').toLowerCase();

export function isThisComputerAddress(address: string): boolean {
  const wanted = plainAddress(address);
  if (!wanted) return false;
  if (isLoopback(wanted) || wanted === 'localhost') return true;
  try {
    return Object.values(networkInterfaces()).some((entries) =>
      entries?.some((entry) => entry.address.toLowerCase() === wanted),
    );
  } catch {
    return false;
  }
}

/**
 * Obca strona otwarta w przeglądarce laptopa też łączy się z jego adresu, ale przedstawia się
 * swoim `Origin`; gospodarzem z adresu jest tylko strona samego programu.
 */
function comesFromOwnPage(headers: IncomingHttpHeaders): boolean {
  if (headers.origin === undefined) return true;
  try {
    return new URL(headers.origin).host === headers.host?.toLowerCase();
  } catch {
    return false;
  }
}

/** Obca strona może skierować własną domenę na adres laptopa; wtedy jej `Origin` zgadza się z `Host`. */
function namesThisComputer(host: string): boolean {
  const own = hostname().toLowerCase();
  const short = own.replace(/\.local$/, '');
  return isIP(host.replace(/^\[|\]$/g, '')) !== 0 || [own, short, `${short}.local`].includes(host);
}

/** Pośrednik na tym komputerze może wpisać w `Host` własną nazwę, ale prosi w cudzym imieniu. */
const wasForwarded = (headers: IncomingHttpHeaders) =>
  Object.keys(headers).some((name) =>
    /^(forwarded|via|x-forwarded-.*|x-real-ip|cf-connecting-ip)$/.test(name),
  );

/** Klient tunelu łączy się z tego komputera, lecz pod publiczną nazwą: sam adres nie wystarcza. */
function isFromThisComputer(peer: string | undefined, headers: IncomingHttpHeaders): boolean {
  const address = plainAddress(peer);
  const host = hostName(headers.host);
  if (!comesFromOwnPage(headers) || wasForwarded(headers)) return false;
  if (isLoopback(address)) return LOCAL_HOST_NAMES.has(host);
  return namesThisComputer(host) && isThisComputerAddress(address);
}

export function createOperatorRights({ adminKeyMatches }: AdminKey): OperatorRights {
  const hasKey = (key: unknown) => typeof key === 'string' && key !== '' && adminKeyMatches(key);

  const isOperatorLocalReq = (req: Request) => isFromThisComputer(req.socket.remoteAddress, req.headers);
  const reqIsOperator = (req: Request) =>
    isOperatorLocalReq(req) || hasKey(req.headers['x-tramvela-admin-key']);

  // `j` to połączenie przez znacznik `<script>`: tak obca strona wchodzi bez `Origin`, a nasze nigdy.
  const socketIsLocal = ({ handshake }: GameSocket) =>
    handshake.query.j === undefined && isFromThisComputer(handshake.address, handshake.headers);
  const socketIsOperator = (socket: GameSocket) =>
    socketIsLocal(socket) || hasKey(socket.handshake.auth.adminKey);

  function rejectIfNotOperator(req: Request, res: Response): boolean {
    if (reqIsOperator(req)) return false;
    res
      .status(403)
      .json({ error: 'Tylko na komputerze z programem albo z telefonu sparowanego z programem.' });
    return true;
  }

  const hostOnly: RequestHandler = (req, res, next) => {
    if (reqIsOperator(req)) next();
    else res.status(403).json(PAIRING_NEEDED);
  };

  return {
    socketIsOperator,
    socketIsLocal,
    reqIsOperator,
    isOperatorLocalReq,
    rejectIfNotOperator,
    hostOnly,
  };
}
