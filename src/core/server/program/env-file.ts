/*
 * Fills the gaps in an environment with `NAME=value` lines from a file and returns a copy; when
 * the file cannot be read, the given environment comes back as it was.
 */
import { readFileSync } from 'node:fs';
import type { Env } from '../core.ts';

/** Ustawienia z pliku `.env`; zmienna, która już coś znaczy, ma pierwszeństwo. */
export function withEnvFile(path: string, env: Env): Env {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    if (code !== 'ENOENT') console.warn('⚠️ Nie można odczytać pliku .env:', message);
    return env;
  }
  const result = { ...env };
  for (const line of text.split(/\r?\n/)) {
    const [, name, value] = line.match(/^([^#=]+)=(.*)$/) ?? [];
    // The check looks at the growing result, so of two lines with the same name the first
    // non-empty one wins.
    if (name === undefined || value === undefined || result[name.trim()]) continue;
    result[name.trim()] = value.trim().replace(/^["']/, '').replace(/["']$/, '');
  }
  return result;
}
