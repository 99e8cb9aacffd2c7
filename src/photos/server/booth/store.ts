/*
 * Keeps one event's slides in memory, mirrored in a meta file, with the JPEGs beside it in the
 * same folder. Opening it brings over an old cache if there is one, restores the saved state and
 * drops slides whose images are broken. Other modules change the shared `meta` directly and then
 * call `saveMeta`, while adding, removing and resetting go through the methods here, which keep
 * the list, the seen keys and the files in step.
 */
import { setMaxListeners } from 'node:events';
import { copyFileSync, lstatSync, mkdirSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { listOf, readNumber, readRecord, textOf } from '../../../core/common/read.ts';
import { openStateFile } from '../../../core/server/storage/state-file.ts';
import {
  type BoothContentType,
  type BoothLiveState,
  classifyClassicContentType,
  imageIdsOf,
  parseBoothFileName,
  publicBoothSlide,
  RETENTION_MS,
  type StoredBoothSlide,
  slideAllowedByFilters,
} from '../../common/booth.ts';
import { hexOnly } from '../../common/media-kind.ts';
import { normalizeBoothSettings } from '../../common/settings.ts';
import { deleteFiles } from '../delete-files.ts';
import { isValidJpegFile } from './jpeg.ts';

const MAX_ITEMS = 200;
const META_FILE = 'meta.json';
export const DEFAULT_SLIDE_SEC = 5;

export type BoothStore = ReturnType<typeof openBoothStore>;

/** Stary folder leży we wspólnym katalogu tymczasowym, więc podłożony tam odsyłacz się nie liczy. */
const namesIn = (folder: string): string[] =>
  lstatSync(folder, { throwIfNoEntry: false })?.isDirectory() ? readdirSync(folder) : [];

function migrateLegacyBoothLiveDir(oldFolder: string, folder: string) {
  try {
    // `lstatSync` does not follow links, so a link inside the old folder is skipped, as are
    // subfolders.
    const names = namesIn(oldFolder).filter((name) => lstatSync(join(oldFolder, name)).isFile());
    // Copies only into an empty folder, so newer photos cannot be overwritten. The old files stay
    // where they are until a reset deletes them.
    if (names.length === 0 || readdirSync(folder).length > 0) return;
    for (const name of names) copyFileSync(join(oldFolder, name), join(folder, name));
    console.log('[booth-live] skopiowano cache z', oldFolder, '→', folder);
  } catch (error) {
    console.warn('[booth-live] migracja cache:', (error as Error).message);
  }
}

function restoreSlides(saved: unknown): StoredBoothSlide[] {
  const slides: StoredBoothSlide[] = [];
  for (const slide of listOf(saved).map((one) => readRecord(one) ?? {})) {
    // An entry saved without `kind` counts as a pair if it has a `rawId`.
    const isPair = slide.kind ? slide.kind === 'ai-pair' : Boolean(slide.rawId);
    const [fileName, pairKey] = [textOf(slide.fileName), textOf(slide.pairKey)];
    const savedType = textOf(slide.contentType) as BoothContentType | '';
    // Ids become file names, hence `hexOnly`. A missing content type is worked out from the slides
    // restored so far, so entries must be handled in their saved order.
    slides.push({
      id: hexOnly(slide.id),
      kind: isPair ? 'ai-pair' : 'classic',
      contentType: savedType || (isPair ? 'ai-pair' : classifyClassicContentType(fileName, pairKey, slides)),
      pairKey: pairKey || null,
      ...(isPair
        ? { rawId: hexOnly(slide.rawId), aiId: hexOnly(slide.aiId) }
        : { classicKey: textOf(slide.classicKey) }),
      fileName,
      addedAt: readNumber(slide.addedAt) ?? 0,
    });
  }
  return slides;
}

/** Zdjęcia jednej imprezy z fotobudki i ich spis. */
export function openBoothStore(dataDir: string, tempDir: string) {
  const folder = join(dataDir, 'booth-live');
  const oldFolder = join(tempDir, 'tramvela-booth-live');
  mkdirSync(folder, { recursive: true });
  // Has to run before the state file is opened, because the copied files may include the
  // `meta.json` that is read next.
  migrateLegacyBoothLiveDir(oldFolder, folder);

  const { saved, save } = openStateFile(join(folder, META_FILE), {
    indent: 0,
    readLabel: '[booth-live] odczyt meta:',
    writeLabel: '[booth-live] zapis meta:',
  });
  // Feed, link, intake and relay hold this same object, so it is changed in place and never
  // replaced. Its `slides` array does get replaced, so read it through `meta` each time. A saved
  // start time of 0 becomes null, meaning no event.
  const meta = {
    eventStartedAt: readNumber(saved.eventStartedAt) || null,
    active: Boolean(saved.active),
    slides: restoreSlides(saved.slides),
    seenKeys: new Set(listOf(saved.seenKeys).map(textOf)),
    workerBaseURL: textOf(saved.workerBaseURL),
    feedUrl: textOf(saved.feedUrl),
    slideSec: readNumber(saved.slideSec) ?? DEFAULT_SLIDE_SEC,
    displaySettings: normalizeBoothSettings(saved.displaySettings),
    ingestSinceAt: readNumber(saved.ingestSinceAt) ?? null,
  };
  let event = newEvent();

  function newEvent() {
    const controller = new AbortController();
    // Słucha go każde pobieranie, a tych bywa więcej niż dziesięć.
    setMaxListeners(0, controller.signal);
    return controller;
  }

  // A Set would turn into an empty object in JSON, so the keys are saved as an array.
  const saveMeta = () => save({ ...meta, seenKeys: [...meta.seenKeys] });
  const imagePath = (id: string) => join(folder, `${id}.jpg`);
  // A pair needs both of its images intact; one broken file hides the whole slide.
  const slideFilesExist = (slide: StoredBoothSlide) =>
    imageIdsOf(slide).map(imagePath).every(isValidJpegFile);
  const deleteImages = (ids: readonly string[]) =>
    deleteFiles(
      folder,
      ids.map((id) => `${id}.jpg`),
    );

  // Builds the view for clients without changing `meta`: a slide with a damaged file is left out
  // here but stays in the list. Unless the check is skipped, the images of each slide that passes
  // the filters are opened.
  function getPublicState({ skipFileCheck = false } = {}): BoothLiveState {
    const { active, slideSec, displaySettings, workerBaseURL, eventStartedAt } = meta;
    const slides = meta.slides
      .filter((slide) => slideAllowedByFilters(slide, displaySettings.contentFilters))
      .filter((slide) => skipFileCheck || slideFilesExist(slide))
      .map(publicBoothSlide);
    // `total` counts the slides left after filtering, not all stored ones. `expiresAt` stays null
    // while no event is running.
    return {
      active,
      slideSec,
      displaySettings,
      workerBaseURL,
      feedLinked: meta.feedUrl !== '',
      slides,
      total: slides.length,
      eventStartedAt,
      expiresAt: eventStartedAt && eventStartedAt + RETENTION_MS,
      boothLiveDir: folder,
      retentionHours: 24,
    };
  }

  /** Usunięty slajd fotobudka może przysłać jeszcze raz. */
  async function drop(gone: readonly StoredBoothSlide[]) {
    // Compares by object identity, so `gone` must hold the very objects from `meta.slides`, not
    // copies.
    meta.slides = meta.slides.filter((slide) => !gone.includes(slide));
    for (const { pairKey, classicKey = '' } of gone) {
      meta.seenKeys.delete(`pair:${pairKey}`);
      meta.seenKeys.delete(classicKey);
    }
    // The list is saved before the files go: a crash in between leaves unused images, not slides
    // that point to missing ones.
    await saveMeta();
    await deleteImages(gone.flatMap(imageIdsOf));
  }

  function append(slide: StoredBoothSlide, dedupeKey: string): Promise<void> {
    meta.seenKeys.add(dedupeKey);
    meta.slides.push(slide);
    // Hands over whatever lies beyond the newest 200: with 201 slides the oldest one, with 200 or
    // fewer an empty list. `drop` is called even then, because it also saves the meta.
    return drop(meta.slides.slice(0, -MAX_ITEMS));
  }

  async function removeSlidesByPairKeys(given: readonly unknown[]) {
    // Blank keys are thrown out, because a slide without a key is compared as an empty string
    // below and would match them.
    const keys = new Set(given.map((key) => textOf(key).trim()).filter(Boolean));
    const keyInName = ({ fileName }: StoredBoothSlide) => parseBoothFileName(fileName)?.key ?? '';
    // The key in the file name counts too, so asking for `k1` also finds an AI image filed under
    // `k1:ai-only`.
    const gone = meta.slides.filter((slide) => keys.has(slide.pairKey ?? '') || keys.has(keyInName(slide)));
    for (const key of gone.map((slide) => slide.pairKey ?? keyInName(slide))) {
      // Forgets every key built from this pair, including those with no slide left: for `k1` both
      // `pair:k1` and `classic:k1|raw-fallback`. Deleting from a Set while looping over it is
      // allowed in JavaScript.
      for (const seen of meta.seenKeys) {
        if (seen === `pair:${key}` || seen.startsWith(`classic:${key}|`)) meta.seenKeys.delete(seen);
      }
    }
    if (gone.length > 0) await drop(gone);
    return { removed: gone.length, total: meta.slides.length };
  }

  function cleanupBrokenSlides() {
    const whole = meta.slides.filter(slideFilesExist);
    const broken = meta.slides.length - whole.length;
    if (broken === 0) return;
    meta.slides = whole;
    void saveMeta();
    console.warn(`[booth-live] usunięto ${broken} uszkodzonych slajdów`);
  }

  /** Stan zmienia się od razu; wynik to liczba usuniętych plików. */
  async function resetBoothLiveState({ keepFeedLink }: { keepFeedLink: boolean }): Promise<number> {
    // Work under way sees the abort before it can commit, and the fresh controller gives later
    // pushes a live signal.
    event.abort();
    event = newEvent();
    meta.seenKeys.clear();
    Object.assign(meta, { slides: [], active: false, slideSec: DEFAULT_SLIDE_SEC, eventStartedAt: null });
    // The current time, not null: with null the next poll would reach back a whole retention
    // period and fetch the cleared photos again.
    meta.ingestSinceAt = Date.now();
    if (!keepFeedLink) Object.assign(meta, { workerBaseURL: '', feedUrl: '' });
    // Listed before the first await, so images written for a new event during the save are not on
    // the list. Names starting with `meta.json` are kept.
    const names = namesIn(folder).filter((name) => !name.startsWith(META_FILE));
    await saveMeta();
    return (await deleteFiles(folder, names)) + (await deleteFiles(oldFolder, namesIn(oldFolder)));
  }

  cleanupBrokenSlides();
  return {
    meta,
    folder,
    /** Przerywany, gdy impreza się kończy: co było w drodze, nie wróci po wyczyszczeniu. */
    eventSignal: () => event.signal,
    saveMeta,
    imagePath,
    deleteImages,
    getPublicState,
    append,
    removeSlidesByPairKeys,
    cleanupBrokenSlides,
    resetBoothLiveState,
  };
}
