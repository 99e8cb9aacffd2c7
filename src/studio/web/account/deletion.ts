/*
 * Builds the box that deletes an account once its e-mail has been typed in. The state lives in
 * three closure variables that nothing watches, so each change has to be followed by redraw, and
 * the page places view in its own template. A submit goes from checking the address through the
 * request to the deleted callback, and a refusal on the way ends as a sentence in the status line.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { requestAccount } from './requests.ts';

const NO_PROGRAM = 'Program nie odpowiada. Konto nie zostało usunięte.';

const ON_SITE = [
  'Znika konto z Twoimi danymi, a z nim tokeny AI, także w Tramvela Booth i Cantoriq na tym samym e-mailu.',
  'Konto znika od razu. Na e-mail przyjdzie potwierdzenie.',
];
const ON_COMPUTER = [
  'Konto i jego tokeny AI znikają od razu z tego komputera.',
  'Zapisane zestawy pytań zostają.',
];

export function createDeletionBox(redraw: () => void, deleted: () => Promise<void>) {
  let isOpen = false;
  let deleting = false;
  let error = '';

  function close() {
    [isOpen, error] = [false, ''];
    redraw();
  }

  async function submit(event: SubmitEvent, email: string) {
    event.preventDefault();
    // Read before the first await, because currentTarget is cleared once the event has been
    // dispatched.
    const confirm = String(new FormData(event.currentTarget as HTMLFormElement).get('confirm')).trim();
    // Letter case and outer spaces do not matter. An empty field does not pass, even against an
    // empty e-mail.
    deleting = confirm !== '' && confirm.toLowerCase() === email.toLowerCase();
    error = deleting ? '' : `Wpisz dokładnie e-mail konta: ${email}`;
    redraw();
    if (!deleting) return;
    try {
      await requestAccount('delete', { confirm }, 'Nie udało się usunąć konta.', NO_PROGRAM);
      // Cleared before deleted runs, so a redraw made in there no longer shows the box.
      isOpen = false;
      await deleted();
    } catch (failure) {
      error = (failure as Error).message;
    }
    // Reached after success and failure alike, so the button works again for another try.
    deleting = false;
    redraw();
  }

  const box = (email: string, local: boolean): TemplateResult => html`
    <form class="deletion" novalidate @submit=${(event: SubmitEvent) => submit(event, email)}>
      <h2>${local ? 'Usuń konto' : 'Usuń konto Ovra'}</h2>
      <p>Usuwasz całe konto <b>${email}</b>, nie tylko wylogowujesz ten komputer. Tego nie da się cofnąć.</p>
      <ul>${(local ? ON_COMPUTER : ON_SITE).map((item) => html`<li>${item}</li>`)}</ul>
      <label class="field">
        Wpisz e-mail konta, żeby potwierdzić
        <input name="confirm" type="email" placeholder=${email} autocomplete="off" spellcheck="false">
      </label>
      <div class="buttons">
        <button class="button danger" ?disabled=${deleting}>Usuń konto na zawsze</button>
        <button type="button" class="button" @click=${close}>Anuluj</button>
      </div>
      <p class=${error ? 'alarm' : ''} role="status">${deleting ? 'Usuwam konto…' : error}</p>
    </form>`;

  return {
    close,
    open() {
      isOpen = true;
      redraw();
      // The input exists only after the redraw above, which therefore has to draw at once.
      // preventScroll leaves the movement to the smooth scroll that follows.
      document.querySelector<HTMLElement>('.deletion input')?.focus({ preventScroll: true });
      document.querySelector('.deletion')?.scrollIntoView({ behavior: 'smooth', block: 'center' });
    },
    view: (email: string, local: boolean) => (isOpen ? box(email, local) : nothing),
  };
}
