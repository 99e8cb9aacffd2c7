/*
 * Offers the HTTP interface for listing, reading, saving and removing presentations and for
 * uploading their media. Handlers check the request, work through the store and the media
 * functions, and then tell the list and the live show about the change. A `Refusal` carries its
 * own status, while other errors pass through `writeFailure`. Disk writes come before the live
 * show is refreshed, so a failed save does not reach the screens.
 */
import { type Request, type Response, Router } from 'express';
import { readList, readRecord, textOf } from '../../core/common/read.ts';
import type { OperatorRights } from '../../core/server/access/operator.ts';
import { writeFailure } from '../../core/server/media/write-failure.ts';
import { answering, Refusal } from '../../core/server/refusal.ts';
import {
  BACKGROUND_KINDS,
  type PresentationConfig,
  readPresentation,
  slidesOf,
} from '../common/presentation.ts';
import type { Backgrounds } from './backgrounds.ts';
import type { LivePresentation } from './live-presentation.ts';
import {
  downloadToPrezentacjaMedia,
  keepUpload,
  listUploadedMedia,
  prezUpload,
  TOO_BIG,
} from './presentation-media.ts';
import type { PresentationStore } from './presentation-store.ts';

interface Parts {
  rights: OperatorRights;
  store: PresentationStore;
  live: LivePresentation;
  backgrounds: Backgrounds;
  uploadsDir: string;
  captionStyle(): object;
  /** Przybyła albo ubyła prezentacja. */
  listChanged(): void;
}

const route: typeof answering = (work) => answering(work, (error) => writeFailure(error, 'prezentacji'));

function askedName({ query }: Request): string {
  const name = textOf(query.name);
  if (!name) throw new Refusal(400, 'Brak nazwy');
  return name;
}

/**
 * Guards the loop that rewrites slides, before anything is downloaded or written. A missing list
 * counts as empty and a slide may lack `src`, but `{ src: 5 }` or a list that is plain text is
 * rejected.
 */
function requireWalkableSlides({ slides = [] }: PresentationConfig) {
  const sound = readList(slides)?.every(
    (slide) => readRecord(slide) && typeof (readRecord(slide)?.src ?? '') === 'string',
  );
  if (!sound) throw new Error('Lista slajdów jest uszkodzona');
}

export function presentationRoutes({
  rights,
  store,
  live,
  backgrounds,
  uploadsDir,
  captionStyle,
  listChanged,
}: Parts): Router {
  // Only a missing presentation gives 404. A damaged one makes `store.read` throw and is answered
  // as a failure instead.
  function config(req: Request) {
    const found = store.read(askedName(req));
    if (!found) throw new Refusal(404, 'Nie znaleziono');
    return found;
  }

  async function save({ body }: Request) {
    const name = textOf(body?.name);
    const config = readPresentation(body?.config);
    if (!name || !config) throw new Refusal(400, 'Brak name lub config');
    requireWalkableSlides(config);
    const folder = store.mediaFolder(name);
    // Downloads run one after another and replace `src` in place, so the config written below
    // already points to local copies. A slide whose download failed keeps its internet address and
    // does not stop the save.
    for (const slide of slidesOf(config)) {
      if (slide.src) slide.src = await downloadToPrezentacjaMedia(slide.src, folder, slide.type || 'image');
    }
    if (typeof config.backgroundMusic === 'string') {
      config.backgroundMusic = await downloadToPrezentacjaMedia(config.backgroundMusic, folder, 'audio');
    }
    await store.write(name, config);
    listChanged();
    // Only the presentation now loaded is refreshed; saving another one leaves the screens alone.
    if (live.isNamed(name)) live.refresh(config);
    return { success: true };
  }

  async function saveVizPreset({ body }: Request) {
    const name = textOf(body?.name).trim();
    if (!name) throw new Refusal(400, 'Podaj nazwę');
    const shown = live.config;
    // The kind named in the request wins, and the first slide of the loaded presentation is the
    // fallback. „Milkdrop” matches after lowercasing, while an unknown kind is skipped in favour
    // of that slide.
    const preset = [body.preset, slidesOf(shown)[0]?.preset]
      .map((kind) => textOf(kind).toLowerCase())
      .find((kind) => BACKGROUND_KINDS.includes(kind));
    if (!preset) throw new Refusal(400, 'Najpierw załaduj Milkdrop, Delikatne tło lub Delikatne tło 2');
    const { deruzede, fluidBg, milkdrop } = backgrounds.current;
    const milkdropPreset = (preset === 'milkdrop' && milkdrop.presetName) || undefined;
    // Takes the settings of the chosen kind only, so merging them below leaves the stored settings
    // of other kinds untouched.
    const vizSettings = { deruzede: { deruzede }, 'fluid-bg': { fluidBg }, milkdrop: { milkdrop } }[preset];
    const tuned = { type: 'visualization', preset, milkdropPreset };
    // A damaged file throws here, before the write, and is therefore not overwritten.
    const earlier = store.read(name);
    const slides = slidesOf(earlier);
    // A new name has no slides and gives -1, which leads to a fresh one-slide presentation. In a
    // list of image, „Fluid-BG” and clock, the kind `fluid-bg` gives 1, and only that slide is
    // changed.
    const place = slides.findIndex((slide) => textOf(slide.preset).toLowerCase() === preset);
    const config =
      place < 0
        ? {
            name,
            slides: [tuned],
            transition: shown?.transition || 'fade',
            loop: shown?.loop !== false,
            backgroundMusicLoop: true,
            vizSettings,
            napis2: captionStyle(),
            logo: shown?.logo || undefined,
          }
        : // Strojone tło bywa jednym z wielu slajdów: reszta prezentacji zostaje.
          {
            ...earlier,
            slides: slides.map((slide, index) => (index === place ? { ...slide, ...tuned } : slide)),
            vizSettings: { ...earlier?.vizSettings, ...vizSettings },
            napis2: captionStyle(),
          };
    // The name on disk can differ from the one asked for: „Wesele aurora” is stored and returned
    // as „Wesele_aurora”.
    const stored = await store.write(name, config);
    listChanged();
    return { success: true, name: stored };
  }

  function patchActive({ body }: Request) {
    const name = textOf(body?.name);
    const patch = readRecord(body?.patch);
    if (!name || !patch) throw new Refusal(400, 'Brak name lub patch');
    // A patch for a presentation that is not loaded is no error: the answer is a success with
    // `applied: false`. Nothing is written to disk either way.
    const applied = live.isNamed(name);
    if (applied) live.patch(patch);
    return { success: true, applied };
  }

  async function remove(req: Request) {
    await store.remove(askedName(req));
    listChanged();
    return { success: true, trashed: true };
  }

  async function upload(req: Request, res: Response) {
    const file = await prezUpload(req, res).catch(({ message }: Error) => {
      // Size is recognised by the message, because `prezUpload` turns multer's own error into a
      // plain one with this text.
      throw new Refusal(message === TOO_BIG ? 413 : 400, message || 'Błąd wgrywania');
    });
    if (!file) throw new Refusal(400, 'Brak pliku');
    // The name can be read only now, since the form fields fill `req.body` while the upload is
    // being received. Without a name the file goes to the „robocza” folder.
    return {
      filepath: await keepUpload(file, store.mediaFolder(textOf(req.body?.name).trim() || 'robocza')),
    };
  }

  const list = () => ({ list: store.list() });
  const uploads = async () => ({ files: await listUploadedMedia(uploadsDir) });

  return Router()
    .get('/api/prezentacje/list', route(list))
    .get('/api/prezentacje/config', route(config))
    .get('/api/prezentacje/uploads', rights.hostOnly, route(uploads))
    .post('/api/prezentacje/save', route(save))
    .post('/api/prezentacje/save-viz-preset', route(saveVizPreset))
    .post('/api/prezentacje/patch-active', route(patchActive))
    .post('/api/prezentacje/upload', route(upload))
    .delete('/api/prezentacje/config', route(remove));
}
