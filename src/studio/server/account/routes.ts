/*
 * Exposes the account client over HTTP under /api/account. Every request first passes the operator
 * check, then a handler reads its fields, calls the client or the Google login, and turns the
 * result into a status and JSON. The login throttle and the pending Google logins are created once
 * per router, so all requests share them. The error handler at the end answers for exceptions,
 * which here means mainly a failed write to the account folder.
 */
import { type ErrorRequestHandler, type Request, Router } from 'express';
import { readRecord, textOf } from '../../../core/common/read.ts';
import type { OperatorRights } from '../../../core/server/access/operator.ts';
import type { AccountReply } from '../../common/account.ts';
import { type AccountClient, NOT_SIGNED_IN } from './client.ts';
import { createGoogleLogin } from './google.ts';
import { createLoginThrottle } from './throttle.ts';

/**
 * A missing body, a missing field or a value that is not a string all become '', so the handlers
 * can treat the result as text.
 */
const sent = (req: Request, field: string) => {
  const value = readRecord(req.body)?.[field];
  return typeof value === 'string' ? value : '';
};

export function accountRoutes(client: AccountClient, rights: OperatorRights): Router {
  const google = createGoogleLogin(client);
  const throttle = createLoginThrottle();
  const routes = Router();

  // Must be registered before the routes, since Express runs them in order. When the check
  // rejects, next is not called and no handler runs.
  routes.use((req, res, next) => {
    if (!rights.rejectIfNotOperator(req, res)) next();
  });

  routes.get('/', (_req, res) => {
    client.getInstallId();
    res.json({
      account: client.view(),
      manageUrl: client.manageUrl(),
      local: !client.HOST,
    } satisfies AccountReply);
  });

  routes.post('/login', async (req, res) => {
    const email = sent(req, 'email');
    // Tak samo jak złe hasło, żeby odpowiedź nie zdradzała blokady.
    if (throttle.accountLoginBlocked(email, Date.now()))
      return void res.status(401).json({ error: NOT_SIGNED_IN });
    const result = await client.login(email, sent(req, 'password'));
    if (result.ok) return void res.json(result);
    // Only 401 counts towards the block. A 409 from a login changed midway, or a 500 from the
    // site, is passed on without using up an attempt.
    const { status = 401, error } = result;
    if (status === 401) throttle.noteAccountLoginFailure(email, Date.now());
    res.status(status).json({ error });
  });

  routes.post('/google/start', (_req, res) => {
    if (!client.HOST)
      return void res.status(501).json({ error: 'Konto na tym komputerze nie ma logowania Google.' });
    const { state, url, appUrl, scheme } = google.googleStart();
    // Keeps the state of this very login, so closing the window cancels it and leaves other open
    // ones alone.
    const onCancel = () => google.googleCancel(state);
    // Becomes true only if the desktop function exists and returns exactly true. If it is absent,
    // declines or throws, inApp is left out and the caller still has url for a browser.
    let inApp = false;
    try {
      inApp = globalThis.tramvelaGoogleInApp?.({ appUrl, browserUrl: url, scheme, onCancel }) === true;
    } catch (error) {
      console.warn('⚠️ Okienko logowania Google się nie otworzyło:', (error as Error).message);
    }
    res.json({ ok: true, state, url, ...(inApp && { inApp }) });
  });

  routes.get('/google/poll', async (req, res) => {
    const result = await google.googlePoll(textOf(req.query.state));
    if (!result.ok)
      return void res.status(401).json({ error: result.error, cancelled: result.cancelled === true });
    // Must precede the focus call, which would otherwise pull the app forward on every poll.
    if (result.pending) return void res.json({ pending: true });
    globalThis.tramvelaFocusApp?.();
    res.json(result);
  });

  routes.post('/password-reset', async (req, res) => {
    const result = await client.requestPasswordReset(sent(req, 'email'));
    // The defaults come first, so fields present in the result override them and the rest are
    // still sent.
    if (result.ok) res.json({ message: '', fallback: false, url: '', ...result });
    else res.status(result.status ?? 400).json({ error: result.error });
  });

  routes.post('/delete', async (req, res) => {
    const result = await client.deleteAccount(sent(req, 'confirm'));
    if (result.ok) res.json(result);
    else res.status(result.status ?? 502).json({ ok: false, error: result.error });
  });

  routes.post('/logout', (_req, res) => {
    res.json({ ok: true, account: client.logout() });
  });

  routes.post('/refresh', async (_req, res) => {
    res.json({ error: '', ...(await client.refresh()) });
  });

  routes.post('/open', (req, res) => {
    const url = sent(req, 'url');
    // The slash after HOST matters: without it, a longer host name that merely begins with HOST
    // would match. With no HOST every address is refused.
    if (!client.HOST || !url.startsWith(`${client.HOST}/`))
      return void res.status(400).json({ error: 'Zły adres.' });
    const { tramvelaOpenExternal } = globalThis;
    tramvelaOpenExternal?.(url);
    // Without a desktop function to open it, the address goes back to the caller.
    res.json(tramvelaOpenExternal ? { ok: true } : { ok: true, url });
  });

  // Express recognises an error handler by its four parameters, so the unused _next has to stay.
  // It is registered after the routes because errors travel only to later handlers.
  const unwritable: ErrorRequestHandler = (error: Error, _req, res, _next) => {
    console.error('❌ Konto:', error.message);
    res.status(500).json({ ok: false, error: `Nie udało się zapisać konta w folderze ${client.folder}.` });
  };
  routes.use(unwritable);
  return Router().use('/api/account', routes);
}
