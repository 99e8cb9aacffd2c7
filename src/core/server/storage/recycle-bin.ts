import { lstat, rm } from 'node:fs/promises';
import { basename } from 'node:path';

const exists = (path: string) =>
  lstat(path).then(
    () => true,
    () => false,
  );

/** Przenosi do Kosza; odrzuca, gdy Kosza nie ma, a pliki zostają na miejscu. */
export async function putInBin(paths: readonly string[]): Promise<void> {
  // Wczytywany dopiero teraz, bo spowalniałby każdy start.
  const { default: trash } = await import('trash');
  // Bez `glob: false` gwiazdka w nazwie quizu zabrałaby też inne pliki.
  await trash(paths, { glob: false });
  console.log('🗑️ Przeniesiono do Kosza:', paths.map((path) => basename(path)).join(', '));
}

/** Przenosi pliki gospodarza do Kosza, a gdy go nie ma, usuwa je na stałe. Nigdy nie zawodzi wołającego. */
export async function moveUserPathsToTrash(absPaths: string | readonly string[]): Promise<void> {
  const paths: string[] = [];
  for (const path of [absPaths].flat()) if (await exists(path)) paths.push(path);
  if (paths.length === 0) return;

  try {
    await putInBin(paths);
  } catch (error) {
    console.warn('⚠️ Kosz niedostępny, usuwam na stałe:', (error as Error).message);
    for (const path of paths) {
      await rm(path, { recursive: true, force: true }).catch((cause: Error) =>
        console.warn('⚠️ Nie usunięto:', cause.message),
      );
    }
  }
}
