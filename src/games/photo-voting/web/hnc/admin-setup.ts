/*
 * Keeps the draft of the next tournament in one `form` object and returns a function that renders
 * it. Handlers change the draft through change(), which redraws the page; typing a photo caption
 * is the exception. Photos come from new uploads or from the server's library, and both pass
 * through addRow, which enforces the chosen size. start() checks the exact count and sends the
 * draft as `hnc_setup`.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { countedPhotos } from '../../../../core/common/polish.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { fieldValue } from '../../../../ui/web/dom.ts';
import { reasonOr } from '../../../../ui/web/editor/on-tv.ts';
import { sendUpload } from '../../../../ui/web/editor/server-media.ts';
import type { HncSetupPayload } from '../../common/hnc.ts';
import { picture } from '../picture.ts';
import { listUploads, uploadAddress } from '../uploads.ts';

type Row = HncSetupPayload['photos'][number];
type Status = { look: 'ok' | 'wait' | 'alarm'; text: string } | undefined;

const STATUS_MS = 4000;
/**
 * Object.entries turns the keys into strings in ascending order, so they compare directly with
 * `form.count`.
 */
const COUNTS = { 4: '4 (Półfinał + Finał)', 8: '8 (ĆF + PF + Finał)', 16: '16 (1/8 + ĆF + PF + Finał)' };

/**
 * Cuts the last extension and turns separators into spaces: 'dj-ola_2.jpg' becomes 'dj ola 2'.
 */
const captionOf = (name: string) =>
  name
    .replace(/\.[^.]*$/, '')
    .replace(/[-_]/g, ' ')
    .trim();
const statusLine = (status: Status) => html`<p class=${status?.look ?? ''} role="status">${status?.text}</p>`;

/** Wybór zdjęć do następnego turnieju; lista żyje tylko w tej stronie. */
export function createSetup(connection: Connection, redraw: () => void): () => TemplateResult {
  // `count` and `time` stay strings, as the inputs deliver them, and are converted where they are
  // used.
  const form = {
    title: '',
    count: '8',
    time: '15',
    rows: [] as Row[],
    /** Nazwy z biblioteki albo zdanie w ich miejsce; bez wartości wybór jest zamknięty. */
    uploads: undefined as string[] | string | undefined,
    uploadStatus: undefined as Status,
    startStatus: undefined as Status,
  };
  let statusEnds: number | undefined;

  function change(fields: Partial<typeof form>) {
    Object.assign(form, fields);
    redraw();
  }

  // Shows a message for 4 seconds. The earlier timer is cancelled so that it cannot wipe a newer
  // message; the timed call passes undefined, which clears the text without setting another timer.
  function say(uploadStatus: Status) {
    clearTimeout(statusEnds);
    if (uploadStatus) statusEnds = window.setTimeout(() => say(undefined), STATUS_MS);
    change({ uploadStatus });
  }

  const isFull = () => form.rows.length >= Number(form.count);

  function addRow(url: string, desc: string) {
    if (isFull()) say({ look: 'wait', text: `Maksymalnie ${countedPhotos(Number(form.count))}!` });
    else change({ rows: [...form.rows, { url, desc }] });
  }

  // Sends files one after another, so isFull() sees the rows added so far. With 7 of 8 places
  // taken and 3 files chosen, one is uploaded, the loop ends and the message reports 1 photo.
  async function upload({ target }: Event) {
    const chooser = target as HTMLInputElement;
    const before = form.rows.length;
    let trouble = '❌ Błąd wgrywania';
    say({ look: 'wait', text: 'Wgrywanie...' });
    for (const file of [...(chooser.files ?? [])]) {
      if (isFull()) break;
      try {
        addRow((await sendUpload(file, file.name)).path, captionOf(file.name));
      } catch (error) {
        console.error(`Nie wgrano zdjęcia ${file.name}:`, error);
        // One failed file does not stop the rest. The reason is shown only when no row was added;
        // otherwise it stays in the console.
        trouble = reasonOr(trouble, error);
      }
    }
    const added = form.rows.length - before;
    say(
      added > 0
        ? { look: 'ok', text: `✅ Wgrano ${countedPhotos(added)}` }
        : { look: 'alarm', text: trouble },
    );
    // Without this, choosing the same file again would not fire a change event.
    chooser.value = '';
  }

  async function openUploads() {
    change({ uploads: 'Ładowanie…' });
    // A failure becomes a sentence in place of the list. Both strings and arrays have `length`, so
    // the next line keeps the error text and replaces only an empty library.
    const uploads = await listUploads().catch(() => 'Błąd.');
    change({ uploads: uploads.length ? uploads : 'Brak zdjęć.' });
  }

  function start() {
    const { rows, count, time, title } = form;
    // Lowering the count does not remove rows, so 8 photos with a count of 4 are stopped here.
    if (rows.length !== Number(count)) {
      change({
        startStatus: { look: 'alarm', text: `Potrzeba dokładnie ${count} zdjęć (masz ${rows.length}).` },
      });
      return;
    }
    const photos = rows.map(({ url, desc }) => ({ url, desc: desc.trim() }));
    const sent = connection.send('hnc_setup', {
      photos,
      time: Number.parseInt(time, 10) || 15,
      questionText: title.trim(),
    });
    change({
      startStatus: sent
        ? { look: 'ok', text: '✅ Turniej uruchomiony!' }
        : { look: 'alarm', text: 'Brak połączenia z serwerem.' },
    });
  }

  // Whether a tile is pressed is worked out from the rows, so removing a row in the list also
  // releases its tile. The leading number is dropped from the caption: '17-dj_ola.png' gives 'dj
  // ola'.
  function uploadTile(name: string) {
    const url = uploadAddress(name);
    const others = form.rows.filter((row) => row.url !== url);
    const picked = others.length < form.rows.length;
    const toggle = () =>
      picked ? change({ rows: others }) : addRow(url, captionOf(name.replace(/^\d+-/, '')));
    return html`<button class="button" aria-pressed=${picked} @click=${toggle}><img src=${url} alt=${name} loading="lazy"></button>`;
  }

  const picker = (uploads: string[] | string) => html`
    <p class="row">Kliknij zdjęcia aby dodać: <button class="button quiet push" @click=${() => change({ uploads: undefined })}>Zamknij</button></p>
    <div class="uploads">${typeof uploads === 'string' ? uploads : uploads.map(uploadTile)}</div>`;

  // Typing writes into the row object without a redraw, so lit's last rendered value falls behind
  // the field. live() compares with the field itself, which keeps captions right when rows shift
  // after a removal. Removal goes by object identity, so the row must be changed in place and not
  // copied.
  const photoRow = (row: Row) => html`
    <li>
      ${picture(row.url)}
      <label class="field">
        <small title=${row.url}>${row.url.split('/').pop()}</small>
        <input placeholder="Opis (opcjonalny)" .value=${live(row.desc)} @input=${(event: Event) => Object.assign(row, { desc: fieldValue(event) })}>
      </label>
      <button class="button quiet" title="Usuń" @click=${() => change({ rows: form.rows.filter((other) => other !== row) })}>✕</button>
    </li>`;

  const typed = (field: 'title' | 'count' | 'time') => (event: Event) =>
    change({ [field]: fieldValue(event) });

  // Reads `form` afresh on each call, so the page has to call it again on every redraw.
  return () => html`
    <section class="card">
      <h2>⚙️ Konfiguracja turnieju</h2>
      <div class="row">
        <label class="field">Treść pytania <input placeholder="np. Który DJ wygra turniej?" .value=${live(form.title)} @input=${typed('title')}></label>
        <label class="field">Liczba zdjęć
          <select @change=${typed('count')}>
            ${Object.entries(COUNTS).map(([count, label]) => html`<option value=${count} ?selected=${count === form.count}>${label}</option>`)}
          </select>
        </label>
        <label class="field">Czas głosowania (s) <input type="number" min="5" max="120" .value=${live(form.time)} @input=${typed('time')}></label>
      </div>
      <h3>📷 Zdjęcia (${form.rows.length}/${form.count})</h3>
      <div class="row">
        <label class="button">📎 Dodaj zdjęcie<input type="file" accept="image/*" hidden @change=${upload}></label>
        <label class="button">📂 Dodaj wiele<input type="file" accept="image/*" multiple hidden @change=${upload}></label>
        <button class="button" @click=${openUploads}>🗂️ Wybierz z uploads</button>
        <button class="button quiet" @click=${() => change({ rows: [] })}>🗑️ Wyczyść</button>
      </div>
      ${statusLine(form.uploadStatus)} ${form.uploads ? picker(form.uploads) : nothing}
      <ul class="photo-list">${form.rows.map(photoRow)}</ul>
      <div class="row start"><button class="button main" @click=${start}>🚀 Rozpocznij turniej</button>${statusLine(form.startStatus)}</div>
    </section>`;
}
