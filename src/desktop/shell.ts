import type { Runtime } from './runtime/runtime.ts';

/** Z czego korzystają wszystkie części programu okienkowego; powstaje raz, w `program.ts`. */
export interface Shell {
  runtime: Runtime;
  /** Jeden wiersz w dzienniku programu i w konsoli; nigdy nie rzuca. */
  logToFile(message: unknown): void;
  readonly logFile: string;
  /** Folder programu: `package.json`, `public/`, `build/`. */
  readonly appRoot: string;
  /** Adres serwera gry, z którego okna biorą strony. */
  readonly origin: string;
}
