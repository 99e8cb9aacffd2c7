/*
 * Keeps uploaded pictures and sounds as Blobs in the page's memory, and moves them in and out of
 * ZIP packages. Each Blob is stored under a key such as `uploads/x.webp`, while the quiz gets the
 * same text with a leading slash. Previews turn that path back into the Blob and give it an object
 * URL. Export packs `quiz.json` with the stored files the quiz names, and import replaces the
 * whole store with the package's media.
 */
import { strFromU8, strToU8, unzipSync, type Zippable, zipSync } from 'fflate';
import { parseJson } from '../../../../core/common/json.ts';
import { safeName } from '../../../../core/common/upload-names.ts';
import { asHeard, isSoundName } from '../../../../ui/web/editor/heard-sound.ts';
import type { MediaStore, StoredMedia } from '../../../../ui/web/editor/media-store.ts';
import { openPicture, PHONE_WIDTH, resizeImage, SCREEN_WIDTH } from '../../../../ui/web/editor/pictures.ts';
import type { QuizFile } from '../../common/quiz-file.ts';
import { uploadsNamedIn } from '../../common/quiz-uploads.ts';

export interface PageStore extends MediaStore {
  /**
   * True as soon as one upload named in the quiz is in memory; it does not mean that all of them
   * are.
   */
  holdsMediaOf(quiz: QuizFile): boolean;
  exportPackage(quiz: QuizFile): Promise<Blob>;
  importPackage(file: File): Promise<{ data: unknown; name: string }>;
}

/**
 * ZIP entries carry no MIME type, so import derives it from the file extension. Keys are lower
 * case, as the lookup lowers the extension first.
 */
const TYPES: Readonly<Record<string, string>> = {
  ...{ webp: 'image/webp', png: 'image/png', gif: 'image/gif', jpg: 'image/jpeg', jpeg: 'image/jpeg' },
  ...{ svg: 'image/svg+xml', mp3: 'audio/mpeg', wav: 'audio/wav', ogg: 'audio/ogg', m4a: 'audio/mp4' },
};

/**
 * The random part separates files made in the same millisecond. The result holds exactly one
 * underscore, which `keepPicture` relies on.
 */
const stamp = () => `${Date.now()}_${Math.random().toString(36).slice(2, 8)}`;

/** Pliki edytora bez serwera: żyją w pamięci strony, aż trafią do pakietu. */
export function createPageStore(): PageStore {
  // Keys have no leading slash. The variable is reassigned on import, so read it anew rather than
  // holding a reference to the Map.
  let fileStore = new Map<string, Blob>();
  // Keyed by Blob, not by path, so a path that gets a new Blob after an import also gets a new
  // address.
  const addresses = new Map<Blob, string>();

  const keep = (key: string, blob: Blob): string => {
    fileStore.set(key, blob);
    return `/${key}`;
  };

  /** Błąd w połowie nie zostawia niczego. */
  async function keepResized(file: File, main: string, small?: string): Promise<StoredMedia> {
    try {
      const picture = await openPicture(file);
      const screen = await resizeImage(picture, SCREEN_WIDTH);
      // Without a `small` name this step is skipped and the returned `small` is an empty string.
      const phone = small && (await resizeImage(picture, PHONE_WIDTH, 0.8));
      // Both sizes are finished before the first `keep`, so a failed second resize cannot leave
      // the large picture stored alone.
      return { path: keep(main, screen), small: small && phone ? keep(small, phone) : '' };
    } catch (error) {
      throw new Error(`Błąd: ${(error as Error).message}`);
    }
  }

  return {
    keepPicture(file, place) {
      const side = place === 'imageA' ? '_a_' : '_b_';
      // `replace` changes just the first underscore: for `imageA`, `1700_k3x` becomes
      // `hot_1700_a_k3x`.
      const name = place === 'media' ? stamp() : `hot_${stamp().replace('_', side)}`;
      return keepResized(file, `uploads/${name}.webp`, `uploads/${name}_thumb.webp`);
    },
    async keepAudio(file) {
      // The result can be another file than the one given, so the stored name comes from
      // `heard.name`. After a failure, a page opened outside http keeps a `.wav` that
      // `isSoundName` accepts, but rejects an `.mp3`; a page served over http rejects both.
      const heard = await asHeard(file).catch((error) => {
        // Bez programu nie ma kto zamienić nagrania na MP3; zrobi to laptop, gdy wczyta pakiet.
        if (/^https?:/.test(location.origin) || !isSoundName(file.name)) throw error;
        // Uszkodzonego MP3 nie naprawi nikt.
        if (/\.mp3$/i.test(file.name)) throw error;
        return file;
      });
      return { path: keep(`uploads/${stamp()}_${safeName(heard.name)}`, heard), small: '' };
    },
    keepThanks: (file) => keepResized(file, `uploads/thanks_${stamp()}.webp`),

    previewAddress(path) {
      // Leading slashes are dropped to match the keys, so `/uploads/x.webp` finds
      // `uploads/x.webp`.
      const blob = fileStore.get(path.replace(/^\/+/, ''));
      if (blob) {
        // One address per Blob is reused, so repeated draws do not create new object URLs or make
        // the image load again.
        const address = addresses.get(blob) ?? URL.createObjectURL(blob);
        addresses.set(blob, address);
        return address;
      }
      // Paths not in memory stay as they are when empty, already absolute, or on a page outside
      // http. Otherwise `img/a.png` and `/img/a.png` both become the origin plus `/img/a.png`.
      const isHere = path === '' || /^https?:\/\//i.test(path) || !/^https?:/.test(location.origin);
      return isHere ? path : `${location.origin}/${path.replace(/^\//, '')}`;
    },

    holdsMediaOf: (quiz) => extractFilePathsFromPayload(quiz).some((key) => fileStore.has(key)),

    async exportPackage(quiz) {
      const entries: Zippable = { 'quiz.json': strToU8(JSON.stringify(quiz, null, 2)) };
      for (const key of extractFilePathsFromPayload(quiz)) {
        // Uploads that are named but not in memory are left out of the package without an error.
        const blob = fileStore.get(key);
        // Obrazy i dźwięki są już spakowane.
        if (blob) entries[key] = [new Uint8Array(await blob.arrayBuffer()), { level: 0 }];
      }
      const archive = zipSync(entries) as Uint8Array<ArrayBuffer>;
      return new Blob([archive], { type: 'application/zip' });
    },

    async importPackage(file) {
      const entries = unpack(new Uint8Array(await file.arrayBuffer()));
      const quiz = entries['quiz.json'];
      // Both checks on `quiz.json` run before `fileStore` is replaced, so a package rejected here
      // leaves the current media in place.
      if (!quiz) throw new Error('Brak pliku quiz.json w pakiecie');
      const data = parseJson(strFromU8(quiz)) as { filename?: unknown } | null;
      if (data === null) throw new Error('Plik quiz.json w pakiecie jest pusty');
      // Takes files below `uploads/` and drops folder entries: `uploads/a.webp` passes,
      // `uploads/a/` and `notes.txt` do not.
      const media = Object.entries(entries).filter(([name]) => /^uploads\/.*[^/]$/.test(name));
      fileStore = new Map(
        media.map(([name, content]) => {
          // `uploads/A.JPG` gives `image/jpeg`; an unlisted extension gives a Blob with an empty
          // type.
          const type = TYPES[name.split('.').pop()?.toLowerCase() ?? ''] ?? '';
          return [name, new Blob([content as Uint8Array<ArrayBuffer>], { type })];
        }),
      );
      // `party.json` becomes `party`. A missing or non-text filename, or one that is just `.json`,
      // ends up as `quiz`.
      const name = typeof data?.filename === 'string' ? data.filename.replace(/\.json$/, '') : '';
      return { data, name: name || 'quiz' };
    },
  };
}

function unpack(archive: Uint8Array): Record<string, Uint8Array> {
  try {
    return unzipSync(archive);
  } catch (cause) {
    throw new Error('to nie jest archiwum ZIP albo jest uszkodzone', { cause });
  }
}

/**
 * The Set removes repeats, so a picture used in two questions is packed once. The results serve
 * both as store keys and as ZIP entry names, so the two must keep the same form.
 */
const extractFilePathsFromPayload = (quiz: unknown) =>
  [...new Set(uploadsNamedIn(quiz))].map((path) => `uploads/${path}`);
