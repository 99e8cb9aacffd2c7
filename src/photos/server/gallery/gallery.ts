/*
 * Ties the store, the ingest, the relay and the sockets into one gallery. The shared state is
 * `meta`, kept by the store: commands change it in memory, tell the screens at once and then wait
 * for the disk. A photo accepted by the ingest comes back through `announce`, which sends that one
 * slide immediately and asks for the full list at a limited pace. The host's room and the viewing
 * screens get separate messages, because only the host may learn which guest sent what.
 */
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { atMostEvery } from '../../../core/server/broadcast.ts';
import type { GameSocket } from '../../../core/server/core.ts';
import {
  getPublicOrigin,
  onPublicAddressChange,
  publicAddress,
} from '../../../core/server/joining/public-origin.ts';
import { currentAlbumId, freezeAlbumDate } from '../../../core/server/relay/album.ts';
import type { Frame } from '../../../core/server/room.ts';
import {
  type GuestPhotoSlide,
  type GuestPhotosQrPayload,
  type GuestPhotosState,
  MAX_GALLERY_BYTES,
  type Neighbours,
  WARN_GALLERY_BYTES,
} from '../../common/gallery.ts';
import { hexOnly } from '../../common/media-kind.ts';
import { normalizeDisplaySettings } from '../../common/settings.ts';
import { createIngest } from './ingest.ts';
import { createGalleryRelay } from './relay.ts';
import { openGalleryStore, type StoredSlide } from './store.ts';

export const VIEW_ROOM = 'guest_photos_view';

/** Pełna lista waży setki kilobajtów, a telewizor i tak dostaje każde nowe zdjęcie osobno. */
const STATE_GAP_MS = 1000;
/**
 * Plain black on white with a narrow margin, which scanners read most easily.
 */
const QR_LOOK = { width: 280, margin: 2, color: { dark: '#000000', light: '#FFFFFF' } };
const NOT_FOUND = { ok: false, error: 'Nie znaleziono zdjęcia' };

export type Gallery = ReturnType<typeof createGallery>;

/**
 * `remoteName` is taken out for both audiences, and `guestId` goes out only to the host. Screens
 * get `hasSender` instead, which is false for a slide with an empty `guestId`, such as a demo
 * photo.
 */
function publicSlide({ remoteName: _, guestId, ...slide }: StoredSlide, forHost: boolean): GuestPhotoSlide {
  return {
    ...slide,
    src: `/api/guest-photos/img/${slide.id}`,
    thumb: `/api/guest-photos/thumb/${slide.id}`,
    ...(forHost && { guestId }),
    hasSender: guestId !== '',
  };
}

/** Wspólna galeria: co w niej jest, czy gra i kto się o tym dowiaduje. */
export function createGallery(frame: Frame) {
  const { io, places } = frame;
  const store = openGalleryStore(places.dataDir);
  const { meta } = store;
  // `announce` is a hoisted function, so it can be handed over here although it uses `gathered`,
  // created two lines below. No photo may be ingested before that line has run.
  const ingest = createIngest(store, frame.uploads.pictures, announce);
  const relay = createGalleryRelay(frame.env, store, ingest);
  const gathered = atMostEvery(STATE_GAP_MS, broadcast);
  onPublicAddressChange(frame, broadcast);

  // A function and not a constant, because both the album id and the public address can change
  // while the program runs. With a relay the link points to the album there, otherwise to this
  // computer's own guest page.
  const guestUploadUrl = () =>
    relay.workerBase ? `${relay.workerBase}/goscie/${currentAlbumId(meta)}` : publicAddress(frame, '/goscie');

  // `forHost` changes only the slides; the other fields are the same for both audiences. The
  // default is the host's version, so a call meant for screens has to pass `false`.
  function getPublicState(forHost = true): GuestPhotosState {
    const bytes = store.usedBytes();
    return {
      active: meta.active,
      showQr: meta.showQr,
      displaySettings: meta.displaySettings,
      slides: meta.slides.map((slide) => publicSlide(slide, forHost)),
      total: meta.slides.length,
      bytes,
      bytesMax: MAX_GALLERY_BYTES,
      bytesWarn: bytes >= WARN_GALLERY_BYTES,
      computerCode: meta.computerCode,
      albumId: currentAlbumId(meta),
      albumDate: meta.albumDate,
      workerUrl: relay.workerBase,
      uploadUrl: guestUploadUrl(),
    };
  }

  function broadcast() {
    // The full list goes out right now, so a delayed one still waiting from `announce` would only
    // repeat it.
    gathered.cancel();
    io.to('admin_room').emit('guest_photos_state', getPublicState());
    io.to(VIEW_ROOM).emit('guest_photos_state', getPublicState(false));
  }

  const asking = new Set<string>();
  const answerAsking = atMostEvery(STATE_GAP_MS, () => {
    // For socket.io an empty list of rooms means everybody. That is why `greet` adds the id before
    // it makes the request, and the set is emptied only after sending.
    io.to([...asking]).emit('guest_photos_state', getPublicState(false));
    asking.clear();
  });
  /** Prosić może każdy i bez końca, więc lista powstaje raz dla wszystkich, którzy na nią czekają. */
  function greet(screen: GameSocket) {
    // Joining comes before the list is sent, so a photo arriving while the screen waits still
    // reaches it as a separate message.
    screen.join(VIEW_ROOM);
    asking.add(screen.id);
    answerAsking.request();
  }

  function announce(slide: StoredSlide) {
    // The ingest calls this right after pushing the slide, with no `await` between, so the last
    // position belongs to this slide. With a pause there, another photo could take that place and
    // the index would be wrong.
    const index = meta.slides.length - 1;
    io.to('admin_room').emit('guest_photos_photo', { slide: publicSlide(slide, true), index });
    io.to(VIEW_ROOM).emit('guest_photos_photo', { slide: publicSlide(slide, false), index });
    gathered.request();
  }

  // Both flags change together, before the first `await`, so two quick commands cannot leave a
  // mixture of their values. Screens hear of the change before it is on disk, while the caller
  // waits for the save.
  async function setShow(active: boolean, showQr: boolean) {
    Object.assign(meta, { active, showQr });
    if (showQr) {
      freezeAlbumDate(meta);
      // Not awaited on purpose: a slow or silent relay must not delay the change on the screens.
      void relay.workerClaimHost();
    }
    relay.startPoll();
    broadcast();
    await store.saveMeta();
  }

  async function updateDisplaySettings(input: unknown) {
    meta.displaySettings = normalizeDisplaySettings(input, meta.displaySettings);
    broadcast();
    await store.saveMeta();
    // The caller gets the settings as they were accepted, which may differ from what was sent in.
    return meta.displaySettings;
  }

  /** Z telewizora znikają od razu, zanim dysk skończy je kasować. */
  async function remove(unwanted: (slide: StoredSlide) => boolean) {
    const removing = store.remove(unwanted);
    broadcast();
    return { ok: true, removed: await removing };
  }

  // Ids that `hexOnly` turns into nothing drop out, and repeated ones count once. When none are
  // left, the answer is zero removed, with no broadcast and no work on the disk.
  async function removeSlides(ids: readonly unknown[]) {
    const wanted = new Set(ids.map(hexOnly).filter(Boolean));
    return wanted.size > 0 ? remove(({ id }) => wanted.has(id)) : { ok: true, removed: 0 };
  }

  const slideOf = (id: unknown) => meta.slides.find((slide) => slide.id === hexOnly(id));
  // An empty `guestId` means an unknown sender, not a common one. Without that condition, removing
  // one demo photo would take every other slide without a sender along with it.
  const removeSenderOf = (one: StoredSlide) =>
    remove((slide) => slide === one || (one.guestId !== '' && slide.guestId === one.guestId));

  async function removeBySender(id: unknown) {
    const slide = slideOf(id);
    return slide ? removeSenderOf(slide) : NOT_FOUND;
  }

  async function blockSender(id: unknown) {
    const slide = slideOf(id);
    if (!slide) return NOT_FOUND;
    const { guestId } = slide;
    const isNew = guestId !== '' && !meta.blockedGuestIds.has(guestId);
    // The id is added before the first `await`, so the relay, which checks this set before each
    // download, already skips the guest while the old photos are being removed.
    if (isNew) meta.blockedGuestIds.add(guestId);
    const result = await removeSenderOf(slide);
    // Only a new block is passed on, so pressing the button again does not repeat the message to
    // the relay.
    if (isNew) await relay.workerModerate(guestId);
    // Neighbours are counted after the removal, so the blocked guest's own photos are no longer
    // among them.
    return { ...result, blocked: guestId !== '', guestId, neighbours: neighboursOf(slide) };
  }

  /** Reszta z tego samego adresu: zmyślone telefony jednego żartownisia albo goście za wspólnym routerem. */
  function neighboursOf(one: StoredSlide): Neighbours | undefined {
    // Five remaining photos from three phones at the same address give `photos: 5, phones: 3` and
    // the `id` of the first of them, which can be passed straight to `blockAddress`. With an
    // unknown address, or no photos left from it, the result is `undefined`.
    const address = store.addresses.get(one);
    const slides = meta.slides.filter((slide) => address && store.addresses.get(slide) === address);
    const [first] = slides;
    return (
      first && {
        id: first.id,
        photos: slides.length,
        phones: new Set(slides.map(({ guestId }) => guestId)).size,
      }
    );
  }

  /** Które z tych dwojga to jest, wie tylko gospodarz, więc to osobne polecenie. */
  async function blockAddress(id: unknown) {
    const slide = slideOf(id);
    const address = slide && store.addresses.get(slide);
    // Photos from the relay and demo photos come without an address, so for them this answers the
    // same as for an unknown id.
    if (!address) return NOT_FOUND;
    // The address is blocked before the removal starts, so the ban does not wait for the disk.
    store.blockedAddresses.add(address);
    return remove((one) => store.addresses.get(one) === address);
  }

  function clearGallery() {
    // Polling stops first, so that no new round starts filling the gallery while it is being
    // emptied.
    relay.stopPoll();
    const clearing = store.clear();
    broadcast();
    return clearing;
  }

  async function seedDemoPhotos({ force = false, run }: { force?: boolean; run?: AbortSignal }) {
    const total = () => meta.slides.length;
    // Without `force`, demo photos go only into an empty gallery that has not had them yet.
    if (!force && (total() > 0 || meta.demoSeeded))
      return { ok: true, seeded: 0, total: total(), skipped: true };
    const folder = join(places.publicDir, 'img', 'guest-photos-demo');
    // A missing folder counts as an empty one and ends in the same error below. Sorting keeps the
    // order of the slides independent of the order in which the system lists files.
    const names = (await readdir(folder).catch(() => [])).filter((name) => /\.jpe?g$/i.test(name)).sort();
    if (names.length === 0) return { ok: false, error: 'Brak zdjęć testowych w aplikacji' };
    let seeded = 0;
    for (const name of names) {
      // One at a time, through the same path as guests' photos, so the usual limits apply here
      // too. A file that is refused is only logged, and the next one gets its turn.
      const result = await ingest({ path: join(folder, name), name, run });
      if (run?.aborted) break;
      if (result.ok) seeded++;
      else console.warn('[guest-photos] seed:', result.error);
    }
    meta.demoSeeded = true;
    await store.saveMeta();
    return { ok: true, seeded, total: total() };
  }

  async function buildQrPayload(): Promise<GuestPhotosQrPayload> {
    const { localOrigin, tunnelOrigin } = getPublicOrigin(frame);
    // Read once, before the drawing is awaited, so the text link and the QR code show the same
    // address even if it changes meanwhile.
    const uploadUrl = guestUploadUrl();
    return {
      viaTunnel: tunnelOrigin !== null,
      viaWorker: relay.workerBase !== '',
      localOrigin,
      tunnelOrigin,
      workerOrigin: relay.workerBase,
      albumId: currentAlbumId(meta),
      computerCode: meta.computerCode,
      uploadUrl,
      downloadUrl: '',
      localUploadUrl: `${localOrigin}/goscie`,
      localDownloadUrl: `${localOrigin}/goscie-galeria`,
      uploadQr: await frame.joining.draw(uploadUrl, QR_LOOK),
      downloadQr: null,
    };
  }

  return {
    store,
    ingest,
    relay,
    slideOf,
    getPublicState,
    greet,
    startShow: () => setShow(true, true),
    stopShow: () => setShow(false, false),
    toggleShow: () => setShow(!meta.active, !meta.active),
    // Turning the code on also starts the show, while turning it off leaves the show as it was:
    // `on = false` during a running show gives `setShow(true, false)`.
    setShowQr: (on: boolean) => setShow(on || meta.active, on),
    updateDisplaySettings,
    removeSlides,
    removeBySender,
    blockSender,
    blockAddress,
    clearGallery,
    seedDemoPhotos,
    buildQrPayload,
  };
}
