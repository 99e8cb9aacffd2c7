/*
 * Keeps the panel's local picture of the gallery: the slides, the marked ones, whether the grid is
 * open and which photo is enlarged. The host card supplies the list through setSlides and places
 * the template from view in its own; after a local change, redraw asks that card to render again.
 * Deleting and blocking go out through command, and the list here stays as it is until the next
 * setSlides.
 */
import { html, nothing } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import { counted } from '../../../core/common/polish.ts';
import { alertOnFailure } from '../../../ui/web/requests.ts';
import { cardButton } from '../../../ui/web/show-card.ts';
import type { GuestPhotoSlide, Neighbours } from '../../common/gallery.ts';

type Command = <Reply>(name: string, body: object, fallback: string) => Promise<Reply>;

const REMOVE_SENDER = 'Usunąć z galerii wszystkie zdjęcia tego nadawcy?';
const BLOCK_SENDER = 'Usunąć wszystkie zdjęcia tego nadawcy i zablokować ten telefon?';

const blockNeighbours = ({ photos, phones }: Neighbours) =>
  `W galerii są jeszcze inne pliki z tego samego adresu w Wi-Fi: ${photos} (nadawców: ${phones}). ` +
  'Usunąć je wszystkie i zablokować ten adres?\n\nJeśli to zwykłe zdjęcia gości, wybierz „Anuluj”.';

/** Siatka zdjęć z zaznaczaniem, podgląd i usuwanie. */
export function createGalleryBrowser(command: Command, redraw: () => void) {
  // Holds ids, not slides, so marks survive when setSlides swaps the objects for new ones.
  const selection = new Set<string>();
  /** Od najnowszego. */
  let slides: readonly GuestPhotoSlide[] = [];
  let open = false;
  let enlarged: GuestPhotoSlide | undefined;

  // Going through slides drops ids of photos that are already gone, so stale marks are neither
  // counted nor sent.
  const selected = () => slides.filter(({ id }) => selection.has(id));

  /** Podgląd trzyma się zdjęcia: ani nowe, ani sąsiad usuniętego przez drugiego prowadzącego nie podsunie się pod „Usuń”. */
  function setSlides(oldestFirst: readonly GuestPhotoSlide[]) {
    // reverse works in place, so it gets a copy and the caller's array keeps its order.
    slides = [...oldestFirst].reverse();
    // Takes the object from the new list, because lightbox looks up its position by identity. If
    // the photo is gone the result is undefined and the preview closes. The caller has to draw
    // afterwards.
    enlarged = slides.find(({ id }) => id === enlarged?.id);
  }

  function enlarge(slide?: GuestPhotoSlide) {
    enlarged = slide;
    redraw();
  }

  // Closes the preview along with the change and gets its redraw from enlarge; the marks stay for
  // the next opening.
  function toggleOpen() {
    open = !open;
    enlarge();
  }

  function select(ids: readonly string[], on: boolean) {
    for (const id of ids) selection[on ? 'add' : 'delete'](id);
    redraw();
  }

  function removeGuestPhotos(question: string, gone: readonly GuestPhotoSlide[]) {
    if (!confirm(question)) return;
    const ids = gone.map(({ id }) => id);
    // Gives -1 when no photo is enlarged, and then the preview is left alone.
    const place = slides.findIndex(({ id }) => id === enlarged?.id);
    // Moves the preview to the next older photo, or to the newer one at the end of the list. With
    // slides c, b, a, removing b shows a and removing a shows b; removing the last remaining photo
    // closes the preview.
    if (place >= 0) enlarge(slides[place + 1] ?? slides[place - 1]);
    void alertOnFailure('Usuwanie: ', () => command('remove', { ids }, 'Usuwanie nie powiodło się'));
  }

  // The action becomes part of the command name, as in remove-sender. guestId is only checked for
  // presence here; the request carries the photo's id.
  function moderateGuestSender(action: 'remove' | 'block', question: string, slide?: GuestPhotoSlide) {
    if (!slide?.guestId) return alert('Brak identyfikatora nadawcy przy tym zdjęciu.');
    if (!confirm(question)) return;
    void alertOnFailure('', async () => {
      const { neighbours } = await command<{ neighbours?: Neighbours }>(
        `${action}-sender`,
        { id: slide.id },
        'Nie udało się',
      );
      // Asked only when the reply reports other files from the same address. Choosing cancel skips
      // just the address block, since the sender has been dealt with by the first command.
      if (neighbours && confirm(blockNeighbours(neighbours)))
        await command('block-address', { id: neighbours.id }, 'Nie udało się');
      // Reached only when the commands went through; after an error the marks and the preview
      // stay, so the user can try again.
      selection.clear();
      enlarge();
    });
  }

  /** Film nie ma miniatury, a cały ważyłby do 100 MB. */
  const cell = (slide: GuestPhotoSlide) => html`
    <button
      type="button" title=${slide.originalName.replaceAll('"', '') || slide.id} aria-pressed=${selection.has(slide.id)}
      @click=${() => select([slide.id], !selection.has(slide.id))} @dblclick=${() => enlarge(slide)}
    >${slide.kind === 'video' ? '▶ Film' : html`<img loading="lazy" src=${slide.thumb} alt="">`}</button>`;

  function grid() {
    // Fixed at drawing time, so the number in the question and the ids sent are the ones the user
    // saw.
    const chosen = selected();
    // chosen is a subset of slides, so equal lengths mean that all are marked; the first condition
    // keeps an empty gallery from counting as fully marked.
    const all = chosen.length > 0 && chosen.length === slides.length;
    // The sender buttons need exactly one marked photo with a guestId; otherwise sender is
    // undefined.
    const sender = chosen.length === 1 && chosen[0]?.guestId ? chosen[0] : undefined;
    const removeChosen = () =>
      removeGuestPhotos(
        `Usunąć ${counted(chosen.length, 'zaznaczone zdjęcie', 'zaznaczone zdjęcia', 'zaznaczonych zdjęć')} z galerii?`,
        chosen,
      );
    return html`
      ${slides.length > 0 ? html`<div class="photo-grid">${repeat(slides, ({ id }) => id, cell)}</div>` : html`<p class="muted">Brak zdjęć — goście dodają je kodem QR.</p>`}
      <div class="pair">
        ${cardButton(
          all ? 'Odznacz wszystkie' : 'Zaznacz wszystkie',
          () =>
            select(
              slides.map(({ id }) => id),
              !all,
            ),
          '',
          slides.length === 0,
        )}
        ${cardButton('Podgląd', () => enlarge(chosen[0] ?? slides[0]), '', slides.length === 0)}
      </div>
      ${cardButton(chosen.length > 0 ? `Usuń zaznaczone (${chosen.length})` : 'Usuń zaznaczone', removeChosen, 'danger', chosen.length === 0)}
      <div class="pair">
        ${cardButton('Usuń wszystkie od tego nadawcy', () => moderateGuestSender('remove', REMOVE_SENDER, sender), 'danger', !sender)}
        ${cardButton('Zablokuj tego nadawcę', () => moderateGuestSender('block', `${BLOCK_SENDER} Nie doda już nic do tej galerii.`, sender), 'danger', !sender)}
      </div>`;
  }

  function lightbox(slide: GuestPhotoSlide) {
    // Wraps around at both ends. With three slides, a step back from index 0 gives -1, which at
    // reads as the last one; a step forward from index 2 gives 3 % 3 = 0, the first.
    const step = (by: number) => enlarge(slides.at((slides.indexOf(slide) + by) % slides.length));
    // Clicks on the picture and the buttons bubble up here too, and only a click on the veil
    // itself has both targets equal.
    const closeOutside = ({ target, currentTarget }: Event) => target === currentTarget && enlarge();
    return html`
      <div class="veil lightbox" role="dialog" aria-label="Podgląd" @click=${closeOutside}>
        ${slide.kind === 'video' ? html`<video src=${slide.src} controls playsinline></video>` : html`<img src=${slide.src} alt=${slide.originalName}>`}
        <div class="pair">
          ${cardButton('‹ Poprzednie', () => step(-1))}
          ${cardButton('Następne ›', () => step(1))}
          ${cardButton('Usuń to zdjęcie', () => removeGuestPhotos('Usunąć to zdjęcie z galerii?', [slide]), 'danger')}
          ${cardButton('Zamknij', () => enlarge())}
          ${cardButton('Usuń wszystkie od nadawcy', () => moderateGuestSender('remove', REMOVE_SENDER, slide), 'danger')}
          ${cardButton('Zablokuj nadawcę', () => moderateGuestSender('block', BLOCK_SENDER, slide), 'danger')}
        </div>
      </div>`;
  }

  function view() {
    const closedLabel = slides.length > 0 ? `Otwórz galerię (${slides.length})` : 'Otwórz galerię';
    return html`
      ${cardButton(open ? 'Ukryj galerię' : closedLabel, toggleOpen)}
      ${open ? grid() : nothing}
      ${enlarged ? lightbox(enlarged) : nothing}`;
  }

  return { setSlides, view };
}
