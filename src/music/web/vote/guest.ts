/*
 * Lets a guest pick songs, optionally propose one more, and send a single vote from the phone. The
 * variable `step` drives the page: picking leads to confirming, then to a question about a
 * proposal, sending and thanks. Changes of step go through `go`, which also sets or clears the
 * message and redraws. Server answers may reload the list, drop a hidden song or return the guest
 * to the confirmation with the choice intact.
 */
import './guest.css';
import '../../../ui/web/admin-key.ts';
import { html, nothing, render } from 'lit';
import { ProfanityFilter } from '../../../ui/common/profanity.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { forgetGuestToken, guestToken } from '../../../ui/web/guest-token.ts';
import { memory } from '../../../ui/web/memory.ts';
import { getJson, post } from '../../../ui/web/requests.ts';
import { keepUnsent } from '../../../ui/web/unsent.ts';
import {
  type CatalogSong,
  isGuestExtra,
  MAX_PICK,
  type PartyHitsGuestCatalog,
  type Proposal,
} from '../../common/vote/state.ts';
import { DIRTY_PROPOSAL } from '../../common/vote/words.ts';
import { addresses } from './addresses.ts';
import { confirmationSheet, proposalSheet, questionSheet, songLines, typedProposal } from './sheets.ts';
import { createStandings } from './standings.ts';

type Step = 'picking' | 'confirming' | 'asking' | 'proposing' | 'sending' | 'thanks';

const RETRY_MS = 3000;
const REPLY_MS = 10_000;
const CHECK_MS = 20_000;
const NOT_VOTED = 'Nie udało się zagłosować';

const isTableTablet = memory.read('tramvela_tablet') === '1';
const standings = createStandings(draw);
let catalog: Partial<PartyHitsGuestCatalog> = {};
/**
 * These must be the very objects held in `catalog.songs`, because `tick` and `songRow` compare by
 * identity. Whoever replaces the catalog has to rebuild this array too.
 */
let selected: CatalogSong[] = [];
/** Zostaje w polach, gdy głos nie wyszedł. */
let proposed: Proposal = { title: '', artist: '' };
let query = '';
let step: Step = 'picking';
let problem = '';
/**
 * The function describes what is worth saving at the moment it is called; after a vote that is
 * nothing. An interrupted 'sending' is stored as 'confirming', since a page restored in 'sending'
 * would ignore every tick with no request under way. In 'proposing' the text is read straight from
 * the fields, as `proposed` is not updated until sending.
 */
let unsent = keepUnsent('przeboj_unsent', () =>
  step === 'thanks'
    ? undefined
    : {
        ids: selected.map(({ id }) => id),
        list: catalog.listStamp,
        step: step === 'sending' ? 'confirming' : step,
        proposed: step === 'proposing' ? typedProposal() : proposed,
      },
);

function go(next: Step, nextProblem = '') {
  // Leaving out the message clears the previous one, so an old error does not follow the guest to
  // the next step.
  [step, problem] = [next, nextProblem];
  draw();
}

const fetchCatalog = (without = '') =>
  getJson<PartyHitsGuestCatalog>(
    `${addresses.catalog}?guestToken=${encodeURIComponent(guestToken())}${without}`,
    REPLY_MS,
  );

/** Po wyczyszczeniu głosów telefon dziękowałby za głos, którego już nie ma. */
async function checkVote() {
  if (step !== 'thanks' || document.hidden) return;
  const reply = await fetchCatalog('&songs=0').catch(() => undefined);
  // Only an explicit `false` restarts voting. A failed request gives undefined and leaves the
  // thanks on screen.
  if (reply?.voted === false) await loadCatalog('Głosowanie zaczęło się od nowa. Zagłosuj jeszcze raz.');
}

/** W ramce `/gra` gość nie ma jak odświeżyć strony, więc ona próbuje sama. */
async function loadCatalog(news = '') {
  // The old song objects would not match those of the new list, so the selection is emptied before
  // loading.
  selected = [];
  try {
    const reply = await fetchCatalog();
    // A guest who has voted needs no songs, but for anyone else a reply without them is treated as
    // a failure and retried.
    if (!reply.voted && !reply.songs) throw new Error('odpowiedź bez listy');
    catalog = reply;
    // `pickUp` reads `catalog`, so the reply has to be stored first.
    go(reply.voted ? 'thanks' : pickUp(), news);
  } catch {
    // Without `songs` the page shows its loading state again. The retry carries the same `news`,
    // so the message survives until a load succeeds.
    catalog = {};
    go('picking', 'Nie udało się wczytać listy.');
    setTimeout(loadCatalog, RETRY_MS, news);
  }
}

/** Gość wraca do miejsca, w którym prowadzący pokazał co innego. */
function pickUp(): Step {
  const left = unsent;
  // The saved choice is used once; a later reload of the list starts from an empty selection.
  unsent = undefined;
  // A choice made on a different list is dropped, because its ids may no longer mean the same
  // songs.
  if (!left || left.list !== catalog.listStamp) return 'picking';
  selected = (catalog.songs ?? []).filter(({ id }) => left.ids.includes(id));
  proposed = left.proposed;
  // If one of three saved songs is gone, the other two stay ticked and the guest continues picking
  // instead of landing in a later step.
  return selected.length === MAX_PICK ? left.step : 'picking';
}

function tick(song: CatalogSong) {
  // The choice is frozen while the ballot is on its way, so the screen keeps matching what was
  // sent.
  if (step === 'sending') return;
  if (selected.includes(song)) selected = selected.filter((other) => other !== song);
  else if (selected.length < MAX_PICK) selected.push(song);
  else return go('picking', 'Zaznacz dokładnie 3 propozycje.');
  // The tick that completes the set opens the confirmation by itself, without the send button.
  go(selected.length === MAX_PICK ? 'confirming' : 'picking');
}

/** Gdy gospodarz ukrył zaznaczony utwór, ta sama trójka nigdy by nie przeszła, a gość nie wie, który to. */
async function showRefusal(reason: string) {
  const fresh = await fetchCatalog().catch(() => undefined);
  // The kept songs are taken from the fresh list, not from the old selection, and the missing ones
  // fall out through the empty array.
  const stillListed = selected.flatMap(({ id }) => fresh?.songs?.find((song) => song.id === id) ?? []);
  // When all the songs are still listed, or the check failed, the refusal had another cause or
  // cannot be explained, so the old list stays and only the reason is shown.
  if (!fresh?.songs || stillListed.length === MAX_PICK) return go('confirming', reason);
  [catalog, selected] = [fresh, stillListed];
  go('picking', `Prowadzący zdjął z listy zaznaczony utwór. ${reason}`);
}

async function submitVote(proposal: Proposal | null) {
  // A second tap during sending would otherwise post the ballot twice.
  if (step === 'sending') return;
  go('sending');
  const ballot = {
    guestToken: guestToken(),
    ids: selected.map(({ id }) => id),
    proposal,
    listStamp: catalog.listStamp,
  };
  try {
    const response = await post(addresses.vote, ballot, REPLY_MS);
    // Status 409 is read as a vote already counted, without looking at the body. A repeat after a
    // lost answer can therefore still end in thanks.
    const reply = response.status === 409 ? { voted: true } : await response.json();
    if (reply.voted || (response.ok && reply.ok)) go('thanks', reply.notice);
    else if (reply.listChanged) await loadCatalog(reply.error);
    else await showRefusal(reply.error || NOT_VOTED);
  } catch {
    // A dropped connection and an unreadable answer both land here; the selection and the proposal
    // are kept for another try.
    go('confirming', `${NOT_VOTED}. Sprawdź połączenie i spróbuj jeszcze raz.`);
  }
}

function sendProposal({ title, artist }: Proposal) {
  // The text is stored before it is checked, so a rejected proposal is still in the fields for
  // correction. The artist may be empty, the title may not.
  proposed = { title, artist };
  if (!title) go('proposing', 'Wpisz tytuł.');
  else if (ProfanityFilter.containsProfanity(`${title} ${artist}`)) go('proposing', DIRTY_PROPOSAL);
  else void submitVote(proposed);
}

function startProposing() {
  go('proposing');
  // `go` draws synchronously, so the field already exists when focus is set.
  document.getElementById('title')?.focus();
}

function search(event: Event) {
  query = fieldValue(event).trim().toLowerCase();
  draw();
}

function nextVoter() {
  forgetGuestToken();
  location.reload();
}

function sheet() {
  const withoutProposal = () => submitVote(null);
  if (step === 'confirming')
    return confirmationSheet(
      selected,
      problem,
      () => go('picking'),
      () => go('asking'),
    );
  if (step === 'asking') return questionSheet(withoutProposal, startProposing);
  return step === 'proposing' ? proposalSheet(proposed, problem, withoutProposal, sendProposal) : nothing;
}

const songRow = (song: CatalogSong) => html`
  <li><button type="button" class=${isGuestExtra(song) ? 'extra' : ''} aria-pressed=${selected.includes(song)} @click=${() => tick(song)}>
    <i aria-hidden="true">${selected.includes(song) ? '✓' : ''}</i>${songLines(song)}
  </button></li>`;

function voting() {
  // Title and artist are searched as one lower-case text, so 'fa be' finds title 'Alfa' by 'Beta'.
  // An empty query matches every song.
  const found = (catalog.songs ?? []).filter(({ title, artist }) =>
    `${title} ${artist}`.toLowerCase().includes(query),
  );
  const status = step === 'sending' ? 'Wysyłanie…' : problem;
  return html`
    <main class="screen">
      <header>
        <h1>Revovuv udovido</h1>
        <p class="lead">Zaznacz 3 propozycje z listy.<br>Możesz dodać 1 własną propozycję.</p>
      </header>
      ${guestToken() ? nothing : html`<p class="card alarm" role="alert">Ta przeglądarka nie odda głosu, bo nic nie zapamiętuje. Otwórz ${location.host}/przeboj w Chrome albo Safari.</p>`}
      <div class="bar">
        <label class="field"><input type="search" placeholder="Szukaj tytułu lub wykonawcy" @input=${search}></label>
        <output class="figure">${selected.length}/3</output>
        <button type="button" class="button main" ?disabled=${selected.length !== MAX_PICK || step === 'sending'} @click=${() => go('confirming')}>Wyślij</button>
      </div>
      <div class="state loading" ?hidden=${catalog.songs !== undefined}></div>
      <ul class="songs chart-rows">${found.map(songRow)}</ul>
      <p class="news ${problem ? 'alarm' : ''}" role="status" ?hidden=${!status || (step !== 'picking' && step !== 'sending')}>${status}</p>
      ${standings()}
    </main>
    ${sheet()}`;
}

const thanks = () => html`
  <main class="screen">
    <div class="thanks">
      <span aria-hidden="true">💛</span>
      <h1>Dziękujemy</h1>
      <p>Twój głos na przebój duvadoy został zapisany. Z tego telefonu można zagłosować tylko raz.</p>
    </div>
    ${problem ? html`<p class="card wait" role="status">${problem}</p>` : nothing}
    ${isTableTablet ? html`<button type="button" class="button main" @click=${nextVoter}>🙋 Głosuje kolejna osoba</button>` : nothing}
    ${standings()}
  </main>`;

function draw() {
  const logo = html`<img class="logo" src="/img/logo_tramvela_mini.png" alt="Tramvela">`;
  render([logo, step === 'thanks' ? thanks() : voting()], document.body);
}

draw();
void loadCatalog();
setInterval(checkVote, CHECK_MS);
// Checks are skipped while the page is hidden, so returning to it asks at once instead of waiting
// up to 20 seconds.
document.addEventListener('visibilitychange', checkVote);
