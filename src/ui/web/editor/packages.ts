/*
 * Exports and imports a quiz together with its media as one archive, with the server doing the
 * packing and unpacking. An imported quiz passes through a sound check before it is returned:
 * recordings this browser cannot open are uploaded again and their paths replaced.
 */
import { PACKAGE_LIMIT } from '../../../core/common/package-limit.ts';
import { formOf, reach } from '../requests.ts';
import { download } from './download.ts';
import { isSoundName } from './heard-sound.ts';
import { isHeard } from './on-tv.ts';
import { resolveMediaUrl, sendUpload } from './server-media.ts';
import { showEditorStatus } from './status.ts';

/** Quiz z obrazami i dźwiękami w jednym archiwum; składa je i rozpakowuje serwer. */
export async function exportPackage(quiz: unknown): Promise<Blob> {
  const response = await reach('/api/editor/export-package', { method: 'POST', body: quiz });
  if (!response.ok) throw new Error(await response.text());
  return response.blob();
}

/** Pobiera pakiet i zwraca ostrzeżenie, gdy żaden komputer go potem nie wczyta. */
export function downloadPackage(archive: Blob, name: string): string | undefined {
  download(archive, `${name}-pakiet.zip`);
  if (archive.size <= PACKAGE_LIMIT) return undefined;
  // Rounded up, so an archive one byte over a limit of 100 MB would read as 101 MB and not as
  // equal to it.
  const [size, limit] = [archive.size, PACKAGE_LIMIT].map((bytes) => Math.ceil(bytes / 1024 ** 2));
  return `Pakiet ma ${size} MB, a program wczyta najwyżej ${limit} MB. Zmniejsz nagrania albo podziel quiz.`;
}

export async function importPackage(file: File): Promise<unknown> {
  const response = await reach('/api/editor/import-package', { method: 'POST', body: formOf({ file }) });
  const reply = await response.json();
  if (!response.ok) throw new Error(reply.error ?? 'Błąd importu');
  return withHeardSounds(reply.data);
}

/** Starszy pakiet bywa z nagraniem, którego telewizor nie zagra. Quiz i tak się wczytuje, a gospodarz wie, co wymienić. */
async function withHeardSounds(quiz: unknown): Promise<unknown> {
  // Working on the JSON text finds addresses at any depth of the quiz without knowing its shape.
  let text = JSON.stringify(quiz);
  const troubles: string[] = [];
  const addresses = Array.from(text.matchAll(/"(\/?uploads\/[^"\\]+)"/gi), ([, found = '']) => found);
  for (const address of new Set(addresses.filter(isSoundName))) {
    if (await isHeard(resolveMediaUrl(address))) continue;
    const stored = await fetch(resolveMediaUrl(address));
    // A recording that cannot be fetched keeps its old address.
    if (!stored.ok) continue;
    const name = address.split('/').pop() ?? '';
    // A failed upload only adds its message to the list, so the remaining recordings still get
    // their turn.
    await sendUpload(new File([await stored.blob()], name), name).then(
      ({ path }) => {
        // The quotes are part of the match, so a longer address containing this one stays
        // untouched.
        text = text.replaceAll(`"${address}"`, `"${path}"`);
      },
      ({ message }) => troubles.push(message),
    );
  }
  if (troubles.length > 0) showEditorStatus(troubles.join(' '), 'warning');
  return JSON.parse(text);
}
