import { unlink } from 'node:fs/promises';
import { join } from 'node:path';

/** Po jednym, żeby nie zająć wątków, którymi idą strony. Czego nie da się usunąć, to zostaje i się nie liczy. */
export async function deleteFiles(folder: string, names: readonly string[]): Promise<number> {
  let deleted = 0;
  for (const name of names) {
    deleted += await unlink(join(folder, name)).then(
      () => 1,
      () => 0,
    );
  }
  return deleted;
}
