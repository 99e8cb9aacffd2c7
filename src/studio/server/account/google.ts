/*
 * Runs a Google login that the user finishes in a browser while the server polls the site for the
 * result. googleStart draws a random state and stores it with a deadline; googlePoll asks the site
 * about that state until it yields a token, which it saves through the account client. Open logins
 * are kept in a file in the account folder, so they outlast a restart, and several may be open at
 * once.
 */
import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import { readNumber, readRecord } from '../../../core/common/read.ts';
import { type AccountView, isDeviceToken } from '../../common/account.ts';
import { messageOf, type SiteReply } from '../json-request.ts';
import { readSecret, writeSecret } from './account-files.ts';
import { type AccountClient, NO_CONNECTION } from './client.ts';

interface PendingLogin {
  expires: number;
  /**
   * Set once the site has answered pending for this state; from then on a 410 is final.
   */
  seen?: boolean;
  cancelled?: boolean;
}

type GooglePendingLogins = Record<string, PendingLogin | undefined>;

type PollResult =
  { ok: true; pending?: true; account?: AccountView } | { ok: false; error: string; cancelled?: true };

const GOOGLE_APP_SCHEME = 'tramvelaquiz';
/**
 * 600,000 ms, so ten minutes from the click.
 */
const OPEN_MS = 10 * 60_000;
const EXPIRED = 'To logowanie Google już wygasło. Kliknij ponownie.';
const UNFINISHED = 'Logowanie Google nie doszło do skutku. W programie kliknij ponownie.';

/**
 * The site's own message wins; the status and the error code matter only without one.
 */
function googleErrorMessage(reply: SiteReply): string {
  if (messageOf(reply)) return messageOf(reply);
  if (reply.status === 404) return 'Strona nie ma jeszcze logowania Google. Wgraj wtyczkę konta 1.9.20.';
  return reply.data?.error === 'expired' ? EXPIRED : UNFINISHED;
}

/** Człowiek loguje się na stronie; serwer poznaje wynik, pytając ją o wylosowany `state`. */
export function createGoogleLogin(client: AccountClient) {
  const googlePendingPath = join(client.folder, 'google-login.json');

  // Drops entries whose deadline has passed or is not a number. Since writes start from this
  // result, each write also clears them from the file.
  function readGooglePending(): GooglePendingLogins {
    const open = Object.entries(readSecret(googlePendingPath)).filter(
      ([, entry]) => (readNumber(readRecord(entry)?.expires) ?? 0) > Date.now(),
    );
    return Object.fromEntries(open) as GooglePendingLogins;
  }

  /** Zawsze na świeżo odczytanym pliku, bo w trakcie żądania mogło dojść inne logowanie. */
  const writeGooglePending = (state: string, entry: PendingLogin | undefined) =>
    writeSecret(googlePendingPath, { ...readGooglePending(), [state]: entry });

  // Only 32 lower-case hexadecimal characters, the form googleStart produces, may serve as a key.
  // Other input, such as 'constructor', never reaches the lookup.
  const entryOf = (state: string) => (/^[0-9a-f]{32}$/.test(state) ? readGooglePending()[state] : undefined);

  // Does nothing for an unknown or expired state, so a late cancellation cannot bring an entry
  // back.
  function mark(state: string, marks: Partial<PendingLogin>) {
    const entry = entryOf(state);
    if (entry) writeGooglePending(state, { ...entry, ...marks });
  }

  function googleStart() {
    const state = randomBytes(16).toString('hex');
    const query = new URLSearchParams({ installId: client.getInstallId(), state });
    writeGooglePending(state, { expires: Date.now() + OPEN_MS });
    const url = `${client.HOST}/api/quiz/google/start?${query}`;
    const appUrl = `${url}&return=app&scheme=${GOOGLE_APP_SCHEME}`;
    return { ok: true, url, appUrl, state, scheme: GOOGLE_APP_SCHEME };
  }

  async function googlePoll(given: string): Promise<PollResult> {
    const state = given.trim().toLowerCase();
    const entry = entryOf(state);
    if (!entry) return { ok: false, error: EXPIRED };
    // Reported once: the entry goes, and a further poll gets the expired message.
    if (entry.cancelled) {
      writeGooglePending(state, undefined);
      return {
        ok: false,
        cancelled: true,
        error: 'Logowanie Google przerwane. Kliknij ponownie, kiedy zechcesz.',
      };
    }
    const isCurrent = client.watch();
    const reply = await client.ask('GET', `/api/quiz/google/result?state=${state}`);
    if (!reply) return { ok: false, error: NO_CONNECTION };
    const { status, data } = reply;
    if (data?.pending && !entry.seen) mark(state, { seen: true });
    // Strona poznaje logowanie dopiero wtedy, gdy przeglądarka otworzy jej adres.
    if (data?.pending || (status === 410 && !entry.seen)) return { ok: true, pending: true };
    // The entry stays after a failure, so the same state can be polled again until its deadline.
    if (!data || !isDeviceToken(data.deviceToken)) return { ok: false, error: googleErrorMessage(reply) };
    // Removed before the check below, so a token is accepted at most once per state even when the
    // login is then refused.
    writeGooglePending(state, undefined);
    // Another login or logout happened during the request and takes precedence over this one.
    if (!isCurrent()) return { ok: false, error: UNFINISHED };
    client.signIn(data.deviceToken, data);
    // Fetches the current status with the new token; the view below is read only after that.
    await client.refresh();
    return { ok: true, account: client.view() };
  }

  const googleCancel = (state: string) => mark(state.trim().toLowerCase(), { cancelled: true });
  return { googleStart, googleCancel, googlePoll };
}
