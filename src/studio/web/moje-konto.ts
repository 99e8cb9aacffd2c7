/*
 * Draws the whole account page into the body: a sign-in form, or a card for the signed-in account.
 * Account replies from the server go through `showAccount`, which keeps them in `known`, and
 * `draw` builds the page from `known`, `message` and the deletion box. Signing in, signing out and
 * deleting don't edit `known` themselves; they ask the server again and let the new reply decide
 * what is shown.
 */
import '../../ui/web/admin-key.ts';
import { html, nothing, render } from 'lit';
import { getJson, post } from '../../ui/web/requests.ts';
import type { AccountReply, AccountView } from '../common/account.ts';
import { AccountAuthPopup, openSite } from './account/account-auth-popup.ts';
import { createDeletionBox } from './account/deletion.ts';
import { loginWithGoogle } from './account/google.ts';
import { requestAccount } from './account/requests.ts';

const NO_PROGRAM = 'Nie udało się połączyć z programem.';
/**
 * Read once at load, because `showAccount` may later strip the query from the address.
 */
const inFrame = new URLSearchParams(location.search).get('popup') === '1';

let known: AccountReply = {};
let message = { text: '', isError: false };

/**
 * The reload comes first, since the wording depends on `known.local` in the fresh reply.
 */
const deletion = createDeletionBox(draw, async () => {
  await loadAll();
  say(
    known.local ? 'Konto zostało usunięte.' : 'Konto zostało usunięte. Potwierdzenie przyjdzie na e-mail.',
    false,
  );
});

const field = (name: string) => document.querySelector(`[name="${name}"]`) as HTMLInputElement;

/**
 * An empty text clears the line, so `say('')` is called before each new attempt.
 */
function say(text: string, isError = true) {
  message = { text, isError };
  draw();
}

/**
 * `#usun-konto` opens the deletion box only for a signed-in account; until then the hash stays and
 * waits for the sign-in. It is removed before opening, otherwise each refresh on focus would open
 * the box again.
 */
function showAccount(reply: AccountReply) {
  known = reply;
  if (!reply.account?.loggedIn) return deletion.close();
  draw();
  if (location.hash !== '#usun-konto') return;
  history.replaceState(null, '', location.pathname);
  deletion.open();
}

const loadAll = async () => showAccount(await getJson<AccountReply>('/api/account'));
const reload = () => void loadAll().catch(() => say(NO_PROGRAM));

/**
 * Takes a function, not a promise, so the old message is cleared before the request starts. A
 * result without `created`, as from Google, counts as an existing account.
 */
async function signIn(attempt: () => Promise<{ created?: boolean }>) {
  say('');
  try {
    const { created = false } = await attempt();
    AccountAuthPopup.done(
      created,
      reload,
      known.local ? 'Konto jest zapisane na tym komputerze.' : undefined,
    );
  } catch (error) {
    AccountAuthPopup.hide();
    say((error as Error).message);
  }
}

function withPassword(event: SubmitEvent) {
  event.preventDefault();
  const body = { email: field('email').value, password: field('password').value };
  // Emptied only after `body` has copied the value, so the password doesn't stay on screen while
  // the request runs.
  field('password').value = '';
  AccountAuthPopup.wait();
  void signIn(() => requestAccount('login', body, 'Nie udało się zalogować.'));
}

const withGoogle = () => signIn(() => loginWithGoogle().then(() => ({})));

async function forgot() {
  say('');
  const { error } = await AccountAuthPopup.forgot(field('email').value);
  if (error) say(error);
}

/**
 * The second argument of `then` catches only a failed logout; `reload` reports its own failure.
 */
const logout = () =>
  requestAccount('logout', {}, NO_PROGRAM, NO_PROGRAM).then(reload, (error: Error) => say(error.message));

const messageLine = () => html`<p class=${message.isError ? 'alarm' : ''} role="status">${message.text}</p>`;

/**
 * Built once at load, so the const `withGoogle` has to be defined above it.
 */
const siteButtons = html`
  <button type="button" class="button" @click=${withGoogle}>Zaloguj przez Google</button>
  <button type="button" class="button quiet" @click=${forgot}>Nie pamiętam hasła</button>`;

const signInForm = () => html`
  <form class="sign-in" @submit=${withPassword}>
    <p class="muted">
      Wpisz e-mail i hasło. Jeśli tego konta jeszcze nie ma, program je założy.
      ${known.local ? 'Konto zostaje na tym komputerze.' : 'To samo konto działa w Quizie, fotobudce i Cantoriq.'}
      Program nie trzyma hasła.
    </p>
    <label class="field">E-mail <input name="email" type="email" required autocomplete="username"></label>
    <label class="field">Hasło <input name="password" type="password" required autocomplete="current-password"></label>
    <button class="button main">Zaloguj / Utwórz konto</button>
    ${known.local ? nothing : siteButtons}
    ${messageLine()}
  </form>`;

const siteHint = html`
  <p class="muted small">
    Na stronie logujesz się tym samym e-mailem i hasłem co w programie. Tam zarządzasz quizem, Tramvela Booth i Ovra
    konwerterem.
  </p>`;

/**
 * A local account gets no offline notice, site hint or site button, whatever `offline` says.
 */
function signedInCard({ email, tokens, offline }: AccountView) {
  const { local = false, manageUrl = '' } = known;
  const siteButton = html`
    <button type="button" class="button main" @click=${() => openSite(manageUrl)}>Konto na stronie Ovra</button>`;
  return html`
    <section class="signed-in">
      <b class="email">${email || 'Zalogowano'}</b>
      ${offline && !local ? html`<p class="wait">Brak sieci. Pokazuję ostatni znany stan. Program działa offline.</p>` : nothing}
      <p>
        Tokeny AI: <b class="tokens">${tokens}</b>.
        ${local ? 'Pula odnawia się codziennie.' : 'Wspólny rachunek z Tramvela Booth i Cantoriq na tym e-mailu.'}
        Jeden obrazek, jeden prompt albo jeden test w Studio to zwykle 1 token.
      </p>
      ${local ? nothing : siteHint}
      <div class="buttons">
        ${local ? nothing : siteButton}
        <button type="button" class="button" @click=${logout}>Wyloguj z programu</button>
        <button type="button" class="button quiet" @click=${deletion.open}>Usuń konto…</button>
      </div>
      ${deletion.view(email, local)}
      ${messageLine()}
    </section>`;
}

/** Rysowanie nie rusza tego, co już stoi: powrót z poczty nie zamyka okienka usuwania. */
function draw() {
  const { account } = known;
  render(
    html`
      <header ?hidden=${inFrame}><a href="/start.html">← Wybór trybu</a><h1>Moje konto</h1></header>
      <main class=${inFrame ? '' : 'card'}>${account?.loggedIn ? signedInCard(account) : signInForm()}</main>`,
    document.body,
  );
}

document.documentElement.classList.toggle('in-frame', inFrame);
// Coming back to the window refreshes the account first and reads it afterwards. Failures go to
// the console only, so a message already on screen stays.
addEventListener('focus', () => void post('/api/account/refresh', {}).then(loadAll).catch(console.warn));
reload();
