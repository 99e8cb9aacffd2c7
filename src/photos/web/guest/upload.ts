/*
 * Runs the guests' upload page: picked files become entries with previews, go out together in one
 * multipart POST, and lead either to the thanks screen or back to the form with an error. The
 * state lives in the module variables entries, refused and screen; nothing redraws by itself, so
 * handlers change them and then call draw, which renders the whole body. The object put on window
 * tells other code whether files are waiting and holds the promise of a running upload.
 */
import './guest.css';
import '../../../ui/web/admin-key.ts';
import { html, nothing, render } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import { countedFiles } from '../../../core/common/polish.ts';
import { dropDeadConnections } from '../../../ui/web/dead-connections.ts';
import { guestToken } from '../../../ui/web/guest-token.ts';
import { createKeepAwake, type KeepAwake } from '../../../ui/web/keep-awake.ts';
import type { UploadingPage, UploadOutcome } from '../../../ui/web/running-upload.ts';
import type { RefusedFile } from '../../common/gallery.ts';
import { acceptFiles, isVideo, PICK_MAX } from '../../common/pick-list.ts';

interface Entry {
  file: File;
  /**
   * Object URL of the file, used as the image source and as the key of the tile list; remove has
   * to revoke it.
   */
  preview: string;
  /**
   * Counts only while there are more entries than PICK_MAX; below that toSend ignores it.
   */
  selected: boolean;
}

/**
 * Longest silence in milliseconds before the request is aborted; progress in either direction
 * starts the count again.
 */
const STILL_MS = 30_000;
const NOT_SENT = 'Nie udało się wysłać';
const THANKS = 'Wasze zdjęcia i filmy trafią do galerii pary młodej.';
const SOME_REFUSED = 'Te pliki nie weszły do galerii:';

/** Uśpiony telefon przerywa wysyłkę. Rusza z pierwszym wybranym plikiem, bo potrzebuje chwili na wczytanie. */
let awake: KeepAwake | undefined;
let entries: Entry[] = [];
let refused: RefusedFile[] = [];
let screen: 'form' | 'sending' | 'thanks' = 'form';
const upload: UploadingPage = { hasFiles: () => entries.length > 0 };
window.tramvelaUpload = upload;

/**
 * Picking mode follows from the number of entries and has no flag of its own. With a limit of 20,
 * the 21st file turns it on and removing one file turns it off again.
 */
const isPicking = () => entries.length > PICK_MAX;
const toSend = () => (isPicking() ? entries.filter(({ selected }) => selected) : entries);

function addFiles({ target }: Event) {
  awake ??= createKeepAwake();
  const picker = target as HTMLInputElement;
  const { taken, warning } = acceptFiles(Array.from(picker.files ?? []), entries.length);
  entries.push(...taken.map((file) => ({ file, preview: URL.createObjectURL(file), selected: true })));
  // Going over the limit clears earlier marks too, so the guest starts choosing from zero.
  if (isPicking()) for (const entry of entries) entry.selected = false;
  // Without this reset, picking the same file again would fire no change event. The files were
  // already copied out by Array.from.
  picker.value = '';
  draw(warning);
}

function toggle(entry: Entry) {
  if (!isPicking() || screen === 'sending') return;
  // The limit stops only new marks; a marked entry can still be unmarked when the count is full.
  if (!entry.selected && toSend().length >= PICK_MAX) return draw('Wybierz najwyżej 20 najlepszych.');
  entry.selected = !entry.selected;
  draw();
}

function remove(gone: readonly Entry[]) {
  // An object URL keeps its file in memory until it is revoked.
  for (const { preview } of gone) URL.revokeObjectURL(preview);
  // Builds a new array instead of cutting the old one, so send can pass entries itself as the list
  // to remove.
  entries = entries.filter((entry) => !gone.includes(entry));
  draw();
}

/** `fetch` nie mówi, czy wysyłka jeszcze idzie, a połączenie potrafi umrzeć bez słowa. */
function sendForm(body: FormData): Promise<string> {
  return new Promise((done, failed) => {
    const request = new XMLHttpRequest();
    let silence = 0;
    // Restarts the silence timer. The direct call after request.send covers a connection that
    // never reports any progress.
    function moved() {
      clearTimeout(silence);
      silence = window.setTimeout(() => {
        request.abort();
        // Druga próba trafiłaby w połączenie, które zamilkło razem z tym.
        dropDeadConnections();
      }, STILL_MS);
    }
    request.upload.onprogress = moved;
    // Laptop, który zapisuje zdjęcia, odzywa się co kilka sekund.
    request.onprogress = moved;
    // The load event comes for error statuses too, so a refusal from the server also resolves, and
    // post reads the reason from its body.
    request.onload = () => done(request.responseText);
    request.onerror = failed;
    // The silence timer ends the request through abort, so without this handler the promise would
    // stay pending and the screen would hang on sending.
    request.onabort = failed;
    // Comes after load, error and abort alike, so the timer cannot fire once the request is over.
    request.onloadend = () => clearTimeout(silence);
    request.open('POST', '/api/guest-photos/upload');
    request.send(body);
    moved();
  });
}

async function post(): Promise<RefusedFile[]> {
  const body = new FormData();
  body.append('guestToken', guestToken());
  for (const { file } of toSend()) body.append('photos', file, file.name || 'photo.jpg');
  // A broken connection, an abort after silence and a reply that is not JSON all turn into an
  // object without ok, so the single check below handles them together with a refusal by the
  // server.
  const reply = await sendForm(body)
    .then((text) => JSON.parse(text))
    // Przeglądarka mówi o zerwanym połączeniu po angielsku.
    .catch(() => ({ error: `${NOT_SENT}. Sprawdź połączenie i spróbuj jeszcze raz.` }));
  if (!reply.ok) throw new Error(reply.error || NOT_SENT);
  return reply.refused;
}

/**
 * A failed upload resolves with failed set to true instead of rejecting, so whoever waits on
 * upload.running gets a text to show in both cases.
 */
async function send(): Promise<UploadOutcome> {
  screen = 'sending';
  draw();
  try {
    refused = await post();
    // Set before remove, because remove draws and would otherwise show the sending form once more.
    // On failure the entries stay, and the guest can send them again.
    screen = 'thanks';
    remove(entries);
    // Some refused files make the outcome failed even though the screen says thanks; the screen
    // lists them by name.
    const failed = refused.length > 0;
    return { text: failed ? 'Nie wszystkie zdjęcia weszły do galerii' : THANKS, failed };
  } catch (error) {
    const { message } = error as Error;
    screen = 'form';
    draw(message);
    return { text: 'Zdjęcia się nie wysłały', failed: true };
  } finally {
    // Cannot run before startSending has stored the promise, because awaiting post gives control
    // back first.
    upload.running = undefined;
    awake?.off();
  }
}

function startSending() {
  awake?.on();
  upload.running = send();
}

function startOver() {
  screen = 'form';
  draw();
}

/**
 * The sending text wins over the picking count, and the picking count over the plain number of
 * files; an empty list gives an empty line.
 */
function countLine(): string {
  if (screen === 'sending') return 'Wysyłanie…';
  if (isPicking()) return `Wybrane ${toSend().length} / 20 najlepszych`;
  return entries.length > 0 ? `${countedFiles(entries.length)} do wysłania` : '';
}

/** iPhone rysuje klatkę filmu dopiero po przewinięciu. */
function showFirstFrame({ target }: Event) {
  (target as HTMLVideoElement).currentTime = 0.01;
}

const tile = (entry: Entry) => html`
  <li>
    <button type="button" class="tile" aria-pressed=${entry.selected} aria-label=${entry.file.name} @click=${() => toggle(entry)}>
      ${isVideo(entry.file) ? html`<video src=${entry.preview} muted playsinline preload="metadata" @loadedmetadata=${showFirstFrame}></video>` : html`<img src=${entry.preview} alt="" decoding="async">`}
    </button>
    <button type="button" class="remove" aria-label="Usuń z listy" ?disabled=${screen === 'sending'} @click=${() => remove([entry])}>×</button>
  </li>`;

const form = (problem: string) => html`
  <main class="screen ${entries.length > 0 ? 'filled' : ''}">
    <header>
      <h1>Wspólna Galeria Weselna</h1>
      <p class="lead">Dodaj zdjęcia i filmy z tego cudownego dnia.</p>
    </header>
    ${entries.length > 0 ? nothing : html`<div class="snapshots" aria-hidden="true"><i></i><i></i><i></i></div>`}
    <p class="card muted small">Jednorazowo do 20 plików. Zdjęcie do 14 MB. Film do 100 MB (krótki klip z telefonu przechodzi; dłuższe nagranie z kamery zwykle nie).</p>
    ${isPicking() ? html`<p class="card wait" role="alert">Za dużo plików. Dotknij te najlepsze (max 20) i wyślij tylko je.</p>` : nothing}
    <ul class="tiles">${repeat(entries, ({ preview }) => preview, tile)}</ul>
    <footer>
      <p role="status" class="${problem ? 'alarm' : ''} ${screen}">${problem || countLine()}</p>
      <label class="button ${entries.length > 0 ? '' : 'main'}">Wyślij zdjęcia / filmy
        <input type="file" accept="image/*,video/*" multiple ?disabled=${screen === 'sending'} @change=${addFiles}>
      </label>
      <button type="button" class="button ${entries.length > 0 ? 'main' : ''}" ?disabled=${screen === 'sending' || toSend().length === 0} @click=${startSending}>Wyślij</button>
    </footer>
  </main>`;

/** Po samym „dziękujemy” gość skasowałby z telefonu zdjęcie, którego nie ma w galerii. */
const refusedFiles = () => html`
  <div class="card refused" role="alert">
    <p class="alarm">${SOME_REFUSED}</p>
    ${refused.map(({ name, error }) => html`<p class="small"><b>${name}</b><br>${error}</p>`)}
  </div>`;

const thanks = () => html`
  <main class="screen">
    <div class="thanks"><span aria-hidden="true">💛</span><h1>Dziękujemy</h1><p>${THANKS}</p></div>
    ${refused.length > 0 ? refusedFiles() : nothing}
    <button type="button" class="button main" @click=${startOver}>Dodaj kolejne</button>
  </main>`;

/**
 * The problem text is not stored anywhere, so the next draw without an argument replaces it with
 * the count line.
 */
function draw(problem = '') {
  const logo = html`<img class="logo" src="/img/logo_tramvela_mini.png" alt="Tramvela">`;
  render([logo, screen === 'thanks' ? thanks() : form(problem)], document.body);
}

draw();
