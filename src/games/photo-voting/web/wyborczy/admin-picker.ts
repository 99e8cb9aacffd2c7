/*
 * Lets the admin fill a photo list from the upload library or from a typed address. `createPicker`
 * keeps its own small state, and changes to it go through `change`, which redraws; the function it
 * returns builds the card from that state. Chosen photos are pushed into the caller's `photos`
 * array itself, so the caller must keep passing around that same array.
 */
import { html, type TemplateResult } from 'lit';
import { shuffled } from '../../../../core/common/chance.ts';
import { fieldValue } from '../../../../ui/web/dom.ts';
import type { WyborczyPhoto } from '../../common/wyborczy.ts';
import { listUploads, uploadAddress } from '../uploads.ts';

const DRAWN = 10;

/** Dobieranie zdjęć do listy `photos`: z biblioteki albo spod własnego adresu. */
export function createPicker(photos: WyborczyPhoto[], redraw: () => void): () => TemplateResult {
  const picker = {
    ownAddress: false,
    search: '',
    uploadFiles: [] as string[],
    selectedUploads: [] as string[],
    empty: 'Ładowanie…',
  };

  function change(fields: Partial<typeof picker>) {
    Object.assign(picker, fields);
    redraw();
  }

  function add(url: string, label = '') {
    // An empty address or one already on the list is skipped silently, so adding the same photo
    // again leaves one entry.
    if (url && !photos.some((photo) => photo.url === url)) photos.push({ url, label });
  }

  function addTicked() {
    if (picker.selectedUploads.length === 0) return alert('Zaznacz najpierw zdjęcia');
    // Goes by the ticked names, not by the tiles in view, so photos hidden by the search are added
    // too.
    for (const name of picker.selectedUploads) add(uploadAddress(name));
    change({ selectedUploads: [], search: '' });
  }

  function addOwn(event: SubmitEvent) {
    event.preventDefault();
    const form = event.target as HTMLFormElement;
    // Values come in the order of the form's fields, address first and then description.
    const [url = '', label] = [...new FormData(form).values()].map((value) => String(value).trim());
    if (!url) return;
    add(url, label);
    form.reset();
    // `add` does not draw and nothing in `picker` has changed, so the redraw is called directly.
    redraw();
  }

  function tile(name: string) {
    const others = picker.selectedUploads.filter((ticked) => ticked !== name);
    // With a and b ticked, tile b gets others = [a]; 1 < 2 means it is ticked, and a click leaves
    // [a]. For an unticked c the lengths are equal, and a click appends it.
    const ticked = others.length < picker.selectedUploads.length;
    return html`
      <button class="button" aria-pressed=${ticked} @click=${() => change({ selectedUploads: ticked ? others : [...others, name] })}>
        <img src=${uploadAddress(name)} alt=${name} loading="lazy">
      </button>`;
  }

  function library() {
    const found = picker.uploadFiles.filter((name) =>
      name.toLowerCase().includes(picker.search.toLowerCase()),
    );
    return html`
      <div class="row">
        <label class="field"><input placeholder="Szukaj…" .value=${picker.search} @input=${(event: Event) => change({ search: fieldValue(event) })}></label>
        <button class="button" @click=${() => change({ selectedUploads: shuffled(picker.uploadFiles).slice(0, DRAWN) })}>🎲 Losuj 10</button>
        <button class="button" @click=${addTicked}>Dodaj zaznaczone</button>
      </div>
      <div class="uploads">${found.length ? found.map(tile) : picker.empty}</div>`;
  }

  // Built once, since nothing in it depends on `picker`; the typed text lives in the form until
  // `reset`.
  const ownAddress = html`
    <form class="row" @submit=${addOwn}>
      <label class="field">Adres: <input name="url" placeholder="https://… lub /uploads/plik.jpg"></label>
      <label class="field">Opis (opcjonalnie): <input name="label" placeholder="np. Ciocia Basia"></label>
      <button class="button">Dodaj</button>
    </form>`;

  // Runs once per picker, not on each draw. Until it settles the library shows "Ładowanie…";
  // afterwards the same field tells an empty result from a failed load.
  listUploads().then(
    (uploadFiles) => change({ uploadFiles, empty: 'Brak plików' }),
    () => change({ empty: 'Błąd ładowania' }),
  );

  return () => html`
    <section class="card">
      <div class="row">
        <button class="button" aria-pressed=${!picker.ownAddress} @click=${() => change({ ownAddress: false })}>📁 Z uploadsów</button>
        <button class="button" aria-pressed=${picker.ownAddress} @click=${() => change({ ownAddress: true })}>🔗 Własny URL</button>
      </div>
      ${picker.ownAddress ? ownAddress : library()}
    </section>`;
}
