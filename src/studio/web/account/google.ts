/*
 * Signs in with Google: starts the login on the server, opens its page and then asks at intervals
 * whether it is finished. The state from google/start ties the polls to this attempt. The first
 * reply that is not pending ends the wait, and so does an error from a request.
 */
import { wait } from '../../../ui/web/wait.ts';
import { AccountAuthPopup, openSite } from './account-auth-popup.ts';
import { requestAccount } from './requests.ts';

/**
 * 90 polls with 2000 ms before each make three minutes, plus the time of the requests themselves.
 */
const POLLS = 90;
const POLL_MS = 2000;
const NOT_OPENED = 'Nie udało się otworzyć logowania Google';

/** Kończy się, gdy konto jest zalogowane; inaczej rzuca błąd ze zdaniem dla człowieka. */
export async function loginWithGoogle(): Promise<void> {
  AccountAuthPopup.wait('Otwieram logowanie Google…');
  type Start = { state?: string; url?: string; inApp?: boolean };
  const { state, url = '', inApp } = await requestAccount<Start>('google/start', {}, NOT_OPENED);
  if (!state || !(url || inApp)) throw new Error(NOT_OPENED);
  if (!inApp) await openSite(url);
  AccountAuthPopup.wait(inApp ? 'Zaloguj się w okienku Google…' : 'Dokończ logowanie w przeglądarce…');
  for (let poll = 0; poll < POLLS; poll++) {
    await wait(POLL_MS);
    const address = `google/poll?state=${state}`;
    const { pending } = await requestAccount<{ pending?: boolean }>(
      address,
      undefined,
      'Google nie zalogowało konta',
    );
    if (!pending) return;
  }
  throw new Error('Logowanie Google trwało za długo. Kliknij ponownie.');
}
