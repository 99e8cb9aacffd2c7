/*
 * Gives the song list pages `kolvatorNative`, which passes file and folder choices to the shell as
 * named calls.
 */
import type { PageShell } from '../common/page-shell.ts';

declare const shell: PageShell;

declare global {
  /** Strony z listami utworów; poza oknami gospodarza go nie ma. */
  var kolvatorNative:
    | {
        openFile(): Promise<string | null>;
        openDirectory(): Promise<string | null>;
        pathForFile(file: File): Promise<string>;
      }
    | undefined;
}

globalThis.kolvatorNative = {
  openFile: () => shell.call('kolvator-open-file') as Promise<string | null>,
  openDirectory: () => shell.call('kolvator-open-directory') as Promise<string | null>,
  // The `File` object goes to its own shell method, not through a named call.
  pathForFile: (file) => shell.pathForFile(file),
};
