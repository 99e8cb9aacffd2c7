/*
 * Links this installation to an account by sending requests to the site and saving the outcome
 * through the account file. Each call that talks to the site turns a missing reply or a refusal
 * into a returned value, so callers branch on ok. Login, refresh and deletion call file.watch()
 * before the request and test the result after it, because the login may change while they wait.
 * The returned object also carries the file's own methods, which lets the Google login save a
 * token through the same state.
 */
import { textOf } from '../../../core/common/read.ts';
import { type AccountView, aiRouteFrom, isDeviceToken, rememberedStatus } from '../../common/account.ts';
import { messageOf, type RequestJson } from '../json-request.ts';
import { createAccountFile } from './account-files.ts';

export const NO_CONNECTION = 'Nie udało się połączyć.';
export const NOT_SIGNED_IN = 'Nie udało się zalogować.';

export interface Failure {
  ok: false;
  /** Brak, gdy strona w ogóle nie odpowiedziała. */
  status?: number;
  error: string;
}

export interface ClientOptions {
  HOST: string;
  requestJson: RequestJson;
  folder: string;
  version: string;
}

/**
 * On darwin anything but arm64 counts as macintel. Systems other than darwin and win32 give an
 * empty string, which versionQuery leaves out.
 */
export function appPlatform(platform: string = process.platform, arch: string = process.arch): string {
  if (platform === 'darwin') return arch === 'arm64' ? 'macarm' : 'macintel';
  return platform === 'win32' ? 'windows' : '';
}

/**
 * Only three dotted numbers pass: '1.2.3' is kept, '1.2.3-beta' becomes ''.
 */
const appVersion = (version: string) => (/^\d+\.\d+\.\d+$/.test(version) ? version : '');
/**
 * A status of 0 is falsy, so it is left out just like a missing one.
 */
const failure = (error: string, status?: number): Failure => ({
  ok: false,
  error,
  ...(status && { status }),
});

export type AccountClient = ReturnType<typeof createAccountClient>;

/** Więź tej instalacji z kontem. Kłopot z siecią albo ze stroną jest wynikiem, nie wyjątkiem. */
export function createAccountClient({ HOST, requestJson, folder, version }: ClientOptions) {
  const file = createAccountFile(folder);
  const program = { version: appVersion(version), platform: appPlatform() };
  // Folds every rejection into undefined. Callers must test for that before reading status.
  const ask = (...request: Parameters<RequestJson>) => requestJson(...request).catch(() => undefined);

  function versionQuery(): string {
    // Empty values are dropped: version 1.2.3 on Windows gives ?version=1.2.3&platform=windows,
    // and with both empty no question mark is added.
    const query = new URLSearchParams(Object.entries(program).filter(([, value]) => value)).toString();
    return query && `?${query}`;
  }

  async function login(
    email: string,
    password: string,
  ): Promise<Failure | { ok: true; account: AccountView; created: boolean }> {
    const body = {
      email: email.trim(),
      password,
      installId: file.getInstallId(),
      ...program,
      ensureAccount: true,
    };
    // Must come before the request; taken afterwards, it could not notice a login or logout made
    // during the wait.
    const isCurrent = file.watch();
    const reply = await ask('POST', '/api/quiz/login', { body });
    if (!reply) return failure(NO_CONNECTION);
    const { status, data } = reply;
    // A 200 alone is not a login; it needs a non-empty token. Without one, 200 and 0 are reported
    // as 401, while a 403 or 500 keeps its number.
    if (status !== 200 || typeof data?.deviceToken !== 'string' || data.deviceToken === '') {
      return failure(messageOf(reply) || NOT_SIGNED_IN, status === 0 || status === 200 ? 401 : status);
    }
    // The login changed during the request, so the token just received is dropped instead of
    // overwriting the newer state.
    if (!isCurrent()) return failure(NOT_SIGNED_IN, 409);
    return { ok: true, account: file.signIn(data.deviceToken, data), created: data.accountCreated === true };
  }

  async function requestPasswordReset(
    typed: string,
  ): Promise<Failure | { ok: true; message?: string; fallback?: true; url?: string }> {
    const email = typed.trim();
    if (!email.includes('@')) return failure('Wpisz e-mail, na który mamy wysłać link.', 400);
    const reply = await ask('POST', '/api/quiz/password-reset', { body: { email } });
    if (!reply) return failure(NO_CONNECTION);
    // A site without this endpoint still counts as success: the caller gets the address of the
    // standard WordPress reset page instead.
    if (reply.status === 404)
      return { ok: true, fallback: true, url: `${HOST}/wp-login.php?action=lostpassword` };
    if (reply.status !== 200)
      return failure(messageOf(reply) || 'Nie udało się wysłać linku.', reply.status || 502);
    return { ok: true, message: messageOf(reply) };
  }

  async function refresh(): Promise<{ ok: boolean; error?: string; account: AccountView }> {
    file.getInstallId();
    const token = file.readState().deviceToken;
    // Being signed out is a normal result, so no request is sent.
    if (!token) return { ok: true, account: file.view() };
    const isCurrent = file.watch();
    const reply = await ask('GET', `/api/quiz/status${versionQuery()}`, { token });
    // Stands before every look at the reply. Moved below the 401 branch, a late answer to the old
    // token would sign out a new login.
    if (!isCurrent()) return { ok: true, account: file.view() };
    if (!reply) {
      const state = file.readState();
      // Without a connection the last status stands in while rememberedStatus accepts it, and the
      // view says offline.
      if (rememberedStatus(state, Date.now()))
        return { ok: true, account: { ...file.view(), offline: true } };
      // The blanked status goes only to the view; the token stays, so a later refresh can recover.
      return { ok: false, error: NO_CONNECTION, account: file.view({ ...state, lastStatus: null }) };
    }
    if (reply.status === 401) return { ok: false, error: 'Zaloguj się ponownie.', account: file.signOut() };
    // A 500 or a reply without data is treated as trouble on the site's side and does not end the
    // login. Only 401 does.
    if (reply.status !== 200 || !reply.data) return { ok: false, error: NO_CONNECTION, account: file.view() };
    const { deviceToken } = reply.data;
    // Z pliku, nie sprzed żądania: równoległe odświeżenie mogło już dostać nowszy token.
    const kept = isDeviceToken(deviceToken) ? deviceToken : textOf(file.readState().deviceToken);
    return { ok: true, account: file.applyStatus(kept, reply.data) };
  }

  async function deleteAccount(typed: string): Promise<Failure | { ok: true; account: AccountView }> {
    const token = file.readState().deviceToken;
    const confirm = typed.trim();
    if (!token) return failure('Najpierw zaloguj konto w programie.', 401);
    if (!confirm) return failure('Wpisz e-mail konta, żeby potwierdzić usunięcie.', 400);
    const isCurrent = file.watch();
    const reply = await ask('POST', '/api/quiz/account/delete', {
      token,
      body: { confirm },
      timeout: 45_000,
    });
    if (!reply) {
      return failure(
        'Nie udało się połączyć ze stroną. Sprawdź internet i spróbuj ponownie. Konto nie zostało usunięte.',
        502,
      );
    }
    // Both are required: a 200 without deleted falls through to the refusal.
    if (reply.status === 200 && reply.data?.deleted) {
      // If someone signed in again during the deletion, that newer login is kept and merely shown.
      return { ok: true, account: isCurrent() ? file.signOut() : file.view() };
    }
    return deletionRefusal(reply.status, messageOf(reply));
  }

  function logout(): AccountView {
    // Read before signOut, which ends the login; the request below still needs the token.
    const token = file.readState().deviceToken;
    const account = file.signOut();
    // Not awaited: the local logout holds even when the site is unreachable, and ask absorbs the
    // failure.
    if (token) void ask('POST', '/api/quiz/logout', { token, body: {} });
    return account;
  }

  return {
    ...file,
    HOST,
    folder,
    requestJson,
    ask,
    login,
    requestPasswordReset,
    refresh,
    deleteAccount,
    logout,
    manageUrl: () => (HOST ? `${HOST}/moje-konto/` : ''),
    // Read from the file on each call, so it follows the latest saved status.
    aiRoute: () => aiRouteFrom(file.readState().lastStatus?.aiRoute),
  };
}

/**
 * Turns the site's status into one for the studio's caller. A 404 means the endpoint is absent,
 * not the account, so it becomes 502, as do other unexpected codes; 500 gives 502, while 400, 401
 * and 403 stay. None of these paths signs the user out.
 */
function deletionRefusal(status: number, message: string): Failure {
  switch (status) {
    case 404:
      return failure(
        'Strona nie ma jeszcze usuwania konta (wtyczka konta 1.9.43). Konto nie zostało usunięte.',
        502,
      );
    case 401:
      return failure('Sesja w programie wygasła. Wyloguj się, zaloguj ponownie i spróbuj jeszcze raz.', 401);
    case 403:
      return failure(message || 'Tego konta nie da się usunąć z programu (konto administratora).', 403);
    default:
      return failure(
        message || 'Nie udało się usunąć konta. Spróbuj ponownie za chwilę.',
        status === 400 ? 400 : 502,
      );
  }
}
